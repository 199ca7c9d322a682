#include <gmock/gmock.h>

#include "base/tavren_ui_service.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "screens/tutorial/default_tutorial_overlay_factory.h"
#include "screens/tutorial/tutorial_overlay.h"
#include "support/picture.h"
#include "support/player.h"
#include "support/silent_services.h"
#include "support/test_context.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren;
using namespace Tavren::Models;
using testing::ElementsAre;

namespace {

// A screen with three buttons, one of them with its pivot in a corner, and the tutorial over it.
class TutorialSteps : public testing::Test {
protected:
    TestServices Services;
    GameTexts Texts;
    std::optional<TestWorld> World;
    std::optional<::Player> Finger;
    std::vector<std::string> Events;
    std::unique_ptr<Template> Screen;

    TutorialSteps() {
        Services.Add<Lumo::ILocalizationService>(Texts);
        Services.Container.Factory<Lumo::IUiService>([] { return Tavren::Services::TavrenUiService::Instance(); });
    }
    void SetUp() override {
        World.emplace(TestWorldOptions{.HasPicture = true});
        Finger.emplace(*World);
        Screen = Templates::Parse(
            "<Element anchors='stretch'><Element anchors='stretch'><With><Canvas/></With>"
            "<Image template='widgets/Backdrop'/>"
            "<Button name='play' template='widgets/TextButton' anchors='bottom' offset='0 420' size='560 150'/>"
            "<Button name='corner' template='widgets/TextButton' anchors='top right' pivot='1 1' offset='-60 -700' "
            "size='300 150'/>"
            "<Button name='other' template='widgets/TextButton' offset='-200 0' size='300 150'/>"
            "</Element><TavrenUiService template='boot/Overlays'/></Element>");
        Screen->Copy();
        Factory.emplace(Ui());
        World->Frames(1);
        for (const char* name : {"play", "corner", "other"})
            ButtonOf(name).ClickListener().Subscribe([this, name] { Events.push_back(name); });
    }
    void TearDown() override { World.reset(); }

    Button& ButtonOf(const char* name) { return *FindByName(name)->Get<Button>(); }
    Services::TavrenUiService& Ui() { return *Services::TavrenUiService::Instance(); }
    TutorialStepContext::Builder Step(TutorialStep step, const char* focus) {
        TutorialStepContext::Builder builder;
        builder.Step(step).Callback([this] { Events.push_back("done"); });
        if (focus) builder.FocusButton(ButtonOf(focus));
        return builder;
    }
    Task<> Open(const TutorialStepContext::Builder& step) {
        const Task<> opened = Factory->OpenAsync(step.Build());
        World->Seconds(0.1);
        return opened;
    }
    std::vector<std::string> TakeEvents() {
        World->Frames(3);
        return std::exchange(Events, {});
    }
    std::optional<Tavren::Services::DefaultTutorialOverlayFactory> Factory;
};

TEST_F(TutorialSteps, ArePerformedOnTheButtonThatTheyAreAbout) {
    // Its pivot is a corner; the hole lies around its middle all the same.
    const Task<> opened = Open(Step(TutorialStep::OutsideSelectCarForced, "corner")
                                   .OverlayType(TutorialOverlayType::Square)
                                   .NoticeType(TutorialNoticeType::Bubble));
    SavePicture(World->World(), "tutorial_square");
    EXPECT_TRUE(FindByName("_squareLayout") && !FindByName("_circleLayout"));
    EXPECT_NE(Finger->WhyNot("other"), "");
    Finger->Tap(Screen::PositionOf(*FindByName("other")));
    EXPECT_THAT(TakeEvents(), ElementsAre());
    const Rect hole = FindByName("_areaTransform")->WorldRect();
    EXPECT_EQ(hole.Center(), FindByName("corner")->WorldRect().Center());
    EXPECT_EQ(hole.Size(), FindByName("corner")->Size());
    Finger->Tap(Screen::PositionOf(*FindByName("corner")));
    EXPECT_TRUE(opened.IsDone());
    EXPECT_THAT(TakeEvents(), ElementsAre("corner", "done"));
    EXPECT_TRUE(Ui().Overlays().empty());
}

// The counters lie above the screens.
TEST_F(TutorialSteps, LeaveNothingLiveInTheDarkButTheirHole) {
    Templates::Parse(
        "<Element anchors='stretch'><With><Canvas order='510'/></With>"
        "<Button name='counter' size='300 150' offset='0 600'/></Element>")
        ->Copy();
    Start(Open(Step(TutorialStep::OutsideSelectCar, "play").OverlayType(TutorialOverlayType::None)));
    EXPECT_EQ(Finger->WhyNot("counter"), "");
    Start(Open(Step(TutorialStep::OutsideSelectCarForced, "play").OverlayType(TutorialOverlayType::Circle)));
    EXPECT_NE(Finger->WhyNot("counter"), "");
    Finger->Tap("_areaButton");
    EXPECT_THAT(TakeEvents(), ElementsAre("play", "done"));
}

TEST_F(TutorialSteps, ArePerformedOnce) {
    const Task<> opened = Open(Step(TutorialStep::GoToRace, "play").ForceClick(true).Duration(0.2f));
    auto& overlay = dynamic_cast<Ui::TutorialOverlay&>(*Ui().Overlays().at(0));
    int actions = 0;
    overlay.ActionListener().Subscribe([&] { ++actions; });
    // The timer, two fingers and a key in one frame.
    World->Seconds(0.08);
    for (int i = 0; i < 3; ++i)
        Start(overlay.OnActionButtonClick());
    World->Seconds(0.5);
    EXPECT_THAT(TakeEvents(), ElementsAre("play", "done"));
    EXPECT_EQ(actions, 1);
    EXPECT_TRUE(opened.IsDone());
}

TEST_F(TutorialSteps, WaitForTheTapThatTheyAskFor) {
    // Neither tapped nor in the way: it goes by itself.
    Start(Open(Step(TutorialStep::CoreAutoPlay, nullptr)
                   .NoticeType(TutorialNoticeType::ProTip)
                   .AreaType(TutorialAreaType::None)
                   .VerticalPosition(1750.0f)
                   .Duration(5.0f)));
    SavePicture(World->World(), "tutorial_tip");
    Finger->Tap("other");
    EXPECT_THAT(TakeEvents(), ElementsAre("other"));
    World->Seconds(4.5);
    EXPECT_THAT(TakeEvents(), ElementsAre());
    World->Seconds(0.5);
    EXPECT_THAT(TakeEvents(), ElementsAre("done"));

    // Anywhere.
    for (const auto& [notice, name] : {std::pair(TutorialNoticeType::Talk, "tutorial_talk"),
                                       std::pair(TutorialNoticeType::EnemyTalk, "tutorial_enemy")}) {
        Start(Open(Step(TutorialStep::OutsideSelectCarForced, nullptr)
                       .NoticeType(notice)
                       .OverlayType(TutorialOverlayType::Full)
                       .AreaType(TutorialAreaType::Full)
                       .VerticalPosition(notice == TutorialNoticeType::Talk ? 900.0f : 0.0f)));
        World->Seconds(0.5);
        SavePicture(World->World(), name);
        Finger->Tap(Vector2{100.0f, 100.0f});
        EXPECT_THAT(TakeEvents(), ElementsAre("done"));
    }

    // The press alone, and the release is nobody's.
    Start(Open(Step(TutorialStep::CoreNitro, "play")
                   .OverlayType(TutorialOverlayType::Circle)
                   .NoticeType(TutorialNoticeType::Bubble)
                   .WithEffect(true)
                   .ForceClick(true)));
    World->Seconds(0.3);
    SavePicture(World->World(), "tutorial_circle");
    EXPECT_TRUE(FindByName("_circleLayout") && !FindByName("_squareLayout"));
    SavePicture(World->World(), "tutorial_circle_wide", 1600, 900);
    Finger->Down(Screen::PositionOf(*FindByName("play")));
    EXPECT_THAT(TakeEvents(), ElementsAre("play", "done"));
    Finger->Up();
    EXPECT_THAT(TakeEvents(), ElementsAre());
}

TEST_F(TutorialSteps, CanHaveASecondTarget) {
    const Shared<TutorialStepContext> next = Step(TutorialStep::OutsideSelectCarForced, "play")
                                                 .OverlayType(TutorialOverlayType::Circle)
                                                 .NoticeType(TutorialNoticeType::Bubble)
                                                 .Build();
    const Task<> opened = Open(Step(TutorialStep::PreviewSelectCar1, "play")
                                   .Duration(1.0f)
                                   .SubContext(TutorialSubStepContext::Builder()
                                                   .Context(next)
                                                   .Button(ButtonOf("other"))
                                                   .Callback([this] { Events.push_back("reminded"); })
                                                   .Build()));
    Finger->Tap(Screen::PositionOf(*FindByName("other")));
    EXPECT_THAT(TakeEvents(), ElementsAre("reminded"));
    // The timer was that of the first one.
    World->Seconds(1.5);
    EXPECT_FALSE(opened.IsFinished());
    Finger->Tap(Screen::PositionOf(*FindByName("play")));
    EXPECT_THAT(TakeEvents(), ElementsAre("play", "done"));
    EXPECT_TRUE(opened.IsDone());
}

TEST_F(TutorialSteps, AreShownOneAtATime) {
    // One that can't be shown doesn't keep the next one from it.
    const Task<> broken =
        Factory->OpenAsync(Step(TutorialStep::GoToRace, "play").NoticeType(TutorialNoticeType(9)).Build());
    EXPECT_THROW(broken.Result(), ArgumentOutOfRangeException);
    const Task<> first = Open(Step(TutorialStep::GoToGarage, "play"));
    EXPECT_FALSE(first.IsFinished());
    const Task<> second = Open(Step(TutorialStep::GoToRace, "other"));
    EXPECT_EQ(first.Status(), TaskStatus::Canceled);
    EXPECT_EQ(Ui().Overlays().size(), 1u);
    World->Until(Factory->CloseAsync());
    EXPECT_EQ(second.Status(), TaskStatus::Canceled);
    EXPECT_TRUE(Ui().Overlays().empty());
    EXPECT_THAT(TakeEvents(), ElementsAre());
}

}
