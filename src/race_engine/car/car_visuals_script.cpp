/*
 * Turns a car's steered parts, moves its body and keeps the labels above it readable. Initialize
 * must come before SetSteering and SetRoadType, which use the car without asking whether there is
 * one. The physics step applies the body's motion; the late step puts the label canvas in front of
 * the car, measures the shown label on the screen and fades it out where it would lie on a more
 * important one. For that, the scripts of the cars in a race read each other's label rectangle and
 * whether it has given way.
 */
#include "race_engine/car/car_visuals_script.h"

#include "engine/scene/world.h"
#include "engine/stage/camera.h"
#include "engine/stage/mesh_renderer.h"
#include "model/pilot.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/car/car_transition_script.h"
#include "race_engine/car/car_variant_script.h"
#include "race_engine/car/pilot_controller.h"
#include "race_engine/driving/race_manager.h"
#include "race_engine/view/ui_manager.h"

namespace Tumble {

BEHAVIOUR(CarVisuals_Script)

using namespace Engine;

namespace {
constexpr float LabelScale = 0.00062f;  // of a canvas unit, for each unit of distance
constexpr float MaxLabelDistance = 9.0f;
constexpr float LabelLead = 0.8f;   // towards the camera
constexpr float LabelGap = 14.0f;   // on the screen, to whoever has given way
constexpr float LabelFade = 6.0f;   // a second
constexpr double LabelPause = 0.6;  // seconds for which its way must be free, or it would blink in a crowd
constexpr Color PlayerNicknameColor{0.46f, 0.92f, 0.1f, 1.0f};
constexpr Color OpponentNicknameColor{1.0f, 1.0f, 1.0f, 1.0f};

// Takes a component or a scene object: what has Object() is switched through it, the other
// directly. An empty field is passed over, so callers needn't check optional ones.
template <class T>
void Show(const T& label, bool isShown) {
    if (!label) return;
    if constexpr (requires { label->Object(); })
        label->Object().SetActive(isShown);
    else
        label->SetActive(isShown);
}
}

CarVisuals_Script::CarVisuals_Script() = default;
CarVisuals_Script::~CarVisuals_Script() = default;

void CarVisuals_Script::Initialize(CarMainScript& car) {
    // Kept first, because SetBuffBarActive below leads to ShowCarInfo, which asks the car whether
    // it is the player's.
    _car = car;
    const auto& seat = car.CarVariantScript->PlayerPlace_Tr;
    if (car.PilotController) {
        car.PilotController->InitializeCore(car);
        car.PilotController->Initialize(seat ? *seat : *CarContainer_Tr);
        _playerTr = car.PilotController->Object();
    }
    const auto& scenery = car.RaceManager().TrackElements().Visual;
    Show(_headlights, scenery && scenery->dayTime == Tavren::Services::DayTime::Night);
    SetBuffArrows(nullptr);
    SetBuffBarActive(false);
    HideNickname();
    if (_carNicknameText && car.RaceSubject() && car.RaceSubject()->Pilot) {
        _carNicknameText->SetLiteral(true);
        _carNicknameText->SetText(car.RaceSubject()->Pilot->Name);
        // Measured once, with the text already set; PlaceLabel takes this for the size of a name
        // instead of its panel's.
        _nameSize = _carNicknameText->PreferredSize(0.0f);
    }
}

void CarVisuals_Script::SetSteering(float steering_Ratio) {
    // Goes a part of the remaining way at each step. With a step of 0.02 s that part is 10 * 0.02
    // = 0.2, so a ratio of 0.1 aims at 18 degrees and the first step from 0 reaches 3.6.
    _previousSteering = Lerp(_previousSteering, steering_Mult * steering_Ratio, steering_Lerp * Time::PhysicsStep());
    const Tumble::CarVariantScript& model = *_car->CarVariantScript;
    // Fins turn against the wheels and three times as far: -30 degrees for 10.
    for (SceneObject* fin : model.Props_Y_Rotate)
        fin->SetLocalAngles({0.0f, -3.0f * _previousSteering, 0.0f});
    // Blocked wheels keep their last angle, while the smoothing above goes on for the fins and for
    // the time after.
    if (_blockFrontWheels) return;
    for (SceneObject* wheel : model.Wheels_Y_Rotate)
        wheel->SetLocalAngles({0.0f, _previousSteering, 0.0f});
}

void CarVisuals_Script::SetRoadType(bool buff, bool force) {
    CarTransitionScript& transition = *_car->CarTransitionScript;
    // With the form unchanged only the height is set again. Force goes past this, so that a form
    // can also be set when _buff already has its value, as false has at the start.
    if (!force && buff == _buff) return transition.SetDebuffedHeight();
    _buff = buff;
    if (buff)
        transition.Buff(force);
    else
        transition.Debuff(force);
    // On the water its rudders steer it.
    if (_car->CarType() == Tavren::Models::SurfaceType::Rainy) _blockFrontWheels = buff;
}

void CarVisuals_Script::OnPhysicsStep() {
    if (!_car) return;
    const Tumble::CarVariantScript& model = *_car->CarVariantScript;
    model.BodyTransformBehaviour().Move().Apply(*model.CarBody_Tr);
}

// --- labels

// Labels keep nearly the same size on the screen, so that those of near cars hide nothing.
void CarVisuals_Script::OnLateStep() {
    if (carInfo_Tr && _playerTr) carInfo_Tr->SetPosition(_playerTr->Position());
    const Camera* camera = carCanvas_Tr ? Camera::Main() : nullptr;
    if (!camera) return;
    // Its own car would hide it.
    const Vector3 place = carCanvas_Tr->Parent()->Position();
    // Reckoned from the parent anew at each frame; from the canvas's own position the lead would
    // add up.
    carCanvas_Tr->SetPosition(place + (camera->Object().Position() - place).Normalized() * LabelLead);
    const float distance = camera->WorldToScreen(carCanvas_Tr->Position()).Z;
    carCanvas_Tr->SetRotation(Quaternion::LookRotation(carCanvas_Tr->Position() - camera->Object().Position()));
    // Scale grows with distance, which evens out the perspective: 0.0031 at 5 units. From 9 units
    // on it stays at 0.00558, so labels farther off do shrink. The lower bound keeps it from
    // turning negative behind the camera.
    carCanvas_Tr->SetLocalScale(Vector3::One() * (LabelScale * Clamp(distance, 0.0f, MaxLabelDistance)));
    if (_label && _car) PlaceLabel(*camera);
}

void CarVisuals_Script::PlaceLabel(const Camera& camera) {
    const bool isNamed = _carNicknamePanel && _carNicknamePanel->ActiveSelf();
    const SceneObject* shown = isNamed ? _carNicknamePanel.Get() : _carPlacePanel.Get();
    if (!shown || !shown->IsActive()) {
        _givesWay = true;  // what isn't shown is in nobody's way
        return;
    }
    const Vector3 middle = camera.WorldToScreen(shown->Position());
    const Vector2 size = isNamed ? _nameSize : shown->Size();
    // Half the size from the middle is a corner: {100, 20} for a label of 200 by 40. Projecting
    // both points gives the half size on the screen, with scale and distance already in it.
    const Vector3 corner = camera.WorldToScreen(shown->PointToWorld({size.X * 0.5f, size.Y * 0.5f, 0.0f}));
    _labelMiddle = {middle.X, middle.Y};
    _labelHalf = Vector2{corner.X, corner.Y} - _labelMiddle;
    // Each frame with an overlap moves the return on: last covered at 12.0 s, the label gives way
    // until 12.6 s. GivesWay still reads the previous _givesWay, so it has to run before the next
    // line.
    if (GivesWay(camera)) _comesBackAt = Time::Game() + LabelPause;
    _givesWay = Time::Game() < _comesBackAt;
    _label->SetAlpha(MoveTowards(_label->Alpha(), _givesWay ? 0.0f : 1.0f, LabelFade * Time::Delta()));
}

// Where labels would lie on each other, the player's own can be read, then the nearest one.
bool CarVisuals_Script::GivesWay(const Camera& camera) const {
    const auto distanceOf = [&camera](const CarMainScript& car) {
        return car.IsPlayerCar ? 0.0f : Distance(camera.Object().Position(), car.Object().Position());
    };
    // Side by side, they don't take turns.
    const float gap = _givesWay ? LabelGap : 0.0f;
    // A label that has given way must be nearer by more than a hair to win. Against a car at 5.0
    // it still yields at 4.9, which counts as 5.7, and no longer does at 4.2.
    const float distance = distanceOf(*_car) + (_givesWay ? LabelLead : 0.0f);
    return std::ranges::any_of(_car->RaceManager().CarsInRace(), [&](const Ref<CarMainScript>& car) {
        const CarVisuals_Script& other = *car->CarVisuals_Script;
        // Labels that have given way or are hidden block nobody. At equal distances neither of two
        // shown labels yields.
        if (&other == this || other._givesWay || distanceOf(*car) >= distance) return false;
        const Vector2 way = other._labelMiddle - _labelMiddle;
        const Vector2 room = other._labelHalf + _labelHalf;
        // Rectangles overlap when their middles are closer than their half sizes together, on both
        // axes. With halves of 50 and 30, middles 90 apart are free, but not for a label that has
        // given way, which needs 94.
        return std::fabs(way.X) < room.X + gap && std::fabs(way.Y) < room.Y + gap;
    });
}

void CarVisuals_Script::SetBuffArrows(SpritePtr sprite) {
    for (const auto* image : {&buffArrowImage, &buffProgressArrowImage}) {
        if (!*image) continue;
        (*image)->SetSprite(sprite);
        Show(*image, sprite != nullptr);
    }
}

// Compares with the sprite now shown, so it has to be called before SetBuffArrows sets the new
// one, or the trigger is not set.
void CarVisuals_Script::UpgradeBuffEffect(SpritePtr sprite) {
    if (buffArrowImage && buffProgressAnimator && buffArrowImage->Sprite() != sprite)
        buffProgressAnimator->SetTrigger("Upgrade");
}

void CarVisuals_Script::SetBuffBarActive(bool active) {
    // The bar and the place panel take turns. Once the boost is infinite, a request for the bar
    // shows the car's info instead.
    _buffBarOn = active && !_isInfinityBuffMode;
    Show(buffBar_GO, _buffBarOn);
    if (_buffBarOn)
        HideCarInfo();
    else
        ShowCarInfo();
}

void CarVisuals_Script::UpdateBuffBar(float buffUseRatio) {
    if (buffBar) buffBar->SetValue(1.0f - buffUseRatio);
}

void CarVisuals_Script::UpdateUseCount(int newBuffCount) {
    if (useCount_Text) useCount_Text->SetText(std::to_string(newBuffCount));
}

void CarVisuals_Script::SetInfinityMode() {
    _isInfinityBuffMode = true;
    SetBuffBarActive(false);
    Show(useCount_Text, false);
    Show(infinityIcon, true);
}

void CarVisuals_Script::ShowCarInfo() {
    const bool isPlayer = _car && _car->IsPlayerCar;
    Show(_carPlacePanel, !isPlayer);
    Show(playerIndicatorImage, isPlayer);
}
// Leaves the player's indicator as it is; only the place makes room for the bar.
void CarVisuals_Script::HideCarInfo() {
    Show(_carPlacePanel, false);
}

void CarVisuals_Script::UpdateCarPlace(int carPlace, const std::string& newPlaceText) {
    if (!carPlace_Text) return;
    const auto [top, bottom] = UI_Manager::GetCarPlaceColor(carPlace);
    carPlace_Text->SetText(newPlaceText);
    carPlace_Text->SetGradient(top, top, bottom, bottom);
}

// While the name's panel is active, PlaceLabel measures it rather than the place.
void CarVisuals_Script::ShowNickname(bool isPlayer) {
    if (_carNicknameText) _carNicknameText->SetColor(isPlayer ? PlayerNicknameColor : OpponentNicknameColor);
    Show(_carNicknamePanel, true);
}
void CarVisuals_Script::HideNickname() {
    Show(_carNicknamePanel, false);
}

void CarVisuals_Script::SetPlayerFacePreviewLayerToRenders() {
    if (!_playerTr) return;
    for (MeshRenderer* renderer : _playerTr->FindAll<MeshRenderer>(true))
        renderer->Object().SetLayer(Layer::PlayerFacePreview);
}

void CarVisuals_Script::UpdateCarSpeed(float newSpeed) {
    if (!carSpeed_Text) return;
    char text[16];
    std::snprintf(text, sizeof text, "%.1f", double(newSpeed));
    carSpeed_Text->SetText(text);
}
void CarVisuals_Script::UpdateCarSpeedColor(Color color) {
    if (carSpeed_Text) carSpeed_Text->SetColor(color);
}

}
