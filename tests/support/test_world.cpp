/*
 * Drives an engine world frame by frame on a simulated clock, and turns unhandled errors into test
 * failures. The constructor redirects the global clock and error handler to this object and the
 * destructor puts them back, so worlds must not overlap in time.
 */
#include "support/test_world.h"

#include <gtest/gtest.h>

#include "engine/core/text.h"
#include "engine/core/worker.h"

using namespace Engine;

TestWorld::TestWorld(TestWorldOptions options)
    : _options(std::move(options)),
      _persistentData(std::filesystem::temp_directory_path() / ("game-test-" + NewGuid())),
      _now(_options.UtcStart) {
    std::filesystem::create_directories(_persistentData);
    Clock::SetSource([this] { return _now; });
    _earlierHandler = SetUnhandledHandler([this](const ErrorText& error, const std::string& where) {
        const std::string text = error.Kind + ": " + error.Message + " (unhandled in " + where + ")";
        const auto expected = std::ranges::find_if(
            _expected, [&](const std::string& part) { return text.find(part) != std::string::npos; });
        // An expectation is used up by one error, so two equal errors need two.
        if (expected != _expected.end())
            _expected.erase(expected);
        else
            ADD_FAILURE() << text;
    });
    _world = std::make_unique<Engine::World>(WorldSettings{.Assets = _options.Assets,
                                                           .PersistentData = _persistentData,
                                                           .Screen = _options.Screen,
                                                           .HasPicture = _options.HasPicture});
}

TestWorld::~TestWorld() {
    // Workers finish while the world and the handler are still there, so late errors are counted
    // before the leftovers are reported.
    Workers::Drain();
    _world.reset();
    for (const std::string& part : _expected)
        ADD_FAILURE() << "There was no unhandled error with: " << part;
    SetUnhandledHandler(_earlierHandler);
    Clock::SetSource({});
    std::error_code ignored;
    std::filesystem::remove_all(_persistentData, ignored);
}

void TestWorld::Frames(int count) {
    for (int i = 0; i < count; ++i) {
        // Time moves first, so code within the frame sees the new time.
        _now = _now + Duration::FromSeconds(_options.FrameSeconds);
        _world->Frame(_options.FrameSeconds);
        if (AfterFrame) AfterFrame();
    }
}

void TestWorld::Seconds(double seconds) {
    // Rounds to whole frames: 2 seconds at 1/60 make 120.
    Frames(int(std::lround(seconds / _options.FrameSeconds)));
}

void TestWorld::Until(const Task<>& task, double atMostSeconds) {
    RunUntil([&task] { return task.IsFinished(); }, atMostSeconds);
    task.Result();
}

void TestWorld::RunUntil(const std::function<bool()>& condition, double atMostSeconds) {
    // The limit is in real seconds, unlike those of Seconds.
    const double end = Time::Real() + atMostSeconds;
    while (!condition()) {
        if (Time::Real() > end) FAIL() << "It took longer than " << atMostSeconds << " s.";
        Frames();
        // Workers need real time, which the world's clock doesn't know.
        Workers::Drain();
    }
}

void TestWorld::ExpectError(std::string part) {
    _expected.push_back(std::move(part));
}
