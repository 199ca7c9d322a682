/*
 * Conducts the hub scene between races. Injection connects the buttons, the tabs and the user's
 * updates to handlers; rendering starts the ambiance and brings the badges, events and
 * collectables up to date. A tab change or a user update runs through RefreshBadgesAsync. A tap on
 * play, here or on the pilot page, leads through OnPlayButtonClick to StartRace, which gathers the
 * car and the track and opens the race scene.
 */
#include "hub/screens/main_behaviour.h"

#include "events/events_service.h"
#include "events/screens/events_behaviour.h"
#include "framework/analytics_service.h"
#include "framework/audio_track_service.h"
#include "framework/scene_loaders.h"
#include "framework/user_service.h"
#include "garage/car_service.h"
#include "garage/screens/pilot_behaviour.h"
#include "hub/collectables_service.h"
#include "hub/screens/layouts_behaviour.h"
#include "hub/screens/settings_overlay.h"
#include "hub/screens/tabs_behaviour.h"
#include "hub/tabs_service.h"
#include "model/analytics_events.h"
#include "model/car.h"
#include "model/player.h"
#include "model/progress.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/track.h"
#include "progress/progress_service.h"
#include "tracks/tracks_service.h"

namespace Tavren::Scenes {

BEHAVIOUR(MainBehaviour)

using namespace Models;
using Engine::Task;
using Services::AudioTrackType;

namespace {
constexpr float AmbianceVolume = 0.5f;
}

MainBehaviour::MainBehaviour() = default;
MainBehaviour::~MainBehaviour() = default;

void MainBehaviour::OnInjectComplete() {
    _playButton->ClickListener().Subscribe(*this, &MainBehaviour::OnPlayButtonClick);
    _settingsButton->ClickListener().Subscribe(*this, &MainBehaviour::OnSettingsButtonClick);
    _tabsView->OnClickListener().Subscribe(*this, &MainBehaviour::OnChangeLayout);
    // Takes the same way as the play button, so _isStarting guards both.
    _pilotBehaviour->GoToRaceListener().Subscribe(*this, [this] { return OnPlayButtonClick(); });
    Context().User().UpdateListener().Subscribe(*this, [this] { return OnUserRefreshed(); });
    // Comes last, so that anything the tabs report while initializing already finds its listener.
    _tabsView->Initialize();
}

Task<> MainBehaviour::RenderAsync() {
    // The clip is kept, so rendering again doesn't load it again, and StartRace can stop the same
    // one.
    if (!_ambianceClip) _ambianceClip = co_await _audioTrackService->LoadClipAsync(AudioTrackType::MainAmbiance2);
    // Without this check a second rendering would start the loop again over the one that is
    // playing.
    if (!Context().Audio().Active(_ambianceClip)) Context().Audio().Loop(_ambianceClip, AmbianceVolume);
    co_await _tabsService->RefreshPilotBadgeAsync(true);
    co_await _eventsService->RefreshEventsAsync();
    co_await _collectablesService->RefreshAsync();
}

// The context isn't used: both ways into the scene render the same.
Task<> MainBehaviour::RenderAsync(Shared<MainContext>) {
    return RenderAsync();
}

Task<> MainBehaviour::OnChangeLayout(TabOptions args) {
    _layoutsView->Render(args);
    co_await _collectablesService->RefreshAsync();
    co_await RefreshBadgesAsync();
}

Task<> MainBehaviour::OnUserRefreshed() {
    co_await RefreshBadgesAsync();
    co_await _eventsService->UnlockEvents();
}

// Each refresh is awaited before the next, so the badges change one by one in this order, and an
// error in one keeps the later ones from running.
Task<> MainBehaviour::RefreshBadgesAsync() {
    co_await _tabsService->RefreshEventBadgeAsync(true);
    co_await _tabsService->RefreshPilotBadgeAsync(true);
    co_await _tabsService->RefreshGarageBadgeAsync(true);
    co_await _tabsService->RefreshHubBadgeAsync(true);
    co_await _tabsService->RefreshShopNewBadgeAsync(true);
}

Task<> MainBehaviour::OnSettingsButtonClick() {
    co_await Context().Ui().OpenOverlayAsync<Ui::SettingsOverlay>();
}

Task<> MainBehaviour::OnPlayButtonClick() {
    // Sets the flag and tests its former value in one step, so a second tap during the awaits
    // below returns at once.
    if (std::exchange(_isStarting, true)) co_return;
    // Made only after the check, so a tap that was turned away doesn't clear the flag of the one
    // under way. It also clears the flag when StartRace throws.
    const Engine::ScopeGuard started([this] { _isStarting = false; });
    co_await StartRace(co_await _tracksService->CurrentTrackAsync());
}

// Everything the race and its analytics event need is awaited first, so the ambiance plays on
// meanwhile and an error there leaves the hub as it was.
Task<> MainBehaviour::StartRace(Shared<Track> track) {
    const Shared<Car> car = co_await _carService->SelectedAsync();
    const Shared<Rank> rank = co_await _progressService->CurrentRankAsync();
    const Shared<TrackPool> pool = co_await _tracksService->CurrentPoolAsync(track, nullptr);
    const bool isRecommended = co_await _carService->VerifyRecommendedAsync(std::nullopt, track);
    // May be null; the event then reports 0 as the base.
    const Shared<RaceIndex> index = PlayerOf(Context().User())->RaceIndex;
    Context().Analytics().Event(Services::CoreRaceLevelStart(rank->Level, index ? index->Base : 0, track->TrackId(),
                                                             *pool, car->Id, isRecommended));
    Context().Audio().Stop(_ambianceClip);
    Context().Audio().Play(co_await _audioTrackService->LoadClipAsync(AudioTrackType::RaceStart), 1.0f);
    // Passes on the car that was reported above, without asking for the selection again.
    co_await Context().Scenes().OpenAsync<Services::CoreLoader>(Share(CoreContext{.Car = car, .Track = track}));
}

}
