#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/draw/device.h"
#include "engine/draw/sprite_source.h"

// For the files of this folder only: one texture with every sprite and letter that is on the screen, so that a whole
// screen is drawn at once.
namespace Engine {

enum class FontWeight;

// A picture in the atlas, with a clear margin of one pixel around it.
struct AtlasPicture {
    // To the middle of the margin: beyond it, what lies beside the picture would shine in.
    static constexpr float ShownMargin = 0.5f;

    int Layer = 0;
    PixelRect Place;        // without the margin, from the top left corner
    Vector2 PixelsPerUnit;  // of a sprite: they can differ a little, because pixels are whole
    int Left = 0;           // of a letter: from its pen to the left edge
    int Top = 0;            // and from its baseline to the top edge
};

struct GlyphKey {
    std::uint32_t Glyph = 0;
    std::uint16_t Weight = 0;
    std::uint16_t Shift = 0;     // quarters of a pixel to the right
    std::uint32_t Size = 0;      // 1/64 pixels
    std::uint16_t Outline = 0;   // 1/16 pixels; the letter itself is left out
    std::uint16_t Softness = 0;  // 1/4 pixels

    bool operator==(const GlyphKey&) const = default;
};

class PictureAtlas {
public:
    static constexpr int PageSize = 2048;

    static PictureAtlas& Get();

    // Drawn at once when it isn't there yet. Null for a letter without a picture, such as a blank.
    const AtlasPicture* Find(const GlyphKey& key);
    // Null when it must be drawn first; DrawMissing does that for all that were asked for. The picture has at least so
    // many pixels for one canvas unit, if it has them.
    const AtlasPicture* Find(const SpritePtr& sprite, float pixelsPerUnit);
    void DrawMissing();
    // Draws it beside the main thread, so that it is there when it comes into view.
    void Foresee(const SpritePtr& sprite, float pixelsPerUnit);
    bool HasMissing() const { return !_missing.empty(); }

    const std::shared_ptr<const Texture>& Pages() const { return _pages; }
    // Changes when all pictures have lost their places.
    std::uint32_t Generation() const { return _generation; }
    void Clear();
    float Fullness() const;  // 0..1 of all the pages that there may be

private:
    struct Level {
        int X, Y, Width;
    };
    struct Page {
        std::vector<Level> Skyline;
    };
    struct Missing {
        SpritePtr Sprite;
        std::uint64_t Key;
        float PixelsPerUnit;
        PixelBlock Block;

        void Draw() { static_cast<const SpriteSource&>(*Sprite).Draw(PixelsPerUnit, Block); }
    };
    struct KeyHash {
        std::size_t operator()(const GlyphKey& key) const;
    };

    PictureAtlas();
    static Missing SizeOf(const SpritePtr& sprite, float pixelsPerUnit);
    // False when the atlas was full and has started again.
    bool Take(const Missing& drawn);
    // The pixels come with their margin.
    std::optional<AtlasPicture> Add(int width, int height, const std::vector<std::uint32_t>& pixels);
    std::optional<Vector2> FindRoom(Page& page, int width, int height);

    std::vector<Page> _used;
    std::shared_ptr<Texture> _texture;
    std::shared_ptr<const Texture> _pages;
    std::unordered_map<GlyphKey, std::optional<AtlasPicture>, KeyHash> _glyphs;
    std::unordered_map<std::uint64_t, std::optional<AtlasPicture>> _sprites;
    std::vector<Missing> _missing;
    std::unordered_set<std::uint64_t> _foreseen;     // that are being drawn
    std::vector<std::vector<std::uint32_t>> _spare;  // memory to draw into
    std::uint32_t _generation = 1;
};

}
