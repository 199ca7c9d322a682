/*
 * Pays opened boxes into the player record and keeps track of those not paid yet. Boxes inside
 * purchases move to the owed list; an owed box leaves it when it becomes pending, is paid directly
 * or turns out to be unknown. The pending box and the covered ones form a stack with the newest
 * opening on top. PersistAsync does the paying, and DecideAsync runs before it where choices are
 * open, because a step without a reward pays nothing. Records are replaced whole, so each further
 * update starts from a freshly read player.
 */
#include <algorithm>
#include <ranges>

#include "framework/logger_service.h"
#include "model/analytics_events.h"
#include "model/box_result.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/store.h"
#include "services/boxes/default_boxes_service.h"

namespace Tavren::Services {

using namespace Models;

namespace {

// Adds in double, where two ints can't overflow, and only then goes back to the int range.
int Sum(int a, int b) {
    return Engine::SaturateToInt32(double(a) + b);
}

// The owed boxes without the first one of that kind.
List<OwedBox> Without(List<OwedBox> owed, std::string_view boxId, BoxSourceType sourceType) {
    const auto own =
        std::ranges::find_if(owed, [&](const auto& box) { return box->Id == boxId && box->SourceType == sourceType; });
    // Only one entry goes, so a player who is owed two equal boxes still has the other. Without a
    // match the list comes back unchanged, which SetPendingAsync relies on for boxes that were
    // never owed.
    if (own != owed.end()) owed.erase(own);
    return owed;
}

}

Engine::Ready<> DefaultBoxesService::PersistAsync(Shared<BoxResult> result, bool applyReward) {
    const Shared<Properties> player = PlayerOf(_userService);
    if (!player->Pilot) throw Engine::InvalidOperationException("A box can't be paid to a player without a pilot.");

    List<Car> cars = player->Cars;
    std::vector<std::string> newCars = player->NewCars;
    SkillGain gain;
    for (const Shared<BoxRewardStepResult>& step : result->Steps) {
        // A step whose choice is still open has no reward and is passed over. Bonus steps, those
        // whose pool has Reward set, count only when the caller asks for them.
        if (!step->Reward || (step->Pool->Reward && !applyReward)) continue;
        if (const Shared<BoxSurfaceRewardResult>& surface = step->Reward->Surface) {
            gain.Add(surface->Type, float(surface->Value));
        } else if (const Shared<CarRewardResult>& reward = step->Reward->Car) {
            // The difference is added, not UpdatedCount itself, because a car can come in two
            // steps that both start from the same owned count. With 10 cards owned, a step 10->15
            // and a bonus step 10->13 must end at 18, not at 13.
            const int added = reward->UpdatedCount - reward->PreviousCount;
            const auto owned = std::ranges::find_if(cars, [&](const auto& car) { return car->Id == reward->Car->Id; });
            if (owned != cars.end()) {
                *owned = Car::Builder(*owned).Count(Sum((*owned)->Count, added)).Build();
            } else {
                // The car joins the local list at once, so a later step with the same car finds it
                // above and only adds cards. Its id and its event are therefore given once for
                // each box.
                cars.push_back(Car::Builder(reward->Car).Count(added).Build());
                newCars.push_back(reward->Car->Id);
                _analyticsService.Event(MetaNewCarReceived(reward->Car->Id));
            }
        }
    }
    // Collectables, cars, pilot and seed index go into one update, so no stored record holds half
    // a box.
    co_await _userService.UpdateAsync(Properties::Builder(player)
                                          .Collectables(player->Collectables.Increase(result->Collectables))
                                          .Cars(std::move(cars))
                                          .NewCars(std::move(newCars))
                                          .BoxSeedIndex(Sum(player->BoxSeedIndex, 1))
                                          .Pilot(PilotExtensions::Train(player->Pilot, gain))
                                          .PilotUpgradeCount(Sum(player->PilotUpgradeCount, 1))
                                          .Build());

    const ResourceSourceType source =
        BoxTypeExtensions::AnyHunt(result->Box->Type) ? ResourceSourceType::Hunt : ResourceSourceType::Box;
    if (!gain.IsEmpty()) _analyticsService.Event(MetaPilotUpgrade(source, gain));
    for (const Collectable& received : result->Collectables)
        _analyticsService.Event(ResourceReceived(received, source));
}

Engine::Ready<Shared<BoxResult>> DefaultBoxesService::DecideAsync(Shared<BoxResult> result, int madeChoices) {
    BoxResult decided = *result;
    // The count goes down only at steps that have choices, since the left side is tested first.
    // With madeChoices 1 and three such steps, the first stays as it is and the other two take
    // choice 0.
    for (Shared<BoxRewardStepResult>& step : decided.Steps)
        if (!step->Choices.empty() && madeChoices-- <= 0) step = co_await ChoiceAsync(step, 0);
    co_return Share(std::move(decided));
}

// ---- Owed boxes

Engine::Ready<> DefaultBoxesService::AdoptBoxesAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    List<Purchase> purchases = player->Purchases;
    Properties::Builder changed(player);
    for (Shared<Purchase>& purchase : purchases) {
        if (purchase->Boxes.empty()) continue;
        for (const std::string& boxId : purchase->Boxes)
            changed.OwedBox(Share(OwedBox{boxId, BoxSourceType::Store}));
        // Stored records are shared, so a copy is emptied and put in place of the purchase. The
        // owed boxes and the emptied purchases are stored together below; otherwise a box could be
        // adopted twice or lost.
        Purchase emptied = *purchase;
        emptied.Boxes.clear();
        purchase = Share(std::move(emptied));
    }
    if (purchases != player->Purchases)
        co_await _userService.UpdateAsync(changed.Purchases(std::move(purchases)).Build());
}

Engine::Ready<Shared<BoxResultContext>> DefaultBoxesService::NextOwedAsync() {
    co_await AdoptBoxesAsync();
    // Each round either returns or removes one unknown box from the owed list, so the loop ends.
    // The box that is returned stays owed here; SetPendingAsync or PersistOwedAsync takes it off.
    for (;;) {
        const Shared<Properties> player = PlayerOf(_userService);
        if (player->OwedBoxes.empty()) co_return nullptr;
        const Shared<OwedBox> owed = player->OwedBoxes.front();
        if (const Shared<Box> box = FindBox(owed->Id))
            co_return BoxResultContext::Builder().Result(co_await ApplyAsync(box)).SourceType(owed->SourceType).Build();
        _loggerService.Error("[Boxes]: The player is owed the unknown box " + owed->Id + ", which is given up");
        co_await _userService.UpdateAsync(
            Properties::Builder(player).OwedBoxes(Without(player->OwedBoxes, owed->Id, owed->SourceType)).Build());
    }
}

Engine::Ready<> DefaultBoxesService::PersistOwedAsync(std::string boxId, BoxSourceType sourceType) {
    co_await PersistAsync(co_await DecideAsync(co_await ApplyAsync(co_await FindAsync(boxId))), false);
    // PersistAsync has stored a new record by now. Building on one read before it would undo the
    // payment.
    const Shared<Properties> player = PlayerOf(_userService);
    co_await _userService.UpdateAsync(
        Properties::Builder(player).OwedBoxes(Without(player->OwedBoxes, boxId, sourceType)).Build());
}

// ---- The box that is being opened

Engine::Ready<bool> DefaultBoxesService::HasPendingAsync() {
    co_return PlayerOf(_userService)->PendingBoxIndex != nullptr;
}

Engine::Ready<> DefaultBoxesService::SetPendingAsync(std::string boxId, BoxSourceType sourceType,
                                                     std::string socketId) {
    const Shared<Properties> player = PlayerOf(_userService);
    const Shared<PendingBoxIndex>& last = player->PendingBoxIndex;
    // The same slot is already on top, so asking again must not stack the opening on itself.
    if (last && sourceType == BoxSourceType::Socket && last->SourceType == sourceType && last->SocketId == socketId)
        co_return;
    List<PendingBoxIndex> covered = player->CoveredBoxes;
    if (player->PendingBoxIndex) covered.push_back(player->PendingBoxIndex);
    // The box leaves the owed list in the same update that makes it pending. This has to come
    // before boxId is moved away in the next statement.
    List<OwedBox> owed = Without(player->OwedBoxes, boxId, sourceType);
    const auto index = Share(PendingBoxIndex{std::move(boxId), sourceType, std::move(socketId)});
    co_await _userService.UpdateAsync(Properties::Builder(player)
                                          .OwedBoxes(std::move(owed))
                                          .CoveredBoxes(std::move(covered))
                                          .PendingBoxIndex(index)
                                          .Build());
}

// The box is paid, so its slot is free from now on: the opening has more screens to show, and the game may end behind
// them.
Engine::Ready<> DefaultBoxesService::ResetPendingAsync(std::string boxId, BoxSourceType sourceType,
                                                       std::string socketId) {
    const Shared<Properties> player = PlayerOf(_userService);
    List<PendingBoxIndex> pending = player->CoveredBoxes;
    // Covered boxes and the pending one are joined into one stack, with the pending one last. For
    // covered A, B and pending C, ending B leaves A, C: C stays pending and A stays covered.
    if (player->PendingBoxIndex) pending.push_back(player->PendingBoxIndex);
    // An opening may end below another one.
    const auto own = std::ranges::find_if(std::views::reverse(pending), [&](const auto& one) {
        return one->Id == boxId && one->SourceType == sourceType && one->SocketId == socketId;
    });
    // An opening that was already ended changes nothing, and its slot isn't touched a second time.
    if (own == pending.rend()) co_return;
    // The base of a reverse iterator points one element behind it, hence the step forward before
    // the conversion.
    pending.erase(std::next(own).base());
    const Shared<PendingBoxIndex> top = pending.empty() ? nullptr : pending.back();
    if (top) pending.pop_back();
    co_await _userService.UpdateAsync(
        Properties::Builder(player).CoveredBoxes(std::move(pending)).PendingBoxIndex(top).Build());
    if (sourceType != BoxSourceType::Socket) co_return;
    // EmptySocketAsync throws for an unknown slot, so the id is checked first.
    if (std::ranges::any_of(player->BoxSockets, [&](const auto& socket) { return socket->Id == socketId; }))
        co_await EmptySocketAsync(socketId);
}

Engine::Ready<> DefaultBoxesService::PersistPendingAsync() {
    const Shared<PendingBoxIndex> index = PlayerOf(_userService)->PendingBoxIndex;
    if (!index)
        throw Engine::InvalidOperationException("PersistPendingAsync cannot be called when pendingIndex is null");
    const Shared<Box> box = co_await FindAsync(index->Id);
    // PaidChoices tells DecideAsync how many choices to leave alone; the open ones after them get
    // choice 0. The pending entry is cleared only after the payment, so a payment that throws
    // leaves it in place.
    co_await PersistAsync(co_await DecideAsync(co_await ApplyAsync(box), index->PaidChoices), false);
    co_await ResetPendingAsync(index->Id, index->SourceType, index->SocketId);
}

}
