/*
 * Shows a coming race, ordinary or in an event, lets the player pick or upgrade a car, and starts
 * the race. RenderAsync stores the args that later steps read, resets the screen and fills the car
 * list, whose selections come back through OnCarSelected. A tap on start goes through
 * OnStartClick: first a possible warning, then the ticket, then StartRaceAsync, which spends,
 * emits the action and closes. These flows wait on other overlays, so latches keep a second tap
 * out and _isClosed is looked at again after such waits.
 */
#include "screens/race/preview/race_preview_overlay.h"

#include "common/assets_service.h"
#include "common/collectables_service.h"
#include "common/tabs_service.h"
#include "engine/input/input.h"
#include "framework/analytics_service.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "model/analytics_events.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/roulette.h"
#include "model/tutorial.h"
#include "model/values.h"
#include "race_engine/tracks/road_parts.h"
#include "screens/buying/not_enough_tickets_overlay.h"
#include "screens/dice/dice_game_overlay.h"
#include "screens/garage/car_level_up_overlay.h"
#include "screens/race/preview/low_meta_score_overlay.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/progress/progress_service.h"
#include "services/race/race_service.h"
#include "services/roulette/roulette_service.h"
#include "services/tutorial/tutorial_service.h"

namespace Tavren::Ui {

BEHAVIOUR(RacePreviewOverlay)

using namespace Models;
using Engine::Task;

namespace {

constexpr int TutorialCarIndex = 2;  // among the owned ones

// Serves the check in HasTicketAsync and the analytics. SpendTicketAsync passes no amount to the
// events service, so a change here doesn't reach what the service takes.
const Models::Collectable TicketPrice{CollectableType::Tickets, 1};
const Models::Collectable NitroPrice{CollectableType::Nitro, 1};

}

void RacePreviewOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, &RacePreviewOverlay::OnStartClick);
    _upgradeCarButton->ClickListener().Subscribe(*this, &RacePreviewOverlay::OnUpgradeClick);
    // The rules are shown just for an event, so EventContext is set when this click comes. The
    // panel goes away before the service is asked to store the read mark.
    _specialRulesView->ClickListener().Subscribe(*this, [this] {
        ShowSpecialRules(false);
        return _eventsService->MarkRulesReadAsync(_lastRenderArgs->EventContext->Socket);
    });
    _metaScoreNoticeView->EventClickListener().Subscribe(*this, &RacePreviewOverlay::OnEventChosen);
    _carListView->SelectListener().Subscribe(*this, &RacePreviewOverlay::OnCarSelected);
    _carListView->GoToShopListener().Subscribe(*this, [this] { _onGoToShopSubject.Emit(); });
    _carListView->GoToEventsListener().Subscribe(*this, [this] { _onGoToEventsSubject.Emit(); });
    // Only the shop tab closes the screen from here. Flows that lead to another tab, such as
    // OnEventChosen, call CloseAsync themselves.
    _tabsService->TabChangedListener().Subscribe(
        *this, [this](TabType tab) -> Task<> { return tab == TabType::Shop ? CloseAsync() : Task<>(); });
}

// Coroutines that still wait on another overlay look at the flag when they resume, and stop before
// they touch the car list or spend anything.
void RacePreviewOverlay::Dispose() {
    _isClosed = true;
    _trackCarPreview->Dispose();
}

std::vector<CollectableType> RacePreviewOverlay::NeededCollectables() const {
    if (!IsEvent()) return {};
    return {Collectable()};
}

// --- what it shows

Task<> RacePreviewOverlay::RenderAsync(Shared<RacePreviewResultContext> args) {
    // Must precede the signal: IsEvent and NeededCollectables read the stored args, and a listener
    // may ask for them at once.
    _lastRenderArgs = args;
    _onRenderSubject.Emit();

    _buttonRaceLayout->SetActive(!IsEvent());
    _buttonEventLayout->SetActive(IsEvent());
    // Until there is a car that may race.
    _actionButton->SetInteractable(false);
    _selectedCarLayout->SetActive(false);
    ShowSpecialRules(false);
    _metaScoreNoticeView->Render(args->Track, IsEvent() ? args->EventContext->Chain : nullptr);
    if (IsEvent()) {
        // Not awaited, so the lookup of the event doesn't hold back the header, the track or the
        // cars.
        Engine::Start(RenderEventAsync());
    } else {
        _themeView->Render({});
    }
    _headerView->Render(args);
    Engine::Start(_trackInfoView->RenderAsync(args->Track));
    Engine::Start(_trackPreviewRenderer->InitTrackPreviewAsync(args->Track));
    // Has to be done before the car list renders, because a selection leads to ShowCarPreview,
    // which copies the parts prepared here.
    _trackCarPreview->PreProcessSharedSurfaces(*args->Track);

    co_await _carListView->RenderAsync(args);
    co_await SelectTutorialCarAsync();
}

Task<> RacePreviewOverlay::RenderEventAsync() {
    const Shared<Event> event = co_await _eventsService->FindAsync(_lastRenderArgs->EventContext->Socket);
    _themeView->Render(event->VisualType);
    // Without limits on grade or surface there is no rule to explain, and the panel stays hidden
    // as RenderAsync left it.
    if (event->AllowedGradeTypes.empty() && event->AllowedSurfaceTypes.empty()) co_return;
    // Once for each event; the header keeps them in view.
    const List<EventSocket>& sockets = PlayerOf(Context().User())->EventsSockets;
    const auto socket = FindBy(sockets, &EventSocket::Id, _lastRenderArgs->EventContext->Socket->Id);
    // A socket that isn't found counts as unread, so the rules are shown then too.
    if (socket && socket->RulesRead) co_return;
    ShowSpecialRules(true);
    _specialRulesView->Render(event);
}

void RacePreviewOverlay::ShowSpecialRules(bool isShown) {
    _specialRulesView->Object().SetActive(isShown);
    _previewContentLayout->SetActive(!isShown);
}

Task<> RacePreviewOverlay::SelectTutorialCarAsync() {
    // With the tutorial over, the list that RenderAsync has just rendered stands as it is.
    if (co_await _tutorialService->HasCompletedAsync()) co_return;
    if (co_await _tutorialService->HasAvailableAsync(TutorialStep::PreviewSelectCar1, TutorialStep::PreviewSelectCar2))
        if (const CarPtr car = co_await _carService->FindByIndexAsync(TutorialCarIndex))
            co_await _carService->SelectAsync(car->Id);
    // Runs after the step above, so if both apply, a recommended car is the one that stays
    // selected.
    if (IsEvent() &&
        co_await _tutorialService->HasAvailableAsync(TutorialStep::TapToSpin3, TutorialStep::GoToRaceFromEvent)) {
        const auto& views = _carListView->Views();
        const auto recommended = std::ranges::find_if(views, [](const auto& view) { return view->Recommended(); });
        if (recommended != views.end()) co_await _carService->SelectAsync((*recommended)->Car()->Id);
    }
    // The selection was made in the service, past the list, so the list is rendered again to take
    // it up.
    co_await _carListView->RenderAsync(_lastRenderArgs);
}

Task<> RacePreviewOverlay::OnCarSelected(CarPtr car) {
    _actionButton->SetInteractable(true);
    _selectedCarLayout->SetActive(true);
    _onChangeCarSubject.Emit(car);
    _metaScoreNoticeView->Render(_lastRenderArgs->Track, IsEvent() ? _lastRenderArgs->EventContext->Chain : nullptr);
    const SurfaceType surface = (co_await _carService->SurfaceAsync(car)).Type;
    _selectedCarTypeImage->SetSprite(co_await _assetsService->SurfaceIconAsync(surface));
    const auto road = Services::RoadPartInfoExtensions::AsRoadParts(*_lastRenderArgs->Track);
    // An OffRoad car on a track of Plain parts alone gets the sign; a single OffRoad part is
    // enough to hide it. A track without parts doesn't show it, though none_of would be true
    // there.
    _wrongRoadSign->SetActive(
        !road.empty() && std::ranges::none_of(road, [surface](const auto& part) { return part->RoadType == surface; }));
    co_await RenderUpgradeButtonAsync(car);
    co_await _trackCarPreview->ShowCarPreview(car);
}

// The button has three states. If the next level requires 10, a Count of 10 gives "upgrade" with
// the shine and 9 gives "info"; without a next level it is "max_level", whatever the count.
Task<> RacePreviewOverlay::RenderUpgradeButtonAsync(CarPtr car) {
    const Shared<CarLevelDetails> levels = co_await _carService->DescribeLevelAsync(car);
    const bool isTopLevel = !levels->Next;
    const bool isReady = !isTopLevel && car->Count >= levels->Next->RequiresCount;
    _upgradeCarImage->SetSprite(isTopLevel ? _unavailableButtonSprite.Get()
                                : isReady  ? _upgradeButtonSprite.Get()
                                           : _infoButtonSprite.Get());
    _upgradeCarText->SetText(Context().Localization().GetString(isTopLevel ? "max_level"
                                                                : isReady  ? "upgrade"
                                                                           : "info"));
    if (isReady)
        _upgradeButtonUiShiny->Play();
    else
        _upgradeButtonUiShiny->Stop();
    // Hidden just when an upgrade is ready but the shop tab is still locked. In the other two
    // states the progress service isn't asked.
    _upgradeCarButton->Object().SetActive(!isReady || co_await _progressService->HasUnlockedTab(TabType::Shop));
}

Task<> RacePreviewOverlay::OnUpgradeClick() {
    // The turn is held until this coroutine ends, so a tap that comes while the overlay is open
    // finds it taken and returns.
    const auto turn = _upgrading.Take();
    if (!turn) co_return;
    const CarPtr car = co_await _carService->SelectedAsync();
    if (!(co_await _carService->DescribeLevelAsync(car))->Next) co_return;

    const Engine::Ref<CarLevelUpOverlay> overlay =
        co_await Context().Ui().OpenOverlayAsync<CarLevelUpOverlay>(Share(CarLevelUpContext{.Car = car}));
    // The level comes up behind its result, when this screen's own close is over.
    _levelUpSubscription =
        overlay->LevelUpListener().Subscribe(*this, [this] { return _carListView->RenderAsync(_lastRenderArgs); });
    co_await overlay->ClosedAsync();
    if (!_isClosed) co_await _carListView->RenderAsync(_lastRenderArgs);
}

Task<> RacePreviewOverlay::OnEventChosen(Shared<EventContext> event) {
    const Shared<Event> chosen = co_await _eventsService->FindAsync(event->Socket);
    // A board event is played in its own overlay, the others are reached through the events tab.
    // This screen closes last in both cases.
    if (IsBoard(chosen->VisualType))
        co_await Context().Ui().OpenOverlayAsync<DiceGameOverlay>(
            Share(DiceGameContext{DiceOpenSourceType::PowerHint}));
    else
        co_await _tabsService->SelectAsync({.Type = TabType::Events});
    co_await CloseAsync();
}

// --- the start

// From the first tap to the end of it all there is one start, whatever it has to ask on the way.
Task<> RacePreviewOverlay::OnStartClick() {
    // A selected car is enough to enable the button, so ownership is checked here as well.
    if (!_carListView->HasOwnedCar()) co_return;
    const auto turn = _starting.Take();
    if (!turn) co_return;
    if (co_await NeedsWarningAsync()) {
        const Answer answer = co_await WarnAsync();
        // None means that the warning was closed without a choice, which calls off the start.
        if (answer == Answer::None || _isClosed) co_return;
        if (answer == Answer::Train) {
            co_await CloseAsync();
            co_return co_await _tabsService->SelectAsync({.Type = TabType::Pilot});
        }
    }
    // The flag is read after the ticket question, since the screen may have closed while that was
    // open.
    if (co_await HasTicketAsync() && !_isClosed) co_await StartRaceAsync();
}

// Decides by the type of tutorial. Smart asks about the roulette alone and ignores the score. The
// others need a low score and a warning that isn't disabled, and NoLoses also needs a bad result
// in a simulated race.
Task<bool> RacePreviewOverlay::NeedsWarningAsync() {
    const TutorialType tutorial = ParamsOf(Context().Params())->Values->Default->TutorialType;
    const Shared<Properties> player = PlayerOf(Context().User());
    if (tutorial == TutorialType::Smart) {
        const Shared<RouletteIndex> roulette = player->RouletteIndex;
        // A pilot who rests can't be sent to train, and races.
        if (roulette && (roulette->SpinCount >= LowMetaScoreOverlay::RouletteSpinCount ||
                         roulette->NextSpinAvailableAt > Engine::Clock::Now()))
            co_return false;
        co_return co_await _rouletteService->HasEnoughAsync();
    }
    if (!_metaScoreNoticeView->IsLowMetaScore() || player->MetaScoreWarningDisabled) co_return false;
    if (tutorial != TutorialType::NoLoses) co_return true;
    const Shared<RaceResult> planned = co_await _raceService->SimulateAsync(Share(RaceBase{
        .Pilot = co_await _pilotService->CurrentAsync(),
        .Car = co_await _carService->SelectedAsync(),
        .Track = _lastRenderArgs->Track,
        .EventContext = _lastRenderArgs->EventContext,
    }));
    // A larger place is a worse one: a planned place of 3 starts at once, 4 asks first.
    co_return RaceResultExtensions::AsPlayerPlace(*planned) >= NoLosesTutorialTargetPlace;
}

Task<RacePreviewOverlay::Answer> RacePreviewOverlay::WarnAsync() {
    const Engine::Ref<LowMetaScoreOverlay> warning =
        co_await Context().Ui().OpenOverlayAsync<LowMetaScoreOverlay>(Share(LowMetaScoreContext{
            _metaScoreNoticeView->LastPilotMetascore(),
            _metaScoreNoticeView->LastRequiredMetaScore(),
            _lastRenderArgs->EventContext,
        }));
    // The listeners' copies share one result, and the first answer given must stand. None, set
    // after the close, therefore counts just when no button was clicked; without it the last await
    // would have nothing to end it.
    const Engine::Completion<Answer> answer;
    warning->RaceClickListener().Subscribe([answer] { answer.Succeed(Answer::Race); });
    warning->EventClickListener().Subscribe([answer] { answer.Succeed(Answer::Race); });
    warning->TrainClickListener().Subscribe([answer] { answer.Succeed(Answer::Train); });
    co_await warning->ClosedAsync();
    answer.Succeed(Answer::None);
    co_return co_await answer.Task();
}

// Who has none may get one for an advertisement.
Task<bool> RacePreviewOverlay::HasTicketAsync() {
    if (!IsEvent() || PlayerOf(Context().User())->Collectables.Enough({TicketPrice})) co_return true;
    const Engine::Ref<NotEnoughTicketsOverlay> prompt =
        co_await Context().Ui().OpenOverlayAsync<NotEnoughTicketsOverlay>();
    const Engine::Completion<bool> isGiven;
    prompt->UseAdsListener().Subscribe([isGiven] { isGiven.Succeed(true); });
    co_await prompt->ClosedAsync();
    // As in WarnAsync, this answer is for a prompt that closed without a click on the ad.
    isGiven.Succeed(false);
    co_return co_await isGiven.Task();
}

Task<> RacePreviewOverlay::StartRaceAsync() {
    const Engine::InputGuard noTaps;
    // Read once, before the awaits, so that what is spent and what the listener is told agree.
    const bool isNitroEnabled = _nitroButtonView->IsNitroEnabled();
    if (IsEvent()) co_await SpendTicketAsync();
    if (isNitroEnabled) co_await SpendNitroAsync();
    const CarPtr car = co_await _carService->SelectedAsync();
    co_await _carService->MarkNotNewAsync(car->Id);
    // Sent after the spending and before the close. It carries the nitro choice alone, with the
    // other fields at their defaults, so a listener can't take the track or the event from it.
    _onActionSubject.Emit({.UltraNitroEnabled = isNitroEnabled});
    co_await CloseAsync();
}

Task<> RacePreviewOverlay::SpendTicketAsync() {
    co_await _eventsService->SpendTicketAsync();
    Context().Analytics().Event(
        std::make_shared<Services::ResourceSpent>(TicketPrice, Services::ResourceSinkType::RaceStart));
}

Task<> RacePreviewOverlay::SpendNitroAsync() {
    const Shared<Properties> player = PlayerOf(Context().User());
    co_await Context().User().UpdateAsync(
        Properties::Builder(player)
            .Collectables(player->Collectables.Decrease(NitroPrice.Type, NitroPrice.Amount))
            .Build());
    co_await _collectablesService->SubtractAsync({NitroPrice});
    Context().Analytics().Event(
        std::make_shared<Services::ResourceSpent>(NitroPrice, Services::ResourceSinkType::RaceStart));
}

}
