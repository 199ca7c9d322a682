/*
 * Walks the pieces of a draw list in order and turns what can be seen of them into groups of four
 * vertices, plus commands that say which run of quads to draw with which texture and mask state.
 * Build keeps the current transform and look, and a vertex prefilled from that look; the functions
 * for each kind of piece work in units of the piece, turn their corners into pixels and hand them
 * to Emit. Emit stores a quad as it is or has it cut by fills and clips first. A run has to be
 * closed by Finish before the texture or the mask state changes, as its command takes both at that
 * moment. Open clips and masks belong to the caller and carry over from one list to the next.
 */
#include "engine/draw/quad_builder.h"

#include <algorithm>

namespace Engine {

namespace {

// For pieces without round corners: a rectangle so large that its edge is never seen.
constexpr float Endless = 1e6f;

// Whether two triangles show the colours without a crease.
bool IsFlat(const CornerColors& c) {
    // Two triangles blend colours in a straight line, which matches the blend over four corners
    // only if both diagonals have the same sum. Dark on the left and bright on the right gives 0 +
    // 1 against 1 + 0 and is flat; one bright corner gives 1 against 0 and is not.
    const auto differs = [](float a, float b, float d, float e) { return std::fabs(a + b - d - e) > 0.01f; };
    return !differs(c.BottomLeft.R, c.TopRight.R, c.BottomRight.R, c.TopLeft.R) &&
           !differs(c.BottomLeft.G, c.TopRight.G, c.BottomRight.G, c.TopLeft.G) &&
           !differs(c.BottomLeft.B, c.TopRight.B, c.BottomRight.B, c.TopLeft.B) &&
           !differs(c.BottomLeft.A, c.TopRight.A, c.BottomRight.A, c.TopLeft.A);
}

std::uint8_t ToByte(float value) {
    // The half rounds to the nearest step, so 0.5 becomes 128. Clamping first keeps the conversion
    // within a byte.
    return std::uint8_t(Clamp01(value) * 255.0f + 0.5f);
}

// Pictures of things that grow and shrink are kept in few sizes.
float SteppedScale(float scale) {
    // Small scales share three fixed sizes, and zero or less ends here, before the logarithm.
    // Above 1.12 the scale goes up to the next half power of two, so that a picture is shrunk
    // rather than enlarged: 1.2 gives about 1.41 and 1.5 gives 2.
    if (scale <= 0.25f) return 0.25f;
    if (scale <= 0.5f) return 0.5f;
    if (scale <= 1.12f) return 1.0f;
    return std::exp2(std::ceil(std::log2(scale) * 2.0f) / 2.0f);
}

}

HalfPlane HalfPlane::Through(Vector2 a, Vector2 b, Vector2 inside, bool isSoft) {
    const Vector2 along = b - a;
    // Dividing by the length makes Distance count in the units of the points, which the soft cuts
    // rely on. The lower bound avoids a division by zero when both points are the same; the normal
    // is then zero and the line cuts nothing away.
    const float length = std::max(along.Length(), 1e-6f);
    HalfPlane line{{-along.Y / length, along.X / length}, 0.0f, isSoft};
    line.Offset = line.Normal.X * a.X + line.Normal.Y * a.Y;
    // The order of a and b doesn't matter, because the line is turned round when the third point
    // has a negative distance. From (0, 0) to (0, 10) the normal is (-1, 0); with (5, 5) inside,
    // the distance is -5 and the normal becomes (1, 0).
    if (line.Distance(inside) < 0.0f) line = {-line.Normal, -line.Offset, isSoft};
    return line;
}

// A corner on the way through cuts; colours stay exact meanwhile.
struct QuadBuilder::Corner {
    QuadVertex Vertex;
    // The four bytes of the vertex's colour as numbers from 0 to 255. They are rounded once, in
    // Finished, so that several cuts in a row don't add up their errors.
    float Colors[4];

    explicit Corner(const QuadVertex& vertex) : Vertex(vertex) {
        for (int i = 0; i < 4; ++i)
            Colors[i] = float(vertex.Color >> (i * 8) & 255);
    }
    Corner() = default;
    Corner Toward(const Corner& other, float t) const {
        // The fields that aren't mixed below keep the value of this corner, so they have to be the
        // same on all corners of a quad.
        Corner between = *this;
        const auto mix = [t](float a, float b) { return a + (b - a) * t; };
        const auto mix2 = [&](Vector2 a, Vector2 b) { return Vector2{mix(a.X, b.X), mix(a.Y, b.Y)}; };
        between.Vertex.Position = mix2(Vertex.Position, other.Vertex.Position);
        between.Vertex.Uv = mix2(Vertex.Uv, other.Vertex.Uv);
        between.Vertex.Local = mix2(Vertex.Local, other.Vertex.Local);
        between.Vertex.Shine = mix(Vertex.Shine, other.Vertex.Shine);
        for (int i = 0; i < 4; ++i)
            between.Colors[i] = mix(Colors[i], other.Colors[i]);
        return between;
    }
    QuadVertex Finished() const {
        QuadVertex vertex = Vertex;
        vertex.Color = 0;
        // The clamp keeps a channel from spilling into the bits of the next one: 255 plus the half
        // for rounding would still be 255, but anything larger would not fit.
        for (int i = 0; i < 4; ++i)
            vertex.Color |= std::uint32_t(Clamp(Colors[i] + 0.5f, 0.0f, 255.0f)) << (i * 8);
        return vertex;
    }
};

// Convex.
struct QuadBuilder::Polygon {
    // Cutting a convex shape with a line adds at most one corner, so four corners can take twelve
    // cuts before this is full. Cut checks it before each write.
    static constexpr int Room = 16;
    Corner Corners[Room];
    int Count = 0;

    // What lies at the given distance or further on the side that stays.
    Polygon Cut(const HalfPlane& line, float distance = 0.0f) const {
        // Goes round the edges from a to b, keeps a when it is inside and adds the crossing when
        // the two ends lie on different sides. This keeps the order of the corners and the convex
        // shape. With distances 3 and -1 the crossing is at 3 / 4 of the way; the divisor can't be
        // zero, as the signs differ. Fewer than three corners have no area and count as nothing.
        Polygon rest;
        for (int i = 0; i < Count; ++i) {
            const Corner& a = Corners[i];
            const Corner& b = Corners[(i + 1) % Count];
            const float fromA = line.Distance(a.Vertex.Position) - distance;
            const float fromB = line.Distance(b.Vertex.Position) - distance;
            if (fromA >= 0.0f && rest.Count < Room) rest.Corners[rest.Count++] = a;
            if ((fromA < 0.0f) != (fromB < 0.0f) && rest.Count < Room)
                rest.Corners[rest.Count++] = a.Toward(b, fromA / (fromA - fromB));
        }
        if (rest.Count < 3) rest.Count = 0;
        return rest;
    }
};

void QuadBuilder::Build(const DrawList& list, const Transform2D& place, float alpha, OpenAreas& open, Result& result) {
    const auto& data = DrawListAccess::Of(list);
    // Both pointers are for the functions called from here; they point at the caller's objects and
    // are set anew by each Build.
    _result = &result;
    _open = &open;
    _firstQuad = 0;
    _texture = nullptr;
    result.Vertices.clear();
    result.Commands.clear();
    result.IsComplete = true;

    // No index of a transform or look is meant to have this value, so the first piece loads both.
    std::uint32_t transform = ~0u;
    std::uint32_t look = ~0u;
    bool isVisible = true;
    for (const Piece& piece : data.Pieces) {
        if (piece.Transform != transform) {
            transform = piece.Transform;
            _transform = place * data.Transforms[transform];
            _stretch = {_transform.XAxis.Length(), _transform.YAxis.Length()};
            // The determinant is the factor by which areas grow. Near zero the piece has collapsed
            // to a line or a point, and leaving it out also keeps AddShape and AddTexture from
            // dividing by an axis without length.
            const float area = _transform.XAxis.X * _transform.YAxis.Y - _transform.XAxis.Y * _transform.YAxis.X;
            isVisible = std::fabs(area) > 1e-8f;
        }
        if (piece.Look != look) {
            look = piece.Look;
            _look = data.Looks[look];
            _alpha = Clamp01(_look.Alpha * alpha);
            // This is refilled only when the look changes, not for each piece. A function that
            // alters more than the layer for its own piece therefore has to put the old values
            // back, as AddShape and AddTexture do.
            _common = {};
            _common.Half = {Endless, Endless};
            _common.Border = Endless * 4.0f;
            _common.Softness = 1.0f;
            _common.Additive = _look.IsAdditive ? 255 : 0;
            _common.Gray = ToByte(_look.Gray);
            _common.ShineStrength = ToByte(_look.ShineStrength);
        }
        // Asked again for each piece, since the clip may have changed in between. Clips and masks
        // below are handled even when nothing is shown, or their beginnings and ends would no
        // longer pair up.
        const bool isShown = isVisible && _alpha > 0.0f && !Clip().IsEmpty();
        switch (piece.Kind) {
            case PieceKind::Sprite:
                if (isShown) AddSprite(data.Sprites[piece.Detail], piece.Area);
                break;
            case PieceKind::Shape:
                if (isShown) AddShape(data.Shapes[piece.Detail], piece.Area);
                break;
            case PieceKind::Text:
                if (isShown) AddText(data.Texts[piece.Detail], piece.Area.Min());
                break;
            case PieceKind::Texture:
                if (isShown) AddTexture(data.Textures[piece.Detail], piece.Area);
                break;
            case PieceKind::Foreign:
                if (isShown) AddForeign(data.Foreign[piece.Detail], piece.Area);
                break;
            case PieceKind::BeginClip:
                BeginClip(piece.Area, Clip());
                break;
            case PieceKind::BeginWideClip:
                // Differs from an ordinary clip only when no other clip is open: it then starts
                // from the view instead of the canvas.
                BeginClip(piece.Area, ClipOr(_view));
                break;
            case PieceKind::EndClip:
                if (!open.Clips.empty()) open.Clips.pop_back();
                break;
            case PieceKind::BeginMask:
            case PieceKind::ShowMasked:
            case PieceKind::EndMask:
                // The quads so far belong to the old mask state, so they become a command before
                // the stack changes. A new mask starts out not inverted.
                Finish();
                if (piece.Kind == PieceKind::BeginMask) open.MasksInverted.push_back(false);
                if (piece.Kind == PieceKind::EndMask && !open.MasksInverted.empty()) open.MasksInverted.pop_back();
                result.Commands.push_back({piece.Kind == PieceKind::BeginMask    ? CommandKind::BeginMask
                                           : piece.Kind == PieceKind::ShowMasked ? CommandKind::ShowMasked
                                                                                 : CommandKind::EndMask});
                break;
            case PieceKind::InvertMask:
            case PieceKind::ShowInMask:
                Finish();
                // Changes only the innermost mask and adds no command of its own; the quads that
                // follow pick the state up in Finish.
                if (!open.MasksInverted.empty()) open.MasksInverted.back() = piece.Kind == PieceKind::InvertMask;
                break;
        }
    }
    Finish();
}

void QuadBuilder::Take(std::shared_ptr<const Texture> texture) {
    if (texture == _texture) return;
    // Must come before the new texture is stored, because Finish writes the old one into the
    // command for the quads so far.
    Finish();
    _texture = std::move(texture);
}

void QuadBuilder::Finish() {
    const std::uint32_t quads = std::uint32_t(_result->Vertices.size() / 4);
    // Without new quads nothing is added, so calling this twice in a row does no harm. With 40
    // vertices and a first quad of 6, the command covers 4 quads from the sixth on, counted from
    // zero.
    if (quads > _firstQuad) {
        DrawCommand command;
        command.IsMaskInverted = !_open->MasksInverted.empty() && _open->MasksInverted.back();
        command.First = _firstQuad;
        command.Count = quads - _firstQuad;
        command.Texture = _texture;
        _result->Commands.push_back(std::move(command));
    }
    _firstQuad = quads;
}

const ClipArea& QuadBuilder::ClipOr(const ClipArea& whole) const {
    return _open->Clips.empty() ? whole : _open->Clips.back();
}

bool QuadBuilder::IsInView(Rect area) const {
    // Takes the upright box around the turned rectangle, with a pixel to spare. A size of 100 by
    // 20 pixels turned by 45 degrees reaches about 35.4 + 7.1 + 1 = 43.5 pixels from the middle in
    // both directions. Turned clip edges aren't looked at, so the answer can be yes for something
    // that is cut away completely later.
    const Vector2 middle = ToPixels(area.Center());
    const Vector2 x = _transform.XAxis * (area.Width * 0.5f * _scale);
    const Vector2 y = _transform.YAxis * (area.Height * 0.5f * _scale);
    const Vector2 half{std::fabs(x.X) + std::fabs(y.X) + 1.0f, std::fabs(x.Y) + std::fabs(y.Y) + 1.0f};
    const auto touches = [&](const ClipArea& clip) {
        return middle.X + half.X > clip.Min.X && middle.X - half.X < clip.Max.X && middle.Y + half.Y > clip.Min.Y &&
               middle.Y - half.Y < clip.Max.Y;
    };
    return touches(_view) && touches(Clip());
}

void QuadBuilder::BeginClip(Rect area, const ClipArea& around) {
    // A copy, which keeps the turned edges of the clips around it. It is also needed because
    // around may refer into the vector that grows at the end of this function.
    ClipArea clip = around;
    const Vector2 corners[] = {ToPixels(area.Min()), ToPixels({area.X + area.Width, area.Y}), ToPixels(area.Max()),
                               ToPixels({area.X, area.Y + area.Height})};
    const Vector2 middle = ToPixels(area.Center());
    // The second case is a quarter turn: the axes change places, but the edges still run along the
    // pixels, and the box alone describes the clip.
    const bool isUpright = (std::fabs(_transform.XAxis.Y) < 1e-4f && std::fabs(_transform.YAxis.X) < 1e-4f) ||
                           (std::fabs(_transform.XAxis.X) < 1e-4f && std::fabs(_transform.YAxis.Y) < 1e-4f);
    Vector2 low = corners[0];
    Vector2 high = corners[0];
    for (const Vector2 corner : corners) {
        low = {std::min(low.X, corner.X), std::min(low.Y, corner.Y)};
        high = {std::max(high.X, corner.X), std::max(high.Y, corner.Y)};
    }
    // Clips can only get smaller from the inside. If the two don't overlap, the low side passes
    // the high one, IsEmpty becomes true and Build shows nothing until the clip ends.
    clip.Min = {std::max(clip.Min.X, low.X), std::max(clip.Min.Y, low.Y)};
    clip.Max = {std::min(clip.Max.X, high.X), std::min(clip.Max.Y, high.Y)};
    if (!isUpright)
        for (int i = 0; i < 4; ++i)
            clip.Turned.push_back(HalfPlane::Through(corners[i], corners[(i + 1) % 4], middle, true));
    _open->Clips.push_back(std::move(clip));
}

std::uint32_t QuadBuilder::Pack(Color color) const {
    // The colours are multiplied with the alpha here, red in the lowest byte. Full red with an
    // alpha of 0.5 under a look of 0.5 gives 0.25, so both red and alpha become 64.
    const float alpha = Clamp01(color.A) * _alpha;
    return std::uint32_t(ToByte(color.R * alpha)) | std::uint32_t(ToByte(color.G * alpha)) << 8 |
           std::uint32_t(ToByte(color.B * alpha)) << 16 | std::uint32_t(ToByte(alpha)) << 24;
}

// The band leans and runs from the left to the right.
void QuadBuilder::SetShine(QuadVertex& corner, Rect whole, Vector2 point) const {
    if (_common.ShineStrength == 0) return;
    constexpr float lean = 0.35f;
    // The lean is part of the length, so that the place along the way runs from 0 at the bottom
    // left corner to 1 at the top right one.
    const float length = std::max(whole.Width + lean * whole.Height, 1.0f);
    const float at = (point.X - whole.X + lean * (point.Y - whole.Y)) / length;
    const float half = std::max(_look.ShineWidth * 0.5f, 0.001f);
    // Starts and ends half a band outside, so that the light is out of the piece at both ends of
    // its way. With a width of 0.2 the middle goes from -0.1 to 1.1. The result is -1 and 1 at the
    // two edges of the band.
    const float middle = _look.ShineAt * (1.0f + 2.0f * half) - half;
    corner.Shine = (at - middle) / half;
}

float QuadBuilder::PictureScale() const {
    // The larger axis decides, so a piece stretched unevenly is sharp in its longer direction.
    // Only the part from the transform is stepped.
    return _scale * SteppedScale(std::max(_stretch.X, _stretch.Y));
}

void QuadBuilder::AddGrid(Rect whole, std::span<const float> x, std::span<const float> y, std::span<const float> u,
                          std::span<const float> v, const CornerColors& colors) {
    const bool isPlain = IsPlain(colors);
    const std::uint32_t plain = Pack(colors.BottomLeft);
    // The same index picks the place and the picture coordinate, so x and u need the same length,
    // and so do y and v. Points in a margin lie outside the whole rectangle, where the share for
    // the colour goes a little below 0 or above 1.
    const auto make = [&](std::size_t column, std::size_t row) {
        QuadVertex corner = _common;
        const Vector2 point{x[column], y[row]};
        corner.Position = ToPixels(point);
        corner.Uv = {u[column], v[row]};
        corner.Color = isPlain ? plain
                               : Pack(Between(colors, (point.X - whole.X) / std::max(whole.Width, 1e-6f),
                                              (point.Y - whole.Y) / std::max(whole.Height, 1e-6f)));
        SetShine(corner, whole, point);
        return corner;
    };
    for (std::size_t row = 0; row + 1 < y.size(); ++row) {
        // Rows and columns without extent are left out, such as the middle of a sliced sprite
        // whose borders take up all the room.
        if (y[row + 1] <= y[row]) continue;
        for (std::size_t column = 0; column + 1 < x.size(); ++column) {
            if (x[column + 1] <= x[column]) continue;
            Emit({make(column, row), make(column + 1, row), make(column + 1, row + 1), make(column, row + 1)});
        }
    }
}

// Where a sprite stands on its page, in pixels, and how they become places there.
struct QuadBuilder::SpriteSource {
    // The page counts rows downwards, so Top is the smaller number, while pieces count upwards;
    // the callers therefore list v from Bottom to Top. The references mean that this must not
    // outlive the picture and the look.
    static constexpr float Margin = AtlasPicture::ShownMargin;

    const AtlasPicture& Picture;
    const SpriteLook& Look;
    float Left = float(Picture.Place.X);
    float Right = Left + float(Picture.Place.Width);
    float Top = float(Picture.Place.Y);
    float Bottom = Top + float(Picture.Place.Height);

    void ToPage(std::span<float> u, std::span<float> v) const {
        constexpr float texel = 1.0f / float(PictureAtlas::PageSize);
        // Mirroring swaps places around the middle of the sprite: between 10 and 30, a 12 becomes
        // 28. Places in the margin swap in the same way. The arrays are changed in place, so this
        // may run only once on them.
        for (float& value : u)
            value = (Look.IsMirrored ? Left + Right - value : value) * texel;
        for (float& value : v)
            value *= texel;
    }
};

void QuadBuilder::AddSprite(const SpritePiece& piece, Rect area) {
    const Vector2 size = piece.Sprite->Size();
    const SpriteBorder border = piece.Sprite->Border();
    const SpriteLook& look = piece.Look;
    // A sliced sprite without borders is drawn whole, and its scale is chosen accordingly below.
    const bool isSliced = look.Mode == SpriteMode::Sliced && !border.IsEmpty();
    const Vector2 tile = look.TileSize.X > 0.0f && look.TileSize.Y > 0.0f ? look.TileSize : size;
    // Finds how large the picture has to be in the atlas. Borders keep their own scale whatever
    // the area, while tiled and whole sprites follow the direction that is stretched most: 32 by
    // 32 shown at 64 by 16 asks for a factor of 2.
    float scale = PictureScale();
    if (isSliced)
        scale *= look.BorderScale;
    else if (look.Mode == SpriteMode::Tiled)
        scale *= std::max(tile.X / size.X, tile.Y / size.Y);
    else
        scale *= std::max(area.Width / size.X, area.Height / size.Y);
    if (area.Width <= 0.0f || area.Height <= 0.0f || scale <= 0.0f) return;
    // Comes before the test for an empty fill, so a sprite outside the view is announced to the
    // atlas even while its fill is at zero.
    if (!IsInView(area)) return PictureAtlas::Get().Foresee(piece.Sprite, scale);
    if (look.Fill != FillMode::None && look.FillAmount <= 0.0f) return;

    const AtlasPicture* picture = PictureAtlas::Get().Find(piece.Sprite, scale);
    if (!picture) {
        // Once false, this stays false for the rest of the list, so one sprite found later can't
        // hide an earlier one that is missing.
        _result->IsComplete = _result->IsComplete && !PictureAtlas::Get().HasMissing();
        return;
    }
    // Set only after the last early return and cleared at the end, as Emit would otherwise apply
    // these cuts to the next piece too.
    _cuts = MakeCuts(look.Fill, look.FillAmount, area);
    Take(nullptr);
    _common.Layer = std::uint8_t(picture->Layer);
    const SpriteSource source{*picture, look};
    if (look.Mode == SpriteMode::Tiled)
        AddTiles(source, tile, area);
    else if (isSliced)
        AddSlices(source, border, area);
    else
        AddWhole(source, area);
    _cuts.clear();
}

void QuadBuilder::AddTiles(const SpriteSource& source, Vector2 tile, Rect area) {
    // Half a pixel inside, so that neighbours join.
    float u[] = {source.Left + 0.5f, source.Right - 0.5f};
    float v[] = {source.Bottom - 0.5f, source.Top + 0.5f};
    source.ToPage(u, v);
    // The last tile in each direction is shortened, and its part of the picture with it. A width
    // of 100 with tiles of 40 gives 40, 40 and 20, the last one showing half the picture. This
    // works for mirrored sprites as well, where the difference in u is negative.
    for (float y = 0.0f; y < area.Height; y += tile.Y) {
        for (float x = 0.0f; x < area.Width; x += tile.X) {
            const float width = std::min(tile.X, area.Width - x);
            const float height = std::min(tile.Y, area.Height - y);
            const float xs[] = {area.X + x, area.X + x + width};
            const float ys[] = {area.Y + y, area.Y + y + height};
            const float us[] = {u[0], u[0] + (u[1] - u[0]) * width / tile.X};
            const float vs[] = {v[0], v[0] + (v[1] - v[0]) * height / tile.Y};
            AddGrid(area, xs, ys, us, vs, source.Look.Tint);
        }
    }
}

void QuadBuilder::AddSlices(const SpriteSource& source, const SpriteBorder& border, Rect area) {
    const Vector2 pixels = source.Picture.PixelsPerUnit;
    const float scale = source.Look.BorderScale;
    // Borders give way when the rectangle is smaller than both together.
    const float squeezeX = scale * std::min(1.0f, area.Width / ((border.Left + border.Right) * scale + 1e-6f));
    // Borders of 10 and 10 in a height of 10 are halved to 5 each. The small addend prevents a
    // division by zero without borders; the quotient is then huge and 1 is taken. Each direction
    // gives way on its own.
    const float squeezeY = scale * std::min(1.0f, area.Height / ((border.Bottom + border.Top) * scale + 1e-6f));
    // The margin is squeezed like the border next to it, so the edge of the picture stays exactly
    // on the edge of the area.
    const float marginX = SpriteSource::Margin * squeezeX / pixels.X;
    const float marginY = SpriteSource::Margin * squeezeY / pixels.Y;
    const float x[] = {area.X - marginX, area.X + border.Left * squeezeX, area.X + area.Width - border.Right * squeezeX,
                       area.X + area.Width + marginX};
    const float y[] = {area.Y - marginY, area.Y + border.Bottom * squeezeY,
                       area.Y + area.Height - border.Top * squeezeY, area.Y + area.Height + marginY};
    float u[] = {source.Left - SpriteSource::Margin, source.Left + border.Left * pixels.X,
                 source.Right - border.Right * pixels.X, source.Right + SpriteSource::Margin};
    float v[] = {source.Bottom + SpriteSource::Margin, source.Bottom - border.Bottom * pixels.Y,
                 source.Top + border.Top * pixels.Y, source.Top - SpriteSource::Margin};
    source.ToPage(u, v);
    AddGrid(area, x, y, u, v, source.Look.Tint);
}

// With the clear margin of the picture, which gives a clean edge at every angle.
void QuadBuilder::AddWhole(const SpriteSource& source, Rect area) {
    // The margin is given in pixels of the picture and stretches along with it: a picture 50
    // pixels wide on an area of 100 units needs two units for each pixel of margin.
    const float marginX = SpriteSource::Margin * area.Width / float(source.Picture.Place.Width);
    const float marginY = SpriteSource::Margin * area.Height / float(source.Picture.Place.Height);
    const float x[] = {area.X - marginX, area.X + area.Width + marginX};
    const float y[] = {area.Y - marginY, area.Y + area.Height + marginY};
    float u[] = {source.Left - SpriteSource::Margin, source.Right + SpriteSource::Margin};
    float v[] = {source.Bottom + SpriteSource::Margin, source.Top - SpriteSource::Margin};
    source.ToPage(u, v);
    AddGrid(area, x, y, u, v, source.Look.Tint);
}

void QuadBuilder::AddShape(const ShapeLook& look, Rect area) {
    if (area.Width <= 0.0f || area.Height <= 0.0f) return;
    if (look.Fill != FillMode::None && look.FillAmount <= 0.0f) return;
    _cuts = MakeCuts(look.Fill, look.FillAmount, area);
    // The atlas is bound anyway; its corner is left out of the picture by the layer.
    Take(nullptr);
    const QuadVertex before = _common;
    const Vector2 pixels = _stretch * _scale;
    // Radius, border and softness are single numbers, so an uneven stretch is averaged: 4 and 1
    // pixels per unit give 2.
    const float scale = std::sqrt(pixels.X * pixels.Y);
    _common.Layer = 255;
    _common.Half = {area.Width * 0.5f * pixels.X, area.Height * 0.5f * pixels.Y};
    // Larger radii than half the shorter side would overlap, so such a shape ends in half circles.
    _common.Radius = std::min({look.Radius * scale, _common.Half.X, _common.Half.Y});
    // Without a border the huge width from Build stays, which leaves no inside to cut out.
    if (look.Border > 0.0f) _common.Border = look.Border * scale;
    _common.Softness = std::max(look.Softness * scale, 1.0f);
    // Half of the soft edge lies outside the shape, so the quads have to reach beyond it, with
    // half a pixel to spare. At the least softness of 1 that is one pixel on each side.
    const float margin = _common.Softness * 0.5f + 0.5f;
    const Vector2 marginUnits{margin / pixels.X, margin / pixels.Y};
    const Rect outer{area.X - marginUnits.X, area.Y - marginUnits.Y, area.Width + marginUnits.X * 2.0f,
                     area.Height + marginUnits.Y * 2.0f};
    const bool isPlain = IsPlain(look.Colors);
    const std::uint32_t plain = Pack(look.Colors.BottomLeft);
    const Vector2 middle = area.Center();
    const auto make = [&](float x, float y) {
        QuadVertex corner = _common;
        const Vector2 point{outer.X + outer.Width * x, outer.Y + outer.Height * y};
        corner.Position = ToPixels(point);
        // Measured in pixels but before any turning, so that it fits Half and Radius.
        corner.Local = (point - middle) * pixels;
        corner.Color =
            isPlain ? plain
                    : Pack(Between(look.Colors, (point.X - area.X) / area.Width, (point.Y - area.Y) / area.Height));
        SetShine(corner, area, point);
        return corner;
    };
    // Colours that would show a crease are spread over 8 by 8 cells, each with its own blended
    // corners.
    const int steps = IsFlat(look.Colors) ? 1 : 8;
    for (int row = 0; row < steps; ++row) {
        for (int column = 0; column < steps; ++column) {
            const float left = float(column) / float(steps);
            const float right = float(column + 1) / float(steps);
            const float bottom = float(row) / float(steps);
            const float top = float(row + 1) / float(steps);
            Emit({make(left, bottom), make(right, bottom), make(right, top), make(left, top)});
        }
    }
    _common = before;
    _cuts.clear();
}

void QuadBuilder::AddTexture(const TexturePiece& piece, Rect area) {
    if (area.Width <= 0.0f || area.Height <= 0.0f) return;
    Take(piece.Texture);
    const QuadVertex before = _common;
    const Vector2 pixels = _stretch * _scale;
    const Vector2 middle = area.Center();
    _common.Half = {area.Width * 0.5f * pixels.X, area.Height * 0.5f * pixels.Y};
    _common.Radius = std::min({piece.Radius * std::sqrt(pixels.X * pixels.Y), _common.Half.X, _common.Half.Y});
    const auto make = [&](float x, float y) {
        QuadVertex corner = _common;
        // Half a pixel more on each side, for the soft edge.
        const Vector2 point{area.X + area.Width * x + (x - 0.5f) / pixels.X,
                            area.Y + area.Height * y + (y - 0.5f) / pixels.Y};
        // Goes slightly below 0 and above 1 in the added half pixel, so the picture isn't
        // stretched by it and still ends at the edge of the area.
        const Vector2 share{(point.X - area.X) / area.Width, (point.Y - area.Y) / area.Height};
        corner.Position = ToPixels(point);
        corner.Local = (point - middle) * pixels;
        corner.Uv = {piece.Part.X + piece.Part.Width * share.X, piece.Part.Y + piece.Part.Height * share.Y};
        corner.Color = Pack(Between(piece.Tint, share.X, share.Y));
        SetShine(corner, area, point);
        return corner;
    };
    Emit({make(0, 0), make(1, 0), make(1, 1), make(0, 1)});
    _common = before;
}

void QuadBuilder::AddForeign(const std::function<void(const ForeignPlace&)>& draw, Rect area) {
    // Keeps the order: what was added before has to be drawn before the foreign part.
    Finish();
    DrawCommand command;
    command.Kind = CommandKind::Foreign;
    // Only the address is kept, so the function has to stay where it is until the command has been
    // carried out.
    command.Foreign = &draw;
    command.Transform = _transform;
    command.Area = area;
    command.Alpha = _alpha;
    command.Clip = ClipOr(_view);
    _result->Commands.push_back(std::move(command));
}

QuadBuilder::Cuts QuadBuilder::MakeCuts(FillMode mode, float amount, Rect area) const {
    // No cuts mean that the whole piece stays. That holds for an amount of zero too, so callers
    // have to leave out such pieces themselves.
    if (mode == FillMode::None || amount >= 1.0f || amount <= 0.0f) return {};
    const Vector2 middle = area.Center();
    const auto line = [&](Vector2 a, Vector2 b, Vector2 inside, bool isSoft) {
        return HalfPlane::Through(ToPixels(a), ToPixels(b), ToPixels(inside), isSoft);
    };
    const float left = area.X;
    const float right = area.X + area.Width;
    const float bottom = area.Y;
    const float top = area.Y + area.Height;
    switch (mode) {
        case FillMode::FromLeft:
        case FillMode::FromRight: {
            const bool isLeft = mode == FillMode::FromLeft;
            // At 0.25 of a width of 100, filling from the left puts the line at 25 with 24 as the
            // side that stays; from the right it is at 75 with 76.
            const float x = isLeft ? left + area.Width * amount : right - area.Width * amount;
            return {{line({x, bottom}, {x, top}, {isLeft ? x - 1.0f : x + 1.0f, middle.Y}, true)}};
        }
        case FillMode::FromBottom:
        case FillMode::FromTop: {
            const bool isBottom = mode == FillMode::FromBottom;
            const float y = isBottom ? bottom + area.Height * amount : top - area.Height * amount;
            return {{line({left, y}, {right, y}, {middle.X, isBottom ? y - 1.0f : y + 1.0f}, true)}};
        }
        default:
            break;
    }
    // A quarter at a time. Between two of them the cut is hard and both share it; the two ends are soft.
    const float side = mode == FillMode::Clockwise ? 1.0f : -1.0f;
    // Zero points straight up from the middle, and one quarter on points right when clockwise,
    // otherwise left.
    const auto toward = [&](float quarters) {
        const float angle = quarters * Pi * 0.5f;
        return middle + Vector2{side * std::sin(angle), std::cos(angle)};
    };
    Cuts cuts;
    const float end = amount * 4.0f;
    // Two lines can only enclose a wedge of less than half a turn, hence several parts. An amount
    // of 0.6 gives 2.4 quarters: 0 to 1, 1 to 2 and 2 to 2.4.
    for (int quarter = 0; float(quarter) < end; ++quarter) {
        const float from = float(quarter);
        const float to = std::min(from + 1.0f, end);
        const Vector2 inside = toward((from + to) * 0.5f);
        cuts.push_back({line(middle, toward(from), inside, quarter == 0), line(middle, toward(to), inside, to == end)});
    }
    return cuts;
}

void QuadBuilder::Emit(const QuadVertex (&corners)[4]) {
    if (!_cuts.empty()) {
        // Each part is cut from the full quad by itself, so a round fill can give several pieces.
        for (const std::vector<HalfPlane>& part : _cuts)
            EmitCut(corners, part);
        return;
    }
    const ClipArea& clip = Clip();
    Vector2 low = corners[0].Position;
    Vector2 high = low;
    for (const QuadVertex& corner : corners) {
        low = {std::min(low.X, corner.Position.X), std::min(low.Y, corner.Position.Y)};
        high = {std::max(high.X, corner.Position.X), std::max(high.Y, corner.Position.Y)};
    }
    if (high.X <= clip.Min.X || high.Y <= clip.Min.Y || low.X >= clip.Max.X || low.Y >= clip.Max.Y) return;
    // Cutting is needed only when the quad crosses the clip or the clip has turned edges; other
    // quads are copied unchanged.
    if (low.X < clip.Min.X || low.Y < clip.Min.Y || high.X > clip.Max.X || high.Y > clip.Max.Y ||
        !clip.Turned.empty()) {
        EmitCut(corners, {});
        return;
    }
    _result->Vertices.insert(_result->Vertices.end(), corners, corners + 4);
}

void QuadBuilder::EmitCut(const QuadVertex (&corners)[4], std::span<const HalfPlane> lines) {
    std::vector<Polygon> parts(1);
    for (const QuadVertex& corner : corners)
        parts[0].Corners[parts[0].Count++] = Corner(corner);
    const auto cut = [&](const HalfPlane& line) {
        std::vector<Polygon> rest;
        for (const Polygon& part : parts) {
            if (!line.IsSoft) {
                rest.push_back(part.Cut(line));
                continue;
            }
            // A soft line splits a part in two: what is at least half a pixel inside stays as it
            // is, and the strip from -0.5 to 0.5 around the line fades. The second cut of the
            // strip uses the line turned round, where -0.5 means at most 0.5 on the original side.
            rest.push_back(part.Cut(line, 0.5f));
            // The last pixel fades.
            Polygon edge = part.Cut(line, -0.5f).Cut({-line.Normal, -line.Offset}, -0.5f);
            for (int i = 0; i < edge.Count; ++i) {
                // Runs from 0 at the outer side of the strip over 0.5 on the line to 1 where the
                // full part begins. All four channels are scaled, as the colours already contain
                // their alpha.
                const float share = Clamp01(line.Distance(edge.Corners[i].Vertex.Position) + 0.5f);
                for (float& channel : edge.Corners[i].Colors)
                    channel *= share;
            }
            rest.push_back(edge);
        }
        std::erase_if(rest, [](const Polygon& part) { return part.Count < 3; });
        parts = std::move(rest);
    };
    for (const HalfPlane& line : lines)
        cut(line);
    const ClipArea& clip = Clip();
    // The upper bounds are lines with their normal turned round: for a maximum of 100, a point at
    // 90 has the distance -90 + 100 = 10 and stays.
    cut({{1.0f, 0.0f}, clip.Min.X});
    cut({{0.0f, 1.0f}, clip.Min.Y});
    cut({{-1.0f, 0.0f}, -clip.Max.X});
    cut({{0.0f, -1.0f}, -clip.Max.Y});
    for (const HalfPlane& line : clip.Turned)
        cut(line);
    for (const Polygon& part : parts) {
        // Quads around the first corner; the last one may be a triangle.
        for (int i = 1; i + 1 < part.Count; i += 2) {
            // Six corners give 0 1 2 3 and 0 3 4 5; five give 0 1 2 3 and 0 3 4 4, with the last
            // one repeated. Pushing four each time matters, because Finish counts quads by
            // dividing by four.
            Push(part.Corners[0].Finished());
            Push(part.Corners[i].Finished());
            Push(part.Corners[i + 1].Finished());
            Push(part.Corners[std::min(i + 2, part.Count - 1)].Finished());
        }
    }
}

}
