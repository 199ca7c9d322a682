#pragma once

#include "base/overlay.h"
#include "engine/core/latch.h"
#include "engine/ui/control.h"
#include "engine/ui/text.h"
#include "model/unit_ref.h"

namespace Tavren::Ui {

// How to delete what a game without accounts keeps on the device.
class DeleteAccountOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    // The player has read it, and the dialog is gone.
    Engine::Stream<Engine::Unit>& ActionClickedListener() { return _onActionClickedSubject; }

private:
    void OnInjectComplete() override;
    Engine::Task<> OnActionButtonClick();

    FIELD(Engine::Text, _warningText);
    FIELD(Engine::Button, _actionButton);
    Engine::Once _confirmed;
    Engine::Subject<Engine::Unit> _onActionClickedSubject;
};

}
