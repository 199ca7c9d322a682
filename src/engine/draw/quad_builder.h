#pragma once

#include <array>
#include <functional>
#include <memory>
#include <vector>

#include "engine/draw/draw_list_data.h"
#include "engine/draw/picture_atlas.h"

// For the files of this folder only: turns the pieces of draw lists into corners for the card.
namespace Engine {

// Positions and sizes are pixels of the canvas. Four make a piece: bottom left, bottom right, top right, top left.
struct QuadVertex {
    Vector2 Position;
    Vector2 Uv;
    Vector2 Local;   // from the middle of a round rectangle
    Vector2 Half;    // half the size of that rectangle
    float Radius;    // of its corners
    float Border;    // width of its frame
    float Softness;  // width of its edge
    float Shine;     // from the middle of the band of light, in halves of its width
    std::uint32_t Color;
    std::uint8_t Layer;  // of the atlas
    std::uint8_t Additive;
    std::uint8_t ShineStrength;
    std::uint8_t Gray;
};

inline Color Between(const CornerColors& colors, float x, float y) {
    return Lerp(Lerp(colors.BottomLeft, colors.BottomRight, x), Lerp(colors.TopLeft, colors.TopRight, x), y);
}
inline bool IsPlain(const CornerColors& colors) {
    return colors.BottomLeft == colors.BottomRight && colors.BottomLeft == colors.TopLeft &&
           colors.BottomLeft == colors.TopRight;
}

// The side of a line that stays.
struct HalfPlane {
    Vector2 Normal;
    float Offset = 0.0f;
    bool IsSoft = false;  // fades over one pixel

    bool operator==(const HalfPlane&) const = default;
    float Distance(Vector2 point) const { return Normal.X * point.X + Normal.Y * point.Y - Offset; }
    // Through two points, with the third on the side that stays.
    static HalfPlane Through(Vector2 a, Vector2 b, Vector2 inside, bool isSoft = false);
};

struct ClipArea {
    Vector2 Min{-1e9f, -1e9f};
    Vector2 Max{1e9f, 1e9f};
    std::vector<HalfPlane> Turned;  // edges that aren't upright

    bool operator==(const ClipArea&) const = default;
    bool IsEmpty() const { return Min.X >= Max.X || Min.Y >= Max.Y; }
};

enum class CommandKind : std::uint8_t { Quads, Foreign, BeginMask, ShowMasked, EndMask };

struct DrawCommand {
    CommandKind Kind = CommandKind::Quads;
    bool IsMaskInverted = false;
    std::uint32_t First = 0;  // in quads
    std::uint32_t Count = 0;
    std::shared_ptr<const Texture> Texture = {};  // null is the atlas
    const std::function<void(const ForeignPlace&)>* Foreign = nullptr;
    Transform2D Transform = {};
    Rect Area = {};
    float Alpha = 1.0f;
    ClipArea Clip = {};
};

// What lasts from one list to the next in the same drawing.
struct OpenAreas {
    std::vector<ClipArea> Clips;
    std::vector<bool> MasksInverted;  // for each open mask, the innermost last

    bool operator==(const OpenAreas&) const = default;
};

class QuadBuilder {
public:
    struct Result {
        std::vector<QuadVertex> Vertices;
        std::vector<DrawCommand> Commands;
        bool IsComplete = true;  // false: sprites must be drawn first
    };

    // Letters stand on whole pixels unless the picture is turned afterwards. Sprites outside the view are only got
    // ready. What no clip says otherwise of is cut at the canvas.
    QuadBuilder(float pixelsPerUnit, bool snaps, ClipArea view, ClipArea canvas)
        : _scale(pixelsPerUnit), _snaps(snaps), _view(std::move(view)), _canvas(std::move(canvas)) {}

    void Build(const DrawList& list, const Transform2D& place, float alpha, OpenAreas& open, Result& result);

private:
    struct Corner;
    struct Polygon;
    struct SpriteSource;
    struct TextLayer;
    struct Letter;
    using Cuts = std::vector<std::vector<HalfPlane>>;  // the parts that stay, each inside all of its lines

    void AddSprite(const SpritePiece& piece, Rect area);
    void AddTiles(const SpriteSource& source, Vector2 tile, Rect area);
    void AddSlices(const SpriteSource& source, const SpriteBorder& border, Rect area);
    void AddWhole(const SpriteSource& source, Rect area);
    void AddShape(const ShapeLook& look, Rect area);
    void AddTexture(const TexturePiece& piece, Rect area);
    void AddForeign(const std::function<void(const ForeignPlace&)>& draw, Rect area);
    void BeginClip(Rect area, const ClipArea& around);

    // text_quads.cpp
    void AddText(const TextPiece& piece, Vector2 position);
    void AddLayer(const TextLayer& layer);
    void AddIcon(const TextLayer& layer, const Letter& letter);
    void AddLetter(const TextLayer& layer, const Letter& letter, const AtlasPicture& picture);
    bool IsStill() const;

    // Rows from the bottom, columns from the left, in units of the piece; as many places in the picture.
    void AddGrid(Rect whole, std::span<const float> x, std::span<const float> y, std::span<const float> u,
                 std::span<const float> v, const CornerColors& colors);
    void Emit(const QuadVertex (&corners)[4]);
    void EmitCut(const QuadVertex (&corners)[4], std::span<const HalfPlane> lines);
    void Push(const QuadVertex& corner) { _result->Vertices.push_back(corner); }
    void Take(std::shared_ptr<const Texture> texture);  // what the next quads show
    void Finish();                                      // the quads so far make a command

    Cuts MakeCuts(FillMode mode, float amount, Rect area) const;
    Vector2 ToPixels(Vector2 point) const { return _transform.Point(point) * _scale; }
    std::uint32_t Pack(Color color) const;
    void SetShine(QuadVertex& corner, Rect whole, Vector2 point) const;
    float PictureScale() const;
    const ClipArea& Clip() const { return ClipOr(_canvas); }
    const ClipArea& ClipOr(const ClipArea& whole) const;
    bool IsInView(Rect area) const;

    float _scale;
    bool _snaps;
    ClipArea _view;
    ClipArea _canvas;
    Result* _result = nullptr;
    OpenAreas* _open = nullptr;
    Transform2D _transform;
    float _alpha = 1.0f;
    PieceLook _look;
    Vector2 _stretch;  // length of the transform's axes
    QuadVertex _common{};
    Cuts _cuts;
    std::shared_ptr<const Texture> _texture;
    std::uint32_t _firstQuad = 0;
};

}
