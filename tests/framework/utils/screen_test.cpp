#include <gtest/gtest.h>

#include "engine/ui/canvas.h"
#include "framework/utils/transform_extensions.h"
#include "framework/utils/ui_utils.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Utils;

namespace {

TEST(Recount, CountsInATextAndEndsExactly) {
    TestWorld world;
    const Ref<SceneObject> object = SceneObject::Create("text");
    Text& text = object->Add<Text>();
    std::vector<int> heard;
    UiUtils::RecountTextWithColor(text, 0, 123'456'789, [&](int count) { heard.push_back(count); }, "x{0}");
    world.Seconds(0.3);
    EXPECT_GT(text.Color().G, text.Color().R);
    world.Seconds(0.5);
    EXPECT_EQ(text.Content(), "x123456789");
    EXPECT_NEAR(text.Color().R, UiUtils::ResultColor.R, 0.01f);
    EXPECT_TRUE(std::ranges::is_sorted(heard));
    ASSERT_GT(heard.size(), 2u);
    EXPECT_EQ(std::ranges::count(heard, 123'456'789), 2);
}

TEST(TryGetCameraPosition, TellsScreenElementsFromThingsInTheWorld) {
    TestWorld world({.Screen = {563.0f, 1218.0f}});
    const Ref<SceneObject> screen = SceneObject::Create("screen");
    screen->Add<Canvas>();
    const Ref<SceneObject> element = SceneObject::CreateElement("element", *screen);
    element->SetPosition({100.0f, 300.0f, 5.0f});
    const Ref<SceneObject> car = SceneObject::Create("car");
    car->SetPosition({1.0f, 2.0f, 3.0f});

    Vector3 position;
    EXPECT_TRUE(TransformExtensions::TryGetCameraPosition(element.Pointer(), position));
    EXPECT_EQ(position, (Vector3{200.0f, 600.0f, 0.0f}));
    EXPECT_FALSE(TransformExtensions::TryGetCameraPosition(car.Pointer(), position));
    EXPECT_EQ(position, (Vector3{1.0f, 2.0f, 3.0f}));
    EXPECT_FALSE(TransformExtensions::TryGetCameraPosition(nullptr, position));
    EXPECT_EQ(position, Vector3::Zero());
}

}
