#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "engine/core/math.h"
#include "engine/draw/device.h"
#include "engine/draw/sprite.h"
#include "engine/draw/text_layout.h"

namespace Engine {

struct FrameOutput;

// From an element's own units to those of the canvas: scales, turns, leans and moves.
struct Transform2D {
    Vector2 XAxis{1.0f, 0.0f};
    Vector2 YAxis{0.0f, 1.0f};
    Vector2 Origin;

    Transform2D() = default;
    Transform2D(Vector2 xAxis, Vector2 yAxis, Vector2 origin) : XAxis(xAxis), YAxis(yAxis), Origin(origin) {}
    // Seen from the front, without depth.
    explicit Transform2D(const Matrix4& m) : XAxis(m.M[0], m.M[1]), YAxis(m.M[4], m.M[5]), Origin(m.M[12], m.M[13]) {}

    bool operator==(const Transform2D&) const = default;
    Vector2 Point(Vector2 p) const { return Origin + XAxis * p.X + YAxis * p.Y; }
    Vector2 Direction(Vector2 v) const { return XAxis * v.X + YAxis * v.Y; }
    Transform2D operator*(const Transform2D& inner) const {
        return {Direction(inner.XAxis), Direction(inner.YAxis), Point(inner.Origin)};
    }
};

// A colour for each corner; one colour is all four.
struct CornerColors {
    Color BottomLeft;
    Color BottomRight;
    Color TopLeft;
    Color TopRight;

    CornerColors() = default;
    CornerColors(Color all) : CornerColors(all, all, all, all) {}
    CornerColors(Color bottomLeft, Color bottomRight, Color topLeft, Color topRight)
        : BottomLeft(bottomLeft), BottomRight(bottomRight), TopLeft(topLeft), TopRight(topRight) {}
    static CornerColors Vertical(Color top, Color bottom) { return {bottom, bottom, top, top}; }
    static CornerColors Horizontal(Color left, Color right) { return {left, right, left, right}; }
    bool operator==(const CornerColors&) const = default;
};

enum class SpriteMode { Stretched, Sliced, Tiled };
ENUM_NAMES(SpriteMode, Stretched, Sliced, Tiled)
// Which part is shown while a fill is below 1. Radial fills turn clockwise from the top.
enum class FillMode { None, FromLeft, FromRight, FromBottom, FromTop, Clockwise, CounterClockwise };
ENUM_NAMES(FillMode, None, FromLeft, FromRight, FromBottom, FromTop, Clockwise, CounterClockwise)

// What the pieces that follow have in common.
struct PieceLook {
    float Alpha = 1.0f;       // of the groups around them
    bool IsAdditive = false;  // adds light instead of covering
    float Gray = 0.0f;        // 1 takes all colour away
    // A band of light across the piece's rectangle: 0 before its left bottom corner, 1 past its right top one.
    float ShineAt = 0.0f;
    float ShineStrength = 0.0f;
    float ShineWidth = 0.25f;  // of the rectangle

    bool operator==(const PieceLook&) const = default;
};

struct SpriteLook {
    CornerColors Tint;
    SpriteMode Mode = SpriteMode::Stretched;  // sliced only with a border
    float BorderScale = 1.0f;
    FillMode Fill = FillMode::None;
    float FillAmount = 1.0f;
    bool IsMirrored = false;  // left and right
    Vector2 TileSize;         // of tiled ones; 0 takes the sprite's own
};

// A rectangle with round corners.
struct ShapeLook {
    CornerColors Colors;
    float Radius = 0.0f;    // at most half the smaller side is used
    float Border = 0.0f;    // above 0: only a frame of this width, inside the rectangle
    float Softness = 0.0f;  // width over which the edge fades, for shadows and glows
    FillMode Fill = FillMode::None;
    float FillAmount = 1.0f;
};

struct TextLook {
    CornerColors Colors;  // over each line; a colour tag in the text wins
    float OutlineWidth = 0.0f;
    Color OutlineColor = Color::Black();
    // Any visible colour turns it on.
    Color ShadowColor = Color::Clear();
    Vector2 ShadowOffset{0.0f, -4.0f};
    float ShadowSoftness = 0.0f;
};

// Where a foreign drawing stands between the pieces. The target is set, and nothing shows outside of what may be drawn
// to.
struct ForeignPlace {
    const FrameOutput& Output;
    Transform2D Transform;  // from its own units to those of the canvas
    Rect Area;              // in its own units
    float Alpha;
    PixelRect Clip;  // what may be drawn to, for those who draw elsewhere in between
};

// Geometry for screens, kept until it changes: fill it once, and draw it as often as you like. Pieces are drawn in the
// order in which they were added; rectangles are in the units of the transform that is set. It holds no pixels, so it
// serves every window size.
class DrawList {
public:
    DrawList();
    DrawList(DrawList&&) noexcept;
    DrawList& operator=(DrawList&&) noexcept;
    ~DrawList();

    void Clear();
    bool IsEmpty() const;

    // For the pieces that follow.
    void SetTransform(const Transform2D& transform);
    void SetLook(const PieceLook& look);

    void AddSprite(const SpritePtr& sprite, Rect rect, const SpriteLook& look = {});
    void AddShape(Rect rect, const ShapeLook& look = {});
    // The box of the text lies at the position.
    void AddText(const TextLayoutPtr& text, Vector2 position, const TextLook& look = {});
    // The part of the texture in its own coordinates; outside of 0..1 it goes on as the texture says.
    void AddTexture(std::shared_ptr<const Texture> texture, Rect rect, Rect part = {0.0f, 0.0f, 1.0f, 1.0f},
                    const CornerColors& tint = {}, float radius = 0.0f);
    // Called while drawing, each time: 3D models between the pieces, for example.
    void AddForeign(Rect rect, std::function<void(const ForeignPlace&)> draw);

    // Cuts off what follows at the rectangle's edges, until EndClip. Costs next to nothing; for scroll views. Without
    // one, everything but foreign drawings is cut at the canvas' edges.
    void BeginClip(Rect rect);
    // The same, but it also shows what lies beside the canvas, unless another one around it doesn't.
    void BeginWideClip(Rect rect);
    void EndClip();
    // The pieces up to ShowMasked are the mask: unseen themselves, their alpha lets through what follows until EndMask.
    // Masks can be nested up to four deep.
    void BeginMask();
    void ShowMasked();
    // What follows shows where the innermost mask is not, but still inside the masks around it.
    void SetMaskInverted(bool isInverted);
    void EndMask();

private:
    friend struct DrawListAccess;
    struct Data;
    std::unique_ptr<Data> _data;
};

}
