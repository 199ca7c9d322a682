#include <gtest/gtest.h>

#include "engine/input/input.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/mask.h"
#include "support/player.h"

using namespace Engine;

namespace {

// Writes down what it hears.
class Ear : public Behaviour, public PointerReceiver {
public:
    std::string Heard;
    void OnPointerEnter(const PointerEvent&) override { Heard += "enter "; }
    void OnPointerExit(const PointerEvent&) override { Heard += "exit "; }
    void OnPointerDown(const PointerEvent&) override { Heard += "down "; }
    void OnPointerUp(const PointerEvent&) override { Heard += "up "; }
    void OnPointerClick(const PointerEvent&) override { Heard += "click "; }
    std::string Take() { return std::exchange(Heard, {}); }
};

class PointerTest : public testing::Test {
protected:
    TestWorld World;
    Player Finger{World};
    SceneObject* Screen = AddCanvas(0);

    static SceneObject* AddCanvas(int order) {
        SceneObject& object = *SceneObject::Create("canvas");
        object.Add<Canvas>().SetOrder(order);
        object.SetRect({{0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {}});
        return &object;
    }
    static SceneObject& Element(std::string name, SceneObject& parent, Vector2 position = {},
                                Vector2 size = {200, 200}) {
        SceneObject& element = *SceneObject::CreateElement(std::move(name), parent);
        element.SetRect({{0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, position, size});
        return element;
    }
    static Ear& AddEar(SceneObject& element) {
        element.Add<Image>();
        return element.Add<Ear>();
    }
};

TEST_F(PointerTest, AClickIsDownAndUpOnTheSameElement) {
    SceneObject& left = Element("left", *Screen, {-200, 0});
    Ear& ear = AddEar(left);
    Finger.Tap("left");
    EXPECT_EQ(ear.Take(), "enter down up click ");

    Finger.Down("left");
    Finger.MoveTo({1000, 100}, 0.1);
    Finger.Up();
    EXPECT_EQ(ear.Take(), "down exit up ");
}

TEST_F(PointerTest, EventsRiseToTheNearestReceiver) {
    SceneObject& outer = Element("outer", *Screen, {}, {600, 600});
    Ear& outerEar = AddEar(outer);
    SceneObject& inner = Element("inner", outer);
    Ear& innerEar = AddEar(inner);
    Element("picture", inner).Add<Image>();
    Finger.Tap("picture");
    EXPECT_EQ(innerEar.Take(), "enter down up click ");
    EXPECT_EQ(outerEar.Take(), "enter ");
}

TEST_F(PointerTest, WhatIsUncoveredUnderAHeldPointerHearsEnter) {
    Ear& below = AddEar(Element("below", *Screen));
    SceneObject& cover = Element("cover", *Screen, {}, {400, 400});
    cover.Add<Image>();
    Finger.Down(Vector2{562, 1218});
    EXPECT_EQ(below.Take(), "");
    cover.SetActive(false);
    World.Frames(2);
    EXPECT_EQ(below.Take(), "enter ");
    Finger.Up();
    EXPECT_EQ(below.Take(), "");  // no click without a press
}

TEST_F(PointerTest, TheTopmostCanvasComesFirst) {
    Ear& low = AddEar(Element("low", *Screen));
    Ear& high = AddEar(Element("high", *AddCanvas(500)));
    Finger.Tap(Vector2{562, 1218});
    EXPECT_EQ(low.Take(), "");
    EXPECT_EQ(high.Take(), "enter down up click ");
    EXPECT_EQ(Finger.WhyNot("low"), "it is covered by canvas/high");

    // An image that lets taps through hides nothing.
    high.Object().Get<Image>()->SetCatchesTaps(false);
    EXPECT_EQ(Finger.WhyNot("low"), "");
    high.Object().Get<Image>()->SetCatchesTaps(true);
    high.Object().FindAbove<Canvas>()->SetOrder(-1);
    EXPECT_EQ(Finger.WhyNot("low"), "");
}

TEST_F(PointerTest, MasksCutTapsToo) {
    SceneObject& window = Element("window", *Screen, {}, {300, 300});
    window.Add<Mask>();
    SceneObject& sheet = Element("sheet", window, {}, {900, 900});
    AddEar(sheet);
    EXPECT_EQ(Finger.WhyNot(Vector2{562, 1218}), "");
    EXPECT_EQ(Finger.WhyNot("sheet"), "");
    EXPECT_TRUE(Input::IsLive());
    Finger.MoveTo({562, 1218});
    EXPECT_TRUE(Input::IsPointerOverUi());
    Finger.MoveTo({562, 1418});
    EXPECT_FALSE(Input::IsPointerOverUi());
}

TEST_F(PointerTest, ACutoutLetsTapsThroughItsHoleOnly) {
    AddEar(Element("below", *Screen, {}, {100, 100}));
    SceneObject& hole = Element("hole", *Screen, {}, {300, 300});
    hole.Add<Image>().SetCatchesTaps(false);
    hole.Add<Mask>();
    Element("darkness", hole, {}, {3000, 5000}).Add<CutoutImage>();
    EXPECT_EQ(Finger.WhyNot("below"), "");
    Finger.MoveTo({562, 1418});
    EXPECT_TRUE(Input::IsPointerOverUi());
}

TEST_F(PointerTest, AControlMayVanishInItsOwnClick) {
    for (const int way : {0, 1, 2}) {
        const Ref<SceneObject> holder = Element("holder", *Screen, {}, {400, 400});
        Button& button = Element("button", *holder).Add<Button>();
        int clicks = 0;
        button.ClickListener().Subscribe([&, way] {
            ++clicks;
            if (way == 0) button.Object().DestroyNow();
            if (way == 1) holder->DestroyNow();
            if (way == 2) holder->SetActive(false);
        });
        button.ClickListener().Subscribe([&] { ++clicks; });
        Finger.Tap("button");
        World.Frames(2);
        EXPECT_EQ(clicks, 2) << way;
        EXPECT_THROW(Finger.Tap("button"), InvalidOperationException);
        holder->Destroy();
        World.Seconds(0.25);  // the next tap is no part of a double one
    }
}

TEST_F(PointerTest, AnUnusableButtonIsClickedOnlyByCode) {
    Button& button = Element("button", *Screen).Add<Button>();
    int clicks = 0;
    button.ClickListener().Subscribe([&clicks] { ++clicks; });
    CanvasGroup& group = Screen->Add<CanvasGroup>();
    group.SetInteractable(false);
    EXPECT_EQ(Finger.WhyNot("button"), "canvas/button can't be used now");
    Finger.Down(Vector2{562, 1218});
    Finger.Up();
    EXPECT_EQ(clicks, 0);
    button.Click();
    EXPECT_EQ(clicks, 1);
    group.SetInteractable(true);
    Finger.Tap("button");
    EXPECT_EQ(clicks, 2);
}

TEST_F(PointerTest, InputIsLiveOnlyWithTheSwitchOnAndWithoutGuards) {
    Ear& ear = AddEar(Element("ear", *Screen));
    SceneObject& notice = *AddCanvas(2000);
    Button& always = Element("always", notice, {0, 600}).Add<Button>();
    int clicks = 0;
    always.ClickListener().Subscribe([&clicks] { ++clicks; });

    const auto isShut = [&] {
        EXPECT_FALSE(Input::IsLive());
        EXPECT_TRUE(Input::IsPointerOverUi());
        EXPECT_EQ(Finger.WhyNot("ear"), "input is switched off");
        Finger.Down(Vector2{562, 1218});
        Finger.Up();
        EXPECT_EQ(ear.Take(), "");
    };
    {
        const InputGuard outer;
        {
            InputGuard inner;
            isShut();
            inner.Release();
            inner.Release();
            isShut();
        }
        Input::SetSwitchedOn(false);
    }
    isShut();
    EXPECT_THROW(Finger.Tap("always"), InvalidOperationException);
    notice.Get<Canvas>()->SetAlwaysLive(true);
    Finger.Tap("always");
    EXPECT_EQ(clicks, 1);
    Input::SetSwitchedOn(true);
    Finger.Tap("ear");
    EXPECT_EQ(ear.Take(), "enter down up click ");
}

TEST_F(PointerTest, SwitchingOffEndsAPressWithoutAClick) {
    Ear& ear = AddEar(Element("ear", *Screen));
    Finger.Down("ear");
    Input::SetSwitchedOn(false);
    World.Frames();
    EXPECT_EQ(ear.Take(), "enter down up exit ");
    // Comes back under the pointer that is still held.
    Input::SetSwitchedOn(true);
    World.Frames();
    EXPECT_EQ(ear.Take(), "enter ");
    Finger.Up();
    EXPECT_EQ(ear.Take(), "");
}

TEST_F(PointerTest, ALiftedFingerIsOverNothing) {
    Ear& ear = AddEar(Element("ear", *Screen));
    InputEvent down = InputEvent::Down({562, 1218});
    InputEvent up = InputEvent::Up({562, 1218});
    down.IsTouch = up.IsTouch = true;
    Input::Feed(down);
    World.Frames();
    Input::Feed(up);
    World.Frames(2);
    EXPECT_EQ(ear.Take(), "enter down up click exit ");
}

// The mouse and the first finger are one pointer.
TEST_F(PointerTest, ASecondPressEndsTheFirstOne) {
    Ear& left = AddEar(Element("left", *Screen, {-200, 0}));
    for (const float x : {362.0f, 762.0f}) {
        Input::Feed(InputEvent::Down({x, 1218}));
        World.Frames();
    }
    EXPECT_EQ(left.Take(), "enter down up exit ");
}

// Pressed buttons shrink.
TEST_F(PointerTest, AButtonsRimIsPartOfIt) {
    Button& button = Element("button", *Screen, {}, {400, 160}).Add<Button>();
    Button& neighbour = Element("neighbour", *Screen, {402, 0}, {400, 160}).Add<Button>();
    button.Object().Add<Image>();
    neighbour.Object().Add<Image>();
    int clicks = 0;
    button.ClickListener().Subscribe([&clicks] { ++clicks; });
    neighbour.ClickListener().Subscribe([&clicks] { clicks += 100; });
    for (const Vector2 corner : {Vector2{-198, 0}, Vector2{198, 78}, Vector2{0, -78}}) {
        Finger.Hold(Vector2{562, 1218} + corner, 0.3);
        World.Seconds(0.5);
    }
    EXPECT_EQ(clicks, 3);
    Finger.Down(Vector2{562 + 190, 1218});
    Finger.MoveTo({562 + 206, 1218}, 0.1);  // on the next one
    Finger.Up();
    EXPECT_EQ(clicks, 3);
}

// Writes down what becomes of a drag.
class Token : public Ear {
public:
    bool WantsDrag(Vector2) const override { return true; }
    void OnDragBegin(const PointerEvent&) override { Heard += "begin "; }
    void OnDrag(const PointerEvent&) override {
        Heard += "drag ";
        if (Fails) throw InvalidOperationException("The token is stuck.");
    }
    void OnDragEnd(const PointerEvent&) override { Heard += "end "; }
    bool Fails = false;
};

TEST_F(PointerTest, ADragEndsWithWhateverMakesItImpossible) {
    Token& token = Element("token", *Screen).Add<Token>();
    token.Object().Add<Image>();
    const auto drag = [&](const std::function<void()>& interfere) {
        Finger.Down("token");
        Finger.MoveTo({562, 1318});
        token.Take();
        interfere();
        Finger.MoveTo({562, 1218});
        Finger.MoveTo({562, 1318});
        Finger.Up();
        Input::SetSwitchedOn(true);
        token.Object().SetActive(true);
        World.Frames();
        return token.Take();
    };
    EXPECT_EQ(drag([] {}), "drag drag end up exit ");
    EXPECT_EQ(drag([] { Input::SetSwitchedOn(false); }), "end up exit ");
    EXPECT_EQ(drag([&] { token.Object().SetActive(false); }), "end exit ");
    World.ExpectError("The token is stuck.");
    World.ExpectError("The token is stuck.");
    EXPECT_EQ(drag([&] { token.Fails = true; }), "drag drag end up exit ");
}

TEST_F(PointerTest, SeveralFingersPressOnTheirOwn) {
    Ear& left = AddEar(Element("left", *Screen, {-200, 0}));
    Ear& right = AddEar(Element("right", *Screen, {200, 0}));
    Input::Feed(InputEvent::Down({362, 1218}));
    Input::Feed(InputEvent::Down({762, 1218}, 1));
    World.Frames(2);
    Input::Feed(InputEvent::Up({362, 1218}));
    World.Frames(2);
    EXPECT_EQ(left.Take(), "enter down up click ");
    EXPECT_EQ(right.Take(), "enter down ");
    Input::Feed(InputEvent::Up({762, 1218}, 1));
    World.Frames(2);
    EXPECT_EQ(right.Take(), "up click exit ");  // a lifted finger is over nothing
}

}
