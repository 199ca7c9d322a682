/*
 * Sets a box's icon and then its localized title. Both depend on the box's type alone, and the
 * title waits until the icon has been loaded.
 */
#include "screens/parts/box_title_view.h"

#include "common/assets_service.h"
#include "common/ln_extensions.h"
#include "framework/localization_service.h"
#include "model/box.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxTitleView)

BoxTitleView::BoxTitleView() = default;
BoxTitleView::~BoxTitleView() = default;

Engine::Task<> BoxTitleView::RenderAsync(Models::Shared<Models::Box> box) {
    _boxImage->SetSprite(co_await _assetsService->BoxIconAsync(box->Type));
    _titleText->SetText(Services::LnExtensions::BoxTitle(Context().Localization(), box->Type));
}

}
