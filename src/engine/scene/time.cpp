/*
 * Answers questions about the current world's clock and puts calls and waits on its timer lists.
 * No state is kept here: each function goes through CurrentWorld, which throws when there is no
 * world. World::Frame moves the times and runs the timers. After and Every fill the lists, and
 * WaitSeconds turns such a timer into a task for Delay and GameDelay.
 */
#include "engine/scene/world_data.h"

namespace Engine {

namespace {
WorldClock& Clock() {
    return Detail::CurrentWorld().Clock;
}
}

double Time::Game() {
    // In a physics step, this and Delta answer with the step's values, so the same code can run in
    // either place.
    return Clock().IsInPhysics ? Clock().Physics : Clock().Game;
}
double Time::Real() {
    return Clock().Real;
}
double Time::Seen() {
    return Clock().Seen;
}
float Time::Delta() {
    return Clock().IsInPhysics ? Clock().PhysicsStep : Clock().Delta;
}
float Time::UnscaledDelta() {
    return Clock().UnscaledDelta;
}
std::int64_t Time::Frame() {
    return Clock().Frame;
}
float Time::Scale() {
    return Clock().Scale;
}
void Time::SetScale(float scale) {
    // Put this way round, the test refuses NaN too.
    if (!(scale >= 0.0f)) throw ArgumentOutOfRangeException("scale");
    Clock().Scale = scale;
}
void Time::SetHeld(bool isHeld) {
    Clock().IsHeld = isHeld;
}
float Time::PhysicsStep() {
    return Clock().PhysicsStep;
}
// With 0 or less no steps run, and the physics time just follows the game time.
void Time::SetPhysicsStep(float seconds) {
    Clock().PhysicsStep = seconds;
}
bool Time::IsInPhysicsStep() {
    return Clock().IsInPhysics;
}
int Time::TargetFrameRate() {
    return Clock().TargetFrameRate;
}
void Time::SetTargetFrameRate(int framesPerSecond) {
    if (framesPerSecond <= 0) throw ArgumentOutOfRangeException("framesPerSecond");
    Clock().TargetFrameRate = framesPerSecond;
}

Stream<Unit>& EveryFrame() {
    return Detail::CurrentWorld().EveryFrame;
}
Stream<Unit>& EveryPhysicsStep() {
    return Detail::CurrentWorld().EveryPhysicsStep;
}

// The call comes in the next frame at the earliest, even for 0 seconds.
Subscription After(double seconds, std::function<void()> call, TimerClock clock) {
    Detail::WorldData& world = Detail::CurrentWorld();
    const bool isGame = clock == TimerClock::Game;
    return (isGame ? world.GameTimers : world.RealTimers)
        .Add((isGame ? world.Clock.Game : world.Clock.Real) + seconds, 0.0, world.Clock.Frame + 1, std::move(call));
}

// At game time 10 with 2 seconds, the calls are due at 12, 14 and so on; with atOnce at 10, 12,
// 14, the first perhaps still in this frame. The period must be above 0, which the list takes for
// a single call.
Subscription Every(double seconds, std::function<void()> call, bool atOnce, TimerClock clock) {
    if (!(seconds > 0.0)) throw ArgumentOutOfRangeException("seconds");
    Detail::WorldData& world = Detail::CurrentWorld();
    const bool isGame = clock == TimerClock::Game;
    return (isGame ? world.GameTimers : world.RealTimers)
        .Add((isGame ? world.Clock.Game : world.Clock.Real) + (atOnce ? 0.0 : seconds), seconds,
             world.Clock.Frame + (atOnce ? 0 : 1), std::move(call));
}

Task<> WaitFrame() {
    return Detail::CurrentWorld().NextFrame.Task();
}

namespace {
Task<> WaitSeconds(double seconds, const CancellationToken& token, TimerClock clock) {
    const Completion<> completion;
    if (token.IsCancellationRequested())
        completion.Cancel();
    else if (seconds <= 0.0)
        completion.Succeed();
    else if (!token.CanBeCanceled())
        After(seconds, [completion] { completion.Succeed(); }, clock);
    else {
        // Shared, because the timer's call must undo a registration that is made only after the
        // timer. It is filled in time, as After never calls in the same frame.
        const auto forget = std::make_shared<std::function<void()>>();
        const Subscription timer = After(
            seconds,
            [completion, forget] {
                (*forget)();
                completion.Succeed();
            },
            clock);
        *forget = token.Register([completion, timer] {
            timer.Dispose();
            completion.Cancel();
        });
    }
    return completion.Task();
}
}

Task<> Delay(double seconds, CancellationToken token) {
    return WaitSeconds(seconds, token, TimerClock::Unscaled);
}
Task<> GameDelay(double seconds, CancellationToken token) {
    return WaitSeconds(seconds, token, TimerClock::Game);
}

}
