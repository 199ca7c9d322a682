/*
 * Registers the title view as a behaviour; RenderAsync returns a default task and leaves the title
 * as it is.
 */
#include "boxes/screens/box_title_view.h"

#include "hub/assets_service.h"
#include "model/box.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxTitleView)

BoxTitleView::BoxTitleView() = default;
BoxTitleView::~BoxTitleView() = default;

Engine::Task<> BoxTitleView::RenderAsync(Models::Shared<Models::Box>) {
    return {};
}

}
