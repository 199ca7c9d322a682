/*
 * Turns a car, its skin and an optional pilot into names of templates and materials, loads them
 * and packs them into one resources object. LoadResourcesAsync takes the skins from the context's
 * current params, so Initialize has to come before it; Assemble does the naming and needs no
 * instance. The first name that can't be found throws, so no half-filled set is handed out.
 */
#include "race_engine/car/shared_car_assets_service.h"

#include "engine/core/error.h"
#include "engine/scene/template.h"
#include "engine/stage/material.h"
#include "framework/context.h"
#include "framework/params_service.h"
#include "model/car.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/track.h"
#include "race_engine/car/car_object.h"

namespace Tavren::Services {

BEHAVIOUR(SharedCarAssetsService)

using namespace Engine;
using namespace Models;
using namespace Tumble;

namespace {

constexpr std::string_view DefaultSkin = "default";

// Throws on a missing template, with its path in the message, so callers may use the result
// without a null check.
const Template* LoadTemplate(const std::string& path) {
    const Template* source = Templates::Load(path);
    if (!source) throw InvalidOperationException("There is no template " + path + ".");
    return source;
}

std::shared_ptr<Material> LoadMaterial(const std::string& name) {
    std::shared_ptr<Material> material = Material::Load(name);
    if (!material) throw InvalidOperationException("There is no material " + name + ".");
    return material;
}

}

SharedCarAssetsService::SharedCarAssetsService() = default;
SharedCarAssetsService::~SharedCarAssetsService() = default;

Shared<CarObjectResources> SharedCarAssetsService::Assemble(const List<CarSkin>& skins, Tumble::ResourceType type,
                                                            Shared<Car> car, Shared<Pilot> pilot) {
    // A skin id that isn't in the list falls back to the default skin instead of failing.
    const auto found = FindBy(skins, &CarSkin::SkinId, car->SkinId);
    const CarSkin& skin = found ? *found : *CarSkin::Default();
    const bool isDefault = skin.SkinId == DefaultSkin;
    // The default skin adds nothing to the names. For a red car it gives CarBodyRed, while a skin
    // with the id Gold gives GoldCarBodyRed.
    const std::string prefix = isDefault ? "" : skin.SkinId;
    // A skin without colours uses the text of ColorType::None, so one material serves cars of
    // every colour. Only the body and its parts carry the colour in their names.
    const std::string color = EnumText(skin.Colors ? car->Color : ColorType::None);
    const auto materials = CarObjectMaterials::Builder()
                               .BodyMaterial(LoadMaterial(prefix + "CarBody" + color))
                               .BodyPartsMaterial(LoadMaterial(prefix + "CarParts" + color))
                               .SpoilerMaterial(LoadMaterial(prefix + "CarSpoiler"))
                               .EngineMaterial(LoadMaterial(prefix + "CarEngine"))
                               .WheelsMaterial(LoadMaterial(prefix + "CarWheels"))
                               .DiscsMaterial(LoadMaterial(prefix + "CarDiscs"))
                               .Build();
    // The template lies in a folder of the skin's name unless the skin is the default one. Without
    // a pilot, the pilot's template and material are neither loaded nor set.
    CarObjectResources::Builder resources;
    resources.ResourceType(type)
        .Car(car)
        .Pilot(pilot)
        .CarTemplate(LoadTemplate("cars/" + (isDefault ? "" : skin.SkinId + "/") + car->Id))
        .CarMaterials(materials);
    // The driver keeps the car's colour, whatever the car wears.
    if (pilot)
        resources.PilotTemplate(LoadTemplate("cars/Pilot")).PilotMaterial(LoadMaterial("Pilot" + EnumText(car->Color)));
    return resources.Build();
}

Ready<Shared<CarObjectResources>> SharedCarAssetsService::LoadResourcesAsync(Tumble::ResourceType type, Shared<Car> car,
                                                                             Shared<Pilot> pilot) {
    // This share keeps the params alive while Assemble reads their skins by reference.
    const Shared<ParamsWrapper> params = _context->Params().Current<ParamsWrapper>();
    co_return Assemble(params->Cars->Skins, type, std::move(car), std::move(pilot));
}

Ready<const Template*> SharedCarAssetsService::LoadPodiumAsync(SurfaceType surfaceType) {
    co_return LoadTemplate("cars/podiums/" + EnumText(surfaceType));
}

}
