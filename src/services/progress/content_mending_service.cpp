#include "services/progress/content_mending_service.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

#include "engine/core/random.h"
#include "framework/logger_service.h"
#include "model/activity.h"
#include "model/daily.h"
#include "model/event.h"
#include "model/find_by.h"
#include "model/hunt.h"
#include "model/offers.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/race_rules.h"
#include "services/boxes/boxes_service.h"

namespace Tavren::Services {

using namespace Models;

namespace {

// What the parameters have now.
class Catalogue {
public:
    explicit Catalogue(const ParamsWrapper& params) : _params(params) {}

    bool HasCar(std::string_view id) const { return CarExtensions::FindAnyLevel(_params.Cars->Levels, id) != nullptr; }
    int LowestLevel(std::string_view carId) const {
        return HasCar(carId) ? CarExtensions::Min(_params.Cars->Levels, carId) : 0;
    }
    bool HasBox(std::string_view id) const { return FindBox(id) != nullptr; }
    bool HasTrack(std::string_view id) const { return FindBy(_params.Races->Tracks, &Track::TrackId, id) != nullptr; }
    bool HasEvent(std::string_view id) const {
        return FindBy(_params.Events->Events, &Event::TemplateId, id) != nullptr;
    }

    Shared<Box> FindBox(std::string_view id) const { return FindBy(_params.Boxes->Boxes, &Box::Id, id); }
    // Of a copy in the record.
    bool CanOpen(const Box& box) const {
        return HasBox(box.Id) && std::ranges::all_of(box.Steps, [this](const std::string& poolId) {
                   return FindBy(_params.Boxes->Pools, &BoxStepsPool::Id, poolId) != nullptr;
               });
    }
    // The box of that name, or else the one of its type that takes as long to open.
    Shared<Box> Successor(const Box& box) const {
        if (Shared<Box> same = FindBox(box.Id)) return same;
        return *std::ranges::min_element(_params.Boxes->Boxes, {}, [&](const Shared<Box>& other) {
            return std::pair(other->Type != box.Type, std::abs(other->OpenTimeSeconds - box.OpenTimeSeconds));
        });
    }
    // What a new player's race brings at most.
    int CupsOfOneRace() const { return RaceRules::FindRank(_params.Races->Ranks, 0)->BasePrizeCups; }
    // The first that hunts use in that role.
    std::string HuntBox(HuntBoxType type) const {
        const auto value = FindBy(_params.Hunts->Values, &HuntValues::Type, type);
        return value ? value->Id : "";
    }

private:
    const ParamsWrapper& _params;
};

// ---- What is missing, as parts of a damaged record can be, counts as unknown.

bool IsKnown(const Shared<CarRewardResult>& reward, const Catalogue& now) {
    return reward && reward->Car && now.HasCar(reward->Car->Id) &&
           reward->Car->Level >= now.LowestLevel(reward->Car->Id);
}

bool IsKnown(const Shared<BoxResult>& result, const Catalogue& now) {
    const auto isKnown = [&](const Shared<BoxRewardResult>& reward) {
        return reward->Type == BoxRewardType::Car ? IsKnown(reward->Car, now) : reward->Surface != nullptr;
    };
    return result && result->Box && now.HasBox(result->Box->Id) &&
           std::ranges::all_of(result->Steps, [&](const Shared<BoxRewardStepResult>& step) {
               return step->Pool && (step->Reward ? isKnown(step->Reward) : !step->Choices.empty()) &&
                      std::ranges::all_of(step->Choices, isKnown);
           });
}

bool IsKnown(const Shared<DailyReward>& reward, const Catalogue& now) {
    if (!reward) return false;
    if (reward->Type == DailyRewardType::Car) return reward->CarPoolValue && IsKnown(reward->CarReward, now);
    return reward->Type == DailyRewardType::Box ? now.HasBox(reward->BoxId.value_or(""))
                                                : reward->Collectable.has_value();
}

bool IsKnown(const EventSocket& event, const Catalogue& now) {
    return now.HasEvent(event.TemplateId) &&
           std::ranges::all_of(event.DynamicChain.value_or(List<Chain>()), [&](const Shared<Chain>& race) {
               const Shared<EventReward>& reward = race->Reward;
               return now.HasTrack(race->TrackId) && (!reward || ((!reward->BoxId || now.HasBox(*reward->BoxId)) &&
                                                                  (!reward->CarId || now.HasCar(*reward->CarId))));
           });
}

// ---- Each step says how many things it has replaced or left out.

template <class Records, class Accept>
int Drop(Records& records, const Accept& isKnown) {
    return int(std::erase_if(records, [&](const auto& one) { return !isKnown(*one); }));
}

// Whoever has cups has raced. Without its count, the game would begin with the first race; without the most cups ever
// held, the road would show the whole way anew, which takes minutes.
int MendPast(Properties& player, const Catalogue& now) {
    const int cups = player.Collectables.Safe(CollectableType::Cups);
    int count = 0;
    if (cups > 0 && RaceIndexExtensions::CountRaces(player.RaceIndex) == 0) {
        player.RaceIndex = RaceIndexExtensions::IncrementBaseIndexSafe(player.RaceIndex);
        ++count;
    }
    // The hub may have yet to note those of one race.
    if (player.MaxCups == 0 && cups > now.CupsOfOneRace()) {
        player.MaxCups = cups;
        ++count;
    }
    return count;
}

// A car without a readable level is still the player's.
int MendCars(Properties& player, const Catalogue& now) {
    int count = 0;
    for (Shared<Car>& car : player.Cars) {
        const int lowest = now.LowestLevel(car->Id);
        if (car->Level >= lowest) continue;
        car = Car::Builder(car).Level(lowest).Build();
        ++count;
    }
    // Nobody could look at them, and the garage would show something new for ever.
    return count + int(std::erase_if(player.NewCars, [&](const std::string& id) {
               return !now.HasCar(id) || !FindBy(player.Cars, &Car::Id, id);
           }));
}

int MendSlots(Properties& player, const Catalogue& now) {
    int count = 0;
    for (Shared<BoxSocket>& slot : player.BoxSockets) {
        const bool isGone = slot->Box && !now.CanOpen(*slot->Box);
        // Without its box or its state, a timer would keep the slot for ever.
        const bool isStuck = slot->Activity && (!slot->Box || slot->Activity->State == ActivityState::None);
        if (!isGone && !isStuck) continue;
        BoxSocket::Builder mended(slot);
        if (isGone) mended.Box(now.Successor(*slot->Box));
        if (isStuck) mended.Activity(nullptr);
        slot = mended.Build();
        ++count;
    }
    return count;
}

// After the slots: a box from one of them may have been paid for, and is what lies in there now.
int MendBoxesToOpen(Properties& player, const Catalogue& now) {
    int count = 0;
    const auto isKnown = [&](const PendingBoxIndex& box) { return now.HasBox(box.Id); };
    const auto nameAsInSlot = [&](Shared<PendingBoxIndex>& box) {
        const auto slot = box ? FindBy(player.BoxSockets, &BoxSocket::Id, box->SocketId) : nullptr;
        if (!slot || !slot->Box || isKnown(*box)) return;
        PendingBoxIndex named = *box;
        named.Id = slot->Box->Id;
        box = Share(std::move(named));
        ++count;
    };
    nameAsInSlot(player.PendingBoxIndex);
    std::ranges::for_each(player.CoveredBoxes, nameAsInSlot);
    count += Drop(player.CoveredBoxes, isKnown);
    if (!player.PendingBoxIndex || isKnown(*player.PendingBoxIndex)) return count;
    player.PendingBoxIndex = player.CoveredBoxes.empty() ? nullptr : player.CoveredBoxes.back();
    if (player.PendingBoxIndex) player.CoveredBoxes.pop_back();
    return count + 1;
}

int MendEvents(Properties& player, const Catalogue& now) {
    int count = Drop(player.EventsSockets, [&](const EventSocket& event) { return IsKnown(event, now); });
    // One that doesn't know it is won would offer a race that it hasn't.
    for (Shared<EventSocket>& event : player.EventsSockets) {
        if (event->Completed || !event->DynamicChain || event->CurrentIndex < int(event->DynamicChain->size()))
            continue;
        event = EventSocketExtensions::Complete(*event);
        ++count;
    }
    return count;
}

int MendDeals(Properties& player, const Catalogue& now) {
    const auto isKnown = [&](const Shared<DailySocket>& deal) { return IsKnown(deal->Reward, now); };
    if (!player.DailyIndex || std::ranges::all_of(player.DailyIndex->Sockets, isKnown)) return 0;
    player.DailyIndex = nullptr;
    return 1;
}

int MendOffers(Properties& player, const Catalogue& now) {
    if (!player.OffersIndex) return 0;
    OffersIndex offers = *player.OffersIndex;
    const int count = Drop(offers.Dynamics, [&](const DynamicCar& offer) { return now.HasCar(offer.Id); });
    player.OffersIndex = Share(std::move(offers));
    return count;
}

}

ContentMendingService::ContentMendingService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                                             IBoxesService& boxesService, Lumo::ILoggerService& loggerService)
    : _userService(userService),
      _paramsService(paramsService),
      _boxesService(boxesService),
      _loggerService(loggerService) {}

Engine::Task<> ContentMendingService::InitializeAsync() {
    const Shared<ParamsWrapper> params = ParamsOf(_paramsService);
    const Catalogue now(*params);
    Properties player = *PlayerOf(_userService);
    int count = MendPast(player, now);
    count += MendCars(player, now);
    count += MendSlots(player, now);
    count += MendBoxesToOpen(player, now);
    count += MendEvents(player, now);
    count += MendDeals(player, now);
    count += MendOffers(player, now);
    if (count > 0) co_await _userService.UpdateAsync(Share(std::move(player)));

    // A hunt's boxes are rolled for the cars in the stored record.
    const Shared<Properties> mended = PlayerOf(_userService);
    const Shared<HuntIndex> hunt = co_await MendHuntAsync(mended->HuntIndex);
    if (hunt != mended->HuntIndex) {
        co_await _userService.UpdateAsync(Properties::Builder(mended).HuntIndex(hunt).Build());
        ++count;
    }
    if (count > 0)
        _loggerService.Warning("[Content]: " + std::to_string(count) +
                               " things in the player's record were not whole, or are no longer in the parameters. "
                               "They have been replaced.");
    _isInitialized = true;
}

// Box by box: those that are open stay so.
Engine::Ready<Shared<HuntIndex>> ContentMendingService::MendHuntAsync(Shared<HuntIndex> hunt) {
    if (!hunt) co_return hunt;
    const Shared<ParamsWrapper> params = ParamsOf(_paramsService);
    const Catalogue now(*params);
    const auto nameNow = [&](const std::string& boxId, HuntBoxType role) {
        return now.HasBox(boxId) ? boxId : now.HuntBox(role);
    };
    const bool hasIdols = params->Hunts->Settings->Type == HuntType::Idols;
    HuntIndex mended = *hunt;
    mended.SpecialBoxKey = nameNow(hunt->SpecialBoxKey, HuntBoxType::Special);
    if (hasIdols || !hunt->IdolBoxKey.empty()) mended.IdolBoxKey = nameNow(hunt->IdolBoxKey, HuntBoxType::Idol);
    for (Shared<HuntSocket>& socket : mended.Sockets) {
        if (IsKnown(socket->Result, now)) continue;
        const std::string boxId = socket->Result && socket->Result->Box ? socket->Result->Box->Id : "";
        const auto box = now.FindBox(boxId == hunt->IdolBoxKey ? mended.IdolBoxKey : nameNow(boxId, HuntBoxType::Base));
        if (!box || !now.CanOpen(*box)) co_return nullptr;  // hunts begin anew
        HuntSocket drawn = *socket;
        drawn.Result = co_await _boxesService.ApplyAsync(box, {.SeedIndex = Engine::SharedRandom::Between(0, 32767)});
        socket = Share(std::move(drawn));
    }
    // A step whose idol is lost can't be won, and begins anew as soon as all that was opened has been paid.
    const auto isIdol = [&](const Shared<HuntSocket>& socket) { return socket->Result->Box->Id == mended.IdolBoxKey; };
    if (hasIdols && std::ranges::none_of(mended.Sockets, isIdol) &&
        std::ranges::none_of(mended.Sockets, &HuntSocket::IsUnpaid))
        mended.Sockets.clear();
    const bool isSame = mended.SpecialBoxKey == hunt->SpecialBoxKey && mended.IdolBoxKey == hunt->IdolBoxKey &&
                        mended.Sockets == hunt->Sockets;
    co_return isSame ? hunt : Share(std::move(mended));
}

}
