#include "engine/ui/layout.h"

#include <gmock/gmock.h>

#include "engine/scene/template.h"
#include "engine/ui/text.h"
#include "support/test_world.h"

using namespace Engine;

namespace {

class LayoutTest : public testing::Test {
protected:
    TestWorld World;
    std::vector<std::unique_ptr<Template>> Sources;

    SceneObject& Make(const std::string& xml) {
        Sources.push_back(Templates::Parse("<Element name='top' anchors='stretch'>" + xml + "</Element>"));
        return *Sources.back()->Copy()->Children()[0];
    }
    // "x y width height" of the child's box, from the left and the top of what it lies in.
    static std::string Box(const SceneObject& object) {
        const Rect own = object.WorldRect();
        const Rect around = object.Parent()->WorldRect();
        const auto text = [](float value) { return std::to_string(int(std::lround(value))); };
        return text(own.X - around.X) + " " + text(around.Y + around.Height - own.Y - own.Height) + " " +
               text(own.Width) + " " + text(own.Height);
    }
    static std::vector<std::string> Boxes(const SceneObject& parent) {
        std::vector<std::string> boxes;
        for (const SceneObject* child : parent.Children())
            if (child->ActiveSelf()) boxes.push_back(Box(*child));
        return boxes;
    }
};

TEST_F(LayoutTest, PlacesChildren) {
    const std::string three = "<Element size='100 50'/><Element size='40 40' active='false'/><Element size='60 80'/>";
    const struct {
        std::string Layout;
        std::vector<std::string> Boxes;
    } cases[] = {
        {"RowLayout size='400 200' spacing='10'", {"115 75 100 50", "225 60 60 80"}},
        {"RowLayout size='400 200' spacing='10' horizontal='Left' vertical='Top' padding='20 30 0 0'",
         {"20 30 100 50", "130 30 60 80"}},
        {"RowLayout size='400 200' isReversed='true' horizontal='Right'", {"300 75 100 50", "240 60 60 80"}},
        {"ColumnLayout size='400 200' spacing='10' horizontal='Right'", {"300 30 100 50", "340 90 60 80"}},
        // Without a wish of their own they share the room.
        {"RowLayout size='400 200' controlsWidth='true' controlsHeight='true' spacing='20' padding='10'",
         {"10 10 180 180", "210 10 180 180"}},
        {"GridLayout size='230 300' cell='100 60' spacing='10' vertical='Top' horizontal='Left'",
         {"0 0 100 60", "110 0 100 60"}},
        {"GridLayout size='230 300' cell='100 60' columns='1' spacing='10' lineSpacing='5' vertical='Bottom'",
         {"65 175 100 60", "65 240 100 60"}},
    };
    for (const auto& one : cases) {
        const std::string tag = one.Layout.substr(0, one.Layout.find(' '));
        EXPECT_EQ(Boxes(Make("<" + one.Layout + ">" + three + "</" + tag + ">")), one.Boxes) << one.Layout;
    }
}

TEST_F(LayoutTest, FillsItsRowsEvenly) {
    const auto boxesOf = [this](int cells) {
        std::string all;
        for (int i = 0; i < cells; ++i)
            all += "<Element/>";
        return Boxes(Make("<GridLayout size='34 34' cell='10 10' spacing='2' columns='3' evenRows='true'>" + all +
                          "</GridLayout>"));
    };
    EXPECT_THAT(boxesOf(4), testing::ElementsAre("6 6 10 10", "18 6 10 10", "6 18 10 10", "18 18 10 10"));
    EXPECT_THAT(boxesOf(5), testing::ElementsAre("0 6 10 10", "12 6 10 10", "24 6 10 10", "0 18 10 10", "12 18 22 10"));
    EXPECT_THAT(boxesOf(7), testing::ElementsAre("0 0 10 10", "12 0 10 10", "24 0 10 10", "6 12 10 10", "18 12 10 10",
                                                 "6 24 10 10", "18 24 10 10"));
}

TEST_F(LayoutTest, KeepsPlacesForThoseThatAreStillToCome) {
    SceneObject& top = Make(R"(<ColumnLayout size='100 100' vertical='Top'>
        <GridLayout size='34 0' cell='10 10' spacing='2' columns='3'><With><SizeFitter/></With></GridLayout>
        <Element size='30 20'/>
    </ColumnLayout>)");
    SceneObject& grid = *top.Children()[0];
    grid.Get<GridLayout>()->SetPlaces(5);
    const std::vector<std::string> places = {"0 0 10 10", "12 0 10 10", "24 0 10 10", "6 12 10 10", "18 12 10 10"};
    for (std::size_t count = 0; count <= places.size(); ++count) {
        EXPECT_EQ(Boxes(grid), std::vector(places.begin(), places.begin() + std::ptrdiff_t(count)));
        EXPECT_EQ(Box(*top.Children()[1]), "35 22 30 20");
        SceneObject::CreateElement("cell", grid);
    }
    // One more than was said finds its place, too.
    EXPECT_EQ(Boxes(grid).back(), "24 12 10 10");
}

TEST_F(LayoutTest, SharesWidthsAsAsked) {
    SceneObject& row = Make(R"(<RowLayout size='1000 100' controlsWidth='true'>
        <Element><With><LayoutItem width='100'/></With></Element>
        <Element><With><LayoutItem flexibleWidth='1'/></With></Element>
        <Element><With><LayoutItem flexibleWidth='1.7' minWidth='90'/></With></Element>
    </RowLayout>)");
    EXPECT_THAT(Boxes(row), testing::ElementsAre("0 0 100 100", "100 0 300 100", "400 0 600 100"));

    // The tab that becomes active grows; who reads its size in the same moment gets the new one.
    row.Children()[1]->Get<LayoutItem>()->SetFlexibleWidth(3.7f);
    row.Children()[2]->Get<LayoutItem>()->SetFlexibleWidth(1.7f);
    EXPECT_NEAR(row.Children()[1]->Size().X, (900 - 90) * 3.7f / 5.4f, 0.5f);

    // Nobody gets less than the least.
    row.SetSize({190, 100});
    EXPECT_THAT(Boxes(row), testing::ElementsAre("0 0 100 100", "100 0 0 100", "100 0 90 100"));
}

TEST_F(LayoutTest, NestedContentGrowsTheListAroundIt) {
    SceneObject& list = Make(R"(<ColumnLayout size='500 0' padding='10 20 10 20' spacing='5' controlsWidth='true'>
        <With><SizeFitter/></With>
        <Element size='0 100'/>
        <ColumnLayout name='inner' spacing='5'>
          <With><SizeFitter/></With>
          <Element size='30 40'/>
        </ColumnLayout>
        <Element size='0 10'/>
    </ColumnLayout>)");
    EXPECT_FLOAT_EQ(list.Size().Y, 40 + 100 + 40 + 10 + 10);
    EXPECT_EQ(Box(*list.Children()[2]), "10 170 480 10");

    SceneObject& inner = *list.Child("inner");
    const Ref<SceneObject> added = SceneObject::CreateElement("added", inner);
    added->SetSize({30, 60});
    EXPECT_FLOAT_EQ(list.Size().Y, 200 + 65);  // at once, without a frame
    EXPECT_EQ(Box(*list.Children()[2]), "10 235 480 10");
    added->Destroy();
    EXPECT_FLOAT_EQ(list.Size().Y, 200);  // still there until the frame ends, but no longer counted

    list.Get<SizeFitter>()->SetEnabled(false);
    list.SetSize({500, 1000});
    inner.SetActive(false);
    EXPECT_FLOAT_EQ(list.Size().Y, 1000);
}

TEST_F(LayoutTest, TextsAskForTheHeightThatTheirWidthNeeds) {
    SceneObject& list = Make(R"(<ColumnLayout size='600 0' controlsWidth='true' controlsHeight='true'>
        <With><SizeFitter/></With>
        <Text text='One line' fontSize='40'/>
        <RowLayout controlsWidth='true' controlsHeight='true'>
          <Element><With><LayoutItem width='400'/></With></Element>
          <Text name='wrapped' text='A text that does not fit into one line there' fontSize='40'/>
        </RowLayout>
    </ColumnLayout>)");
    const float line = list.Children()[0]->Size().Y;
    SceneObject& wrapped = *list.Children()[1]->Child("wrapped");
    EXPECT_NEAR(wrapped.Size().X, 200, 0.5f);
    EXPECT_GT(wrapped.Size().Y, 3 * line);
    EXPECT_NEAR(list.Size().Y, line + wrapped.Size().Y, 0.5f);
    wrapped.Get<Text>()->SetText("Short");
    EXPECT_NEAR(list.Size().Y, 2 * line, 1.5f);
}

TEST_F(LayoutTest, AFittingTextPushesDownWhatFollowsIt) {
    const std::string text =
        "<Text text='A text that does not fit into one line there'><With><SizeFitter/></With></Text>";
    const std::string button = "<Button size='400 100'/>";
    for (const std::string tag : {"ColumnLayout", "RowLayout"}) {
        SceneObject& dialog = Make("<ColumnLayout size='400 0' controlsWidth='true'><With><SizeFitter/></With><" + tag +
                                   " controlsWidth='true'><With><SizeFitter/></With>" + text + "</" + tag + ">" +
                                   button + "</ColumnLayout>");
        const Rect above = dialog.Children()[0]->Children()[0]->WorldRect();
        const Rect below = dialog.Children()[1]->WorldRect();
        EXPECT_GT(above.Height, 100) << tag;
        EXPECT_NEAR(above.Y, below.Y + below.Height, 0.5f) << tag;
        EXPECT_NEAR(dialog.Size().Y, above.Height + 100, 0.5f) << tag;
    }
}

TEST_F(LayoutTest, MeasuresATextThatWasSetBeforeItWasShown) {
    SceneObject& hidden =
        Make("<Element size='200 100' active='false'><Text size='200 10'><With><SizeFitter/></With></Text></Element>");
    SceneObject& text = *hidden.Children()[0];
    const float empty = text.Size().Y;
    text.Get<Text>()->SetText("A text that does not fit into one line there");
    hidden.SetActive(true);
    EXPECT_GT(text.Size().Y, 3 * empty);
}

TEST_F(LayoutTest, ATextTakesItsWordsWhenTheyCome) {
    const SceneObject& row = Make(
        "<RowLayout size='900 100' horizontal='Left'>"
        "<Text words='play' size='0 60' wraps='false'><With><SizeFitter fitsWidth='true'/></With></Text>"
        "<Element size='10 10'/></RowLayout>");
    Text& text = *row.FindAll<Text>().front();
    SceneObject& behind = *row.Children()[1];
    World.Frames();
    EXPECT_EQ(text.Content(), "");
    EXPECT_EQ(Box(behind), "0 45 10 10");
    Text::SetDictionary([](std::string_view key) { return "Words for " + std::string(key); });
    World.Frames();
    EXPECT_EQ(text.Content(), "Words for play");
    EXPECT_GT(behind.WorldRect().X - row.WorldRect().X, 100.0f);
    text.SetText("");
    EXPECT_EQ(text.Content(), "");
    Text::SetDictionary({});
}

TEST_F(LayoutTest, OutlinesTakeNothingFromTheBlanksBetweenWords) {
    const auto blank = [this](const std::string& style) {
        const auto width = [&](const char* text) {
            return Make("<Text style='" + style + "' text='" + text + "'/>").Get<Text>()->PreferredSize(0.0f).X;
        };
        return width("BUY THIS") - width("BUYTHIS");
    };
    EXPECT_NEAR(blank("numberOutlined") - blank("number"), 2.0f * Theme::Style("numberOutlined").Outline, 2.0f);
}

}
