/*
 * Ties the player's record to the keys it is stored under, and implements the builder methods that
 * do more than assign one member. Those methods change the record held in the builder and return
 * the builder, so calls can be chained before Build. Records with an identity go through one
 * shared replace-or-append helper, while logs and queues simply grow at the end. Order in the
 * lists is therefore meaningful and is kept throughout.
 */
#include "model/properties.h"

#include <algorithm>

#include "model/activity.h"
#include "model/ads.h"
#include "model/daily.h"
#include "model/dice.h"
#include "model/event.h"
#include "model/hunt.h"
#include "model/offers.h"
#include "model/race.h"
#include "model/rate.h"
#include "model/roulette.h"

namespace Tavren::Models {

RECORD(Properties, "Tavren.Models.Meta.Properties, Tavren.Models") {
    // Keys don't always match their members: "eventsCounter" fills EventsCounters,
    // "sessionStartAt" fills SessionStartedAt, and some begin with a capital. The key is the
    // stored contract, so a member can be renamed freely but its key can't.
    type.Field("collectables", &Properties::Collectables).Field("unlockables", &Properties::Unlockables);
    type.Field("activities", &Properties::Activities).Field("cars", &Properties::Cars);
    type.Field("purchases.v2", &Properties::Purchases).Field("adsIndices", &Properties::AdsIndices);
    type.Field("boxSockets", &Properties::BoxSockets).Field("eventsSockets", &Properties::EventsSockets);
    type.Field("eventsIndices", &Properties::EventsIndices).Field("eventsCounter", &Properties::EventsCounters);
    type.Field("newCars", &Properties::NewCars).Field("boxRewards", &Properties::BoxRewards);
    type.Field("raceIndex.v2", &Properties::RaceIndex).Field("rateIndex", &Properties::RateIndex);
    type.Field("pendingBoxIndex", &Properties::PendingBoxIndex).Field("owedBoxes", &Properties::OwedBoxes);
    type.Field("coveredBoxes", &Properties::CoveredBoxes);
    type.Field("diceIndex", &Properties::DiceIndex);
    type.Field("dailyIndex", &Properties::DailyIndex).Field("offersIndex", &Properties::OffersIndex);
    type.Field("RouletteIndex", &Properties::RouletteIndex).Field("HuntIndex", &Properties::HuntIndex);
    type.Field("pilot", &Properties::Pilot).Field("selectedCarId", &Properties::SelectedCarId);
    type.Field("boxSeedIndex", &Properties::BoxSeedIndex).Field("diceSeedIndex", &Properties::DiceSeedIndex);
    type.Field("tutorialStep", &Properties::TutorialStep).Field("maxCups", &Properties::MaxCups);
    type.Field("lastUseNitro", &Properties::LastUseNitro).Field("boxSerialNumber", &Properties::BoxSerialNumber);
    type.Field("PilotUpgradeCount", &Properties::PilotUpgradeCount);
    type.Field("WinStreakCount", &Properties::WinStreakCount).Field("nitroSelected", &Properties::NitroSelected);
    type.Field("eventsUnlocked", &Properties::EventsUnlocked);
    type.Field("entryOffersUnlocked", &Properties::EntryOffersUnlocked);
    type.Field("fortuneWheelViewed", &Properties::FortuneWheelViewed);
    type.Field("pilotNameChanged", &Properties::PilotNameChanged);
    type.Field("amplitudeEnabled", &Properties::AmplitudeEnabled);
    type.Field("diceInfoOverlayDisabled", &Properties::DiceInfoOverlayDisabled);
    type.Field("sessionStartAt", &Properties::SessionStartedAt);
    type.Field("lastTicketsRefreshAt", &Properties::LastTicketsRefreshAt);
    type.Field("lastDiceRefreshAt", &Properties::LastDiceRefreshAt);

    type.Field("huntSockets", &Properties::LegacyHuntSockets);
    type.Field("openedHuntBoxes", &Properties::LegacyOpenedHuntBoxes);
    // The plain keys keep their old shapes: "purchases" is a list of strings and "raceIndex" a
    // single number. The records that follow them use "purchases.v2" and "raceIndex.v2", so both
    // shapes can stand side by side in one stored record without a clash of types.
    type.Field("purchases", &Properties::LegacyPurchases).Field("raceIndices", &Properties::LegacyRaceIndices);
    type.Field("raceIndex", &Properties::LegacyRaceIndex).Field("huntCompleted", &Properties::LegacyHuntCompleted);
    type.Field("lastHuntsRefreshAt", &Properties::LegacyLastHuntsRefreshAt);
    type.Field("NextSpinAvailableAt", &Properties::LegacyNextSpinAvailableAt);
    type.Field("rouletteSpinCount", &Properties::LegacyRouletteSpinCount);
}

namespace {

// Compares the member that key points to. With ids a and b listed, a new b takes the second slot
// and a c is appended third. The element must not be null, nor may any entry already listed, since
// both are dereferenced for the comparison.
template <class T, class Key>
void Upsert(List<T>& list, Shared<T> element, Key T::* key) {
    bool isKnown = false;
    for (Shared<T>& present : list) {
        if ((*present).*key != (*element).*key) continue;
        // Copies the pointer instead of moving it, because the loop goes on and still reads the
        // element's key. If the list holds the same key twice, both slots end up sharing the new
        // element.
        present = element;
        isKnown = true;
    }
    if (!isKnown) list.push_back(std::move(element));
}

}

Properties::Builder& Properties::Builder::DiceInfoOverlayShown(bool value) {
    // Stored without negation: true means that the overlay has had its showing and is now
    // disabled.
    _record.DiceInfoOverlayDisabled = value;
    return *this;
}

Properties::Builder& Properties::Builder::Unlockable(Shared<IUnlockable> unlockable) {
    Upsert(_record.Unlockables, std::move(unlockable), &IUnlockable::ResearchId);
    return *this;
}

Properties::Builder& Properties::Builder::Activity(Shared<IActivity> activity) {
    Upsert(_record.Activities, std::move(activity), &IActivity::Id);
    return *this;
}

Properties::Builder& Properties::Builder::Car(Shared<Models::Car> car) {
    Upsert(_record.Cars, std::move(car), &Models::Car::Id);
    return *this;
}

Properties::Builder& Properties::Builder::EventsSocket(Shared<EventSocket> socket) {
    Upsert(_record.EventsSockets, std::move(socket), &EventSocket::Id);
    return *this;
}

Properties::Builder& Properties::Builder::Purchase(Shared<Models::Purchase> purchase) {
    // No search for an equal one here: adding the same purchase twice leaves two entries.
    _record.Purchases.push_back(std::move(purchase));
    return *this;
}

Properties::Builder& Properties::Builder::AdsIndex(Shared<Models::AdsIndex> index) {
    _record.AdsIndices.push_back(std::move(index));
    return *this;
}

Properties::Builder& Properties::Builder::OwedBox(Shared<Models::OwedBox> box) {
    // The front of this list is the next box due, so a box added here waits behind those already
    // owed.
    _record.OwedBoxes.push_back(std::move(box));
    return *this;
}

Properties::Builder& Properties::Builder::NewCar(std::string carId) {
    // The search has to finish before carId is moved from. An id already listed keeps its
    // position.
    if (std::ranges::find(_record.NewCars, carId) == _record.NewCars.end()) _record.NewCars.push_back(std::move(carId));
    return *this;
}

}
