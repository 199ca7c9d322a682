#pragma once

#include "engine/draw/sprite.h"
#include "engine/scene/object.h"

namespace Engine {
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

    VALUE(float, steering_Mult, 180.0f);
    VALUE(float, steering_Lerp, 10.0f);  // a second

    Engine::Handle<CarMainScript> _car;
    float _previousSteering = 0.0f;  // degrees
    bool _buff = false;
    bool _blockFrontWheels = false;
    bool _isInfinityBuffMode = false;
    bool _buffBarOn = false;
};

}
