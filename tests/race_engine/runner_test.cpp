#include <gmock/gmock.h>

#include "base/scene_loaders.h"
#include "engine/core/random.h"
#include "engine/input/input.h"
#include "engine/scene/access.h"
#include "framework/async_scenes_service.h"
#include "framework/loading_service.h"
#include "race_engine/runner/runner_collectables_pool.h"
#include "race_engine/runner/runner_scene_manager.h"
#include "support/picture.h"
#include "support/test_context.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tumble;

namespace {

struct NoStorage final : Tavren::Services::IBufferedStorageService {
    bool Persist() override { return true; }
    void Inflate() override {}
};

// The scene as it is, with another road for each seed.
class Runner : public testing::Test {
protected:
    TestServices Services;
    NoStorage Storage;
    std::optional<TestWorld> World;

    Runner() {
        Services.Container.Single<Lumo::IScenesService, Lumo::AsyncScenesService>();
        Services.Container.Collection<Lumo::ISceneLoader, Tavren::Services::RunnerLoader>();
        Services.Add<Tavren::Services::IBufferedStorageService>(Storage);
    }
    void TearDown() override { World.reset(); }

    void Open(int seed, bool hasPicture = false) {
        World.reset();
        World.emplace(TestWorldOptions{.HasPicture = hasPicture, .FrameSeconds = 0.02});
        Templates::Load("race/ObjectPools")->Copy();
        SharedRandom::Seed(seed);
        World->Until(Scenes::LoadAsync("Runner").Finished());
        Scenes::SetActive(Scenes::FindLast("Runner"));
        World->Seconds(1);
    }
    template <class T>
    T& The() {
        return *FindEverywhere<T>(true).at(0);
    }
    RunnerCarController& Car() { return The<RunnerCarController>(); }
    RunnerSpline& Road() { return The<RunnerSpline>(); }
    float Height() { return Car().Object().Position().Y - Road().GetSampleByPercent(Car().CarProgress).Position.Y; }
    static void Press(Key key) {
        Input::Feed(InputEvent::Press(key));
        Input::Feed(InputEvent::Release(key));
    }
    void Swipe(float way) {
        const Vector2 from{560.0f, 900.0f};
        Input::Feed(InputEvent::Down(from));
        World->Frames(1);
        Input::Feed(InputEvent::Move(from + Vector2{way, 0.0f}));
        World->Frames(1);
        Input::Feed(InputEvent::Up(from + Vector2{way, 0.0f}));
        World->Frames(1);
    }
    void SavePictureOf(const std::string& moment, int seed) {
        if (seed == 1) SavePicture(World->World(), "runner_" + moment);
    }
    // Drives towards the next gem, like somebody who wants them all.
    void Steer() {
        const SplineSample here = Road().GetSampleByPercent(Car().CarProgress);
        float nearest = 9.0f;
        int side = Car().Side();
        for (const Gem* gem : FindEverywhere<Gem>()) {
            const Vector3 place = gem->Object().Position();
            const float ahead = Dot(place - here.Position, here.Forward);
            if (ahead < 1.5f || ahead > nearest) continue;
            nearest = ahead;
            const SplineSample beside = Road().Spline().Evaluate(Road().Spline().Curve().Project(place));
            side = Dot(place - beside.Position, beside.Right()) > 0.0f ? 1 : -1;
        }
        if (side != Car().Side() && !Car().IsInAir()) Press(side > 0 ? Key::Right : Key::Left);
    }
};

TEST_F(Runner, IsPlayedToItsChest) {
    for (const int seed : {1, 2, 3}) {
        SCOPED_TRACE(seed);
        Open(seed, seed == 1);
        SavePictureOf("start", seed);
        Swipe(200.0f);
        const FinishChestBehaviour& chest = The<FinishChestBehaviour>();
        std::map<const Gem*, Vector3> places;
        int taken = 0, takenInAir = 0, passed = 0, jumps = 0;
        bool wasInAir = false;
        float widest = 0.0f, highest = 0.0f, lowest = 0.0f;
        World->RunUntil(
            [&] {
                Steer();
                widest = std::max(widest, std::fabs(Car().SideDrag()));
                highest = std::max(highest, Height());
                lowest = std::min(lowest, Height());
                if (!std::exchange(wasInAir, Car().IsInAir()) && wasInAir) ++jumps;
                for (const Gem* gem : FindEverywhere<Gem>(true)) {
                    const Vector3 place = gem->Object().Position();
                    const auto known = places.find(gem);
                    if (known != places.end() && (!gem->Object().IsActive() || Distance(known->second, place) > 0.1f)) {
                        const bool isTaken = Distance(known->second, Car().Object().Position()) < 2.0f;
                        isTaken ? ++taken : ++passed;
                        if (isTaken && Car().IsInAir()) ++takenInAir;
                        places.erase(known);
                    }
                    if (gem->Object().IsActive()) places[gem] = place;
                }
                return !chest.Gems().empty();
            },
            90.0);
        // The way there is strewn with them, up to the top of each arc.
        EXPECT_GT(taken, passed);
        EXPECT_GT(takenInAir, 10);
        EXPECT_LE(jumps, int(FindEverywhere<Trampoline>().size()));  // hills throw nobody up
        EXPECT_GT(highest, 0.6f);
        EXPECT_LT(highest, 1.2f);
        EXPECT_GT(lowest, -0.1f);
        EXPECT_LE(widest, 1.2f);
        World->Seconds(0.4);
        SavePictureOf("chest", seed);
        // Nobody drives any more.
        const float end = Car().CarProgress;
        Swipe(-200.0f);
        World->Seconds(2);
        EXPECT_EQ(Car().CarProgress, end);
    }
}

TEST_F(Runner, ChangesLanesAsThePlayerSwipes) {
    Open(5);
    Swipe(30.0f);
    World->Seconds(0.5);
    EXPECT_TRUE(Car().IsCalm());  // too short
    Swipe(-200.0f);               // the first one lets it go, to the right lane whichever way
    EXPECT_EQ(Car().Side(), 1);
    World->RunUntil([this] { return Car().IsCalm(); }, 4.0);
    const float lane = Car().SideDrag();
    EXPECT_GT(lane, 0.3f);
    Swipe(200.0f);
    EXPECT_TRUE(Car().IsCalm());  // it is there already
    Swipe(-200.0f);
    World->RunUntil([this] { return Car().IsCalm(); }, 4.0);
    EXPECT_FLOAT_EQ(Car().SideDrag(), -lane);

    // Two quick ones are wild, but never leave the road, and it is calm in the end.
    float widest = 0.0f;
    for (int gap = 2; gap < 50; gap += 6) {
        Press(Key::Right);
        World->Frames(gap);
        Press(Key::Left);
        World->Frames(1);
        World->RunUntil(
            [&] {
                widest = std::max(widest, std::fabs(Car().SideDrag()));
                return Car().IsCalm();
            },
            4.0);
        EXPECT_FLOAT_EQ(std::fabs(Car().SideDrag()), lane) << gap;
    }
    EXPECT_GT(widest, lane * 1.5f);
    EXPECT_LE(widest, 1.2f);
}

TEST_F(Runner, LeavesNothingBehindWhenItBeginsAnew) {
    Open(7);
    int kept = 0;
    for (int i = 0; i < 10; ++i) {
        Press(Key::Right);
        World->Seconds(2.0 + i % 3);
        World->Until(The<RunnerSceneManager>().RestartScene());
        World->Seconds(1.5);
        EXPECT_EQ(FindEverywhere<RunnerCarController>(true).size(), 1u);
        EXPECT_EQ(Time::Scale(), 1.0f);
        // What was taken waits for the next time, so that the number of gems settles.
        const int now = MemoryAccess::Count() - int(FindEverywhere<Gem>(true).size()) -
                        int(FindEverywhere<Trampoline>(true).size());
        if (i > 0) EXPECT_EQ(now, kept) << i;
        kept = now;
    }
}

TEST_F(Runner, RefusesWhatWouldNeverEnd) {
    Open(1);
    RunnerSceneManager& run = The<RunnerSceneManager>();
    const auto set = [](Behaviour& behaviour, const char* value, const char* text) {
        static_cast<ValueFieldBase*>(behaviour.Fields().Find(value))->Parse(text);
    };
    // With fewer than three roadsides there is no other one than its neighbours.
    std::size_t count = FindEverywhere<Prop>().size();
    for (const char* blocks : {"runner/props/Farm", "runner/props/Farm runner/props/Grove"}) {
        set(The<PropsByType>(), "Blocks", blocks);
        set(run.RoadPropsGenerator(), "_interBlocksOffsets", "9");
        run.RoadPropsGenerator().GenerateRoad(run);
        EXPECT_EQ(FindEverywhere<Prop>().size(), count += 18);
    }
    // Gems that stand in one place would never come to the end of the road.
    for (const char* gap : {"_interCoinsOffset", "_lineChangeOffset"}) {
        set(run.RunnerCoinsGenerator(), gap, "0");
        EXPECT_THROW(run.RunnerCoinsGenerator().CreateCoins(run).Result(), ArgumentOutOfRangeException);
        set(run.RunnerCoinsGenerator(), gap, "1");
    }
}

}
