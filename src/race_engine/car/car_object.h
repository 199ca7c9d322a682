#pragma once

#include <memory>

#include "engine/scene/object.h"
#include "model/record_builder.h"

namespace Engine {
class Material;
class Template;
}

namespace Tumble {

// Where a car object is shown.
enum class ResourceType {
    Core,         // the race
    Meta,         // the garage and screens
    TrackPreview  // the miniature of a race's track
};
ENUM_NAMES(ResourceType, Core, Meta, TrackPreview)

using Tavren::Models::RecordBuilder;

// Each may be missing.
struct CarObjectMaterials {
    using MaterialPtr = std::shared_ptr<Engine::Material>;
    MaterialPtr BodyMaterial;
    MaterialPtr BodyPartsMaterial;
    MaterialPtr SpoilerMaterial;
    MaterialPtr EngineMaterial;
    MaterialPtr WheelsMaterial;
    MaterialPtr DiscsMaterial;

    class Builder;
};
BUILDER(CarObjectMaterials, BodyMaterial, BodyPartsMaterial, SpoilerMaterial, EngineMaterial, WheelsMaterial,
        DiscsMaterial)

class CarObjectBehaviour;

// What one car object is made from.
struct CarObjectResources {
    Tumble::ResourceType ResourceType = Tumble::ResourceType::Core;
    Tavren::Models::Shared<Tavren::Models::Car> Car;
    Tavren::Models::Shared<Tavren::Models::Pilot> Pilot;  // null: nobody
    const Engine::Template* CarTemplate = nullptr;
    Tavren::Models::Shared<CarObjectMaterials> CarMaterials;
    const Engine::Template* PilotTemplate = nullptr;
    std::shared_ptr<Engine::Material> PilotMaterial;

    bool HasPilot() const { return PilotTemplate && PilotMaterial; }
    // Under the parent, dressed and ready for its place.
    Engine::Ref<CarObjectBehaviour> InstantiateSafe(Engine::SceneObject* parent) const;

    class Builder;
};
BUILDER(CarObjectResources, ResourceType, Car, Pilot, CarTemplate, CarMaterials, PilotTemplate, PilotMaterial)

}
