/*
 * Plays the open events, the dice board and the hunts until a service or a shortage stops it.
 * RaceEvents, RollDice and Hunt first compare MaxCups with an unlock value and do nothing below
 * it; RaceEvents calls SpinWheel when a wheel event has moved on. Each service call is waited for
 * before the next step, and the player is asked for again after calls that may have changed it.
 * Each round counts in _diary and then reports to Did.
 */
#include <algorithm>
#include <ranges>

#include "model/dice.h"
#include "model/find_by.h"
#include "model/hunt.h"
#include "model/values.h"
#include "model/wheel.h"
#include "robot_player/robot.h"
#include "services/boxes/boxes_service.h"
#include "services/dice/dice_service.h"
#include "services/events/events_service.h"
#include "services/events/wheel_draw.h"
#include "services/events/wheel_service.h"
#include "services/hunts/hunt_service.h"

using namespace Tavren::Models;
using namespace Tavren::Services;

namespace Tavren::Robot {

// Races each open event as long as there are tickets and it goes well; first the one that takes a single ticket. What
// it has lost it tries again in the next sitting: the same rivals would win until then.
void Robot::RaceEvents() {
    IEventsService& events = _world.Get<IEventsService>();
    if (_world.Player()->MaxCups < _world.Params().Values->Default->EventsUnlockCupsCount) return;
    _world.Wait(events.RefreshEventsAsync());
    _world.Wait(events.RefreshTicketsAsync());
    List<EventSocket> sockets = _world.Wait(events.ListActiveAsync(false));
    // All events draw on the same tickets, so the order decides which get them. Stable keeps the
    // order within both groups: board, wheel A, track, wheel B becomes wheel A, wheel B, board,
    // track.
    std::ranges::stable_partition(sockets, EndsWithWheel, &EventSocket::VisualType);
    for (Shared<EventSocket> socket : sockets) {
        EventRecord& record = _events[socket->TemplateId];
        if (!socket->Viewed) {
            socket = _world.Wait(events.ViewEventAsync(socket)).first;
            ++record.Starts;
        }
        if (IsBoard(socket->VisualType)) continue;
        while (!socket->Completed && Holds(CollectableType::Tickets) > 0) {
            // An entry price is paid only from plenty: a price of 50 needs at least 100 in hand,
            // and with 99 the event is left. The retry gives back the socket to go on with.
            if (socket->EntryValue) {
                if (!HasPlenty(*socket->EntryValue)) break;
                socket = _world.Wait(events.RetryEventAsync(socket));
            }
            const auto step = _world.Wait(events.FindStepAsync(socket, true));
            if (!step) break;
            const auto context = Share(EventContext{socket, step});
            const Shared<RaceResult> race = Drive(_world.Wait(events.FindTrackAsync(step)), context);
            // Without a race the event is left before the ticket is spent, so an event that admits
            // no car costs none.
            if (!race) break;
            _world.Wait(events.SpendTicketAsync());
            ++_diary.EventRaces;
            Did("event race");
            ++record.Races;
            const auto result = _world.Wait(events.CompleteNextAsync(context, race, true));
            // socket must still be the one from before the race here. An index that goes from 2 to
            // 3 is a pass; one that stays at 2 is a loss unless the event is complete, which is
            // why Complete is asked separately.
            const bool isPassed = result->Complete || result->Socket->CurrentIndex > socket->CurrentIndex;
            if (EndsWithWheel(socket->VisualType) && result->Socket->CurrentIndex > socket->CurrentIndex)
                SpinWheel(result->Socket);
            if (result->Complete) {
                ++_diary.EventsWon;
                ++record.Wins;
            }
            socket = result->Socket;
            if (!isPassed) break;
        }
    }
}

// The spin moves its event on.
void Robot::SpinWheel(Shared<EventSocket> event) {
    IWheelService& wheel = _world.Get<IWheelService>();
    List<WheelValuePool> pools;
    for (const Shared<WheelValuePool>& pool : _world.Params().Wheel->Values)
        if (WheelExtensions::Available(*pool, Holds(CollectableType::Cups))) pools.push_back(pool);
    const auto reward = _world.Wait(wheel.ToEventRewardAsync(WheelDraw::Reward(pools)->Reward));
    _world.Wait(wheel.ApplyRewardAsync(reward));
    // The builder starts from the player as it is after the reward. One made before
    // ApplyRewardAsync would write the older state back over it.
    _world.Save(Properties::Builder(_world.Player()).EventsSocket(event));
    ++_diary.Spins;
    Did("fortune wheel");
}

// Throws all its dice, and keeps the magic ones for cars.
void Robot::RollDice() {
    IEventsService& events = _world.Get<IEventsService>();
    IDiceService& service = _world.Get<IDiceService>();
    if (_world.Player()->MaxCups < _world.Params().Values->Default->EventsUnlockCupsCount ||
        !_world.Wait(events.HasDiceEventActive()))
        return;
    const auto sockets = _world.Wait(events.ListActiveAsync(true));
    const auto socket = FindBy(sockets, &EventSocket::VisualType, VisualType::Dice);
    const Shared<DiceIndex> board = _world.Player()->DiceIndex;
    // A board of another dice event is a game that has ended. It is counted before the reset, so
    // that the flags compared with the last prize are those it ended with.
    if (board && board->DiceSocketId != socket->Id) {
        ++_past.DiceGames;
        _past.DiceGamesWon += Holds(CollectableType::Flags) >= _world.Params().Dices->Progress.back()->Flags;
        _world.Wait(service.ResetDiceProgressAsync());
    }
    _world.Wait(service.RefreshDicesAsync());

    const auto isCar = [this](int number) {
        // The board is built anew from the present player at each call, as every throw moves the
        // start. The last step tells where the move ends, not what it passes.
        const int cell = DiceBoard(_world.Params().Dices, *_world.Player()).Move(number).Steps.back().Cell;
        return DiceTrack::Instance().Cells[std::size_t(cell)].Kind == DiceCellKind::Car;
    };
    while (true) {
        const auto numbers = std::views::iota(1, 7);
        const bool hasMagic = Holds(CollectableType::MagicDice) > 0;
        // The end of numbers means no magic throw, either for want of a magic die or because no
        // number from 1 to 6 ends on a car. If 2 and 5 both do, 2 is taken.
        const auto toCar = hasMagic ? std::ranges::find_if(numbers, isCar) : numbers.end();
        const bool isMagic = toCar != numbers.end();
        const auto move = _world.Wait(service.MoveAsync(isMagic ? DiceType::Magic : DiceType::Simple,
                                                        isMagic ? *toCar : _random.Between(1, 7), socket->Id));
        if (!move) return;
        ++_diary.Throws;
        Did("dice");
        while (_world.Player()->DiceIndex->PitStopRolls > 0) {
            // Drawn on its own line because C++ leaves the order of arguments open; two draws in
            // one call could swap.
            const int first = _random.Between(1, 7);
            _world.Wait(service.PayPitStopAsync(first, _random.Between(1, 7)));
        }
    }
}

void Robot::Hunt() {
    IHuntService& hunt = _world.Get<IHuntService>();
    if (_world.Player()->MaxCups < _world.Params().Values->Default->PilotTraining2StartFrom) return;
    while (_world.Wait(hunt.HasEnoughAsync())) {
        _world.Wait(hunt.StartIdolsAsync());
        // This pointer keeps the sockets alive for the iterator below, even when the calls that
        // follow give the player a new index.
        const Shared<HuntIndex> index = _world.Player()->HuntIndex;
        const auto socket = std::ranges::find_if(index->Sockets, [&](const auto& one) {
            return std::ranges::find(index->OpenedBoxKeys, one->Id) == index->OpenedBoxKeys.end();
        });
        if (socket == index->Sockets.end()) return;
        _world.Wait(hunt.OpenBoxAsync((*socket)->Id, {}));
        _world.Wait(hunt.PayAsync((*socket)->Id, Chosen((*socket)->Result)));
        ++_diary.HuntBoxes;
        Did("hunt box");
        // Other boxes only bring the next round. The idol's box ends a step, and the hunt is reset
        // and counted only if the player's fresh index says that it is completed.
        if ((*socket)->Result->Box->Id != index->IdolBoxKey) continue;
        _world.Wait(hunt.StepCompleteAsync());
        _world.Wait(hunt.CompleteAsync());
        if (!_world.Player()->HuntIndex->Completed) continue;
        _world.Wait(hunt.ResetAsync());
        ++_diary.Hunts;
    }
}

}
