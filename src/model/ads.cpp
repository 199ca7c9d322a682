/*
 * Describes the fields of the advertisement records, and makes and filters the entries for watched
 * advertisements.
 */
#include "model/ads.h"

#include "model/box.h"

namespace Tavren::Models {

RECORD(Placement, "Tavren.Models.Meta.Placement, Tavren.Models") {
    type.Field("name", &Placement::Name).Field("enabled", &Placement::Enabled);
    type.Field("startsAfterSession", &Placement::StartsAfterSession);
}

RECORD(AdsWrapper, "Tavren.Models.Params.AdsWrapper, Tavren.Models") {
    type.Field("placements", &AdsWrapper::Placements);
}

RECORD(AdsIndex, "Tavren.Models.Meta.AdsIndex, Tavren.Models") {
    type.Field("type", &AdsIndex::Type).Field("activityId", &AdsIndex::ActivityId);
    type.Field("updatedAt", &AdsIndex::UpdatedAt);
}

Shared<AdsIndex> AdsIndex::Now(AdsIndexType type, std::string activityId) {
    return Share(AdsIndex{type, std::move(activityId), Engine::Clock::Now()});
}

// Keeps the order of the entries; the result shares them with the source list.
List<AdsIndex> AdsIndexExtensions::OfType(const List<AdsIndex>& indices, AdsIndexType type) {
    List<AdsIndex> found;
    std::ranges::copy_if(indices, std::back_inserter(found), [type](const auto& index) { return index->Type == type; });
    return found;
}

// Works on the list passed by value and returns it. An entry exactly 5 minutes old still counts,
// one of 5 minutes and a second doesn't, and one dated after now stays too.
List<AdsIndex> AdsIndexExtensions::Recent(List<AdsIndex> indices, Engine::DateTime now) {
    constexpr double windowMinutes = 5.0;
    std::erase_if(indices, [now](const auto& index) {
        return now - index->UpdatedAt > Engine::Duration::FromMinutes(windowMinutes);
    });
    return indices;
}

}

// Only the car step has a name of its own, ending in "step_car"; the other reward types share the
// one ending in "step_other".
Tavren::Services::BoxRewardStepReward::BoxRewardStepReward(Models::BoxRewardType type)
    : AdPlacement(std::string("ad_rewarded_box_reward_step_") + (type == Models::BoxRewardType::Car ? "car" : "other"),
                  Lumo::PlacementType::Rewarded) {}
