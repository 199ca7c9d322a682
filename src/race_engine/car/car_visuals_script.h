#pragma once

#include "engine/motion/animator.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/ui/value_controls.h"

namespace Engine {
class Camera;
class MeshRenderer;
}

namespace Tumble {

class CarMainScript;

// What belongs to the car's look but not to its model: steered wheels, the body's motion, and the labels above it.
class CarVisuals_Script final : public Engine::Behaviour {
public:
    CarVisuals_Script();
    ~CarVisuals_Script() override;
    void Initialize(CarMainScript& car);

    void SetSteering(float steering_Ratio);  // each physics step; degrees divided by 180
    // A new surface, or the end of a boost. By force it is shown at once.
    void SetRoadType(bool buff, bool force);

    // --- labels
    void SetBuffArrows(Engine::SpritePtr sprite);  // null: none
    void UpgradeBuffEffect(Engine::SpritePtr sprite);
    void SetBuffBarActive(bool active);
    void UpdateBuffBar(float buffUseRatio);
    void UpdateUseCount(int newBuffCount);
    void SetInfinityMode();  // the boost never runs out; for the rest of the race
    void ShowCarInfo();
    void HideCarInfo();
    void UpdateCarPlace(int carPlace, const std::string& newPlaceText);  // from 1
    void ShowNickname(bool isPlayer = false);
    void HideNickname();
    void SetPlayerFacePreviewLayerToRenders();
    void UpdateCarSpeed(float newSpeed);  // for developers
    void UpdateCarSpeedColor(Engine::Color color);
    bool BuffBarOn() const { return _buffBarOn; }

    FIELD(Engine::SceneObject, CarContainer_Tr);  // the model stands under it

private:
    void OnPhysicsStep() override;
    void OnLateStep() override;
    void PlaceLabel(const Engine::Camera& camera);
    bool GivesWay(const Engine::Camera& camera) const;

    VALUE(float, steering_Mult, 180.0f);
    VALUE(float, steering_Lerp, 10.0f);  // a second

    OPTIONAL_FIELD(Engine::SceneObject, _headlights);  // on at night
    // The labels; a car can do without any of them.
    OPTIONAL_FIELD(Engine::SceneObject, carInfo_Tr);    // goes along with the pilot
    OPTIONAL_FIELD(Engine::SceneObject, carCanvas_Tr);  // turns to the camera
    OPTIONAL_FIELD(Engine::CanvasGroup, _label);        // the place or the name
    OPTIONAL_FIELD(Engine::Text, carPlace_Text);
    OPTIONAL_FIELD(Engine::Text, carSpeed_Text);
    OPTIONAL_FIELD(Engine::SceneObject, playerIndicatorImage);
    OPTIONAL_FIELD(Engine::SceneObject, _carPlacePanel);
    OPTIONAL_FIELD(Engine::SceneObject, _carNicknamePanel);
    OPTIONAL_FIELD(Engine::Text, _carNicknameText);
    OPTIONAL_FIELD(Engine::Image, buffArrowImage);
    OPTIONAL_FIELD(Engine::Image, buffProgressArrowImage);
    OPTIONAL_FIELD(Engine::Animator, buffProgressAnimator);
    OPTIONAL_FIELD(Engine::SceneObject, buffBar_GO);
    OPTIONAL_FIELD(Engine::Slider, buffBar);
    OPTIONAL_FIELD(Engine::Text, useCount_Text);
    OPTIONAL_FIELD(Engine::SceneObject, infinityIcon);

    Engine::Handle<CarMainScript> _car;
    Engine::Handle<Engine::SceneObject> _playerTr;  // the pilot
    float _previousSteering = 0.0f;                 // degrees
    Engine::Vector2 _nameSize;
    Engine::Vector2 _labelMiddle;  // on the screen
    Engine::Vector2 _labelHalf;
    bool _givesWay = false;
    double _comesBackAt = 0.0;
    bool _buff = false;
    bool _blockFrontWheels = false;
    bool _isInfinityBuffMode = false;
    bool _buffBarOn = false;
};

}
