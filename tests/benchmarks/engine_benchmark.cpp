/*
 * Times the engine's tasks, physics, drawing and screen building, each on a small world of its
 * own. Scenes and templates are prepared before the timed loop, and an iteration then runs one
 * frame or one operation. The drawing benchmarks set a current output that is shared by the whole
 * process, so each must clear it again at its end.
 */
#include <benchmark/benchmark.h>

#include "engine/core/task.h"
#include "engine/draw/frame_output.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"
#include "engine/scene/template.h"
#include "engine/stage/camera.h"
#include "engine/stage/mesh_renderer.h"
#include "support/test_world.h"

using namespace Engine;

namespace {

// Has its result without waiting for anything, so awaiting it costs only the coroutine machinery.
Task<int> Finished(int value) {
    co_return value;
}

// Adds up 0 and 1 in turn, which gives 50,000 for a count of 100,000. Using each result keeps the
// awaited calls from being idle work.
Task<int> AwaitMany(int count) {
    int sum = 0;
    for (int i = 0; i < count; ++i)
        sum += co_await Finished(i & 1);
    co_return sum;
}

void Await100000FinishedTasks(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(AwaitMany(100'000).Result());
}
BENCHMARK(Await100000FinishedTasks)->Unit(benchmark::kMillisecond);

// Boxes that have fallen into a heap and are kept awake by pushes.
void PhysicsStepOf200Bodies(benchmark::State& state) {
    TestWorld world;
    SceneObject& ground = *SceneObject::Create("ground");
    // Centred half a unit below zero and one unit high, the ground has its upper side at height 0.
    ground.SetLocalPosition({0, -0.5f, 0});
    ground.SetLocalScale({60, 1, 60});
    ground.Add<BoxCollider>();
    std::vector<Rigidbody*> bodies;
    for (int i = 0; i < 200; ++i) {
        SceneObject& box = *SceneObject::Create("box");
        // Six by six boxes to a layer: number 100 is in column 4, row 4 of layer 2, at (4.2, 2.8,
        // 4.2). The 200 boxes fill five layers and put 20 into a sixth.
        box.SetLocalPosition({float(i % 6) * 1.05f, 0.6f + float(i / 36) * 1.1f, float(i / 6 % 6) * 1.05f});
        box.Add<BoxCollider>();
        bodies.push_back(&box.Add<Rigidbody>());
    }
    // Lets the boxes fall and settle before anything is timed.
    world.Seconds(2);
    // One frame is one step.
    const double step = double(Time::PhysicsStep());
    // Runs on across iterations, so the pushes go round the heap: with ten per frame, each box
    // gets one every 20 frames.
    std::size_t next = 0;
    for (auto _ : state) {
        for (int i = 0; i < 10; ++i)
            bodies[next++ % bodies.size()]->AddImpulse({0.0f, 2.0f, 0.5f});
        world.World().Frame(step);
    }
}
BENCHMARK(PhysicsStepOf200Bodies)->Unit(benchmark::kMicrosecond);

// Six cars on a road through a wood: in a picture so small that little is left of the card's share, and in a window.
void FrameOfARaceTrack(benchmark::State& state) {
    TestWorld world({.HasPicture = true});
    const auto place = [](const char* model, Vector3 position) {
        SceneObject& object = *SceneObject::Create(model);
        object.Add<MeshRenderer>().SetMesh(model);
        object.SetLocalPosition(position);
        return &object;
    };
    std::vector<Ref<SceneObject>> cars;
    for (int i = 0; i < 6; ++i) {
        cars.push_back(Copy(Templates::Load("models/cars/roadster")));
        cars.back()->SetLocalPosition({float(i % 2) * 2.0f, 0.0f, float(i) * 4.0f});
    }
    // A grid of 30 by 20 places, with a boulder at every third and pines at the others: 200
    // boulders and 400 pines.
    for (int i = 0; i < 600; ++i)
        place(i % 3 ? "trees/pine" : "rocks/boulder", {float(i % 30) * 6.0f - 90.0f, 0.0f, float(i / 30) * 9.0f});
    SceneObject& eye = *SceneObject::Create("eye");
    eye.SetLocalPosition({0, 5, -8});
    eye.SetLocalAngles({16, 0, 0});
    eye.Add<Camera>();
    const int width = int(state.range(0));
    // Integer division rounds down: a width of 30 gives a height of 65, and 646 gives 1399.
    const int height = width * 13 / 6;
    auto output = std::make_shared<FrameOutput>(FrameOutput::Fit(width, height, world.World().Settings().Screen));
    output->Target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = width, .Height = height});
    output->IsQuick = Device::IsSoftware();
    FrameOutput::SetCurrent(output);
    for (auto _ : state) {
        // Moves the cars a little in each frame, so their positions can't be reused from the frame
        // before.
        for (const Ref<SceneObject>& car : cars)
            car->SetLocalPosition(car->LocalPosition() + Vector3{0.0f, 0.0f, 0.01f});
        world.Frames();
    }
    // The output would otherwise stay current for the benchmarks that run after this one.
    FrameOutput::SetCurrent(nullptr);
}
BENCHMARK(FrameOfARaceTrack)->Arg(30)->Arg(646)->Unit(benchmark::kMicrosecond);

// A list of cars as models, as on the cards of a garage.
void FrameOfEightModelsInAScreen(benchmark::State& state) {
    TestWorld world({.HasPicture = true});
    std::string text = R"(<Canvas anchors="stretch"><GridLayout anchors="stretch" cell="500 500" columns="2">)";
    for (int i = 0; i < 8; ++i)
        text += R"(<Element><ModelView size="10 10"><Object template="models/cars/roadster" angles="0 150 0"/>)"
                R"(</ModelView></Element>)";
    // Parsed and copied once; the loop times only the frames of the finished screen.
    const std::unique_ptr<Template> screen = Templates::Parse(text + "</GridLayout></Canvas>");
    const Ref<SceneObject> copy = screen->Copy();
    const auto output = std::make_shared<FrameOutput>(FrameOutput::Fit(646, 1400, world.World().Settings().Screen));
    output->Target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = 646, .Height = 1400});
    output->IsQuick = Device::IsSoftware();
    FrameOutput::SetCurrent(output);
    for (auto _ : state)
        world.Frames();
    FrameOutput::SetCurrent(nullptr);
}
BENCHMARK(FrameOfEightModelsInAScreen)->Unit(benchmark::kMicrosecond);

void OpenAScreenOf300Widgets(benchmark::State& state) {
    TestWorld world;
    std::string text = R"(<Canvas anchors="stretch"><Element name="list" anchors="stretch">)";
    for (int i = 0; i < 100; ++i)
        text += R"(<Button template="widgets/TextButton" offset="0 )" + std::to_string(i * 20) + R"("/>)";
    const std::unique_ptr<Template> screen = Templates::Parse(text + "</Element></Canvas>");
    const Ref<SceneObject> first = screen->Copy();
    // Reports how many behaviours one copy holds, so that the time can be judged against the size
    // of the screen.
    state.counters["objects"] = double(first->FindAll<Behaviour>(true).size());
    // The counted copy goes before the loop, so that each timed copy is made without another
    // screen in the world.
    first->DestroyNow();
    for (auto _ : state) {
        const Ref<SceneObject> copy = screen->Copy();
        // Only making the copy is timed. Destroying it and the frame that follows are left out,
        // and they keep copies from piling up over the iterations.
        state.PauseTiming();
        copy->DestroyNow();
        world.Frames(1);
        state.ResumeTiming();
    }
}
BENCHMARK(OpenAScreenOf300Widgets)->Unit(benchmark::kMicrosecond);

}
