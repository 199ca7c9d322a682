#pragma once

#include <memory>

#include "engine/scene/object.h"
#include "race_engine/car/body_transform_behaviour.h"

namespace Tumble {

class CarSound;

// Where a car is shown. The same numbers as ResourceType.
enum class CarUsePlace { Core, Meta, TrackPreview };

// What a unique vehicle may know of its car. Outside a race there is only the place: asking for more raises an invalid
// operation.
class UniqueParametersProvider {
public:
    struct Race {
        float RoadWidth = 0.0f;
        Engine::SceneObject* CarBody = nullptr;
        BodyTransformBehaviour::Parameters BodyTransformBehaviourParameters;
        DynamicValue<float> CarXFunction;  // from the middle of the road
        DynamicValue<float> CarSpeedFunction;
        DynamicValue<bool> IsCarInAirFunction;
        DynamicValue<Engine::Vector3> LocalVelocityFunction;
        DynamicValue<bool> IsBuffActiveFunction;
    };

    static std::shared_ptr<const UniqueParametersProvider> Core(Race race);
    static std::shared_ptr<const UniqueParametersProvider> Empty(CarUsePlace place);

    Tumble::CarUsePlace CarUsePlace() const { return _place; }
    bool HasRace() const { return _race.has_value(); }
    float RoadWidth() const { return InRace().RoadWidth; }
    Engine::SceneObject* CarBody() const { return InRace().CarBody; }
    const BodyTransformBehaviour::Parameters& BodyTransformBehaviourParameters() const {
        return InRace().BodyTransformBehaviourParameters;
    }
    float CarX() const { return InRace().CarXFunction(); }
    float CarSpeed() const { return InRace().CarSpeedFunction(); }
    bool IsCarInAir() const { return InRace().IsCarInAirFunction(); }
    Engine::Vector3 LocalVelocity() const { return InRace().LocalVelocityFunction(); }
    bool IsBuffActive() const { return InRace().IsBuffActiveFunction(); }
    const Race& InRace() const;

private:
    Tumble::CarUsePlace _place = Tumble::CarUsePlace::Core;
    std::optional<Race> _race;
};

// The part of a car that moves by rules of its own: a duck's head, a crane, legs. It never changes how the car drives.
class UniqueVehicleBehaviour : public Engine::Behaviour {
public:
    UniqueVehicleBehaviour();
    ~UniqueVehicleBehaviour() override;

    // Once; a second time changes nothing.
    void Initialize(std::shared_ptr<const UniqueParametersProvider> provider);
    // 0 is the normal form, 1 the boosted one. Does nothing before Initialize.
    void UpdateBuff(float buffRatio);

    virtual const CarSound& UniqueCarSound();
    // Null: the car's body moves like others.
    virtual IBodyTransformBehaviour* UniqueBodyTransformBehaviour() { return nullptr; }
    // Each physics step. The tilt is signed and grows with the bend.
    virtual void ExternalFixedUpdate(float speed, float turnsTiltRatio) {}
    virtual void Buff(bool immediately) {}
    virtual void Debuff() {}
    virtual void RemovePilot() {}

    VALUE(bool, HasThrowableParts, false);  // parts fly off when it changes its form

protected:
    virtual void InitializeBehaviour(CarUsePlace place) {}
    virtual void UpdateBuffBehaviour(float buffRatio) {}
    const UniqueParametersProvider& Provider() const { return *_uniqueParametersProvider; }

private:
    std::shared_ptr<const UniqueParametersProvider> _uniqueParametersProvider;
};

}
