/*
 * Decides which counters of the currency bar are seen and raised, and plays what is earned and
 * spent. An overlay that opens or closes, or a tab change, runs Refresh, which asks the topmost
 * overlay for its needs and hands them to Ordered. Amounts go another way: UpdateAmount sets the
 * number, while Append and Subtract only animate, and only on a counter that is active. A tap
 * leads to the shop, or for dumbbells to a prompt.
 */
#include "screens/hub/collectables_behaviour.h"

#include <algorithm>

#include "common/tabs_service.h"
#include "engine/core/random.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "model/find_by.h"
#include "model/player.h"
#include "model/properties.h"
#include "screens/roulette/not_enough_dumbbells_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(CollectablesBehaviour)

using namespace Models;
using Services::ICollectablesNeeds;

namespace {

bool Contains(const std::vector<CollectableType>& types, CollectableType type) {
    return std::ranges::find(types, type) != types.end();
}

bool IsLesson(const Lumo::IUiService::OverlayRef& overlay) {
    return dynamic_cast<const Services::ILeavesCollectables*>(overlay.Pointer()) != nullptr;
}

}

void CollectablesBehaviour::OnInjectComplete() {
    Context().Ui().OpenListener().Subscribe(*this, &CollectablesBehaviour::Refresh);
    Context().Ui().CloseListener().Subscribe(*this, [this] { Refresh(); });
    _tabsService->TabChangedListener().Subscribe(*this, [this] { Refresh(); });
    const Shared<Properties> player = PlayerOf(Context().User());
    // The numbers start from the player's amounts; afterwards this class changes them only in
    // UpdateAmount.
    for (CollectableView* view : _collectableViews) {
        view->ClickListener().Subscribe(*this, &CollectablesBehaviour::OnClickCollectable);
        view->UpdateValue(player->Collectables.Safe(view->Type()));
    }
    Refresh();
}

// ---- Which counters are seen, and above what

void CollectablesBehaviour::Refresh(Lumo::IUiService::OverlayRef opened) {
    // Dropped first, so that the needs of a screen that is no longer on top can't reorder the bar.
    _needsChanges.Clear();
    if (opened && IsLesson(opened)) return;
    std::vector<Lumo::IUiService::OverlayRef> others = Context().Ui().Overlays();
    std::erase_if(others, IsLesson);
    // When nothing has just opened, the last overlay counts as topmost. With none left, top is
    // null, both casts below give null, and the bar falls back to Ordered({}).
    const Lumo::IUiService::OverlayRef top = opened ? opened : others.empty() ? nullptr : others.back();
    std::erase(others, top);

    // A screen with a bar of its own needs no other.
    const auto* screen = dynamic_cast<const Engine::Behaviour*>(top.Pointer());
    const auto* own = screen ? screen->Object().Find<CollectablesBehaviour>(true) : nullptr;
    if (own && own != this) return Ordered({});

    auto* needs = dynamic_cast<ICollectablesNeeds*>(top.Pointer());
    if (!needs || !needs->NeedsCollectablesAbove(others)) return Ordered({});
    Ordered(needs->NeededCollectables());
    if (auto* changes = needs->NeedsChangedListener())
        _needsChanges = changes->Subscribe(*this, [this, needs] { Ordered(needs->NeededCollectables()); });
}

// Soft and hard counters only change their order here and stay as visible as they were. Given
// SimpleDumbbell and Soft, tickets disappear, dumbbells are shown and raised, soft is raised and
// keys are hidden.
void CollectablesBehaviour::Ordered(const Types& types) {
    const bool hasTraining = Contains(types, CollectableType::SimpleDumbbell) || Contains(types, CollectableType::Keys);
    for (CollectableView* view : _collectableViews) {
        const bool isNeeded = Contains(types, view->Type());
        if (view->Type() == CollectableType::Tickets)
            view->SetWanted(!hasTraining);
        else if (view->Type() == CollectableType::SimpleDumbbell || view->Type() == CollectableType::Keys)
            view->SetWanted(isNeeded);
        view->SetOrder(isNeeded);
    }
}

// Null also stands for a counter that is switched off, so callers skip its effects.
CollectableView* CollectablesBehaviour::FindVisible(CollectableType type) const {
    const auto found = std::ranges::find_if(_collectableViews, [type](const CollectableView* view) {
        return view->Type() == type && view->Object().ActiveSelf();
    });
    return found == _collectableViews.end() ? nullptr : *found;
}

// ---- Amounts

void CollectablesBehaviour::UpdateAmount(CollectableType type, int amount) {
    const auto found = FindBy(_collectableViews, &CollectableView::Type, type);
    if (!found) throw Engine::InvalidOperationException("The currency bar has no counter of that type.");
    found->UpdateValue(amount);
}

// Up to 10 there is an icon for each one. Above that 10 are fixed and a share is added, cut to a
// whole: 55, 550 and 5500 each give 10 + 5 = 15. There is no upper limit: 100000 gives 110.
int CollectablesBehaviour::FetchRenderValue(int amount) {
    if (amount <= 10) return std::max(amount, 0);
    const float part = amount <= 100 ? 0.1f : amount <= 1000 ? 0.01f : 0.001f;
    return 10 + int(float(amount) * part);
}

// The amount has to be in the counter's value already, since Recount starts from the value less
// the amount; before UpdateAmount the number would first drop.
void CollectablesBehaviour::Append(CollectableType type, int amount) {
    CollectableView* view = FindVisible(type);
    if (!view) return;
    const Engine::Vector3 target = view->AppendTarget().Position();
    const int count = FetchRenderValue(amount);
    const float step = count < LowCount ? FlyDelayStepForLowCount : FlyDelayStep;
    // Shared with the icons' callbacks, which can run after this method has returned; whichever
    // icon lands last brings up the total.
    const auto arrived = std::make_shared<int>(0);
    for (int i = 0; i < count; ++i) {
        const Engine::Ref<AppendCollectableView> icon = _appendView.Copy(&*_effectRoot);
        icon->Initialize(type);
        icon->Object().SetLocalPosition({Engine::SharedRandom::Between(-AppendAxisOffset, AppendAxisOffset),
                                         Engine::SharedRandom::Between(-AppendAxisOffset, AppendAxisOffset), 0.0f});
        icon->CompleteListener().Subscribe(*view, [view, arrived, count, amount] {
            view->DoPulseAnim();
            if (++*arrived == count) view->DoFinalValueTextAnim(amount);
        });
        icon->Render(target, FlyDelayPerStart + float(i) * step);
    }
    // For 550 that is 15 icons at 0.0125, so 0.1875 seconds of counting after the delay of 0.65.
    view->Recount(amount, step * float(count), FlySoundDelay);
    Start(PlayCountingAsync(step * float(count)));
}

Engine::Task<> CollectablesBehaviour::PlayCountingAsync(float seconds) {
    co_await Engine::Delay(FlySoundDelay);
    // Stopping it stops it for every count.
    ++_countingsCount;
    _audioTrackService->Play(Services::AudioTrackType::Counting);
    co_await Engine::Delay(seconds);
    // Two overlapping counts bring it to 2; the first to end leaves 1, and the sound goes on till
    // the second ends.
    if (--_countingsCount == 0) _audioTrackService->Stop(Services::AudioTrackType::Counting);
}

void CollectablesBehaviour::Subtract(CollectableType type, int amount) {
    const CollectableView* view = FindVisible(type);
    if (!view) return;
    const Engine::Vector3 target = view->SpendTarget().Position();
    const Engine::Ref<SpendCollectableView> spent = _spendView.Copy(&*_effectRoot);
    spent->Object().SetPosition(target - Engine::Vector3{0.0f, SpendOffset, 0.0f});
    spent->Initialize(type, amount);
    spent->Render(target);
}

// Only a visible keys counter sends a key flying; for other types this ends at once. The key is
// destroyed after its flight, before the caller goes on.
Engine::Task<> CollectablesBehaviour::SubtractAsync(CollectableType type, Engine::Vector3 to) {
    const CollectableView* view = type == CollectableType::Keys ? FindVisible(type) : nullptr;
    if (!view) co_return;
    const Engine::Ref<SpendKeyView> key = _spendKeyView.Copy(&*_effectRoot);
    co_await key->RenderAsync(view->AppendTarget().Position(), to);
    key->Destroy();
}

// ---- Taps

Engine::Task<> CollectablesBehaviour::OnClickCollectable(CollectableType type) {
    // Held until this method ends, so a second tap meanwhile is dropped.
    const auto turn = _leaving.Take();
    if (!turn) co_return;
    if (type == CollectableType::SimpleDumbbell) {
        const auto prompt = co_await Context().Ui().OpenOverlayAsync<NotEnoughDumbbellsOverlay>();
        prompt->ActionListener().Subscribe(*this, &CollectablesBehaviour::CloseAllAsync);
        co_return;
    }
    // Not awaited: the overlays close while the shop tab is being selected.
    Start(CloseAllAsync());
    co_await _tabsService->SelectAsync({.Type = TabType::Shop, .CollectableType = type});
}

Engine::Task<> CollectablesBehaviour::CloseAllAsync() {
    for (const Lumo::IUiService::OverlayRef& overlay : Context().Ui().Overlays())
        co_await overlay->CloseAsync();
}

}
