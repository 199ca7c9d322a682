/*
 * Takes a race from loading the track to clearing it away. StartRace awaits InitRace, which builds
 * the road, spawns the cars and sets up the player, then sits out the countdown before
 * _isInitialized lets OnPhysicsStep work out the places. Finishes take another way: the result of
 * a car is queued in _arrivalsOfStep, and TellFinishes moves that car into the arrived front part
 * of _carsInRaceOrdered. _carsInRace keeps the order of the grid instead. StopRace may come while
 * the set-up is waiting, and _isStopped is how the set-up learns of it when it resumes.
 */
#include "race_engine/driving/race_manager.h"

#include "engine/core/format.h"
#include "engine/physics/physics.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "framework/context.h"
#include "framework/localization_service.h"
#include "framework/params_service.h"
#include "model/cards.h"
#include "model/params.h"
#include "race_engine/car/car_assets_service.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/car/car_object.h"
#include "race_engine/car/car_visuals_script.h"
#include "race_engine/driving/car_controller.h"
#include "race_engine/driving/car_path_finder.h"
#include "race_engine/driving/default_cards_service.h"
#include "race_engine/tavren_extensions.h"
#include "race_engine/tracks/track_assets_service.h"
#include "services/garage/car_service.h"

namespace Tumble {

BEHAVIOUR(Race_Manager)

using namespace Engine;
using namespace Tavren::Models;
namespace Services = Tavren::Services;

namespace {
// Samples between two points of the spline: while the road is laid, and while cars ask for it all the time.
constexpr int SplineHighPrecisionRate = 30;
constexpr int SplineOptimizedRate = 9;
constexpr float DepenetrationSpeed = 0.5f;
constexpr int CountdownSteps = 3;
constexpr float NoFactor = 0.001f;
}

Race_Manager::Race_Manager() = default;
Race_Manager::~Race_Manager() = default;

// --- setting up

void Race_Manager::OnWake() {
    if (!_ui_Manager) _ui_Manager.Set(&Object().Add<UI_Manager>());
}

Task<> Race_Manager::StartRace(RaceData raceData) {
    try {
        co_await InitRace(std::move(raceData));
    } catch (...) {
        // Cars that are only half there must not drive.
        StopRace();
        throw;
    }
}

Task<> Race_Manager::InitRace(RaceData raceData) {
    _raceData = std::move(raceData);
    Physics::SetDefaultDepenetrationSpeed(DepenetrationSpeed);
    _trackElements = std::make_unique<Services::TrackElements>(
        TavrenExtensions::Instantiate(co_await UnsafeTrackAssetsService->LoadResourcesAsync(UnsafeTrack->TrackId())));
    _trackElements->Spline->SetReverse(_trackElements->Attributes->Reversed);
    _spline = _trackElements->Spline->Spline.Get();
    _spline->SetSampleRate(SplineHighPrecisionRate);
    _splineLength = _spline->Length();
    _startPercent = _raceData.Track->StartsAt;
    // Wrapped to one lap for places on the spline: a start at 0.25 and a length of 1.5 laps give
    // 1.75, so the line lies at 0.75.
    _finishPercent = std::fmod(_startPercent + _raceData.Track->TrackLength, 1.0f);
    SetupRoad();
    co_await SpawnCars();
    // SpawnCars returns normally when the race is stopped during loading, so the stop has to be
    // tested again here.
    if (_isStopped) co_return;
    PlaceFinishLine();
    PlaceFinishPositions();
    PlaceFireworks();
    InitRacePlaceStat();
    if (_minimap)
        _minimap->InitMinimap(*_trackElements->Spline, _carsInRace, _startPercent, _finishPercent,
                              _raceData.StartPlace - 1);
    // Sets _playerCar, which the camera dereferences on the next line.
    SetupPlayer();
    _cameraManager->Initialize(*_playerCar);
    _pathfindersTracker->Initialize();
    // Lowered only after the road, the grid and the finish have been laid out with the fine rate.
    _spline->SetSampleRate(SplineOptimizedRate);
    InitDynamicBalance();
    for (CarMainScript* car : _carsInRaceOrdered)
        car->SetupRoad();
    if (_carSoundsController) _carSoundsController->MuteRoadEffects();

    _ui_Manager->UnsafeContext = UnsafeContext;
    _ui_Manager->UnsafeAudioTracksService = UnsafeAudioTrackService;
    _ui_Manager->UpdatePlayerInfo(_raceData.StartPlace - 1, 0.0f, 0.0f, 0.0f);
    co_await _ui_Manager->StartCountdown(UnsafeCoreContext && !UnsafeCoreContext->SandboxEnabled() ? CountdownSteps
                                                                                                   : 1);
    if (_isStopped || !IsAlive()) co_return;  // the player has left meanwhile
    if (_carSoundsController) _carSoundsController->UnmuteRoadEffects();
    for (CarMainScript* car : _carsInRaceOrdered)
        car->StartRace();
    _dynamicBalanceHolder->OnRaceStarted();
    // Comparing the optional with false leaves an empty one switched on; a plain negation would
    // test whether it holds a value at all. With FinalPlacingActive, UpdateFinalPlacing does the
    // pushing instead.
    if (_raceData.UseDynamicBalance == false || FinalPlacingActive) _dynamicBalanceHolder->Disable();
    // From here on OnPhysicsStep sorts the cars, which needs the player's car and the filled
    // lists.
    _isInitialized = true;
    EveryPhysicsStep().Subscribe(*this, &Race_Manager::TellFinishes);
}

void Race_Manager::SetupRoad() {
    _roadPartsHolder =
        std::make_unique<Services::RoadPartsHolder>(Services::RoadPartInfoExtensions::AsRoadParts(*UnsafeTrack));
    // There is no painting on water.
    const auto& parts = _roadPartsHolder->RoadPartInfos();
    // Only the first part decides, since the grid lies there. Hiding the parent covers the markers
    // that SpawnCars later copies under it.
    if (!parts.empty() && parts.front()->RoadType == SurfaceType::Rainy) _startPositionsParent->SetActive(false);
    _roadPartsHolder->CalculateEnds();
    _roadPartsHolder->InterpolateRoad(_startPercent, _finishPercent);
    if (_roadBuilder && DefaultRoadBuilderService)
        _roadBuilder->BuildRoad(*DefaultRoadBuilderService, *DefaultLoggerService, *_trackElements, parts);
}

Task<> Race_Manager::SpawnCars() {
    // Lives in the coroutine's frame, so the reference below stays valid across the waits.
    Services::LocalCardsService localCards;
    Services::ICardsService& cards = UnsafeCardsService ? *UnsafeCardsService : localCards;
    const Shared<Card> hiEnd = co_await cards.FindAsync(CardType::HiEnd);
    const Shared<Card> lowEnd = co_await cards.FindAsync(CardType::LowEnd);
    const Shared<ParamsWrapper> parameters = UnsafeParamsService->Current<ParamsWrapper>();

    float offsetX = _startsOffsets_X;
    // The offset changes its sign with each car, so neighbours on the grid stand on opposite
    // sides: 0.45, -0.45, 0.45 and so on.
    for (int i = 0; i < _raceData.CarCount; ++i, offsetX = -offsetX) {
        const int carPlace = i + 1;
        const bool isPlayer = carPlace == _raceData.StartPlace;
        // The queue must hold a subject for each place but the player's. With six cars and
        // StartPlace 3, its entries go to places 1, 2, 4, 5 and 6. The exception reaches
        // StartRace, which clears away the cars spawned so far.
        if (!isPlayer && UnsafeRivalSubjects.empty())
            throw InvalidOperationException("There are fewer rivals than places on the grid.");
        const Shared<RaceSubject> subject = isPlayer ? UnsafePlayerSubject : UnsafeRivalSubjects.front();
        if (!isPlayer) UnsafeRivalSubjects.pop_front();

        const Ref<CarMainScript> car = _car.Copy(nullptr);
        // Listed before the first wait of this round, so that StopRace also finds and destroys a
        // car whose resources are still loading.
        _carsInRace.push_back(car);
        _carsInRaceOrdered.push_back(car.Pointer());
        // Only queued here. TellFinishes needs the arrivals of a step together to sort them by
        // time before it gives out places.
        car->CarFinishedListener().Subscribe(*car, [this, arrived = car.Pointer()](const auto& result) {
            _arrivalsOfStep.push_back({arrived, result});
        });

        const Ref<SceneObject> marker = _startPosition.Copy(_startPositionsParent.Get());
        const GridSlot slot = PlaceTransformOnSpline(
            *marker, _startPercent, offsetX,
            RoadCarsOffsets::GetStartOffsetPercent(carPlace, _raceData.CarCount, _raceData.Duel, *_raceData.Track));
        car->Object().SetName(Format("{0}_{1}", car->Object().Name(), i));
        car->Object().SetPosition(marker->Position());
        car->Object().SetRotation(marker->Rotation());

        const auto resources =
            co_await UnsafeCarAssetsService->LoadResourcesAsync(ResourceType::Core, subject->Car, subject->Pilot);
        const auto level = co_await UnsafeCarService->DescribeLevelAsync(subject->Car);
        // StopRace may have destroyed this car during the two waits above, so it must not be
        // initialized any more.
        if (_isStopped) co_return;
        // FinishPercent is not wrapped here, unlike _finishPercent: it counts whole laps too, such
        // as 1.75 for a start at 0.25 and a length of 1.5.
        car->Initialize(*this, {.TrackElements = _trackElements.get(),
                                .RaceSubject = subject,
                                .CarResources = resources,
                                .HiEnd = hiEnd,
                                .LowEnd = lowEnd,
                                .CarLevel = level->Current,
                                .BaseBuffFactor = parameters->Cars->Base->BaseBuffFactor,
                                .StartPercent = _startPercent,
                                .CarPercent = slot.SplinePercent,
                                .CarLaps = slot.Laps,
                                .FinishPercent = _startPercent + _raceData.Track->TrackLength,
                                .TrailsSpawnParent = _trailsSpawnParent.Get(),
                                .CarIndex = i});
        // Counted from 0, while the shown place counts from 1. Setting both here means that
        // UpdatePlacing rewrites the label only once the place really changes.
        car->CarPlace = i;
        const std::string suffix = GetPlaceSuffirx(carPlace);
        _ui_Manager->SetPlaceText(carPlace, suffix);
        car->CarVisuals_Script->UpdateCarPlace(carPlace, std::to_string(carPlace) + suffix);
    }
}

void Race_Manager::SetupPlayer() {
    // The checked access throws when StartPlace is not between 1 and the number of cars; a
    // StartPlace of 0 turns into a huge index and throws as well.
    CarMainScript& player = *_carsInRace.at(std::size_t(_raceData.StartPlace - 1));
    _playerCar = player;
    player.IsPlayerCar = true;
    player.SetupFacePreviewCamera();
    player.CarPathFinder->SetDebuggerActive(true);
    for (const Ref<CarMainScript>& car : _carsInRace)
        car->CarVisuals_Script->ShowCarInfo();
    // The rest of the method is about sound only. Set-up of the player that must happen without a
    // sound controller belongs above this line.
    if (!_carSoundsController) return;
    _carSoundsController->SetupCar(player);
    _carSoundsController->UnsafeHaptic = UnsafeContext ? &UnsafeContext->Haptic() : nullptr;
    _carSoundsController->Object().SetParent(&player.CarController->Object(), false);
    _carSoundsController->Object().SetLocalPosition({});
    _carSoundsController->Object().SetLocalRotation({});
    player.SetSoundController(*_carSoundsController);
}

void Race_Manager::InitDynamicBalance() {
    DynamicBalanceHolder::CheckPoints checkPoints;
    for (const Ref<CarMainScript>& car : _carsInRace)
        checkPoints.emplace_back(car.Pointer(), car->CheckPoints());
    _dynamicBalanceHolder->Init(std::move(checkPoints), DefaultLoggerService);
}

void Race_Manager::StopRace() {
    // The flag is never set back, so a second call does nothing, such as the one from StartRace
    // when the set-up fails after a stop.
    if (std::exchange(_isStopped, true)) return;
    // Told before anything is torn down, so listeners can still reach the cars and the player's
    // car.
    _onRaceStop.Emit();
    // Keeps OnPhysicsStep away from UpdatePlacing, which dereferences the player's car without a
    // test.
    _isInitialized = false;
    // The holder was handed pointers to the cars, so it is switched off before they are destroyed.
    _dynamicBalanceHolder->Disable();
    _pathfindersTracker->SetEnabled(false);
    _cameraManager->SetEnabled(false);
    // Null when the race is stopped before the track has been loaded.
    if (_trackElements) {
        _trackElements->Spline->Destroy();
        _trackElements->Attributes->Destroy();
        _trackElements->Visual->Destroy();
    }
    // The member is emptied first and the loop runs over the old list, so whatever looks at
    // CarsInRace during the destruction finds no car there.
    for (const Ref<CarMainScript>& car : std::exchange(_carsInRace, {})) {
        car->Object().SetActive(false);  // not one more step
        car->Object().Destroy();
    }
    // This list and the arrivals hold plain pointers to the cars just destroyed.
    _carsInRaceOrdered.clear();
    _arrivalsOfStep.clear();
    _playerCar = nullptr;
}

// Whoever has arrived keeps his place, whoever rolls past him behind the line. Cars that arrive in the same step are
// told by their times.
void Race_Manager::TellFinishes() {
    std::vector<Arrival> arrivals = std::exchange(_arrivalsOfStep, {});
    std::ranges::sort(arrivals, {}, [](const Arrival& arrival) { return arrival.Result.RaceTimeSeconds; });
    for (Arrival& arrival : arrivals) {
        const auto car = std::ranges::find(_carsInRaceOrdered, arrival.Car);
        // Moves the car to the end of the arrived part and shifts those between back by one. With
        // A B C D, one arrived and D coming in, the order becomes A D B C; D gets place 1, counted
        // from 0, and the count grows to 2. The car must not be in the arrived part yet, or the
        // range would be invalid.
        std::rotate(_carsInRaceOrdered.begin() + _arrivedCount, car, car + 1);
        arrival.Result.Place = _arrivedCount++;
        if (arrival.Car == _playerCar.Get()) _cameraManager->ComeClose();
    }
    // Told only when all arrivals of the step have their places, so a listener sees the finished
    // order.
    for (const Arrival& arrival : arrivals)
        _carFinished.Emit(arrival.Result);
}

void Race_Manager::OnPhysicsStep() {
    if (_minimap) _minimap->UpdateMinimap(_carsInRace);
    // The minimap above is refreshed during the countdown too; places and the finish line wait for
    // the start.
    if (!_isInitialized) return;
    UpdatePlacing();
    CheckFinishLineSwitch();
}

// --- the player's wishes

void Race_Manager::StartPlayerNitro(bool superNitro) {
    // Null until SetupPlayer has run and again after StopRace; a wish that comes then is dropped.
    if (!_playerCar) return;
    _playerCar->CarController->StartNitro(superNitro);
    _cameraManager->StartNitro();
}

void Race_Manager::StopPlayerNitro() {
    if (!_playerCar) return;
    _playerCar->CarController->StopNitro();
    _cameraManager->StopNitro();
}

void Race_Manager::SetPlayerNicknameActive(bool isActive) {
    if (!_playerCar) return;
    if (isActive)
        _playerCar->CarVisuals_Script->ShowNickname(true);
    else
        _playerCar->CarVisuals_Script->HideNickname();
}

void Race_Manager::SetRivalsInfoActive(bool isActive) {
    for (const Ref<CarMainScript>& car : _carsInRace) {
        if (car->IsPlayerCar) continue;
        if (isActive)
            car->CarVisuals_Script->ShowCarInfo();
        else
            car->CarVisuals_Script->HideCarInfo();
    }
}

void Race_Manager::SetRivalsNicknameActive(bool isActive) {
    for (const Ref<CarMainScript>& car : _carsInRace) {
        if (car->IsPlayerCar) continue;
        if (isActive)
            car->CarVisuals_Script->ShowNickname();
        else
            car->CarVisuals_Script->HideNickname();
    }
}

// --- what the cars ask and tell

CarMainScript* Race_Manager::GetPlayerCar() const {
    return _playerCar.Get();
}

float Race_Manager::GetSurfaceFactor(const Shared<CarLevel>& carLevel, float progress, SurfaceType roadType) const {
    // Zero stands for no effect, also when there is nothing to work it out from.
    if (!UnsafeParamsService || !carLevel || roadType == SurfaceType::Any) return 0.0f;
    const float baseBuffFactor = UnsafeParamsService->Current<ParamsWrapper>()->Cars->Base->BaseBuffFactor;
    const float surfaceFactor = baseBuffFactor * CarExtensions::AsSurfaceFactor(*carLevel, roadType);
    return CarExtensions::AccumulateInfo(*carLevel, progress, surfaceFactor, baseBuffFactor).second;
}

SpritePtr Race_Manager::GetBuffArrowSpriteOrDefault(int accumulateStepNumber, float factorValue) const {
    // The size counts and not the sign: -0.2 still gets an arrow, 0.0005 does not. Null means that
    // no arrow is shown, as for step numbers outside 1 to 3.
    if (!_playerCar || std::fabs(factorValue) < NoFactor) return nullptr;
    switch (accumulateStepNumber) {
        case 1:
            return _singleBuffSprite;
        case 2:
            return _doubleBuffSprite;
        case 3:
            return _tripleBuffSprite;
        default:
            return nullptr;
    }
}

std::string Race_Manager::GetPlaceSuffirx(int number) const {
    // The key is itself the English ending, so it serves as the text when there is no context to
    // translate it.
    const char* key = number == 1 ? "st" : number == 2 ? "nd" : number == 3 ? "rd" : "th";
    return UnsafeContext ? UnsafeContext->Localization().GetString(key) : key;
}

void Race_Manager::UpdateBuffBar(float barValue) {
    // Without a player's car the listeners hear nothing either, so the stream and the car's own
    // display stay in step. The three methods below keep the same rule.
    if (!_playerCar) return;
    _buffProgress.Emit(barValue);
    _playerCar->CarVisuals_Script->UpdateBuffBar(barValue);
}

void Race_Manager::UpdateBuffCount(int buffCount) {
    if (!_playerCar) return;
    _buffUseCount.Emit(buffCount);
    _playerCar->CarVisuals_Script->UpdateUseCount(buffCount);
}

void Race_Manager::SetActiveBar(bool isActive) {
    if (!_playerCar) return;
    _buffBarActive.Emit(isActive);
    _playerCar->CarVisuals_Script->SetBuffBarActive(isActive);
}

void Race_Manager::SetBuffArrows(const SpritePtr& sprite) {
    if (!_playerCar) return;
    _buffArrows.Emit(sprite);
    _playerCar->CarVisuals_Script->UpgradeBuffEffect(sprite);
    _playerCar->CarVisuals_Script->SetBuffArrows(sprite);
}

}
