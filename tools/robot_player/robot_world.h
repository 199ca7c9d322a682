#pragma once

#include <filesystem>

#include "engine/core/clock.h"
#include "engine/core/container.h"
#include "engine/core/task.h"
#include "engine/scene/world.h"
#include "model/params.h"
#include "model/properties.h"

// The game's services over the game's data, in a world without a window whose clock the robot moves.
namespace Tavren::Robot {

class RobotWorld {
public:
    // A new player, or one who comes back at that time.
    explicit RobotWorld(Models::Shared<Models::ParamsWrapper> params, Models::Shared<Models::Properties> player = {},
                        Engine::DateTime start = Engine::DateTime::Of(2026, 3, 2, 8, 0, 0));
    ~RobotWorld();

    template <class I>
    I& Get() {
        return _container.Get<I>();
    }
    const Models::ParamsWrapper& Params() const { return *_params; }
    Models::Shared<Models::Properties> Player();
    void Save(const Models::Properties::Builder& player);

    // Lets frames pass until the task is done. Its error is the caller's.
    void Wait(const Engine::Task<>& task);
    template <class T>
    T Wait(const Engine::Task<T>& task) {
        RunWhile([&task] { return !task.IsFinished(); });
        return task.Result();
    }

    Engine::DateTime Now() const { return _now; }
    Engine::Duration Age() const { return _now - _start; }
    // Timers that are due meanwhile are done afterwards.
    void Pass(Engine::Duration time);

private:
    void RunWhile(const std::function<bool()>& condition);

    Models::Shared<Models::ParamsWrapper> _params;
    Engine::DateTime _start;
    Engine::DateTime _now = _start;
    std::filesystem::path _folder;
    std::unique_ptr<Engine::World> _world;
    Engine::Container _container;
};

}
