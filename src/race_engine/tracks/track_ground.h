#pragma once

#include "engine/scene/object.h"
#include "engine/stage/mesh.h"

namespace Engine {
class Spline;
}

namespace Tavren::Services {

// Where a point lies, seen from above.
struct RoadDistance {
    float Away = 0.0f;     // from the middle of the road
    float Percent = 0.0f;  // of the nearest place of the road
    float Height = 0.0f;   // of the road there
};

// The land around a road, made when the track wakes: beside the road as high as the road, and with a shape of its own
// farther away. Colours are names of the models' palette.
class TrackGround final : public Engine::Behaviour {
public:
    RoadDistance RoadAt(float x, float z) const;
    // What can be seen there from above: land, verge or road. Known from the first frame on.
    float HeightAt(float x, float z) const;
    float WaterLevel() const { return _waterLevel; }  // far below the land where there is none
    const Engine::Bounds& Area() const { return _area; }

private:
    void OnWake() override;
    float LandAt(float x, float z, const RoadDistance& road) const;
    void AddLand();
    void AddVerge(const Engine::Spline& road);
    void AddHorizon();
    Engine::SceneObject& AddPiece(const char* name, Engine::MeshData mesh, Engine::Layer layer);

    VALUE(int, _seed, 1);
    VALUE(float, _margin, 48.0f);     // land beyond the road
    VALUE(float, _cell, 2.8f);        // size of its facets
    VALUE(float, _shoulder, 9.0f);    // way from the road's height to the land's own
    VALUE(float, _level, 0.0f);       // mean height
    VALUE(float, _hills, 2.0f);       // their height
    VALUE(float, _hillSize, 22.0f);   // from one to the next
    VALUE(float, _rim, 0.0f);         // by how much the land rises all around
    VALUE(float, _rimStart, 16.0f);   // that far from the road
    VALUE(float, _terrace, 0.0f);     // height of steps in the slopes; 0 for none
    VALUE(float, _waterBelow, 0.0f);  // the road's lowest place; 0 for a land without water
    VALUE(float, _coast, 1000.0f);    // from the middle of the track to the sea
    VALUE(float, _coastAngle, 0.0f);  // where the sea is: 0 ahead, 90 to the right

    VALUE(std::string, _land, "grass");
    VALUE(std::string, _patches, "grass");  // here and there in the land
    VALUE(std::string, _steep, "rock");
    VALUE(std::string, _high, "rock");
    VALUE(float, _highStart, 1000.0f);
    VALUE(std::string, _shore, "sand");
    VALUE(std::string, _verge, "grass");
    VALUE(std::string, _water, "water");

    std::vector<Engine::Vector3> _road;  // places at equal distances
    Engine::Bounds _area;
    float _waterLevel = -1000.0f;
};

}
