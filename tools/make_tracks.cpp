// Makes the roads of all track layouts from the outlines in assets/tracks/layouts.xml:
//
//   assets/templates/tracks/LAYOUT/Spline.xml      the closed spline
//   assets/templates/tracks/LAYOUT/Attributes.xml  speeds, best line and narrow stretches, for the drivers
//   src/model/road_data_table.cpp                  speeds and length, for the races that are worked out
//
// All of it follows from the same curve, so that races go as they were worked out. Run it in the project's folder after
// a change of the outlines; what it makes is kept under version control.

#include <algorithm>
#include <filesystem>
#include <iostream>
#include <map>

#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "engine/core/xml_file.h"
#include "engine/splines/spline.h"
#include "engine/stage/model_text.h"

using namespace Engine;

namespace {

constexpr float Slowest = 0.75f;  // in the tightest bend of each layout
constexpr float TightestRadius = 5.0f;
constexpr float LeastGap = 8.5f;  // between the middles of two stretches that pass each other
constexpr float WidestRadius = 10.0f;
constexpr float SteepestSlope = 0.16f;
constexpr float BendSmoothing = 1.5f;  // units
constexpr float HillSmoothing = 8.0f;
constexpr float LineReach = 0.65f;  // of the best line from the middle
constexpr float NarrowLineReach = 0.1f;
constexpr float NarrowMargin = 2.0f;  // units before and behind a narrow stretch
// Has to be a multiple of SplinePoints: SplineOf takes every 20th place and so gets exactly 60
// points.
constexpr int CurveSamples = 1200;
constexpr int SplinePoints = 60;
// Five places of the curve for each sample of the line.
constexpr int LineSamples = 240;
constexpr int PlannedStretches = 20;
constexpr float SpeedingUp = 1.002f;  // what cars lose behind bends, where the road allows more before they are faster

// One road as the outlines describe it. The values here hold where the file names none, except
// that the first point then lies one step into the lap.
struct Layout {
    std::string Name;
    float Length = 240.0f;
    int SpeedPoints = 50;
    float FirstPercent = 0.02f;
    float Step = 0.02f;
    float Fastest = 1.0f;
    float MeanSpeed = 0.955f;
    std::map<int, float> KnownSpeeds;  // by point, from 1
    std::vector<Vector3> Corners;      // in driving order
    float Start = 0.0f;                // of the lap, behind the first corner
    std::string Narrow;                // stretches, in shares of the lap
};

// A closed curve: places at equal distances.
using Way = std::vector<Vector3>;

// The index may run past both ends: with 1200 places -1 is place 1199 and 1200 is place 0. The
// remainder of a negative number is negative, hence the second one. The way must not be empty.
Vector3 At(const Way& way, std::ptrdiff_t index) {
    const auto count = std::ptrdiff_t(way.size());
    return way[std::size_t((index % count + count) % count)];
}

// The side from the last place back to the first counts, too.
float LengthOf(const Way& way) {
    float length = 0.0f;
    for (std::size_t i = 0; i < way.size(); ++i)
        length += Distance(way[i], way[(i + 1) % way.size()]);
    return length;
}

// Walks along the sides and sets places at equal distances, so that from then on an index stands
// for a share of the lap. The first place stays where it was, and the end is not repeated.
Way Resampled(const Way& way, int count) {
    // The distance covered at each place; one entry more than places, the last being the whole
    // length.
    std::vector<double> reached{0.0};
    for (std::size_t i = 0; i < way.size(); ++i)
        reached.push_back(reached.back() + double(Distance(way[i], way[(i + 1) % way.size()])));
    Way even;
    std::size_t side = 0;
    for (int i = 0; i < count; ++i) {
        const double at = reached.back() * double(i) / double(count);
        // Distances only grow, so the search goes on from the last side. On a square with sides of
        // 10 and 8 places, the place at 15 lies on the second side, halfway.
        while (side + 2 < reached.size() && reached[side + 1] < at)
            ++side;
        // The small number keeps two equal places in a row from a division by zero.
        const double t = (at - reached[side]) / std::max(reached[side + 1] - reached[side], 1e-9);
        even.push_back(LerpUnclamped(way[side], way[(side + 1) % way.size()], float(t)));
    }
    return even;
}

// Each place becomes the mean of those around it.
Way Smoothed(const Way& way, int reach) {
    // The sum is carried along: it begins with all but the foremost place, takes that one in,
    // gives the mean, and lets the rearmost go. So the work does not grow with the reach, and a
    // reach of 0 leaves the way as it was.
    Way smooth;
    Vector3 sum;
    for (int i = -reach; i < reach; ++i)
        sum += At(way, i);
    for (std::ptrdiff_t i = 0; i < std::ptrdiff_t(way.size()); ++i) {
        sum += At(way, i + reach);
        smooth.push_back(sum / float(2 * reach + 1));
        sum -= At(way, i - reach);
    }
    return smooth;
}

Vector3 Flat(Vector3 place) {
    return {place.X, 0.0f, place.Z};
}

// Straights and arcs, as flat as the corners lie.
Way Outline(const Layout& layout, float scale) {
    const auto count = std::ptrdiff_t(layout.Corners.size());
    std::vector<float> room;  // that each bend takes of both its sides
    // From corner i to the next, without height. Only the plan is scaled; heights stay as they are
    // written.
    const auto side = [&](std::ptrdiff_t i) { return Flat(At(layout.Corners, i + 1) - At(layout.Corners, i)) * scale; };
    for (std::ptrdiff_t i = 0; i < count; ++i) {
        const float turn = Angle(side(i - 1), side(i)) * DegToRad;
        const float shorter = std::min(side(i - 1).Length(), side(i).Length());
        // An arc of radius r that turns by an angle begins r * tan(angle / 2) before the corner,
        // so a right angle with the widest radius takes 10 units. No bend gets more than half of
        // its shorter side, or it would run into its neighbour: with a side of 12 it takes 6.
        room.push_back(std::min(WidestRadius * std::tan(turn * 0.5f), shorter * 0.5f));
    }
    Way way;
    for (std::ptrdiff_t i = 0; i < count; ++i) {
        const Vector3 before = side(i - 1).Normalized();
        const float turn = SignedAngle(before, side(i), Vector3::Up());
        const Vector3 corner = At(layout.Corners, i);
        // The beginning of the arc. The whole arc keeps the height of its corner, so that the road
        // climbs only on the straights until Curve smooths it.
        Vector3 at = Vector3(corner.X * scale, corner.Y, corner.Z * scale) - before * room[std::size_t(i)];
        way.push_back(at);
        // About one chord for every 6 degrees: a right angle gets 16.
        const int steps = 1 + int(std::fabs(turn) / 6.0f);
        const float half = turn / float(steps) * 0.5f;
        // Worked back from the room, which may have been cut short above, and so can be smaller
        // than WidestRadius. The small number is for corners that hardly turn.
        const float radius = room[std::size_t(i)] / std::max(std::tan(std::fabs(turn) * 0.5f * DegToRad), 1e-6f);
        // Each chord points along the middle of its share of the turn, at 1, 3, 5 and so on times
        // half a step, and is 2 * r * sin(half) long. That puts all its ends on the arc. A corner
        // that turns by no more than 0.1 degrees remains a single place.
        for (int step = 0; step < steps && std::fabs(turn) > 0.1f; ++step) {
            at += Quaternion::Euler({0.0f, half * float(2 * step + 1), 0.0f}) * before *
                  (2.0f * radius * std::sin(std::fabs(half) * DegToRad));
            way.push_back(at);
        }
    }
    return way;
}

// The middle of the road, as long as it should be. Bends begin and end gently, and hills are longer than bends.
Way Curve(const Layout& layout) {
    Way way;
    float scale = 1.0f;
    // Radii and smoothing are in units and don't grow with the outline, so one scaling misses the
    // length. Each round corrects what is left: a curve of 250 that should have 240 multiplies the
    // scale by 0.96.
    for (int round = 0; round < 6; ++round) {
        way = Resampled(Outline(layout, scale), CurveSamples);
        const float step = LengthOf(way) / float(CurveSamples);
        // Heights are smoothed twice and over a longer way than the plan, and then put back into
        // it. The reach is turned from units into places: on a lap of 240 they lie 0.2 apart.
        const Way hills = Smoothed(Smoothed(way, int(HillSmoothing / step)), int(HillSmoothing / step));
        way = Smoothed(way, int(BendSmoothing / step));
        for (std::size_t i = 0; i < way.size(); ++i)
            way[i].Y = hills[i].Y;
        scale *= layout.Length / LengthOf(way);
    }
    // Smoothing moved the places, so their distances are made equal again. Everything after this
    // takes an index for a share of the lap.
    way = Resampled(way, CurveSamples);
    // Turns the list so that the lap begins at Start: 0.25 makes place 300 the first. Start has to
    // lie between 0 and 1.
    std::ranges::rotate(way, way.begin() + std::ptrdiff_t(layout.Start * float(CurveSamples)));
    return way;
}

// From the place before to the one behind, so that it belongs to the place itself rather than to
// one of its sides.
Vector3 DirectionAt(const Way& way, std::ptrdiff_t index) {
    return (At(way, index + 1) - At(way, index - 1)).Normalized();
}

// Turn to the right in radians a unit, over some units around the place.
float BendAt(const Way& way, float percent, float reach) {
    // The angle between the directions before and behind the place, divided by the way between
    // them. That is one over the radius: a bend of radius 10 gives 0.1, to the left -0.1. At least
    // one place lies on each side, however short the reach.
    const float step = LengthOf(way) / float(way.size());
    const auto index = std::ptrdiff_t(std::lround(percent * float(way.size())));
    const auto apart = std::ptrdiff_t(std::max(1.0f, reach / step));
    return SignedAngle(DirectionAt(way, index - apart), DirectionAt(way, index + apart), Vector3::Up()) * DegToRad /
           (2.0f * float(apart) * step);
}

// Throws at the first thing that can't be driven. Works on 480 places, fewer than the curve has,
// as each is compared with nearly all others.
void Check(const Layout& layout, const Way& way) {
    const auto fail = [&layout](const std::string& what, float percent) {
        throw FormatException(Format("{0}: {1} at {2} of the lap.", layout.Name, what, percent));
    };
    const int count = 480;
    const float step = layout.Length / float(count);
    for (int i = 0; i < count; ++i) {
        const float percent = float(i) / float(count);
        const float bend = std::fabs(BendAt(way, percent, 1.5f));
        // The bend is one over the radius, so this holds for each radius below TightestRadius.
        if (bend * TightestRadius > 1.0f) fail(Format("the bend has a radius of {0:0.0}", 1.0f / bend), percent);
        // The height of a direction of length 1: 0.16 are 16 units up on 100 units of road.
        const float slope = std::fabs(DirectionAt(way, i * std::ptrdiff_t(way.size()) / count).Y);
        if (slope > SteepestSlope) fail(Format("the slope is {0:0.00}", slope), percent);
        // Places that follow each other closely are near by nature, so about 21 units are left out
        // on both sides of the place. On a lap of 240 that is 42 places of half a unit. An index
        // above 480 goes on from the start of the lap.
        for (int j = i + int(LeastGap * 2.5f / step); j < i + count - int(LeastGap * 2.5f / step); ++j) {
            const Vector3 apart =
                At(way, i * std::ptrdiff_t(way.size()) / count) - At(way, j * std::ptrdiff_t(way.size()) / count);
            // Only the plan counts, so a road that crosses above itself is refused as well.
            if (Vector3(apart.X, 0.0f, apart.Z).Length() < LeastGap)
                fail(Format("only {0:0.0} units lie between the road and itself", apart.Length()), percent);
        }
    }
}

// With the values that Layout begins with, 50 points from 0.02 to the end of the lap.
std::vector<float> SpeedPlaces(const Layout& layout) {
    std::vector<float> places;
    float percent = layout.FirstPercent;
    for (int i = 0; i < layout.SpeedPoints; ++i, percent += layout.Step)
        places.push_back(percent);
    return places;
}

// How much of a car's speed each place allows: all of it on straights, the least in the tightest bend.
std::vector<float> Speeds(const Layout& layout, const Way& way) {
    // A layout with a single point has the same speed everywhere, and there is no range of bends
    // to spread speeds over.
    if (layout.SpeedPoints == 1) return {1.0f};
    std::vector<float> bends;
    for (const float percent : SpeedPlaces(layout))
        bends.push_back(std::fabs(BendAt(way, percent, 2.0f)));
    const auto [straightest, tightest] = std::ranges::minmax(bends);
    const auto speedsWith = [&, low = straightest, high = tightest](float power) {
        std::vector<float> speeds;
        for (std::size_t i = 0; i < bends.size(); ++i) {
            const auto known = layout.KnownSpeeds.find(int(i) + 1);
            // The bend is brought to a range from 0 on the straightest point to 1 in the tightest
            // and bent by the power. Halfway, with a fastest speed of 1, a power of 1 gives 0.875
            // and a power of 2 gives 0.9375. A known speed takes the place of what is worked out.
            const float loss = (layout.Fastest - Slowest) * std::pow((bends[i] - low) / (high - low), power);
            speeds.push_back(known != layout.KnownSpeeds.end() ? known->second
                                                               : std::round((layout.Fastest - loss) * 1e4f) / 1e4f);
        }
        return speeds;
    };
    // Looks for the power with which the mean is that of the layout, by halving the range. A
    // higher power lets only tight bends cost speed and so raises the mean: below the aim the
    // lower end moves up, else the upper end comes down. A mean out of reach ends at the nearer
    // end of the range.
    float low = 0.2f;
    float high = 8.0f;
    for (int i = 0; i < 40; ++i) {
        const float power = (low + high) * 0.5f;
        float sum = 0.0f;
        for (const float speed : speedsWith(power))
            sum += speed;
        (sum / float(bends.size()) < layout.MeanSpeed ? low : high) = power;
    }
    return speedsWith(high);
}

// "0.2 true, 0.3 false"
bool IsNarrow(const Layout& layout, float percent) {
    // The state at the start of the lap is that of the last entry. With "0.2 true, 0.3 false" 0.1
    // is not narrow, 0.25 is, and 0.9 is not.
    std::string state = layout.Narrow.substr(layout.Narrow.rfind(' ') + 1);  // the last stretch reaches round the seam
    for (const std::string& pair : Split(layout.Narrow, ',')) {
        const std::string_view text = Trim(pair);
        const std::size_t blank = text.find(' ');
        const std::optional<double> start = ParseNumber(text.substr(0, blank));
        if (!start || blank == std::string_view::npos)
            throw FormatException(layout.Name + ": '" + std::string(text) + "' is no place with true or false.");
        // Each entry that begins before the place overrides the one before, so entries have to be
        // in the order of the lap.
        if (float(*start) <= Repeat(percent, 1.0f)) state = Trim(text.substr(blank));
    }
    return state == "true";
}

// How far the best line may go from the middle.
float LineReachAt(const Layout& layout, float percent) {
    // Has to come first, as IsNarrow needs at least one entry.
    if (layout.Narrow.empty()) return LineReach;
    const float margin = NarrowMargin / layout.Length;
    // Looks 2 units back and ahead, so that the line has come to the middle before the road gets
    // narrow and stays there a little after it.
    return IsNarrow(layout, percent - margin) || IsNarrow(layout, percent + margin) ? NarrowLineReach : LineReach;
}

// The offsets to the right with which the way round bends least: from outside to inside and out again.
std::vector<float> BestLine(const Layout& layout, const Way& way) {
    // The line begins in the middle of the road, and each sample is then moved sideways, again and
    // again, to where the line around it bends least. A sample moves only to the right or left,
    // never along the road.
    std::vector<Vector3> middle;
    std::vector<Vector3> right;
    std::vector<float> reach;
    for (int i = 0; i < LineSamples; ++i) {
        reach.push_back(LineReachAt(layout, float(i) / float(LineSamples)));
        const std::ptrdiff_t index = i * std::ptrdiff_t(way.size()) / LineSamples;
        middle.push_back(At(way, index));
        right.push_back(Cross(Vector3::Up(), DirectionAt(way, index)).Normalized());
    }
    std::vector<float> offsets(LineSamples);
    // Takes an index a little outside the range, as the neighbours at the seam need it.
    const auto place = [&](int index) {
        const auto i = std::size_t((index + LineSamples) % LineSamples);
        return middle[i] + right[i] * offsets[i];
    };
    // Each step looks at two neighbours on either side, so a change spreads slowly along the lap.
    // Hence the many rounds.
    for (int round = 0; round < 4000; ++round) {
        for (int i = 0; i < LineSamples; ++i) {
            // How the squared bends of the line change when this sample moves; zero where nothing
            // is to be gained. The sample itself counts sixfold in it, so dividing by 6 goes
            // straight to its best place while the others stand still. The clamp keeps the line on
            // the road.
            const Vector3 strain = place(i) * 6.0f - (place(i - 1) + place(i + 1)) * 4.0f + place(i - 2) + place(i + 2);
            float& offset = offsets[std::size_t(i)];
            offset = Clamp(offset - Dot(strain, right[std::size_t(i)]) / 6.0f, -reach[std::size_t(i)],
                           reach[std::size_t(i)]);
        }
    }
    return offsets;
}

float OffsetAt(const std::vector<float>& line, float percent) {
    const float place = Repeat(percent, 1.0f) * float(line.size());
    const auto index = std::size_t(place);
    // Behind the last sample it goes on to the first. The remainder also covers a place that
    // rounding has brought up to the size of the line.
    return LerpUnclamped(line[index % line.size()], line[(index + 1) % line.size()], place - float(index));
}

// Between the points, round the closed lap.
float SpeedAt(const std::vector<float>& places, const std::vector<float>& speeds, float percent) {
    // The first point behind the place. In front of the first point or behind the last one both
    // neighbours are taken across the seam.
    const auto next = std::size_t(std::ranges::upper_bound(places, percent) - places.begin());
    const std::size_t right = next % places.size();
    const std::size_t left = (next + places.size() - 1) % places.size();
    const float gap = Repeat(places[right] - places[left], 1.0f);
    // With points at 0.1, 0.5 and 0.9, the place 0.95 lies between 0.9 and 0.1: the gap is 0.2,
    // and the share is 0.05 / 0.2 = 0.25. A single point leaves no gap, and its speed holds
    // everywhere.
    return gap == 0.0f ? speeds[left] : Lerp(speeds[left], speeds[right], Repeat(percent - places[left], 1.0f) / gap);
}

// --- what is written

// The spline through some places of the way; as long as the way itself.
Spline SplineOf(const Way& way) {
    std::vector<SplinePoint> points;
    const std::ptrdiff_t step = CurveSamples / SplinePoints;
    // Handles a third of the way to the next point let a cubic curve run nearly evenly from one to
    // the other.
    const float reach = LengthOf(way) / float(SplinePoints) / 3.0f;
    for (std::ptrdiff_t index = 0; index < CurveSamples; index += step) {
        const Vector3 at = At(way, index);
        const Vector3 ahead = DirectionAt(way, index) * reach;
        points.push_back({SplinePointType::Smooth, at, at - ahead, at + ahead});
    }
    // The curve through fewer points is not quite as long as the way. Scaling all points with
    // their handles gives it the length that the table names, too.
    const float scale = LengthOf(way) / Spline(points, true).Length();
    for (SplinePoint& point : points)
        point.Transform(Matrix4::Place({}, {}, Vector3::One() * scale));
    return Spline(points, true);
}

std::string Text(Vector3 vector) {
    return Format("{0:0.###} {1:0.###} {2:0.###}", vector.X, vector.Y, vector.Z);
}

std::string SplineTemplate(const Way& way) {
    const Spline spline = SplineOf(way);
    std::string text;
    // Handles are written as offsets from their point.
    for (const SplinePoint& point : spline.Points())
        text += (text.empty() ? "\n    " : ";\n    ") + Text(point.Position) + ", " +
                Text(point.Handle1 - point.Position) + ", " + Text(point.Handle2 - point.Position);
    return "<TrackSpline>\n  <SplineBehaviour name=\"Spline\" isClosed=\"true\" points=\"" + text +
           "\"/>\n</TrackSpline>\n";
}

// The best line is shorter than the middle in bends and longer on the way to them. Drivers go slower or faster by as
// much, and so come round as it was worked out.
std::string AttributesTemplate(const Layout& layout, const Way& way, const std::vector<float>& speeds) {
    const std::vector<float> line = BestLine(layout, way);
    // The place on the best line for a share of the lap. Shares below 0 or above 1 are fine, as
    // both the way and the offsets go round; rounding down rather than towards zero keeps the
    // share between two places right below 0.
    const auto onLine = [&](float percent) {
        const float place = percent * float(way.size());
        const auto index = std::ptrdiff_t(std::floor(place));
        const auto at = [&](std::ptrdiff_t i) {
            return At(way, i) + Cross(Vector3::Up(), DirectionAt(way, i)).Normalized() *
                                    OffsetAt(line, float(i) / float(way.size()));
        };
        return LerpUnclamped(at(index), at(index + 1), place - float(index));
    };
    const std::vector<float> places = SpeedPlaces(layout);
    std::vector<float> allowed;
    for (std::size_t i = 0; i < places.size(); ++i) {
        const float reach = 2.0f / layout.Length;
        float length = 0.0f;
        // Measures the line in eight pieces, from 2 units before the point to 2 behind, against
        // the 4 units of the middle. Where it is only 3.8 long, the allowed speed becomes 0.95 of
        // the planned one.
        for (int part = -4; part < 4; ++part)
            length += Distance(onLine(places[i] + reach * float(part) / 4.0f),
                               onLine(places[i] + reach * float(part + 1) / 4.0f));
        allowed.push_back(speeds[i] * length / 4.0f);
    }
    // Plans go by the mean speed of each stretch, cars by the speed of each place, which takes a little longer.
    double planned = 0.0;
    double driven = 0.0;
    for (int stretch = 0; stretch < PlannedStretches; ++stretch) {
        constexpr int Parts = 40;
        double speed = 0.0;
        for (int part = 0; part < Parts; ++part) {
            const float from = (float(stretch) + float(part) / float(Parts)) / float(PlannedStretches);
            const float to = from + 1.0f / float(Parts * PlannedStretches);
            const float middle = (from + to) * 0.5f;
            // The plan takes the mean speed of a stretch first and then its time; the drive adds
            // up the time of each small piece on the line. The mean of times is never less than
            // the time at the mean speed, so the two differ even on a straight line.
            speed += double(SpeedAt(places, speeds, middle)) / Parts;
            driven += double(Distance(onLine(from), onLine(to)) / SpeedAt(places, allowed, middle));
        }
        planned += double(layout.Length) / PlannedStretches / speed;
    }
    // Raises all speeds alike until the drive takes as long as planned. If it took 1.01 times as
    // long, they are multiplied by 1.01 and by SpeedingUp.
    const float haste = SpeedingUp * float(driven / planned);
    std::string speedText;
    for (std::size_t i = 0; i < places.size(); ++i)
        speedText += Format("{0}{1:0.#####} {2:0.####}", i == 0 ? "" : ", ", places[i], allowed[i] * haste);
    std::string lineText;
    // Every fourth sample is written, 60 in all.
    for (int i = 0; i < LineSamples; i += 4)
        lineText +=
            Format("{0}{1:0.####} {2:0.###}", i == 0 ? "" : ", ", float(i) / float(LineSamples), line[std::size_t(i)]);
    // Narrow stretches are passed on as they were written, and left out where there are none.
    return "<RoadAttributes\n  Speed=\"" + speedText + "\"\n  BestPath=\"" + lineText + "\"" +
           (layout.Narrow.empty() ? "" : "\n  Limits=\"" + layout.Narrow + "\"") + "/>\n";
}

std::string TableRow(const Layout& layout, const std::vector<float>& speeds) {
    const auto number = [](float value) {
        // C++ needs a point before the f: 240 becomes 240.0f, while 0.95 becomes 0.95f.
        const std::string text = NumberText(value);
        return text + (text.find('.') == std::string::npos ? ".0f" : "f");
    };
    std::string text = "        {\"" + layout.Name + "\", " + number(layout.Length) + ", " +
                       number(layout.FirstPercent) + ", " + number(layout.Step) + ",\n         {";
    std::size_t lineStart = text.rfind('\n');
    for (std::size_t i = 0; i < speeds.size(); ++i) {
        // The last speed brings the closing brackets along, so that they count for the width of
        // the line.
        const std::string next = number(speeds[i]) + (i + 1 < speeds.size() ? "," : "}},\n");
        // Breaks before a number that would go beyond the width. The length is counted from the
        // last line break, so it has to be found anew after each one.
        if (text.size() - lineStart + next.size() > 118) {
            text += "\n          ";
            lineStart = text.rfind('\n');
        } else if (i > 0) {
            text += " ";
        }
        text += next;
    }
    return text;
}

std::vector<Layout> ReadLayouts() {
    const XmlFile file = Modelling::ReadAsset("tracks/layouts.xml");
    std::vector<Layout> layouts;
    for (const pugi::xml_node node : file.Top().children("Layout")) {
        Modelling::Attributes attributes(file, node);
        Layout layout;
        layout.Name = attributes.Text("name");
        layout.Length = attributes.Number("length", layout.Length);
        layout.SpeedPoints = attributes.Whole("speedPoints", layout.SpeedPoints, 1, 100);
        layout.Step = attributes.Number("step", layout.Step);
        // Has to be read after the step, which is its default.
        layout.FirstPercent = attributes.Number("first", layout.Step);
        layout.Fastest = attributes.Number("fastest", layout.Fastest);
        layout.MeanSpeed = attributes.Number("meanSpeed", layout.MeanSpeed);
        // Pairs of a point, counted from 1, and its speed.
        for (const Vector3 known : attributes.Points("known", 2, 2))
            layout.KnownSpeeds[int(known.X)] = known.Y;
        // Corners are written as x, z and, if wanted, a height, while in the game y points up. So
        // the last two change places.
        for (const Vector3 corner : attributes.Points("corners", 2, 3))
            layout.Corners.emplace_back(corner.X, corner.Z, corner.Y);
        layout.Start = attributes.Number("start", layout.Start);
        layout.Narrow = attributes.Text("narrow");
        attributes.Finish();
        layouts.push_back(std::move(layout));
    }
    // Keeps the rows of the table in the same order, however the outlines are arranged.
    std::ranges::sort(layouts, {}, &Layout::Name);
    return layouts;
}

}

int main() {
    try {
        std::string table =
            "#include \"model/road_data_table.h\"\n\nnamespace Tavren::Models {\n\n"
            "// Made by tools/make_tracks from the curves that are driven, so that both agree.\n// clang-format off\n"
            "const std::vector<RoadDataRow>& RoadDataRows() {\n    static const std::vector<RoadDataRow> rows{\n";
        for (const Layout& layout : ReadLayouts()) {
            const Way way = Curve(layout);
            // Before anything of this layout is written, so that a road that can't be driven
            // doesn't replace its last good files.
            Check(layout, way);
            const std::vector<float> speeds = Speeds(layout, way);
            const std::string folder = "assets/templates/tracks/" + layout.Name;
            ReplaceFile(folder + "/Spline.xml", SplineTemplate(way));
            ReplaceFile(folder + "/Attributes.xml", AttributesTemplate(layout, way, speeds));
            table += TableRow(layout, speeds);
        }
        // Written last, as it holds the rows of all layouts and each of them has to pass first.
        ReplaceFile("src/model/road_data_table.cpp", table + "    };\n    return rows;\n}\n// clang-format on\n\n}\n");
        return 0;
    } catch (const std::exception&) {
        std::cerr << Describe(std::current_exception()).Message << '\n';
        return 1;
    }
}
