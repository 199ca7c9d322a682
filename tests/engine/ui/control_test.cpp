#include "engine/ui/control.h"

#include <gmock/gmock.h>

#include "engine/draw/window.h"
#include "engine/input/input.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/value_controls.h"
#include "support/player.h"

using namespace Engine;
using testing::ElementsAre;

namespace {

class ControlTest : public testing::Test {
protected:
    TestWorld World;
    Player Finger{World};
    std::unique_ptr<Template> Source;

    SceneObject& Make(const std::string& xml) {
        Source = Templates::Parse("<Canvas anchors='stretch'>" + xml + "</Canvas>");
        SceneObject& screen = *Source->Copy();
        World.Frames();
        return screen;
    }
    template <class T, class V>
    static std::shared_ptr<std::vector<V>> Record(T& control) {
        auto values = std::make_shared<std::vector<V>>();
        control.ChangeListener().Subscribe([values](const V& value) { values->push_back(value); });
        return values;
    }
};

TEST_F(ControlTest, AGroupKeepsExactlyOneToggleOn) {
    SceneObject& screen = Make(R"(<RowLayout name='tabs' anchors='stretch'><With><ToggleGroup/></With>
        <Toggle name='a' group='#tabs' isOn='true'/><Toggle name='b' group='#tabs'/><Toggle name='c'/></RowLayout>)");
    const std::vector<Toggle*> toggles = screen.FindAll<Toggle>();
    ToggleGroup& group = *screen.Find<ToggleGroup>();
    toggles[2]->SetGroup(&group);  // joined by code
    std::string heard;
    for (Toggle* toggle : toggles)
        toggle->ChangeListener().Subscribe(
            [&heard, toggle](bool isOn) { heard += toggle->Object().Name() + (isOn ? "+ " : "- "); });

    Finger.Tap("b");
    EXPECT_EQ(std::exchange(heard, {}), "a- b+ ");
    Finger.Tap("b");  // the last one stays on
    EXPECT_EQ(heard, "");
    toggles[2]->SetOn(true, false);
    EXPECT_EQ(heard, "");
    EXPECT_EQ(group.Selected(), toggles[2]);
    toggles[2]->Object().DestroyNow();
    EXPECT_EQ(group.Selected(), nullptr);
}

TEST_F(ControlTest, ADoubleTapIsNotForWhatItsFirstHalfHasOpened) {
    SceneObject& screen = Make(R"(<Button name='slot' size='400 400'/>
        <Button name='price' size='400 400' active='false'/>)");
    const std::vector<Button*> buttons = screen.FindAll<Button>(true);
    SceneObject& price = buttons[1]->Object();
    int bought = 0;
    buttons[0]->ClickListener().Subscribe([&] { price.SetActive(true); });
    buttons[1]->ClickListener().Subscribe([&] { ++bought; });

    Finger.Tap("slot");
    Finger.Tap("price");
    EXPECT_EQ(bought, 0);
    World.Seconds(0.3);
    Finger.Tap("price");
    Finger.Tap("price");  // fast, but for the same button
    EXPECT_EQ(bought, 2);
}

TEST_F(ControlTest, NothingIsSpentBeforeThePriceWasSeen) {
    SceneObject& screen = Make(R"(<Button name='price' size='400 400' spends='true' active='false'/>
        <Button name='lid' size='400 400'/>)");
    const std::vector<Button*> buttons = screen.FindAll<Button>(true);
    SceneObject& price = buttons[0]->Object();
    SceneObject& lid = buttons[1]->Object();
    int bought = 0;
    buttons[0]->ClickListener().Subscribe([&] { ++bought; });
    buttons[1]->ClickListener().Subscribe([&] { lid.SetActive(false); });
    const Vector2 place = Screen::PositionOf(price);

    Finger.Tap(place);  // opens what lies under it
    World.Seconds(0.4);
    Finger.Tap(place);  // there is nothing yet
    price.SetActive(true);
    for (int tap = 0; tap < 4; ++tap) {
        World.Seconds(0.5);
        Finger.Tap(place);
    }
    EXPECT_EQ(bought, 0);
    World.Seconds(0.6);
    Finger.Tap(place);
    Finger.Tap(place);
    EXPECT_EQ(bought, 2);

    price.SetActive(false);
    World.Seconds(1.0);
    price.SetActive(true);  // by itself, long after a tap
    World.Seconds(0.5);
    Finger.Tap(place);
    EXPECT_EQ(bought, 2);
    World.Seconds(0.1);
    Finger.Tap(place);
    EXPECT_EQ(bought, 3);
}

TEST_F(ControlTest, WhoeverKnowsTheWayIsHeardSooner) {
    SceneObject& screen = Make(R"(<Button name='race' size='400 200' offset='0 400'/>
        <Button name='start' size='400 200' spends='true' isExpected='true' active='false'/>)");
    const std::vector<Button*> buttons = screen.FindAll<Button>(true);
    SceneObject& start = buttons[1]->Object();
    int started = 0;
    buttons[0]->ClickListener().Subscribe([&] { start.SetActive(true); });
    buttons[1]->ClickListener().Subscribe([&] { ++started; });
    const Vector2 place = Screen::PositionOf(start);

    Finger.Tap("race");
    World.Seconds(0.1);
    Finger.Tap(place);
    EXPECT_EQ(started, 0);
    World.Seconds(0.1);
    Finger.Tap(place);
    EXPECT_EQ(started, 1);
}

TEST_F(ControlTest, AnExpectedPriceIsNotForWhoeverTapsOnAtItsPlace) {
    SceneObject& screen = Make("<Button name='price' size='400 400' spends='true' isExpected='true' active='false'/>");
    Button& price = *screen.FindAll<Button>(true)[0];
    int bought = 0;
    price.ClickListener().Subscribe([&] { ++bought; });
    const Vector2 place = Screen::PositionOf(price.Object());
    Finger.Tap(place);
    price.Object().SetActive(true);
    for (int tap = 0; tap < 8; ++tap) {
        World.Seconds(0.15);  // the first one comes too early for the price
        Finger.Tap(place + Vector2{tap % 2 == 0 ? 30.0f : 0.0f, 0.0f});
    }
    EXPECT_EQ(bought, 0);
}

TEST_F(ControlTest, APriceThatWasOnlyCoveredIsTappedOnAt) {
    SceneObject& screen = Make(R"(<Button name='throw' size='400 400' spends='true'/>
        <Button name='reward' size='400 400' active='false'/>)");
    const std::vector<Button*> buttons = screen.FindAll<Button>(true);
    SceneObject& reward = buttons[1]->Object();
    int thrown = 0;
    buttons[0]->ClickListener().Subscribe([&] {
        ++thrown;
        reward.SetActive(true);
    });
    buttons[1]->ClickListener().Subscribe([&] { reward.SetActive(false); });
    const Vector2 place = Screen::PositionOf(reward);
    World.Seconds(1.0);
    for (int tap = 0; tap < 13; ++tap) {
        Finger.Tap(place);
        World.Seconds(0.3);
    }
    EXPECT_EQ(thrown, 5);  // every third tap: the second one closes the reward, and then 0.6 seconds go by
}

TEST_F(ControlTest, APriceThatWasUncoveredIsNotForWhoeverTapsOn) {
    SceneObject& screen = Make(R"(<Button name='price' size='400 400' spends='true'/>
        <Button name='lid' size='400 400'/><Button name='other' size='400 200' offset='0 600' spends='true'/>)");
    const std::vector<Button*> buttons = screen.FindAll<Button>();
    SceneObject& lid = buttons[1]->Object();
    int bought = 0;
    buttons[0]->ClickListener().Subscribe([&] { ++bought; });
    buttons[1]->ClickListener().Subscribe([&] { lid.SetActive(false); });
    const Vector2 place = Screen::PositionOf(lid);
    Finger.Tap("other");
    Finger.Tap(place);
    World.World().Frame(0.8);  // is no pause: nobody could see what it brings
    for (int tap = 0; tap < 6; ++tap) {
        Finger.Tap(place);
        World.Seconds(0.3);
    }
    EXPECT_EQ(bought, 0);
    World.Seconds(0.3);
    Finger.Tap(place);
    EXPECT_EQ(bought, 1);
}

// Whoever closes the introduction of a game that he has opened wants to play it.
TEST_F(ControlTest, AnExpectedPriceThatWasUncoveredIsTappedOnAt) {
    SceneObject& screen = Make(R"(<Button name='throw' size='400 400' spends='true' isExpected='true'/>
        <Button name='introduction' size='400 400'/>)");
    const std::vector<Button*> buttons = screen.FindAll<Button>();
    SceneObject& introduction = buttons[1]->Object();
    int taps = 0;
    int thrownWith = 0;
    buttons[0]->ClickListener().Subscribe([&] { thrownWith = taps; });
    buttons[1]->ClickListener().Subscribe([&] { introduction.SetActive(false); });
    const Vector2 place = Screen::PositionOf(introduction);
    World.Seconds(1.0);
    while (++taps < 10 && thrownWith == 0) {
        Finger.Tap(place);
        World.Seconds(0.3);
    }
    EXPECT_EQ(thrownWith, 3);
}

TEST_F(ControlTest, APriceThatComesBackIsNotForWhoeverTapsOn) {
    SceneObject& screen = Make(R"(<Button name='spin' size='400 400' spends='true'/>
        <Button name='prize' size='400 400' active='false'/>)");
    const std::vector<Button*> buttons = screen.FindAll<Button>(true);
    int spun = 0;
    const auto show = [&](bool isPrize) {
        buttons[0]->Object().SetActive(!isPrize);
        buttons[1]->Object().SetActive(isPrize);
        spun += isPrize;
    };
    buttons[0]->ClickListener().Subscribe([&] { show(true); });
    buttons[1]->ClickListener().Subscribe([&] { show(false); });
    World.Seconds(1.0);
    for (int tap = 0; tap < 10; ++tap) {
        Finger.Tap(Screen::PositionOf(screen));
        World.Seconds(0.3);
    }
    EXPECT_EQ(spun, 1);
}

TEST_F(ControlTest, APriceThatWasSwitchedOffIsTappedAgain) {
    Button& price = *Make("<Button name='price' size='400 400' spends='true'/>").Find<Button>();
    int bought = 0;
    price.ClickListener().Subscribe([&] { ++bought; });
    const Vector2 place = Screen::PositionOf(price.Object());
    World.Seconds(1.0);
    InputGuard rewards;
    Finger.Tap(place);
    rewards.Release();
    World.Seconds(0.2);
    Finger.Tap(place);
    EXPECT_EQ(bought, 1);
}

TEST_F(ControlTest, WhoeverStopsAListTapsWhatLiesThereThen) {
    std::string prices;
    for (int row = 0; row < 40; ++row)
        prices += "<Button size='800 300' spends='true'/>";
    SceneObject& screen = Make(
        "<ScrollView size='800 2000'><With><Mask/></With><ColumnLayout name='_content' "
        "anchors='top stretch' pivot='0.5 1' size='0 0'><With><SizeFitter/></With>" +
        prices + "</ColumnLayout></ScrollView>");
    int bought = 0;
    for (Button* price : screen.FindAll<Button>())
        price->ClickListener().Subscribe([&] { ++bought; });
    const Vector2 place = Screen::PositionOf(screen);
    for (const float start : {0.0f, -400.0f}) {  // whether the finger comes down or is lifted where it taps then
        for (int flick = 0; flick < 2; ++flick) {
            Finger.Swipe(place + Vector2{0.0f, start}, {0.0f, 400.0f});
            World.Seconds(0.1);
            Finger.Tap(place);
            EXPECT_EQ(screen.Find<ScrollView>()->Velocity(), Vector2());
        }
        World.Seconds(0.1);
        Finger.Tap(place);
    }
    EXPECT_EQ(bought, 2);
}

TEST_F(ControlTest, WhatLiesInANewPriceIsHeardAtOnce) {
    Make("<Button name='offer' size='400 400' spends='true'><Button name='info' size='100 100'/></Button>");
    int asked = 0;
    Finger.Find("info").Get<Button>()->ClickListener().Subscribe([&] { ++asked; });
    Finger.Tap("info");
    EXPECT_EQ(asked, 1);
}

TEST_F(ControlTest, ATabsTextStaysReadable) {
    SceneObject& screen = Make(R"(<RowLayout name='tabs' anchors='stretch'><With><ToggleGroup/></With>
        <Toggle name='a' template='widgets/TabToggle' group='#tabs' isOn='true'><Text text='A'/></Toggle>
        <Toggle name='b' template='widgets/TabToggle' group='#tabs'><Text text='B'/></Toggle></RowLayout>)");
    const std::vector<Text*> texts = screen.FindAll<Text>();
    const Color on = texts[0]->Color();
    const Color off = texts[1]->Color();
    EXPECT_NE(on, off);
    Finger.Tap("b");
    EXPECT_EQ(texts[0]->Color(), off);
    EXPECT_EQ(texts[1]->Color(), on);
}

TEST_F(ControlTest, ASliderClampsAndFollowsTheFinger) {
    Slider& slider = *Make("<Slider template='widgets/Slider' size='600 120'/>").Find<Slider>();
    const auto heard = Record<Slider, float>(slider);
    slider.SetRange(10, 20);
    slider.SetValue(99);
    slider.SetValue(99);
    slider.SetValue(15, false);
    EXPECT_THAT(*heard, ElementsAre(10, 20));
    Finger.Down(slider);
    Finger.MoveTo({562 + 900, 1218}, 0.1);
    Finger.Up();
    EXPECT_EQ(slider.Value(), 20);
    slider.SetInteractable(false);
    Finger.Down(Vector2{400, 1218});
    Finger.Up();
    EXPECT_EQ(slider.Value(), 20);
}

TEST_F(ControlTest, ADropdownOffersWhatItIsGiven) {
    Dropdown& dropdown = *Make("<Dropdown template='widgets/Dropdown'/>").Find<Dropdown>();
    const auto heard = Record<Dropdown, int>(dropdown);
    EXPECT_EQ(dropdown.Index(), -1);
    dropdown.SetOptions({"Default", "<b>Success", "Failure"});
    EXPECT_EQ(dropdown.Index(), 0);
    dropdown.SetIndex(2, false);

    Finger.Tap(dropdown);
    ASSERT_TRUE(dropdown.IsOpen());
    const std::vector<Toggle*> options = dropdown.Object().FindAbove<Canvas>()->Object().FindAll<Toggle>();
    ASSERT_EQ(options.size(), 3u);
    EXPECT_TRUE(options[2]->IsOn());
    Finger.Tap(*options[1]);
    EXPECT_FALSE(dropdown.IsOpen());
    EXPECT_THAT(*heard, ElementsAre(1));
    EXPECT_EQ(dropdown.Object().Find<Text>()->Content(), "<b>Success");

    Finger.Tap(dropdown);
    Finger.Tap(Vector2{60, 2300});  // elsewhere
    EXPECT_FALSE(dropdown.IsOpen());
    dropdown.SetOptions({"Only"});
    EXPECT_EQ(dropdown.Index(), 0);
    EXPECT_THAT(*heard, ElementsAre(1));
}

TEST_F(ControlTest, ADropdownOpensAboveTheScreenThatItLiesIn) {
    Dropdown& dropdown = *Make(
                              "<Element anchors='stretch'><With><Canvas order='500'/></With><Image anchors='stretch'/>"
                              "<Dropdown template='widgets/Dropdown' options='One Two'/></Element>")
                              .Find<Dropdown>();
    Finger.Tap(dropdown);
    Finger.Tap(*dropdown.Object().Parent()->FindAll<Toggle>()[1]);
    EXPECT_EQ(dropdown.Index(), 1);
}

TEST_F(ControlTest, ATextFieldTakesWhatIsTyped) {
    TextField& field = *Make("<TextField template='widgets/TextField' characterLimit='8'/>").Find<TextField>();
    const auto heard = Record<TextField, std::string>(field);
    Finger.Type("lost");  // without the focus
    Finger.Tap(field);
    Finger.Type("Жан");
    EXPECT_EQ(field.Content(), "Жан");
    EXPECT_THAT(*heard, ElementsAre("Ж", "Жа", "Жан"));

    Finger.Press(Key::Left);
    Finger.Press(Key::Backspace);
    Finger.Type("<b>");
    EXPECT_EQ(field.Content(), "Ж<b>н");
    Finger.Type("123456");
    EXPECT_EQ(field.Content(), "Ж<b>123н");  // no more than eight letters

    Input::Feed(InputEvent::Press(Key::Control));
    Finger.Press(Key::A);
    Finger.Press(Key::X);
    EXPECT_EQ(field.Content(), "");
    EXPECT_EQ(Clipboard::Text(), "Ж<b>123н");
    Clipboard::SetText("two\nlines are too many");
    Finger.Press(Key::V);
    EXPECT_EQ(field.Content(), "twolines");
    Input::Feed(InputEvent::Release(Key::Control));

    field.Unfocus();
    Finger.Tap(field);
    Finger.Type("Max");  // in the place of what was there
    EXPECT_EQ(field.Content(), "Max");

    int escapes = 0;
    Input::KeyListener().Subscribe([&escapes](Key key) { escapes += key == Key::Escape; });
    Finger.Press(Key::Escape);  // leaves the field, not the screen
    EXPECT_FALSE(field.HasFocus());
    EXPECT_EQ(escapes, 0);
    Finger.Press(Key::Escape);
    EXPECT_EQ(escapes, 1);
}

TEST_F(ControlTest, AKeyTapsWhatAFingerCouldTap) {
    SceneObject& screen = Make(R"(<Button name='back' key='Escape' size='100 100'/>
        <Element name='popup' anchors='stretch'><Image name='shade' anchors='stretch'/>
            <Button name='close' key='Escape' size='100 100' offset='300 0'/>
            <Image name='lesson' anchors='stretch' active='false'/></Element>)");
    std::string clicked;
    for (const char* name : {"back", "close"})
        Finger.Find(name).Get<Button>()->ClickListener().Subscribe([&clicked, name] { clicked += name; });
    const auto press = [&] {
        Finger.Press(Key::Escape);
        return std::exchange(clicked, {});
    };
    EXPECT_EQ(press(), "close");
    SceneObject& lesson = *screen.Child("popup")->Child("lesson");
    lesson.SetActive(true);
    EXPECT_EQ(press(), "");
    lesson.SetActive(false);
    {
        const InputGuard waiting;
        EXPECT_EQ(press(), "");
    }
    screen.Child("popup")->SetActive(false);
    EXPECT_EQ(press(), "back");
}

TEST_F(ControlTest, AnAnimatedScaleSurvivesThePress) {
    Button& button = *Make("<Button size='300 150'/>").Find<Button>();
    Finger.Down(button);
    World.Seconds(0.2);
    EXPECT_LT(button.Object().LocalScale().X, 0.99f);
    button.Object().SetLocalScale({1.2f, 1.2f, 1.2f});  // somebody else's tween ends here
    Finger.Up();
    World.Seconds(1);
    EXPECT_EQ(button.Object().LocalScale(), (Vector3{1.2f, 1.2f, 1.2f}));
}

}
