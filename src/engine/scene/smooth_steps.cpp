/*
 * Shows objects between physics steps and lets them brake smoothly. Input puts each object back
 * where the last step left it, PhysicsStep records where the step has moved it, and Animate works
 * out the braking and then sets the place to be seen. They share _way, the recent places with the
 * newest first, and the pair _own and _isShown, which undo the showing.
 */
#include "engine/scene/smooth_steps.h"

#include "engine/scene/world_data.h"

namespace Engine {

BEHAVIOUR(SmoothSteps)

namespace {
constexpr float BrakingTime = 0.5f;  // seconds
constexpr float MinPace = 0.02f;     // so that it arrives
}

// After physics, and before whatever moves in frames.
class SmoothStepsSystem final : public WorldSystem {
public:
    explicit SmoothStepsSystem(World& world) : _hasPicture(world.Settings().HasPicture) {}

    void Input() override {
        for (SmoothSteps* one : All)
            one->Restore();
    }
    void PhysicsStep(float) override {
        if (!_hasPicture) return;
        for (SmoothSteps* one : All)
            one->Record();
    }
    void Animate() override {
        // All brake before one is shown: Show reads the leader's _lag, which Brake writes, and
        // would otherwise depend on the order in All.
        for (SmoothSteps* one : All)
            one->Brake();
        for (SmoothSteps* one : All)
            one->Show();
    }

    std::vector<SmoothSteps*> All;

private:
    bool _hasPicture;
};
WORLD_SYSTEM(SmoothStepsSystem, 15)

float SmoothSteps::Share() {
    const WorldClock& clock = Detail::CurrentWorld().Clock;
    return clock.PhysicsStep > 0.0f ? Clamp01(float((clock.Game - clock.Physics) / clock.PhysicsStep)) : 1.0f;
}

float SmoothSteps::StepsBehind() const {
    // With steps of 0.02 s and a Share of 0.75 this is 0.25; being 0.01 s late adds another 0.5.
    return 1.0f - Share() + (_late > 0.0f ? _late / Time::PhysicsStep() : 0.0f);
}

SmoothSteps::Place SmoothSteps::Seen(float stepsBehind) const {
    // Needs at least one recorded place. 1.25 steps behind lies a quarter of the way from _way[1]
    // to _way[2]; beyond the oldest place both indices stay on it.
    const std::size_t after = std::min(std::size_t(stepsBehind), _way.size() - 1);
    const std::size_t before = std::min(after + 1, _way.size() - 1);
    const float share = stepsBehind - float(after);
    return {Lerp(_way[after].Position, _way[before].Position, share),
            Slerp(_way[after].Rotation, _way[before].Rotation, share)};
}

void SmoothSteps::OnEnable() {
    Jump();
    World::Current().System<SmoothStepsSystem>().All.push_back(this);
}

void SmoothSteps::OnDisable() {
    Restore();
    std::erase(World::Current().System<SmoothStepsSystem>().All, this);
}

void SmoothSteps::Jump() {
    _way.clear();
    _isShown = false;
    _lag = {};
    _late = _left = 0.0f;
    _pace = 1.0f;
}

void SmoothSteps::ComeToRest(float seconds) {
    _left = seconds + StepsBehind() * Time::PhysicsStep();
}

// Evenly, along the way that the steps have taken.
void SmoothSteps::Brake() {
    if (_left <= 0.0f) return;
    const float seconds = Time::Delta();
    // The pace falls by its square divided by twice what is left. Braking starts once less than
    // 0.25 s are left, where that is about 2 per second, so it takes about 0.5 s. Once begun, it
    // goes on even if _left grows.
    if (_pace < 1.0f || _left < 0.5f * BrakingTime)
        _pace = std::max(_pace - _pace * _pace / (2.0f * _left) * seconds, MinPace);
    _left -= _pace * seconds;
    _late += (1.0f - _pace) * seconds;
    // Whoever stays with it knows its place from before the step, and so is that far behind it.
    if (!_way.empty()) _lag = Seen(StepsBehind() + _pace).Position - Seen(2.0f - Share()).Position;
    if (_left > 0.0f) return;
    _lag = {};
    _late = 0.0f;
    _pace = 1.0f;
}

void SmoothSteps::Record() {
    _way.push_front({Object().Position(), Object().Rotation()});
    _own = {Object().LocalPosition(), Object().LocalRotation()};
}

void SmoothSteps::Show() {
    if (_way.empty()) return;
    _isShown = true;
    const float behind = StepsBehind();
    const Place seen = Seen(behind);
    Object().SetPosition(_leader ? seen.Position + _leader->_lag : seen.Position);
    Object().SetRotation(seen.Rotation);
    // Brake looks up to one step further back than this, hence three places for 0.25 steps behind
    // and not two.
    _way.resize(std::min(_way.size(), std::size_t(behind) + 3));
}

void SmoothSteps::Restore() {
    // After Jump the flag is off, so the object stays where it was put.
    if (!std::exchange(_isShown, false)) return;
    Object().SetLocalPosition(_own.Position);
    Object().SetLocalRotation(_own.Rotation);
}

}
