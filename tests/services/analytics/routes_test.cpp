#include <gmock/gmock.h>

#include "engine/core/text.h"
#include "model/ads.h"
#include "model/analytics_events.h"
#include "model/box_result.h"
#include "model/dice.h"
#include "model/progress.h"
#include "model/race.h"
#include "model/store.h"
#include "model/track.h"
#include "platform/purchases.h"
#include "services/analytics/default_harbor_service.h"
#include "services/analytics/harbor_routes.h"
#include "services/analytics/test_sdk.h"
#include "support/test_services.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tavren::Services;

namespace {

const char* const player =
    R"({"raceIndex":12,"league":"Silver","cups":340,"track":"","metaScore":21,"plain":1.5,"offroad":2.0,"ice":0.0,"rain":0.0,)"
    R"("boxes":1,"currencies":{"soft":20,"hard":70,"cups":340,"nitro":0,"tickets":3,"dumbbells":0,)"
    R"("goldenDumbbells":0,"flags":0,"dice":0,"magicDice":0,"keys":0}})";

struct RoutesTest : testing::Test {
    TestSdk Sdk;
    TestLogger Logger;
    NoLoading Loading;
    DefaultHarborService Harbor{Sdk, Logger, Loading, nullptr};
    HarborAnalyticsContext Context{
        .Properties = Properties::Builder()
                          .RaceIndex(Share(RaceIndex{.Base = 12, .Events = 5}))
                          .Collectables({{CollectableType::Soft, 20},
                                         {CollectableType::Hard, 70},
                                         {CollectableType::Cups, 340},
                                         {CollectableType::Tickets, 3}})
                          .Pilot(Pilot::Builder().Plain(1.5f).OffRoad(2.0f).Build())
                          .Cars({Car::Builder().Id("fox").Level(4).Build(), Car::Builder().Id("lynx").Level(6).Build()})
                          .BoxSockets({BoxSocket::Builder().Box(Share(Box{})).Build(), BoxSocket::Builder().Build()})
                          .BoxSerialNumber(33)
                          .PilotUpgradeCount(9)
                          .Build(),
        .BaseMetaScore = 21,
        .LeagueType = LeagueType::Silver};

    // Everything that the SDK is told, with a word for the snapshot of the player.
    std::string Told(const Lumo::IAnalyticsEvent& event) {
        Sdk.Tracked.clear();
        if (HarborRoutes::Match(event)) HarborRoutes::Route(event, Context, Harbor);
        std::string told;
        for (const std::string& call : Sdk.Tracked)
            told += Replace(Replace(call, ToJson(std::string(player)), "PLAYER"), "\\\"", "'");
        return told;
    }
};

TEST_F(RoutesTest, TellEachEventInItsOwnForm) {
    TrackPool pool;
    pool.Id = "valley";
    pool.CupsFactor = 1.25f;
    TrackPool rich = pool;
    rich.CupsFactor = 1234.5f;
    const auto pack = Share(Product{.ProductId = "io.dunmere.tavren.soft_pack"});
    const Collectable tickets{CollectableType::Tickets, 2};

    const std::pair<std::string, std::string> cases[] = {
        {Told(BaseAppLoaded()), "TrackApplicationLoaded[]"},
        {Told(BaseTutorialStepComplete(1000)), R"(TrackTutorialStep["fpp","1000_Complete"])"},
        {Told(BaseTutorialComplete()), "TrackTutorialCompleted[]"},
        {Told(CoreRaceLevelStart(2, 7, "lake:day", pool, "fox", true)),
         R"(TrackLevelStarted["lake_day",2,0,"{'placeIndex':0,'placeDeviation':0,'trackPoolId':'valley_125',)"
         R"('carBaseId':'fox','nitroUseSeconds':'','recommendedCar':'Yes'}",0,PLAYER])"},
        {Told(CoreRaceLevelFinish(2, 7, "lake:day:7", rich, 30, "fox", 3, 12.5f, -1, false)),
         R"(TrackLevelCompleted["lake_day_7",2,30,"{'placeIndex':3,'placeDeviation':-1,'trackPoolId':'valley_1,23450',)"
         R"('carBaseId':'fox','nitroUseSeconds':'12.50','recommendedCar':'No'}",0,PLAYER])"},
        {Told(CoreRaceEventStart("lake:day", 0, "rally", "fox", pool)),
         R"(TrackLevelExtraStarted["lake_day",1,"{'placeIndex':0,'placeDeviation':0,'trackPoolId':'valley_125',)"
         R"('carBaseId':'fox','nitroUseSeconds':'','templateId':'rally','eventNumber':0,'winStatus':'undefined'}",PLAYER])"},
        {Told(CoreRaceEventFinish(7, 1, 2, "rally", "fox", "lake:day:7", pool, 0.0f, true, 3)),
         R"(TrackLevelExtraCompleted["lake_day_7",2,2,"{'placeIndex':2,'placeDeviation':0,'trackPoolId':'valley_125',)"
         R"('carBaseId':'fox','nitroUseSeconds':'0.00','templateId':'rally','eventNumber':3,'winStatus':'win'}",PLAYER])"},
        {Told(PurchaseComplete(
             "gems", Share(Platform::PlatformProduct{
                         .Id = "gems", .Price = 4.99, .Currency = "USD", .TransactionId = "t1", .Receipt = "secret"}))),
         R"(TrackPurchase["gems",4.99,"USD","t1"])"},
        {Told(PurchaseComplete("gems", nullptr)), ""},
        {Told(ResourceReceived({CollectableType::Soft, 30}, ResourceSourceType::Store, pack)),
         R"(TrackSoftIncome[30,0,"StoreSoft_pack",""])"},
        {Told(ResourceSpent({CollectableType::Hard, 30}, ResourceSinkType::CarLevelUp)),
         R"(TrackHardOutcome[30,100,"CarLevelUp",""])"},
        {Told(ResourceSpent(tickets, ResourceSinkType::RaceStart)),
         R"(TrackEvent["tickets_outcome",2,5,"RaceStart",PLAYER])"},
        {Told(ResourceReceived({CollectableType::SimpleDumbbell, 4}, ResourceSourceType::Box)),
         R"(TrackEvent["simpledumbbell_income",4,0,"Box",PLAYER])"},
        {Told(MetaBoxStartOpen("silver", std::nullopt)), R"(TrackEvent["box_start_open",33,"silver",PLAYER])"},
        {Told(MetaBoxCompleteOpen("silver", BoxOpenType::AdsSpeedUp, BoxSourceType::Socket, 5, 2, 10)),
         R"(TrackEvent["box_complete_open",5,"{'openType':'AdsSpeedUp','sourceType':'Socket','boxId':'silver',)"
         R"('adsCount':2,'hardCount':10}",PLAYER])"},
        {Told(MetaBoxSocketReceived("silver", 6)), R"(TrackEvent["box_socket_get",6,"silver",PLAYER])"},
        {Told(MetaBoxAllSlotsFull()), R"(TrackEvent["all_slots_full"])"},
        {Told(MetaEventsUnlocked()), R"(TrackEvent["events_unlocked"])"},
        {Told(MetaEventStarted("rally", 4, 3)),
         R"(TrackTagEvent["event_started","rally",3,0,"{'chainLength':4}",PLAYER])"},
        {Told(MetaEventCompleted("rally", 4, 2, 3, MetaEventCompleteType::Expired)),
         R"(TrackTagEvent["event_completed","rally",3,2,"{'chainLength':4,'completedCount':2,'completeType':'Expired'}",PLAYER])"},
        {Told(InterstitialOffer(AfterRaceInterstitial())),
         R"(TrackInterstitialOffer["ad_interstitial_after_race",""])"},
        {Told(RewardedOffer(Tavren::Services::DiceReward())), R"(TrackRewardedOffer["ad_rewarded_dice",""])"},
        {Told(MetaCarLevelUp("fox", 3, {CollectableType::Soft, 100})),
         R"(TrackTagEvent["car_levelup","fox",4,100,"{'carsCount':2,'maxLevel':6}",PLAYER])"},
        {Told(MetaNewCarReceived("bear")),
         R"(TrackTagEvent["new_car","bear",0,0,"{'carsCount':2,'maxLevel':6}",PLAYER])"},
        {Told(MetaRouletteAvailable(3, 40)), R"(TrackEvent["roulette_available",3,40,PLAYER])"},
        {Told(MetaRouletteSpinning(3, 40)), R"(TrackEvent["roulette_spinned",3,40,PLAYER])"},
        {Told(MetaPilotUpgrade(ResourceSourceType::Roulette, {.Plain = 1.0f, .Icy = 0.5f})),
         R"(TrackEvent["pilot_upgrade",9,"{'source':'Roulette','type':{'plain':1.0,'offroad':0.0,'ice':0.5,'rain':0.0}}",PLAYER])"},
        {Told(MetaDiceScreenOpen(DiceOpenSourceType::Hunt)),
         R"(TrackEvent["dice_screen_open","{'sourceType':'Hunt'}",PLAYER])"},
        {Told(MetaDiceRollResult(8, DiceType::Magic, 5, 1, 4, {{CollectableType::Keys, 2}}, 3)),
         R"(TrackEvent["dice_roll_result",8,"{'diceType':'Magic','simpleDiceCount':5,'magicDiceCount':1,'number':4,)"
         R"('rewards':[{'type':'keys','amount':2}],'flagsProgress':3}",PLAYER])"},
        // The SDK has no words for these.
        {Told(BaseFirstLaunch()), ""},
        {Told(BaseTutorialStepTap(5)), ""},
        {Told(PurchaseFailed("gems", "no")), ""},
        {Told(PlacementStart(Tavren::Services::DiceReward())), ""},
        {Told(PlacementEnd(Tavren::Services::DiceReward())), ""},
    };
    for (const auto& [told, expected] : cases)
        EXPECT_EQ(told, expected);
}

}
