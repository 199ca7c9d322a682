/*
 * Opens and closes overlays through TavrenUiService in a small world and checks the order in which
 * they are injected, announced, rendered, disposed and reported closed. LetterOverlay writes its
 * steps into the shared events list and the service's listeners add theirs, so a test compares one
 * list to see the whole course. The text of a Letter also picks the failure an overlay shows, and
 * its seconds say how long the render stays pending. SetUp writes the templates, builds the
 * service and empties events before each test.
 */
#include <gmock/gmock.h>

#include <fstream>

#include "base/tavren_ui_service.h"
#include "model/unit_ref.h"
#include "support/temporary_folder.h"
#include "support/test_context.h"
#include "support/test_world.h"

using namespace Engine;
using Lumo::OpenType;
using Tavren::Services::BaseOverlay;
using Tavren::Services::TavrenUiService;
using testing::ElementsAre;

namespace {
std::vector<std::string> events;
}

struct Letter {
    std::string Text;
    double Seconds = 0.0;  // that it takes to read
};

// The text decides how it ends: "burnt" fails at the end of the render, "torn" fails in the
// closing animation and "hurried" cancels it. Other letters open and close normally.
struct LetterOverlay final : BaseOverlay<Letter> {
    std::shared_ptr<const Letter> Shown;
    void OnInjectComplete() override { events.push_back("inject"); }
    Task<> RenderAsync(std::shared_ptr<const Letter> letter) override {
        // Set before the first wait, since Dispose and the close listener read it even when the
        // render is unfinished or fails.
        Shown = letter;
        events.push_back("render " + letter->Text);
        co_await Delay(letter->Seconds);
        if (letter->Text == "burnt") throw IoException("The letter is burnt.");
    }
    Task<> AnimateClose() override {
        co_await Delay(0.1);
        if (Shown->Text == "torn") throw IoException("The letter is torn.");
        if (Shown->Text == "hurried") throw CanceledException();
    }
    void Dispose() override { events.push_back("dispose " + Shown->Text); }
    SceneObject& Content() { return *_content; }
};
BEHAVIOUR(LetterOverlay)

struct BareOverlay final : BaseOverlay<Tavren::Models::UnitRef> {
    Task<> RenderAsync(std::shared_ptr<const Tavren::Models::UnitRef>) override { return {}; }
};
BEHAVIOUR(BareOverlay)

namespace {

class OverlaysTest : public testing::Test {
protected:
    ::Testing::TemporaryFolder Assets;
    TestServices Services;
    std::optional<TestWorld> World;
    TavrenUiService* Ui = nullptr;
    Ref<SceneObject> Parent;

    void SetUp() override {
        events.clear();
        std::filesystem::create_directories(Assets.Path / "templates/Overlays");
        Write("LetterOverlay",
              R"(<LetterOverlay anchors="stretch"><Element name="_content" size="10 10"/></LetterOverlay>)");
        Write("BareOverlay", R"(<BareOverlay anchors="stretch"/>)");
        World.emplace(TestWorldOptions{.Assets = Assets.Path});
        const Ref<SceneObject> object =
            Copy(Templates::Parse(R"(<TavrenUiService><Element name="_defaultParent"/></TavrenUiService>)").get());
        Ui = object->Get<TavrenUiService>();
        Parent = object->Child("_defaultParent");
        Ui->OpenListener().Subscribe([](const Ref<Lumo::IOverlayBase>&) { events.push_back("opened"); });
        Ui->CloseListener().Subscribe([this](const Ref<Lumo::IOverlayBase>& overlay) {
            // The cast to a reference throws for any other kind of overlay, so only a
            // LetterOverlay can be closed under this listener.
            events.push_back("closed " + dynamic_cast<LetterOverlay&>(*overlay).Shown->Text);
            EXPECT_TRUE(overlay);
            // When the closing is announced the overlay is still alive but already off the list.
            EXPECT_THAT(Ui->Overlays(), testing::Not(testing::Contains(overlay)));
        });
    }
    void TearDown() override {
        Parent = nullptr;
        World.reset();
    }
    void Write(const std::string& name, const std::string& xml) {
        std::ofstream(Assets.Path / "templates/Overlays" / (name + ".xml")) << xml;
    }
    Task<Ref<LetterOverlay>> Open(std::string text, OpenType type = OpenType::Stack, bool awaitRender = true,
                                  double seconds = 0.0) {
        return Ui->OpenOverlayAsync<LetterOverlay>(std::make_shared<const Letter>(Letter{std::move(text), seconds}),
                                                   type, awaitRender);
    }
    std::vector<std::string> Shown() const {
        std::vector<std::string> texts;
        for (SceneObject* child : Parent->Children())
            if (LetterOverlay* overlay = child->Get<LetterOverlay>()) texts.push_back(overlay->Shown->Text);
        return texts;
    }
};

TEST_F(OverlaysTest, LieOnTopOfEachOtherAndCloseOnce) {
    const Task<Ref<LetterOverlay>> opening = Open("first", OpenType::Stack, true, 0.5);
    // All this happens inside the call; only the wait for the render's 0.5 seconds is left open.
    EXPECT_THAT(events, ElementsAre("inject", "opened", "render first"));
    EXPECT_FALSE(opening.IsFinished());
    World->Until(Open("second"));
    const Ref<LetterOverlay> first = World->Until(opening);
    const Task<Ref<LetterOverlay>> quick = Open("third", OpenType::Stack, false, 5.0);
    // Without awaitRender the task is done at once, although this render takes five seconds.
    EXPECT_TRUE(quick.IsDone());
    EXPECT_EQ(quick.Result()->Object().Name(), "LetterOverlay.Instance.2");
    EXPECT_THAT(Shown(), ElementsAre("first", "second", "third"));

    events.clear();
    int closes = 0;
    first->CloseListener().Subscribe([&] {
        events.push_back("close");
        EXPECT_TRUE(first);
        ++closes;
    });
    // The player taps twice.
    const Task<> closing = first->CloseAsync();
    World->Frames(2);
    // Two frames into the 0.1 second animation the second call joins the first closing: both
    // finish together, and close, dispose and closed occur once.
    const Task<> again = first->CloseAsync();
    EXPECT_FALSE(again.IsFinished());
    World->Until(closing);
    EXPECT_TRUE(again.IsFinished());
    EXPECT_TRUE(first->CloseAsync().IsDone());
    EXPECT_THAT(events, ElementsAre("close", "dispose first", "closed first"));
    World->Frames(1);
    EXPECT_FALSE(first);
    EXPECT_THAT(Shown(), ElementsAre("second", "third"));
    EXPECT_EQ(Ui->Overlays().size(), 2u);
    World->Until(Ui->CloseAsync());
    EXPECT_TRUE(Ui->Overlays().empty());
    EXPECT_TRUE(Ui->CloseAsync().IsDone());
    EXPECT_EQ(closes, 1);
}

TEST_F(OverlaysTest, ASingleOneClosesTheOthersFirst) {
    World->Until(Open("a"));
    World->Until(Open("b"));
    events.clear();
    World->Until(Open("alone", OpenType::Single));
    // The new overlay is injected first, but announced and rendered only after the others have
    // closed, oldest first.
    EXPECT_THAT(events,
                ElementsAre("inject", "dispose a", "closed a", "dispose b", "closed b", "opened", "render alone"));
    World->Frames(1);
    EXPECT_THAT(Shown(), ElementsAre("alone"));
    EXPECT_EQ(Ui->Overlays().size(), 1u);
}

// Whoever waits for the end of a screen goes on, whatever happens to it.
TEST_F(OverlaysTest, AlwaysTellThatTheyHaveClosed) {
    // The player is quicker than its render.
    const Task<Ref<LetterOverlay>> opening = Open("long", OpenType::Stack, true, 1.0);
    World->Until(Ui->Overlays()[0]->CloseAsync());
    // The opening still completes, with a reference to an overlay that is gone; even through it
    // ClosedAsync can be asked.
    const Ref<LetterOverlay> read = World->Until(opening);
    EXPECT_FALSE(read);
    EXPECT_TRUE(read->ClosedAsync().IsDone());

    for (const bool isTorn : {true, false}) {
        const Ref<LetterOverlay> overlay = World->Until(Open(isTorn ? "torn" : "hurried"));
        const Task<> closed = overlay->ClosedAsync();
        // A failure in the animation reaches whoever closes, a cancellation doesn't; in both cases
        // the overlay leaves the list and ClosedAsync ends.
        if (isTorn)
            EXPECT_THROW(World->Until(overlay->CloseAsync()), IoException);
        else
            World->Until(overlay->CloseAsync());
        EXPECT_TRUE(closed.IsDone());
        EXPECT_TRUE(Ui->Overlays().empty());
    }
}

TEST_F(OverlaysTest, RefuseWhatCantBeShown) {
    const Task<Ref<LetterOverlay>> queued = Open("queued", OpenType::Queue);
    // The refusal comes inside the task and not as an exception from the call.
    ASSERT_TRUE(queued.IsFinished());
    EXPECT_EQ(Describe(queued.Failure()).Message, "queue open type is not supported yet");
    // Neither a template nor a BEHAVIOUR line exists for this class, so opening fails before
    // anything is announced.
    struct MissingOverlay final : BaseOverlay<Letter> {
        Task<> RenderAsync(std::shared_ptr<const Letter>) override { return {}; }
    };
    EXPECT_THROW(World->Until(Ui->OpenOverlayAsync<MissingOverlay>(nullptr)), ArgumentException);
    EXPECT_TRUE(Ui->Overlays().empty());
    EXPECT_TRUE(events.empty());

    // One that fails over its argument stays until somebody closes it.
    EXPECT_THROW(World->Until(Open("burnt")), IoException);
    ASSERT_EQ(Ui->Overlays().size(), 1u);
    World->Until(Ui->Overlays()[0]->CloseAsync());
    EXPECT_TRUE(Ui->Overlays().empty());
}

TEST_F(OverlaysTest, PopWhileTheGameStandsStill) {
    Time::SetScale(0.0f);
    const Ref<LetterOverlay> overlay = World->Until(Open("pop"));
    const auto scale = [&] { return overlay->Content().LocalScale().X; };
    World->Seconds(0.08);
    // With the time scale at 0 the pop must run on unscaled time: above 1.08 after 0.08 seconds,
    // back at exactly 1 after 0.18.
    EXPECT_GT(scale(), 1.08f);
    World->Seconds(0.1);
    EXPECT_EQ(scale(), 1.0f);
    // This template has no _content, so there is nothing to pop and it must open all the same.
    EXPECT_TRUE(World->Until(Ui->OpenOverlayAsync<BareOverlay>()));
}

}
