/*
 * Registers both slot views as behaviours; GetView answers null, which callers have to expect.
 */
#include "boxes/screens/box_sockets_list_view.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxSocketView)
BEHAVIOUR(BoxSocketsListView)

void BoxSocketsListView::Render() {}

void BoxSocketsListView::RenderSocketsLightAnim() {}

BoxSocketView* BoxSocketsListView::GetView(const Models::BoxSocket&) const {
    return nullptr;
}

}
