/*
 * Turns points with handles into a curve that can be read by the distance travelled along it. Set
 * fills in the automatic handles first, because Rebuild takes its Bezier segments from the
 * handles. Rebuild measures those segments and leaves nodes at equal distances, with a direction
 * and an up for each. Evaluate and both Project methods read only these nodes and the total
 * length, through the cubics of PieceAt, so a change to the points has no effect on them until
 * Rebuild has run.
 */
#include "engine/splines/spline.h"

#include "engine/core/error.h"
#include "engine/core/text.h"

namespace Engine {

namespace {

// The true curve between two points, which the samples are taken from.
struct Bezier {
    // A and D are the ends. B is the handle with which the curve leaves A, C the one with which it
    // enters D.
    Vector3 A, B, C, D;

    Vector3 At(float t) const {
        const float s = 1.0f - t;
        return A * (s * s * s) + B * (3.0f * s * s * t) + C * (3.0f * s * t * t) + D * (t * t * t);
    }
    // The derivative by t, not normalized: its length is the speed that Length adds up and that
    // Rebuild divides by.
    Vector3 Slope(float t) const {
        const float s = 1.0f - t;
        return ((B - A) * (s * s) + (C - B) * (2.0f * s * t) + (D - C) * (t * t)) * 3.0f;
    }
    // Handles that lie on their point leave no slope there; the direction is then the one just beside it.
    Vector3 Forward(float t) const {
        const Vector3 forward = Slope(t).Normalized();
        if (forward != Vector3{}) return forward;
        // The step of 0.01 goes inwards from either end, so t stays within 0 to 1.
        return t < 0.5f ? (At(t + 0.01f) - At(t)).Normalized() : (At(t) - At(t - 0.01f)).Normalized();
    }
    // Gauss's rule with three places: good to some millionths for the short parts that it is used on.
    double Length(float from, float to) const {
        const float middle = (from + to) * 0.5f;
        const float reach = (to - from) * 0.5f * 0.77459667f;
        // The weights 5, 8 and 5 add up to 18, so at a constant speed v this gives v * (to -
        // from).
        return (5.0 * (Slope(middle - reach).Length() + Slope(middle + reach).Length()) +
                8.0 * Slope(middle).Length()) *
               (double(to) - double(from)) / 18.0;
    }
};

// Rebuild numbers the parts through all segments: part 35 is part 3 of segment 2 and begins at t =
// 3/16.
constexpr int PartsPerSegment = 16;

std::vector<float> ParseFloats(std::string_view text) {
    std::vector<float> numbers;
    for (const std::string& word : Split(Trim(text), ' ')) {
        if (word.empty()) continue;
        const std::optional<double> number = ParseNumber(word);
        if (!number) throw FormatException("\"" + word + "\" is no number of a spline point.");
        numbers.push_back(float(*number));
    }
    return numbers;
}

}

// Handles are positions, so they go through the whole matrix just as the point does.
void SplinePoint::Transform(const Matrix4& matrix) {
    Position = matrix.Point(Position);
    Handle1 = matrix.Point(Handle1);
    Handle2 = matrix.Point(Handle2);
}

// Works in two passes: a direction for each point from the positions alone, then handles for the
// automatic points. These become SmoothFree, so a later call leaves their handles as they are,
// even if a neighbour has moved since.
void SmoothHandles(std::vector<SplinePoint>& points, bool isClosed) {
    const int count = int(points.size());
    // Wraps round for closed splines: with four points, index -1 is point 3. It divides by the
    // count, so it must not be called for an empty list.
    const auto at = [&](int index) { return points[std::size_t((index + count) % count)].Position; };
    std::vector<Vector3> directions(points.size());
    for (int i = 0; i < count; ++i) {
        const bool hasPrevious = isClosed || i > 0;
        const bool hasNext = isClosed || i + 1 < count;
        if (!hasPrevious || !hasNext) continue;
        // The tangent of the circle through the three points.
        const Vector3 before = at(i) - at(i - 1);
        const Vector3 after = at(i + 1) - at(i);
        // Each direction is weighted with the other side's length, so the nearer neighbour counts
        // more: sides of 1 along x and 3 along z give (3, 0, 1) before normalizing. A neighbour in
        // the same place gives zero, and the handles then lie on the point.
        directions[std::size_t(i)] =
            (before.Normalized() * after.Length() + after.Normalized() * before.Length()).Normalized();
    }
    if (!isClosed && count > 1) {
        // The ends bend as much as their neighbours do.
        const auto mirrored = [](Vector3 direction, Vector3 chord) {
            // Reflects the direction about the chord, which must have length 1: (0.8, 0, 0.6)
            // about the x axis becomes (0.8, 0, -0.6). With only two points there is nothing to
            // mirror, and the chord itself makes a straight line.
            return direction == Vector3{} ? chord : chord * (2.0f * Dot(direction, chord)) - direction;
        };
        directions.front() = mirrored(count > 2 ? directions[1] : Vector3{}, (at(1) - at(0)).Normalized());
        directions.back() = mirrored(count > 2 ? directions[std::size_t(count - 2)] : Vector3{},
                                     (at(count - 1) - at(count - 2)).Normalized());
    }
    // With this length four points on a circle give that circle.
    const auto reach = [](Vector3 direction, Vector3 chord) {
        // A straight run gives a third of the chord. Four points on a circle of radius 1 have
        // chords of 1.414 at 45 degrees to the tangent, which gives 0.552. The clamp keeps the
        // length at two thirds of the chord or less.
        return chord.Length() * 2.0f / (3.0f * (1.0f + Clamp01(Dot(direction, chord.Normalized()))));
    };
    for (int i = 0; i < count; ++i) {
        SplinePoint& point = points[std::size_t(i)];
        if (point.Type != SplinePointType::Automatic) continue;
        const Vector3 direction = directions[std::size_t(i)];
        const bool hasPrevious = isClosed || i > 0;
        const bool hasNext = isClosed || i + 1 < count;
        const float back = hasPrevious ? reach(direction, point.Position - at(i - 1)) : 0.0f;
        const float ahead = hasNext ? reach(direction, at(i + 1) - point.Position) : 0.0f;
        point.Type = SplinePointType::SmoothFree;
        // An open end has a neighbour on one side only; its outer handle borrows the length of the
        // inner one.
        point.Handle1 = point.Position - direction * (hasPrevious ? back : ahead);
        point.Handle2 = point.Position + direction * (hasNext ? ahead : back);
    }
}

// Reads into a list of its own, so the caller's points stay untouched when an error is thrown.
void ParseValue(std::string_view text, std::vector<SplinePoint>& points) {
    std::vector<SplinePoint> parsed;
    for (const std::string& part : Split(text, ';')) {
        // Allows a semicolon after the last point; a blank text gives an empty list.
        if (Trim(part).empty()) continue;
        const std::vector<std::string> vectors = Split(part, ',');
        std::vector<Vector3> values;
        for (const std::string& vector : vectors) {
            const std::vector<float> numbers = ParseFloats(vector);
            if (numbers.size() != 3)
                throw FormatException("\"" + vector + "\" should be the three numbers of a place.");
            values.emplace_back(numbers[0], numbers[1], numbers[2]);
        }
        if (values.size() != 1 && values.size() != 3)
            throw FormatException("\"" + part + "\" should be a point, or a point and the offsets of its two handles.");
        SplinePoint point{SplinePointType::Automatic, values[0], values[0], values[0]};
        if (values.size() == 3) {
            point.Handle1 = values[0] + values[1];
            point.Handle2 = values[0] + values[2];
            // Opposite offsets point the same way once one is negated. "-2 0 0, 2 0 0" is Smooth,
            // "-2 0 0, 4 0 0" is SmoothFree and "-2 0 0, 0 0 4" is Broken.
            const bool isStraight = Angle(values[1], -values[2]) < 0.1f;
            const bool isEven = std::fabs(values[1].Length() - values[2].Length()) < 1e-4f;
            point.Type = !isStraight ? SplinePointType::Broken
                         : isEven    ? SplinePointType::Smooth
                                     : SplinePointType::SmoothFree;
        }
        parsed.push_back(point);
    }
    points = std::move(parsed);
}

Spline::Spline(std::vector<SplinePoint> points, bool isClosed, int sampleRate) {
    Set(std::move(points), isClosed, sampleRate);
}

void Spline::Set(std::vector<SplinePoint> points, bool isClosed, int sampleRate, Vector3 up) {
    _points = std::move(points);
    SmoothHandles(_points, isClosed);
    _isClosed = isClosed;
    // At least one sample per segment: Rebuild divides by the number of pieces.
    _sampleRate = std::max(sampleRate, 1);
    _up = up;
    Rebuild();
}

void Spline::Rebuild() {
    _nodes.clear();
    _length = 0.0f;
    if (_points.empty()) return;

    std::vector<Bezier> segments;
    // Three points make three segments when closed and two when open. A single point makes none
    // either way.
    const std::size_t count = _points.size() - (_isClosed && _points.size() > 1 ? 0 : 1);
    for (std::size_t i = 0; i < count; ++i) {
        const SplinePoint& from = _points[i];
        const SplinePoint& to = _points[(i + 1) % _points.size()];
        segments.push_back({from.Position, from.Handle2, to.Handle1, to.Position});
    }

    // The distance travelled at the end of each short part.
    std::vector<double> reached{0.0};
    constexpr float step = 1.0f / float(PartsPerSegment);
    for (const Bezier& segment : segments)
        for (int part = 0; part < PartsPerSegment; ++part)
            reached.push_back(reached.back() + segment.Length(float(part) * step, float(part + 1) * step));
    const double length = reached.back();
    _length = float(length);
    // A curve without length still gets two equal nodes, so that there is one piece and the
    // queries need no case of their own. A single point can give its direction through Handle2.
    if (length < 1e-6) {
        const Vector3 forward = segments.empty() ? (_points[0].Handle2 - _points[0].Position).Normalized() : Vector3{};
        const Vector3 way = forward == Vector3{} ? Vector3::Forward() : forward;
        _nodes.assign(2, {_points[0].Position, way, Quaternion::LookRotation(way, _up) * Vector3::Up()});
        return;
    }

    // Two segments at a rate of 10 give 20 pieces and 21 nodes. They are spread over the whole
    // length, so a node need not fall on a point.
    const int pieces = int(segments.size()) * _sampleRate;
    std::size_t part = 0;
    for (int i = 0; i <= pieces; ++i) {
        const double distance = length * double(i) / double(pieces);
        // The distances only grow, so the search goes on from the part found last. The bound keeps
        // part + 1 within the list.
        while (part + 2 < reached.size() && reached[part + 1] < distance)
            ++part;
        const Bezier& segment = segments[part / PartsPerSegment];
        const float from = float(part % PartsPerSegment) * step;
        const double inPart = reached[part + 1] - reached[part];
        // First guess, as if the speed were constant: for a part from 2.0 to 2.5, distance 2.2
        // lies 0.4 of the way through its step.
        float t = inPart > 0.0 ? float((distance - reached[part]) / inPart) * step : 0.0f;
        // The speed along the curve changes within a part: two corrections make up for it.
        for (int correction = 0; correction < 2; ++correction) {
            const float speed = segment.Slope(from + t).Length();
            // Where a handle lies on its point the speed can be zero, and the correction would
            // divide by it.
            if (speed < 1e-6f) break;
            t += float(distance - reached[part] - segment.Length(from, from + t)) / speed;
            t = Clamp(t, 0.0f, step);
        }
        Node node{segment.At(from + t), segment.Forward(from + t), {}};
        const Vector3 level = ProjectOnPlane(_up, node.Forward);
        // Straight up or down there is no upright direction; it then stays as it was.
        const Vector3 fallback = _nodes.empty() ? Quaternion::FromTo(Vector3::Forward(), node.Forward) * Vector3::Up()
                                                : ProjectOnPlane(_nodes.back().Up, node.Forward);
        // With an up of length 1, the limit is reached when the curve runs within about 0.6
        // degrees of it. Taking over the previous node's up there keeps the roll from jumping.
        node.Up = (level.SqrLength() > 1e-4f ? level : fallback).Normalized();
        _nodes.push_back(node);
    }
}

// Nodes are one piece length apart, so directions scaled to that length make t run from 0 to 1 at
// about even speed. At t = 1 the terms add up to the next node's position and direction, so
// neighbouring pieces join without a kink.
Spline::Piece Spline::PieceAt(int index) const {
    const Node& from = _nodes[std::size_t(index)];
    const Node& to = _nodes[std::size_t(index + 1)];
    const float length = _length / float(Pieces());
    const Vector3 chord = to.Position - from.Position;
    const Vector3 leave = from.Forward * length;
    const Vector3 enter = to.Forward * length;
    return {from.Position, leave, chord * 3.0f - leave * 2.0f - enter, leave + enter - chord * 2.0f};
}

float Spline::Length(float from, float to) const {
    if (!_isClosed) return (Clamp01(to) - Clamp01(from)) * _length;
    // From 0.9 to 0.1 is 0.2 of the length. Equal percents give 0, not a full round.
    return (to >= from ? to - from : to + 1.0f - from) * _length;
}

SplineSample Spline::Evaluate(float percent) const {
    if (_nodes.empty()) return {};
    // Exactly 1 is left alone, so on a closed spline too it means the end of the last piece. 1.25
    // becomes 0.25 when closed and 1 when open.
    if (percent < 0.0f || percent > 1.0f) percent = _isClosed ? Repeat(percent, 1.0f) : Clamp01(percent);
    if (!(percent >= 0.0f)) percent = 0.0f;  // not a number
    const float place = percent * float(Pieces());
    // With 20 pieces, 0.53 is place 10.6: piece 10 at t = 0.6. Percent 1 would be piece 20, so it
    // is taken as piece 19 at t = 1.
    const int index = std::min(int(place), Pieces() - 1);
    const float t = place - float(index);
    const Piece piece = PieceAt(index);
    const Node& from = _nodes[std::size_t(index)];
    const Node& to = _nodes[std::size_t(index + 1)];

    SplineSample sample;
    sample.Percent = percent;
    sample.Position = piece.At(t);
    sample.Forward = piece.Slope(t).Normalized();
    // This happens on a spline without length, whose nodes carry a direction all the same.
    if (sample.Forward == Vector3{}) sample.Forward = from.Forward;
    sample.Up = ProjectOnPlane(from.Up + (to.Up - from.Up) * t, sample.Forward).Normalized();
    if (sample.Up == Vector3{}) sample.Up = from.Up;
    return sample;
}

// Measures to the straight chord instead of the cubic: enough to choose a piece, which Refine then
// works on exactly.
float Spline::SquareDistance(Vector3 point, int piece) const {
    const Vector3 from = _nodes[std::size_t(piece)].Position;
    const Vector3 chord = _nodes[std::size_t(piece + 1)].Position - from;
    const float length = chord.SqrLength();
    const float t = length > 0.0f ? Clamp01(Dot(point - from, chord) / length) : 0.0f;
    return (point - from - chord * t).SqrLength();
}

// Newton's method for the foot of the perpendicular, which may lie in a piece beside the given one.
float Spline::Refine(Vector3 point, int piece) const {
    const float pieces = float(Pieces());
    const Vector3 from = _nodes[std::size_t(piece)].Position;
    const Vector3 chord = _nodes[std::size_t(piece + 1)].Position - from;
    // A point that isn't finite would spoil the place, and turning that into an index is
    // undefined.
    if (!std::isfinite(SquareDistance(point, piece))) return float(piece) / pieces;
    // Counted in pieces: 7.25 is a quarter of the way through piece 7. The index is taken from it
    // anew in each step, which lets the search cross into a neighbour.
    float place = float(piece);
    if (const float length = chord.SqrLength(); length > 0.0f) place += Clamp01(Dot(point - from, chord) / length);
    for (int step = 0; step < 4; ++step) {
        const int index = std::min(int(place), Pieces() - 1);
        const float t = place - float(index);
        const Piece at = PieceAt(index);
        const Vector3 away = at.At(t) - point;
        const Vector3 slope = at.Slope(t);
        const float steepness = slope.SqrLength();
        // Keeping the rate above zero makes each correction lead towards the point, never away
        // from it.
        if (steepness <= 0.0f) break;
        // Beyond the centre of a bend the true rate turns round; the plain one still leads the right way.
        const float rate = std::max(steepness + Dot(away, at.Bend(t)), steepness * 0.25f);
        // At most one piece per step, so a flat stretch can't throw the search far along the
        // curve.
        const float correction = Clamp(Dot(away, slope) / rate, -1.0f, 1.0f);
        place -= correction;
        if (_isClosed)
            place = Repeat(place, pieces);
        else
            place = Clamp(place, 0.0f, pieces);
        if (std::fabs(correction) < 1e-5f) break;
    }
    return place / pieces;
}

float Spline::Project(Vector3 point) const {
    if (_nodes.empty()) return 0.0f;
    int best = 0;
    float nearest = SquareDistance(point, 0);
    for (int piece = 1; piece < Pieces(); ++piece) {
        const float distance = SquareDistance(point, piece);
        // Of equally near pieces the first one wins.
        if (distance < nearest) {
            nearest = distance;
            best = piece;
        }
    }
    return Refine(point, best);
}

float Spline::Project(Vector3 point, float near) const {
    if (_nodes.empty()) return 0.0f;
    const int pieces = Pieces();
    float percent = _isClosed ? Repeat(near, 1.0f) : Clamp01(near);
    if (!(percent >= 0.0f)) percent = 0.0f;  // not a number
    const int start = std::min(int(percent * float(pieces)), pieces - 1);
    int best = start;
    float nearest = SquareDistance(point, start);
    // Both ways share the best piece so far, so the way back has to beat what the way forward
    // found.
    for (const int way : {1, -1}) {
        // Two worse pieces in a row end the search: one alone may be a dent of the curve.
        int worse = 0;
        for (int i = 1; i < pieces && worse < 2; ++i) {
            int piece = start + way * i;
            // With 30 pieces, -2 becomes 28. The outer remainder is needed because % keeps the
            // sign in C++.
            if (_isClosed)
                piece = (piece % pieces + pieces) % pieces;
            else if (piece < 0 || piece >= pieces)
                break;
            const float distance = SquareDistance(point, piece);
            if (distance < nearest) {
                nearest = distance;
                best = piece;
                worse = 0;
            } else {
                // Worse means no nearer than the best so far, not than the piece before.
                ++worse;
            }
        }
    }
    return Refine(point, best);
}

}
