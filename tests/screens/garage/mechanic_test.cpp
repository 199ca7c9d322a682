#include <gmock/gmock.h>

#include "engine/core/error.h"
#include "engine/stage/mesh_renderer.h"
#include "screens/garage/mechanic_view_behaviour.h"
#include "screens/parts/pilot_view_behaviour.h"
#include "support/garage_world.h"

namespace Tavren::Ui {
namespace {

using namespace Engine;

TEST(Mechanic, HoldsOnlyTheToolOfTheMoment) {
    TestServices services;
    TestWorld world;
    const Ref<MechanicViewBehaviour> mechanic = Copy<MechanicViewBehaviour>(Templates::Load("characters/Mechanic"));
    const auto toolsAt = [&](CharacterState state) {
        mechanic->Play(state);
        world.Seconds(0.5);
        std::string tools;
        for (const char* tool : {"book", "formulas", "headphones", "wrench", "hammer", "welding"})
            if (FindByName("_" + std::string(tool) + "Object")) tools += tool;
        EXPECT_EQ(mechanic->Object().Find<Animator>()->State(), CharacterStateExtensions::AsId(state));
        return tools;
    };
    EXPECT_EQ(toolsAt(CharacterState::UseWeld), "welding");
    EXPECT_EQ(toolsAt(CharacterState::UseHammer), "hammer");
    EXPECT_EQ(toolsAt(CharacterState::UseHeadphones), "headphones");
    EXPECT_EQ(toolsAt(CharacterState::Work1), "");
    EXPECT_EQ(CharacterStateExtensions::AsId(CharacterState::None), "Idle");
    EXPECT_THROW(CharacterStateExtensions::AsId(CharacterState(17)), ArgumentOutOfRangeException);
}

TEST(Yard, TheMechanicWorksAndRestsByTurnsWhileThePilotReads) {
    Services::GarageWorld garage;
    garage.Become("new");
    const Ref<SceneObject> yard = Templates::Load("hub/Place")->Copy();
    const Animator& mechanic = *yard->Find<MechanicViewBehaviour>()->Object().Find<Animator>();
    const Animator& pilot = *yard->Find<PilotViewBehaviour>()->Object().Find<Animator>();
    std::vector<int> turns{0};  // seconds of each rest and each while at work
    bool wasResting = true;
    for (int second = 0; second < 60; ++second) {
        garage.World.Seconds(1.0);
        const bool isResting = mechanic.State() == "Idle" || mechanic.State() == "UseHeadphones";
        if (std::exchange(wasResting, isResting) != isResting) turns.push_back(0);
        ++turns.back();
        EXPECT_EQ(pilot.State(), "Read");
        EXPECT_TRUE(FindByName("_book"));
    }
    EXPECT_GE(turns.size(), 4u);
    EXPECT_THAT(turns, testing::Each(testing::Lt(20)));
}

// They slide in from the right and out again.
TEST(Yard, NothingStandsInTheWayOfTheCars) {
    Services::GarageWorld garage;
    garage.Become("all");
    const Ref<SceneObject> place = Templates::Load("hub/Place")->Copy();
    for (const char* car : {"tank", "tractor", "revenant"}) {
        garage.Get<Services::ICarService>().SelectAsync(car).Result();
        garage.World.Seconds(1.5);
        float reach = 0.0f;
        for (MeshRenderer* part : FindByName("_carRoot")->FindAll<MeshRenderer>())
            for (const Vertex& corner : part->Mesh()->Data().Vertices)
                reach = std::max(reach, part->Object().PointToWorld(corner.Position).Z);
        EXPECT_GT(reach, 1.5f) << car;
        for (const char* things : {"yard", "sides"})
            for (MeshRenderer* thing : FindByName(things)->FindAll<MeshRenderer>()) {
                const Bounds box = thing->WorldBox();
                const float x = box.Center().X;
                if (x > 0.5f && x < 15.0f && box.Max.Y > 0.0f) EXPECT_GT(box.Min.Z, reach) << car << " at " << x;
            }
    }
}

}
}
