/*
 * Declares the overlay for the pilot's name, opened with a ChangeNameOverlayContext and reporting
 * through a stream.
 */
#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/screens.h"

namespace Tavren::Ui {

// The pilot's name. It tells the new one before it closes.
class ChangeNameOverlay final : public Services::BaseOverlay<Models::ChangeNameOverlayContext> {
public:
    // Refers to a member of the overlay, so it must not be used after the overlay is gone.
    Engine::Stream<std::string>& NameChangedListener() { return _onNameChangedSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::ChangeNameOverlayContext> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
    Engine::Subject<std::string> _onNameChangedSubject;
};

}
