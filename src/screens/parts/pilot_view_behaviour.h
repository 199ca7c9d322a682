/*
 * Declares the pilot's figure, which goes to its default state on enabling and on activity
 * changes, and takes other states through Play.
 */
#pragma once

#include "engine/motion/animator.h"
#include "framework/inject_context_behaviour.h"
#include "services/garage/character_state.h"

namespace Tavren::Services {
class IActivityService;
}

namespace Tavren::Ui {

// The pilot on foot, with what he trains with:
//   <PilotViewBehaviour name="_pilotView" template="characters/Pilot" defaultState="UseDumbbells"/>
class PilotViewBehaviour final : public Lumo::InjectContextBehaviour {
public:
    PilotViewBehaviour();
    ~PilotViewBehaviour() override;

    void Play(CharacterState type);

private:
    void OnInjectComplete() override;
    // PlayDefault needs no injected service, so it doesn't depend on OnInjectComplete having run.
    void OnEnable() override { PlayDefault(); }
    void PlayDefault();

    // None stands for Idle.
    VALUE(CharacterState, _defaultState, CharacterState::None);
    FIELD(Engine::Animator, _animator);
    FIELD(Engine::Animator, _wheelAnimator);  // of the expander
    LIST_FIELD(Engine::SceneObject, _dumbbells);
    FIELD(Engine::SceneObject, _book);
    INJECT(Services::IActivityService, _activityService);
};

}
