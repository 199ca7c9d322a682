#pragma once

#include <map>
#include <memory>

#include "engine/scene/template.h"
#include "model/car.h"
#include "model/params.h"
#include "race_engine/car/car_assets_service.h"

// Every car as the same box on wheels, made for the car's own surface; or as the game shows it, for pictures.
class TestCars final : public Tavren::Services::ICarAssetsService {
public:
    explicit TestCars(const Tavren::Models::ParamsWrapper& params)
        : Levels(params.Cars->Levels), Skins(params.Cars->Skins) {}
    const Tavren::Models::List<Tavren::Models::CarLevel>& Levels;
    const Tavren::Models::List<Tavren::Models::CarSkin>& Skins;
    bool AreMissing = false;
    bool AreReal = false;

    Engine::Ready<Tavren::Models::Shared<Tumble::CarObjectResources>> LoadResourcesAsync(
        Tumble::ResourceType type, Tavren::Models::Shared<Tavren::Models::Car> car,
        Tavren::Models::Shared<Tavren::Models::Pilot> pilot) override;
    Engine::Ready<const Engine::Template*> LoadPodiumAsync(Tavren::Models::SurfaceType) override { return nullptr; }

private:
    std::map<Tavren::Models::SurfaceType, std::unique_ptr<Engine::Template>> _boxes;
};
