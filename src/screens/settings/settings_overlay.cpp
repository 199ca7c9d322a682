/*
 * Connects the settings dialog's controls to the services behind them. OnInjectComplete wires the
 * buttons and toggles, then fills the texts; the pilot's name follows when RenderUserAsync has
 * fetched it. Toggle handlers save their value at once, while the name and delete buttons open
 * further overlays under one shared latch. The developer pages sit in a panel of this same
 * overlay, and a race started there is announced after the overlay has closed.
 */
#include "screens/settings/settings_overlay.h"

#include "base/audio_track_service.h"
#include "base/harbor_service.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "engine/draw/window.h"
#include "engine/scene/world.h"
#include "framework/environment_service.h"
#include "framework/localization_service.h"
#include "framework/privacy_service.h"
#include "framework/settings_service.h"
#include "framework/user_service.h"
#include "framework/utils/rich_host.h"
#include "model/pilot.h"
#include "platform/build_settings.h"
#include "platform/consent.h"
#include "screens/settings/change_name_overlay.h"
#include "screens/settings/delete_account_overlay.h"
#include "services/garage/pilot_service.h"

namespace Tavren::Ui {

BEHAVIOUR(SettingsOverlay)

void SettingsOverlay::OnInjectComplete() {
    // The toggles receive their saved state before their listeners are attached, so whatever
    // Initialize emits has no handler here yet.
    const Lumo::ISettingsService& settings = Context().Settings();
    _soundsToggle->Initialize(settings.SoundsEnabled());
    _vibrationsToggle->Initialize(settings.VibrationEnabled());
    _soundsToggle->ToggleListener().Subscribe(*this, &SettingsOverlay::OnSoundsToggle);
    _vibrationsToggle->ToggleListener().Subscribe(*this, &SettingsOverlay::OnVibrationsToggle);

    _headerButton->ClickListener().Subscribe(*this, &SettingsOverlay::OnHeaderButtonClick);
    _developButton->ClickListener().Subscribe(*this, &SettingsOverlay::OpenDeveloperPanel);
    _changeNameButton->ClickListener().Subscribe(*this, &SettingsOverlay::OnChangeNameButtonClick);
    _deleteAccountButton->ClickListener().Subscribe(*this, &SettingsOverlay::OnDeleteAccountButtonClick);
    // A lambda rather than a method, since the call needs nothing but the context.
    _supportButton->ClickListener().Subscribe(*this, [this] { Context().Privacy().OpenSupportUrl(); });
    // RenderConsent follows the revocation so that the button and its label are set from the new
    // status. Without it they would keep the state drawn when the overlay opened.
    _withdrawConsentButton->ClickListener().Subscribe(*this, [this] {
        _harborService->RevokeGdprConsent();
        RenderConsent();
    });
    // Copies the text as displayed, so the clipboard holds the "User Id: " label along with the
    // id. A change to the format in RenderTexts changes what is copied.
    _copyUserIdButton->ClickListener().Subscribe(*this, [this] {
        Engine::Clipboard::SetText(_userIdText->Content());
        _copiedSign->SetActive(true);
    });

    _developBackButton->ClickListener().Subscribe(*this, &SettingsOverlay::OnDevelopBackButtonClick);
    // The buttons page only announces the choice; the switch to the race or boxes page happens
    // here, so the pages need not know each other.
    _developButtons->RaceListener().Subscribe(*this, [this] { ShowDeveloperPage(*_developRace); });
    _developButtons->BoxesListener().Subscribe(*this, [this] { ShowDeveloperPage(*_developBoxes); });
    _developRace->RaceListener().Subscribe(*this, &SettingsOverlay::StartDebugRaceAsync);

    // Outside the Develop environment this button is hidden, and the header taps are the way into
    // the panel.
    _developButton->Object().SetActive(Context().Environment().Type() == Lumo::EnvironmentType::Develop);
    _supportButton->Object().SetActive(!Platform::Settings().SupportLink.empty());
    // An unknown answer (no value) counts as not applicable and hides the button.
    _withdrawConsentButton->Object().SetActive(_harborService->GdprApplicable().value_or(false));
    RenderTexts();
    RenderConsent();
    // Started and not awaited: the rest of the overlay is ready while the pilot is still being
    // fetched.
    Start(RenderUserAsync());
}

// Exactly one of the two store panels is active. An editor counts as Google Play, whatever system
// it runs on. The version line joins three parts: version 1.8.0 in Develop without a test group
// reads "Version: 1.8.0-develop+group.default", and any other environment type prints "master".
void SettingsOverlay::RenderTexts() {
    const bool hasGooglePlay = Utils::RichHost::IsAnyEditor() || Utils::RichHost::IsAndroid();
    _googlePlayPanel->SetActive(hasGooglePlay);
    _appleGameCenterPanel->SetActive(!hasGooglePlay);

    const Lumo::IEnvironmentService& environment = Context().Environment();
    const bool isDevelop = environment.Type() == Lumo::EnvironmentType::Develop;
    _userIdText->SetText(Engine::Format("User Id: {0}", Context().User().Latest()->Id));
    _versionText->SetText(Engine::Format("Version: {0}-{1}+group.{2}", environment.Version(),
                                         isDevelop ? "develop" : "master",
                                         _harborService->AbTestGroup().value_or("default")));
}

// Sets the button and its label from the stored status, so it can be called again at any time.
// Once consent is revoked the button stays visible but cannot be pressed, and the label changes to
// the withdrawn text.
void SettingsOverlay::RenderConsent() {
    const bool isWithdrawn = _harborService->GetGdprStatus() == int(Platform::Consent::Revoked);
    _withdrawConsentButton->SetInteractable(!isWithdrawn);
    _withdrawConsentText->SetText(
        Engine::ToUpper(Context().Localization().GetString(isWithdrawn ? "consent_withdrawn" : "withdraw_consent")));
}

Engine::Task<> SettingsOverlay::RenderUserAsync() {
    const Models::Shared<Models::Pilot> pilot = co_await _pilotService->CurrentAsync();
    _userNameText->SetText(pilot->Name);
}

// Saves the choice, then sets the general volume to 1 or 0. The race audio has its own switch and
// also needs running time: turning sounds on at time scale 0 gives volume 1 but leaves _coreAudio
// disabled.
void SettingsOverlay::OnSoundsToggle(bool isOn) {
    Context().Settings().SetSoundsEnabled(isOn);
    Context().Audio().SetVolume(isOn ? 1.0f : 0.0f);
    // A race that stands still is silent until it goes on.
    _coreAudio->SetEnabled(isOn && Engine::Time::Scale() > 0.0f);
}

void SettingsOverlay::OnVibrationsToggle(bool isOn) {
    Context().Settings().SetVibrationEnabled(isOn);
}

// The turn is held until this coroutine ends, which covers the opening of the dialog. A second tap
// in that time, here or on the delete button, gets no turn and does nothing.
Engine::Task<> SettingsOverlay::OnChangeNameButtonClick() {
    const auto turn = _opening.Take();
    if (!turn) co_return;
    const auto dialog = co_await Context().Ui().OpenOverlayAsync<ChangeNameOverlay>(
        std::make_shared<const Models::ChangeNameOverlayContext>());
    // A new name is shown here and passed on; this overlay does not save it.
    dialog->NameChangedListener().Subscribe(*this, [this](const std::string& name) {
        _userNameText->SetText(name);
        _onNameChangedSubject.Emit(name);
    });
}

Engine::Task<> SettingsOverlay::OnDeleteAccountButtonClick() {
    const auto turn = _opening.Take();
    if (!turn) co_return;
    co_await Context().Ui().OpenOverlayAsync<DeleteAccountOverlay>();
}

// DeveloperTaps decides when the taps are enough; until Add returns true, a tap has no other
// effect.
void SettingsOverlay::OnHeaderButtonClick() {
    if (_developerTaps.Add()) OpenDeveloperPanel();
}

// Also the way back from a subpage, so the buttons page is rendered afresh on each return.
void SettingsOverlay::OpenDeveloperPanel() {
    _developPanel->SetActive(true);
    _developButtons->Render();
    ShowDeveloperPage(*_developButtons);
}

// Compares objects by address, so exactly the given page stays active and the other two are turned
// off. The page must be one of the three listed, or none would be left showing.
void SettingsOverlay::ShowDeveloperPage(Engine::Behaviour& page) {
    for (Engine::SceneObject* one : {&_developButtons->Object(), &_developRace->Object(), &_developBoxes->Object()})
        one->SetActive(one == &page.Object());
}

// Goes one level up: from the race or boxes page to the buttons, and from the buttons out of the
// panel.
void SettingsOverlay::OnDevelopBackButtonClick() {
    if (_developButtons->Object().ActiveSelf())
        _developPanel->SetActive(false);
    else
        OpenDeveloperPanel();
}

// The context is taken by value because it must outlive the wait for the close. Listeners hear of
// the race only after CloseAsync has finished.
Engine::Task<> SettingsOverlay::StartDebugRaceAsync(Models::Shared<Models::CoreContext> context) {
    co_await CloseAsync();
    _onStartDebugRaceSubject.Emit(context);
}

}
