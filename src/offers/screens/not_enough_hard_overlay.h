/*
 * Declares an overlay that is rendered from a NotEnoughContext and has its buttons, texts and tab
 * service supplied from outside. ITabsService is no more than forward-declared here, so a source
 * that calls it has to include its full header.
 */
#pragma once

#include "base/overlay.h"
#include "common/widgets/context_button_behaviour.h"
#include "engine/core/latch.h"
#include "engine/ui/text.h"
#include "model/offers.h"

namespace Tavren::Services {
struct ITabsService;
}

namespace Tavren::Ui {

// Gems are missing: it leads to the shop, or to a few packs that would do.
class NotEnoughHardOverlay final : public Services::BaseOverlay<Models::NotEnoughContext> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::NotEnoughContext> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> OnShopButtonClick();
    Engine::Task<> OnCloseButtonClick();

    FIELD(Engine::Button, _closeButton);
    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _notesText);
    FIELD(ContextButtonBehaviour, _shopButton);
    FIELD(Engine::Text, _shopButtonText);
    INJECT(Services::ITabsService, _tabsService);

    Models::Shared<Models::NotEnoughContext> _lastRenderArgs;
    Engine::Latch _leaving;
};

}
