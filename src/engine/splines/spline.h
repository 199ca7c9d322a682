#pragma once

#include <string_view>
#include <vector>

#include "engine/core/enum.h"
#include "engine/core/math.h"

namespace Engine {

// How the two handles of a point hang together when someone moves one of them.
enum class SplinePointType {
    Smooth,      // opposite and equally long
    SmoothFree,  // opposite, each with a length of its own
    Broken,      // independent: the curve may have a corner here
    Automatic    // worked out from the neighbours; a finished spline has none of these
};
ENUM_NAMES(SplinePointType, Smooth, SmoothFree, Broken, Automatic)

struct SplinePoint {
    SplinePointType Type = SplinePointType::Smooth;
    Vector3 Position;
    Vector3 Handle1;  // where the curve comes from: a position, not an offset
    Vector3 Handle2;  // where it goes to

    bool operator==(const SplinePoint&) const = default;
    void Transform(const Matrix4& matrix);
};

// "0 0 0; 10 0 5; 20 0 0" gives automatic points. "10 0 5, -2 0 0, 4 0 0" gives the handles too, as offsets from the
// point. Raises a format error.
void ParseValue(std::string_view text, std::vector<SplinePoint>& points);
// Gives automatic points handles that make the curve run smoothly through them.
void SmoothHandles(std::vector<SplinePoint>& points, bool isClosed);

// A place on the curve.
struct SplineSample {
    float Percent = 0.0f;
    Vector3 Position;
    Vector3 Forward{0, 0, 1};
    Vector3 Up{0, 1, 0};  // as close to the spline's up as the direction allows

    Vector3 Right() const { return Cross(Up, Forward); }
    Quaternion Rotation() const { return Quaternion::LookRotation(Forward, Up); }
};

// A curve through points. Places on it are given in percent, 0 to 1, proportional to the distance travelled. A closed
// one goes on from its last point to its first; any percent is taken round it. An open one ends at 0 and 1.
class Spline {
public:
    explicit Spline(std::vector<SplinePoint> points = {}, bool isClosed = false, int sampleRate = 10);

    const std::vector<SplinePoint>& Points() const { return _points; }
    // Works the samples out anew, at once.
    void Set(std::vector<SplinePoint> points, bool isClosed, int sampleRate, Vector3 up = Vector3::Up());
    void SetPoints(std::vector<SplinePoint> points) { Set(std::move(points), _isClosed, _sampleRate, _up); }
    bool IsClosed() const { return _isClosed; }
    int SampleRate() const { return _sampleRate; }

    float Length() const { return _length; }
    // Of a part. On a closed one it may run through the seam, from 0.9 to 0.1.
    float Length(float from, float to) const;
    SplineSample Evaluate(float percent) const;
    Vector3 Position(float percent) const { return Evaluate(percent).Position; }

    // The percent of the nearest place on the whole curve.
    float Project(Vector3 point) const;
    // The nearest place around a known percent, for something that moves: searches downhill from there, across the
    // seam too, and so never jumps to another part of the road that happens to pass by.
    float Project(Vector3 point, float near) const;

private:
    struct Node {
        Vector3 Position;
        Vector3 Forward;
        Vector3 Up;
    };
    // Between two nodes the curve is a cubic that leaves and enters them in their directions.
    struct Piece {
        Vector3 From, Way1, Way2, Way3;

        Vector3 At(float t) const { return From + (Way1 + (Way2 + Way3 * t) * t) * t; }
        Vector3 Slope(float t) const { return Way1 + (Way2 * 2.0f + Way3 * (3.0f * t)) * t; }
        Vector3 Bend(float t) const { return Way2 * 2.0f + Way3 * (6.0f * t); }
    };
    void Rebuild();
    int Pieces() const { return int(_nodes.size()) - 1; }
    Piece PieceAt(int index) const;
    float SquareDistance(Vector3 point, int piece) const;
    float Refine(Vector3 point, int piece) const;

    std::vector<SplinePoint> _points;
    bool _isClosed;
    int _sampleRate;
    Vector3 _up{0.0f, 1.0f, 0.0f};
    float _length = 0.0f;
    std::vector<Node> _nodes;  // equally far apart along the curve, both ends included; none for an empty spline
};

}
