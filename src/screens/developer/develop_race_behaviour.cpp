/*
 * Previews a race for a chosen car and track and offers to start it. Each enabling runs
 * RenderAsync, which loads both lists, fills the dropdowns and ends in a first preview; a change
 * in either dropdown runs another. PreviewAsync simulates the race with the current pilot, shows
 * the place and stores the context that the race button later emits.
 */
#include "screens/developer/develop_race_behaviour.h"

#include "engine/core/format.h"
#include "engine/scene/world.h"
#include "model/car.h"
#include "model/race.h"
#include "model/track.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/race/race_service.h"
#include "services/tracks/tracks_service.h"

namespace Tavren::Ui {

using namespace Models;
using Engine::Task;

BEHAVIOUR(DevelopRaceBehaviour)

void DevelopRaceBehaviour::OnInjectComplete() {
    _raceButton->ClickListener().Subscribe(*this, [this] { _onRaceSubject.Emit(_lastContext); });
    _tracksDropdown->ChangeListener().Subscribe(*this, &DevelopRaceBehaviour::PreviewAsync);
    _carsDropdown->ChangeListener().Subscribe(*this, &DevelopRaceBehaviour::PreviewAsync);
}

Task<> DevelopRaceBehaviour::RenderAsync() {
    // Off until a preview has stored a context, since a click before that would emit null or the
    // choice from an earlier visit.
    _raceButton->SetInteractable(false);
    _tracks = co_await _tracksService->ListAsync(true);
    _cars = co_await _carService->ListAsync(false);
    std::vector<std::string> tracks, cars;
    for (const Shared<Track>& track : _tracks)
        tracks.push_back(track->TrackId());
    for (const Shared<Car>& car : _cars)
        cars.push_back(car->Id);
    _tracksDropdown->SetOptions(std::move(tracks));
    _carsDropdown->SetOptions(std::move(cars));
    co_await PreviewAsync();
}

// Counts ultra nitro in, which the race itself goes without.
Task<> DevelopRaceBehaviour::PreviewAsync() {
    // Without a track or a car no index is valid, so the button stays off and the text unchanged.
    if (_tracks.empty() || _cars.empty()) co_return;
    // Track and car are both picked before the first await, so they belong to the same selection.
    const Shared<Track> track = _tracks.at(_tracksDropdown->Index());
    const Shared<Car> car = _cars.at(_carsDropdown->Index());
    const Shared<Pilot> pilot = co_await _pilotService->CurrentAsync();
    const Shared<RaceResult> result =
        co_await _raceService->SimulateAsync(Share(RaceBase{pilot, car, track, nullptr, true}));
    // Stored only after the simulation, from the same car and track, so the button starts the race
    // that the text describes.
    _lastContext = Share(CoreContext{.Car = car, .Track = track});
    _detailsText->SetText(
        Engine::Format("<color=grey>Track</color>: {0}\n<color=grey>Place</color>: ", track->TrackId()) +
        Engine::Format("<color=green>{0}</color>", RaceResultExtensions::AsPlayerPlace(*result)));
    // No other race begins on top of one that stands still.
    _raceButton->SetInteractable(Engine::Time::Scale() > 0.0f);
}

}
