/*
 * Keeps one pool of gems for each configured type, made by Init and looked up by type from then
 * on. Rent and Return throw for a type without a pool, while IdleCount answers 0.
 */
#include "race_engine/runner/runner_collectables_pool.h"

namespace Tumble {

BEHAVIOUR(Gem)
BEHAVIOUR(PoolConfig)
BEHAVIOUR(RunnerCollectablesPool)

using namespace Engine;

RunnerCollectablesPool::RunnerCollectablesPool() = default;
RunnerCollectablesPool::~RunnerCollectablesPool() = default;

void RunnerCollectablesPool::Init() {
    for (const PoolConfig* config : _poolConfigs) {
        const auto [pool, isNew] =
            _pools.try_emplace(config->Type, ObjectPool<Gem>(config->Source.Source(), _poolParent.Get()));
        if (!isNew) throw ArgumentException("There are two pools for " + EnumText(config->Type.Get()) + ".");
        std::vector<Ref<Gem>> made;
        // All are rented before the first goes back; otherwise the pool could hand out the same
        // gem again and again.
        for (int i = 0; i < config->PoolPreloadSize; ++i)
            made.push_back(pool->second.Rent(_poolParent.Get()));
        for (const Ref<Gem>& gem : made)
            pool->second.Return(*gem);
    }
}

ObjectPool<Gem>& RunnerCollectablesPool::PoolOf(GemType type) {
    const auto found = _pools.find(type);
    if (found == _pools.end()) throw ArgumentException("There is no pool for " + EnumText(type) + ".", "type");
    return found->second;
}

Ref<Gem> RunnerCollectablesPool::Rent(GemType type, SceneObject* parent) {
    return PoolOf(type).Rent(parent);
}

// The pool is chosen by the type given here, not by the gem's own, so pass the one it was rented
// with.
void RunnerCollectablesPool::Return(Gem& gem, GemType type) {
    PoolOf(type).Return(gem);
}

std::size_t RunnerCollectablesPool::IdleCount(GemType type) const {
    const auto found = _pools.find(type);
    return found == _pools.end() ? 0 : found->second.IdleCount();
}

}
