#include <gmock/gmock.h>

#include "engine/core/error.h"
#include "screens/garage/mechanic_view_behaviour.h"
#include "support/test_context.h"
#include "support/test_world.h"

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

TEST(Mechanic, WorksNowAndThen) {
    TestServices services;
    TestWorld world;
    const Ref<MechanicViewBehaviour> mechanic = Copy<MechanicViewBehaviour>(Templates::Load("characters/Mechanic"));
    const Animator& figure = *mechanic->Object().Find<Animator>();
    for (int round = 0; round < 2; ++round) {
        world.Seconds(10.0);
        EXPECT_THAT(figure.State(), testing::AnyOf("Idle", "UseHeadphones"));
        world.Seconds(10.0);
        EXPECT_THAT(figure.State(), testing::AnyOf("Work1", "UseHammer", "UseWeld"));
        world.Seconds(10.0);
    }
}

}
}
