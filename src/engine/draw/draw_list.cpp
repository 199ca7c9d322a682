/*
 * Records drawing calls as a flat list of pieces, in order, without drawing anything. Each piece
 * holds places in side lists: the transform and look set last, and the detail of its own kind.
 * Clips and masks are pieces too, so their begin and end must come in the right order, which is
 * checked with a counter and a stack while recording.
 */
#include "engine/draw/draw_list.h"

#include "engine/core/error.h"
#include "engine/draw/draw_list_data.h"

namespace Engine {

// Ids and versions share this one counter, so no number serves twice; 0 is never given out.
static std::uint64_t NextNumber() {
    static std::uint64_t last = 0;
    return ++last;
}

// Callers pass the size of their detail list before they append to it, which is the place the new
// detail will take. Adding the detail first would make the piece point one too far.
void DrawList::Data::Add(PieceKind kind, Rect area, std::size_t detail) {
    Version = NextNumber();
    // Without a default entry, size - 1 would wrap around for a piece added before any transform
    // or look was set.
    if (Transforms.empty()) Transforms.emplace_back();
    if (Looks.empty()) Looks.emplace_back();
    Pieces.push_back(
        {kind, std::uint32_t(Transforms.size() - 1), std::uint32_t(Looks.size() - 1), std::uint32_t(detail), area});
}

DrawList::DrawList() : _data(std::make_unique<Data>()) {
    _data->Id = NextNumber();
}
// A list that was moved from has no data left: it can only be destroyed or assigned to.
DrawList::DrawList(DrawList&&) noexcept = default;
DrawList& DrawList::operator=(DrawList&&) noexcept = default;
DrawList::~DrawList() = default;

void DrawList::Clear() {
    Data& data = *_data;
    // The id stays, while the new version tells the emptied list from its former content.
    // Transform and look fall back to their defaults.
    data.Version = NextNumber();
    data.Pieces.clear();
    data.Transforms.clear();
    data.Looks.clear();
    data.Sprites.clear();
    data.Shapes.clear();
    data.Texts.clear();
    data.Textures.clear();
    data.Foreign.clear();
    data.OpenClips = 0;
    data.OpenMasks.clear();
}

bool DrawList::IsEmpty() const {
    return _data->Pieces.empty();
}

void DrawList::SetTransform(const Transform2D& transform) {
    // Setting the same transform again adds no entry, so pieces in a row share one place. The
    // version stays too, since no piece uses the new entry yet.
    if (_data->Transforms.empty() || !(_data->Transforms.back() == transform)) _data->Transforms.push_back(transform);
}

void DrawList::SetLook(const PieceLook& look) {
    if (_data->Looks.empty() || !(_data->Looks.back() == look)) _data->Looks.push_back(look);
}

void DrawList::AddSprite(const SpritePtr& sprite, Rect rect, const SpriteLook& look) {
    if (!sprite) return;
    _data->Add(PieceKind::Sprite, rect, _data->Sprites.size());
    _data->Sprites.push_back({sprite, look});
}

void DrawList::AddShape(Rect rect, const ShapeLook& look) {
    _data->Add(PieceKind::Shape, rect, _data->Shapes.size());
    _data->Shapes.push_back(look);
}

void DrawList::AddText(const TextLayoutPtr& text, Vector2 position, const TextLook& look) {
    if (!text) return;
    _data->Add(PieceKind::Text, {position.X, position.Y, text->Box().X, text->Box().Y}, _data->Texts.size());
    _data->Texts.push_back({text, look});
}

void DrawList::AddTexture(std::shared_ptr<const Texture> texture, Rect rect, Rect part, const CornerColors& tint,
                          float radius) {
    if (!texture) return;
    _data->Add(PieceKind::Texture, rect, _data->Textures.size());
    _data->Textures.push_back({std::move(texture), part, tint, radius});
}

void DrawList::AddForeign(Rect rect, std::function<void(const ForeignPlace&)> draw) {
    _data->Add(PieceKind::Foreign, rect, _data->Foreign.size());
    _data->Foreign.push_back(std::move(draw));
}

void DrawList::BeginClip(Rect rect) {
    ++_data->OpenClips;
    _data->Add(PieceKind::BeginClip, rect, 0);
}

void DrawList::BeginWideClip(Rect rect) {
    ++_data->OpenClips;
    _data->Add(PieceKind::BeginWideClip, rect, 0);
}

void DrawList::EndClip() {
    if (--_data->OpenClips < 0) throw InvalidOperationException("There is no clip to end.");
    _data->Add(PieceKind::EndClip, {}, 0);
}

void DrawList::BeginMask() {
    _data->OpenMasks.push_back(false);
    _data->Add(PieceKind::BeginMask, {}, 0);
}

void DrawList::ShowMasked() {
    // The top entry is false while the mask itself is being recorded and true once its content
    // shows, so this works once for each BeginMask.
    if (_data->OpenMasks.empty() || _data->OpenMasks.back())
        throw InvalidOperationException("There is no mask that could begin to show.");
    _data->OpenMasks.back() = true;
    _data->Add(PieceKind::ShowMasked, {}, 0);
}

void DrawList::SetMaskInverted(bool isInverted) {
    _data->Add(isInverted ? PieceKind::InvertMask : PieceKind::ShowInMask, {}, 0);
}

void DrawList::EndMask() {
    // A mask can't end before ShowMasked was called for it, even when nothing was added in
    // between.
    if (_data->OpenMasks.empty() || !_data->OpenMasks.back())
        throw InvalidOperationException("There is no mask to end.");
    _data->OpenMasks.pop_back();
    _data->Add(PieceKind::EndMask, {}, 0);
}

}
