#pragma once

#include "engine/ui/graphic.h"

namespace Engine {

// A place for 3D models inside a screen: what stands below it is drawn here, between the other elements, around its
// pivot. Models keep their own units there; one of them is 152.25 canvas units.
//
//   <ModelView name="_stand" size="600 400">
//     <Object angles="-14 0 0"><Object template="models/cars/roadster" angles="0 150 0"/></Object>
//   </ModelView>
//
// The outer object tips the car towards the player, so that it is seen a little from above.
class ModelView : public Graphic {
public:
    ModelView() : Graphic(false) {}

protected:
    void Draw(DrawList& list, const Engine::Rect& rect) override;

private:
    VALUE(float, _zoom, 1.0f);
};

}
