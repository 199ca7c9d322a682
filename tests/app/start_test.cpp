#include <gmock/gmock.h>

#include "engine/core/container.h"
#include "framework/loading_renderer_behaviour.h"
#include "framework/logger_service.h"
#include "framework/unsafe_context_container.h"
#include "framework/user_service.h"
#include "model/car.h"
#include "model/properties.h"
#include "platform/runtime_tools.h"
#include "support/picture.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Models;

namespace {

// The whole game, as a player starts it.
class Start : public testing::Test {
protected:
    std::optional<TestWorld> World;
    std::vector<std::string> Errors;

    void SetUp() override {
        World.emplace(TestWorldOptions{.HasPicture = true});
        World->Until(Scenes::LoadAsync("Root").Finished());
    }
    void TearDown() override {
        World.reset();
        Lumo::UnsafeContextContainer::Instance().Dispose();
    }
    template <class I>
    I& Get() {
        return Lumo::UnsafeContextContainer::Instance().Container().Get<I>();
    }
};

TEST_F(Start, GivesANewPlayerACarAndOpensAScene) {
    // What the race scene lacks so far ends in the hub.
    SetUnhandledHandler([this](const ErrorText& error, const std::string&) { Errors.push_back(error.Message); });
    World->RunUntil([] { return !FindByName("_parentLayout"); });
    EXPECT_NE(Scenes::Active()->Name(), "Root");
    EXPECT_EQ(Get<Lumo::IUserService>().Latest()->Properties<Properties>()->Cars.size(), 1u);
    EXPECT_TRUE(Platform::LogConsole::Find());  // the tools outlive the boot scene
    SavePicture(World->World(), "start");
}

}
