#pragma once

#include "engine/splines/spline_mesh.h"

namespace Tavren::Services {
class TrackSpline;
}

namespace Tumble {

class CarMainScript;

// The track in miniature, in a corner of the screen. It is a copy of the track's own spline: who is at one percent of
// the track stands at the same percent here.
class Minimap final : public Engine::Behaviour {
public:
    using Cars = std::vector<Engine::Ref<CarMainScript>>;

    Minimap();
    ~Minimap() override;
    // Once; the miniature keeps the shape that the track has now. Places are shares of the spline.
    void InitMinimap(const Tavren::Services::TrackSpline& trackSpline, const Cars& cars, float startPercent,
                     float finishPercent, int playerIndex);
    void UpdateMinimap(const Cars& cars);

private:
    // How much larger it is than the track would be without it.
    float BuildMesh(const Tavren::Services::TrackSpline& trackSpline);
    void PlaceCars(int carsAmount, int playerIndex, float scale);

    FIELD(Engine::SceneObject, _minimap_Tf);
    FIELD(Engine::SplineBehaviour, _minimap_SC);
    FIELD(Engine::SplineMesh, _minimap_SM);
    FIELD(Engine::SplinePositioner, _playerMarker);
    TEMPLATE_FIELD(Engine::SplinePositioner, _rivalMarker);
    FIELD(Engine::SplinePositioner, _startLine_SP);
    FIELD(Engine::SplinePositioner, _finishLine_SP);
    VALUE(float, _trackSize, 70.0f);  // what the miniature's own scale is made for; others are brought to that size

    std::vector<Engine::Handle<Engine::SplinePositioner>> _carsOnMinimap_SPs;  // in the order of the cars
};

}
