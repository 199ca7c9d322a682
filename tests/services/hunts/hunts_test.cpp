/*
 * Plays hunts for keys and for idols through IHuntService in a RobotWorld and checks what they
 * leave in the player. HuntParams makes the parameters, and Hunt sets up a world over them and
 * fetches the service from it. The tests start a step, complete it or open its boxes, and then
 * read the HuntIndex from the player, so they see what was saved. Async calls run to their end in
 * World.Wait, and World.Pass lets a step of 3600 seconds expire.
 */
#include <gmock/gmock.h>

#include "engine/core/json.h"
#include "model/hunt.h"
#include "robot_player/robot_world.h"
#include "services/hunts/hunt_service.h"
#include "support/test_params.h"

using namespace Tavren::Models;
using Tavren::Robot::RobotWorld;
using Tavren::Services::IHuntService;
using testing::SizeIs;

namespace {

Shared<ParamsWrapper> HuntParams(HuntType type) {
    HuntSettings settings = Engine::FromJson<HuntSettings>(R"({"KeysTargetCount": 3, "EventDuration": 3600,
        "OpenBoxKeysAmount": 2, "IdolsStepValues": "Hill:3:5, Snow:4:4"})");
    settings.Type = type;
    HuntsWrapper hunts = Engine::FromJson<HuntsWrapper>(R"({"values": [
        {"id": "a", "type": "base"}, {"id": "b", "type": "base"}, {"id": "c", "type": "base"},
        {"id": "d", "type": "base"}, {"id": "e", "type": "base"}, {"id": "idol", "type": "idol"},
        {"id": "special", "type": "special"}]})");
    hunts.Settings = Share(settings);
    BoxesWrapper boxes;
    // Each hunt value gets a box of the same id, so "idol" and "special" name both a value and its
    // box. All of them hold exactly 10 soft, which lets BoxesCostKeys expect soft + 10 whichever
    // box was drawn.
    for (const Shared<HuntValues>& value : hunts.Values)
        boxes.Boxes.push_back(Box::Create(value->Id, BoxType::Hunt, 0, "soft:10:10", ""));
    return ParamsWrapper::Builder(TestParams()).Hunts(Share(hunts)).Boxes(Share(boxes)).Build();
}

struct Hunt {
    explicit Hunt(HuntType type) : World(HuntParams(type)) {}
    // Asks for the player again on each call. An index kept from before a call, like first in the
    // test below, still shows the old sockets.
    Shared<HuntIndex> Index() { return World.Player()->HuntIndex; }

    RobotWorld World;
    // Fetched from World while Hunt is being constructed, so World has to stay declared above it.
    IHuntService& Service = World.Get<IHuntService>();
};

TEST(Hunts, AStepIsLaidOutOnceAndAnewWhenItsTimeIsOver) {
    Hunt hunt(HuntType::Keys);
    hunt.World.Wait(hunt.Service.StartKeysAsync());
    const Shared<HuntIndex> first = hunt.Index();
    EXPECT_THAT(first->Sockets, SizeIs(3));
    EXPECT_EQ(first->SpecialBoxKey, "special");
    hunt.World.Wait(hunt.Service.StartKeysAsync());
    EXPECT_EQ(hunt.Index()->Sockets, first->Sockets);
    EXPECT_NEAR(hunt.World.Wait(hunt.Service.TimeLeftAsync()).TotalSeconds(), 3600, 1);

    // Two hours are more than the 3600 seconds of the step: the time left is zero and not
    // negative, and the next start lays out other sockets.
    hunt.World.Pass(Engine::Duration::FromHours(2));
    EXPECT_EQ(hunt.World.Wait(hunt.Service.TimeLeftAsync()), Engine::Duration());
    hunt.World.Wait(hunt.Service.StartKeysAsync());
    EXPECT_NE(hunt.Index()->Sockets, first->Sockets);
}

TEST(Hunts, BoxesCostKeys) {
    Hunt hunt(HuntType::Keys);
    hunt.World.Wait(hunt.Service.StartKeysAsync());
    const std::string box = hunt.Index()->Sockets[1]->Id;
    EXPECT_TRUE(hunt.World.Wait(hunt.Service.HasEnoughAsync()));
    hunt.World.Wait(hunt.Service.OpenBoxAsync(box, {}));
    EXPECT_EQ(hunt.World.Player()->Collectables.Safe(CollectableType::Keys), 0);
    EXPECT_THAT(hunt.Index()->OpenedBoxKeys, testing::ElementsAre(box));
    EXPECT_FALSE(hunt.World.Wait(hunt.Service.HasEnoughAsync()));

    // What is in it comes once.
    const int soft = hunt.World.Player()->Collectables.Safe(CollectableType::Soft);
    // The second round passes the same box again and must add nothing, or the sum would be soft +
    // 20.
    for (int i = 0; i < 2; ++i)
        hunt.World.Wait(hunt.Service.PayAsync(box, hunt.Index()->Sockets[1]->Result));
    EXPECT_EQ(hunt.World.Player()->Collectables.Safe(CollectableType::Soft), soft + 10);
}

TEST(Hunts, KeysAreWonWithOneStep) {
    Hunt keys(HuntType::Keys);
    keys.World.Wait(keys.Service.StartKeysAsync());
    keys.World.Wait(keys.Service.CompleteAsync());
    EXPECT_FALSE(keys.Index()->Completed);
    keys.World.Wait(keys.Service.StepCompleteAsync());
    keys.World.Wait(keys.Service.CompleteAsync());
    EXPECT_TRUE(keys.Index()->Completed);
    // A won hunt waits for its special box.
    keys.World.Wait(keys.Service.StartKeysAsync());
    EXPECT_TRUE(keys.Index()->Completed);
    // Reset twice, as the special box must be owed once and not once for each reset.
    for (int i = 0; i < 2; ++i)
        keys.World.Wait(keys.Service.ResetAsync());
    ASSERT_THAT(keys.World.Player()->OwedBoxes, SizeIs(1));
    EXPECT_EQ(keys.World.Player()->OwedBoxes[0]->Id, "special");
}

TEST(Hunts, IdolsAreWonWithAllSteps) {
    Hunt idols(HuntType::Idols);
    for (int step = 0; step < 2; ++step) {
        idols.World.Wait(idols.Service.StartIdolsAsync());
        const Shared<HuntIndex> index = idols.Index();
        EXPECT_EQ(index->Type, step == 0 ? HuntStepType::Hill : HuntStepType::Snow);
        // "Hill:3:5" gives 3 or 4 sockets, its upper bound being left out, while "Snow:4:4" gives
        // exactly 4.
        EXPECT_THAT(index->Sockets, SizeIs(step == 0 ? testing::AllOf(testing::Ge(3u), testing::Le(4u))
                                                     : testing::Matcher<std::size_t>(4u)));
        EXPECT_EQ(std::ranges::count_if(index->Sockets, [](const auto& one) { return one->Result->Box->Id == "idol"; }),
                  1);
        idols.World.Wait(idols.Service.StepCompleteAsync());
        idols.World.Wait(idols.Service.CompleteAsync());
        EXPECT_EQ(idols.Index()->Completed, step == 1) << step;
    }
    // The next hunt begins anew, and an expired step keeps its place in it.
    idols.World.Wait(idols.Service.ResetAsync());
    // The first round sees the hunt after the reset, the second one the step laid out after two
    // hours without a win: still Hill, and still no idol counted.
    for (int i = 0; i < 2; ++i) {
        idols.World.Wait(idols.Service.StartIdolsAsync());
        EXPECT_EQ(idols.Index()->IdolsCount, 0);
        EXPECT_EQ(idols.Index()->Type, HuntStepType::Hill);
        idols.World.Pass(Engine::Duration::FromHours(2));
    }
}

}
