#pragma once

#include "engine/splines/spline_mesh.h"

namespace Lumo {
struct ILoggerService;
}

namespace Tavren::Services {

// On each template that roads are made of.
class RoadPart final : public Engine::Behaviour {
public:
    // Raises an invalid operation for a template without one.
    Engine::SplineMesh& GetSplineMesh(Lumo::ILoggerService& logger) const;

private:
    OPTIONAL_FIELD(Engine::SplineMesh, _splineMesh);
};

}
