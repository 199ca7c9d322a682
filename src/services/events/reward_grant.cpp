/*
 * Turns one reward into changes on a player builder and remembers what was given, so that Report
 * can send the matching events later. Other reward types, and a null reward, change nothing and
 * report nothing.
 */
#include "services/events/reward_grant.h"

#include "model/analytics_events.h"
#include "model/event.h"
#include "model/params.h"

namespace Tavren::Services {

using namespace Models;

RewardGrant::RewardGrant(const Shared<EventReward>& reward, const Properties& player, const ParamsWrapper& params,
                         Properties::Builder& changed) {
    if (reward && reward->Type == EventRewardType::Collectable && reward->Collectable) {
        _received = reward->Collectable;
        // The sum starts from player, not from what the builder already holds.
        changed.Collectables(player.Collectables.Increase(CompositeCollectable{*_received}));
    } else if (reward && reward->Type == EventRewardType::Car) {
        const CarExtensions::GrantedCar granted = CarExtensions::AddCopies(
            player.Cars, params.Cars->Levels, reward->CarId.value_or(""), reward->Count.value_or(0));
        changed.Car(granted.Car);
        // Copies of an owned car leave the id empty, so Report sends no event for them.
        if (granted.IsNew) _newCarId = granted.Car->Id;
    }
}

void RewardGrant::Report(Lumo::IAnalyticsService& analytics, ResourceSourceType source) const {
    if (_received) analytics.Event(ResourceReceived(*_received, source));
    if (!_newCarId.empty()) analytics.Event(MetaNewCarReceived(_newCarId));
}

}
