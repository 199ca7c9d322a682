/*
 * Pays opened boxes into the player's properties and keeps the record of the box whose opening is
 * under way. A payment first gathers cars, points and collectables from the result and then stores
 * them in one update; the pilot and resource events follow once that is done. The pending record
 * is meant to be set before a payment and reset after it, so a box whose opening broke off can
 * still be found and paid.
 */
#include <algorithm>

#include "boxes/default_boxes_service.h"
#include "model/analytics_events.h"
#include "model/player.h"
#include "model/properties.h"

namespace Tavren::Services {

using namespace Models;

namespace {

int Sum(int a, int b) {
    // A double holds the sum of two ints exactly, so 2147483647 + 1 reaches the conversion as
    // 2147483648 and not as an overflowed int.
    return Engine::SaturateToInt32(double(a) + b);
}

}

Engine::Task<> DefaultBoxesService::PersistAsync(Shared<BoxResult> result, bool applyReward) {
    const Shared<Properties> player = PlayerOf(_userService);
    if (!player->Pilot) throw Engine::InvalidOperationException("A box can't be paid to a player without a pilot.");

    List<Car> cars = player->Cars;
    std::vector<std::string> newCars = player->NewCars;
    float points[4] = {};
    for (const Shared<BoxRewardStepResult>& step : result->Steps) {
        // A step whose pool has a reward of its own is paid only if applyReward is set. A step
        // without a reward gives nothing in either case.
        if (!step->Reward || (step->Pool->Reward && !applyReward)) continue;
        if (const Shared<BoxSurfaceRewardResult>& surface = step->Reward->Surface) {
            if (surface->Type != SurfaceType::Any) points[int(surface->Type)] += float(surface->Value);
        } else if (const Shared<CarRewardResult>& reward = step->Reward->Car) {
            // Only the difference is added, because the player's count may have changed since the
            // roll. A roll from 5 to 8 cards adds 3, so a player who has 6 by now ends with 9.
            const int added = reward->UpdatedCount - reward->PreviousCount;
            const auto owned = std::ranges::find_if(cars, [&](const auto& car) { return car->Id == reward->Car->Id; });
            if (owned != cars.end()) {
                *owned = Car::Builder(*owned).Count(Sum((*owned)->Count, added)).Build();
            } else {
                // The car joins the local list at once, so a second step with the same car finds
                // it there and only raises its count. It is reported as new once.
                cars.push_back(Car::Builder(reward->Car).Count(added).Build());
                newCars.push_back(reward->Car->Id);
                _analyticsService.Event(MetaNewCarReceived(reward->Car->Id));
            }
        }
    }
    // The slots were filled by the numeric value of SurfaceType, so these four names must stay in
    // the order of that enum.
    const auto [plain, offRoad, icy, rainy] = points;
    // One update carries everything, so no state is stored in between that has the cars but lacks
    // the collectables or the new seed index.
    co_await _userService.UpdateAsync(Properties::Builder(player)
                                          .Collectables(player->Collectables.Increase(result->Collectables))
                                          .Cars(std::move(cars))
                                          .NewCars(std::move(newCars))
                                          .BoxSeedIndex(Sum(player->BoxSeedIndex, 1))
                                          .Pilot(Pilot::Builder(player->Pilot)
                                                     .Plain(player->Pilot->Plain + plain)
                                                     .OffRoad(player->Pilot->OffRoad + offRoad)
                                                     .Icy(player->Pilot->Icy + icy)
                                                     .Rainy(player->Pilot->Rainy + rainy)
                                                     .Build())
                                          .PilotUpgradeCount(Sum(player->PilotUpgradeCount, 1))
                                          .Build());

    const ResourceSourceType source =
        BoxTypeExtensions::AnyHunt(result->Box->Type) ? ResourceSourceType::Hunt : ResourceSourceType::Box;
    if (plain > 0 || offRoad > 0 || icy > 0 || rainy > 0)
        _analyticsService.Event(MetaPilotUpgrade(source, plain, offRoad, icy, rainy));
    for (const Collectable& received : result->Collectables)
        _analyticsService.Event(ResourceReceived(received, source));
}

Engine::Task<bool> DefaultBoxesService::HasPendingAsync() {
    co_return PlayerOf(_userService)->PendingBoxIndex != nullptr;
}

Engine::Task<> DefaultBoxesService::SetPendingAsync(std::string boxId, BoxSourceType sourceType, std::string socketId) {
    const Shared<Properties> player = PlayerOf(_userService);
    List<OwedBox> owed = player->OwedBoxes;
    const auto own =
        std::ranges::find_if(owed, [&](const auto& box) { return box->Id == boxId && box->SourceType == sourceType; });
    // At most one entry goes, even if several have the same id and source, since each stands for a
    // box of its own. It leaves the owed list in the same update that makes the box pending.
    if (own != owed.end()) owed.erase(own);
    const auto index = Share(PendingBoxIndex{std::move(boxId), sourceType, std::move(socketId)});
    co_await _userService.UpdateAsync(
        Properties::Builder(player).OwedBoxes(std::move(owed)).PendingBoxIndex(index).Build());
}

// The box is paid, so its slot is free from now on: the opening has more screens to show, and the game may end behind
// them.
Engine::Task<> DefaultBoxesService::ResetPendingAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    // Held here because the update below clears the record, and its slot is still needed after
    // that.
    const Shared<PendingBoxIndex> index = player->PendingBoxIndex;
    co_await _userService.UpdateAsync(Properties::Builder(player).PendingBoxIndex(nullptr).Build());
    if (!index || index->SourceType != BoxSourceType::Socket) co_return;
    if (std::ranges::any_of(player->BoxSockets, [&](const auto& socket) { return socket->Id == index->SocketId; }))
        co_await EmptySocketAsync(index->SocketId);
}

// Pays the box whose opening was interrupted, without its bonus step.
Engine::Task<> DefaultBoxesService::PersistPendingAsync() {
    const Shared<PendingBoxIndex> index = PlayerOf(_userService)->PendingBoxIndex;
    if (!index)
        throw Engine::InvalidOperationException("PersistPendingAsync cannot be called when pendingIndex is null");
    const Shared<Box> box = co_await FindAsync(index->Id);
    // The pending record holds an id, a source and a slot but no rewards, so the result has to be
    // worked out anew.
    const Shared<BoxResult> result = co_await ApplyAsync(box);
    co_await PersistAsync(result, false);
    // Comes last: if the payment throws, the record stays and the box can be paid on another try.
    co_await ResetPendingAsync();
}

}
