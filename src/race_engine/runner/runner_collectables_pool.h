/*
 * Declares the gems, the settings for their pools and the pools themselves, held in a map by
 * GemType. Init has to come before Rent and Return, and only once, since it throws for a type that
 * already has a pool.
 */
#pragma once

#include <map>

#include "engine/scene/pool.h"

namespace Tumble {

enum class GemType : std::uint8_t { Gem };
ENUM_NAMES(GemType, Gem)

class Gem final : public Engine::Behaviour {
public:
    VALUE(GemType, Type, GemType::Gem);
};

// What the gems of a type are made from.
class PoolConfig final : public Engine::Behaviour {
public:
    VALUE(GemType, Type, GemType::Gem);
    TEMPLATE_FIELD(Gem, Source);
    // Gems made ahead by Init; at 0 it makes none.
    VALUE(int, PoolPreloadSize, 0);
};

// The gems of runs. Idle ones wait here.
class RunnerCollectablesPool final : public Engine::Behaviour {
public:
    RunnerCollectablesPool();
    ~RunnerCollectablesPool() override;
    void Init();
    Engine::Ref<Gem> Rent(GemType type, Engine::SceneObject* parent = nullptr);
    void Return(Gem& gem, GemType type);
    std::size_t IdleCount(GemType type) const;

private:
    Engine::ObjectPool<Gem>& PoolOf(GemType type);

    LIST_FIELD(PoolConfig, _poolConfigs);
    FIELD(Engine::SceneObject, _poolParent);
    std::map<GemType, Engine::ObjectPool<Gem>> _pools;
};

}
