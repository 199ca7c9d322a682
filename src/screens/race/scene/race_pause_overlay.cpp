/*
 * Runs the pause screen: a tap on an action button sends the choice to RacePauseBehaviour and
 * closes the overlay. The buttons for developers are shown at once in the develop environment, and
 * elsewhere after enough taps on the header. One of them opens the settings, and a name changed
 * there is saved to the player's pilot.
 */
#include "screens/race/scene/race_pause_overlay.h"

#include "base/harbor_service.h"
#include "engine/core/format.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "framework/environment_service.h"
#include "framework/user_service.h"
#include "model/pilot.h"
#include "model/player.h"
#include "model/properties.h"
#include "screens/settings/settings_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(RacePauseOverlay)

void RacePauseOverlay::OnInjectComplete() {
    _headerButton->ClickListener().Subscribe(*this, &RacePauseOverlay::OnHeaderTap);
    Choose(*_continueButton, PauseActionType::Continue);
    Choose(*_quitButton, PauseActionType::Quit);
    Choose(*_completeButton, PauseActionType::Complete);
    Choose(*_skipTutorialButton, PauseActionType::SkipTutorial);
    _developerButton->ClickListener().Subscribe(*this, &RacePauseOverlay::OnDeveloperButtonClick);

    const Lumo::IEnvironmentService& environment = Context().Environment();
    const bool isDevelop = environment.Type() == Lumo::EnvironmentType::Develop;
    ShowDeveloperButtons(isDevelop);
    _userIdText->SetText(Engine::Format("User Id: {0}", Context().User().Latest()->Id));
    // Any environment but Develop is shown as master. Version 1.2 in Develop without a test group
    // reads "Version: 1.2-develop+group.default".
    _versionText->SetText(Engine::Format("Version: {0}-{1}+group.{2}", environment.Version(),
                                         isDevelop ? "develop" : "master",
                                         _harborService->AbTestGroup().value_or("default")));
}

// The choice is emitted before the closing starts, so listeners hear it while the overlay is still
// open.
void RacePauseOverlay::Choose(Engine::Button& button, PauseActionType action) {
    button.ClickListener().Subscribe(*this, [this, action] {
        _onActionSubject.Emit(action);
        return CloseAsync();
    });
}

void RacePauseOverlay::OnHeaderTap() {
    if (_developerTaps.Add()) ShowDeveloperButtons(true);
}

void RacePauseOverlay::ShowDeveloperButtons(bool isShown) {
    _completeButton->Object().SetActive(isShown);
    _skipTutorialButton->Object().SetActive(isShown);
    _developerButton->Object().SetActive(isShown);
}

Engine::Task<> RacePauseOverlay::OnDeveloperButtonClick() {
    // A second tap while the settings are still opening gets no turn and is dropped, so they don't
    // open twice.
    const auto turn = _openingSettings.Take();
    if (!turn) co_return;
    const auto settings = co_await Context().Ui().OpenOverlayAsync<SettingsOverlay>();
    settings->NameChangedListener().Subscribe(*this, &RacePauseOverlay::SaveNameAsync);
}

// The name is taken by value because the coroutine may outlive the caller's string. Only the
// pilot's name is replaced; the builders start from the present pilot and player.
Engine::Task<> RacePauseOverlay::SaveNameAsync(std::string name) {
    const Models::Shared<Models::Properties> player = Models::PlayerOf(Context().User());
    const Models::Shared<Models::Pilot> pilot = Models::Pilot::Builder(player->Pilot).Name(std::move(name)).Build();
    co_await Context().User().UpdateAsync(Models::Properties::Builder(player).Pilot(pilot).Build());
}

}
