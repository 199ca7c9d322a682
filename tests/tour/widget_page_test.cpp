/*
 * Renders the page WidgetPage into picture files, at three window sizes and then scrolled part by
 * part; the one thing it checks is that the large picture has some contrast.
 */
#include <gtest/gtest.h>

#include "engine/scene/template.h"
#include "engine/ui/scroll_view.h"
#include "support/picture.h"
#include "support/player.h"

using namespace Engine;

// Everything that screens are made of, as pictures: the first screenful at three window sizes, and the whole page.
TEST(WidgetPage, ShowsEveryWidget) {
    TestWorld world({.HasPicture = true});
    const Ref<SceneObject> page = Copy(Templates::Load("WidgetPage"));
    world.Seconds(0.5);
    SavePicture(world.World(), "widgets_small", 360, 780);
    SavePicture(world.World(), "widgets_wide", 1280, 800);
    const Picture picture = SavePicture(world.World(), "widgets_large", 1125, 2436);
    EXPECT_GT(Contrast(picture), 0.1f);

    ScrollView& scroll = *page->Find<ScrollView>();
    const float height = scroll.Content().Size().Y;
    int part = 1;
    // The large picture was part 1. With a content of 5000 this runs at 2100 and 4200, and the
    // offset is held back so that the last part ends with the page.
    for (float top = 2100.0f; top < height; top += 2100.0f) {
        scroll.SetOffset({0.0f, std::min(top, height - scroll.Object().Size().Y)});
        world.Frames(2);
        SavePicture(world.World(), "widgets_part_" + std::to_string(++part), 1125, 2436);
    }
}
