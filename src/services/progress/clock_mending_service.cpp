/*
 * Pulls moments in the player's record that lie too far ahead back to what the current clock
 * allows. MendAsync copies the player, and MendAll walks through its moments with a Mender, giving
 * each the limit that its period in the parameters sets. The Mender counts its corrections, and
 * that count decides whether nested records are replaced and whether the player is saved at all. A
 * pass runs at initialization, and a loop starts another when the clock shows less than at its
 * last look.
 */
#include "services/progress/clock_mending_service.h"

#include <algorithm>

#include "engine/scene/world.h"
#include "framework/logger_service.h"
#include "model/activity.h"
#include "model/ads.h"
#include "model/daily.h"
#include "model/dice.h"
#include "model/event.h"
#include "model/find_by.h"
#include "model/hunt.h"
#include "model/offers.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/roulette.h"
#include "model/values.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Services {

using namespace Models;
using Engine::DateTime;
using Engine::Duration;

namespace {

class Mender {
public:
    // One reading of the clock serves the whole pass, so that related moments are measured against
    // the same time.
    explicit Mender(DateTime now) : _now(now) {}
    int Count() const { return _count; }

    // What began or took place then, and is over or due again after the period.
    void Begun(DateTime& at, Duration period = {}) {
        // With now at 1000 and a period of 60 seconds, 1050 stays and 1100 becomes 1000. Without a
        // period, any moment ahead of now is pulled back.
        if (at > _now + period) Set(at, _now);
    }
    void Begun(DateTime& at, int periodSeconds) { Begun(at, Duration::FromSeconds(periodSeconds)); }
    // What is to come, and never later than after the period.
    void Due(DateTime& at, Duration period) {
        // With the same numbers, 1100 becomes 1060: the wait starts in full from now and isn't
        // skipped.
        if (at > _now + period) Set(at, _now + period);
    }

    template <class T, class Mend>
    void Inside(Shared<T>& record, Mend mend) {
        if (!record) return;
        const int before = _count;
        // Records are shared and read-only, so the change is made to a copy. The copy takes the
        // record's place only if the count has grown; otherwise the old pointer stays.
        T copy = *record;
        mend(copy);
        if (_count != before) record = Share(std::move(copy));
    }
    template <class T, class Mend>
    void Each(List<T>& records, Mend mend) {
        for (Shared<T>& record : records)
            Inside(record, mend);
    }
    void Timer(Shared<IActivity>& timer) {
        if (!timer || timer->EndsAt <= _now + timer->Duration) return;
        // The copy is made through the interface, because the type of the activity's subject isn't
        // known here. Both its times are then set, so a mended timer adds 2 to the count.
        const std::shared_ptr<IActivity> copy = timer->Copy();
        Set(copy->CreatedAt, _now);
        Set(copy->EndsAt, _now + copy->Duration);
        timer = copy;
    }

private:
    void Set(DateTime& at, DateTime value) {
        at = value;
        ++_count;
    }

    DateTime _now;
    int _count = 0;
};

// The stored moment doesn't tell here which level set it, so the longest wait of all levels is the
// limit. A shorter one could cut a rightful wait.
Duration LongestWait(const RouletteWrapper& roulette) {
    int seconds = 0;
    for (const Shared<RouletteLevel>& level : roulette.Levels)
        seconds = std::max(seconds, level->TimeToRefreshSeconds);
    return Duration::FromSeconds(seconds);
}

Duration LongestCarOffer(const StoreWrapper& store) {
    Duration longest;
    // Only products with the dynamic tag count, as the result limits the expiry of the offered
    // dynamic cars.
    for (const Shared<Product>& product : store.Products)
        if (ProductExtensions::Has(*product, {TagType::Dynamic}))
            longest = std::max(longest, Lumo::ProductExtensions::Duration(*product));
    return longest;
}

void MendAll(Mender& mender, Properties& player, const ParamsWrapper& params) {
    const BaseValuesWrapper& values = *params.Values->Default;
    mender.Begun(player.SessionStartedAt);
    mender.Begun(player.LastTicketsRefreshAt, values.SingleTicketRefreshSeconds);
    mender.Begun(player.LastDiceRefreshAt, params.Dices->Settings->SingleDiceRefreshSeconds);
    mender.Inside(player.RouletteIndex, [&](RouletteIndex& roulette) {
        mender.Begun(roulette.LastFreeSpinRefreshAt, params.Roulette->Settings->FreeSpinRefreshSeconds);
        mender.Begun(roulette.LastSkipTimerRefreshAt, params.Roulette->Settings->SkipTimerRefreshSeconds);
        mender.Due(roulette.NextSpinAvailableAt, LongestWait(*params.Roulette));
    });
    mender.Inside(player.HuntIndex, [&](HuntIndex& hunt) {
        mender.Begun(hunt.RefreshAt, params.Hunts->Settings->EventDuration);
        mender.Each(hunt.Sockets, [&](HuntSocket& socket) { mender.Begun(socket.CreatedAt); });
    });
    mender.Inside(player.DailyIndex,
                  [&](DailyIndex& daily) { mender.Begun(daily.UpdatedAt, values.ShopDailyRefreshSeconds); });
    mender.Inside(player.OffersIndex, [&](OffersIndex& offers) {
        mender.Begun(offers.LastEntryAt, Duration::FromHours(values.EntryOffersDelayHours));
        mender.Each(offers.Dynamics,
                    [&](DynamicCar& car) { mender.Due(car.ExpiresAt, LongestCarOffer(*params.Store)); });
    });
    mender.Each(player.AdsIndices, [&](AdsIndex& index) { mender.Begun(index.UpdatedAt); });
    mender.Each(player.Purchases, [&](Purchase& purchase) { mender.Begun(purchase.PurchasedAt); });

    // A box in a slot has a copy of its timer.
    for (Shared<IActivity>& timer : player.Activities)
        mender.Timer(timer);
    mender.Each(player.BoxSockets, [&](BoxSocket& socket) { mender.Timer(socket.Activity); });

    mender.Each(player.EventsSockets, [&](EventSocket& socket) {
        const auto event = FindBy(params.Events->Events, &Event::TemplateId, socket.TemplateId);
        // An event that is no longer in the parameters has no duration, so its start may not lie
        // ahead at all.
        mender.Begun(socket.CreatedAt, event ? event->DurationSeconds : 0);
    });
    mender.Each(player.EventsIndices, [&](EventIndex& index) {
        // Taken before CompletedAt is changed. With now at 1000, a completion at 5000 and a return
        // at 5600, the pause is 600 and they become 1000 and 1600. Taken afterwards it would be
        // 4600, and the return would stay at 5600.
        const Duration pause = index.ReoccursAt ? *index.ReoccursAt - index.CompletedAt : Duration();
        mender.Begun(index.CompletedAt);
        if (index.ReoccursAt) mender.Due(*index.ReoccursAt, pause);
    });
}

}

ClockMendingService::ClockMendingService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                                         IVirtualTimeService& timeService, Lumo::ILoggerService& loggerService)
    : _userService(userService),
      _paramsService(paramsService),
      _timeService(timeService),
      _loggerService(loggerService) {
    // Unscaled time keeps the check going at the same pace when the game's time is slowed or
    // paused.
    _loop = Engine::Every(
        1.0,
        [this] {
            // The comparison needs the previous reading, so _latest is replaced only afterwards.
            // It also follows the clock backwards, so one jump back starts one pass and not one
            // each second.
            if (_isInitialized && _timeService.Current() < _latest) Engine::Start(MendAsync());
            _latest = _timeService.Current();
        },
        false, Engine::TimerClock::Unscaled);
}

Engine::Task<> ClockMendingService::InitializeAsync() {
    co_await MendAsync();
    // Set after the first pass, so the loop doesn't start another while that one is still running.
    _isInitialized = true;
}

Engine::Task<> ClockMendingService::MendAsync() {
    // A copy by value: the stored player stays untouched until the update below hands over the
    // finished one.
    Properties player = *PlayerOf(_userService);
    Mender mender(_timeService.Current());
    MendAll(mender, player, *ParamsOf(_paramsService));
    // When nothing was too far ahead, neither a warning nor a write of the record is needed.
    if (mender.Count() == 0) co_return;
    _loggerService.Warning("[Clock]: " + std::to_string(mender.Count()) +
                           " stored moments lay further ahead than they can. They count as set now.");
    co_await _userService.UpdateAsync(Share(std::move(player)));
}

}
