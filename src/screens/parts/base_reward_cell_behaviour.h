#pragma once

#include "common/assets_service.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Ui {

// A cell that shows one reward. Screens render it right after copying it: call this Render first.
template <class T>
class BaseRewardCellBehaviour : public Lumo::InjectContextBehaviour {
public:
    virtual void Render(T reward) {}

protected:
    FIELD(Engine::Image, _backgroundImage);
    FIELD(Engine::Image, _iconImage);
    FIELD(Engine::Text, _amountText);
    INJECT(Services::IAssetsService, _assetsService);
};

}
