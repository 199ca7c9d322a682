/*
 * Turns analytics events into text, the name followed by the arguments as JSON, and compares that
 * with the expected text. As whole texts are compared, the order and spelling of the arguments
 * count as much as their values, and so does a null that is written out.
 */
#include "model/analytics_events.h"

#include <gtest/gtest.h>

#include "engine/core/json.h"
#include "model/ads.h"
#include "model/store.h"
#include "model/track.h"

namespace Tavren::Services {
namespace {

std::string Written(const Lumo::IAnalyticsEvent& event) {
    // An event without arguments gives its bare name, with no blank behind it, as BaseAppLoaded
    // does.
    return event.Name() + (event.Args() ? " " + Engine::ToJson(Engine::Any(*event.Args())) : "");
}

TEST(AnalyticsEvents, NameAndArgumentsInTheirOrder) {
    Models::TrackPool pool;
    pool.Id = "valley";
    pool.CupsFactor = 1.25f;
    const auto product = std::make_shared<const Models::Product>(Models::Product{.ProductId = "gems"});
    const Models::Collectable soft{Models::CollectableType::Soft, 30};
    // Not each value passed in is written: the race start leaves out its last flag, and the race
    // finish its 7, 1.5 and 3. Step 5 is padded to 0005_5, a missing product is written as null,
    // and an empty failure reason becomes unknown.
    const std::pair<std::string, std::string> cases[] = {
        {Written(BaseAppLoaded()), "dm_Base_appLoaded"},
        {Written(BaseTutorialStepTap(5)), R"(dm_Base_tutorialStepTap5 {"stepType":"0005_5"})"},
        {Written(BaseTutorialStepComplete(1000)), R"(dm_Base_tutorialStepComplete1000 {"stepType":"1000_Complete"})"},
        {Written(CoreRaceLevelStart(2, 7, "lakeDay", pool, "fox", true)),
         R"(dm_Core_raceLevelStarted {"rankNumber":2,"raceIndex":7,"indexedTrackId":"lakeDay","trackPoolId":"valley",)"
         R"("cupsFactor":1.25,"carBaseId":"fox"})"},
        {Written(CoreRaceEventFinish(7, 0, 2, "rally", "fox", "lakeDay", pool, 1.5f, true, 3)),
         R"(dm_Core_raceEventFinished {"chainIndex":0,"placeIndex":2,"templateId":"rally","carBaseId":"fox",)"
         R"("indexedTrackId":"lakeDay","isComplete":true})"},
        {Written(MetaNewCarReceived("fox")), R"(dm_Meta_newCarReceived {"carId":"fox"})"},
        {Written(MetaCarLevelUp("fox", 3, soft)),
         R"(dm_Meta_carLevelUp {"carId":"fox","level":3,"cost":{"type":"soft","amount":30}})"},
        {Written(ResourceReceived(soft, ResourceSourceType::RaceReward)),
         R"(dm_Meta_resourceReceived {"amount":30,"resourceType":"Soft","sourceType":"RaceReward","productId":null})"},
        {Written(ResourceSpent(soft, ResourceSinkType::Store, product)),
         R"(dm_Meta_resourceSpent {"amount":30,"resourceType":"Soft","sinkType":"Store","productId":"gems"})"},
        {Written(PurchaseFailed("gems", "")), R"(dm_Purchase_purchaseFailed {"productId":"gems","reason":"unknown"})"},
        {Written(PlacementStart(DoubleSoftReward())), R"(dm_Ads_adsStarted {"placement":"ad_rewarded_double_soft"})"},
    };
    for (const auto& [written, expected] : cases)
        EXPECT_EQ(written, expected);
    // The start event counts chains from one, so 0 becomes 1, while the finish event above writes
    // its 0 unchanged.
    EXPECT_EQ(CoreRaceEventStart("lakeDay", 0, "rally", "fox", pool).ChainIndex, 1);
}

}
}
