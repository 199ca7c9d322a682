/*
 * Leads box results through the result screen and pays what they hold. Each box is noted as
 * pending, shown, paid and then cleared, and the next one waits until its screens have closed. An
 * Opening carries the state that ShowAsync shares with the screen's callbacks, and its Paid lets
 * only the first payment through. Choices take another path: they are written to the player as
 * soon as they are made. The pilot is compared before the first box and after the last, so that
 * several boxes lead to one upgrade screen. ResumeAsync settles pending boxes first and then shows
 * the owed ones.
 */
#include "screens/boxes/default_boxes_ui_service.h"

#include <algorithm>
#include "base/audio_track_service.h"

#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "framework/ads_service.h"
#include "framework/haptic_service.h"
#include "framework/logger_service.h"
#include "model/ads.h"
#include "model/analytics_events.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/pilot.h"
#include "model/player.h"
#include "model/properties.h"
#include "screens/boxes/box_result_overlay.h"
#include "screens/buying/buy_product.h"
#include "screens/rewards/car_research_result_overlay.h"
#include "screens/rewards/pilot_upgrade_result_overlay.h"
#include "services/boxes/boxes_service.h"
#include "services/garage/pilot_service.h"

namespace Tavren::Services {

using namespace Models;
using Engine::Ready;
using Engine::Task;
using Ui::BoxResultOverlay;
using Ui::BoxResultState;

namespace {
constexpr double ResumeDelay = 0.7;  // seconds in which the loading screen makes room
}

// Shared between ShowAsync and the callbacks of the screen, so it can outlive that screen. Screen
// is a handle for this reason and has to be looked up again after a wait, since the player may
// have closed the overlay meanwhile.
struct DefaultBoxesUiService::Opening {
    Shared<BoxResultContext> Context;
    Engine::Handle<BoxResultOverlay> Screen;
    List<CarRewardResult> CarSteps;
    Shared<BoxRewardResult> Bonus;  // null: none
    // Goes up with each choice, even when PersistRewards is off and nothing is saved.
    int PaidChoices = 0;
    // Begun by the first PayAsync; its decision about the bonus stands and later calls return at
    // once.
    Engine::Once Paid;
    Task<> NewCar;  // the screen that presents the bonus, until it has closed
};

DefaultBoxesUiService::DefaultBoxesUiService(Lumo::IContext& context, IBoxesService& boxesService,
                                             IPilotService& pilotService, IAudioTrackService& audioTrackService,
                                             Lumo::IAnalyticsService& analyticsService)
    : _context(context),
      _boxesService(boxesService),
      _pilotService(pilotService),
      _audioTrackService(audioTrackService),
      _analyticsService(analyticsService) {}

// ---- One box, several, those that are owed. What has become of the pilot is shown once, behind the last.

Task<> DefaultBoxesUiService::OpenAsync(Shared<BoxResultContext> context, Lumo::OpenType openType) {
    return OpenAsync(List<BoxResultContext>{std::move(context)}, openType);
}

Task<> DefaultBoxesUiService::OpenAsync(List<BoxResultContext> contexts, Lumo::OpenType openType) {
    const auto isOwed = [this](const Shared<BoxResultContext>& context) {
        return std::ranges::any_of(PlayerOf(_context.User())->OwedBoxes, [&](const Shared<OwedBox>& owed) {
            return owed->Id == context->Result->Box->Id && owed->SourceType == context->SourceType;
        });
    };
    // Taken before any box is paid, as this is what the upgrade screen compares with.
    const Shared<Pilot> before = co_await _pilotService.CurrentAsync();
    // Remembers which boxes were owed at the start. One that wasn't is shown in any case; one that
    // was is skipped if it is no longer owed at its turn. With A and B both owed, and B opened
    // while A was on the screen, B is passed over.
    List<BoxResultContext> owed = contexts;
    std::erase_if(owed, [&](const auto& context) { return !isOwed(context); });
    for (const Shared<BoxResultContext>& context : contexts) {
        // A purchase that was made on top of an earlier one has opened it.
        if (std::ranges::find(owed, context) != owed.end() && !isOwed(context)) continue;
        co_await ShowAsync(context, openType);
    }
    co_await ShowPilotUpgradeAsync(before);
}

// Each is looked up when its turn has come: somebody else may have opened it meanwhile.
Task<> DefaultBoxesUiService::OpenOwedAsync(Lumo::OpenType openType) {
    const Shared<Pilot> before = co_await _pilotService.CurrentAsync();
    while (const Shared<BoxResultContext> context = co_await _boxesService.NextOwedAsync())
        co_await ShowAsync(context, openType);
    co_await ShowPilotUpgradeAsync(before);
}

Task<> DefaultBoxesUiService::ResumeAsync() {
    // Later calls do nothing, so the pending boxes are settled by one run only.
    if (!_resumed.Begin()) co_return;
    try {
        // Boxes whose screen didn't reach its payment are settled here without being shown again.
        while (co_await _boxesService.HasPendingAsync())
            co_await _boxesService.PersistPendingAsync();
    } catch (...) {
        _context.Logger().Error(std::current_exception());  // it is tried again at the next start
    }
    // Also reached after a failure above, so a box that can't be settled doesn't hold back the
    // owed ones. Asking first spares a player without owed boxes the delay.
    if (!co_await _boxesService.NextOwedAsync()) co_return;
    {
        // The block ends the guard before the first box opens; otherwise the player couldn't tap
        // on it.
        const Engine::InputGuard guard;
        co_await Engine::Delay(ResumeDelay);
    }
    co_await OpenOwedAsync(Lumo::OpenType::Stack);
}

Task<> DefaultBoxesUiService::ShowPilotUpgradeAsync(Shared<Pilot> before) {
    // Take a purchase on top of a result screen that opens another box. When the inner run ends,
    // _openings is still 1 and it leaves here. The outer run ends with 0 and compares its older
    // pilot, so its screen covers the gains of both.
    if (_openings > 0) co_return;  // the one below shows it
    const Shared<Pilot> after = co_await _pilotService.CurrentAsync();
    // Differences within this tolerance count as no upgrade, so rounding alone doesn't bring up
    // the screen.
    if (PilotExtensions::EqualsSurfaces(*before, *after, 1e-10)) co_return;
    const auto overlay = co_await _context.Ui().OpenOverlayAsync<Ui::PilotUpgradeResultOverlay>(
        Share(PilotUpgradeResultContext{before, after}));
    co_await overlay->ClosedAsync();
}

// ---- The result screen

Task<> DefaultBoxesUiService::ShowAsync(Shared<BoxResultContext> context, Lumo::OpenType openType) {
    // The reference stays valid through all the waits, because the coroutine holds the context by
    // value.
    const BoxResult& result = *context->Result;
    // The screen closes all others: those with boxes pay them before this one is pending.
    if (openType == Lumo::OpenType::Single && _openings > 0) co_await _context.Ui().CloseAsync();
    ++_openings;
    // Counts down on every way out, exceptions included. A count left above 0 would keep the
    // upgrade screen from ever showing again.
    const Engine::ScopeGuard ended([this] { --_openings; });
    // Only boxes that don't come from a slot get their serial number and their event here.
    if (context->SourceType != BoxSourceType::Socket) {
        co_await _boxesService.IncrementBoxSerialNumberAsync();
        _analyticsService.Event(MetaBoxCompleteOpen(result.Box->Id, context->OpenType, context->SourceType));
    }
    // Noted before the screen opens. If the game ends while the player is looking at it,
    // ResumeAsync finds the box at the next start and settles it.
    co_await _boxesService.SetPendingAsync(result.Box->Id, context->SourceType, context->SocketId);

    const auto opening = std::make_shared<Opening>();
    opening->Context = context;
    List<BoxSurfaceRewardResult> pilotSteps;
    List<BoxRewardStepResult> choiceSteps;
    // Sorts the steps by how the screen presents them. A step with choices goes to the choices,
    // and one that has a Reward as well is sorted by that too. Rewards that are neither car nor
    // surface get no step of their own; collectables reach the screen directly from the result.
    for (const Shared<BoxRewardStepResult>& step : result.Steps) {
        if (!step->Choices.empty()) choiceSteps.push_back(step);
        if (!step->Reward) continue;
        // A reward of the pool itself is the bonus. It is kept out of the ordinary steps because
        // it still has to be earned by an advertisement or bought.
        if (step->Pool->Reward) {
            if (!opening->Bonus) opening->Bonus = step->Reward;
        } else if (step->Reward->Type == BoxRewardType::Car) {
            opening->CarSteps.push_back(step->Reward->Car);
        } else if (BoxRewardTypeExtensions::IsSurfaceType(step->Reward->Type)) {
            pilotSteps.push_back(step->Reward->Surface);
        }
    }

    _audioTrackService.Play(AudioTrackType::BoxAppear);
    const auto screen = co_await _context.Ui().OpenOverlayAsync<BoxResultOverlay>(context, openType);
    opening->Screen = screen;
    screen->Initialize({result.Collectables.begin(), result.Collectables.end()}, opening->CarSteps,
                       std::move(pilotSteps), std::move(choiceSteps));
    screen->SetState(BoxResultState::WaitingForInitialAction);
    Subscribe(opening, *screen);
    // The callbacks do their work during this wait. The box counts as open until the function
    // returns, also for the runs nested in it.
    co_await screen->ClosedAsync();
    co_await PayAsync(opening, false);  // however it was closed
    // Without this wait the next box or the pilot's upgrade could open on top of the new car.
    co_await opening->NewCar;
}

// Each callback holds the Opening by its shared pointer, and each subscription is bound to the
// screen, so none of them fires for a screen that is gone.
void DefaultBoxesUiService::Subscribe(const OpeningPtr& opening, BoxResultOverlay& screen) {
    const auto sound = [&](Engine::Stream<Engine::Unit>& signal, AudioTrackType track) {
        signal.Subscribe(screen, [this, track] { _audioTrackService.Play(track); });
    };
    sound(screen.BoxAppearedListener(), AudioTrackType::BoxIdle);
    sound(screen.BoxOpenListener(), AudioTrackType::BoxOpen);
    sound(screen.BoxStepAppearingListener(), AudioTrackType::BoxResultCard);
    sound(screen.NewCarStepListener(), AudioTrackType::Congrats);
    screen.BoxOpenListener().Subscribe(screen, [this] { _context.Haptic().Vibrate(Lumo::DefaultCollapseClip()); });
    screen.BoxStepAppearingListener().Subscribe(screen, [this] { _context.Haptic().Vibrate(Lumo::DefaultTapClip()); });

    screen.ReadyToCheckBonusListener().Subscribe(screen, [this, opening] { return CheckBonusReward(opening); });
    screen.BonusAdClickListener().Subscribe(screen, [this, opening] { return OnBonusRewardAdClick(opening); });
    screen.BonusPurchaseClickListener().Subscribe(screen, [this, opening] { return OnBonusPurchaseClick(opening); });
    // Turning the bonus down pays the rest of the box at once. The call that follows the closing
    // then finds Paid begun and does nothing.
    screen.DiscardBonusListener().Subscribe(screen, [this, opening] { return PayAsync(opening, false); });
    screen.ChoiceSurfaceListener().Subscribe(
        screen, [this, opening](Shared<BoxSurfaceRewardResult> chosen) { return OnChoiceClick(opening, chosen); });
    screen.ChoiceCarListener().Subscribe(
        screen, [this, opening](Shared<CarRewardResult> chosen) { return OnChoiceClick(opening, chosen); });
}

// The box as it was rolled: choices have been paid when they were made.
Ready<> DefaultBoxesUiService::PayAsync(OpeningPtr opening, bool applyReward) {
    // The first caller decides. After a watched advertisement the box is paid with true, and the
    // later call with false from ShowAsync changes nothing.
    if (!opening->Paid.Begin()) co_return;
    // Without PersistRewards nothing is written, but the pending note is still cleared below.
    if (opening->Context->PersistRewards)
        co_await _boxesService.PersistAsync(
            co_await _boxesService.DecideAsync(opening->Context->Result, opening->PaidChoices), applyReward);
    const BoxResultContext& context = *opening->Context;
    // Comes last, so an interruption or an exception during the payment leaves the note in place
    // for ResumeAsync.
    co_await _boxesService.ResetPendingAsync(context.Result->Box->Id, context.SourceType, context.SocketId);
}

// ---- The bonus step

Task<> DefaultBoxesUiService::CheckBonusReward(OpeningPtr opening) {
    const Shared<BoxRewardResult> bonus = opening->Bonus;
    const bool isCar = bonus && bonus->Type == BoxRewardType::Car;
    // Without a bonus, or with one that is neither car nor surface, there is no view to render and
    // the step is passed over.
    if (!isCar && !(bonus && BoxRewardTypeExtensions::IsSurfaceType(bonus->Type))) co_return;
    const Engine::InputGuard guard;
    const BoxConvertType convertType = co_await _boxesService.AsConvertTypeAsync(bonus);
    const float maxAdPrice = ParamsOf(_context.Params())->Boxes->MaxAdConvertValue(convertType);
    const Collectable price = co_await _boxesService.AsCollectableAsync(bonus);
    // The limit itself still counts: with a maximum of 500 a bonus worth 500 can be had for an
    // advertisement, one worth 501 can't.
    const bool isForAd = maxAdPrice >= float(price.Amount);
    // Looked up only now, because the screen may have been closed during the waits above.
    const Engine::Ref<BoxResultOverlay> screen = opening->Screen.Get();
    if (!screen) co_return;
    co_await (isCar ? screen->RenderCarBonusView(bonus, isForAd) : screen->RenderPilotBonusView(bonus, isForAd));
}

Task<> DefaultBoxesUiService::OnBonusRewardAdClick(OpeningPtr opening) {
    // Only asks and doesn't begin, since the outcome of the advertisement isn't known yet and
    // PayAsync must still be able to begin.
    if (opening->Paid.HasBegun()) co_return;
    const Engine::InputGuard guard;  // nobody leaves while the advertisement is on its way
    const bool isWatched =
        co_await _context.Ads().RewardedAsync(std::make_shared<const BoxRewardStepReward>(opening->Bonus->Type));
    // Pays before the advertisement has closed, so the reward doesn't depend on the player coming
    // back from it. One that wasn't watched also settles the box, without the bonus, and there is
    // no second try.
    co_await PayAsync(opening, isWatched);
    co_await _context.Ads().ClosedAsync();
    if (const Engine::Ref<BoxResultOverlay> screen = opening->Screen.Get()) {
        screen->SetState(isWatched ? BoxResultState::BonusAdWatched : BoxResultState::BonusAdSkipped);
        screen->HideBonusLayout();
    }
    co_await ApplyBonusReward(opening, isWatched);
}

Task<> DefaultBoxesUiService::OnBonusPurchaseClick(OpeningPtr opening) {
    if (opening->Paid.HasBegun()) co_return;
    const Collectable price = co_await _boxesService.AsCollectableAsync(opening->Bonus);
    // With too few gems Paid hasn't begun, so the player can try again or still turn the bonus
    // down.
    if (!co_await Ui::HasGemsAsync(_context, price.Amount, Ui::GemsPrompt::Packs)) {
        if (opening->Screen) opening->Screen->SetState(BoxResultState::BuyBonusAttemptNotEnough);
        co_return;
    }
    co_await BuyBonusAsync(opening, price);
    if (opening->Screen) {
        opening->Screen->SetState(BoxResultState::BonusPurchased);
        opening->Screen->HideBonusLayout();
    }
    co_await ApplyBonusReward(opening, true);
}

Ready<> DefaultBoxesUiService::BuyBonusAsync(OpeningPtr opening, Collectable price) {
    // Spending goes first: if it throws, PayAsync isn't reached and the bonus isn't given away.
    co_await Ui::SpendGemsAsync(_context, price, ResourceSinkType::BoxBonus);
    co_await PayAsync(opening, true);
}

Task<> DefaultBoxesUiService::ApplyBonusReward(OpeningPtr opening, bool isEarned) {
    // Both callers have paid by now, so this returns at once; what remains is to show the bonus.
    co_await PayAsync(opening, isEarned);
    const Engine::Ref<BoxResultOverlay> screen = opening->Screen.Get();
    if (!isEarned || !screen) co_return;  // it closes at the player's last tap
    // A surface bonus needs no screen of its own, as the comparison of the pilot behind the last
    // box brings it up.
    if (opening->Bonus->Type != BoxRewardType::Car) {
        screen->Close();
        co_return;
    }
    screen->SetActiveRewardsLayout(false);
    const Shared<CarRewardResult> car = opening->Bonus->Car;
    const bool isShown =
        std::ranges::any_of(opening->CarSteps, [&](const auto& step) { return step->Car->Id == car->Car->Id; });
    // A car the player already has, or one that an ordinary step of this box has shown, isn't
    // presented as new. It appears as one more step on the same screen.
    if (car->Exists || isShown) {
        co_await screen->ShowCarStepInterfaceAsync(car, true);
        co_return;
    }
    const auto presentation = co_await _context.Ui().OpenOverlayAsync<Ui::CarResearchResultOverlay>(
        Share(CarResearchResultContext{car->Car->Id}));
    // Must be set before Close: closing lets ShowAsync go on, and that waits for NewCar next.
    opening->NewCar = presentation->ClosedAsync();
    screen->Close();
}

// ---- Choices, paid when they are made. In the same change the pending box notes it, so that a later start doesn't pay
// them again.

namespace {

// Changes a copy and leaves the given index as it was: 1 paid choice there becomes 2 in the new
// object. Null stays null when no box is pending.
Shared<PendingBoxIndex> WithPaidChoice(const Shared<PendingBoxIndex>& index) {
    if (!index) return nullptr;
    PendingBoxIndex changed = *index;
    ++changed.PaidChoices;
    return Share(std::move(changed));
}

}

Ready<> DefaultBoxesUiService::OnChoiceClick(OpeningPtr opening, Shared<BoxSurfaceRewardResult> chosen) {
    // Counted before the first wait, so a payment that begins while the choice is being saved
    // already includes it.
    ++opening->PaidChoices;
    if (!opening->Context->PersistRewards) co_return;
    const Shared<Pilot> pilot = co_await _pilotService.ApplySurfaceAsync(co_await _pilotService.CurrentAsync(), chosen);
    SkillGain gain;
    gain.Add(chosen->Type, float(chosen->Value));
    _analyticsService.Event(MetaPilotUpgrade(ResourceSourceType::Box, gain));
    // Read after the pilot has been worked out and right before the update, so the change builds
    // on the player's latest state.
    const Shared<Properties> player = PlayerOf(_context.User());
    co_await _context.User().UpdateAsync(
        Properties::Builder(player).Pilot(pilot).PendingBoxIndex(WithPaidChoice(player->PendingBoxIndex)).Build());
}

Ready<> DefaultBoxesUiService::OnChoiceClick(OpeningPtr opening, Shared<CarRewardResult> chosen) {
    ++opening->PaidChoices;
    if (!opening->Context->PersistRewards) co_return;
    const Shared<Properties> player = PlayerOf(_context.User());
    // The player's own car is used if there is one, because the one in the result was made when
    // the box was rolled and may be out of date.
    const auto owned = FindBy(player->Cars, &Car::Id, chosen->Car->Id);
    const bool isNew = !owned;
    const Shared<Car> car = isNew ? chosen->Car : owned;
    // Adds the gain and doesn't take over UpdatedCount. With 5 before and 8 after in the result, a
    // player who has 7 by now gets 7 + 8 - 5 = 10. A new car starts from 0. The sum is made in
    // double, so it can't overflow before SaturateToInt32 limits it.
    const double count = double(isNew ? 0 : car->Count) + chosen->UpdatedCount - chosen->PreviousCount;
    co_await _context.User().UpdateAsync(Properties::Builder(player)
                                             .Car(Car::Builder(car).Count(Engine::SaturateToInt32(count)).Build())
                                             .PendingBoxIndex(WithPaidChoice(player->PendingBoxIndex))
                                             .Build());
}

}
