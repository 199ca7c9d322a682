/*
 * Draws the 3D world for its cameras, and small 3D scenes for elements of screens. Draw fixes the
 * light once, serves cameras with a target of their own and then those of the window; DrawCamera
 * builds the view, begins the painter, lets Gather hand it what belongs there and finishes into a
 * shared canvas. DrawInScreen goes the same way with a flat view and its own light, then pastes
 * the result onto the output. Since the canvas is shared, a picture must be copied away before
 * another use overwrites it. RayToward and ToScreen rely on the zoom that DrawInScreen remembers.
 */
#include "engine/stage/stage_system.h"

#include "engine/draw/draw_list.h"
#include "engine/draw/frame_output.h"
#include "engine/scene/access.h"
#include "engine/stage/basic_meshes.h"
#include "engine/stage/stage_access.h"

namespace Engine {

// Before the screens, which lie on top.
WORLD_SYSTEM(StageSystem, 500)

namespace {

// How much of its colour a surface shows in full sun on top of what the sky gives it.
constexpr float SunShare = 0.68f;
// The size of a flying piece that is still drawn, in shares of its distance.
constexpr float LargestScrap = 0.12f;
// Caps the shadow distance when the output is quick; a shorter distance set on the light stays as
// it is.
constexpr float QuickShadowDistance = 28.0f;

Color Scaled(Color color, float factor) {
    return {color.R * factor, color.G * factor, color.B * factor, color.A};
}

}

void StageSystem::Animate() {
    for (Particles* effect : Effects)
        StageAccess::Advance(*effect);
}

// Of several enabled lights of a kind, the one enabled last counts. Where there is none, the
// defaults of StageLight stay.
StageLight StageSystem::Light() const {
    StageLight light;
    light.ShadowStrength = DirectionalLight::ShadowsEnabled() ? 0.9f : 0.0f;
    if (const DirectionalLight* sun = Suns.Last()) {
        // The sun shines along its forward direction, so the way to it is the opposite.
        light.ToSun = -sun->Object().Forward();
        light.Sun = Scaled(sun->_color, sun->_intensity);
        // The first value is a ceiling: a sun with strength 1 gets 0.9, one with 0.5 keeps 0.5,
        // and with shadows turned off the result is 0.
        light.ShadowStrength = sun->_shadows ? std::min(light.ShadowStrength, sun->_shadowStrength.Get()) : 0.0f;
        light.ShadowDistance = sun->_shadowDistance;
    }
    // Done after the sun was read, so that the default colour is reduced as well. A red of 1 at
    // intensity 1 becomes 0.68.
    light.Sun = Scaled(light.Sun, SunShare);
    if (const Ambient* ambient = Ambients.Last()) {
        light.Above = ambient->_sky;
        light.Below = ambient->_ground;
    }
    if (const Sky* sky = Skies.Last()) {
        light.SkyTop = sky->_top;
        light.Horizon = sky->_horizon;
        light.SkyBottom = sky->_bottom;
        light.Stars = sky->_stars;
    }
    if (const Fog* fog = Fogs.Last()) {
        light.FogStart = fog->_start;
        light.FogEnd = fog->_end;
        light.FogStrength = fog->_strength;
    }
    return light;
}

// Stretches the camera's clip space so that the rectangle seen, in shares of the camera's picture,
// fills -1 to 1. With X = -0.5 and Width = 2, the camera's own edges at -1 and 1 land on -0.5 and
// 0.5, so its picture takes the middle half. Width and Height must not be zero.
StageView StageSystem::ViewOf(const Camera& camera, Rect seen) {
    Matrix4 toWhole;
    toWhole.M[0] = 1.0f / seen.Width;
    toWhole.M[5] = 1.0f / seen.Height;
    toWhole.M[12] = (1.0f - 2.0f * seen.X) / seen.Width - 1.0f;
    toWhole.M[13] = (1.0f - 2.0f * seen.Y) / seen.Height - 1.0f;
    StageView view;
    view.ToClip = toWhole * camera.Projection() * camera.View();
    view.Eye = camera.Object().Position();
    view.Rotation = camera.Object().Rotation();
    view.HasSky = camera._clear == CameraClear::Sky;
    const Vector2 size = camera.ScreenSize();
    // The bits of i choose the corner: 1 the greater X, 2 the greater Y, 4 the far plane. Corner 5
    // is thus far, at the greater X and the lower Y, and the near four come first, as Seen
    // demands.
    for (std::size_t i = 0; i < 8; ++i)
        view.Seen[i] = camera.ScreenToWorld({size.X * (i & 1 ? seen.X + seen.Width : seen.X),
                                             size.Y * (i & 2 ? seen.Y + seen.Height : seen.Y),
                                             i & 4 ? camera._far.Get() : camera._near.Get()});
    return view;
}

// The search begins with the object itself, so an element with a rectangle is its own screen.
const SceneObject* StageSystem::ScreenOf(const SceneObject& object) {
    const SceneObject* at = &object;
    while (at && !at->HasRect())
        at = at->Parent();
    return at;
}

// The painter must have begun with the same view, because it is asked here what that view sees. It
// keeps the addresses of meshes and materials, so nothing handed over may go before Finish.
void StageSystem::Gather(LayerMask layers, const SceneObject* element, Vector3 eye, const Quaternion& rotation) {
    const auto belongs = [&](const SceneObject& object) {
        if (!(layers >> unsigned(object.Layer()) & 1u)) return false;
        return element ? object.IsUnder(*element) : ScreenOf(object) == nullptr;
    };
    for (MeshRenderer* renderer : Meshes) {
        if (!belongs(renderer->Object())) continue;
        const Mesh* mesh = StageAccess::Prepare(*renderer);
        if (!mesh || mesh->Data().IsEmpty()) continue;
        const Matrix4& place = renderer->Object().ToWorld();
        const Vector3 center = place.Point(mesh->Box().Center());
        const Vector3 scale = place.LossyScale();
        // Half the diagonal reaches every corner of the box, and the largest scale keeps that true
        // when the axes differ. A box of 2 x 2 x 1 has a diagonal of 3; scaled by 1, 2, 1 its
        // radius is 1.5 * 2 = 3.
        const float radius = mesh->Box().Size().Length() * 0.5f * std::max({scale.X, scale.Y, scale.Z});
        const bool isSeen = _painter.Sees(center, radius);
        const bool castsShadow = renderer->_castsShadow && _painter.NeedsShadowOf(center, radius);
        // What is out of sight is still handed over if its shadow may fall into the picture;
        // isSeen tells the painter the difference.
        if (!isSeen && !castsShadow) continue;
        const std::uint32_t tint = PackColor(renderer->_tint);
        const auto& materials = renderer->SharedMaterials();
        // A mesh without parts is drawn as one. Parts beyond the last material share that one:
        // three parts with two materials use 0, 1 and 1.
        const std::size_t parts = std::max<std::size_t>(mesh->Data().Parts.size(), 1);
        for (std::size_t part = 0; part < parts; ++part)
            _painter.Add(*mesh, part, *materials[std::min(part, materials.size() - 1)], place, tint, isSeen,
                         castsShadow);
    }
    for (Trail* trail : Trails) {
        if (trail->PointCount() < 2 || !belongs(trail->Object())) continue;
        const Mesh& ribbon = StageAccess::Prepare(*trail, eye);
        const Bounds& box = ribbon.Box();
        // The points are in the world already, so the ribbon needs no placing, and white leaves
        // the colours of its vertices as they are.
        if (_painter.Sees(box.Center(), box.Size().Length() * 0.5f))
            _painter.Add(ribbon, 0, *StageAccess::MaterialOf(*trail), {}, 0xFFFFFFFF, true, false);
    }
    for (Particles* effect : Effects) {
        if (effect->Count() == 0 || !belongs(effect->Object())) continue;
        const Mesh& shape = *ParticleMesh(effect->_shape);
        const Material& material = *StageAccess::MaterialOf(*effect);
        // A scrap right before the camera would hide everything else.
        const bool isSolid = effect->_shape == ParticleShape::Paper || effect->_shape == ParticleShape::Shard ||
                             effect->_shape == ParticleShape::Spark || effect->_shape == ParticleShape::Star;
        StageAccess::VisitPieces(*effect, rotation, [&](const Matrix4& place, std::uint32_t color) {
            const float size = place.LossyScale().Z;
            // A piece of size 0.3 is left out at distance 2, where the limit is 0.24, and drawn at
            // distance 3, where it is 0.36. Scenes in screens are exempt, as their eye is no real
            // camera position.
            if (isSolid && !element && size > LargestScrap * (place.Translation() - eye).Length()) return;
            if (_painter.Sees(place.Translation(), size))
                _painter.Add(shape, 0, material, place, color, true, material.CastsShadow);
        });
    }
    // World drawings are not tested for standing below an element, so they must stay out of
    // pictures made for one.
    if (element) return;
    for (IWorldDrawing* drawing : Drawings) {
        const SceneObject& object = drawing->DrawnObject();
        if (layers >> unsigned(object.Layer()) & 1u) _painter.Add(*drawing, object.Position());
    }
}

// Grows but does not shrink, so that pictures of different sizes don't replace it in turns: after
// 800 x 600, a request for 400 x 900 gives 800 x 900. Callers must therefore use their own area,
// not the size of the canvas. Replacing it ends earlier references.
const RenderTarget& StageSystem::Canvas(int width, int height) {
    const int samples = FrameOutput::Current()->IsQuick ? 1 : 4;
    if (!_canvas || _canvas->Width() < width || _canvas->Height() < height || _canvas->Settings().Samples != samples) {
        width = std::max(width, _canvas ? _canvas->Width() : 0);
        height = std::max(height, _canvas ? _canvas->Height() : 0);
        _canvas =
            std::make_unique<RenderTarget>(RenderTargetSettings{.Width = width, .Height = height, .Samples = samples});
    }
    return *_canvas;
}

void StageSystem::DrawCamera(const Camera& camera, const StageLight& light, const RenderTarget& target,
                             PixelRect area) {
    const FrameOutput& output = *FrameOutput::Current();
    const StageView view = ViewOf(camera, camera.Target() ? Rect{0.0f, 0.0f, 1.0f, 1.0f} : output.ViewInCanvas());
    // The light is shared by the cameras of this frame, so changes for one of them go into a copy.
    StageLight own = light;
    if (!view.HasSky) own.FogStrength = 0.0f;
    if (!camera._drawsShadows) own.ShadowStrength = 0.0f;
    if (output.IsQuick) {
        own.ShadowDistance = std::min(own.ShadowDistance, QuickShadowDistance);
        own.HasSmoothShadows = false;
        if (!camera.Target()) {
            // Counted in columns of the view, not of the window: a canvas that starts 420 columns
            // into the view and is 1080 wide has its middle at 420 + 540 = 960.
            own.ShadowMiddle = float(output.Canvas.X - output.View.X) + float(output.Canvas.Width) * 0.5f;
            own.ShadowWidth = float(output.Canvas.Width);
        }
    }
    _painter.Begin(view, own);
    Gather(camera.Layers(), nullptr, view.Eye, view.Rotation);
    Device::SetTarget(target, area);
    if (camera._clear == CameraClear::Color) {
        Device::Clear(camera._clearColor.Get());
    } else {
        Device::Clear(std::nullopt);
    }
    _painter.Finish(target, area);
}

void StageSystem::Draw() {
    const FrameOutput* output = FrameOutput::Current();
    if (!output || Cameras.size() == 0) return;
    std::vector<const Camera*> cameras(Cameras.begin(), Cameras.end());
    // Lower orders are drawn first and end up below. The second comparison settles ties, which
    // std::sort would otherwise leave in no certain order.
    std::sort(cameras.begin(), cameras.end(), [](const Camera* a, const Camera* b) {
        return a->_order != b->_order ? a->_order < b->_order : BehaviourAccess::Order(*a) < BehaviourAccess::Order(*b);
    });
    const StageLight light = Light();
    const PixelRect window{0, 0, output->View.Width, output->View.Height};
    bool hasWindow = false;
    for (const Camera* camera : cameras) {
        const std::shared_ptr<RenderTarget>& target = camera->Target();
        if (target) {
            // Cameras for the window may be half done in the same place: they start again in that case.
            const RenderTarget& canvas = Canvas(target->Width(), target->Height());
            DrawCamera(*camera, light, canvas, target->Area());
            Device::Copy(canvas, target->Area(), *target, target->Area());
        }
    }
    // Between these cameras neither size nor samples change, so Canvas returns the same picture
    // and later cameras draw over earlier ones. One copy at the end is enough.
    for (const Camera* camera : cameras) {
        if (camera->Target()) continue;
        DrawCamera(*camera, light, Canvas(window.Width, window.Height), window);
        hasWindow = true;
    }
    if (hasWindow) Device::Copy(*_canvas, window, *output->Target, output->View);
}

float StageSystem::ZoomOf(const SceneObject& element) const {
    for (const Zoom& zoom : _zooms)
        if (zoom.Element.Get() == &element) return zoom.Factor * Stage::CanvasUnitsPerModelUnit;
    return Stage::CanvasUnitsPerModelUnit;
}

void StageSystem::DrawInScreen(SceneObject& element, const ForeignPlace& place, float zoom) {
    // Drops entries whose element is gone along with the old one of this element, so the list
    // neither grows with each frame nor holds two factors for one element.
    std::erase_if(_zooms, [&](const Zoom& one) { return !one.Element || one.Element.Get() == &element; });
    _zooms.push_back({element, zoom});
    const float factor = ZoomOf(element);
    const FrameOutput& output = place.Output;
    const Vector3 pivot = element.Position();
    Bounds box;
    for (MeshRenderer* renderer : Meshes)
        if (renderer->Object().IsUnder(element)) box.Add(renderer->WorldBox());
    const PixelRect area = AreaInScreen(element, place, box, factor);
    // The zoom is stored before this, so rays and positions still work for an element that is out
    // of the picture.
    if (area.Width <= 0 || area.Height <= 0) return;

    // From pixels of the output to units of the canvas: an area at 300 on a canvas that starts at
    // 100, with 2 pixels per unit, has its left edge at 100.
    const float left = float(area.X - output.Canvas.X) / output.PixelsPerUnit;
    const float bottom = float(area.Y - output.Canvas.Y) / output.PixelsPerUnit;
    StageView view;
    // Read from right to left: the pivot moves to the origin, the scene is enlarged, and the pivot
    // returns to its place at depth 0. With the pivot at X = 100 and a factor of 50, a point one
    // unit to its right appears at 150. The wide depth range leaves room for the enlarged depth.
    view.ToClip = Matrix4::Orthographic(left, left + float(area.Width) / output.PixelsPerUnit, bottom,
                                        bottom + float(area.Height) / output.PixelsPerUnit, -20000.0f, 20000.0f) *
                  Matrix4::Place({pivot.X, pivot.Y, 0.0f}, {}, Vector3::One() * factor) *
                  Matrix4::Place(-pivot, {}, Vector3::One());
    view.Eye = pivot - Vector3::Forward() * 30.0f;
    // Starts from the defaults instead of Light(), so the sun, sky and fog of the world don't
    // change models in screens.
    StageLight light;
    light.ToSun = Vector3(-0.45f, 0.8f, -0.55f).Normalized();
    light.Sun = Scaled(light.Sun, SunShare);
    // Without a mesh there is no box to fit shadows to, and their strength stays 0.
    if (!box.IsEmpty()) {
        for (std::size_t i = 0; i < 8; ++i)
            view.Seen[i] = {i & 1 ? box.Max.X : box.Min.X, i & 2 ? box.Max.Y : box.Min.Y,
                            i & 4 ? box.Max.Z : box.Min.Z};
        light.ShadowStrength = DirectionalLight::ShadowsEnabled() ? 0.7f : 0.0f;
        light.ShadowDistance = 1000.0f;
        // Keeps the shadow map in proportion to the picture: 200 x 100 pixels allow 200 * 3 / 2 +
        // 16 = 316.
        view.ShadowPixels = std::max(area.Width, area.Height) * 3 / 2 + 16;
    }
    const PixelRect here{0, 0, area.Width, area.Height};
    const RenderTarget& canvas = Canvas(area.Width, area.Height);
    _painter.Begin(view, light);
    Gather(~0u, &element, view.Eye, view.Rotation);
    Device::SetTarget(canvas, here);
    Device::Clear(Color::Clear());
    _painter.Finish(canvas, here);
    Paste(canvas, area, place);
}

// Only as much of the picture as is needed.
PixelRect StageSystem::AreaInScreen(const SceneObject& element, const ForeignPlace& place, const Bounds& box,
                                    float factor) const {
    const FrameOutput& output = place.Output;
    const PixelRect whole = Overlap(place.Clip, output.View);
    const auto isInside = [&element](const auto* effect) { return effect->Object().IsUnder(element); };
    // Nobody knows how far these fly.
    if (std::ranges::any_of(Effects, isInside) || std::ranges::any_of(Trails, isInside)) return whole;
    if (box.IsEmpty()) return {};
    // Must enlarge around the pivot just as the view in DrawInScreen does, or the picture would be
    // cut off.
    const Vector3 pivot = element.Position();
    const Vector2 low = output.ToPixels((pivot + (box.Min - pivot) * factor).XY());
    const Vector2 high = output.ToPixels((pivot + (box.Max - pivot) * factor).XY());
    constexpr int margin = 3;
    // The extra pixel makes up for cut fractions. From 10.6 to 20.2, the area starts at 7 and is 9
    // + 6 + 1 = 16 wide, so it ends at 23.
    return Overlap(whole, {int(low.X) - margin, int(low.Y) - margin, int(high.X - low.X) + 2 * margin + 1,
                           int(high.Y - low.Y) + 2 * margin + 1});
}

void StageSystem::Paste(const RenderTarget& canvas, PixelRect area, const ForeignPlace& place) {
    const FrameOutput& output = place.Output;
    const PixelRect here{0, 0, area.Width, area.Height};
    const RenderTarget* picture = &canvas;
    if (!canvas.Color()) {  // several samples must be joined first
        if (!_joined || _joined->Width() < area.Width || _joined->Height() < area.Height)
            _joined = std::make_unique<RenderTarget>(
                RenderTargetSettings{.Width = canvas.Width(), .Height = canvas.Height(), .HasDepth = false});
        Device::Copy(canvas, here, *_joined, here);
        picture = _joined.get();
    }

    if (!_pasteProgram) _pasteProgram = ShaderProgram::Load("stage/paste");
    _pasteProgram->Set("uPicture", picture->Color());
    _pasteProgram->Set("uAlpha", place.Alpha);
    _pasteProgram->Set("uArea", Color{-1.0f, -1.0f, 2.0f, 2.0f});
    // The picture may be larger than the area: 100 used columns of 400 give 0.25, and the rest,
    // which may hold older content, stays out.
    _pasteProgram->Set(
        "uUsed", Vector2{float(area.Width) / float(picture->Width()), float(area.Height) / float(picture->Height())});
    Device::SetTarget(*output.Target, area);
    Device::Draw(*_pasteProgram, _painter.ScreenTriangle(), {.Blend = Blend::Over, .Scissor = place.Clip});
    // What is drawn next expects the output's whole view as its target again.
    Device::SetTarget(*output.Target, output.View);
}

// With equal orders the camera enabled later wins. Null if no camera of the window sees the
// object's layer.
const Camera* StageSystem::CameraOf(const SceneObject& object) const {
    const Camera* best = nullptr;
    for (const Camera* camera : Cameras)
        if (!camera->Target() && camera->Sees(object.Layer()) && (!best || camera->_order >= best->_order))
            best = camera;
    return best;
}

void Stage::DrawInScreen(SceneObject& element, const ForeignPlace& place, float zoom) {
    StageSystem::Current().DrawInScreen(element, place, zoom);
}

// The reverse of ToScreen. Below an element with its pivot at X = 100 and a zoom of 50, screen
// position 150 leads to 101 in the world. Without element or camera, the ray is a default one.
Ray Stage::RayToward(const SceneObject& drawn, Vector2 screenPoint) {
    const StageSystem& stage = StageSystem::Current();
    if (const SceneObject* element = StageSystem::ScreenOf(drawn)) {
        const Vector3 pivot = element->Position();
        const Vector2 place = pivot.XY() + (screenPoint - pivot.XY()) / stage.ZoomOf(*element);
        return {{place, pivot.Z - 100.0f}, Vector3::Forward()};
    }
    const Camera* camera = stage.CameraOf(drawn);
    return camera ? camera->RayThrough(screenPoint) : Ray{};
}

Vector2 Stage::ToScreen(const SceneObject& drawn, Vector3 worldPoint) {
    const StageSystem& stage = StageSystem::Current();
    if (const SceneObject* element = StageSystem::ScreenOf(drawn)) {
        const Vector3 pivot = element->Position();
        return (pivot + (worldPoint - pivot) * stage.ZoomOf(*element)).XY();
    }
    const Camera* camera = stage.CameraOf(drawn);
    return camera ? camera->WorldToScreen(worldPoint).XY() : Vector2{};
}

// Only the address is kept, so a drawing must be removed before it is destroyed.
void Stage::Add(IWorldDrawing& drawing) {
    StageSystem::Current().Drawings.Add(drawing);
}
void Stage::Remove(IWorldDrawing& drawing) {
    StageSystem::Current().Drawings.Remove(drawing);
}

}
