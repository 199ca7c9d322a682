#pragma once

#include "framework/single_instance.h"
#include "race_engine/car/car_assets_service.h"

namespace Lumo {
struct IContext;
}

namespace Tavren::Services {

// Finds all that a car is made of by names. A car is the template cars/ID, its picture the sprite cars/ID; its colours
// are the materials CarBodyRed, CarPartsRed and so on, its driver's PilotRed. Other skins than the default one have
// templates cars/SKIN/ID and their name in front of their materials. Lives in the boot scene.
class SharedCarAssetsService final : public Engine::Behaviour,
                                     public ICarAssetsService,
                                     public Lumo::SingleInstance<SharedCarAssetsService> {
public:
    SharedCarAssetsService();
    ~SharedCarAssetsService() override;
    void Initialize(Lumo::IContext& context) { _context = &context; }

    // Both are there at once. What is missing raises an invalid operation.
    Engine::Ready<Models::Shared<Tumble::CarObjectResources>> LoadResourcesAsync(
        Tumble::ResourceType type, Models::Shared<Models::Car> car, Models::Shared<Models::Pilot> pilot) override;
    Engine::Ready<const Engine::Template*> LoadPodiumAsync(Models::SurfaceType surfaceType) override;

    // The same for skins from anywhere, for tools and tests.
    static Models::Shared<Tumble::CarObjectResources> Assemble(const Models::List<Models::CarSkin>& skins,
                                                               Tumble::ResourceType type,
                                                               Models::Shared<Models::Car> car,
                                                               Models::Shared<Models::Pilot> pilot);

private:
    void OnWake() override { Claim(*this); }

    Lumo::IContext* _context = nullptr;
};

}
