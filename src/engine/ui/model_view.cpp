#include "engine/ui/model_view.h"

#include "engine/draw/draw_list.h"
#include "engine/stage/stage.h"

namespace Engine {

BEHAVIOUR(ModelView)

void ModelView::OnWake() {
    Object().SetLocalScale(Object().LocalScale() * Stage::CanvasUnitsPerModelUnit);
}

void ModelView::Draw(DrawList& list, const Engine::Rect& rect) {
    // The list may live longer than what stands here.
    list.AddForeign(rect, [models = Handle<SceneObject>(Object())](const ForeignPlace& place) {
        if (models && models->IsActive()) Stage::DrawInScreen(*models, place);
    });
}

}
