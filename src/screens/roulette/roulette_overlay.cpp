/*
 * Runs the workout screen: it shows either the spin button or the lock panel, depending on whether
 * the rest is over, and carries out what a tap on them asks for. A spin pays first and then plays
 * the light, the flights and the new score; an ad or gems shorten the rest. These three handlers
 * share one latch, so one of them runs at a time, and a finished one renders the screen anew.
 * While the panel is up, a timer updates it and brings the button back when the time has passed.
 */
#include "screens/roulette/roulette_overlay.h"

#include "engine/input/input.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "framework/analytics_service.h"
#include "framework/haptic_service.h"
#include "framework/user_service.h"
#include "model/ads.h"
#include "model/analytics_events.h"
#include "model/params.h"
#include "model/pilot.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "screens/buying/buy_product.h"
#include "screens/rewards/pilot_upgrade_result_overlay.h"
#include "screens/roulette/not_enough_dumbbells_overlay.h"
#include "screens/roulette/roulette_info_overlay.h"
#include "services/garage/pilot_service.h"
#include "services/progress/virtual_time_service.h"
#include "services/roulette/roulette_service.h"

namespace Tavren::Ui {

BEHAVIOUR(RouletteOverlay)

using namespace Models;
using Engine::Ready;
using Engine::Ref;
using Engine::Task;
using Engine::Tween;

void RouletteOverlay::OnInjectComplete() {
    _infoButton->ClickListener().Subscribe(*this,
                                           [this] { return Context().Ui().OpenOverlayAsync<RouletteInfoOverlay>(); });
    _spinButtonView->SpinListener().Subscribe(*this, &RouletteOverlay::OnSpinClick);
    _lockView->AdsClickListener().Subscribe(*this, &RouletteOverlay::OnAdsClick);
    _lockView->HardClickListener().Subscribe(*this, &RouletteOverlay::OnHardClick);
}

// Gives a fresh index for a player who has none, so callers can read its fields without a null
// check. The fresh one is not stored in the player.
Shared<RouletteIndex> RouletteOverlay::Index() const {
    const Shared<RouletteIndex> index = PlayerOf(Context().User())->RouletteIndex;
    return index ? index : Share(RouletteIndex());
}

// Negative once the rest is over. Exactly zero still counts as resting in RenderAsync, Tick and
// OnHardClick alike, so keep the three comparisons the same.
Engine::Duration RouletteOverlay::TimeLeft() const {
    return Index()->NextSpinAvailableAt - _timeService->Current();
}

Task<> RouletteOverlay::RenderAsync(Shared<RouletteContext> args) {
    _lastArgs = args;
    const Engine::Duration timeLeft = TimeLeft();
    const bool isAvailable = timeLeft < Engine::Duration();
    const auto placement = std::make_shared<const Services::SpeedUpPilotTrainingReward>();
    _placement = placement;
    _itemsView->Refresh();
    _pilotView->Play(CharacterState::None);
    // Stops the old timer before the awaits below, so that it does not tick into a half-done
    // render. It is set again at the end if the pilot was still resting at the start.
    _interval.Clear();
    _spinButtonView->SetActive(isAvailable);
    _lockView->Object().SetActive(!isAvailable);
    co_await _itemsView->RenderAsync(args);
    co_await _metaScoreView->RenderAsync();
    if (isAvailable) co_return co_await _spinButtonView->RenderAsync();

    co_await _lockView->RenderAsync(timeLeft);
    Context().Analytics().Event(Services::RewardedOffer(*placement));
    _interval = Engine::Every(LoopInterval, [this] { Tick(); }).Until(*this);
}

void RouletteOverlay::Tick() {
    const Engine::Duration timeLeft = TimeLeft();
    if (timeLeft < Engine::Duration())
        Refresh();
    else
        _lockView->Refresh(timeLeft);
}

// ---- A workout

Task<> RouletteOverlay::OnSpinClick() {
    const auto turn = _busy.Take();
    if (!turn) co_return;
    if (!co_await _rouletteService->HasEnoughAsync()) co_return co_await OpenNotEnoughDumbbellsAsync();
    const PilotUpgradeResultContext result = co_await SpinAsync();
    if (!IsAlive()) co_return;
    Refresh();
    co_await Context().Ui().OpenOverlayAsync<PilotUpgradeResultOverlay>(Share(result));
}

Task<> RouletteOverlay::OpenNotEnoughDumbbellsAsync() {
    const Ref<NotEnoughDumbbellsOverlay> prompt = co_await Context().Ui().OpenOverlayAsync<NotEnoughDumbbellsOverlay>();
    // OnSpinClick gives up its latch once the prompt is open; the answer to the prompt comes
    // later, through this subscription.
    prompt->ActionListener().Subscribe(*this, [this] { return CloseAsync(); }).Until(*prompt);
}

// Everything is paid and the pilot has his skill before the light begins to run.
Task<PilotUpgradeResultContext> RouletteOverlay::SpinAsync() {
    const Engine::InputGuard guard;
    _spinButtonView->SetSpinning(true);
    const Engine::ScopeGuard rest([this] { _spinButtonView->SetSpinning(false); });
    // Has to come before PayAsync, which upgrades the pilot: FlyAsync counts up from the old
    // skill.
    const Shared<Pilot> before = co_await _pilotService->CurrentAsync();
    const List<RouletteItemContext> results = co_await _rouletteService->RewardsAsync();
    const Shared<Pilot> after = co_await PayAsync(results);
    _pilotView->Play(CharacterState::UseDumbbells);
    co_await _itemsView->PlayAsync(results);
    co_await FlyAsync(results, before);
    co_await _metaScoreView->RenderAsync(after);
    co_return PilotUpgradeResultContext{before, after};
}

// A free spin goes first, and dumbbells are spent when there is none. The analytics event belongs
// to the paid case alone, while ApplySpinAsync ends both.
Ready<Shared<Pilot>> RouletteOverlay::PayAsync(List<RouletteItemContext> results) {
    const Shared<RouletteIndex> index = Index();
    const Shared<Pilot> after = co_await _pilotService->UpgradeAsync(results);
    if (index->FreeSpinCount > 0) {
        co_await _rouletteService->SpendFreeSpinAsync();
    } else {
        co_await _rouletteService->SpendDumbbellsAsync();
        const int price = (co_await _rouletteService->SpinCostAsync()).Safe(CollectableType::SimpleDumbbell);
        Context().Analytics().Event(Services::MetaRouletteSpinning(index->SpinCount, price));
    }
    co_await _rouletteService->ApplySpinAsync();
    co_return after;
}

// What was won flies from its places into the pilot's skills.
Task<> RouletteOverlay::FlyAsync(List<RouletteItemContext> results, Shared<Pilot> before) {
    std::vector<Task<>> flights;
    // Indexed by surface, so a surface with a value above 3 would need a longer array.
    float points[4] = {};
    int score = before->DisplayMetaScore();
    // Both sums run on from result to result: a skill of 10.4 with wins of 2 and 3 on one surface
    // shows 12 and then 15, and a score of 100 shows 102 and then 105. A result without a place on
    // the ring gets no flight and no delay, yet its points count in the flights after it.
    for (const Shared<RouletteItemContext>& result : results) {
        RouletteItemView* place = _itemsView->ItemAt(result->Index);
        const SurfaceType surface = result->Value.Surface;
        float& won = points[std::size_t(surface)];
        won += float(result->Value.Count);
        score += result->Value.Count;
        const int total = Engine::RoundHalfEven(PilotExtensions::SurfaceMetaScore(*before, surface) + won);
        if (place)
            flights.push_back(
                FlyAsync(*place, surface, std::to_string(total), score, FlightDelay * float(flights.size())));
    }
    co_await Engine::WhenAll(std::move(flights));
}

// The text comes by value because the coroutine sleeps before it uses it. Flights start one delay
// apart and last equally long, so they land in order and the score on screen climbs.
Task<> RouletteOverlay::FlyAsync(RouletteItemView& from, SurfaceType surface, std::string total, int score,
                                 float delay) {
    co_await Engine::Delay(delay);
    if (!IsAlive()) co_return;
    const Ref<Engine::Image> skill = _flyingSkill.Copy(_flights.Get());
    skill->SetSprite(from.Icon());
    skill->Object().SetPosition(from.Object().Position());
    Engine::SceneObject& target = _metaScoreView->GetParamContainer(surface);
    Tween::Scale(skill, 0.6f, FlightDuration).Ease(Engine::Ease::InQuad);
    co_await Tween::Move(skill, target.Position(), FlightDuration).Ease(Engine::Ease::InBack).Finished();
    skill->Object().Destroy();
    if (!IsAlive()) co_return;
    Context().Haptic().Vibrate(Lumo::DefaultCollapseClip());
    _metaScoreView->SetScore(score);
    co_await MetaScoreView::UpgradeTextWithPunch(target, _metaScoreView->GetParamText(surface), std::move(total));
}

// ---- Shorter rests

Task<> RouletteOverlay::OnAdsClick() {
    const auto turn = _busy.Take();
    if (!turn) co_return;
    if (co_await Context().Ads().RewardedAsync(_placement)) co_await _rouletteService->AccelerateNextSpinAsync();
    // Waited for with or without a reward, so the latch holds and the refresh comes after the ad
    // has closed.
    co_await Context().Ads().ClosedAsync();
    if (IsAlive()) Refresh();
}

Task<> RouletteOverlay::OnHardClick() {
    const auto turn = _busy.Take();
    if (!turn) co_return;
    const Engine::Duration timeLeft = TimeLeft();
    if (timeLeft < Engine::Duration()) co_return Refresh();  // has ended since the tap
    // Worked out from the time left at the tap, by the same formula as the number on the button,
    // which may be slightly older.
    const int price = ValuesExtensions::HardByDuration(*ParamsOf(Context().Params())->Values->Default, timeLeft);
    if (!co_await HasGemsAsync(Context(), price, GemsPrompt::Notice)) co_return;
    co_await _rouletteService->TryCompleteNextSpinAsync(price);
    Refresh();
}

}
