/*
 * Keeps the cars sorted by progress, and in scenario races steers them towards the place wanted
 * for the player. UpdatePlacing sorts those still racing, renews the labels and the player's
 * display, and then calls UpdateFinalPlacing if FinalPlacingActive is set. That one works from the
 * current entry of RacePlacesStats, which InitRacePlaceStat must have chosen before.
 */
#include "engine/scene/world.h"
#include "model/track.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/car/car_stats_reader.h"
#include "race_engine/car/car_visuals_script.h"
#include "race_engine/driving/car_controller.h"
#include "race_engine/driving/race_manager.h"

// Who is where, and, where the scenario wants it, who should be.
namespace Tumble {

using namespace Engine;

namespace {
constexpr float FireworksAt = 0.95f;    // of the leader's race
constexpr float ShortTrackLead = 0.3f;  // steps come earlier by this share of what is missing to a whole lap
// How far a car is pushed or held back on each place when nothing else is wanted of it.
constexpr std::array DefaultPlacingActivities{0.0f, 0.55f, 0.54f, 0.52f, 0.48f, 0.46f};
}

void Race_Manager::InitRacePlaceStat() {
    const float trackLength = _raceData.Track->TrackLength;
    // A track of half a lap moves each step forward by 0.5 * 0.3 = 0.15, so one at 0.6 comes at
    // 0.45. This changes the stored steps, so it must run once per race.
    if (trackLength < 1.0f)
        for (RacePlace_Info& step : _raceData.RacePlacesStats)
            step.StartPercent -= (1.0f - trackLength) * ShortTrackLead;
    // The first step holds from the start, whatever its StartPercent says.
    UpdateRacePlaceStat();
}

void Race_Manager::UpdateRacePlaceStat() {
    // After the last step, that one stays in force. With no steps at all the target remains 0,
    // which is anywhere.
    if (_nextRacePlacesStat < _raceData.RacePlacesStats.size())
        _racePlaceStat = _raceData.RacePlacesStats[_nextRacePlacesStat++];
}

void Race_Manager::UpdatePlacing() {
    // Arrived cars are left out and keep their places. The stable sort keeps cars with equal
    // progress from swapping at random.
    std::ranges::stable_sort(_carsInRaceOrdered.begin() + _arrivedCount, _carsInRaceOrdered.end(),
                             std::ranges::greater(), &CarMainScript::CarProgress);
    // Covers the arrived cars too, because TellFinishes reorders the list without touching
    // CarPlace.
    for (int i = 0; i < int(_carsInRaceOrdered.size()); ++i) {
        CarMainScript& car = *_carsInRaceOrdered[std::size_t(i)];
        if (std::exchange(car.CarPlace, i) == i) continue;
        car.CarVisuals_Script->UpdateCarPlace(i + 1, std::to_string(i + 1) + GetPlaceSuffirx(i + 1));
    }
    const CarController& controller = *_playerCar->CarController;
    _ui_Manager->UpdatePlayerInfo(_playerCar->CarPlace, controller.ThisSpeedRatio(), controller.MaxSpeed,
                                  _playerCar->CarProgress());
    if (FinalPlacingActive) UpdateFinalPlacing();
    if (_fireworks_GO && _carsInRaceOrdered.front()->CarProgress() > FireworksAt) _fireworks_GO->SetActive(true);
}

void Race_Manager::UpdateFinalPlacing() {
    if (_nextRacePlacesStat < _raceData.RacePlacesStats.size() &&
        _playerCar->CarProgress() >= _raceData.RacePlacesStats[_nextRacePlacesStat].StartPercent)
        UpdateRacePlaceStat();
    // Fades the pushing in and out: at a speed of 1 and steps of 0.02 seconds, it takes 50 steps.
    _placingActivity = MoveTowards(_placingActivity, _racePlaceStat.TargetPlace >= 1 ? 1.0f : 0.0f,
                                   _placingActivity_ChangeSpeed * Time::PhysicsStep());

    const int count = int(_carsInRaceOrdered.size());
    const auto set = [this](int place, float ratio) {
        _carsInRaceOrdered[std::size_t(place)]->CarStats_Reader->SetPlacingVariables(ratio, _placingActivity);
    };
    set(0, _carsInRaceOrdered.front()->IsPlayerCar ? 1.0f : DefaultPlacingActivities.front());
    if (_placingActivity <= 0.0f) return;
    // Places beyond the table share its last value, 0.46.
    for (int place = 1; place < count; ++place)
        set(place, DefaultPlacingActivities[std::min(std::size_t(place), DefaultPlacingActivities.size() - 1)]);

    // Whoever stands between the player and the wanted place goes the other way.
    const int player = _playerCar->CarPlace;
    // Counted from 0 like CarPlace, so a step without a target gives -1; hence the lower bound in
    // the last loop.
    const int target = _racePlaceStat.TargetPlace - 1;
    if (player < target) {
        set(player, 0.0f);
        // With the player at index 1 and TargetPlace 4, the player gets 0 and indexes 2 and 3 get
        // 1. The bound covers targets beyond the last car.
        for (int place = player + 1; place <= std::min(target, count - 1); ++place)
            set(place, 1.0f);
    } else if (player > target) {
        set(player, 1.0f);
        for (int place = std::max(target, 0); place < player; ++place)
            set(place, 0.0f);
    }
}

}
