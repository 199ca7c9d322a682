/*
 * Declares a small view that renders one box. RenderAsync finishes when picture and name are both
 * set, so a caller can await it before it goes on.
 */
#pragma once

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Services {
struct IAssetsService;
}

namespace Tavren::Ui {

// A box's picture and name.
class BoxTitleView final : public Lumo::InjectContextBehaviour {
public:
    BoxTitleView();
    ~BoxTitleView() override;

    Engine::Task<> RenderAsync(Models::Shared<Models::Box> box);

private:
    FIELD(Engine::Image, _boxImage);
    FIELD(Engine::Text, _titleText);
    INJECT(Services::IAssetsService, _assetsService);
};

}
