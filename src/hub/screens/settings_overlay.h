/*
 * Declares the settings overlay, which is opened without data of its own and offers its results as
 * two streams: a context for a debug race and a changed name.
 */
#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Ui {

// Sounds, music, vibration, and who the player is.
class SettingsOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    // Carries a whole CoreContext, so a listener gets the race's car and track with it.
    Engine::Stream<Models::Shared<Models::CoreContext>>& StartDebugRaceListener() { return _onStartDebugRaceSubject; }
    Engine::Stream<std::string>& NameChangedListener() { return _onNameChangedSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
    Engine::Subject<Models::Shared<Models::CoreContext>> _onStartDebugRaceSubject;
    Engine::Subject<std::string> _onNameChangedSubject;
};

}
