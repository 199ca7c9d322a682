#pragma once

#include "engine/scene/object.h"

namespace Engine {
class Spline;
}

namespace Tavren::Services {

class TrackGround;

// What stands around a road. It finds its places when the track has woken, and stands on the ground there. Places along
// the road are shares of its spline; places beside it are units from its middle, to the right of it when above 0.
class SceneryPart : public Engine::Behaviour {
protected:
    const Engine::Spline& Road() const;
    const TrackGround& Ground() const;
    Engine::SceneObject& Stand(const std::string& model, float x, float z, float yaw, float scale);

    VALUE(float, _sink, 0.05f);   // into the ground, where that is uneven
    VALUE(bool, _floats, false);  // on the water, if there is any
    // At night each throws light of this material around itself.
    VALUE(std::string, _light);
    VALUE(float, _lightSize, 2.6f);

private:
    mutable const TrackGround* _ground = nullptr;
};

// What models with a node "_turning" have there: sails, blades, wheels.
class TrackTurning final : public Engine::Behaviour {
private:
    void OnStep() override;

    VALUE(float, _speed, 30.0f);  // degrees a second, around Z
};

class TrackPlace final : public SceneryPart {
private:
    void OnStart() override;

    VALUE(std::string, _mesh);
    VALUE(float, _scale, 1.0f);
    VALUE(float, _at, 0.0f);
    VALUE(float, _side, 6.0f);
    VALUE(float, _turn, 0.0f);  // 0 looks along the road, 90 to the right
};

// The same again and again along a stretch of the road.
class TrackRow final : public SceneryPart {
private:
    void OnStart() override;

    VALUE(std::vector<std::string>, _meshes);  // take turns
    VALUE(float, _from, 0.0f);
    VALUE(float, _to, 1.0f);
    VALUE(float, _every, 8.0f);  // units
    VALUE(float, _side, 2.4f);
    VALUE(bool, _bothSides, false);  // the other side's look the other way
    VALUE(float, _turn, 0.0f);
    VALUE(float, _scale, 1.0f);
};

// Stands on the road, on both sides of each narrow stretch, and leads cars into it.
class TrackNarrows final : public SceneryPart {
private:
    void OnStart() override;

    VALUE(std::vector<std::string>, _meshes);  // take turns
    VALUE(float, _every, 1.2f);                // units
    VALUE(float, _side, 1.1f);                 // their middles
    VALUE(float, _turn, 0.0f);
    VALUE(float, _scale, 1.0f);
};

// Many, scattered over the land.
class TrackScatter final : public SceneryPart {
private:
    void OnStart() override;

    VALUE(std::vector<std::string>, _meshes);  // taken at random
    VALUE(int, _seed, 1);
    VALUE(int, _count, 100);
    VALUE(Engine::Vector2, _away, {3.2f, 40.0f});  // from the road, from-to like all pairs
    VALUE(Engine::Vector2, _along, {0.0f, 1.0f});  // beside that stretch of the road
    VALUE(Engine::Vector2, _scales, {0.8f, 1.2f});
    VALUE(Engine::Vector2, _heights, {-50.0f, 50.0f});  // of the ground
    VALUE(float, _gap, 1.5f);                           // between two of them
    VALUE(float, _groups, 0.0f);                        // 0 spreads them evenly, 1 into few dense groups
    VALUE(float, _steepest, 0.6f);                      // slope that they stand on
    VALUE(bool, _facesRoad, false);
};

}
