#pragma once

#include <deque>

#include "engine/scene/object.h"
#include "engine/splines/spline.h"

namespace Tumble {

class Gem;
class RunnerCollectablesPool;
class RunnerSceneManager;
class RunnerSpline;

// Lays gems along the whole road: a row in one lane, the next one in the other, and now and then a trampoline with an
// arc of them above it. Only the next few are there; each that goes brings one more.
class RunnerCoinsGenerator final : public Engine::Behaviour {
public:
    RunnerCoinsGenerator();
    ~RunnerCoinsGenerator() override;

    Engine::Task<> CreateCoins(RunnerSceneManager& sceneManager);
    void OnHiddenGem();  // one has left the road

    struct GemParams {
        Engine::Vector3 Position;
        Engine::Quaternion Rotation;
    };
    const std::deque<GemParams>& Waiting() const { return _gemParamsQueue; }

private:
    void LayGems(const RunnerSpline& road);
    float NextHeight();
    void PreloadGems();
    void GenerateGem(const GemParams& place);

    VALUE(float, _coinSideDrag, 0.35f);  // metres from the middle of the road
    // Metres; shares of the road once it is known.
    VALUE(float, _interCoinsOffset, 1.0f);
    VALUE(float, _lineChangeOffset, 4.0f);  // between two rows
    VALUE(float, _finishOffset, 20.0f);     // without gems
    VALUE(float, _turnOnThreshold, 0.8f);
    VALUE(float, _turnOffThreshold, 0.7f);
    VALUE(int, _sideChangeMin, 4);  // gems in a row
    VALUE(int, _sideChangeMax, 9);
    VALUE(int, _trampolineChance, 30);  // percent
    VALUE(float, _trampolineOffset, 0.35f);
    TEMPLATE_FIELD(Engine::SceneObject, _trampoline);
    VALUE(float, _coinJumpForce, 0.4f);  // the first rise of an arc
    VALUE(float, _coinFallSpeed, 0.1f);  // by which each further one is less
    VALUE(int, _jumpGemsLength, 6);      // more gems in a row that begins with an arc
    VALUE(int, _gemsPreloadCount, 24);

    float _coinJumpY = 0.0f;
    float _thisCoinY = 0.0f;
    Engine::Handle<RunnerCollectablesPool> _collectablesPool;
    std::deque<GemParams> _gemParamsQueue;
};

}
