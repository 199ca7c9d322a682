/*
 * Hands out the spline mesh of a road template: the linked one if the field is set, otherwise,
 * after a warning, the one on the same object.
 */
#include "race_engine/tracks/road_part.h"

#include "engine/core/error.h"
#include "framework/logger_service.h"

namespace Tavren::Services {

BEHAVIOUR(RoadPart)

Engine::SplineMesh& RoadPart::GetSplineMesh(Lumo::ILoggerService& logger) const {
    if (_splineMesh) return *_splineMesh;
    logger.Warning("SplineMesh is null in prefab RoadPart with name " + Object().Name());
    Engine::SplineMesh* own = Object().Get<Engine::SplineMesh>();
    if (!own) throw Engine::InvalidOperationException("The road part " + Object().Name() + " has no mesh.");
    return *own;
}

}
