/*
 * Declares the settings dialog, which changes sound and vibration itself but leaves two results to
 * its opener: a new pilot name and a debug race to start. Both leave through streams, so the
 * opener should subscribe after opening it. The developer panel is part of the same overlay and
 * shows one page at a time.
 */
#pragma once

#include "base/overlay.h"
#include "common/widgets/developer_taps.h"
#include "common/widgets/toggle_behaviour.h"
#include "engine/core/latch.h"
#include "engine/ui/control.h"
#include "engine/ui/text.h"
#include "model/forward.h"
#include "model/unit_ref.h"
#include "screens/developer/develop_boxes_behaviour.h"
#include "screens/developer/develop_buttons_behaviour.h"
#include "screens/developer/develop_race_behaviour.h"

namespace Tavren::Services {
struct ICoreAudioService;
struct IHarborService;
struct IPilotService;
}

namespace Tavren::Ui {

// Sounds, vibration, and who the player is. It opens over the hub and over a race that stands still.
class SettingsOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    // Emits after this overlay has closed, so a listener can start the race without closing it
    // first.
    Engine::Stream<Models::Shared<Models::CoreContext>>& StartDebugRaceListener() { return _onStartDebugRaceSubject; }
    // The pilot's new name, for whoever opened this to save.
    Engine::Stream<std::string>& NameChangedListener() { return _onNameChangedSubject; }

private:
    void OnInjectComplete() override;
    void RenderTexts();
    void RenderConsent();
    // Runs on its own after OnInjectComplete; _userNameText keeps its earlier content until it
    // finishes.
    Engine::Task<> RenderUserAsync();
    void OnSoundsToggle(bool isOn);
    void OnVibrationsToggle(bool isOn);
    Engine::Task<> OnChangeNameButtonClick();
    Engine::Task<> OnDeleteAccountButtonClick();
    void OnHeaderButtonClick();
    // Reached from the develop button, from enough header taps, and from the back button on a
    // subpage.
    void OpenDeveloperPanel();
    // Takes any behaviour but expects one of the three page fields below.
    void ShowDeveloperPage(Engine::Behaviour& page);
    void OnDevelopBackButtonClick();
    Engine::Task<> StartDebugRaceAsync(Models::Shared<Models::CoreContext> context);

    FIELD(Engine::Button, _headerButton);
    FIELD(Engine::Button, _developButton);
    FIELD(Engine::Button, _changeNameButton);
    FIELD(Engine::Button, _supportButton);
    // Visibility and interactability are separate: whether GDPR applies is checked once when the
    // overlay is set up, the revoked state on each RenderConsent.
    FIELD(Engine::Button, _withdrawConsentButton);
    FIELD(Engine::Button, _copyUserIdButton);
    FIELD(Engine::SceneObject, _copiedSign);
    FIELD(Engine::Button, _deleteAccountButton);
    FIELD(ToggleBehaviour, _soundsToggle);
    FIELD(ToggleBehaviour, _vibrationsToggle);
    FIELD(Engine::SceneObject, _developPanel);  // with one of the three pages below
    FIELD(Engine::Button, _developBackButton);
    FIELD(DevelopButtonsBehaviour, _developButtons);
    FIELD(DevelopRaceBehaviour, _developRace);
    FIELD(DevelopBoxesBehaviour, _developBoxes);
    // This panel and the next are set as opposites in RenderTexts.
    FIELD(Engine::SceneObject, _googlePlayPanel);
    FIELD(Engine::SceneObject, _appleGameCenterPanel);
    FIELD(Engine::Text, _userNameText);
    FIELD(Engine::Text, _userIdText);
    FIELD(Engine::Text, _versionText);
    FIELD(Engine::Text, _withdrawConsentText);
    // The race's own sound, switched in addition to the volume of Context().Audio().
    INJECT(Services::ICoreAudioService, _coreAudio);
    INJECT(Services::IPilotService, _pilotService);
    INJECT(Services::IHarborService, _harborService);

    // Counts taps on the header towards opening the developer panel.
    DeveloperTaps _developerTaps;
    Engine::Latch _opening;  // another dialog
    Engine::Subject<Models::Shared<Models::CoreContext>> _onStartDebugRaceSubject;
    Engine::Subject<std::string> _onNameChangedSubject;
};

}
