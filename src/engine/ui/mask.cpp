#include "engine/ui/mask.h"

#include "engine/ui/canvas_picture.h"

namespace Engine {

BEHAVIOUR(Mask)
BEHAVIOUR(CutoutImage)
BEHAVIOUR(Blur)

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

void Blur::Draw(DrawList& list, const Engine::Rect& rect) {
    list.AddBlur(rect, _softness, Color(), _corner);
}

}
