/*
 * Runs the hunt as a state kept in the player's record. A start method rolls a step's boxes once
 * the previous step is over, and OpenBoxAsync takes the keys and marks a box as unpaid until
 * PayAsync has given its contents. StepCompleteAsync, CompleteAsync and ResetAsync then follow in
 * that order, each relying on what the one before has saved. Hunt records are replaced, not edited
 * in place, and the code reads the current one again after awaiting other services. ResumeAsync
 * uses the unpaid marks to finish an opening that was cut short.
 */
#include "services/hunts/default_hunt_service.h"

#include <algorithm>
#include <cmath>

#include "common/collectables_service.h"
#include "engine/core/random.h"
#include "engine/core/text.h"
#include "framework/utils/enumerable_extensions.h"
#include "model/analytics_events.h"
#include "model/find_by.h"
#include "model/hunt.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "services/boxes/boxes_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Services {

using namespace Models;

namespace {

// The catalogue's boxes of one role, in a random order.
List<Box> ShuffledBoxes(const ParamsWrapper& params, HuntBoxType type) {
    List<Box> boxes;
    for (const Shared<HuntValues>& value : params.Hunts->Values) {
        if (value->Type != type) continue;
        const auto box = FindBy(params.Boxes->Boxes, &Box::Id, value->Id);
        // A hunt entry without its box is an error in the parameters. It stops the start of a step
        // before anything is saved.
        if (!box) throw Engine::InvalidOperationException("Hunts use the unknown box '" + value->Id + "'.");
        boxes.push_back(box);
    }
    return Utils::EnumerableExtensions::Shuffle(boxes).ToList();
}

Shared<Box> AnyBox(const ParamsWrapper& params, HuntBoxType type) {
    const List<Box> boxes = ShuffledBoxes(params, type);
    if (boxes.empty())
        throw Engine::InvalidOperationException("Hunts have no box of the type " + Engine::EnumText(type) + ".");
    return boxes.front();
}

// The hunt with one of its boxes marked as paid, or as not paid yet.
HuntIndex::Builder Marked(const Shared<HuntIndex>& hunt, std::string_view socketId, bool isUnpaid) {
    // This copies the list of pointers only. The records behind them are shared, so the matching
    // socket is copied, changed and put in place of the old one; an unknown id changes nothing.
    List<HuntSocket> sockets = hunt->Sockets;
    for (Shared<HuntSocket>& socket : sockets) {
        if (socket->Id != socketId) continue;
        HuntSocket marked = *socket;
        marked.IsUnpaid = isUnpaid;
        socket = Share(std::move(marked));
    }
    // A builder is returned rather than a finished hunt, so that OpenBoxAsync can add the opened
    // box's key to the same change.
    return HuntIndex::Builder(hunt).Sockets(std::move(sockets));
}

List<Box> Some(List<Box> boxes, int count) {
    // The count is held between 0 and the size: of 5 boxes, 3 leaves 3, 9 leaves 5 and -1 leaves
    // none. Without the upper limit, resize would append null boxes.
    boxes.resize(std::min(boxes.size(), std::size_t(std::max(0, count))));
    return boxes;
}

}

DefaultHuntService::DefaultHuntService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                                       IBoxesService& boxesService, IVirtualTimeService& timeService,
                                       Lumo::IAnalyticsService& analyticsService,
                                       ICollectablesService& collectablesService)
    : _userService(userService),
      _paramsService(paramsService),
      _boxesService(boxesService),
      _timeService(timeService),
      _analyticsService(analyticsService),
      _collectablesService(collectablesService) {}

Shared<HuntIndex> DefaultHuntService::Hunt() const {
    const Shared<HuntIndex> hunt = PlayerOf(_userService)->HuntIndex;
    // A player without a hunt gets an empty one, so callers needn't check for null, and its empty
    // socket list makes IsStepDue true.
    return hunt ? hunt : std::make_shared<const HuntIndex>();
}

Engine::Ready<> DefaultHuntService::SaveAsync(Shared<HuntIndex> hunt) {
    // The player is read at the moment of saving, so changes that other services have stored
    // meanwhile are kept. Only the hunt is replaced.
    co_await _userService.UpdateAsync(Properties::Builder(PlayerOf(_userService)).HuntIndex(hunt).Build());
}

Engine::Duration DefaultHuntService::TimeLeft() const {
    const Engine::Duration elapsed = _timeService.Current() - Hunt()->RefreshAt;
    const double left = double(ParamsOf(_paramsService)->Hunts->Settings->EventDuration) - elapsed.TotalSeconds();
    // Never below zero, and rounded to milliseconds: 0.0004 seconds left become 0, which IsStepDue
    // takes as over.
    return Engine::Duration::FromSeconds(std::round(std::max(0.0, left) * 1000.0) / 1000.0);
}

Engine::Ready<Engine::Duration> DefaultHuntService::TimeLeftAsync() {
    co_return TimeLeft();
}

// There is no step yet, or it is won, or its time is over. A won hunt waits until its special box has been opened, and
// every step until its open boxes are paid.
bool DefaultHuntService::IsStepDue() const {
    const Shared<HuntIndex> hunt = Hunt();
    // These two come before the reasons for a new step, because a start replaces all sockets and
    // the special box's key. What is still owed from them would be lost.
    if (hunt->Completed || std::ranges::any_of(hunt->Sockets, &HuntSocket::IsUnpaid)) return false;
    return hunt->Sockets.empty() || hunt->StepCompleted || TimeLeft() <= Engine::Duration();
}

Engine::Ready<Shared<HuntSocket>> DefaultHuntService::CreateSocket(Shared<Box> box) {
    // The contents are drawn when the socket is made, not when the player opens it. Opening and
    // paying later work on this stored result.
    const Shared<BoxResult> result =
        co_await _boxesService.ApplyAsync(box, {.SeedIndex = Engine::SharedRandom::Between(0, 32767)});
    co_return Share(HuntSocket{Engine::NewGuid(), _timeService.Current(), result});
}

Engine::Ready<List<HuntSocket>> DefaultHuntService::RollAsync(List<Box> boxes) {
    List<HuntSocket> sockets;
    // One after the other, so the sockets have the order of the boxes.
    for (const Shared<Box>& box : boxes)
        sockets.push_back(co_await CreateSocket(box));
    co_return sockets;
}

Engine::Ready<> DefaultHuntService::StartKeysAsync() {
    if (!IsStepDue()) co_return;
    const Shared<ParamsWrapper> params = ParamsOf(_paramsService);
    // AnyBox throws when the catalogue has no such box, and does so before the save, so the old
    // hunt stays in the record.
    const Shared<Box> special = AnyBox(*params, HuntBoxType::Special);
    const List<Box> boxes = Some(ShuffledBoxes(*params, HuntBoxType::Base), params->Hunts->Settings->KeysTargetCount);
    // The builder starts empty instead of from the old hunt, so the finished step's flags and
    // opened box aren't carried over.
    co_await SaveAsync(HuntIndex::Builder()
                           .SpecialBoxKey(special->Id)
                           .RefreshAt(_timeService.Current())
                           .Sockets(co_await RollAsync(boxes))
                           .Build());
}

Engine::Ready<> DefaultHuntService::StartIdolsAsync() {
    if (!IsStepDue()) co_return;
    const Shared<ParamsWrapper> params = ParamsOf(_paramsService);
    // A reference into the parameters, as is the step below. The local params pointer keeps both
    // valid across the co_await.
    const std::vector<HuntStep>& steps = params->Hunts->Settings->IdolsSteps;
    if (steps.empty()) throw Engine::ArgumentOutOfRangeException("index", "The hunt for idols has no steps.");
    const int won = Hunt()->IdolsCount;
    // The number of steps won is also the index of the next one. With 3 steps, a count of 2 picks
    // the last, and 3 begins again at 0. A step that ran out of time hasn't raised the count, so
    // it is played again.
    const int index = won >= 0 && won < int(steps.size()) ? won : 0;
    const HuntStep& step = steps[std::size_t(index)];

    const Shared<Box> idol = AnyBox(*params, HuntBoxType::Idol);
    const Shared<Box> special = AnyBox(*params, HuntBoxType::Special);
    // One place is kept for the idol: a draw of 5 gives up to 4 base boxes and the idol. A draw of
    // 0 gives -1, which Some treats as none.
    List<Box> boxes =
        Some(ShuffledBoxes(*params, HuntBoxType::Base), Engine::SharedRandom::Between(step.Min, step.Max) - 1);
    boxes.push_back(idol);
    const List<HuntSocket> sockets = co_await RollAsync(boxes);
    // The index is saved as the count, so after the last step the count goes back to 0 too. The
    // sockets are shuffled because the idol was added last and would otherwise always be in the
    // last place.
    co_await SaveAsync(HuntIndex::Builder()
                           .IdolsCount(index)
                           .IdolBoxKey(idol->Id)
                           .SpecialBoxKey(special->Id)
                           .RefreshAt(_timeService.Current())
                           .Type(step.Type)
                           .Sockets(Utils::EnumerableExtensions::Shuffle(sockets).ToList())
                           .Build());
}

Engine::Task<> DefaultHuntService::OpenBoxAsync(std::string socketId, Engine::Vector3 target) {
    const Shared<Properties> player = PlayerOf(_userService);
    const Collectable keys{CollectableType::Keys, ParamsOf(_paramsService)->Hunts->Settings->OpenBoxKeysAmount};
    // Keys and mark go into one update. With two, an interruption between them could take the keys
    // without leaving a mark for ResumeAsync, or leave a box open that wasn't paid for.
    co_await _userService.UpdateAsync(Properties::Builder(player)
                                          .Collectables(player->Collectables.Decrease(CompositeCollectable{keys}))
                                          .HuntIndex(Marked(Hunt(), socketId, true).OpenedBoxKey(socketId).Build())
                                          .Build());
    // The stored record has already changed by now, so the box stays owed even if this is
    // interrupted.
    co_await _collectablesService.SubtractAsync(CompositeCollectable{keys}, target);
    _analyticsService.Event(ResourceSpent(keys, ResourceSinkType::Hunt));
}

Engine::Ready<> DefaultHuntService::PayAsync(std::string socketId, Shared<BoxResult> result) {
    const Shared<HuntIndex> hunt = Hunt();
    const auto socket = FindBy(hunt->Sockets, &HuntSocket::Id, socketId);
    if (!socket || !socket->IsUnpaid) co_return;
    // The contents are stored before the mark is cleared. In the other order, an interruption in
    // between would lose them, as ResumeAsync looks only at marked boxes.
    co_await _boxesService.PersistAsync(result, false);
    // The hunt is read again, since the record may have changed while the contents were being
    // stored.
    co_await SaveAsync(Marked(Hunt(), socketId, false).Build());
}

Engine::Ready<> DefaultHuntService::ResumeAsync() {
    const Shared<HuntIndex> hunt = Hunt();
    List<HuntSocket> unpaid = hunt->Sockets;
    std::erase_if(unpaid, [](const Shared<HuntSocket>& socket) { return !socket->IsUnpaid; });
    if (unpaid.empty()) co_return;
    // The step is ended before the boxes are paid. Once no box is marked, this method returns
    // early, so a win that was still unsaved then would never be noted here.
    if (!hunt->StepCompleted && HuntExtensions::IsStepWon(*hunt, *ParamsOf(_paramsService)->Hunts->Settings)) {
        co_await StepCompleteAsync();
        // Has to follow StepCompleteAsync, whose flag and raised count it reads.
        co_await CompleteAsync();
    }
    for (const Shared<HuntSocket>& socket : unpaid)
        co_await PayAsync(socket->Id, co_await _boxesService.DecideAsync(socket->Result));
}

Engine::Ready<bool> DefaultHuntService::HasEnoughAsync() {
    // The price is the one that OpenBoxAsync takes, and having exactly that many keys is enough.
    co_return PlayerOf(_userService)->Collectables.Safe(CollectableType::Keys) >=
        ParamsOf(_paramsService)->Hunts->Settings->OpenBoxKeysAmount;
}

Engine::Ready<> DefaultHuntService::StepCompleteAsync() {
    const Shared<HuntIndex> hunt = Hunt();
    const bool isIdols = ParamsOf(_paramsService)->Hunts->Settings->Type == HuntType::Idols;
    // Each call in an idol hunt raises the count, so it must run once per step. ResumeAsync checks
    // StepCompleted first for that reason.
    return SaveAsync(
        HuntIndex::Builder(hunt).StepCompleted(true).IdolsCount(hunt->IdolsCount + (isIdols ? 1 : 0)).Build());
}

Engine::Ready<> DefaultHuntService::CompleteAsync() {
    const Shared<HuntIndex> hunt = Hunt();
    const Shared<HuntSettings> settings = ParamsOf(_paramsService)->Hunts->Settings;
    // A keys hunt is won with its single step. An idol hunt needs the count that StepCompleteAsync
    // has already raised: with 3 steps, 2 gives 3 > 3 and the hunt goes on, while 3 gives 4 > 3
    // and it is won.
    const bool isWon = hunt->StepCompleted &&
                       (settings->Type == HuntType::Keys || hunt->IdolsCount + 1 > int(settings->IdolsSteps.size()));
    return SaveAsync(HuntIndex::Builder(hunt).Completed(isWon).Build());
}

Engine::Ready<> DefaultHuntService::ResetAsync() {
    const Shared<HuntIndex> hunt = Hunt();
    // Clearing the flag below makes a second call stop here, so the special box is owed once per
    // won hunt.
    if (!hunt->Completed) co_return;
    // Both changes go into one update, so the hunt can't be released without its box being owed.
    // StepCompleted stays set, which lets IsStepDue allow the next start.
    co_await _userService.UpdateAsync(Properties::Builder(PlayerOf(_userService))
                                          .HuntIndex(HuntIndex::Builder(hunt).Completed(false).Build())
                                          .OwedBox(Share(OwedBox{hunt->SpecialBoxKey, BoxSourceType::Hunts}))
                                          .Build());
}

// The key is the one chosen by StartIdolsAsync; a step begun by StartKeysAsync sets none.
Engine::Ready<Shared<Box>> DefaultHuntService::IdolBoxAsync() {
    return _boxesService.FindAsync(Hunt()->IdolBoxKey);
}

Engine::Ready<Shared<Box>> DefaultHuntService::SpecialBoxAsync() {
    return _boxesService.FindAsync(Hunt()->SpecialBoxKey);
}

}
