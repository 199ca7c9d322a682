#include "engine/ui/model_view.h"

#include "engine/draw/draw_list.h"
#include "engine/stage/stage.h"

namespace Engine {

BEHAVIOUR(ModelView)

void ModelView::Draw(DrawList& list, const Engine::Rect& rect) {
    // The list may live longer than what stands here.
    list.AddForeign(rect, [view = Handle<ModelView>(*this)](const ForeignPlace& place) {
        if (view && view->IsActiveAndEnabled()) Stage::DrawInScreen(view->Object(), place, view->_zoom);
    });
}

}
