/*
 * Makes car objects from their resources and changes their look and form. InstantiateSafe copies
 * the template, puts on the materials and then parts the ways: in a race the model loses its
 * pilot, elsewhere it may get one and its race-only parts are switched off. Materials, layer and
 * outline all work on the renderer lists, which OnWake completes where the model leaves them
 * empty, so it has to run before them. Later Buff and Debuff play the change of form, while
 * OnLateStep lifts the parts from the rest positions taken in OnEnable.
 */
#include "race_engine/car/car_object_behaviour.h"

#include "engine/core/text.h"
#include "engine/scene/template.h"
#include "engine/stage/mesh_renderer.h"
#include "framework/utils/transform_extensions.h"
#include "model/find_by.h"
#include "race_engine/car/car_variant_script.h"
#include "race_engine/car/car_wheel.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"

namespace Tumble {

BEHAVIOUR(CarObjectBehaviour)
BEHAVIOUR(PilotObjectBehaviour)

using namespace Engine;

namespace {

constexpr std::string_view OutlineWidth = "_OutlineWidth";
// Nodes of a car's model that aren't simply its body.
constexpr std::string_view PartsNode = "parts";
constexpr std::string_view EngineNode = "engine";

using MaterialPtr = std::shared_ptr<Material>;

void ApplyMaterial(const ListField<MeshRenderer>& renderers, const MaterialPtr& material) {
    // Without a material the renderers keep the one from the template.
    if (!material) return;
    for (MeshRenderer* renderer : renderers)
        renderer->SetSharedMaterial(material);
}

// Copies of materials only where something changes: what looks the same is drawn together.
void SetOutline(MeshRenderer& renderer, float width) {
    for (std::size_t i = 0; i < renderer.SharedMaterials().size(); ++i)
        if (renderer.SharedMaterials()[i] && renderer.SharedMaterials()[i]->OutlineWidth != width)
            renderer.OwnMaterial(i).SetFloat(OutlineWidth, width);
}

// Walks up from the object, which counts itself, and stops below top, whose own name doesn't
// count. A mesh two levels below a node called "engine" is therefore still found to be under it.
bool IsUnder(const SceneObject& object, const SceneObject& top, std::string_view name) {
    for (const SceneObject* node = &object; node && node != &top; node = node->Parent())
        if (node->Name() == name) return true;
    return false;
}

}

// Reads a list such as "OffRoad 1.5, Icy 2" into two pairs. Old contents are dropped first, and if
// an entry can't be read the exception leaves the list only partly filled.
void ParseValue(std::string_view text, std::vector<SurfaceFloatPair>& pairs) {
    pairs.clear();
    for (const std::string& part : Split(text, ',')) {
        const std::vector<std::string> words = Split(Trim(part), ' ');
        if (words.size() != 2) throw FormatException("\"" + part + "\" is no surface with a number.");
        SurfaceFloatPair& pair = pairs.emplace_back();
        pair.SurfaceType = ParseEnum<Tavren::Models::SurfaceType>(words[0]);
        Detail::ParseValue(words[1], pair.Value);
    }
}

float FindValue(const std::vector<SurfaceFloatPair>& pairs, Tavren::Models::SurfaceType surface) {
    // A surface that isn't listed gives 0, just like one listed with 0; callers can't tell them
    // apart.
    const auto found = FindBy(pairs, &SurfaceFloatPair::SurfaceType, surface);
    return found ? found->Value : 0.0f;
}

// --- making one

Ref<CarObjectBehaviour> CarObjectResources::InstantiateSafe(SceneObject* parent) const {
    const Ref<CarObjectBehaviour> car = Copy<CarObjectBehaviour>(CarTemplate, parent);
    if (CarMaterials) car->ApplyMaterials(*CarMaterials);
    car->ApplyLayer(ResourceType);
    if (ResourceType == ResourceType::Core) {
        // A race seats a pilot of its own.
        car->RemovePilotObject();
        car->DisableOutline();
    } else {
        // A pilot needs both template and material; if either is missing, the seat is emptied
        // instead, so that nothing from the template stays in it.
        if (HasPilot())
            car->RenderPilotObject(PilotTemplate, PilotMaterial);
        else
            car->RemovePilotObject();
        car->DisableOutline();
        car->DisableCoreObjects();
        car->SetCarShadowActive(false);
        // The variant script belongs to the race, so here it is switched off together with its
        // brake lights. Models without one are passed over.
        if (CarVariantScript* variant = car->Object().Get<CarVariantScript>()) {
            variant->SetEnabled(false);
            if (variant->BreaksLights_GO) variant->BreaksLights_GO->SetActive(false);
        }
        // The receiver is found by this text, so whoever renames the method must change it here
        // too.
        car->Object().SendMessage("MetaDebuff");
    }
    car->Initialize(ResourceType);
    return car;
}

CarObjectBehaviour::CarObjectBehaviour() = default;
CarObjectBehaviour::~CarObjectBehaviour() = default;

void CarObjectBehaviour::OnWake() {
    _uniqueVehicleBehaviour = Object().Find<UniqueVehicleBehaviour>(true);
    _transitionAnim = Object().Get<AnimationPlayer>();
    // Lists set in the model take precedence; the search only fills empty ones. The wheels come
    // first, because the body search below has to leave them out.
    if (_wheelsRenderers.empty()) {
        std::vector<MeshRenderer*> wheels;
        for (CarWheel* wheel : Object().FindAll<CarWheel>(true))
            wheels.push_back(wheel->Tyre.Get());
        _wheelsRenderers.Set(std::move(wheels));
    }
    // A body list set in the model ends the whole search, so such a model must also name its parts
    // and engine renderers itself.
    if (!_bodyRenderers.empty()) return;
    // Engine is asked before parts, so a mesh below nodes of both names goes to the engine; what
    // is below neither is body.
    std::vector<MeshRenderer*> body, parts, engine;
    for (MeshRenderer* renderer : _carBodyTr->FindAll<MeshRenderer>(true)) {
        const SceneObject& node = renderer->Object();
        if (std::ranges::find(_wheelsRenderers, renderer) != _wheelsRenderers.end()) continue;
        // A first material with a name marks a mesh that keeps its own look. It enters none of
        // these lists and so gets no body material, layer or outline from the methods below.
        if (!renderer->SharedMaterials().empty() && !renderer->SharedMaterials().front()->Name.empty()) continue;
        (IsUnder(node, *_carBodyTr, EngineNode)  ? engine
         : IsUnder(node, *_carBodyTr, PartsNode) ? parts
                                                 : body)
            .push_back(renderer);
    }
    _bodyRenderers.Set(std::move(body));
    if (_bodyPartsRenderers.empty()) _bodyPartsRenderers.Set(std::move(parts));
    if (_engineRenderers.empty()) _engineRenderers.Set(std::move(engine));
}

void CarObjectBehaviour::ApplyMaterials(const CarObjectMaterials& materials) {
    ApplyMaterial(_bodyRenderers, materials.BodyMaterial);
    ApplyMaterial(_bodyPartsRenderers, materials.BodyPartsMaterial);
    ApplyMaterial(_wheelsRenderers, materials.WheelsMaterial);
    ApplyMaterial(_discsRenderers, materials.DiscsMaterial);
}

void CarObjectBehaviour::ApplyLayer(ResourceType) {
    for (const auto* renderers :
         {&_bodyRenderers, &_bodyPartsRenderers, &_engineRenderers, &_wheelsRenderers, &_discsRenderers})
        for (MeshRenderer* renderer : *renderers)
            renderer->Object().SetLayer(Layer::UiModel);
}

void CarObjectBehaviour::ApplyOutline(float width) {
    for (const auto* renderers :
         {&_bodyRenderers, &_bodyPartsRenderers, &_engineRenderers, &_wheelsRenderers, &_discsRenderers})
        for (MeshRenderer* renderer : *renderers)
            SetOutline(*renderer, width);
}

// Adds a pilot without clearing the root, so a second call would seat a second one;
// InstantiateSafe calls it once for a fresh copy.
void CarObjectBehaviour::RenderPilotObject(const Template* pilot, const MaterialPtr& material) {
    const Ref<PilotObjectBehaviour> object = Copy<PilotObjectBehaviour>(pilot, _pilotRoot.Get());
    object->ApplyMaterial(material);
    object->ApplyOutline(0.0f);
}

void CarObjectBehaviour::RemovePilotObject() {
    Tavren::Utils::TransformExtensions::Clear(_pilotRoot.Get());
    // A unique vehicle is asked to remove its pilot as well, since clearing the root doesn't reach
    // what it manages itself.
    if (_uniqueVehicleBehaviour) _uniqueVehicleBehaviour->RemovePilot();
}

void CarObjectBehaviour::DisableCoreObjects() {
    for (SceneObject* object : _coreOnlyObjects)
        object->SetActive(false);
}

void CarObjectBehaviour::SetCarShadowActive(bool isActive) {
    if (_carShadow) _carShadow->SetActive(isActive);
}

// In a race the car itself does it, with all that it knows.
void CarObjectBehaviour::Initialize(ResourceType type) {
    if (type != ResourceType::Core && _uniqueVehicleBehaviour)
        _uniqueVehicleBehaviour->Initialize(UniqueParametersProvider::Empty(CarUsePlace(type)));
}

// --- changing its form

void CarObjectBehaviour::EnableTransitionFx(bool isEnabled) {
    if (_transitionPs) _transitionPs->SetPlaysOnEnable(isEnabled);
    if (_dropPs) _dropPs->SetPlaysOnEnable(isEnabled);
}

void CarObjectBehaviour::Play(const std::string& clip, float time) {
    if (!_transitionAnim) return;
    AnimationPlayer::State& state = _transitionAnim->Clip(clip);
    _transitionAnim->Stop();
    state.SetSpeed(1.0f);
    state.SetTime(std::min(time, state.Length()));
    _transitionAnim->Play(clip);
}

void CarObjectBehaviour::Buff(float startTime) {
    EnableTransitionFx(true);
    Play(_buffAnimation, startTime);
    if (_uniqueVehicleBehaviour) _uniqueVehicleBehaviour->Buff(false);
}

void CarObjectBehaviour::Debuff(float startTime) {
    EnableTransitionFx(true);
    Play(_debuffAnimation, startTime);
    if (_uniqueVehicleBehaviour) _uniqueVehicleBehaviour->Debuff();
}

void CarObjectBehaviour::BuffInstant() {
    // Off, so that jumping to the end of the clip doesn't set off the effects of a change nobody
    // saw.
    EnableTransitionFx(false);
    // Play cuts this down to the clip's length, which shows the finished form at once.
    Play(_buffAnimation, std::numeric_limits<float>::max());
    if (_uniqueVehicleBehaviour) _uniqueVehicleBehaviour->Buff(true);
}

// Taken anew at each enabling, so the parts must be at rest then; a lifted position would become
// the new zero.
void CarObjectBehaviour::OnEnable() {
    _carTrStartPos = _carTr->LocalPosition();
    _carBodyStartPos = _carBodyTr->LocalPosition();
    _wheelsTrStartPos = _wheelsTr->LocalPosition();
}

void CarObjectBehaviour::OnLateStep() {
    if (!_isLifting) return;
    const Vector3 up = Vector3::Up();
    // Each lift is added to the rest position, not to the present one, so it can't pile up over
    // the frames: a ratio of 0.5 and a height of 0.4 give 0.2, however often this runs.
    _carTr->SetLocalPosition(_carTrStartPos + up * (_carJumpRatio * _carJumpHeight));
    _carBodyTr->SetLocalPosition(_carBodyStartPos + up * (_carHeightRatio * _carMaxHeight));
    _wheelsTr->SetLocalPosition(_wheelsTrStartPos + up * (_wheelsHeightRatio * _wheelsMaxHeight));
    if (_uniqueVehicleBehaviour) _uniqueVehicleBehaviour->UpdateBuff(_carHeightRatio);
}

void CarObjectBehaviour::ExternalFixedUpdate(float speed) {
    if (_uniqueVehicleBehaviour) _uniqueVehicleBehaviour->ExternalFixedUpdate(speed, 0.0f);
}

// --- the pilot

PilotObjectBehaviour::PilotObjectBehaviour() = default;
PilotObjectBehaviour::~PilotObjectBehaviour() = default;

void PilotObjectBehaviour::ApplyMaterial(const MaterialPtr& material) {
    if (!material) return;
    if (_bodyRenderer) {
        const std::vector<MaterialPtr>& now = _bodyRenderer->SharedMaterials();
        // The body has two slots: the first keeps its material, the second takes the pilot's.
        // Applying another material later thus replaces only the second. A body without materials
        // gets the same one in both.
        _bodyRenderer->SetSharedMaterials({now.empty() ? material : now.front(), material});
    }
    if (_helmRenderer) _helmRenderer->SetSharedMaterial(material);
}

// Body and helmet may each be missing, and then only the other is changed.
void PilotObjectBehaviour::ApplyOutline(float width) {
    if (_bodyRenderer) SetOutline(*_bodyRenderer, width);
    if (_helmRenderer) SetOutline(*_helmRenderer, width);
}

}
