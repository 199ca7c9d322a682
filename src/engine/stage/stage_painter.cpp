/*
 * Draws one view of the 3D world in as few draw calls as it can, by gathering equal shapes with
 * equal looks into instances. Begin takes the view and the light, empties the lists and lays out
 * the shadow ranges; the Add methods then fill the lists, which refer to the gathered items by
 * index; Finish sorts and draws it all. The items keep plain pointers to meshes, materials and
 * drawings, so these have to live until Finish is done.
 */
#include "engine/stage/stage_painter.h"

#include "engine/scene/world.h"
#include "engine/stage/stage.h"
#include "engine/stage/stage_access.h"

namespace Engine {

namespace {

// How far behind the picture's edge something may stand and still throw a shadow into it.
constexpr float ShadowReach = 60.0f;
// Up to where shadows are sharpest.
constexpr float NearShadows = 20.0f;

// The middle of what is seen at a share of the way from the near to the far end.
Vector3 Middle(const StageView& view, float share) {
    // Seen holds the four near corners and then the four far ones in the same order, so corner i
    // belongs to corner i + 4.
    Vector3 middle;
    for (std::size_t i = 0; i < 4; ++i)
        middle += LerpUnclamped(view.Seen[i], view.Seen[i + 4], share) * 0.25f;
    return middle;
}

// Seconds after which all waves begin anew: 400 pi, for their speeds are multiples of 0.005.
constexpr double WavesPeriod = 1256.6370614359172;

float LargestOf(Vector3 scale) {
    return std::max({scale.X, scale.Y, scale.Z});
}

float ViewDepth(const StageView& view) {
    return Distance(Middle(view, 0.0f), Middle(view, 1.0f));
}

// The sign of the determinant: below zero, the matrix turns the winding of triangles around, and
// the draw calls have to cull the other side.
bool IsMirrored(const Matrix4& m) {
    const Vector3 x{m.M[0], m.M[1], m.M[2]};
    const Vector3 y{m.M[4], m.M[5], m.M[6]};
    const Vector3 z{m.M[8], m.M[9], m.M[10]};
    return Dot(x, Cross(y, z)) < 0.0f;
}

}

StagePainter::StagePainter() = default;
StagePainter::~StagePainter() = default;

void StagePainter::Begin(const StageView& view, const StageLight& light) {
    // Shared by all painters, so each picture gets a number of its own and a look that a material
    // worked out for another picture isn't taken for this one.
    static std::int64_t round = 0;
    _round = ++round;
    _view = view;
    _light = light;
    _items.clear();
    _solid.clear();
    _casters.clear();
    _blended.clear();

    // The six walls of what is seen, read from the matrix: a point is inside while w + x, w - x
    // and the same for y and z are not negative. Wall 3, for example, has row 1 and sign -1, which
    // gives w - y. The normals point inward.
    const auto& m = view.ToClip.M;
    for (std::size_t wall = 0; wall < 6; ++wall) {
        const std::size_t row = wall / 2;
        const float sign = wall % 2 == 0 ? 1.0f : -1.0f;
        const Vector3 normal{m[3] + sign * m[row], m[7] + sign * m[4 + row], m[11] + sign * m[8 + row]};
        const float length = std::max(normal.Length(), 1e-12f);
        // Dividing both by the length turns the distances into world units, which Sees needs to
        // compare them with a radius.
        _wallNormals[wall] = normal / length;
        _wallDistances[wall] = (m[15] + sign * m[12 + row]) / length;
    }

    _shadows.clear();
    // Without ranges the shadow pass is skipped and the materials use programs without shadows.
    if (light.ShadowStrength <= 0.0f) return;
    const int size = Device::IsSoftware() ? 1024 : 2048;
    // Twice as wide as high: each of the two possible ranges gets a square of its own, side by
    // side.
    if (!_shadowMap || _shadowMap->Height() != size)
        _shadowMap = std::make_unique<RenderTarget>(RenderTargetSettings{
            .Width = size * 2, .Height = size, .HasColor = false, .HasDepth = true, .ReadsDepth = true});
    // A view may ask for fewer pixels; then just a corner of each square is used and the map keeps
    // its size.
    _shadowPixels = std::min(size, view.ShadowPixels);
    // In sun space Z runs along the light, so a smaller Z is closer to the sun.
    const Quaternion toSunSpace = Quaternion::LookRotation(-light.ToSun).Inverse();
    const float start = Distance(view.Eye, Middle(view, 0.0f));
    const float end = std::min(light.ShadowDistance, start + ViewDepth(view));
    if (end <= start) return;
    // Two ranges are worth it only if both get a fair share. With start 1 and end 80 the view is
    // split at 20, and as ranges are counted from the near end, they go from 0 to 19 and from 19
    // to 79.
    const bool isSplit = start < NearShadows * 0.5f && end > NearShadows * 1.5f;
    if (isSplit) AddShadowRange(0.0f, NearShadows - start, toSunSpace);
    AddShadowRange(isSplit ? NearShadows - start : 0.0f, end - start, toSunSpace);
}

// Takes distances from the near end of the view, not from the eye. Ranges have to be added nearest
// first, because SetLight takes the first as the near one and the last as the far one.
void StagePainter::AddShadowRange(float from, float to, const Quaternion& toSunSpace) {
    // The smallest ball around what is seen there: it keeps its size when the camera turns, so that shadows don't swim.
    const float depth = std::max(ViewDepth(_view), 1e-3f);
    const Vector3 near = Middle(_view, from / depth);
    const Vector3 far = Middle(_view, to / depth);
    const float nearHalf = Distance(near, LerpUnclamped(_view.Seen[0], _view.Seen[4], from / depth));
    const float farHalf = Distance(far, LerpUnclamped(_view.Seen[0], _view.Seen[4], to / depth));
    const float length = std::max(to - from, 1e-3f);
    // The point on the axis that is equally far from the near and the far corners. With length 10
    // and halves 2 and 6 it is (100 + 36 - 4) / 20 = 6.6, and both are about 6.9 away. In a wide
    // view the result can pass the far end; the clamp then puts the center there.
    const float along =
        Clamp((length * length + farHalf * farHalf - nearHalf * nearHalf) / (2.0f * length), 0.0f, length);
    ShadowRange range;
    range.Radius = std::max(std::hypot(along, nearHalf), std::hypot(length - along, farHalf));
    // Rounded up to quarters, 6.9 to 7, so that tiny differences in the sums don't change the size
    // of a shadow pixel from picture to picture.
    range.Radius = std::ceil(range.Radius * 4.0f) * 0.25f;
    // It moves in whole pixels, for the same reason.
    const float pixel = range.Radius * 2.0f / float(_shadowPixels);
    Vector3 center = toSunSpace * LerpUnclamped(near, far, along / length);
    // Only X and Y are snapped, as Z merely shifts the depth and moves no edge in the map.
    center.X = std::floor(center.X / pixel) * pixel;
    center.Y = std::floor(center.Y / pixel) * pixel;
    // CastsInto works in world space, so the snapped center is turned back.
    range.Center = toSunSpace.Inverse() * center;
    // The box begins ShadowReach closer to the sun than the ball does, so that things outside the
    // ball can still throw shadows into it.
    range.ToClip =
        Matrix4::Orthographic(center.X - range.Radius, center.X + range.Radius, center.Y - range.Radius,
                              center.Y + range.Radius, center.Z - range.Radius - ShadowReach, center.Z + range.Radius) *
        Matrix4::Place({}, toSunSpace, Vector3::One());
    // Half of the square's height that is in use. With 1024 of 2048 pixels it is 0.25, and the
    // middles of the two ranges lie at (0.125, 0.25) and (0.625, 0.25); X is halved because the
    // map is two squares wide.
    const float used = float(_shadowPixels) / float(_shadowMap->Height()) * 0.5f;
    range.Middle = {(float(_shadows.size()) + used) * 0.5f, used};
    // Takes clip space from -1 to 1 into this range's part of the map, and depth to 0 to 1. The
    // column comes from the number of ranges so far and has to match the area that DrawShadows
    // sets.
    range.ToMap = Matrix4::Place(Vector3(range.Middle, 0.5f), {}, {used * 0.5f, used, 0.5f}) * range.ToClip;
    _shadows.push_back(range);
}

// Rejects a ball only when it lies wholly behind one wall. Near the corners a ball outside may
// still pass, which costs a draw but loses nothing.
bool StagePainter::Sees(Vector3 center, float radius) const {
    for (std::size_t wall = 0; wall < 6; ++wall)
        if (Dot(_wallNormals[wall], center) + _wallDistances[wall] < -radius) return false;
    return true;
}

// Tests a ball against the range's ball drawn out toward the sun. With radii 7 and 1 it counts
// from 8 behind the center to 68 toward the sun, if it is less than 8 off to the side. ToSun has
// to have length 1.
bool StagePainter::CastsInto(const ShadowRange& range, Vector3 center, float radius) const {
    const Vector3 from = center - range.Center;
    const float reach = range.Radius + radius;
    const float along = Dot(from, _light.ToSun);
    if (along < -reach || along > reach + ShadowReach) return false;
    return (from - _light.ToSun * along).SqrLength() < reach * reach;
}

bool StagePainter::NeedsShadowOf(Vector3 center, float radius) const {
    return std::any_of(_shadows.begin(), _shadows.end(),
                       [&](const ShadowRange& range) { return CastsInto(range, center, radius); });
}

// Has to come between Begin and Finish. Something unseen may still be added for its shadow alone.
void StagePainter::Add(const Mesh& mesh, std::size_t part, const Material& material, const Matrix4& place,
                       std::uint32_t tint, bool isSeen, bool castsShadow) {
    const auto& m = place.M;
    const std::uint32_t index = std::uint32_t(_items.size());
    const Vector3 center = place.Point(mesh.Box().Center());
    // Measured along the view direction, not straight to the eye, so things side by side at one
    // depth count as equally far.
    const float distance = Dot(center - _view.Eye, _view.Rotation * Vector3::Forward());
    // The instance takes the upper three rows of the matrix, row by row; the last row is left out,
    // since it is 0, 0, 0, 1 for any placement.
    _items.push_back({&mesh,
                      &material,
                      StageAccess::LookOf(material, _round),
                      std::uint32_t(part),
                      IsMirrored(place),
                      distance,
                      center,
                      mesh.Box().Size().Length() * 0.5f * LargestOf(place.LossyScale()),
                      {{m[0], m[4], m[8], m[12], m[1], m[5], m[9], m[13], m[2], m[6], m[10], m[14]}, tint}});
    const Item& item = _items.back();
    // Bit 0 tells mirrored, the seven bits above hold the part, and the mesh's number follows.
    // Mesh 5, part 3, mirrored gives 1280 + 6 + 1 = 1287.
    const std::uint64_t shape = std::uint64_t(mesh.Id()) << 8 | (part & 127) << 1 | std::uint64_t(item.IsMirrored);
    if (isSeen) {
        // Relies on the order of MaterialKind: all kinds up to Flat are solid. Their key has the
        // look in its upper half, so equal looks end up next to each other.
        if (material.Kind <= MaterialKind::Flat)
            _solid.push_back({(item.Look ^ item.Look >> 32) << 32 | (shape & 0xFFFFFFFF), index});
        else
            _blended.push_back({distance, index, nullptr});
    }
    if (castsShadow && material.CastsShadow) _casters.push_back({shape, index});
}

void StagePainter::Add(IWorldDrawing& drawing, Vector3 place) {
    // The 0 is just a filler: DrawBlended checks the drawing first and looks up no item for it.
    _blended.push_back({Dot(place - _view.Eye, _view.Rotation * Vector3::Forward()), 0, &drawing});
}

// Compares looks rather than materials, so two materials with the same settings share a draw call.
bool StagePainter::AreAlike(const Item& a, const Item& b) {
    return a.Look == b.Look && a.Mesh == b.Mesh && a.Part == b.Part && a.IsMirrored == b.IsMirrored;
}

// Sorting by key brings equal items together, and AreAlike then decides, because different items
// may share a shortened key. Items A, B, A become the groups A with 2 and B with 1. First points
// into _sorted, so that list has to stay as it is while the groups are in use.
void StagePainter::MakeGroups(const std::vector<Order>& orders) {
    _sorted = orders;
    std::sort(_sorted.begin(), _sorted.end(), [](const Order& a, const Order& b) { return a.Key < b.Key; });
    _groups.clear();
    for (std::uint32_t i = 0; i < _sorted.size(); ++i) {
        const Item& item = _items[_sorted[i].Item];
        if (i > 0 && AreAlike(item, _items[_sorted[i - 1].Item])) {
            ++_groups.back().Count;
            _groups.back().Distance = std::min(_groups.back().Distance, item.Distance);
        } else {
            _groups.push_back({i, 1, item.Distance});
        }
    }
    // What is near hides what comes later.
    std::sort(_groups.begin(), _groups.end(), [](const Group& a, const Group& b) { return a.Distance < b.Distance; });
}

// Draws whatever _instances holds, so the caller fills that first. An empty part is skipped,
// because a count of 0 is what a mesh without parts passes.
void StagePainter::Draw(ShaderProgram& program, MeshBuffer& buffer, const Item& item, const DrawState& state) {
    const std::vector<MeshData::Part>& parts = item.Mesh->Data().Parts;
    buffer.SetInstances(std::span<const Instance>(_instances));
    if (parts.empty())
        Device::Draw(program, buffer, state, 0, 0, int(_instances.size()));
    else if (parts[item.Part].IndexCount > 0)
        Device::Draw(program, buffer, state, parts[item.Part].FirstIndex, parts[item.Part].IndexCount,
                     int(_instances.size()));
}

void StagePainter::SetLight(ShaderProgram& program) {
    program.Set("uToClip", _view.ToClip);
    program.Set("uEye", _view.Eye);
    program.Set("uToSun", _light.ToSun);
    program.Set("uSun", _light.Sun);
    program.Set("uAbove", _light.Above);
    program.Set("uBelow", _light.Below);
    program.Set("uHorizon", _light.Horizon);
    // The second value is one over the fog's length, so the shader can multiply: from 50 to 250 it
    // is 0.005. The lower bound avoids a division by zero when both ends are equal.
    program.Set("uFog",
                Vector3(_light.FogStart, 1.0f / std::max(_light.FogEnd - _light.FogStart, 1e-3f), _light.FogStrength));
    if (_shadows.empty()) return;
    const ShadowRange& near = _shadows.front();
    const ShadowRange& far = _shadows.back();
    program.Set("uToNearShadow", near.ToMap);
    // What lies outside of the only range is lit: it is taken to the very front.
    Matrix4 toLight;
    toLight.M = {};
    toLight.M[15] = 1.0f;
    program.Set("uToFarShadow", _shadows.size() > 1 ? far.ToMap : toLight);
    program.Set("uShadow", Vector2{_light.ShadowStrength, _light.ShadowDistance});
    // One and a half shadow pixels in world units, for a pixel is twice the radius over the pixel
    // count. The far range has larger pixels and so gets a larger offset.
    program.Set("uShadowOffset", Vector2{near.Radius, far.Radius} * (3.0f / float(_shadowPixels)));
    // The middle of the near range in the map, and how far it reaches from there.
    const float pixel = 1.0f / float(_shadowMap->Height());
    // Both reaches stop two map pixels short of the edge, so that samples around a point stay
    // inside the range. In X, one pixel is only half of this value.
    program.Set("uNearShadow",
                Color{near.Middle.X, near.Middle.Y, near.Middle.Y * 0.5f - pixel, near.Middle.Y - 2.0f * pixel});
    program.Set("uShadowSteps", Color{0.2f * pixel, pixel, 0.5f * pixel, -0.4f * pixel});
    program.Set("uShadowColumns",
                Vector3{_light.ShadowMiddle, _light.ShadowWidth * 0.75f, 4.0f / std::max(_light.ShadowWidth, 1.0f)});
    program.Set("uShadowMap", _shadowMap->Depth());
}

// The variant is a set of bits that is also the index of the program: shadows and a picture give 1
// + 2 = 3. Programs are loaded when first needed.
void StagePainter::UseMaterial(const Item& item) {
    const Material& material = *item.Material;
    const int variant = (_shadows.empty() ? 0 : 1) | (material.Picture ? 2 : 0) |
                        (_light.HasSmoothShadows && !_shadows.empty() ? 4 : 0) | (material.Waves > 0.0f ? 8 : 0);
    std::shared_ptr<ShaderProgram>& program = _programs[std::size_t(variant)];
    if (!program) {
        std::vector<std::string> switches;
        if (variant & 1) switches.emplace_back("SHADOWS");
        if (variant & 2) switches.emplace_back("PICTURE");
        if (variant & 4) switches.emplace_back("SMOOTH");
        if (variant & 8) switches.emplace_back("WATER");
        program = ShaderProgram::Load("stage/mesh", switches);
    }
    // The light is the same for the whole picture, so each program gets it once; Finish resets the
    // marks.
    if (!_isLit[std::size_t(variant)]) {
        SetLight(*program);
        _isLit[std::size_t(variant)] = true;
    }
    // Equal looks mean equal settings, so nothing has to be set again as long as the program stays
    // the same too.
    if (_program == program.get() && _shownLook == item.Look) return;
    _program = program.get();
    _shownLook = item.Look;
    program->Set("uPaints", std::span<const Color>(material.Paints));
    program->Set("uTint", material.Tint);
    program->Set("uLightTint", material.LightTint);
    program->Set("uShadeTint", material.ShadeTint);
    program->Set("uHighlight", material.Highlight);
    program->Set("uEmission", material.Emission);
    const bool isFlat = material.Kind == MaterialKind::Flat || material.Kind == MaterialKind::Ghost ||
                        material.Kind == MaterialKind::Additive;
    program->Set("uGloss", Vector2{material.Gloss, isFlat ? 1.0f : 0.0f});
    program->Set("uAdds", material.Kind == MaterialKind::Additive ? 1.0f : 0.0f);
    if (material.Waves > 0.0f) {
        // The remainder is taken before the time becomes a float, which would lose the fine steps
        // of a long game. At the slowest speed, 0.005 times the period is 2 pi, so the waves don't
        // jump.
        program->Set("uWaves",
                     Vector3{material.Waves, float(std::fmod(Time::Game(), WavesPeriod)), _view.HasSky ? 1.0f : 0.0f});
        program->Set("uSkyTop", _light.SkyTop);
    }
    if (material.Picture) {
        program->Set("uPictureMap", material.Picture);
        program->Set("uPicture", Color{material.PictureScale.X, material.PictureScale.Y, material.PictureOffset.X,
                                       material.PictureOffset.Y});
    }
}

void StagePainter::DrawShadows() {
    if (_shadows.empty()) return;
    if (!_shadowProgram) _shadowProgram = ShaderProgram::Load("stage/shadow");
    // The key holds only the shape, so things of different materials are drawn together.
    std::sort(_casters.begin(), _casters.end(), [](const Order& a, const Order& b) { return a.Key < b.Key; });
    for (std::size_t side = 0; side < _shadows.size(); ++side) {
        const ShadowRange& range = _shadows[side];
        Device::SetTarget(*_shadowMap, {int(side) * _shadowMap->Height(), 0, _shadowPixels, _shadowPixels});
        // The clear has to stay within the area just set, or the second range would wipe out the
        // first.
        Device::Clear(std::nullopt, 1.0f, std::nullopt);
        _shadowProgram->Set("uToClip", range.ToClip);
        // Materials don't matter here: only the shape does.
        for (std::size_t i = 0; i < _casters.size();) {
            const Item& first = _items[_casters[i].Item];
            _instances.clear();
            // Moves on past the items that don't reach this range too, so the loop advances even
            // if no instance is left.
            for (const std::uint64_t key = _casters[i].Key; i < _casters.size() && _casters[i].Key == key; ++i) {
                const Item& item = _items[_casters[i].Item];
                if (CastsInto(range, item.Center, item.Radius)) _instances.push_back(item.Instance);
            }
            if (_instances.empty()) continue;
            const DrawState state{.DepthTest = Compare::LessOrEqual,
                                  .WritesDepth = true,
                                  .WritesColor = false,
                                  .Cull = Cull::None,
                                  .DepthOffset = 1.5f};
            Draw(*_shadowProgram, MeshAccess::Buffer(*first.Mesh), first, state);
        }
    }
}

// Leaves _groups and _sorted behind for DrawOutlines.
void StagePainter::DrawSolid() {
    MakeGroups(_solid);
    for (const Group& group : _groups) {
        const Item& item = _items[_sorted[group.First].Item];
        _instances.clear();
        for (std::uint32_t i = 0; i < group.Count; ++i)
            _instances.push_back(_items[_sorted[group.First + i].Item].Instance);
        UseMaterial(item);
        const DrawState state{.DepthTest = Compare::LessOrEqual,
                              .WritesDepth = true,
                              .Cull = item.Material->IsTwoSided ? Cull::None
                                      : item.IsMirrored         ? Cull::Front
                                                                : Cull::Back};
        Draw(*_program, MeshAccess::Buffer(*item.Mesh), item, state);
    }
}

// Culls the side that DrawSolid shows, so only the far side of the hull is drawn. The solid thing
// hides its middle and a rim remains. It uses the groups of DrawSolid and has to run before they
// are made anew.
void StagePainter::DrawOutlines() {
    for (const Group& group : _groups) {
        const Item& item = _items[_sorted[group.First].Item];
        if (item.Material->OutlineWidth <= 0.0f) continue;
        if (!_outlineProgram) _outlineProgram = ShaderProgram::Load("stage/outline");
        _instances.clear();
        for (std::uint32_t i = 0; i < group.Count; ++i)
            _instances.push_back(_items[_sorted[group.First + i].Item].Instance);
        _outlineProgram->Set("uToClip", _view.ToClip);
        _outlineProgram->Set("uWidth", item.Material->OutlineWidth * 0.01f);
        _outlineProgram->Set("uColor", item.Material->OutlineColor);
        const DrawState state{
            .DepthTest = Compare::LessOrEqual, .WritesDepth = true, .Cull = item.IsMirrored ? Cull::Back : Cull::Front};
        Draw(*_outlineProgram, MeshAccess::Hull(*item.Mesh), item, state);
    }
}

// Comes after everything solid, so the depth test spares the pixels that are covered already.
void StagePainter::DrawSky() {
    if (!_view.HasSky) return;
    if (!_skyProgram) _skyProgram = ShaderProgram::Load("stage/sky");
    const std::array<Vector3, 8>& seen = _view.Seen;  // left bottom, right bottom, left top, right top
    // Corners 4 and 7 lie diagonally, so their mean is the middle of the far end. From there,
    // minus uAcross and minus uUp leads to corner 4, the left bottom.
    const Vector3 ahead = (seen[4] + seen[7]) * 0.5f - _view.Eye;
    _skyProgram->Set("uAhead", ahead);
    _skyProgram->Set("uAcross", (seen[5] - seen[4]) * 0.5f);
    _skyProgram->Set("uUp", (seen[6] - seen[4]) * 0.5f);
    _skyProgram->Set("uTop", _light.SkyTop);
    _skyProgram->Set("uHorizon", _light.Horizon);
    _skyProgram->Set("uBottom", _light.SkyBottom);
    _skyProgram->Set("uStars", _light.Stars);
    Device::Draw(*_skyProgram, ScreenTriangle(), {.DepthTest = Compare::LessOrEqual});
}

void StagePainter::DrawBlended(const RenderTarget& target, PixelRect area) {
    // Farthest first, as blending needs it. At equal distance the order of adding decides, so that
    // the result doesn't flicker.
    std::sort(_blended.begin(), _blended.end(), [](const Blended& a, const Blended& b) {
        return a.Distance != b.Distance ? a.Distance > b.Distance : a.Item < b.Item;
    });
    for (std::size_t i = 0; i < _blended.size();) {
        if (_blended[i].Drawing) {
            _blended[i++].Drawing->DrawInWorld(_view.ToClip);
            Device::SetTarget(target, area);  // it may have drawn elsewhere meanwhile
            continue;
        }
        const Item& item = _items[_blended[i].Item];
        _instances.clear();
        // Joins only neighbors in the sorted order. With A, A, B, A there are three draws: joining
        // the last A to the others would put it behind B.
        for (; i < _blended.size() && !_blended[i].Drawing && AreAlike(item, _items[_blended[i].Item]); ++i)
            _instances.push_back(_items[_blended[i].Item].Instance);
        UseMaterial(item);
        const DrawState state{.Blend = item.Material->Kind == MaterialKind::Additive ? Blend::Add : Blend::Over,
                              .DepthTest = Compare::LessOrEqual,
                              .Cull = item.Material->IsTwoSided ? Cull::None
                                      : item.IsMirrored         ? Cull::Front
                                                                : Cull::Back,
                              .DepthOffset = -1.0f};
        Draw(*_program, MeshAccess::Buffer(*item.Mesh), item, state);
    }
}

// The order matters: the shadow map has to be complete before materials read it, and blended
// things need the solid ones behind them. The target isn't cleared here.
void StagePainter::Finish(const RenderTarget& target, PixelRect area) {
    _isLit = {};
    // Makes the first UseMaterial set everything, even if its look was the last one of the
    // previous picture.
    _program = nullptr;
    DrawShadows();
    Device::SetTarget(target, area);
    DrawSolid();
    DrawOutlines();
    DrawSky();
    DrawBlended(target, area);
}

// One triangle that covers the whole screen: its long side runs from (-1, 3) to (3, -1) and just
// touches the corner (1, 1). Made on first use and then kept.
MeshBuffer& StagePainter::ScreenTriangle() {
    if (!_screen) {
        _screen = std::make_unique<MeshBuffer>(VertexLayout{sizeof(Vector2), {{0, AttributeType::Float, 2, 0}}});
        const Vector2 corners[] = {{-1.0f, -1.0f}, {-1.0f, 3.0f}, {3.0f, -1.0f}};
        _screen->SetVertices(std::span<const Vector2>(corners));
    }
    return *_screen;
}

}
