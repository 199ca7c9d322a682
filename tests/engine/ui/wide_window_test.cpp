#include <gtest/gtest.h>

#include "engine/draw/frame_output.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/mask.h"
#include "engine/ui/scroll_view.h"
#include "support/picture.h"
#include "support/player.h"

using namespace Engine;

namespace {

constexpr Color Red{1, 0, 0, 1};
constexpr Color Green{0, 1, 0, 1};
constexpr Color Blue{0, 0, 1, 1};

// A green ground, and on it blue buttons in the middle of the canvas' height: "waiting" to the left of the canvas, and
// "listed" to the right of it, in a list from edge to edge.
struct WideWindow : testing::Test {
    TestWorld World{{.HasPicture = true}};
    Player Finger{World};
    SceneObject& Screen = *SceneObject::Create("screen");

    WideWindow() {
        Screen.Add<Canvas>();
        Screen.SetRect({{0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {}});
        AddGround(Green);
        AddButton("waiting", Screen, -900);
        SceneObject& list = *SceneObject::CreateElement("list", Screen);
        list.SetSize({1125, 300});
        list.Add<Mask>();
        AddButton("listed", list, 1500);
    }
    void AddGround(Color color) {
        SceneObject& ground = *SceneObject::CreateElement("ground", Screen);
        ground.SetRect({{0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {}});
        ground.Add<Image>().SetColor(color);
    }
    void AddButton(const char* name, SceneObject& parent, float x) {
        SceneObject& button = *SceneObject::CreateElement(name, parent);
        button.SetSize({200, 600});
        button.SetAnchoredPosition({x, 0});
        button.Add<Image>().SetColor(Blue);
        button.Add<Button>().ClickListener().Subscribe([this, name] { Tapped += name; });
    }
    // Of a window that is twice as wide as it is high; canvas units from the middle.
    Color At(float x, float y) {
        const Picture picture = SavePicture(World.World(), "wide_window", 1218, 609);
        return picture.At(609 + int(x * 0.25f), 304 - int(y * 0.25f));
    }
    std::string TapAt(float x, float y) {
        Tapped.clear();
        Finger.Tap(Vector2{562.5f + x, 1218.0f + y});
        return Tapped;
    }
    std::string Tapped;
};

TEST_F(WideWindow, GroundsAndListsGoOnBesideTheCanvas) {
    EXPECT_EQ(At(-2400, 1200), Green);
    EXPECT_EQ(At(-900, 0), Green);
    EXPECT_EQ(TapAt(-900, 0), "");
    EXPECT_EQ(At(1500, 0), Blue);
    EXPECT_EQ(TapAt(1500, 0), "listed");
    EXPECT_EQ(At(1500, 250), Green);
    EXPECT_EQ(TapAt(1500, 250), "");
}

// Few things stand in the middle, and many from edge to edge of the window.
TEST_F(WideWindow, RowsUseItsWholeWidth) {
    const std::unique_ptr<Template> source = Templates::Parse(R"(<Canvas anchors='stretch'>
        <ScrollView name='row' template='widgets/HorizontalList' size='1125 400'/></Canvas>)");
    const Ref<SceneObject> canvas = source->Copy();
    ScrollView& row = *canvas->Find<ScrollView>();
    const auto output = std::make_shared<FrameOutput>(FrameOutput::Fit(609, 609, Engine::Screen::Size()));
    output->Target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = 609, .Height = 609});
    FrameOutput::SetCurrent(output);
    for (int i = 1; i <= 12; ++i) {
        SceneObject::CreateElement("thing", row.Content())->SetSize({400, 300});
        World.Frames(2);
        const Rect things = row.Content().WorldRect();
        if (i <= 5)
            EXPECT_NEAR(things.Center().X, 562.5f, 1.0f) << i;
        else if (i >= 6)
            EXPECT_NEAR(things.X, 562.5f - 1218.0f, 3.0f) << i;
    }
    for (int swipe = 0; swipe < 2; ++swipe) {
        Finger.Swipe(row, {-500, 0});
        World.Seconds(4);
    }
    EXPECT_NEAR(row.Content().WorldRect().Max().X, 562.5f + 1218.0f, 3.0f);
    FrameOutput::SetCurrent(nullptr);
}

TEST_F(WideWindow, AGroundReachesTheLastPixel) {
    for (const int width : {1919, 1920, 2560}) {
        const Picture picture = SavePicture(World.World(), "wide_ground", width, 1080);
        EXPECT_EQ(picture.At(0, 300), Green) << width;
        EXPECT_EQ(picture.At(width - 1, 300), Green) << width;
    }
}

// As a popup is while it opens.
TEST_F(WideWindow, WhatIsEnlargedForAMomentDoesntGoOn) {
    SceneObject& popup = *SceneObject::CreateElement("popup", Screen);
    popup.Add<Image>().SetColor(Red);
    popup.SetLocalScale(Vector3::One() * 1.1f);
    popup.SetSize({1060, 2000});
    EXPECT_EQ(At(-575, 900), Red);  // beside the canvas, but not beside the popup
    EXPECT_EQ(At(-900, 900), Green);
    popup.SetSize({1125, 2000});
    EXPECT_EQ(At(-900, 900), Red);
}

TEST_F(WideWindow, WhatAGroundCoversCantBeTapped) {
    AddGround(Red);
    EXPECT_EQ(At(1500, 0), Red);
    EXPECT_EQ(TapAt(1500, 0), "");
    EXPECT_EQ(At(2400, -1200), Red);
}

}
