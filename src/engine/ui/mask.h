#pragma once

#include "engine/ui/image.h"

namespace Engine {

// Draws what is below it in the tree only inside its rectangle, or inside the shape of the image on its object. Taps
// outside reach nothing below it.
class Mask : public Behaviour {
public:
    bool ShowsImage() const { return _showsImage; }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override;

private:
    VALUE(bool, _showsImage, true);  // the image on its object is also drawn
};

// An image that is drawn only outside of the masks around it: the darkness around a cut-out.
class CutoutImage : public Image {
protected:
    void Draw(DrawList& list, const Engine::Rect& rect) override;
};

// What lies behind, out of focus and tinted.
class Blur : public Graphic {
public:
    Blur() : Graphic(true) {}

protected:
    void Draw(DrawList& list, const Engine::Rect& rect) override;

private:
    VALUE(float, _radius, 40.0f);  // canvas units
};

}
