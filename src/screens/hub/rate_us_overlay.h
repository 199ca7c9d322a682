#pragma once

#include "base/overlay.h"
#include "engine/core/latch.h"
#include "engine/ui/control.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Services {
struct IRateUsService;
}

namespace Tavren::Ui {

// How does the player like the game? Whoever has answered, or closed it twice, is never asked again.
class RateUsOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef>) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> AnswerAsync(bool isLiked);
    Engine::Task<> OnCloseClick() override;

    FIELD(Engine::Button, _actionButton);
    FIELD(Engine::Button, _secondaryActionButton);
    INJECT(Services::IRateUsService, _rateUsService);
    Engine::Latch _answering;
};

}
