/*
 * Runs the hub scene: it connects buttons, tabs and events to their handlers, refreshes what the
 * services show, and asks the player occasional questions. A render refreshes badges, events and
 * collectables, then starts the follow-ups of the race, if one led here. Once those have settled,
 * _hasQuestions opens the way for the rating and name questions, which are tried then and at later
 * tab changes. While a race is opening, the player's input is disconnected through _listening; the
 * two timers keep running beside it.
 */
#include "screens/hub/main_behaviour.h"

#include "base/audio_track_service.h"
#include "base/scene_loaders.h"
#include "common/collectables_service.h"
#include "common/tabs_service.h"
#include "engine/scene/world.h"
#include "framework/privacy_service.h"
#include "framework/user_service.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/rate.h"
#include "model/roulette.h"
#include "model/values.h"
#include "screens/events/event_info_overlay.h"
#include "screens/hub/rate_us_overlay.h"
#include "screens/settings/change_name_overlay.h"
#include "screens/settings/settings_overlay.h"
#include "services/events/events_service.h"
#include "services/garage/pilot_service.h"
#include "services/progress/rate_us_service.h"
#include "services/roulette/roulette_service.h"

namespace Tavren::Scenes {

BEHAVIOUR(MainBehaviour)

using namespace Models;
using Engine::Task;
using Services::AudioTrackType;

namespace {
constexpr float AmbianceVolume = 0.5f;

// Without a chain, anything but a victory is a loss. With one, the player's place has to pass the
// chain, so a race that was not won may still not count as lost.
bool HasLost(const RaceResult& result) {
    if (!result.Chain) return !RaceResultExtensions::VictoryUnsafe(result);
    return !ChainExtensions::IsPassed(*result.Chain, RaceResultExtensions::AsPlayerPlace(result));
}

}

MainBehaviour::MainBehaviour() = default;
MainBehaviour::~MainBehaviour() = default;

// What is subscribed here directly lasts as long as this behaviour; what Listen subscribes ends
// whenever _listening is cleared.
void MainBehaviour::OnInjectComplete() {
    Listen();
    _raceStart->LeavingListener().Subscribe(*this, &MainBehaviour::OnLeaving);
    _raceStart->WheelSpunListener().Subscribe(*this, [this](Shared<EventResult> won) -> Task<> {
        // The events page is brought up to date before the prize is shown over it.
        co_await _eventsBehaviour->RenderAsync();
        co_await _followUps->RenderEventResult(won);
    });
    // Each tick starts its task without waiting for it, so a slow refresh does not delay the
    // timer.
    Engine::Every(RefreshInterval, [this] { Engine::Start(OnRefreshInterval()); }).Until(*this);
    Engine::Every(DefaultInterval, [this] { Engine::Start(OnDefaultInterval()); }).Until(*this);
    // Comes after Listen, so a tab announced during initialization would already find its handler.
    _tabsView->Initialize();
}

// Adds subscriptions without dropping earlier ones. Call it only while _listening is empty, or one
// click would run its handler twice.
void MainBehaviour::Listen() {
    const auto on = [this](auto& stream, auto handler) { stream.Subscribe(*this, handler).Until(_listening); };
    const auto play = [this] { return _raceStart->PlayAsync(); };
    on(_playButton->ClickListener(), play);
    on(_settingsButton->ClickListener(), &MainBehaviour::OnSettingsButtonClick);
    on(_tabsView->OnClickListener(), &MainBehaviour::OnChangeLayout);
    on(_pilotBehaviour->GoToRaceListener(), play);
    on(_eventsBehaviour->ClickListener(), [this](const auto& event) { return _raceStart->OpenEventAsync(event); });
    on(_eventsBehaviour->ClickInfoListener(), &MainBehaviour::OpenEventInfoAsync);
    on(Context().User().UpdateListener(), &MainBehaviour::OnUserRefreshed);
}

// True disconnects the player's input, false connects it again and restores page and sound. The
// two have to alternate, because Listen does not clear first.
void MainBehaviour::OnLeaving(bool isLeaving) {
    if (isLeaving) return _listening.Clear();
    Listen();
    _layoutsView->Render({.Type = _tabsView->CurrentTab()});
    PlayAmbiance();
}

Task<> MainBehaviour::RenderAsync() {
    return RenderAsync(nullptr);
}

// The refreshes are awaited one after another, so the follow-ups begin on current data. A null
// context, or one without a race result, takes the path without a race.
Task<> MainBehaviour::RenderAsync(Shared<MainContext> args) {
    PlayAmbiance();
    co_await _tabsService->RefreshPilotBadgeAsync(true);
    co_await _eventsService->RefreshEventsAsync();
    co_await _collectablesService->RefreshAsync();
    Task<> eventResult;
    if (args && args->RaceResult) {
        // Has to be set before the questions start, since TryShowRateUs reads it.
        _hasLostRace = HasLost(*args->RaceResult);
        eventResult = _followUps->Begin(*args);
    } else {
        _followUps->BeginWithoutRace();
    }
    // Not awaited: the render is done while the follow-ups may still wait for the player.
    Engine::Start(AskPlayerAfterAsync(eventResult));
}

// An event leads on to its next race, which would cover a question before anybody has answered it.
Task<> MainBehaviour::AskPlayerAfterAsync(Task<> eventResult) {
    co_await eventResult.Settled();
    // From here on tab changes may ask as well; until now AskPlayerAsync returned at once.
    _hasQuestions = true;
    co_await AskPlayerAsync();
    // Looked at last, so the outcome of the follow-ups does not decide whether the questions are
    // asked.
    eventResult.Result();
}

void MainBehaviour::PlayAmbiance() {
    // Both a render and a return from a race opening come here, and a running loop must not be
    // started a second time.
    if (!_audioTrackService->Active(AudioTrackType::MainAmbiance2))
        _audioTrackService->Loop(AudioTrackType::MainAmbiance2, AmbianceVolume);
}

Task<> MainBehaviour::OnChangeLayout(TabOptions args) {
    // The page changes before the first wait, so the tap is answered without waiting for the
    // services.
    _layoutsView->Render(args);
    _collectablesView->SetBackgroundActive(args.Type != TabType::Hub);
    co_await _collectablesService->RefreshAsync();
    co_await RefreshBadgesAsync();
    co_await AskPlayerAsync();
}

// Not while he is shown something else. Then the next page that he comes to asks.
Task<> MainBehaviour::AskPlayerAsync() {
    // Tested anew before each question: if the rating overlay has just opened, the name question
    // is put off to a later tab change.
    const auto isFree = [this] {
        return _tabsView->CurrentTab() != TabType::Research && Context().Ui().Overlays().empty();
    };
    if (!_hasQuestions) co_return;  // what a race leads to comes first
    if (isFree()) co_await TryShowRateUs();
    if (isFree()) co_await TryShowChangeNameAsync();
}

Task<> MainBehaviour::OnUserRefreshed() {
    co_await RefreshBadgesAsync();
    co_await _eventsService->UnlockEvents();
}

Task<> MainBehaviour::RefreshBadgesAsync() {
    co_await _tabsService->RefreshEventBadgeAsync(true);
    co_await _tabsService->RefreshPilotBadgeAsync(true);
    co_await _tabsService->RefreshGarageBadgeAsync(true);
    co_await _tabsService->RefreshHubBadgeAsync(true);
    co_await _tabsService->RefreshShopNewBadgeAsync(true);
}

Task<> MainBehaviour::OnRefreshInterval() {
    co_await _eventsService->RefreshEventsAsync();
    co_await _tabsService->RefreshEventBadgeAsync(true);
    co_await _tabsService->RefreshPilotBadgeAsync(true);  // he may have rested
}

Task<> MainBehaviour::OnDefaultInterval() {
    // A new player has no index yet; a freshly built one stands in for the comparisons and is not
    // stored here.
    const Shared<RouletteIndex> stored = PlayerOf(Context().User())->RouletteIndex;
    const Shared<RouletteIndex> index = stored ? stored : RouletteIndex::Builder().Build();
    const Shared<RouletteSettings> settings = ParamsOf(Context().Params())->Roulette->Settings;
    // A full counter needs no refresh: with a maximum of 3, a count of 2 calls the service and a
    // count of 3 does not. Both checks use the index read above, even after the first refresh.
    if (index->FreeSpinCount < settings->FreeSpinMaxCount) co_await _rouletteService->RefreshFreeSpinAsync();
    if (index->SkipTimerCount < settings->SkipTimerMaxCount) co_await _rouletteService->RefreshSkipTimerAsync();
}

Task<> MainBehaviour::OnSettingsButtonClick() {
    const auto settings = co_await Context().Ui().OpenOverlayAsync<Ui::SettingsOverlay>();
    // These end with the overlay, so opening the settings again does not leave old handlers
    // behind.
    settings->StartDebugRaceListener().Subscribe(*this, &MainBehaviour::OnStartDebugRace).Until(*settings);
    settings->NameChangedListener().Subscribe(*this, &MainBehaviour::OnNameChanged).Until(*settings);
}

Task<> MainBehaviour::OpenEventInfoAsync(Shared<EventContext> eventContext) {
    co_await Context().Ui().OpenOverlayAsync<Ui::EventInfoOverlay>(eventContext->Socket);
}

Task<> MainBehaviour::OnStartDebugRace(Shared<CoreContext> context) {
    return Context().Scenes().OpenAsync<Services::CoreLoader>(context);
}

// Not somebody who has just lost.
Task<> MainBehaviour::TryShowRateUs() {
    // The service fills this in when it returns true. After a lost race it is not even asked, and
    // an Undefined type that gets through ends in the exception below.
    RateUsType type = RateUsType::Undefined;
    if (_hasLostRace || !_rateUsService->TryGetShowType(type)) co_return;
    switch (type) {
        case RateUsType::Native:
            Context().Privacy().OpenRateAppPopup(0);
            break;
        case RateUsType::Custom:
            co_await Context().Ui().OpenOverlayAsync<Ui::RateUsOverlay>();
            break;
        default:
            throw Engine::InvalidOperationException("Rate us type should be already defined here");
    }
}

// Once: whether or not he then changes it, and not to somebody who has done so in the settings.
Task<> MainBehaviour::TryShowChangeNameAsync() {
    const Shared<Properties> player = PlayerOf(Context().User());
    // The limit is inclusive: if ChangeNameRaceIndex were 5, a player with 4 races would be passed
    // over and one with 5 asked.
    const int races = RaceIndexExtensions::CountRaces(player->RaceIndex);
    if (races < ParamsOf(Context().Params())->Values->Default->ChangeNameRaceIndex || player->PilotNameChanged)
        co_return;
    // Held until this coroutine ends. A second call that comes while the overlay opens or the flag
    // is being saved finds it taken and leaves.
    const auto turn = _askingName.Take();
    if (!turn) co_return;
    const auto question = co_await Context().Ui().OpenOverlayAsync<Ui::ChangeNameOverlay>(
        Share(ChangeNameOverlayContext{.ForceActiveSave = true}));
    question->NameChangedListener().Subscribe(*this, &MainBehaviour::OnNameChanged).Until(*question);
    // The player is read again, because building on the copy from before the overlay opened could
    // undo changes made meanwhile.
    co_await Context().User().UpdateAsync(
        Properties::Builder(PlayerOf(Context().User())).PilotNameChanged(true).Build());
}

Task<> MainBehaviour::OnNameChanged(std::string changedName) {
    // Must come before the player is read: the new name is put on a copy of the stored pilot.
    co_await _pilotService->CurrentAsync();  // from now on there is one
    const Shared<Properties> player = PlayerOf(Context().User());
    co_await Context().User().UpdateAsync(Properties::Builder(player)
                                              .Pilot(Pilot::Builder(player->Pilot).Name(changedName).Build())
                                              .PilotNameChanged(true)
                                              .Build());
}

}
