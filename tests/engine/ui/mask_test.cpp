#include <gtest/gtest.h>

#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/mask.h"
#include "support/picture.h"
#include "support/test_world.h"

using namespace Engine;

// A canvas keeps its picture in pieces, which may begin and end anywhere between masks.
TEST(Mask, EveryOneCutsOnlyWhatIsInside) {
    TestWorld world({.HasPicture = true});
    SceneObject& canvas = *SceneObject::Create("canvas");
    canvas.Add<Canvas>();
    canvas.SetRect({{0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {}});
    // Green squares with gaps between them, each cut out of a larger one.
    for (int i = 0; i < 300; ++i) {
        SceneObject& frame = *SceneObject::CreateElement("frame", canvas);
        frame.Add<Mask>();
        frame.SetSize({60, 60});
        frame.SetAnchoredPosition({float(i % 15) * 70.0f - 490.0f, float(i / 15) * 100.0f - 950.0f});
        SceneObject& stripe = *SceneObject::CreateElement("stripe", frame);
        stripe.Add<Image>().SetColor({0, 1, 0, 1});
        stripe.SetSize({200, 200});
    }
    const Picture picture = SavePicture(world.World(), "masks", 1125, 2436);
    for (int i = 0; i < 300; ++i) {
        const int x = 562 + (i % 15) * 70 - 490;
        const int y = 1218 - ((i / 15) * 100 - 950);
        EXPECT_EQ(picture.At(x, y), (Color{0, 1, 0, 1})) << i;
        EXPECT_EQ(picture.At(x, y - 40), (Color{0, 0, 0, 1})) << i;
    }
}
