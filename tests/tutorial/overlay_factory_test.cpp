/*
 * Drives the tutorial overlay factory through a failed opening, a call while it is busy, a change
 * of steps and a closing. A real world and UI service run on a temporary assets folder, with an
 * overlay whose drawing takes a while and whose action the test triggers itself. The tasks that
 * the factory returns show when a step counts as finished.
 */
#include <gmock/gmock.h>

#include <fstream>

#include "framework/tavren_ui_service.h"
#include "support/temporary_folder.h"
#include "support/test_context.h"
#include "support/test_world.h"
#include "tutorial/default_tutorial_overlay_factory.h"
#include "tutorial/tutorial_overlay.h"

using namespace Engine;
using namespace Tavren;
using namespace Tavren::Models;

// Under the name of the real one, which has a template of its own.
struct StepOverlay final : Ui::TutorialOverlay {
    Subject<Unit> Actions;
    Shared<TutorialStepContext> Shown;
    Stream<Unit>& ActionListener() override { return Actions; }
    Task<> RenderAsync(Shared<TutorialStepContext> step) override {
        Shown = step;
        // Takes time on purpose: this is the span in which the factory is busy.
        return Delay(0.1);
    }
};
BEHAVIOUR(StepOverlay)

namespace {

TEST(TutorialOverlayFactory, ShowsOneStepAtATime) {
    ::Testing::TemporaryFolder assets;
    std::filesystem::create_directories(assets.Path / "templates/Overlays");
    TestServices services;
    TestWorld world({.Assets = assets.Path});
    Copy(Templates::Parse("<TavrenUiService><Element name='_defaultParent'/></TavrenUiService>").get());
    auto& ui = *Services::TavrenUiService::Instance();
    Services::DefaultTutorialOverlayFactory factory(ui);
    const auto step = [](TutorialStep number) {
        TutorialStepContext context;
        context.Step = number;
        return Share(context);
    };
    // One that can't open doesn't keep the next one from it.
    EXPECT_THROW(world.Until(factory.OpenAsync(step(TutorialStep::CoreNitro))), ArgumentException);
    // Written only now, so that the opening above finds no template and this one does.
    std::ofstream(assets.Path / "templates/Overlays/TutorialOverlay.xml") << "<StepOverlay/>";

    const Task<> first = factory.OpenAsync(step(TutorialStep::CoreNitro));
    // A call during the opening comes back finished at once, and its step is not shown.
    EXPECT_TRUE(factory.OpenAsync(step(TutorialStep::GoToRace)).IsDone());  // it was busy
    world.Seconds(0.2);
    EXPECT_FALSE(first.IsFinished());
    // The first step is drawn by now, so this one takes its place. The task of the first stays
    // unfinished, as nobody acted on it.
    const Task<> second = factory.OpenAsync(step(TutorialStep::GoToRace));
    world.Seconds(0.2);
    ASSERT_EQ(ui.Overlays().size(), 1u);
    EXPECT_FALSE(first.IsFinished());
    auto& overlay = dynamic_cast<StepOverlay&>(*ui.Overlays()[0]);
    EXPECT_EQ(overlay.Shown->Step, TutorialStep::GoToRace);
    overlay.Actions.Emit();
    EXPECT_TRUE(second.IsDone());
    world.Until(factory.CloseAsync());
    EXPECT_TRUE(ui.Overlays().empty());
}

}
