/*
 * Sets the pilot's animation and shows the props that go with it. Play does the work; PlayDefault
 * calls it with the configured state when the object is enabled and when an activity begins,
 * completes or is removed.
 */
#include "screens/parts/pilot_view_behaviour.h"

#include "model/activity.h"
#include "services/progress/activity_service.h"

namespace Tavren::Ui {

BEHAVIOUR(PilotViewBehaviour)

PilotViewBehaviour::PilotViewBehaviour() = default;
PilotViewBehaviour::~PilotViewBehaviour() = default;

void PilotViewBehaviour::OnInjectComplete() {
    _activityService->BeginListener().Subscribe(*this, &PilotViewBehaviour::PlayDefault);
    _activityService->CompleteListener().Subscribe(*this, &PilotViewBehaviour::PlayDefault);
    _activityService->RemoveListener().Subscribe(*this, &PilotViewBehaviour::PlayDefault);
}

void PilotViewBehaviour::PlayDefault() {
    Play(_defaultState == CharacterState::None ? CharacterState::Idle : _defaultState.Get());
}

void PilotViewBehaviour::Play(CharacterState type) {
    const std::string_view trigger = CharacterStateExtensions::AsId(type);
    const bool hasExpander = type == CharacterState::UseExpander;
    _book->SetActive(type == CharacterState::Read);
    for (Engine::SceneObject* dumbbell : _dumbbells)
        dumbbell->SetActive(type == CharacterState::UseDumbbells);
    _wheelAnimator->Object().SetActive(hasExpander);
    if (hasExpander) _wheelAnimator->SetTrigger(trigger);
    // Drops an Idle trigger still pending, so that it can't pull the pilot out of the new state.
    // If Idle itself is asked for, the next line sets it again.
    _animator->ResetTrigger(CharacterStateExtensions::AsId(CharacterState::Idle));
    _animator->SetTrigger(trigger);
}

}
