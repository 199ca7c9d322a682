#pragma once

#include "engine/motion/animation_player.h"
#include "engine/stage/mesh_renderer.h"
#include "engine/stage/particles.h"
#include "model/track.h"
#include "race_engine/car/car_object.h"

namespace Tumble {

class UniqueVehicleBehaviour;

struct SurfaceFloatPair {
    Tavren::Models::SurfaceType SurfaceType = Tavren::Models::SurfaceType::Plain;
    float Value = 0.0f;
};
// In templates: "OffRoad 0.1, Icy 0.05".
void ParseValue(std::string_view text, std::vector<SurfaceFloatPair>& pairs);
// Of the first pair with that surface, else 0.
float FindValue(const std::vector<SurfaceFloatPair>& pairs, Tavren::Models::SurfaceType surface);

// At the top of every car's template, beside the CarVariantScript: dresses the car, and shows it outside of races.
class CarObjectBehaviour final : public Engine::Behaviour {
public:
    static constexpr float DefaultOutline = 1.5f;

    CarObjectBehaviour();
    ~CarObjectBehaviour() override;

    // --- the steps of CarObjectResources::InstantiateSafe
    void ApplyMaterials(const CarObjectMaterials& materials);
    void ApplyLayer(ResourceType type);
    void RenderPilotObject(const Engine::Template* pilot, const std::shared_ptr<Engine::Material>& material);
    void RemovePilotObject();
    void DisableCoreObjects();
    void Initialize(ResourceType type);

    void EnableOutline() { ApplyOutline(DefaultOutline); }
    void DisableOutline() { ApplyOutline(0.0f); }
    void SetCarShadowActive(bool isActive);
    Engine::SceneObject* CarShadow() const { return _carShadow.Get(); }  // may be missing

    // --- changing its form, from that second of the change on. There is no debuff at once.
    void Buff(float startTime);
    void Debuff(float startTime);
    void BuffInstant();
    void EnableTransitionFx(bool isEnabled);  // the stars and the dust of a change
    // Lets the car, its body and its wheels go up and down with the change, until it is switched off.
    void SetBodyPositionsOnLateUpdate() { _isLifting = true; }
    void ExternalFixedUpdate(float speed);  // of its own moving parts, each physics step
    float YOffsetByType(Tavren::Models::SurfaceType type) const { return FindValue(_yOffsetByType, type); }

private:
    void OnWake() override;
    void OnEnable() override;
    void OnLateStep() override;
    void OnDisable() override { _isLifting = false; }
    void ApplyOutline(float width);
    void Play(const std::string& clip, float time);

    // What the car's materials paint. Without a list: the body's model but for its parts below, and all wheels.
    LIST_FIELD(Engine::MeshRenderer, _bodyRenderers);
    LIST_FIELD(Engine::MeshRenderer, _bodyPartsRenderers);
    LIST_FIELD(Engine::MeshRenderer, _engineRenderers);  // keep their own
    LIST_FIELD(Engine::MeshRenderer, _wheelsRenderers);
    LIST_FIELD(Engine::MeshRenderer, _discsRenderers);
    FIELD(Engine::SceneObject, _pilotRoot);
    LIST_FIELD(Engine::SceneObject, _coreOnlyObjects);  // shown in races only
    OPTIONAL_FIELD(Engine::SceneObject, _carShadow);
    OPTIONAL_FIELD(Engine::Particles, _transitionPs);  // both play when a clip switches them on
    OPTIONAL_FIELD(Engine::Particles, _dropPs);
    VALUE(std::string, _buffAnimation, "Buff");
    VALUE(std::string, _debuffAnimation, "Debuff");

    // The ratios are animated by the clips, from 0 to 1.
    VALUE(float, _carJumpRatio, 0.0f);
    VALUE(float, _carJumpHeight, 0.6f);
    FIELD(Engine::SceneObject, _carTr);
    VALUE(float, _carHeightRatio, 0.0f);
    VALUE(float, _carMaxHeight, 0.0f);
    FIELD(Engine::SceneObject, _carBodyTr);
    VALUE(float, _wheelsHeightRatio, 0.0f);
    VALUE(float, _wheelsMaxHeight, 0.0f);
    FIELD(Engine::SceneObject, _wheelsTr);
    VALUE(std::vector<SurfaceFloatPair>, _yOffsetByType);

    UniqueVehicleBehaviour* _uniqueVehicleBehaviour = nullptr;
    Engine::AnimationPlayer* _transitionAnim = nullptr;
    Engine::Vector3 _carTrStartPos;
    Engine::Vector3 _carBodyStartPos;
    Engine::Vector3 _wheelsTrStartPos;
    bool _isLifting = false;
};

// At the top of the pilot's template.
class PilotObjectBehaviour final : public Engine::Behaviour {
public:
    PilotObjectBehaviour();
    ~PilotObjectBehaviour() override;
    // The suit and the helmet. None changes nothing.
    void ApplyMaterial(const std::shared_ptr<Engine::Material>& material);
    void ApplyOutline(float width);

private:
    OPTIONAL_FIELD(Engine::MeshRenderer, _bodyRenderer);
    OPTIONAL_FIELD(Engine::MeshRenderer, _helmRenderer);
};

}
