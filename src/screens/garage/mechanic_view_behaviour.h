#pragma once

#include "engine/motion/animator.h"
#include "framework/inject_context_behaviour.h"
#include "services/garage/character_state.h"

namespace Tavren::Ui {

// The mechanic of the garage: listens to music, or works on the car with what he has at hand.
class MechanicViewBehaviour final : public Lumo::InjectContextBehaviour {
public:
    MechanicViewBehaviour();
    ~MechanicViewBehaviour() override;

    void Idle();
    void Work();
    void Play(CharacterState state);
    void RenderPoof();
    ACTION(Idle);
    ACTION(Work);
    ACTION(RenderPoof);

private:
    void OnInjectComplete() override { Idle(); }

    FIELD(Engine::Animator, _animator);
    FIELD(Engine::SceneObject, _poofFx);
    FIELD(Engine::SceneObject, _bookObject);
    FIELD(Engine::SceneObject, _formulasObject);
    FIELD(Engine::SceneObject, _headphonesObject);
    FIELD(Engine::SceneObject, _wrenchObject);
    FIELD(Engine::SceneObject, _hammerObject);
    FIELD(Engine::SceneObject, _weldingObject);

    Engine::SubscriptionSlot _hiding;  // of the poof
};

}
