/*
 * Declares how to ask asynchronously for what a car is built from and for a surface's podium; the
 * podium comes as a bare pointer, the car's resources in shared ownership.
 */
#pragma once

#include "engine/core/task.h"
#include "model/forward.h"

namespace Engine {
class Template;
}
namespace Tumble {
enum class ResourceType;
struct CarObjectResources;
}

namespace Tavren::Services {

struct ICarAssetsService {
    virtual ~ICarAssetsService() = default;
    // Without a pilot nobody sits in the car.
    virtual Engine::Ready<Models::Shared<Tumble::CarObjectResources>> LoadResourcesAsync(
        Tumble::ResourceType type, Models::Shared<Models::Car> car, Models::Shared<Models::Pilot> pilot) = 0;
    virtual Engine::Ready<const Engine::Template*> LoadPodiumAsync(Models::SurfaceType surfaceType) = 0;
};

}
