/*
 * Builds the road of a run and finds the place that belongs to a share of its length. Init paints
 * it, merges random blocks into _spline, measures the result and makes the bed from it. The length
 * has to be taken after the merge, as offsets are divided by it.
 */
#include "race_engine/runner/runner_spline.h"

#include "engine/core/random.h"
#include "race_engine/runner/runner_scene_manager.h"
#include "race_engine/tracks/road_bed.h"
#include "race_engine/tracks/spline_merger_service.h"

namespace Tumble {

BEHAVIOUR(MaterialByType)
BEHAVIOUR(RunnerSpline)

using namespace Engine;

namespace {
constexpr float BedHalfWidth = 3.0f;
}

void RunnerSpline::Init(RunnerSceneManager& sceneManager) {
    SetMeshVisual(sceneManager.SurfaceType);
    BuildSpline(sceneManager);
    _splineLength = _spline->Length();
    // One piece for each metre.
    _bed->SetMesh(Tavren::Services::MakeRoadBed(_spline->Curve(), BedHalfWidth, int(_splineLength)));
}

void RunnerSpline::SetMeshVisual(Tavren::Models::SurfaceType surface) {
    for (const MaterialByType* paint : _roadMaterials)
        if (paint->Type == surface) _splineRoadMeshRenderer->SetSharedMaterial(Material::Load(paint->Material.Get()));
}

void RunnerSpline::BuildSpline(RunnerSceneManager& sceneManager) {
    std::vector<const SplineBehaviour*> sources;
    // Eight blocks give 15 sources, with the connecting one between neighbours. The same block may
    // be drawn more than once.
    for (int i = 0; i < _generateBlocks; ++i) {
        if (i > 0) sources.push_back(_splineBlocksLine.Get());
        sources.push_back(_splineBlocks[std::size_t(SharedRandom::Between(0, int(_splineBlocks.size())))]);
    }
    sceneManager.SplineMergerService->Merge(*_spline, sources);
    _splineRoadMesh->Rebuild();
    if (_land) _land->Rebuild();
}

// A share of exactly 1 gives the start of the road, not its end.
SplineSample RunnerSpline::GetSampleByPercent(float percent) const {
    return _spline->Evaluate(std::fmod(percent, 1.0f));
}

}
