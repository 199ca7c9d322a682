#pragma once

#include <memory>
#include <vector>

#include "engine/scene/behaviour.h"
#include "engine/stage/material.h"

namespace Engine {

enum class ParticleShape {
    Puff,   // a small lump: smoke, dust, snow
    Shard,  // a splinter
    Paper,  // a flat piece that tumbles
    Spark,  // a streak along its way
    Star,   // flat, turned to the camera
    Disc,   // flat, turned to the camera; its rim is soft in see-through materials
    Glow    // a soft spot, turned to the camera
};
ENUM_NAMES(ParticleShape, Puff, Shard, Paper, Spark, Star, Disc, Glow)

// An effect of many small pieces. It begins anew each time its object becomes active, unless it waits to be played.
// Inside a screen it is drawn where its ModelView stands.
class Particles : public Behaviour {
public:
    Particles();

    void Play();  // goes on when it is playing already
    void Stop();  // emits no more; what flies goes on to its end
    void Clear();
    void Restart();
    void Emit(int count);
    bool IsPlaying() const { return _isPlaying; }
    // Also while the last pieces fly.
    bool IsVisible() const { return _isPlaying || !_pieces.empty(); }
    int Count() const { return int(_pieces.size()); }

    void SetPlaysOnEnable(bool plays) { _playsOnEnable = plays; }
    void SetColor(Color color);  // of pieces that start from now on
    void SetMaterial(std::shared_ptr<Material> material);

    VALUE(bool, _playsOnEnable, true);
    VALUE(bool, _loops, true);
    VALUE(float, _duration, 1.0f);  // seconds that it emits when it doesn't loop
    VALUE(float, _rate, 20.0f);     // pieces a second
    VALUE(int, _burst, 0);          // pieces at each start
    VALUE(int, _limit, 400);        // at the same time
    VALUE(ParticleShape, _shape, ParticleShape::Puff);
    VALUE(Vector2, _life, {0.5f, 1.0f});   // seconds, from-to like all pairs
    VALUE(Vector2, _speed, {1.0f, 2.0f});  // along the object's forward axis
    VALUE(float, _spread, 20.0f);          // degrees around it; 180 goes everywhere
    VALUE(Vector3, _area);                 // size of the box in which pieces start
    VALUE(Vector2, _sizes, {0.2f, 0.3f});
    VALUE(Vector3, _growth, {0.4f, 1.0f, 0.0f});  // of the size: at the start, soon after, at the end
    VALUE(Vector2, _spin, {-90.0f, 90.0f});       // degrees a second
    VALUE(Vector3, _force);                       // acceleration in the world, such as weight
    VALUE(float, _drag, 0.0f);                    // part of the speed lost in a second
    VALUE(std::vector<std::string>, _colors);     // each piece takes one of them
    VALUE(Color, _endColor, Color::Clear());      // what they turn to; clear keeps the colour
    VALUE(float, _inheritance, 0.0f);             // part of the object's own speed that pieces take along
    VALUE(bool, _staysWithObject, false);         // pieces move with it; otherwise they stay behind in the world
    VALUE(bool, _unscaled, false);                // real time, for screens

private:
    friend struct StageAccess;
    struct Piece {
        Vector3 Position;
        Vector3 Velocity;
        Quaternion Rotation;
        Vector3 SpinAxis;
        float Spin = 0.0f;
        float Age = 0.0f;
        float Life = 1.0f;
        float Size = 1.0f;
        Engine::Color Color;
    };
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override { _isStale = true; }
    void Resolve();
    void FindPlace();
    void Advance();
    void Start(float share);  // how much of this frame's way the object had gone
    const std::shared_ptr<Material>& ShownMaterial();
    // Into the world, for one piece.
    Matrix4 PlaceOf(const Piece& piece, const Quaternion& toCamera) const;

    VALUE(std::string, _material);

    std::vector<Piece> _pieces;
    std::vector<Color> _startColors;
    std::shared_ptr<Material> _shownMaterial;
    Vector3 _position;
    Vector3 _lastPosition;
    Quaternion _rotation;
    float _scale = 1.0f;
    float _frameSeconds = 0.0f;
    float _time = 0.0f;
    float _due = 0.0f;
    bool _isPlaying = false;
    bool _isLocal = false;
    bool _isStale = true;
    bool _hasOwnColor = false;
};

}
