#include <algorithm>

#include "boxes/boxes_service.h"
#include "dice/dice_service.h"
#include "engine/core/random.h"
#include "events/events_service.h"
#include "hunts/hunt_service.h"
#include "model/dice.h"
#include "model/hunt.h"
#include "model/values.h"
#include "model/wheel.h"
#include "robot_player/robot.h"
#include "roulette/wheel_draw.h"
#include "roulette/wheel_service.h"

using namespace Tavren::Models;
using namespace Tavren::Services;

namespace Tavren::Robot {

// Races each open event as long as there are tickets and it goes well.
void Robot::RaceEvents() {
    IEventsService& events = _world.Get<IEventsService>();
    if (_world.Player()->MaxCups < _world.Params().Values->Default->EventsUnlockCupsCount) return;
    _world.Wait(events.RefreshEventsAsync());
    _world.Wait(events.RefreshTicketsAsync());
    for (Shared<EventSocket> socket : _world.Wait(events.ListActiveAsync(false))) {
        if (socket->VisualType == VisualType::Dice) continue;
        EventRecord& record = _events[socket->TemplateId];
        if (!socket->Viewed) {
            socket = _world.Wait(events.ViewEventAsync(socket)).first;
            ++record.Starts;
        }
        while (!socket->Completed && !socket->EntryValue && Holds(CollectableType::Tickets) > 0) {
            const auto step = _world.Wait(events.FindStepAsync(socket, true));
            if (!step) break;
            const auto context = Share(EventContext{socket, step});
            const Shared<RaceResult> race = Drive(_world.Wait(events.FindTrackAsync(step)), context);
            if (!race) break;
            _world.Wait(events.SpendTicketAsync());
            ++_diary.EventRaces;
            ++record.Races;
            const auto result = _world.Wait(events.CompleteNextAsync(context, race, true));
            if (result->BoxResult) Pay(result->BoxResult);
            const bool isPassed = result->Complete || result->Socket->CurrentIndex > socket->CurrentIndex;
            if (socket->VisualType == VisualType::FortuneWheel && result->Socket->CurrentIndex > socket->CurrentIndex)
                SpinWheel();
            if (result->Complete) {
                ++_diary.EventsWon;
                ++record.Wins;
            }
            socket = result->Socket;
            if (!isPassed) break;
        }
    }
}

void Robot::SpinWheel() {
    IWheelService& wheel = _world.Get<IWheelService>();
    List<WheelValuePool> pools;
    for (const Shared<WheelValuePool>& pool : _world.Params().Wheel->Values)
        if (WheelExtensions::Available(*pool, Holds(CollectableType::Cups))) pools.push_back(pool);
    const auto reward = _world.Wait(wheel.ToEventRewardAsync(WheelDraw::Reward(pools)->Reward));
    _world.Wait(wheel.ApplyRewardAsync(reward));
    if (reward->BoxId) OpenBox(*reward->BoxId);
    ++_diary.Spins;
}

// The board itself is a screen. On average its cells pay like this: most throws end on a rewarding cell, and a lap of
// some nine throws brings the finish's flags and once or twice those of the flag stand.
void Robot::RollDice() {
    IEventsService& events = _world.Get<IEventsService>();
    IDiceService& service = _world.Get<IDiceService>();
    if (_world.Player()->MaxCups < _world.Params().Values->Default->EventsUnlockCupsCount ||
        !_world.Wait(events.HasDiceEventActive()))
        return;
    const auto sockets = _world.Wait(events.ListActiveAsync(true));
    const auto socket = *std::ranges::find(sockets, VisualType::Dice, [](const auto& one) { return one->VisualType; });
    const Shared<DiceIndex> board = _world.Player()->DiceIndex;
    if (!board || board->DiceSocketId != socket->Id) {
        _world.Wait(service.ResetDiceProgressAsync());
        _world.Save(
            Properties::Builder(_world.Player()).DiceIndex(DiceIndex::Builder().DiceSocketId(socket->Id).Build()));
    }
    _world.Wait(service.RefreshDicesAsync());

    static Engine::Random generator(7);
    const DicesWrapper& dice = *_world.Params().Dices;
    while (Holds(CollectableType::SimpleDice) > 0) {
        _world.Wait(service.SpendSimpleDiceAsync());
        ++_diary.Throws;
        CompositeCollectable gain;
        const double place = generator.Unit();
        if (place < 0.72) {
            const auto& cell = *dice.Values[std::size_t(generator.Below(int(dice.Values.size())))];
            const Collectable reward = *DiceCellExtensions::AsReward(cell, generator)->Collectable;
            gain = gain.Increase(reward.Type, reward.Amount);
        } else if (place < 0.78) {
            gain = gain.Increase(CollectableType::Flags, dice.Settings->FlagsTileBaseValue + 4);
        } else if (place < 0.89) {
            gain = gain.Increase(CollectableType::Flags, dice.Settings->FinishFlagsAmount);
        }
        const int before = Holds(CollectableType::Flags);
        _world.Save(Properties::Builder(_world.Player()).Collectables(_world.Player()->Collectables.Increase(gain)));
        for (const Shared<DiceProgressReward>& reward : dice.Progress) {
            if (reward->Flags <= before || reward->Flags > Holds(CollectableType::Flags)) continue;
            if (reward->Reward->BoxId)
                OpenBox(*reward->Reward->BoxId);
            else
                _world.Save(Properties::Builder(_world.Player())
                                .Collectables(_world.Player()->Collectables.Increase(
                                    reward->Reward->Collectable->Type, reward->Reward->Collectable->Amount)));
        }
    }
}

void Robot::Hunt() {
    IHuntService& hunt = _world.Get<IHuntService>();
    if (_world.Player()->MaxCups < _world.Params().Values->Default->PilotTraining2StartFrom) return;
    while (_world.Wait(hunt.HasEnoughAsync())) {
        _world.Wait(hunt.StartIdolsAsync());
        const Shared<HuntIndex> index = _world.Player()->HuntIndex;
        const auto socket = std::ranges::find_if(index->Sockets, [&](const auto& one) {
            return std::ranges::find(index->OpenedBoxKeys, one->Id) == index->OpenedBoxKeys.end();
        });
        if (socket == index->Sockets.end()) return;
        _world.Wait(hunt.OpenBoxAsync((*socket)->Id, {}));
        Pay((*socket)->Result);
        ++_diary.HuntBoxes;
        if ((*socket)->Result->Box->Id != index->IdolBoxKey) continue;
        _world.Wait(hunt.StepCompleteAsync());
        _world.Wait(hunt.CompleteAsync());
        if (!_world.Player()->HuntIndex->Completed) continue;
        OpenBox(_world.Player()->HuntIndex->SpecialBoxKey);
        _world.Wait(hunt.ResetAsync());
        ++_diary.Hunts;
    }
}

}
