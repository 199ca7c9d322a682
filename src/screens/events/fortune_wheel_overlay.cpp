/*
 * Takes the player through up to three spins of a reward strip, first free, then for an
 * advertisement, then for gems, and reports when he goes on. RenderWheelAsync draws the winner
 * while it builds the strip, so _rewardIndex and _selectedReward are settled before a button is
 * pressed. A spin handler grants that reward first, then rolls the strip to it and shows it, and
 * after the first two spins builds the next strip. The click handlers share the latch _busy, so
 * one turn runs at a time, and the spin handlers end in a guard that offers the next choice.
 */
#include "screens/events/fortune_wheel_overlay.h"

#include <algorithm>

#include "common/amount_color.h"
#include "engine/core/random.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "framework/ads_service.h"
#include "framework/haptic_service.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "framework/utils/transform_extensions.h"
#include "model/ads.h"
#include "model/box_result.h"
#include "model/event.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/wheel.h"
#include "screens/buying/shop_triple_offer_overlay.h"
#include "screens/rewards/car_research_result_overlay.h"
#include "screens/rewards/car_reward_overlay.h"
#include "screens/rewards/collectable_reward_overlay.h"
#include "services/boxes/boxes_service.h"
#include "services/boxes/boxes_ui_service.h"
#include "services/events/wheel_draw.h"
#include "services/events/wheel_service.h"

namespace Tavren::Ui {

BEHAVIOUR(FortuneWheelOverlay)

using namespace Models;
using Engine::Ready;
using Engine::Ref;
using Engine::Task;
using Engine::Tween;
using Services::AudioTrackType;

namespace {

constexpr float SpinDurationFrom = 5.0f;  // seconds
constexpr float SpinDurationTo = 7.0f;
constexpr float CenterSpinDurationDif = 1.5f;  // less, when it stops near the middle
constexpr float ReturnDuration = 0.2f;
constexpr float RewardItemWidth = 135.0f;  // that of the template
// Serves twice: as the even chance of stopping on either side of the winner, and as half a
// reward's width, which is the winner's edge.
constexpr float BorderThreshold = 0.5f;
// In widths of a reward: the first stop is at least 0.4 * 135 = 54 units from the winner's middle.
constexpr float MinCenterPosition = 0.4f;
constexpr double RewardFxDuration = 1.0;
constexpr float AnimationTriggerZone = 100.0f;
constexpr double AnimationCooldown = 0.1;
constexpr float ArrowAngle = 75.0f;
constexpr float ArrowUpDuration = 0.1f;
constexpr float ArrowDownBaseDuration = 0.1f;
constexpr float ArrowDurationMod = 2.0f;
// A share of the spin's time, from 0 to 1, not a speed.
constexpr float SpeedThreshold = 0.5f;

}

FortuneWheelOverlay::FortuneWheelOverlay() = default;
FortuneWheelOverlay::~FortuneWheelOverlay() = default;

void FortuneWheelOverlay::OnInjectComplete() {
    _spinButton->ClickListener().Subscribe(*this, &FortuneWheelOverlay::OnSpinClick);
    _adButton->ClickListener().Subscribe(*this, &FortuneWheelOverlay::OnAdClick);
    _purchaseButton->ClickListener().Subscribe(*this, &FortuneWheelOverlay::OnPurchaseClick);
    Context().User().UpdateListener().Subscribe(*this, [this] { RenderPrice(); });
}

Task<> FortuneWheelOverlay::RenderAsync(Shared<RaceRewardsContext> args) {
    const int place = RaceResultExtensions::AsPlayerPlace(*args->Result);
    const Shared<Chain> step = args->Result->Chain;
    if (args->Result->EventResult) _event = args->Result->EventResult->Socket;
    Offer(Choice::None);
    _rewardFx->SetActive(false);
    // No button is on offer at this point, so a player who did not pass has to be sent on from
    // here.
    if (!step || !ChainExtensions::IsPassed(*step, place)) co_return co_await OnCloseClick();
    _placesView->Render(place);
    co_await RenderWheelAsync();
    Offer(Choice::Spin);
}

// ---- What the player can do

void FortuneWheelOverlay::Offer(Choice choice) {
    _spinButton->Object().SetActive(choice == Choice::Spin);
    _adButton->Object().SetActive(choice == Choice::Ad);
    _purchaseButton->Object().SetActive(choice == Choice::Purchase);
    // Closing is possible beside Ad, Purchase and Leave, but not before the free spin is used or
    // while the strip moves.
    _closeButton->Object().SetActive(choice != Choice::None && choice != Choice::Spin);
}

int FortuneWheelOverlay::Price() const {
    return ParamsOf(Context().Params())->Wheel->Settings->AdditionalSpinCount;
}

void FortuneWheelOverlay::RenderPrice() {
    const int price = Price();
    const bool isFree = price < 1;
    // A price below 1 counts as free and is never checked against the player's gems.
    const bool isEnough = isFree || PlayerOf(Context().User())->Collectables.Enough({{CollectableType::Hard, price}});
    _purchaseButtonText->SetText(isFree ? Context().Localization().GetString("free") : std::to_string(price));
    _purchaseButtonText->SetColor(AmountColor(isEnough));
}

// What a spin wins is the player's before the strip moves. Whatever fails, he can leave.

Task<> FortuneWheelOverlay::OnSpinClick() {
    auto turn = _busy.Take();
    if (!turn) co_return;
    // Stays Leave until the next strip is complete, so a failure halfway offers only the close
    // button and no spin on a half-built strip.
    Choice next = Choice::Leave;
    // Runs on every way out, exceptions included. The latch is released before the buttons appear,
    // so the first click on them is not lost.
    const Engine::ScopeGuard done([&] {
        turn.Release();
        Offer(next);
    });
    Offer(Choice::None);
    // Has to be asked before the reward is granted; afterwards a won car could already be among
    // the player's cars.
    const bool isNewCar = IsNewCar();
    co_await PayFirstSpinAsync();
    co_await SpinAsync(isNewCar);
    co_await RenderWheelAsync();
    next = Choice::Ad;
}

// Together with the event's next step, so that the race can't be won again for it.
Ready<> FortuneWheelOverlay::PayFirstSpinAsync() {
    co_await _wheelService->ApplyRewardAsync(_selectedReward);
    const Shared<Properties> player = PlayerOf(Context().User());
    // The event is written back only if the player still has a socket with its id; otherwise the
    // reward alone is granted.
    if (!_event || std::ranges::count(player->EventsSockets, _event->Id, &EventSocket::Id) == 0) co_return;
    co_await Context().User().UpdateAsync(Properties::Builder(player).EventsSocket(_event).Build());
}

Task<> FortuneWheelOverlay::OnAdClick() {
    auto turn = _busy.Take();
    if (!turn) co_return;
    Choice next = Choice::Ad;
    const Engine::ScopeGuard done([&] {
        turn.Release();
        Offer(next);
    });
    // Without a completed advertisement nothing is granted, and the guard offers the same choice
    // again.
    if (!co_await Context().Ads().RewardedAsync(std::make_shared<const Services::SpinWheelReward>())) co_return;
    next = Choice::Leave;
    Offer(Choice::None);
    const bool isNewCar = IsNewCar();
    // Granted before waiting for the advertisement to close, so the win does not depend on what
    // happens during that wait.
    co_await _wheelService->ApplyRewardAsync(_selectedReward);
    co_await Context().Ads().ClosedAsync();
    co_await SpinAsync(isNewCar);
    co_await RenderWheelAsync();
    next = Choice::Purchase;
}

Task<> FortuneWheelOverlay::OnPurchaseClick() {
    auto turn = _busy.Take();
    if (!turn) co_return;
    Choice next = Choice::Purchase;
    const Engine::ScopeGuard done([&] {
        turn.Release();
        Offer(next);
    });
    const int price = Price();
    const bool isNewCar = IsNewCar();
    // When the payment does not go through, the missing gems are offered instead: at a price of 50
    // with 20 owned, 30 are missing. The guard then leaves Purchase on offer.
    if (!co_await _wheelService->TryCompleteNextSpinAsync(price, _selectedReward))
        co_return co_await OpenGemsOfferAsync(price -
                                              PlayerOf(Context().User())->Collectables.Safe(CollectableType::Hard));
    next = Choice::Leave;
    Offer(Choice::None);
    co_await SpinAsync(isNewCar);
    // OnCloseClick takes the same latch and would return at once if this turn still held it.
    turn.Release();
    co_await OnCloseClick();
}

Task<> FortuneWheelOverlay::OpenGemsOfferAsync(int missing) {
    const Ref<ShopTripleOfferOverlay> offer =
        co_await Context().Ui().OpenOverlayAsync<ShopTripleOfferOverlay>(Share(NotEnoughContext{missing}));
    // After a purchase the whole handler runs again, so price and balance are read afresh. The
    // subscription lasts no longer than the offer.
    offer->ResultListener()
        .Subscribe(*this, [this](bool isBought) { return isBought ? OnPurchaseClick() : Task<>(); })
        .Until(*offer);
}

Task<> FortuneWheelOverlay::OnCloseClick() {
    // Held until the end, so a second click during closing can't emit the continuation twice.
    const auto turn = _busy.Take();
    if (!turn) co_return;
    co_await CloseAsync();
    _onContinueSubject.Emit({false, TabType::Events});
}

// ---- The strip

Task<> FortuneWheelOverlay::RenderWheelAsync() {
    const int cups = PlayerOf(Context().User())->Collectables.Safe(CollectableType::Cups);
    List<WheelValuePool> pools = ParamsOf(Context().Params())->Wheel->Values;
    // Pools without a reward, or not available at the player's cups, go before the draw, so that
    // the winning index counts only what the strip will show.
    std::erase_if(pools, [&](const auto& pool) { return !pool->Reward || !WheelExtensions::Available(*pool, cups); });
    _rewardIndex = Services::WheelDraw::RewardIndex(int(pools.size()));
    const List<WheelValuePool> order =
        Services::WheelDraw::SortedValues(pools, Services::WheelDraw::Reward(pools), _rewardIndex);

    Utils::TransformExtensions::Clear(_rewardsParent.Get(), true);
    _rewardViews.clear();
    // TickArrow begins at the index after this one, so the first reward on the strip never moves
    // the arrow.
    _lastTriggerIndex = 0;
    _scrollRect->SetOffset({});
    for (int i = 0; i < int(order.size()); ++i) {
        const WheelValuePool& pool = *order[std::size_t(i)];
        const Shared<EventReward> reward = co_await _wheelService->ToEventRewardAsync(pool.Reward);
        // The overlay may have gone during the wait; its views must not be touched then.
        if (!IsAlive()) co_return;
        const Ref<WheelRewardView> view = _rewardTemplate.Copy(_rewardsParent.Get());
        // Legendary goes before the alternating look. Since i counts from 0, the first reward is
        // Odd and the second Even.
        view->Render(reward, pool.IsLegendary ? WheelRewardView::ViewType::Legendary
                             : i % 2 == 1     ? WheelRewardView::ViewType::Even
                                              : WheelRewardView::ViewType::Odd);
        _rewardViews.push_back(view);
        // Keeps the very reward that the winning view shows, so what is granted later matches what
        // the arrow stops at.
        if (i == _rewardIndex) _selectedReward = reward;
    }
}

// In the units of the strip, which may be shown larger.
float FortuneWheelOverlay::PlaceOf(const Engine::SceneObject& object) const {
    return _scrollRect->Viewport().PointToLocal(object.Position()).X;
}

Task<> FortuneWheelOverlay::SpinAsync(bool isNewCar) {
    _rewardFx->SetActive(false);
    co_await SpinWheelAsync();
    _rewardFx->SetActive(true);
    _audioTrackService->Play(AudioTrackType::Congrats);
    // Leaves the effect visible for a second before a reward screen opens over it.
    co_await Engine::Delay(RewardFxDuration);
    if (!IsAlive()) co_return;
    co_await ShowRewardAsync(isNewCar);
    _rewardFx->SetActive(false);
}

// It stops beside the winner's middle, and glides there.
Task<> FortuneWheelOverlay::SpinWheelAsync() {
    const Engine::SceneObject& winner = _rewardViews.at(std::size_t(_rewardIndex))->Object();
    // Shifts the strip by the gap between arrow and winner: at offset 0, with the arrow at 400 and
    // the winner at 4000, the target is -3600.
    const float target = _scrollRect->Offset().X + PlaceOf(*_arrowObject) - PlaceOf(winner);
    const float distance = Engine::SharedRandom::Between(MinCenterPosition, 1.0f);
    // A positive offset stops the strip short of the winner, a negative one carries it past.
    const float offset = Engine::SharedRandom::Between(0.0f, 1.0f) > BorderThreshold ? distance : -distance;
    // Below half a width the strip stops on the winner itself and takes 3.5 to 5.5 seconds;
    // otherwise it stops beyond the winner's edge after 5 to 7.
    _spinDuration = Engine::SharedRandom::Between(SpinDurationFrom, SpinDurationTo) -
                    (distance < BorderThreshold ? CenterSpinDurationDif : 0.0f);
    _spinStartAt = Engine::Time::Game();
    _audioTrackService->Play(AudioTrackType::FortuneWheelSpinStart);
    co_await MoveAsync(target + offset * RewardItemWidth, _spinDuration, &_moveEase.Get());
    co_await MoveAsync(target, ReturnDuration, nullptr);
}

Task<> FortuneWheelOverlay::MoveAsync(float x, float seconds, const Engine::Curve* ease) {
    // Both the long roll and the short glide back go through here, so the arrow is checked in
    // each. A null ease leaves the tween's default.
    Tween move = Tween::MoveAnchored(_scrollRect->Content(), Engine::Axis::X, x, seconds);
    if (ease) move.Ease(*ease);
    move.OnUpdate(*this, &FortuneWheelOverlay::TickArrow);
    return move.Finished();
}

// Each reward that comes by pushes the arrow aside, up to the winner.
void FortuneWheelOverlay::TickArrow() {
    const float arrow = PlaceOf(*_arrowObject);
    // Starts after the last reward that counted, so each one pushes the arrow at most once, and
    // stops at the winner even if later rewards come near.
    for (int i = _lastTriggerIndex + 1; i <= _rewardIndex; ++i) {
        const float gap = PlaceOf(_rewardViews[std::size_t(i)]->Object()) - RewardItemWidth / 2.0f - arrow;
        // The gap runs from the arrow to the reward's left edge. With the arrow at 400 and a
        // middle at 500 it is 500 - 67.5 - 400 = 32.5, which counts. Rewards that slipped past
        // between two updates are skipped.
        if (gap <= 0.0f || gap > AnimationTriggerZone) continue;
        _lastTriggerIndex = i;
        const float progress = float(Engine::Time::Game() - _spinStartAt) / _spinDuration;
        // In the second half the tilt grows with the time gone: 0.25 seconds at the halfway point,
        // 0.5 at the end of the roll.
        return AnimateArrow(progress < SpeedThreshold ? ArrowDownBaseDuration : progress / ArrowDurationMod);
    }
}

void FortuneWheelOverlay::AnimateArrow(float tiltSeconds) {
    const double now = Engine::Time::Game();
    // At most one push in 0.1 seconds, which also limits the sound and the haptic tap. A reward
    // turned away here is already counted and is not tried again.
    if (now - _lastAnimate < AnimationCooldown) return;
    _lastAnimate = now;
    // A push may come while the last is still playing; two sequences must not turn the same arrow.
    _arrowSequence.Kill();
    _arrowSequence = Engine::Sequence(*this)
                         .Append(Tween::Rotate(_arrowObject, {0.0f, 0.0f, ArrowAngle}, tiltSeconds))
                         .Append(Tween::Rotate(_arrowObject, {}, ArrowUpDuration));
    Context().Haptic().Accumulate(Lumo::DefaultTapClip());
    _audioTrackService->Play(AudioTrackType::FortuneWheelSpinClick);
}

// ---- What it has won

bool FortuneWheelOverlay::IsNewCar() const {
    // Also true for a reward without a car, so ShowRewardAsync checks the type and CarId before
    // relying on it.
    return std::ranges::none_of(PlayerOf(Context().User())->Cars,
                                [&](const Shared<Car>& car) { return car->Id == _selectedReward->CarId; });
}

Task<> FortuneWheelOverlay::ShowRewardAsync(bool isNewCar) {
    // Holds on to this win while the screens are open, independent of the member that the next
    // strip overwrites.
    const Shared<EventReward> reward = _selectedReward;
    if (reward->Type == EventRewardType::Box && reward->BoxId) {
        const Shared<BoxResult> box =
            co_await _boxesService->ApplyAsync(co_await _boxesService->FindAsync(*reward->BoxId));
        co_await _boxesUiService->OpenAsync(
            BoxResultContext::Builder().Result(box).SourceType(BoxSourceType::FortuneWheel).Build(),
            Lumo::OpenType::Stack);
    } else if (reward->Type == EventRewardType::Car && reward->CarId && isNewCar) {
        const auto screen = co_await Context().Ui().OpenOverlayAsync<CarResearchResultOverlay>(
            Share(CarResearchResultContext{*reward->CarId}));
        co_await screen->ClosedAsync();
    } else if (reward->Type == EventRewardType::Car && reward->CarId) {
        // The reward is already granted, so the count before it is worked out backwards: 12 now
        // with 5 won is shown as 7 to 12. A missing count shows no change.
        const List<Car> cars = PlayerOf(Context().User())->Cars;
        const Shared<Car> car = FindBy(cars, &Car::Id, *reward->CarId);
        const auto screen = co_await Context().Ui().OpenOverlayAsync<CarRewardOverlay>(
            Share(CarRewardResult{car, true, car->Count - reward->Count.value_or(0), car->Count}));
        co_await screen->ClosedAsync();
    } else if (reward->Collectable && reward->Collectable->Amount != 0) {
        const auto screen =
            co_await Context().Ui().OpenOverlayAsync<CollectableRewardOverlay>(Share(*reward->Collectable));
        co_await screen->ClosedAsync();
    }
}

}
