#pragma once

#include "engine/physics/collider.h"
#include "engine/splines/spline_mesh.h"
#include "engine/stage/mesh_renderer.h"
#include "model/track.h"

namespace Tumble {

class RunnerSceneManager;

// What the road is painted with on a surface.
class MaterialByType final : public Engine::Behaviour {
public:
    VALUE(Tavren::Models::SurfaceType, Type, Tavren::Models::SurfaceType::Plain);
    VALUE(std::string, Material);
};

// The road of a run, laid from blocks in any order. Each block leaves in the direction in which it came, so that the
// road never meets itself. Places on it are shares of its length.
class RunnerSpline final : public Engine::Behaviour {
public:
    void Init(RunnerSceneManager& sceneManager);

    Engine::SplineBehaviour& Spline() const { return *_spline; }
    float SplineLength() const { return _splineLength; }
    // Round and round: 1.25 is the place at 0.25.
    Engine::SplineSample GetSampleByPercent(float percent) const;
    float RecalculateOffset(float metres) const { return metres / _splineLength; }

private:
    void SetMeshVisual(Tavren::Models::SurfaceType surface);
    void BuildSpline(RunnerSceneManager& sceneManager);

    FIELD(Engine::SplineBehaviour, _spline);
    FIELD(Engine::SplineBehaviour, _splineBlocksLine);  // between two blocks
    FIELD(Engine::SplineMesh, _splineRoadMesh);
    FIELD(Engine::MeshRenderer, _splineRoadMeshRenderer);
    OPTIONAL_FIELD(Engine::SplineMesh, _land);  // along the road
    FIELD(Engine::MeshCollider, _bed);          // what the car drives on
    LIST_FIELD(Engine::SplineBehaviour, _splineBlocks);
    VALUE(int, _generateBlocks, 8);
    LIST_FIELD(MaterialByType, _roadMaterials);
    float _splineLength = 1.0f;
};

}
