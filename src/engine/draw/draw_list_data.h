#pragma once

#include "engine/draw/device.h"
#include "engine/draw/draw_list.h"

// For the files of this folder only: what a draw list remembers.
namespace Engine {

enum class PieceKind : std::uint8_t {
    Sprite,
    Shape,
    Text,
    Texture,
    Foreign,
    BeginClip,
    BeginWideClip,
    EndClip,
    BeginMask,
    ShowMasked,
    InvertMask,
    ShowInMask,
    EndMask
};

struct Piece {
    PieceKind Kind;
    std::uint32_t Transform;  // places in the lists below
    std::uint32_t Look;
    std::uint32_t Detail;
    Rect Area;
};

struct SpritePiece {
    SpritePtr Sprite;
    SpriteLook Look;
};
struct TextPiece {
    TextLayoutPtr Text;
    TextLook Look;
};
struct TexturePiece {
    std::shared_ptr<const Texture> Texture;
    Rect Part;
    CornerColors Tint;
    float Radius;
};

struct DrawList::Data {
    std::uint64_t Id = 0;       // never used twice
    std::uint64_t Version = 0;  // nor this, by any list
    std::vector<Piece> Pieces;
    std::vector<Transform2D> Transforms;
    std::vector<PieceLook> Looks;
    std::vector<SpritePiece> Sprites;
    std::vector<ShapeLook> Shapes;
    std::vector<TextPiece> Texts;
    std::vector<TexturePiece> Textures;
    std::vector<std::function<void(const ForeignPlace&)>> Foreign;
    int OpenClips = 0;
    std::vector<bool> OpenMasks;  // whether the masked part has begun

    void Add(PieceKind kind, Rect area, std::size_t detail);
};

struct DrawListAccess {
    static const DrawList::Data& Of(const DrawList& list) { return *list._data; }
};

}
