#include "engine/ui/mask.h"

#include "engine/ui/canvas_picture.h"

namespace Engine {

BEHAVIOUR(Mask)
BEHAVIOUR(CutoutImage)

void Mask::OnEnable() {
    CanvasPicture::ElementsChanged();
}
void Mask::OnDisable() {
    CanvasPicture::ElementsChanged();
}
void Mask::OnValueChanged() {
    CanvasPicture::ElementsChanged();
}

void CutoutImage::Draw(DrawList& list, const Engine::Rect& rect) {
    list.SetMaskInverted(true);
    Image::Draw(list, rect);
    list.SetMaskInverted(false);
}

}
