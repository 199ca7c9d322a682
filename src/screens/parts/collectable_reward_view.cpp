/*
 * Fills the view with one collectable and pops it in: Render starts a task that switches the
 * object on, awaits the icon, then sets the texts.
 */
#include "screens/parts/collectable_reward_view.h"

#include "common/assets_service.h"
#include "common/ln_extensions.h"
#include "framework/localization_service.h"

namespace Tavren::Ui {

BEHAVIOUR(CollectableRewardView)

CollectableRewardView::CollectableRewardView() = default;
CollectableRewardView::~CollectableRewardView() = default;

void CollectableRewardView::Render(Models::Collectable collectable) {
    Engine::Start(RenderAsync(collectable));
}

Engine::Task<> CollectableRewardView::RenderAsync(Models::Collectable collectable) {
    Object().SetActive(true);
    _icon->SetSprite(co_await _assetsService->CollectableIconAsync(collectable.Type));
    _titleText->SetText(Services::LnExtensions::CollectableTitle(Context().Localization(), collectable.Type));
    _countText->SetText("x" + std::to_string(collectable.Amount));
    // Comes last, so that the growth starts with the new icon and texts in place.
    _popIn.Play(Object());
}

}
