/*
 * Plans a place for every gem of the run at once, and then makes real ones only as others go.
 * CreateCoins turns the metre settings into shares of the road, lets LayGems fill _gemParamsQueue
 * from the start to the finish, and has PreloadGems draw the first few. Each call of OnHiddenGem
 * takes one more from the front, until the queue is empty. NextHeight carries an arc from gem to
 * gem in two fields, so it has to run once for each of them.
 */
#include "race_engine/runner/runner_coins_generator.h"

#include "engine/core/random.h"
#include "engine/scene/template.h"
#include "race_engine/object_pool_service.h"
#include "race_engine/runner/runner_collectables_pool.h"
#include "race_engine/runner/runner_scene_manager.h"

namespace Tumble {

BEHAVIOUR(RunnerCoinsGenerator)

using namespace Engine;

RunnerCoinsGenerator::RunnerCoinsGenerator() = default;
RunnerCoinsGenerator::~RunnerCoinsGenerator() = default;

Task<> RunnerCoinsGenerator::CreateCoins(RunnerSceneManager& sceneManager) {
    const RunnerSpline& road = sceneManager.Spline();
    _collectablesPool = co_await sceneManager.UnsafeObjectPoolService->RunnerCollectablesPoolAsync();
    // Overwrites the settings, so a second call would divide by the length again. On a road of 200
    // metres, 1 becomes 0.005.
    for (Value<float>* length : {&_interCoinsOffset, &_lineChangeOffset, &_finishOffset})
        *length = road.RecalculateOffset(*length);
    // Otherwise they would never come to the end of the road.
    if (!(_interCoinsOffset > 0.0f)) throw ArgumentOutOfRangeException("_interCoinsOffset");
    if (!(_lineChangeOffset > 0.0f)) throw ArgumentOutOfRangeException("_lineChangeOffset");
    sceneManager.CarTurnsDetector().SetupTurnsThresholds(_turnOnThreshold, _turnOffThreshold);
    LayGems(road);
    PreloadGems();
}

// The first gem of a new row is not counted: left = 4 gives five gems, but only four in the first
// row of the road.
void RunnerCoinsGenerator::LayGems(const RunnerSpline& road) {
    float side = SharedRandom::Between(0, 2) == 0 ? -1.0f : 1.0f;
    int left = SharedRandom::Between(_sideChangeMin, _sideChangeMax);
    bool isSwitching = false;
    const float end = 1.0f - _finishOffset;
    for (float percent = 0.0f; percent < end; percent += isSwitching ? _lineChangeOffset : _interCoinsOffset) {
        const SplineSample sample = road.GetSampleByPercent(percent);
        if (isSwitching) {
            left = SharedRandom::Between(_sideChangeMin, _sideChangeMax);
            side = -side;
            if (SharedRandom::Between(0, 100) < _trampolineChance) {
                const Ref<SceneObject> trampoline = _trampoline.Copy(&Object());
                trampoline->SetPosition(sample.Position + sample.Right() * (_trampolineOffset * side));
                trampoline->SetRotation(sample.Rotation());
                // Set before NextHeight runs below, so the first gem of the row is already raised.
                _coinJumpY = _coinJumpForce;
                left += _jumpGemsLength;
            }
        } else {
            --left;
        }
        _gemParamsQueue.push_back(
            {sample.Position + Vector3::Up() * NextHeight() + sample.Right() * (side * _coinSideDrag),
             sample.Rotation()});
        isSwitching = left < 1;
    }
}

// Of an arc, until it is on the road again.
float RunnerCoinsGenerator::NextHeight() {
    // With 0.4 and 0.1 the heights are about 0.4, 0.7, 0.9, 1.0, 1.0, 0.9, 0.7, 0.4, then 0. The
    // speed stays below zero after that, which holds later gems on the road until the next
    // trampoline.
    _thisCoinY += _coinJumpY;
    if (_thisCoinY > 0.0f)
        _coinJumpY = _coinJumpY - _coinFallSpeed;
    else
        _thisCoinY = 0.0f;
    return _thisCoinY;
}

void RunnerCoinsGenerator::PreloadGems() {
    for (int i = 0; i < _gemsPreloadCount && !_gemParamsQueue.empty(); ++i)
        OnHiddenGem();
}

void RunnerCoinsGenerator::OnHiddenGem() {
    if (_gemParamsQueue.empty()) return;
    // A copy, as pop_front destroys the element.
    const GemParams next = _gemParamsQueue.front();
    _gemParamsQueue.pop_front();
    GenerateGem(next);
}

void RunnerCoinsGenerator::GenerateGem(const GemParams& place) {
    const Ref<Gem> gem = _collectablesPool->Rent(GemType::Gem, &Object());
    gem->Object().SetPosition(place.Position);
    gem->Object().SetRotation(place.Rotation);
}

}
