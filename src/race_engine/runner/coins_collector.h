#pragma once

#include "engine/scene/object.h"
#include "engine/splines/spline.h"

namespace Tumble {

class Gem;
class RunnerCollectablesPool;
class RunnerSceneManager;

// Takes gems off the road; the road gets new ones for them.
class GemsTaker {
public:
    // Null when it is no gem that lies on the road.
    static Gem* GemOf(const Engine::Collider& touched);
    void Init(RunnerSceneManager& sceneManager);
    void Take(Gem& gem) const;

private:
    RunnerSceneManager* _sceneManager = nullptr;
    Engine::Handle<RunnerCollectablesPool> _collectablesPool;
};

// On the car: gems burst when they are touched.
class CoinsCollector final : public Engine::Behaviour {
public:
    void Init(RunnerSceneManager& sceneManager) { _taker.Init(sceneManager); }

private:
    void OnTriggerEnter(Engine::Collider& other) override;

    TEMPLATE_FIELD(Engine::SceneObject, _gemExplosion);
    GemsTaker _taker;
};

// Behind the car: takes those that it has passed by.
class CoinsBackCollector final : public Engine::Behaviour {
public:
    void Init(RunnerSceneManager& sceneManager) { _taker.Init(sceneManager); }
    void SetPos(const Engine::SplineSample& sample);

private:
    void OnTriggerEnter(Engine::Collider& other) override;

    VALUE(float, _zOffset, -4.0f);  // metres along the road; behind the car when it is negative
    GemsTaker _taker;
};

}
