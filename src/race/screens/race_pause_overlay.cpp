/*
 * Shows the pause menu and reports the player's choice. OnInjectComplete ties each choice button
 * to one action through Choose, which emits the action and closes the overlay. The buttons for
 * completing the race and skipping the tutorial start visible in the develop environment;
 * elsewhere repeated taps on the header bring them up.
 */
#include "race/screens/race_pause_overlay.h"

#include "analytics/harbor_service.h"
#include "engine/core/format.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "framework/environment_service.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"

namespace Tavren::Ui {

BEHAVIOUR(RacePauseOverlay)

void RacePauseOverlay::OnInjectComplete() {
    _headerButton->ClickListener().Subscribe(*this, &RacePauseOverlay::OnHeaderTap);
    Choose(*_continueButton, PauseActionType::Continue);
    Choose(*_quitButton, PauseActionType::Quit);
    Choose(*_completeButton, PauseActionType::Complete);
    Choose(*_skipTutorialButton, PauseActionType::SkipTutorial);

    // Escape clicks the continue button, so it takes the same path as a tap: action first, then
    // closing.
    Engine::Input::KeyListener().Subscribe(*this, [this](Engine::Key key) {
        if (key == Engine::Key::Escape) _continueButton->Click();
    });

    const Lumo::IEnvironmentService& environment = Context().Environment();
    const bool isDevelop = environment.Type() == Lumo::EnvironmentType::Develop;
    ShowDeveloperButtons(isDevelop);
    const Lumo::ILocalizationService& texts = Context().Localization();
    _titleText->SetText(texts.GetString("pause"));
    _resumeText->SetText(texts.GetString("resume"));
    _quitText->SetText(texts.GetString("quit"));
    _forceCompleteText->SetText(texts.GetString("force_complete"));
    _skipTutorialText->SetText(texts.GetString("skip_tutorial"));
    _userIdText->SetText(Engine::Format("User Id: {0}", Context().User().Latest()->Id));
    // Version 7 outside develop with group b gives "Version: 7-master+group.b"; without a group
    // the text ends after the dot.
    _versionText->SetText(Engine::Format("Version: {0}-{1}+group.{2}", environment.Version(),
                                         isDevelop ? "develop" : "master", _harborService->AbTestGroup().value_or("")));
}

// The action is emitted before closing starts, so listeners hear the choice while the overlay is
// still there.
void RacePauseOverlay::Choose(Engine::Button& button, PauseActionType action) {
    button.ClickListener().Subscribe(*this, [this, action] {
        _onActionSubject.Emit(action);
        return CloseAsync();
    });
}

// The count is checked before it is raised: with DeveloperSettingsTaps at 5, five taps count and
// the sixth shows the buttons. The timeout sets the count back to 0. It runs on unscaled time, so
// a changed time scale doesn't stretch or stop it.
void RacePauseOverlay::OnHeaderTap() {
    if (_developerTapsCount >= DeveloperSettingsTaps) return ShowDeveloperButtons(true);
    ++_developerTapsCount;
    _developerTapsReset =
        Engine::After(
            DeveloperSettingsTapsTimeout, [this] { _developerTapsCount = 0; }, Engine::TimerClock::Unscaled)
            .Until(*this);
}

void RacePauseOverlay::ShowDeveloperButtons(bool isShown) {
    _completeButton->Object().SetActive(isShown);
    _skipTutorialButton->Object().SetActive(isShown);
}

}
