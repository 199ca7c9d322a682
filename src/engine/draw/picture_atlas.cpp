/*
 * Packs letters and sprites into the layers of one texture and remembers each place by its key. A
 * letter is drawn and placed as soon as Find asks for it. A sprite is only noted there and drawn
 * later by DrawMissing, or ahead of time by Foresee, and both hand the result to Take. Add finds
 * the room and uploads. When the last page is full, Clear forgets everything and raises the
 * generation, so places from before must not be used any more.
 */
#include "engine/draw/picture_atlas.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <thread>

#include "engine/core/log.h"
#include "engine/core/worker.h"
#include "engine/draw/font.h"
#include "engine/draw/gl_context.h"

namespace Engine {

namespace {

// The layers double from 1 to 2, 4 and 8, so only a power of two keeps the texture within this
// limit.
constexpr int MaxPages = 8;
// What is kept to draw into: eight megabytes.
constexpr std::size_t MostSpare = 8;
// Counted in pixels of four bytes, which makes one megabyte for each piece of memory.
constexpr std::size_t LargestSpare = 256 * 1024;

std::shared_ptr<Texture> MakePages(int count) {
    TextureSettings settings;
    settings.Width = PictureAtlas::PageSize;
    settings.Height = PictureAtlas::PageSize;
    settings.Layers = count;
    return std::make_shared<Texture>(settings);
}

// The outline without the letter. Under the partly covered pixels at the letter's edge it is full, so that letter and
// outline together have no gap, and a fading text doesn't show its outline through its letters.
void CutOut(GlyphPicture& outline, const GlyphPicture& letter) {
    for (int y = 0; y < letter.Height; ++y) {
        // Both pictures are placed from the same pen and baseline. With tops of 12 and 10, the
        // letter's first row is row 2 of the outline.
        const int row = outline.Top - letter.Top + y;
        for (int x = 0; x < letter.Width; ++x) {
            const int column = letter.Left - outline.Left + x;
            if (row < 0 || row >= outline.Height || column < 0 || column >= outline.Width) continue;
            std::uint8_t& alpha = outline.Alpha[std::size_t(row * outline.Width + column)];
            const int covered = letter.Alpha[std::size_t(y * letter.Width + x)];
            // An outline of 255 under a coverage of 100 stays 255, and one of 200 becomes 100 *
            // 255 / 155 = 164. Full coverage is handled apart because it would divide by zero.
            if (covered > 0)
                alpha =
                    covered == 255 ? 0 : std::uint8_t(std::clamp((alpha - covered) * 255 / (255 - covered), 0, 255));
        }
    }
}

}

std::size_t PictureAtlas::KeyHash::operator()(const GlyphKey& key) const {
    std::uint64_t hash = key.Glyph | std::uint64_t(key.Size) << 32;
    // Large values can overlap in this number. That costs only time, since equal hashes are still
    // told apart by comparing the whole keys.
    hash ^= (std::uint64_t(key.Weight) << 48 | std::uint64_t(key.Shift) << 40 | std::uint64_t(key.Outline) << 16 |
             key.Softness) *
            0x9E3779B97F4A7C15ull;
    hash *= 0xBF58476D1CE4E5B9ull;
    return std::size_t(hash ^ hash >> 31);
}

// Never deleted, so its destructor doesn't run when the program ends.
PictureAtlas& PictureAtlas::Get() {
    static auto* const atlas = new PictureAtlas;
    return *atlas;
}

PictureAtlas::PictureAtlas() {
    Clear();
}

// A texture of one layer is kept with its old pixels, which new pictures overwrite. A larger one
// is replaced, and whoever still holds it keeps it alive. Drawings that Foresee has started aren't
// cancelled and find their place afterwards.
void PictureAtlas::Clear() {
    _used.assign(1, Page{{{0, 0, PageSize}}});
    if (!_texture || _texture->Settings().Layers > 1) _pages = _texture = MakePages(1);
    _glyphs.clear();
    _sprites.clear();
    _missing.clear();
    ++_generation;
}

// Pages before the last count as full, whatever gaps they have. With three pages and the last one
// half covered this is 2.5 / 8, about 0.31.
float PictureAtlas::Fullness() const {
    float used = float(_used.size() - 1);
    for (const Level& level : _used.back().Skyline)
        used += float(level.Width) * float(level.Y) / float(PageSize * PageSize);
    return used / float(MaxPages);
}

// The lowest place on the skyline where it fits; the part below it is lost.
std::optional<Vector2> PictureAtlas::FindRoom(Page& page, int width, int height) {
    // The levels run from left to right and cover the whole width of the page without gaps. The
    // search below relies on that to stay within the list.
    std::vector<Level>& skyline = page.Skyline;
    std::size_t best = skyline.size();
    int bestY = PageSize + 1;
    for (std::size_t first = 0; first < skyline.size(); ++first) {
        // All later levels begin further right, so none of them can fit either.
        if (skyline[first].X + width > PageSize) break;
        int y = 0;
        int covered = 0;
        for (std::size_t i = first; covered < width; ++i) {
            y = std::max(y, skyline[i].Y);
            covered = skyline[i].X + skyline[i].Width - skyline[first].X;
        }
        // Y grows downwards from the top of the page, so the smallest wins, and the leftmost of
        // equals.
        if (y + height <= PageSize && y < bestY) {
            best = first;
            bestY = y;
        }
    }
    if (best == skyline.size()) return std::nullopt;
    const int x = skyline[best].X;
    // An empty page is one level {0, 0, 2048}. A picture of 100 by 50 turns it into {0, 50, 100}
    // and {100, 0, 1948}. Levels wholly under the picture are removed, and one that sticks out on
    // the right is shortened.
    const int end = x + width;
    std::size_t last = best;
    while (last < skyline.size() && skyline[last].X + skyline[last].Width <= end)
        ++last;
    if (last < skyline.size() && skyline[last].X < end) {
        // The width has to shrink before X moves, because it is computed from the old X.
        skyline[last].Width -= end - skyline[last].X;
        skyline[last].X = end;
    }
    skyline.erase(skyline.begin() + std::ptrdiff_t(best), skyline.begin() + std::ptrdiff_t(last));
    skyline.insert(skyline.begin() + std::ptrdiff_t(best), Level{x, bestY + height, width});
    return Vector2{float(x), float(bestY)};
}

// Tries the pages from the first on and opens a new one when none has room. A picture larger than
// a page would fit nowhere and end in clearing the atlas, so callers must keep it within PageSize.
std::optional<AtlasPicture> PictureAtlas::Add(int width, int height, const std::vector<std::uint32_t>& pixels) {
    std::optional<Vector2> room;
    for (std::size_t page = 0; !room; ++page) {
        if (page == _used.size()) {
            if (page == MaxPages) {
                // More pictures than anyone can look at: begin anew with those that are still wanted.
                Log::Warning("[Draw]: The picture atlas is full and starts again.");
                // This also ends the life of every AtlasPicture that Find has handed out. The
                // caller gets nothing and has to ask again.
                Clear();
                return std::nullopt;
            }
            if (int(page) == _texture->Settings().Layers) {
                const std::shared_ptr<Texture> larger = MakePages(_texture->Settings().Layers * 2);
                // Layers and positions stay the same in the larger texture, so the remembered
                // places remain right.
                DeviceAccess::CopyLayers(*_texture, *larger);
                _pages = _texture = larger;
            }
            _used.push_back({{{0, 0, PageSize}}});
        }
        room = FindRoom(_used[page], width, height);
        if (!room) continue;
        AtlasPicture picture;
        picture.Layer = int(page);
        picture.Place = {int(room->X) + 1, int(room->Y) + 1, width - 2, height - 2};
        // The margin is uploaded too, because old pixels may lie there since the last Clear.
        _texture->Write({int(room->X), int(room->Y), width, height}, pixels.data(), picture.Layer);
        return picture;
    }
    return std::nullopt;
}

const AtlasPicture* PictureAtlas::Find(const GlyphKey& key) {
    const auto found = _glyphs.find(key);
    // An entry without a picture means that this letter is known to have none, so it isn't drawn
    // again.
    if (found != _glyphs.end()) return found->second ? &*found->second : nullptr;

    Font& font = Font::Get(FontWeight(key.Weight));
    // The key holds whole fractions: a Size of 1024 is 16 pixels, and a Shift of 1 is a quarter of
    // a pixel.
    const float size = float(key.Size) / 64.0f;
    const float shift = float(key.Shift) / 4.0f;
    const float softness = float(key.Softness) / 4.0f;
    GlyphPicture drawn = font.Draw(key.Glyph, size, shift, float(key.Outline) / 16.0f, softness);
    if (key.Outline > 0 && key.Softness == 0 && !drawn.Alpha.empty())
        CutOut(drawn, font.Draw(key.Glyph, size, shift, 0.0f, 0.0f));
    if (drawn.Alpha.empty() || drawn.Width > PageSize - 2 || drawn.Height > PageSize - 2) {
        _glyphs.emplace(key, std::nullopt);
        return nullptr;
    }
    const int width = drawn.Width + 2;
    // Starts as zeros, which leaves the margin clear. The multiplication copies the alpha into all
    // four channels: 0x80 becomes 0x80808080, a white with its alpha multiplied in.
    std::vector<std::uint32_t> pixels(std::size_t(width) * std::size_t(drawn.Height + 2));
    for (int y = 0; y < drawn.Height; ++y)
        for (int x = 0; x < drawn.Width; ++x)
            pixels[std::size_t((y + 1) * width + x + 1)] = drawn.Alpha[std::size_t(y * drawn.Width + x)] * 0x01010101u;
    std::optional<AtlasPicture> picture = Add(width, drawn.Height + 2, pixels);
    // The atlas has just been cleared. Nothing is remembered, so the next call tries again.
    if (!picture) return nullptr;
    picture->Left = drawn.Left;
    picture->Top = drawn.Top;
    // Entries of an unordered_map don't move when it grows, so the pointer holds until Clear.
    return &*_glyphs.emplace(key, picture).first->second;
}

PictureAtlas::Missing PictureAtlas::SizeOf(const SpritePtr& sprite, float pixelsPerUnit) {
    const auto& source = static_cast<const SpriteSource&>(*sprite);
    // The scale at which the longer side just fills a page without the margin: 2046 / 100 = 20.46
    // for a sprite 100 units long.
    const float largest = float(PageSize - 2) / std::max(source.Size().X, source.Size().Y);
    // In steps of a fourth root of two, so that nearby sizes share a picture. A few pixels too many keep it sharp
    // between two whole pixels.
    const float wanted = source.UsefulScale(std::clamp(pixelsPerUnit, 0.01f, largest));
    // For 3 pixels per unit this is 6.32 rounded up to 7, and 2^(7/4) gives about 3.36. The 0.02
    // keeps a value a hair above a step, such as 2.0001, from jumping to the next one.
    const int step = int(std::ceil(std::log2(wanted) * 4.0f - 0.02f));
    const float scale = std::min(source.UsefulScale(std::exp2(float(step) / 4.0f)), largest);
    return {sprite, std::uint64_t(source.Id()) << 32 | std::bit_cast<std::uint32_t>(scale), scale, {}};
}

// A sprite that is known to draw nothing gives null as well, but isn't noted as missing. Asking
// twice for the same size notes it once.
const AtlasPicture* PictureAtlas::Find(const SpritePtr& sprite, float pixelsPerUnit) {
    Missing wanted = SizeOf(sprite, pixelsPerUnit);
    const auto found = _sprites.find(wanted.Key);
    if (found != _sprites.end()) return found->second ? &*found->second : nullptr;
    if (std::ranges::find(_missing, wanted.Key, &Missing::Key) == _missing.end()) _missing.push_back(std::move(wanted));
    return nullptr;
}

void PictureAtlas::Foresee(const SpritePtr& sprite, float pixelsPerUnit) {
    Missing wanted = SizeOf(sprite, pixelsPerUnit);
    // What is seen now must not lose its place to it.
    if (_sprites.contains(wanted.Key) || Fullness() > 0.8f || !_foreseen.insert(wanted.Key).second) return;
    // Shared, so that it lives until both the drawing and the step after it are done.
    const auto drawn = std::make_shared<Missing>(std::move(wanted));
    Workers::Run([drawn] { drawn->Draw(); }).OnFinished([this, drawn] {
        _foreseen.erase(drawn->Key);
        // DrawMissing may have placed the same picture in the meantime, and a second copy would
        // waste room.
        if (!_sprites.contains(drawn->Key)) Take(*drawn);
    });
}

bool PictureAtlas::Take(const Missing& drawn) {
    std::optional<AtlasPicture> picture;
    // A width of 2 is nothing but margin. The sprite is then remembered without a picture.
    if (drawn.Block.Width > 2) {
        picture = Add(drawn.Block.Width, drawn.Block.Height, drawn.Block.Pixels);
        if (!picture) return false;
        const Vector2 size = drawn.Sprite->Size();
        picture->PixelsPerUnit = {float(picture->Place.Width) / size.X, float(picture->Place.Height) / size.Y};
    }
    _sprites[drawn.Key] = picture;
    return true;
}

void PictureAtlas::DrawMissing() {
    if (_missing.empty()) return;
    std::vector<Missing> missing = std::move(_missing);
    _missing.clear();
    // New memory would cost more than many a drawing.
    for (std::size_t i = 0; i < missing.size() && !_spare.empty(); ++i) {
        missing[i].Block.Pixels = std::move(_spare.back());
        _spare.pop_back();
    }
    // Each thread takes the next number from this counter, so every picture is drawn by exactly
    // one of them and the blocks need no lock. A slow picture doesn't hold up the rest.
    std::atomic<std::size_t> next = 0;
    const auto work = [&] {
        for (std::size_t i = next++; i < missing.size(); i = next++)
            missing[i].Draw();
    };
    const std::size_t helpers = std::min<std::size_t>({missing.size(), std::thread::hardware_concurrency(), 8}) - 1;
    std::vector<std::thread> threads;
    for (std::size_t i = 0; i < helpers; ++i)
        threads.emplace_back(work);
    work();
    // Everything must be drawn before Take places it. Only this thread touches the maps and the
    // texture here.
    for (std::thread& thread : threads)
        thread.join();

    for (Missing& drawn : missing) {
        // The atlas has started again. The pictures left over are dropped and noted anew when Find
        // asks for them.
        if (!Take(drawn)) return;
        if (_spare.size() < MostSpare && drawn.Block.Pixels.capacity() <= LargestSpare)
            _spare.push_back(std::move(drawn.Block.Pixels));
    }
}

}
