/*
 * Checks how behaviours receive their services and how the root starts the bootstrap services. A
 * test fills a container, creates a world and adds a behaviour to a scene object, which sets the
 * injection going. The start-up tests use small stations that write their progress into one shared
 * list, so its order shows what ran, what finished and what was never reached.
 */
#include <gmock/gmock.h>

#include "framework/component_root_behaviour.h"
#include "framework/framework_services.h"
#include "framework/inject_context_behaviour.h"
#include "support/test_context.h"
#include "support/test_world.h"

using namespace Engine;
using testing::ElementsAre;

namespace {

struct IHorn {
    virtual ~IHorn() = default;
    virtual std::string Sound() const = 0;
};
struct LoudHorn final : IHorn {
    std::string Sound() const override { return "honk"; }
};

// Uses the horn inside OnInjectComplete, so Heard is filled only if injection came first.
struct Driver : Lumo::InjectContextBehaviour {
    INJECT(IHorn, _horn);
    std::string Heard;
    void OnInjectComplete() override { Heard = _horn->Sound(); }
};

TEST(Injection, IsCompleteBeforeTheWorkBegins) {
    TestServices services;
    services.Container.Single<IHorn, LoudHorn>();
    TestWorld world;
    const Ref<SceneObject> car = SceneObject::Create("car");
    Driver& driver = car->Add<Driver>();
    // No frame has passed since Add: on an active object, injection and OnInjectComplete are both
    // done when Add returns.
    EXPECT_EQ(driver.Heard, "honk");
    EXPECT_EQ(&driver.Context().Logger(), &services.Logger);
    ASSERT_EQ(services.Logger.Lines.size(), 1u);
    EXPECT_THAT(services.Logger.Lines[0], testing::MatchesRegex("Verbose: \\[Inject\\]: Driver\\([0-9]+ms\\)"));

    // A screen may be drawn before it first becomes active.
    const Ref<SceneObject> sleeping = SceneObject::Create("sleeping");
    sleeping->SetActive(false);
    Driver& asleep = sleeping->Add<Driver>();
    EXPECT_EQ(&asleep.Context().Logger(), &services.Logger);
    // On an inactive object the services are already usable, but OnInjectComplete hasn't run, so
    // Heard is still empty.
    EXPECT_EQ(asleep._horn->Sound(), "honk");
    EXPECT_EQ(asleep.Heard, "");
}

TEST(Injection, AMissingServiceKeepsTheWorkFromBeginning) {
    TestServices services;
    TestWorld world;
    world.ExpectError("Nothing is registered for IHorn");
    const Ref<SceneObject> car = SceneObject::Create("car");
    // A missing service is logged and doesn't throw out of Add; OnInjectComplete is left out,
    // since it would use a horn that isn't there.
    EXPECT_EQ(car->Add<Driver>().Heard, "");
}

// --- the start-up's levels

std::vector<std::string> started;

// A service that enters its number when it starts and adds "+" when it ends. Level 13 makes it
// fail in between, which leaves the bare number.
template <int Number, int ItsLevel>
struct Station final : Lumo::IBootstrapService {
    bool IsInitialized = Number == 9;  // one is ready before its turn
    Task<> InitializeAsync() override {
        started.push_back(std::to_string(Number));
        // Gives up a frame in the middle, so that services started side by side would overlap. The
        // "+" goes to the last entry and would then land on the wrong number.
        co_await WaitFrame();
        if (ItsLevel == 13) throw IoException("The station is closed.");
        IsInitialized = true;
        started.back() += "+";
    }
    bool Initialized() const override { return IsInitialized; }
    int Level() const override { return ItsLevel; }
};
struct Root final : Lumo::ComponentRootBehaviour {
    void Initialize() override {}
};

TEST(Bootstrap, StartsOneServiceAfterTheOtherByLevel) {
    // The list is global and outlives a test, so each start-up test that reads it has to empty it
    // first.
    started.clear();
    TestServices services;
    services.Container
        .Collection<Lumo::IBootstrapService, Station<1, 1000>, Station<2, 0>, Station<3, -98>, Station<4, 1001>,
                    Station<5, 0>, Station<6, 101>, Station<7, -150>, Station<8, 100>, Station<9, 0>>();
    TestWorld world;
    const Ref<SceneObject> object = SceneObject::Create("root");
    world.Until(object->Add<Root>().BootstrapAsync());
    // By level: 7 at -150, 3 at -98, 2 and 5 at 0 in the order of registration, 8 at 100, 6 at
    // 101, 1 at 1000. Station 9 was ready already and is passed over; 4 at 1001 lies above the
    // last level started.
    EXPECT_THAT(started, ElementsAre("7+", "3+", "2+", "5+", "8+", "6+", "1+"));
}

TEST(Bootstrap, EndsWithTheFirstFailure) {
    started.clear();
    TestServices services;
    services.Container.Collection<Lumo::IBootstrapService, Station<1, 100>, Station<2, 13>, Station<3, 0>>();
    TestWorld world;
    const Ref<SceneObject> object = SceneObject::Create("root");
    EXPECT_THROW(world.Until(object->Add<Root>().BootstrapAsync()), IoException);
    // Station 3 finished at level 0 and 2 broke off at 13; station 1 at 100 was never started.
    EXPECT_THAT(started, ElementsAre("3+", "2"));
}

TEST(Bootstrap, ListsItsServices) {
    TestServices services;
    services.Container.Collection<Lumo::IBootstrapService, Station<1, 100>, Station<2, -5>>();
    TestWorld world;
    const Ref<SceneObject> object = SceneObject::Create("root");
    // Lists by rising level whatever the order of registration, and doesn't start the services.
    object->Add<Root>().InspectBootstrapLevels();
    EXPECT_THAT(services.Logger.Lines,
                ElementsAre("Info: [Bootstrap]: Inspect bootstrap services...",
                            testing::StartsWith("Info: [Bootstrap]: Level: -5 Service: Station"),
                            testing::StartsWith("Info: [Bootstrap]: Level: 100 Service: Station"),
                            "Info: [Bootstrap]: Inspect bootstrap services... Done."));
}

}
