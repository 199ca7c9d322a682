/*
 * Two triggers take gems off the road through a common helper, which sends the gem to the
 * collectables pool and then tells the coins generator. The trigger on the car adds a burst first;
 * the one behind it works silently. Init must come before the first touch, since taking a gem uses
 * the pool and the scene manager.
 */
#include "race_engine/runner/coins_collector.h"

#include "engine/physics/collider.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "race_engine/object_pool_service.h"
#include "race_engine/runner/runner_collectables_pool.h"
#include "race_engine/runner/runner_scene_manager.h"

namespace Tumble {

BEHAVIOUR(CoinsCollector)
BEHAVIOUR(CoinsBackCollector)

using namespace Engine;

namespace {
constexpr double BurstSeconds = 1.0;
}

Gem* GemsTaker::GemOf(const Collider& touched) {
    Gem* gem = touched.Object().Get<Gem>();
    // An inactive gem counts as none, so it is neither burst nor returned.
    return gem && gem->Object().IsActive() ? gem : nullptr;
}

void GemsTaker::Init(RunnerSceneManager& sceneManager) {
    _sceneManager = &sceneManager;
    _collectablesPool = sceneManager.UnsafeObjectPoolService->RunnerCollectablesPoolAsync().Result();
}

void GemsTaker::Take(Gem& gem) const {
    _collectablesPool->Return(gem, gem.Type);
    _sceneManager->RunnerCoinsGenerator().OnHiddenGem();
}

void CoinsCollector::OnTriggerEnter(Collider& other) {
    Gem* gem = GemsTaker::GemOf(other);
    if (!gem) return;
    const Ref<SceneObject> burst = _gemExplosion.Copy(nullptr);
    // The place is read before Take gives the gem away.
    burst->SetPosition(gem->Object().Position());
    burst->SetRotation(gem->Object().Rotation());
    // The callback holds a bare pointer, which is why the timer is tied to the burst.
    After(BurstSeconds, [seen = burst.Pointer()] { seen->Destroy(); }).Until(*burst);
    _taker.Take(*gem);
}

void CoinsBackCollector::SetPos(const SplineSample& sample) {
    Object().SetPosition(sample.Position + sample.Forward * _zOffset);
    Object().SetRotation(sample.Rotation());
}

void CoinsBackCollector::OnTriggerEnter(Collider& other) {
    if (Gem* gem = GemsTaker::GemOf(other)) _taker.Take(*gem);
}

}
