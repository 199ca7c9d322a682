/*
 * Passes the state of the race on to the panels above it. RenderNitro prepares the button and
 * waits for the countdown, whose end brings in the buff panel and, outside the nitro lesson, the
 * button. During the race, presses and charge are handed to button, tip and wind, until
 * RaceComplete clears the screen.
 */
#include "screens/race/scene/core_ui_behaviour.h"

#include "engine/motion/tween.h"
#include "framework/user_service.h"
#include "framework/utils/game_object_extensions.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/tutorial.h"

namespace Tavren::Ui {

BEHAVIOUR(CoreUiBehaviour)

using Engine::Axis;
using Engine::Ease;
using Engine::Tween;

void CoreUiBehaviour::RenderNitro(bool isUltraNitroEnabled) {
    using Style = NitroButtonBehaviour::StyleType;
    _uiManager->CountdownFinishedListener().Subscribe(*this, &CoreUiBehaviour::OnCountdownCompleted);
    _nitroButton->Render(isUltraNitroEnabled ? Style::Ultra : Style::Normal);
    _nitroTip->RenderAutoTip();
}

Engine::Task<> CoreUiBehaviour::OnCountdownCompleted() {
    _buffPanelTransform->SetActive(true);
    if (!IsNitroTaughtNow()) co_await Utils::GameObjectExtensions::ShowBounceAsync(_nitroButton->Object());
}

// Only in the first race, unless the player has skipped all lessons.
bool CoreUiBehaviour::IsNitroTaughtNow() const {
    // Without a user the flag set in the scene decides alone. With one, a true flag still needs
    // zero counted races and a tutorial step below Complete; after one race the button comes with
    // the countdown again.
    if (!_isNitroTaught || !UnsafeUser) return _isNitroTaught;
    const auto player = UnsafeUser->Properties<Models::Properties>();
    return Models::RaceIndexExtensions::CountRaces(player->RaceIndex) == 0 &&
           player->TutorialStep < int(Models::TutorialStep::Complete);
}

void CoreUiBehaviour::RenderNitroPress(bool isPressed) {
    _nitroButton->RenderPress(isPressed);
    _nitroTip->RenderPress(isPressed);
    Tween::Fade(_wind, isPressed ? 1.0f : 0.0f, WindDuration);
}

void CoreUiBehaviour::RenderNitroTip(const std::string& message, float seconds) {
    _nitroTip->RenderTip(message, seconds);
}

void CoreUiBehaviour::SetNitro(float value) {
    _nitroButton->SetValue(value);
}

void CoreUiBehaviour::RaceComplete() {
    // Its key would still work.
    _nitroButton->Button().SetInteractable(false);
    _nitroTip->Hide();
    // Flipping the sign of Y carries a panel over the edge that it is anchored to: one at -80 goes
    // to 80, one at 60 to -60. A panel at 0 would stay where it is.
    for (Engine::SceneObject* panel :
         {_pauseTransform.Get(), _statsTransform.Get(), _progressTransform.Get(), _placeTransform.Get(),
          _nitroButtonTransform.Get(), _buffPanelTransform.Get(), _mapTransform.Get()})
        Tween::MoveAnchored(panel, Axis::Y, -panel->AnchoredPosition().Y, EffectDuration).Ease(Ease::InBack);
}

}
