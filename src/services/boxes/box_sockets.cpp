/*
 * Runs the player's box slots from the streak that earns a box to the opening that empties the
 * slot. UpdateSocketsAsync raises a streak or puts in the box that FetchNextBox picks;
 * StartOpenAsync attaches a timer, AccelerateOpenAsync brings its end forward, and
 * CompleteOpenAsync gets the result and frees the slot. Callers hand in slots that may be
 * outdated, so these three and ViewAsync go through Latest and work on the stored slot. Slots are
 * not changed in place: a new one is built and stored with a new player record.
 */
#include <algorithm>

#include "engine/core/format.h"
#include "framework/logger_service.h"
#include "framework/serialize_service.h"
#include "framework/utils/enumerable_extensions.h"
#include "model/analytics_events.h"
#include "model/box_result.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/values.h"
#include "services/boxes/default_boxes_service.h"
#include "services/progress/activity_service.h"

namespace Tavren::Services {

using namespace Models;

Engine::Ready<List<BoxSocket>> DefaultBoxesService::ListSocketsAsync() {
    co_return PlayerOf(_userService)->BoxSockets;
}

// Throws for an unknown id instead of giving null, so callers can use the result directly.
Shared<BoxSocket> DefaultBoxesService::Stored(std::string_view socketId) const {
    for (const Shared<BoxSocket>& socket : PlayerOf(_userService)->BoxSockets)
        if (socket->Id == socketId) return socket;
    throw Engine::InvalidOperationException("The player has no box slot '" + std::string(socketId) + "'.");
}

Engine::Ready<> DefaultBoxesService::ReplaceSocketAsync(Shared<BoxSocket> socket) {
    const Shared<Properties> player = PlayerOf(_userService);
    List<BoxSocket> sockets = player->BoxSockets;
    // Nothing is awaited between reading the list and looking up the stored slot, so both come
    // from the same record and the old entry is found in the list.
    Utils::EnumerableExtensions::Replace(sockets, Stored(socket->Id), socket);
    co_await _userService.UpdateAsync(Properties::Builder(player).BoxSockets(std::move(sockets)).Build());
}

// Screens may ask with a copy from before the last change. The slot as it is now; null when it holds another box or
// none.
Shared<BoxSocket> DefaultBoxesService::Latest(const BoxSocket& socket) const {
    const Shared<BoxSocket> stored = Stored(socket.Id);
    // A slot keeps its id when its box changes, so the id alone isn't enough. UpdateSocketsAsync
    // gives each box it puts in a new serial number, and a copy with another number is outdated.
    return stored->Box && stored->SerialNumber == socket.SerialNumber ? stored : nullptr;
}

Engine::Ready<> DefaultBoxesService::ViewAsync(Shared<BoxSocket> socket) {
    if (!socket || !socket->Box) co_return;
    if (const Shared<BoxSocket> latest = Latest(*socket))
        co_await ReplaceSocketAsync(BoxSocketExtensions::View(*latest));
}

Engine::Ready<> DefaultBoxesService::StartOpenAsync(Shared<BoxSocket> socket) {
    if (!socket || !socket->Box)
        throw Engine::ArgumentNullException("socket", "Box socket have to be not null to start open box activity");
    socket = Latest(*socket);
    // A slot whose timer already runs is left alone, so a second tap can't start a second timer.
    if (!socket || socket->Activity) co_return;
    const Shared<IActivity> timer = co_await _activityService.ScheduleAsync<BoxOpenRequest>(
        ActivityType::OpenBox, ActivityPriorityType::High, Engine::Duration::FromSeconds(socket->Box->OpenTimeSeconds),
        Share(BoxOpenRequest{socket}));
    // ReplaceSocketAsync reads the player anew, so whatever was stored while the timer was being
    // scheduled is kept.
    co_await ReplaceSocketAsync(BoxSocket::Builder(socket).Activity(timer).Viewed(true).Build());
}

Engine::Ready<Shared<IActivity>> DefaultBoxesService::AccelerateOpenAsync(Shared<BoxSocket> socket) {
    // Asking with a slot that shows no timer is a caller's mistake and throws. A timer that has
    // gone since the copy was made only gives null below.
    if (!socket->Activity)
        throw Engine::ArgumentException("[Boxes]: Activity for box socket " + socket->Id + " not found");
    socket = Latest(*socket);
    if (!socket || !socket->Activity) co_return nullptr;
    const int seconds = ParamsOf(_paramsService)->Values->Default->AdsSpeedUpSeconds;
    // The end moves, not the start: with 1800 seconds to take off, an end at 12:00 becomes 11:30.
    // It can land before the present when less time than that is left.
    const Shared<IActivity> timer = co_await _activityService.AccelerateAsync(
        socket->Activity->Id, socket->Activity->EndsAt - Engine::Duration::FromSeconds(seconds));
    co_await ReplaceSocketAsync(BoxSocket::Builder(socket).Activity(timer).Build());
    co_return timer;
}

Engine::Ready<Shared<BoxResult>> DefaultBoxesService::CompleteOpenAsync(Shared<BoxSocket> socket) {
    if (!socket->Box)
        throw Engine::ArgumentNullException("socket", "There is no box in the slot '" + socket->Id + "'.");
    socket = Latest(*socket);
    // Once the slot has been emptied or refilled, an old copy gives null and not a second result.
    if (!socket) co_return nullptr;
    // The result is made before the slot is emptied, so the box is still there if this throws.
    const Shared<BoxResult> result = co_await ApplyAsync(socket->Box);
    co_await EmptySocketAsync(socket->Id);
    co_return result;
}

Engine::Ready<> DefaultBoxesService::EmptySocketAsync(std::string socketId) {
    const Shared<BoxSocket> socket = Stored(socketId);
    // Emptying twice does no harm.
    if (socket->Empty()) co_return;
    if (socket->Activity) {
        const std::string timerId = socket->Activity->Id;
        const List<IActivity> activities = PlayerOf(_userService)->Activities;
        // The slot can still name a timer that is no longer among the player's activities, so the
        // timer is completed and removed only if it is found there.
        if (std::ranges::any_of(activities, [&](const auto& activity) { return activity->Id == timerId; })) {
            co_await _activityService.CompleteAsync(timerId);
            co_await _activityService.RemoveAsync(timerId);
        }
    }
    // The streak starts again from 0, while the id and the other fields carry over from the old
    // slot.
    co_await ReplaceSocketAsync(
        BoxSocket::Builder(socket).StreakIndex(0).Box(nullptr).Activity(nullptr).Viewed(true).Build());
}

Engine::Ready<> DefaultBoxesService::IncrementBoxSerialNumberAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    co_await _userService.UpdateAsync(Properties::Builder(player).BoxSerialNumber(player->BoxSerialNumber + 1).Build());
}

// A race with a box of its own gives that one; any other takes the next from a shuffled deck. Boxes that the parameters
// don't know any more are passed over.
DefaultBoxesService::NextBox DefaultBoxesService::FetchNextBox(const Properties& player) const {
    const Shared<BoxesWrapper> boxes = ParamsOf(_paramsService)->Boxes;
    const int raceIndex = RaceIndexExtensions::CountRaces(player.RaceIndex);
    if (const auto fixed = FindBy(boxes->Statics, &BoxStaticReward::RaceIndex, raceIndex)) {
        // An entry without a box means that this race gives none; it doesn't fall through to the
        // deck. An entry with an unknown box does.
        if (fixed->Empty()) return {nullptr, true};
        if (Shared<Box> box = FindBox(fixed->BoxId)) return {std::move(box), true};
        _loggerService.Warning("[Boxes]: Unknown box " + fixed->BoxId + " of race " + std::to_string(raceIndex));
    }

    // This is a copy: the player's deck changes only if UpdateSocketsAsync stores the rest that is
    // returned.
    std::vector<std::string> deck = player.BoxRewards;
    // Two passes at most: what is left of the old deck, then one new deck.
    for (bool isNew = deck.empty();; isNew = true) {
        if (isNew) {
            deck.clear();
            // Each entry goes in Count times: 3 of A and 1 of B make a deck of four before
            // shuffling. Negative counts add nothing.
            for (const Shared<BoxDynamicReward>& entry : boxes->Dynamics)
                deck.insert(deck.end(), std::size_t(std::max(0, entry->Count)), entry->BoxId);
            deck = Utils::EnumerableExtensions::Shuffle(deck).ToList();
        }
        while (!deck.empty()) {
            const std::string boxId = deck.front();
            deck.erase(deck.begin());
            if (Shared<Box> box = FindBox(boxId)) return {std::move(box), false, std::move(deck)};
            _loggerService.Warning("[Boxes]: Unknown box " + boxId + " in the deck");
        }
        // A new deck without a single known box ends the search; another would be built from the
        // same entries, and the loop would never stop.
        if (isNew) return {};
    }
}

Engine::Ready<int> DefaultBoxesService::RacesUntilBoxAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    const List<BoxStaticReward>& fixed = ParamsOf(_paramsService)->Boxes->Statics;
    int streak = 0;
    // Starts from the highest streak of the empty slots, the one that is closest to a box.
    for (const Shared<BoxSocket>& socket : player->BoxSockets)
        if (socket->Empty()) streak = std::max(streak, socket->StreakIndex);
    int race = RaceIndexExtensions::CountRaces(player->RaceIndex);
    for (int count = 1;; ++count, ++race) {
        const auto own = FindBy(fixed, &BoxStaticReward::RaceIndex, race);
        // A race with an entry of its own either gives its box or leaves the streak as it is; any
        // other race adds one. If StreaksCount were 3 and the streak 1, the answer would be 2, or
        // 3 with an empty entry in between.
        if (own ? !own->Empty() : ++streak >= StreaksCount) co_return count;
    }
}

Engine::Ready<> DefaultBoxesService::UpdateSocketsAsync() {
    const Shared<Properties> player = PlayerOf(_userService);
    List<BoxSocket> sockets = player->BoxSockets;
    // The empty slot that has a streak, else the first empty one.
    Shared<BoxSocket>* place = nullptr;
    // The pointer leads into the local list, so writing through it below changes what is stored.
    // The list must not grow or shrink until then.
    for (Shared<BoxSocket>& socket : sockets)
        if (socket->Empty() && (!place || ((*place)->StreakIndex == 0 && socket->StreakIndex != 0))) place = &socket;
    // With all slots taken, the race neither gives a box nor raises a streak.
    if (!place) co_return;

    NextBox next = FetchNextBox(*player);
    if (!next.Box) {
        _loggerService.Debug(Engine::Format("[Boxes]: null box for current race index {0}, ignoring...",
                                            RaceIndexExtensions::CountRaces(player->RaceIndex)));
        co_return;
    }
    // A race with a box of its own fills the slot at once, whatever the streak.
    if (!next.IsStatic) *place = BoxSocketExtensions::IncrementStreak(**place);
    _loggerService.Debug(std::string("[Boxes]: ") + (next.IsStatic ? "Ignore" : "Update") +
                         Engine::Format(" streak index {0} of socket {1} ", (*place)->StreakIndex, (*place)->Id) +
                         _serializeService.AsStringUnsafe(*place));

    Properties::Builder changed(player);
    if (next.IsStatic || (*place)->StreakIndex >= StreaksCount) {
        // The seed and the stored index get the same new value, so the next box starts from
        // another seed. The slot is then built afresh with only its id kept, so the old streak
        // doesn't carry over.
        const int seed = Engine::SaturateToInt32(double(player->BoxSeedIndex) + 1);
        const int serialNumber = player->BoxSerialNumber + 1;
        *place = BoxSocket::Builder().Id((*place)->Id).Seed(seed).SerialNumber(serialNumber).Box(next.Box).Build();
        _loggerService.Debug(std::string("[Boxes]: Acquire ") + (next.IsStatic ? "static" : "dynamic") + " box " +
                             next.Box->Id + " to socket " + (*place)->Id + Engine::Format(". Seed index: {0}. ", seed) +
                             _serializeService.AsStringUnsafe(next.Box));
        _analyticsService.Event(MetaBoxSocketReceived(next.Box->Id, serialNumber));
        changed.BoxSeedIndex(seed).BoxSerialNumber(serialNumber);
        // The deck is stored only when its box is handed out. A race that only raises the streak
        // leaves it untouched.
        if (!next.IsStatic) changed.BoxRewards(std::move(next.Rest));
    }
    _loggerService.Debug("[Boxes]: Sockets " + _serializeService.AsStringUnsafe(sockets));
    // This has to be worked out before the list is moved into the update. An empty slot was found
    // above, so it is true only when this box took the last one.
    const bool isFull = std::ranges::none_of(sockets, [](const auto& socket) { return socket->Empty(); });
    co_await _userService.UpdateAsync(changed.BoxSockets(std::move(sockets)).Build());
    if (isFull) _analyticsService.Event(MetaBoxAllSlotsFull());
}

}
