#pragma once

#include <span>

#include "engine/scene/behaviour.h"
#include "engine/stage/material.h"

namespace Engine {

// A ribbon through points that code sets as often as it likes: skid marks, streaks of speed, the way of a token.
class Trail : public Behaviour {
public:
    Trail();

    // In the world.
    void SetPoints(std::span<const Vector3> points);
    void Clear() { SetPoints({}); }
    std::size_t PointCount() const { return _points.size(); }
    void SetMaterial(std::shared_ptr<Material> material);

    VALUE(float, _width, 0.2f);
    VALUE(float, _endWidth, -1.0f);  // at the last point; the same width when negative
    VALUE(Color, _color, Color::White());
    VALUE(Color, _endColor, Color::White());
    VALUE(bool, _liesFlat, true);  // on the ground; otherwise it turns to the camera

private:
    friend struct StageAccess;
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override { _isStale = true; }

    const std::shared_ptr<Material>& ShownMaterial();
    MeshData Build(Vector3 eye) const;

    VALUE(std::string, _material);

    std::vector<Vector3> _points;
    std::shared_ptr<Material> _shownMaterial;
    std::shared_ptr<Mesh> _ribbon;
    bool _isStale = true;
};

}
