/*
 * Puts models on the land around a track: single ones, rows, lines along narrow stretches, and
 * scattered ones. Each part works out places from the road's spline when it starts, and Stand puts
 * the model up, at the height of the ground or of the water. They need a TrackVisual above them
 * and a TrackGround below that. The work is done in OnStart because TrackGround makes its land in
 * OnWake.
 */
#include "race_engine/tracks/track_scenery.h"

#include "engine/core/error.h"
#include "engine/core/random.h"
#include "engine/scene/world.h"
#include "engine/splines/spline.h"
#include "engine/stage/mesh_renderer.h"
#include "engine/stage/model.h"
#include "race_engine/tracks/track_elements.h"
#include "race_engine/tracks/track_ground.h"
#include "race_engine/view/look_at_camera.h"

namespace Tavren::Services {

using namespace Engine;

BEHAVIOUR(TrackTurning)
BEHAVIOUR(TrackPlace)
BEHAVIOUR(TrackRow)
BEHAVIOUR(TrackNarrows)
BEHAVIOUR(TrackScatter)

namespace {

constexpr float RoadHalfWidth = 1.6f;
// Ends the scatter where there is no room left: a count of 20 gives up after 800 tries.
constexpr int TriesForEach = 40;
constexpr const char* TurningNode = "_turning";
constexpr const char* FacingNode = "_facing";
constexpr float GroupSize = 12.0f;
constexpr float LightHeight = 0.08f;  // above the ground
constexpr float FunnelLength = 4.0f;  // before and behind a narrow stretch
constexpr float FunnelSide = 1.75f;   // where that begins

// From its middle to its farthest side.
float ReachOf(const std::string& model) {
    const std::shared_ptr<const Model> source = Model::Load(model);
    if (!source) return 0.0f;  // told when it is put up
    const Bounds& box = source->Whole()->Box();
    return std::max({-box.Min.X, box.Max.X, -box.Min.Z, box.Max.Z});
}

float YawOf(Vector3 direction) {
    return std::atan2(direction.X, direction.Z) * RadToDeg;
}

}

const Spline& SceneryPart::Road() const {
    const TrackVisual* visual = Object().FindAbove<TrackVisual>();
    if (!visual) throw InvalidOperationException(Object().Name() + " must stand below a TrackVisual.");
    return visual->Road();
}

const TrackGround& SceneryPart::Ground() const {
    // Searched for once and then kept. Road() has to be called before this, as it is what raises
    // the error when no TrackVisual stands above.
    if (!_ground) _ground = Object().FindAbove<TrackVisual>()->Object().Find<TrackGround>();
    if (!_ground) throw InvalidOperationException("There is no TrackGround for " + Object().Name() + ".");
    return *_ground;
}

SceneObject& SceneryPart::Stand(const std::string& model, float x, float z, float yaw, float scale) {
    const std::shared_ptr<const Model> source = Model::Load(model);
    if (!source) throw ArgumentException("There is no model " + model + ".", "model");
    SceneObject* standing;
    // These nodes need objects of their own to carry a behaviour; a model without them is put up
    // as one mesh.
    if (source->Find(TurningNode) || source->Find(FacingNode)) {
        standing = source->Copy(&Object()).Pointer();
        if (SceneObject* turning = standing->Child(TurningNode)) turning->Add<TrackTurning>();
        if (SceneObject* facing = standing->Child(FacingNode)) facing->Add<Tumble::LookAtCamera>();
    } else {
        standing = SceneObject::Create(model, &Object()).Pointer();
        standing->Add<MeshRenderer>().SetMesh(source->Whole());
    }
    SceneObject& object = *standing;
    const TrackGround& ground = Ground();
    object.SetPosition({x, _floats ? ground.WaterLevel() : ground.HeightAt(x, z) - _sink * scale, z});
    object.SetRotation(Quaternion::Euler({0.0f, yaw, 0.0f}));
    object.SetLocalScale(Vector3::One() * scale);
    if (!_light->empty() && Object().FindAbove<TrackVisual>()->dayTime == DayTime::Night) {
        const Ref<SceneObject> light = SceneObject::Create("light", &object);
        MeshRenderer& spot = light->Add<MeshRenderer>();
        spot.SetMesh("basic/light");
        spot.SetSharedMaterial(Material::Load(_light.Get()));
        // A child takes on the model's scale, so _sink lifts the light by just as much as the
        // model was sunk.
        light->SetLocalPosition({0.0f, _sink + LightHeight, 0.0f});
        light->SetLocalScale(Vector3::One() * _lightSize);
    }
    return object;
}

void TrackTurning::OnStep() {
    Object().SetLocalRotation(Object().LocalRotation() * Quaternion::Euler({0.0f, 0.0f, _speed * Time::Delta()}));
}

void TrackPlace::OnStart() {
    const SplineSample sample = Road().Evaluate(_at);
    const Vector3 place = sample.Position + sample.Right() * _side;
    Stand(_mesh, place.X, place.Z, YawOf(sample.Forward) + _turn, _scale);
}

void TrackRow::OnStart() {
    const Spline& road = Road();
    // From 0.9 to 0.1 the way is 0.2. Equal ends, or 0 and 1, come out at zero and mean the whole
    // road.
    const float way = Repeat(_to - _from, 1.0f);
    const float length = road.Length() * (way == 0.0f ? 1.0f : way);
    const int count = std::max(1, int(length / _every));
    for (int i = 0; i < count; ++i) {
        // Each stands in the middle of its share: 50 units with one every 20 make 2, at 12.5 and
        // 37.5.
        const SplineSample sample = road.Evaluate(_from + length / road.Length() * (float(i) + 0.5f) / float(count));
        const std::string& mesh = _meshes->at(std::size_t(i) % _meshes->size());
        const Vector3 right = sample.Position + sample.Right() * _side;
        Stand(mesh, right.X, right.Z, YawOf(sample.Forward) + _turn, _scale);
        if (!_bothSides) continue;
        const Vector3 left = sample.Position - sample.Right() * _side;
        Stand(mesh, left.X, left.Z, YawOf(sample.Forward) + _turn + 180.0f, _scale);
    }
}

void TrackNarrows::OnStart() {
    const Spline& road = Road();
    const std::vector<RoadLimits::Segment>& segments = Object().FindAbove<TrackVisual>()->Limits().RoadLimitSegments;
    int standing = 0;
    for (std::size_t i = 0; i < segments.size(); ++i) {
        if (!segments[i].LimitActive) continue;
        const float start = segments[i].SegmentStartPercent;
        // A segment lasts until the next one starts, and the last until the first: from 0.95 to
        // 0.05 is 0.1 of the road. The list must be in order along the road.
        const float length =
            Repeat(segments[(i + 1) % segments.size()].SegmentStartPercent - start, 1.0f) * road.Length();
        // Units behind the start of the stretch.
        const auto placeAt = [&](float at, float side) {
            // 0 within the stretch and 1 from four units outside it: two units before the start
            // gives 0.5, halfway between _side and FunnelSide.
            const float outside = Clamp01(std::max(-at, at - length) / FunnelLength);
            const SplineSample sample = road.Evaluate(start + at / road.Length());
            return sample.Position + sample.Right() * (side * Lerp(_side, FunnelSide, outside));
        };
        for (float at = -FunnelLength; at < length + FunnelLength; at += _every, ++standing) {
            const std::string& mesh = _meshes->at(std::size_t(standing) % _meshes->size());
            for (const float side : {-1.0f, 1.0f}) {
                const Vector3 place = placeAt(at, side);
                // Taken from two points on the line of the pieces themselves, so they follow the
                // slant of the funnel and not just the road.
                const float yaw = YawOf(placeAt(at + 0.1f, side) - placeAt(at - 0.1f, side));
                // Stand sets the height of the ground; the position set afterwards takes the piece
                // to the height of the road.
                Stand(mesh, place.X, place.Z, yaw + _turn + (side > 0.0f ? 0.0f : 180.0f), _scale).SetPosition(place);
            }
        }
    }
}

void TrackScatter::OnStart() {
    const Spline& road = Road();
    const TrackGround& ground = Ground();
    Random random(_seed);
    const auto between = [&random](Vector2 range) { return LerpUnclamped(range.X, range.Y, float(random.Unit())); };
    const auto isWithin = [](float value, Vector2 range) { return value >= range.X && value <= range.Y; };
    std::vector<Vector2> taken;
    std::vector<Vector2> groups;
    for (int tries = 0; int(taken.size()) < _count && tries < _count * TriesForEach; ++tries) {
        // Beside some place of the road, so that no stretch goes without, and most of them where they are seen best.
        const SplineSample sample = road.Evaluate(between(_along));
        const float side = random.Below(2) == 0 ? -1.0f : 1.0f;
        const float nearness = float(random.Unit());
        // Squared, so that half of the tries fall in the nearest quarter of the range: 0.5 between
        // 4 and 20 gives 8.
        const float away = LerpUnclamped(_away->X, _away->Y, nearness * nearness);
        const Vector3 at = sample.Position + sample.Right() * (side * away);
        const Vector2 place(at.X, at.Z);
        const float chance = float(random.Unit());
        const float scale = between(_scales);
        const float yaw = float(random.Unit()) * 360.0f;
        const int mesh = random.Below(int(_meshes->size()));

        // All random numbers of a try are drawn by now, so a place turned down doesn't shift the
        // tries that follow. The distance is measured anew because in a bend another stretch may
        // be nearer than the sampled one.
        const RoadDistance nearest = ground.RoadAt(place.X, place.Y);
        if (!isWithin(nearest.Away, _away) || !isWithin(nearest.Percent, _along)) continue;
        if (nearest.Away < RoadHalfWidth + ReachOf(_meshes->at(std::size_t(mesh))) * scale) continue;
        const auto isNear = [place](float distance) {
            return [place, distance](Vector2 other) { return (other - place).SqrLength() < distance * distance; };
        };
        if (std::ranges::any_of(taken, isNear(_gap * scale))) continue;
        // Within 6 units of a group's middle the place joins it, from 24 on it starts a new group,
        // and in between it is dropped. A chance of _groups or more passes without regard to
        // groups.
        if (chance < _groups && !std::ranges::any_of(groups, isNear(GroupSize * 0.5f))) {
            if (std::ranges::any_of(groups, isNear(GroupSize * 2.0f))) continue;
            groups.push_back(place);
        }
        const float height = ground.HeightAt(place.X, place.Y);
        // The rise over half a unit, doubled to the rise per unit: 0.3 gives 0.6.
        const float slope = std::max(std::fabs(ground.HeightAt(place.X + 0.5f, place.Y) - height),
                                     std::fabs(ground.HeightAt(place.X, place.Y + 0.5f) - height)) *
                            2.0f;
        if (slope > _steepest || !isWithin(height, _heights)) continue;
        // What floats needs ground lower than 0.1 above the water level; the rest needs ground at
        // least that high.
        if ((height < ground.WaterLevel() + 0.1f) != _floats) continue;
        taken.push_back(place);
        const Vector3 toRoad = road.Position(nearest.Percent) - at;
        Stand(_meshes->at(std::size_t(mesh)), place.X, place.Y, _facesRoad ? YawOf(toRoad) : yaw, scale);
    }
}

}
