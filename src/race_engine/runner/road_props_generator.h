#pragma once

#include <deque>

#include "engine/scene/object.h"
#include "engine/splines/spline.h"
#include "model/track.h"

namespace Tumble {

class RunnerSceneManager;

// At the top of a piece of roadside, with the trigger that says when the car has left it behind.
class Prop final : public Engine::Behaviour {};

// What stands beside the road on one surface: templates with a Prop at their top.
class PropsByType final : public Engine::Behaviour {
public:
    VALUE(Tavren::Models::SurfaceType, Type, Tavren::Models::SurfaceType::Plain);
    VALUE(std::vector<std::string>, Blocks);
};

// Lines the road with pieces in pairs. There are only a few of them: what lies behind the car goes on to the front.
class RoadPropsGenerator final : public Engine::Behaviour {
public:
    void GenerateRoad(RunnerSceneManager& sceneManager);
    void OnCollectedProp(Prop& prop);

private:
    struct PropsParams {
        Engine::Vector3 Position;
        Engine::Quaternion Rotation;
    };
    // The numbers of the two blocks that stand face to face.
    struct Pair {
        int Right = 0;
        int Left = 0;
    };
    PropsParams TakeNext();
    void PreloadPairs(const std::vector<std::string>& blocks);
    static Pair DrawPair(int count, Pair before);

    LIST_FIELD(PropsByType, _propsByTypes);
    VALUE(float, _interBlocksOffsets, 10.0f);  // metres
    VALUE(float, _blockXOffset, 2.0f);         // metres from the middle of the road
    VALUE(int, _preloadPairs, 8);
    std::deque<PropsParams> _propsParamsQueue;  // right and left by turns
};

// Follows the car at a distance and picks up the roadside.
class PropsBackCollector final : public Engine::Behaviour {
public:
    void Init(RunnerSceneManager& sceneManager) { _sceneManager = &sceneManager; }
    void SetPos(const Engine::SplineSample& sample);

private:
    void OnTriggerEnter(Engine::Collider& other) override;

    VALUE(float, _zOffset, -8.0f);  // metres along the road; behind the car when it is negative
    RunnerSceneManager* _sceneManager = nullptr;
};

// Leaves only what is seen of an object, for whoever builds roadsides out of parts of the game.
class RunnerPropsCleaner final : public Engine::Behaviour {
public:
    void CleanProps();
};

}
