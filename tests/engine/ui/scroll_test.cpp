#include "engine/ui/scroll_view.h"

#include <gmock/gmock.h>

#include "engine/input/input.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "engine/ui/control.h"
#include "support/player.h"

using namespace Engine;

namespace {

class ScrollTest : public testing::Test {
protected:
    TestWorld World;
    Player Finger{World};
    std::unique_ptr<Template> Source;

    template <class T = ScrollView>
    T& Make(const std::string& xml) {
        Source = Templates::Parse("<Canvas anchors='stretch'>" + xml + "</Canvas>");
        T& view = *Source->Copy()->template Find<T>();
        World.Frames(2);
        return view;
    }
    ScrollView& MakeList() {
        return Make(R"(<ScrollView name='list' size='800 1000'>
            <With><Mask/></With>
            <ColumnLayout name='_content' anchors='top stretch' pivot='0.5 1' size='0 0'>
              <With><SizeFitter/></With>
              <Button name='first' size='800 1000' spends='true'/>
              <Button name='second' size='800 1000' spends='true'/>
              <Button name='third' size='800 1000' spends='true'/>
            </ColumnLayout></ScrollView>)");
    }
};

TEST_F(ScrollTest, FollowsTheFingerAndRollsOn) {
    ScrollView& list = MakeList();
    int clicks = 0;
    list.Object().Find<Button>()->ClickListener().Subscribe([&clicks] { ++clicks; });
    EXPECT_EQ(list.NormalizedPosition(), (Vector2{0, 1}));

    Finger.Down("first");
    Finger.MoveTo({562, 1218 + 300}, 0.3);
    EXPECT_NEAR(list.Offset().Y, 300 - 24, 24);  // less the distance that makes a drag
    const float held = list.Offset().Y;
    World.Seconds(0.1);
    Finger.Up();
    World.Seconds(1);
    EXPECT_NEAR(list.Offset().Y, held, 1);
    EXPECT_EQ(clicks, 0);

    Finger.Swipe("first", {0, 300}, 0.15);
    EXPECT_NEAR(list.Velocity().Y, 2000, 100);  // as fast as the finger
    const float lifted = list.Offset().Y;
    World.Seconds(0.5);
    EXPECT_GT(list.Offset().Y, lifted + 100);
    World.Seconds(5);
    EXPECT_EQ(list.Velocity(), Vector2{});
}

// On a slow machine a flick is over after two frames.
TEST_F(ScrollTest, RollsOnAfterAShortFlick) {
    const ScrollView& list = MakeList();
    Finger.Down("first");
    for (int way = 0; way < 100; way += 25)
        Input::Feed(InputEvent::Move({562, 1218.0f + float(way)}));
    World.World().Frame(1.0 / 30.0);
    Finger.Up();
    EXPECT_GT(list.Velocity().Y, 400.0f);
}

TEST_F(ScrollTest, FollowsOneFingerOnly) {
    ScrollView& list = MakeList();
    int clicks = 0;
    for (Button* button : list.Object().FindAll<Button>())
        button->ClickListener().Subscribe([&clicks] { ++clicks; });
    Finger.Down("first");
    Finger.MoveTo({562, 1218 + 200}, 0.2);
    const float offset = list.Offset().Y;
    Input::Feed(InputEvent::Down({400, 900}, 1));
    for (int i = 0; i < 5; ++i) {
        Input::Feed(InputEvent::Move({400, 940.0f + float(i)}, 1));
        Input::Feed(InputEvent::Move({562, 1218 + 200}));
        World.Frames();
        EXPECT_NEAR(list.Offset().Y, offset, 1);
    }
    Input::Feed(InputEvent::Up({400, 944}, 1));
    Finger.Up();
    EXPECT_EQ(clicks, 0);
}

TEST_F(ScrollTest, GivesWayBeyondItsEndsAndComesBack) {
    ScrollView& list = MakeList();
    Finger.Down("first");
    Finger.MoveTo({562, 1218 - 400}, 0.3);
    EXPECT_LT(list.Offset().Y, -50);
    EXPECT_GT(list.Offset().Y, -300);
    Finger.Up();
    World.Seconds(1);
    EXPECT_NEAR(list.Offset().Y, 0, 0.01);

    for (int i = 0; i < 5; ++i)
        Finger.Swipe(Vector2{562, 1000}, {0, 600}, 0.1);
    World.Seconds(2);
    EXPECT_NEAR(list.Offset().Y, 2000, 0.01);
    EXPECT_NEAR(list.NormalizedPosition().Y, 0, 1e-5);
}

TEST_F(ScrollTest, APressStopsARollingList) {
    ScrollView& list = MakeList();
    int clicks = 0;
    for (Button* button : list.Object().FindAll<Button>())
        button->ClickListener().Subscribe([&clicks] { ++clicks; });
    Finger.Swipe("first", {0, 500}, 0.1);
    World.Frames(3);
    Finger.Tap(Vector2{562, 1218});
    EXPECT_EQ(list.Velocity(), Vector2{});
    EXPECT_EQ(clicks, 0);
    Finger.Tap(Vector2{562, 1218});  // what lies there, also a price
    EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollTest, TellsOfEveryMoveWhoeverMadeIt) {
    ScrollView& list = MakeList();
    std::vector<float> told;
    list.ChangeListener().Subscribe([&told](Vector2 position) { told.push_back(position.Y); });
    World.Frames(3);
    EXPECT_TRUE(told.empty());
    list.SetOffset({0, 500});
    list.SetNormalizedPosition({0, 0.5f});
    EXPECT_NEAR(list.Offset().Y, 1000, 0.01);
    World.Frames();
    EXPECT_THAT(told, testing::ElementsAre(testing::FloatEq(0.5f)));  // once a frame
    Tween::MoveAnchored(list.Content(), Axis::Y, 2000, 0.1f).Ease(Ease::Linear);
    World.Seconds(0.2);
    EXPECT_GE(told.size(), 6u);
    EXPECT_NEAR(told.back(), 0, 1e-5);
}

TEST_F(ScrollTest, TheDirectionChoosesBetweenNestedLists) {
    ScrollView& outer = Make(R"(<ScrollView name='outer' size='800 1000'>
        <Element name='_content' anchors='top stretch' pivot='0.5 1' size='0 2000'>
          <ScrollView name='inner' size='800 400' anchors='top' pivot='0.5 1' isVertical='false' isHorizontal='true'>
            <Element name='_content' anchors='left stretch' pivot='0 0.5' size='2000 0'/>
          </ScrollView>
        </Element></ScrollView>)");
    const ScrollView& inner = *outer.Object().Child("_content")->Child("inner")->Get<ScrollView>();
    Finger.DragBy("inner", {-300, 60});
    EXPECT_LT(inner.Offset().X, -200);
    EXPECT_EQ(outer.Offset().Y, 0);
    Finger.DragBy("inner", {60, 300});
    EXPECT_GT(outer.Offset().Y, 200);

    Finger.Wheel("inner", -1);
    World.Seconds(1);
    EXPECT_LT(inner.Offset().X, -400);
}

TEST_F(ScrollTest, SnapsToAChild) {
    ScrollView& list = MakeList();
    SceneObject& third = *list.Content().Child("third");
    list.SnapTo(third);
    const Vector3 origin = list.Viewport().PointToWorld({});
    EXPECT_NEAR((third.Position() - origin).Y, -list.Viewport().LocalPosition().Y, 0.01);
}

TEST_F(ScrollTest, CentersAChildAsFarAsThereIsContent) {
    ScrollView& list = MakeList();
    const Rect view = list.Viewport().WorldRect();
    list.Center(*list.Content().Child("third"));
    EXPECT_NEAR(list.Content().Child("third")->WorldRect().Center().Y, view.Center().Y, 0.01);
    list.Center(*list.Content().Child("first"));
    EXPECT_NEAR(list.Content().WorldRect().Max().Y, view.Max().Y, 0.01);
}

TEST_F(ScrollTest, AShortRowCanStandInTheMiddle) {
    const ScrollView& row = Make(R"(<ScrollView size='800 200' isVertical='false' isHorizontal='true' centersFew='true'>
        <Element name='_content' anchors='left' pivot='0 0.5' size='300 200'/></ScrollView>)");
    World.Seconds(2);
    EXPECT_NEAR(row.Offset().X, 250.0f, 1.0f);
}

TEST_F(ScrollTest, PagesSnapAdvanceAndWrap) {
    PagingScrollView& pages = Make<PagingScrollView>(R"(<PagingScrollView name='pages' size='600 400' wraps='true'>
        <RowLayout name='_content' anchors='left stretch' pivot='0 0.5' size='0 0'>
          <With><SizeFitter fitsWidth='true' fitsHeight='false'/></With>
          <Button size='600 400'/><Button size='600 400'/><Button size='600 400'/>
        </RowLayout>
        <RowLayout name='_marks'><Toggle/><Toggle/><Toggle/></RowLayout></PagingScrollView>)");
    const auto marks = [&pages] {
        std::string text;
        for (const Toggle* mark : pages.Object().FindAll<Toggle>())
            text += mark->IsOn() ? 'x' : '-';
        return text;
    };
    const auto settle = [&](int page, const char* shown) {
        World.Seconds(0.6);
        EXPECT_EQ(pages.Page(), page);
        EXPECT_NEAR(pages.Offset().X, -600 * page, 0.5);
        EXPECT_EQ(marks(), shown);
    };
    settle(0, "x--");
    pages.Object().SetLocalScale(Vector3::Zero());  // as a pop begins
    World.Frames(2);
    pages.Object().SetLocalScale(Vector3::One());
    settle(0, "x--");
    Finger.Swipe("pages", {-120, 0}, 0.08);  // short but quick
    settle(1, "-x-");
    Finger.DragBy("pages", {-100, 0});  // too little: back
    settle(1, "-x-");
    Finger.DragBy("pages", {-400, 0});
    settle(2, "--x");
    pages.Advance();
    settle(0, "x--");
    pages.Advance(-1);
    settle(2, "--x");
    Finger.DragBy("pages", {-300, 0});  // beyond the last one
    settle(2, "--x");
}

}
