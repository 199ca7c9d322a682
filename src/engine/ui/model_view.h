#pragma once

#include "engine/ui/graphic.h"

namespace Engine {

// A place for 3D models inside a screen: what stands below it is drawn here, between the other elements. It counts in
// model units, its own size too, and is as much larger than an ordinary element: 152.25 canvas units a model unit.
class ModelView : public Graphic {
public:
    ModelView() : Graphic(false) {}

protected:
    void OnWake() override;
    void Draw(DrawList& list, const Engine::Rect& rect) override;
};

}
