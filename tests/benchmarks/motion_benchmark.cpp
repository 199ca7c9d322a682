/*
 * Times frames of the test world under different loads of animation. Each benchmark fills a world
 * first and then steps it, keeping hold of its objects during the loop. The two benchmarks with
 * five hundred objects belong together, as the difference between them is the cost of the tweens.
 * The last one measures starting tweens and letting them run out instead of a steady load.
 */
#include <benchmark/benchmark.h>

#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "support/test_world.h"

using namespace Engine;

namespace {

// Only the tweens, without the rest of a frame.
void FrameWithTweens(benchmark::State& state) {
    TestWorld world;
    std::vector<Ref<SceneObject>> objects;
    // Four tweens on each of 500 objects make 2000. They are endless, so the load does not shrink
    // however many iterations the benchmark takes.
    for (int i = 0; i < 500; ++i) {
        objects.push_back(SceneObject::Create("object"));
        Tween::MoveLocal(objects.back(), {100, 200, 0}, 1.0f).Endless(LoopMode::BackAndForth);
        Tween::Scale(objects.back(), 1.1f, 0.7f).Endless(LoopMode::BackAndForth);
        Tween::Rotate(objects.back(), {0, 0, 90}, 0.9f).Endless().Ease(Ease::OutBack);
        Tween::MoveLocal(objects.back(), Axis::X, 50, 1.3f).Endless(LoopMode::BackAndForth).Ease(Ease::InOutSine);
    }
    for (auto _ : state)
        world.Frames(1);
}
BENCHMARK(FrameWithTweens)->Unit(benchmark::kMicrosecond);

void FrameWithoutTweens(benchmark::State& state) {
    TestWorld world;
    std::vector<Ref<SceneObject>> objects;
    for (int i = 0; i < 500; ++i)
        objects.push_back(SceneObject::Create("object"));
    for (auto _ : state)
        world.Frames(1);
}
BENCHMARK(FrameWithoutTweens)->Unit(benchmark::kMicrosecond);

// A hub full of buttons at rest, and one where all of them move.
void FrameWithAnimators(benchmark::State& state) {
    TestWorld world;
    const Ref<SceneObject> screen = SceneObject::Create("screen");
    screen->AddRect();
    const ControllerRef controller = AnimatorController::Load("ui/ContextButtonController");
    for (int i = 0; i < 200; ++i) {
        Animator& animator = SceneObject::CreateElement("button", *screen)->Add<Animator>();
        animator.SetController(controller);
        // With the argument 1 each button gets its trigger once, before timing; with 0 it has the
        // controller but no trigger.
        if (state.range(0)) animator.SetTrigger("Bouncing");
    }
    for (auto _ : state)
        world.Frames(1);
}
BENCHMARK(FrameWithAnimators)->ArgName("moving")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void StartTwoThousandTweens(benchmark::State& state) {
    TestWorld world;
    const Ref<SceneObject> object = SceneObject::Create("object");
    for (auto _ : state) {
        // At 60 frames a second, 0.01 seconds are over within one frame, so the two frames below
        // keep tweens from piling up from one iteration to the next.
        for (int i = 0; i < 2000; ++i)
            Tween::Scale(object, 1.1f, 0.01f);
        world.Frames(2);
    }
}
BENCHMARK(StartTwoThousandTweens)->Unit(benchmark::kMicrosecond);

}
