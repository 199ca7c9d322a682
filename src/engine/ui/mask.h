#pragma once

#include "engine/ui/image.h"

namespace Engine {

// Shows what is below it in the tree only inside its rectangle, or inside the shape of the image on its object. Taps
// outside reach nothing below it.
class Mask : public Behaviour {
public:
    bool ShowsImage() const { return _showsImage; }

protected:
    bool NeedsRect() const override { return true; }
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override;

private:
    VALUE(bool, _showsImage, true);  // the image is the mask and is also seen
};

// An image that is seen, and catches taps, only where the mask around it is not: the darkness around a cut-out. The
// mask needs an image, whose shape is the hole:
//   <Image name="hole" size="380 380" corner="190"><With><Mask showsImage="false"/></With>
//     <CutoutImage size="4000 4000" color="shade"/>
//   </Image>
class CutoutImage : public Image {
protected:
    bool IsOutsideMask() const override { return true; }
    void Draw(DrawList& list, const Engine::Rect& rect) override;
};

}
