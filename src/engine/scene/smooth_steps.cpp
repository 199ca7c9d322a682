#include "engine/scene/smooth_steps.h"

#include "engine/scene/world_data.h"

namespace Engine {

BEHAVIOUR(SmoothSteps)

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
        const float share = SmoothSteps::Share();
        for (SmoothSteps* one : All)
            one->Show(share);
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

void SmoothSteps::OnEnable() {
    _hasStep = false;
    World::Current().System<SmoothStepsSystem>().All.push_back(this);
}

void SmoothSteps::OnDisable() {
    Restore();
    std::erase(World::Current().System<SmoothStepsSystem>().All, this);
}

void SmoothSteps::Jump() {
    _hasStep = false;
    _isShown = false;
}

void SmoothSteps::Record() {
    const Place now{Object().Position(), Object().Rotation()};
    _before = std::exchange(_hasStep, true) ? _after : now;
    _after = now;
    _own = {Object().LocalPosition(), Object().LocalRotation()};
}

void SmoothSteps::Show(float share) {
    if (!_hasStep) return;
    _isShown = true;
    Object().SetPosition(Lerp(_before.Position, _after.Position, share));
    Object().SetRotation(Slerp(_before.Rotation, _after.Rotation, share));
}

void SmoothSteps::Restore() {
    if (!std::exchange(_isShown, false)) return;
    Object().SetLocalPosition(_own.Position);
    Object().SetLocalRotation(_own.Rotation);
}

}
