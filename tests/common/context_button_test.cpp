#include "common/widgets/context_button_behaviour.h"

#include <gmock/gmock.h>

#include "support/player.h"
#include "support/silent_services.h"
#include "support/test_context.h"

using namespace Engine;
using namespace Tavren::Ui;
using testing::ElementsAre;

namespace {

TEST(ContextButton, IsFeltHeardAndTold) {
    TestServices services;
    TestAudio audio;
    TestHaptic haptic;
    services.Add<Lumo::IAudioService>(audio);
    // One object serves both interfaces, so whichever the button uses, the sound lands in the same
    // list.
    services.Add<Tavren::Services::IAudioTrackService>(audio);
    services.Add<Lumo::IHapticService>(haptic);
    TestWorld world;
    const auto screen = Templates::Parse(R"(
<Element anchors="stretch">
  <With><Canvas/></With>
  <ContextButtonBehaviour name="plain" template="widgets/Button" audioTrackType="ChoiceTap"/>
  <ContextButtonBehaviour name="lively" template="widgets/Button" offset="0 400" idleBouncing="true" idleUpDown="true"
                          controller="ui/ContextButtonController"/>
  <ContextButtonBehaviour name="asleep" template="widgets/Button" active="false"/>
</Element>)")
                            ->Copy();
    world.Frames(1);
    Player player(world);
    player.Tap("plain");
    player.Tap("plain");
    EXPECT_THAT(audio.Played, ElementsAre("ChoiceTap 1.00", "ChoiceTap 1.00"));
    EXPECT_THAT(haptic.Felt, ElementsAre("default-tap", "default-tap"));

    // Whoever comes later hears of the taps before.
    auto& plain = *screen->Child("plain")->Get<ContextButtonBehaviour>();
    int clicks = 0;
    plain.ClickListener().Subscribe([&] { ++clicks; });
    // No tap has come since subscribing: both calls are the two earlier taps, delivered late.
    EXPECT_EQ(clicks, 2);
    player.Tap("plain");
    EXPECT_EQ(clicks, 3);
    haptic.IsBroken = true;
    // The failure has to be reported as an error, yet the click must still reach the listener, as
    // the count of 4 shows.
    world.ExpectError("The motor is stuck.");
    player.Tap("plain");
    haptic.IsBroken = false;
    EXPECT_EQ(clicks, 4);
    // This button was given no controller, and so it has no animator either.
    EXPECT_FALSE(plain.Object().Get<Animator>());

    const Animator& animator = *screen->Child("lively")->Get<Animator>();
    EXPECT_EQ(animator.State(), "Bouncing");
    player.Down("lively");
    EXPECT_EQ(animator.State(), "Pressed");
    player.Up();
    // Lifting the finger leaves it over the button; it has to move away before the idle state is
    // checked.
    player.MoveTo({5, 5});
    world.Seconds(1);
    EXPECT_EQ(animator.State(), "Bouncing");

    auto& lively = *screen->Child("lively")->Get<ContextButtonBehaviour>();
    lively.SetBounce(false);
    world.Seconds(0.5);
    // Both idle movements are switched on in the template, and bouncing goes first. UpDown shows
    // only once bouncing is off, and gives way when it is back.
    EXPECT_EQ(animator.State(), "UpDown");
    lively.SetBounce(true);
    world.Seconds(0.5);
    EXPECT_EQ(animator.State(), "Bouncing");

    // A lesson may look for it before its page is shown.
    const SceneObject& asleep = *screen->Child("asleep");
    // The button has been inactive from the start, so ActionButton() must find its Button without
    // ever having been shown.
    EXPECT_EQ(&asleep.Get<ContextButtonBehaviour>()->ActionButton(), asleep.Get<Button>());

    // The tap hides it, as a tab does with the page before. When it comes back, nobody touches it any more.
    player.Tap("lively");
    screen->SetActive(false);
    player.MoveTo({5, 5});
    screen->SetActive(true);
    world.Seconds(1);
    // Were the press kept while the screen was hidden, the state would not be back at Bouncing.
    EXPECT_EQ(animator.State(), "Bouncing");
}

}
