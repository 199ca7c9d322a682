/*
 * Picks the scene that follows the start-up and hands it what it needs. With a description, the
 * race is built from it, checked, and only then written over the player's own state; without one,
 * the number of races the player has driven decides between the hub and a first race. Steps are
 * awaited one after another, so an exception from one of them skips the rest and reaches whoever
 * awaits OpenAsync.
 */
#include "app/first_scene.h"

#include "base/scene_loaders.h"
#include "engine/core/container.h"
#include "framework/analytics_service.h"
#include "framework/params_service.h"
#include "framework/user_service.h"
#include "model/analytics_events.h"
#include "model/car.h"
#include "model/params.h"
#include "model/player.h"
#include "model/progress.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/sandbox.h"
#include "race_engine/tracks/road_parts.h"
#include "race_engine/tracks/track_assets_service.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"
#include "services/race/line_up.h"
#include "services/tracks/tracks_service.h"

namespace Tavren::Scenes {

using namespace Models;
using namespace Services;
using Engine::Task;

namespace {

// Raises an error for a race that can't be driven.
Task<> CheckAsync(Shared<SandboxContext> sandbox, Shared<Track> track, Shared<ParamsWrapper> params,
                  ITrackAssetsService& trackAssets) {
    // The first test that fails throws, so a description with two mistakes reports only the
    // earlier one.
    if (!CarExtensions::HasLevel(params->Cars->Levels, sandbox->CarId, sandbox->CarLevel))
        throw Engine::FormatException("The sandbox race has no car \"" + sandbox->CarId + "\" of level " +
                                      std::to_string(sandbox->CarLevel) + ".");
    if (std::ranges::none_of(params->Races->Pools,
                             [&](const Shared<TrackPool>& pool) { return pool->Id == sandbox->TrackPoolId; }))
        throw Engine::FormatException("The sandbox race has no track pool \"" + sandbox->TrackPoolId + "\".");
    // Written as a negated range so that NaN is refused too: a comparison with NaN is false, and
    // the negation makes it throw. 0 is refused, 1 passes.
    if (!(sandbox->TrackLength > 0.0f && sandbox->TrackLength <= 1.0f))
        throw Engine::FormatException("The sandbox race needs a trackLength above 0 and up to 1.");
    if (RoadPartInfoExtensions::AsRoadParts(*track).empty())
        throw Engine::FormatException("The sandbox race has a road without any surface.");
    // Both ends belong to the range: 0 rivals pass, and so does MostRivals itself.
    if (sandbox->RivalsCount < 0 || sandbox->RivalsCount > LineUp::MostRivals)
        throw Engine::FormatException("The sandbox race can't have " + std::to_string(sandbox->RivalsCount) +
                                      " rivals.");
    // The rivals are dropped here. What counts is that an exception from building them ends the
    // check before the caller writes to the player.
    SandboxContextExtensions::AsRivals(sandbox, *params);
    // Awaited within the check, so that a track whose resources fail to load also leaves the
    // player untouched.
    co_await trackAssets.LoadResourcesAsync(track->TrackId());
}

}

Task<> FirstScene::OpenAsync(Shared<SandboxContext> sandbox) {
    // The return inside is needed: without it the sandbox race would be followed by a second scene
    // from the code below.
    if (sandbox) {
        co_await OpenSandboxAsync(sandbox);
        co_return;
    }
    _services.Get<Lumo::IAnalyticsService>().Event(BaseAppLoaded());
    // A count of 0 leads to the first race, 1 or more to the hub.
    if (RaceIndexExtensions::CountRaces(PlayerOf(_services.Get<Lumo::IUserService>())->RaceIndex) > 0)
        co_await _services.Get<Lumo::IScenesService>().OpenAsync<MainLoader>();
    else
        co_await OpenFirstRaceAsync();
}

// Whoever has never raced does so before anything else.
Task<> FirstScene::OpenFirstRaceAsync() {
    auto& cars = _services.Get<ICarService>();
    auto& tracks = _services.Get<ITracksService>();
    const Shared<Car> car = co_await cars.SelectedAsync();
    const Shared<Track> track = co_await tracks.CurrentTrackAsync();
    const Shared<TrackPool> pool = co_await tracks.CurrentPoolAsync(track, nullptr);
    const Shared<Rank> rank = co_await _services.Get<IProgressService>().CurrentRankAsync();
    const bool isRecommended = co_await cars.VerifyRecommendedAsync(std::nullopt, track, nullptr);
    // Sent before the scene opens, so the start is reported even when the loading after it fails.
    _services.Get<Lumo::IAnalyticsService>().Event(
        CoreRaceLevelStart(rank->Level, 0, track->TrackId(), *pool, car->Id, isRecommended));
    // SandboxContext is not named and keeps its default; OpenSandboxAsync is the one that fills
    // it.
    co_await _services.Get<Lumo::IScenesService>().OpenAsync<CoreLoader>(
        Share(CoreContext{.Car = car, .Track = track}));
}

Task<> FirstScene::OpenSandboxAsync(Shared<SandboxContext> sandbox) {
    const Shared<ParamsWrapper> params = ParamsOf(_services.Get<Lumo::IParamsService>());
    // Built from the same parameters that the check gets, so both see one state of them.
    const Shared<Track> track = SandboxContextExtensions::AsTrack(*sandbox, *params);
    // Before anything of the player is written.
    co_await CheckAsync(sandbox, track, params, _services.Get<ITrackAssetsService>());
    // Has to finish before the update below. PlayerOf is read after it, so the new properties
    // start from whatever this call has left in the player.
    co_await _services.Get<ICarService>().AcquireAsync(sandbox->CarId);
    auto& users = _services.Get<Lumo::IUserService>();
    co_await users.UpdateAsync(Properties::Builder(PlayerOf(users))
                                   .RaceIndex(Share(RaceIndex{.Base = sandbox->RaceIndex}))
                                   .Collectables({Collectable(CollectableType::Cups, sandbox->Cups)})
                                   .Build());
    // The car comes from the description, not from the player's garage as in OpenFirstRaceAsync.
    co_await _services.Get<Lumo::IScenesService>().OpenAsync<CoreLoader>(Share(
        CoreContext{.Car = SandboxContextExtensions::AsCar(*sandbox), .Track = track, .SandboxContext = sandbox}));
}

}
