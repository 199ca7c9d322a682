/*
 * Feeds input events by hand and checks what polling code sees, once per frame and once per
 * physics step. Fed events wait for the next frame, which turns them into edges, held states and
 * touches. Physics steps do not run in time with frames, so PhysicsSees records a string of what
 * each step saw, and the tests count or search its letters.
 */
#include "engine/input/input.h"

#include <gtest/gtest.h>

#include "engine/scene/world.h"
#include "support/test_world.h"

using namespace Engine;

namespace {

// What code that polls in physics steps sees: one letter for each edge.
std::string PhysicsSees(TestWorld& world, int frames) {
    std::string seen;
    // The lambda writes into the local string, so the subscription must end before the function
    // returns.
    const Subscription steps = EveryPhysicsStep().Subscribe([&seen] {
        seen += Input::PointerWentDown() ? 'D' : '.';
        if (Input::PointerWentUp()) seen += 'U';
        // The letters follow the numeric order of the phases. If that order changes or a phase is
        // added, this text has to change as well.
        for (int i = 0; i < Input::TouchCount(); ++i)
            seen += "bmse"[int(Input::TouchAt(i).Phase)];
    });
    world.Frames(frames);
    steps.Dispose();
    return seen;
}

}

TEST(Input, EdgesLastOneFrame) {
    TestWorld world;
    Input::Feed(InputEvent::Down({100, 200}));
    Input::Feed(InputEvent::Press(Key::W));
    EXPECT_FALSE(Input::PointerWentDown());  // not before the next frame
    world.Frames();
    EXPECT_TRUE(Input::PointerWentDown() && Input::PointerIsHeld() && Input::AnyKeyWentDown());
    EXPECT_TRUE(Input::KeyWentDown(Key::W) && Input::KeyIsHeld(Key::W));
    EXPECT_EQ(Input::PointerPosition(), (Vector2{100, 200}));
    world.Frames();
    EXPECT_TRUE(!Input::PointerWentDown() && Input::PointerIsHeld() && !Input::AnyKeyWentDown());
    // Only the button's edge belongs to one frame: held stays true from the press until this
    // release is taken in.
    Input::Feed(InputEvent::Up({110, 200}));
    world.Frames();
    EXPECT_TRUE(Input::PointerWentUp() && !Input::PointerIsHeld());
}

TEST(Input, PhysicsSeesEachEdgeInTheNextStepOnly) {
    // Two steps a frame, then a step in every third frame.
    for (const double frame : {0.04, 0.00667}) {
        // At 0.04 seconds the 12 frames hold about 24 steps, so an edge could be seen twice; at
        // 0.00667 they hold about 4, so it could fall between two steps. Both must give exactly
        // one letter.
        TestWorld world({.FrameSeconds = frame});
        world.Frames();
        // Lets the steps get going before the press is fed.
        PhysicsSees(world, 3);
        Input::Feed(InputEvent::Down({}));
        std::string seen = PhysicsSees(world, 12);
        EXPECT_EQ(std::ranges::count(seen, 'D'), 1) << seen;
        Input::Feed(InputEvent::Up({}));
        seen = PhysicsSees(world, 12);
        EXPECT_EQ(std::ranges::count(seen, 'U'), 1) << seen;
    }
}

TEST(Input, PhysicsForgetsWhatIsTooOld) {
    TestWorld world;
    // With time standing still no physics step runs, while frames go on and the edges grow old for
    // 0.2 seconds. Once time runs again they must not turn up late.
    Time::SetScale(0.0f);
    Input::Feed(InputEvent::Down({}));
    Input::Feed(InputEvent::Up({}));
    world.Seconds(0.2);
    Time::SetScale(1.0f);
    const std::string seen = PhysicsSees(world, 10);
    EXPECT_EQ(seen.find_first_of("DU"), std::string::npos) << seen;
}

TEST(Input, TheMouseIsATouchOnlyOnAPhone) {
    TestWorld world;
    Input::Feed(InputEvent::Down({}));
    world.Frames();
    // Without the mouse being presented as a touch, a press moves the pointer only.
    EXPECT_EQ(Input::TouchCount(), 0);
    Input::Feed(InputEvent::Up({}));
    world.Frames();

    Input::PresentMouseAsTouch(true);
    // Down and up within one frame still make a whole touch, for frames and for physics steps.
    Input::Feed(InputEvent::Down({5, 5}));
    Input::Feed(InputEvent::Up({6, 5}));
    const std::string seen = PhysicsSees(world, 4);
    // The beginning must reach the physics steps before the end, although both were fed before the
    // same frame.
    EXPECT_LT(seen.find('b'), seen.find('e'));
    Input::Feed(InputEvent::Down({5, 5}));
    Input::Feed(InputEvent::Up({6, 5}));
    world.Frames();
    // The touch is stretched over two frames: begun in the first, ended in the second, gone in the
    // third. Code that polls once per frame therefore sees both phases.
    ASSERT_EQ(Input::TouchCount(), 1);
    EXPECT_EQ(Input::TouchAt(0).Phase, TouchPhase::Began);
    world.Frames();
    ASSERT_EQ(Input::TouchCount(), 1);
    EXPECT_EQ(Input::TouchAt(0).Phase, TouchPhase::Ended);
    world.Frames();
    EXPECT_EQ(Input::TouchCount(), 0);
    // The count is zero by now, so even the first index is out of range.
    EXPECT_THROW(Input::TouchAt(0), ArgumentException);
}
