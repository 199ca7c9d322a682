#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "engine/core/clock.h"
#include "engine/core/task.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"

struct TestWorldOptions {
    std::filesystem::path Assets = "assets";  // tests run at the top of the project
    Engine::Vector2 Screen{1125.0f, 2436.0f};
    bool HasPicture = false;
    double FrameSeconds = 1.0 / 60.0;
    Engine::DateTime UtcStart = Engine::DateTime::Of(2026, 3, 2, 12, 0, 0);
};

// The engine's real loop with a clock of its own, so nothing sleeps and nothing depends on the machine's speed:
//
//   TestWorld world;
//   world.Frames(3);
//   world.Seconds(2);
//
// Engine::Clock goes along with the frames. The player's folder is a new one that goes with the world. An unhandled
// error fails the test unless it was announced with ExpectError.
class TestWorld {
public:
    explicit TestWorld(TestWorldOptions options = {});
    ~TestWorld();
    TestWorld(const TestWorld&) = delete;
    TestWorld& operator=(const TestWorld&) = delete;

    void Frames(int count = 1);
    void Seconds(double seconds);
    // Goes on until the task has finished and fails the test when it takes longer than that.
    void Until(const Engine::Task<>& task, double atMostSeconds = 30.0);
    template <class T>
    T Until(const Engine::Task<T>& task, double atMostSeconds = 30.0) {
        RunUntil([&task] { return task.IsFinished(); }, atMostSeconds);
        return task.Result();
    }
    void RunUntil(const std::function<bool()>& condition, double atMostSeconds = 30.0);

    // One unhandled error whose kind, message or place holds this text must come until the world ends.
    void ExpectError(std::string part);

    // After each of its frames.
    std::function<void()> AfterFrame;

    Engine::World& World() { return *_world; }
    const std::filesystem::path& PersistentData() const { return _persistentData; }
    // Moves the device's clock alone, as a player might.
    void MoveClock(Engine::Duration by) { _now = _now + by; }

private:
    TestWorldOptions _options;
    std::filesystem::path _persistentData;
    Engine::DateTime _now;
    std::vector<std::string> _expected;
    Engine::UnhandledHandler _earlierHandler;
    std::unique_ptr<Engine::World> _world;
};
