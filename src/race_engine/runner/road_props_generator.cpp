/*
 * Keeps the roadside filled with a small set of props that move forward as the car passes.
 * GenerateRoad first queues places along the whole road, then fills the nearest ones with copies
 * of the blocks for the scene's surface. The back collector later touches props behind the car and
 * hands them to OnCollectedProp, which moves them to the next queued place. Once the queue is
 * empty, collected props are switched off instead.
 */
#include "race_engine/runner/road_props_generator.h"

#include "engine/core/random.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"
#include "engine/scene/template.h"
#include "engine/stage/mesh_renderer.h"
#include "race_engine/runner/runner_scene_manager.h"

namespace Tumble {

BEHAVIOUR(Prop)
BEHAVIOUR(PropsByType)
BEHAVIOUR(RoadPropsGenerator)
BEHAVIOUR(PropsBackCollector)
BEHAVIOUR(RunnerPropsCleaner)

using namespace Engine;

void RoadPropsGenerator::GenerateRoad(RunnerSceneManager& sceneManager) {
    const RunnerSpline& road = sceneManager.Spline();
    // Metres become a share of the road: on 200 metres, a spacing of 10 gives 0.05, so about 20
    // pairs of places.
    const float step = road.RecalculateOffset(_interBlocksOffsets);
    // A step of zero would never end the loop below. Written this way round, the test rejects NaN
    // too.
    if (!(step > 0.0f)) throw ArgumentOutOfRangeException("_interBlocksOffsets");
    for (float percent = 0.0f; percent < 1.0f; percent += step) {
        const SplineSample sample = road.GetSampleByPercent(percent);
        const Vector3 aside = sample.Right() * _blockXOffset;
        _propsParamsQueue.push_back({sample.Position + aside, sample.Rotation()});
        // The left one faces the road, too.
        _propsParamsQueue.push_back({sample.Position - aside, sample.Rotation() * Quaternion::Euler({0, 180, 0})});
    }
    // The first entry for the surface wins. Without one the road stays bare.
    for (const PropsByType* blocks : _propsByTypes)
        if (blocks->Type == sceneManager.SurfaceType) return PreloadPairs(blocks->Blocks);
}

// The queue must not be empty; both callers check that first.
RoadPropsGenerator::PropsParams RoadPropsGenerator::TakeNext() {
    const PropsParams next = _propsParamsQueue.front();
    _propsParamsQueue.pop_front();
    return next;
}

void RoadPropsGenerator::PreloadPairs(const std::vector<std::string>& blocks) {
    Pair pair;
    // Places are queued in twos, so one check is enough for both blocks of a pair.
    for (int i = 0; i < _preloadPairs && !_propsParamsQueue.empty(); ++i) {
        pair = DrawPair(int(blocks.size()), pair);
        for (const int block : {pair.Right, pair.Left}) {
            const Ref<Prop> prop = Copy<Prop>(Templates::Load(blocks.at(std::size_t(block))), &Object());
            const PropsParams place = TakeNext();
            prop->Object().SetPosition(place.Position);
            prop->Object().SetRotation(place.Rotation);
        }
    }
}

// Another one than its neighbours, as far as there are enough.
RoadPropsGenerator::Pair RoadPropsGenerator::DrawPair(int count, Pair before) {
    // Of three blocks, after right 1 and left 2, the right one must be 0 and the left one then 1.
    // With two or fewer, repeats are allowed, because the search might never end.
    const auto draw = [count](int notThis, int norThis) {
        int drawn = SharedRandom::Between(0, count);
        while (count > 2 && (drawn == notThis || drawn == norThis))
            drawn = SharedRandom::Between(0, count);
        return drawn;
    };
    const int right = draw(before.Right, before.Left);
    return {right, draw(right, before.Left)};
}

void RoadPropsGenerator::OnCollectedProp(Prop& prop) {
    if (_propsParamsQueue.empty()) return prop.Object().SetActive(false);
    const PropsParams place = TakeNext();
    prop.Object().SetPosition(place.Position);
    prop.Object().SetRotation(place.Rotation);
}

void PropsBackCollector::SetPos(const SplineSample& sample) {
    Object().SetPosition(sample.Position + sample.Forward * _zOffset);
    Object().SetRotation(sample.Rotation());
}

void PropsBackCollector::OnTriggerEnter(Collider& other) {
    // Only an object that carries a Prop itself counts; other things that are touched are left
    // alone.
    if (Prop* prop = other.Object().Get<Prop>()) _sceneManager->RoadPropsGenerator().OnCollectedProp(*prop);
}

void RunnerPropsCleaner::CleanProps() {
    // The cast also spares classes derived from MeshRenderer.
    for (Behaviour* behaviour : Object().FindAll<Behaviour>(true))
        if (!dynamic_cast<MeshRenderer*>(behaviour)) behaviour->DestroyNow();
}

}
