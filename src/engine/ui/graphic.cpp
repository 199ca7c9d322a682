#include "engine/ui/graphic.h"

#include "engine/ui/canvas_picture.h"

namespace Engine {

void Graphic::SetShine(const ShineBand& shine) {
    if (shine == _shine) return;
    _shine = shine;
    MarkDirty();
}

void Graphic::AskForLayout() {
    if (_isShown) Object().MarkLayoutDirty();
}

void Graphic::OnEnable() {
    _isShown = true;
    MarkDirty();
    CanvasPicture::ElementsChanged();
}

void Graphic::OnDisable() {
    _isShown = false;
    CanvasPicture::ElementsChanged();
}

}
