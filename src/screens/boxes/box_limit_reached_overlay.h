#pragma once

#include "base/overlay.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Services {
struct IAssetsService;
struct IBoxesService;
}

namespace Tavren::Ui {

// All slots are full: a race now gives no box. It stays open when the player wants to race all the same, and is shown
// once in a run of the game.
class BoxLimitReachedOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    Engine::Stream<Engine::Unit>& ActionClickListener() { return _onActionClickSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> RenderBoxesAsync();

    FIELD(Engine::Button, _actionButton);
    LIST_FIELD(Engine::Image, _boxImages);  // by slot
    INJECT(Lumo::IUserService, _userService);
    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::IAssetsService, _assetsService);
    Engine::Subject<Engine::Unit> _onActionClickSubject;
};

}
