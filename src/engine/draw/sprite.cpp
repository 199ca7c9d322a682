/*
 * Finds sprites by name below the asset folder and draws them into pixel blocks at the scale that
 * is asked for. SVG text is checked by ReadSvg and rendered through librsvg; PNG files and given
 * pictures become premultiplied pixels that are averaged down. Load, LoadAsync, Exists and
 * ReleaseUnused share one map from path to sprite that no lock guards, so these calls must not
 * overlap on several threads. Drawing and decoding guard their own lazy state instead. What Create
 * and Parse return never enters the map.
 */
#include "engine/draw/sprite.h"

#include <librsvg/rsvg.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <map>
#include <mutex>
#include <pugixml.hpp>

#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/log.h"
#include "engine/core/text.h"
#include "engine/core/worker.h"
#include "engine/draw/asset_folder.h"
#include "engine/draw/picture_file.h"
#include "engine/draw/sprite_loading.h"
#include "engine/draw/sprite_source.h"

namespace Engine {

SpriteSource::SpriteSource(std::string name, Vector2 size, SpriteBorder border)
    : _name(std::move(name)), _size(size), _border(border) {
    // Atomic, because sprites are also constructed on workers, as in LoadAsync. Ids start at 1 and
    // are shared by both kinds of sprite.
    static std::atomic<std::uint32_t> last = 0;
    _id = ++last;
}

namespace {

namespace fs = std::filesystem;

// Commas count as blanks, and parts that ParseNumber refuses are dropped, so "0,0,120,80" gives
// four numbers. Callers have to check the count before they index.
std::vector<float> ReadNumbers(std::string_view text) {
    std::vector<float> numbers;
    for (const std::string& part : Split(Replace(std::string(text), ",", " "), ' '))
        if (const auto number = ParseNumber(part)) numbers.push_back(float(*number));
    return numbers;
}

// "120" or "120px".
float ReadLength(std::string_view text) {
    if (text.ends_with("px")) text.remove_suffix(2);
    // What can't be parsed counts as 0, which ReadSvg takes for a missing size and DrawnSprite for
    // a drawing that isn't soft.
    return float(ParseNumber(text).value_or(0.0));
}

// Keeps the SVG text and lets librsvg parse it at the first Draw, so loading costs only the check
// in ReadSvg. The handle then serves every later size.
class DrawnSprite final : public SpriteSource {
public:
    // Of a soft one, so many pixels on the longer side are all that it needs; 0 is sharp at every size.
    DrawnSprite(std::string name, Vector2 size, SpriteBorder border, std::string svg, float softPixels)
        : SpriteSource(std::move(name), size, border), _svg(std::move(svg)), _softPixels(softPixels) {}
    ~DrawnSprite() override {
        if (_handle) g_object_unref(_handle);
    }

    // While it grows over the whole screen it is stretched, and not drawn anew for each size on the way.
    float UsefulScale(float pixelsPerUnit) const override {
        // With 256 soft pixels and a longer side of 512 units this is 0.5: each scale above 0.125
        // becomes 0.5, even a smaller one such as 0.2, and those up to 0.125 are drawn as asked.
        const float enough = _softPixels / std::max(Size().X, Size().Y);
        return enough > 0.0f && pixelsPerUnit > enough * 0.25f ? enough : pixelsPerUnit;
    }

    void Draw(float pixelsPerUnit, PixelBlock& block) const override {
        // One drawing can't be rendered by two threads at once.
        const std::lock_guard lock(_guard);
        // The lock is already held here, so two threads can't both create the handle. When reading
        // fails it stays null and the block is left as it was.
        if (!_handle) Read();
        if (!_handle) return;
        const int width = std::max(1, int(std::lround(Size().X * pixelsPerUnit)));
        const int height = std::max(1, int(std::lround(Size().Y * pixelsPerUnit)));
        block.Reset(width + 2, height + 2);
        // The surface writes straight into the block. It begins one pixel in on the second row and
        // steps by the block's full width, which leaves the clear edge alone. A drawing 10 pixels
        // wide has a block 12 wide, begins at index 13 and has rows of 48 bytes.
        cairo_surface_t* surface =
            cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(&block.Pixels[block.Width + 1]),
                                                CAIRO_FORMAT_ARGB32, width, height, block.Width * 4);
        cairo_t* painter = cairo_create(surface);
        const RsvgRectangle area{0.0, 0.0, double(width), double(height)};
        GError* error = nullptr;
        if (!rsvg_handle_render_document(_handle, painter, &area, &error)) {
            Log::Error("[Draw]: The sprite " + Name() + " can't be drawn: " + (error ? error->message : ""));
            g_clear_error(&error);
        }
        cairo_destroy(painter);
        // The surface only borrows the block's memory, so it is flushed and released before the
        // loop below changes the pixels.
        cairo_surface_flush(surface);
        cairo_surface_destroy(surface);
        // Cairo has blue in the lowest byte and PixelBlock has red there, so these two change
        // places: 0xFF102030 becomes 0xFF302010. Both are multiplied with alpha, so nothing else
        // differs.
        for (std::uint32_t& pixel : block.Pixels)
            pixel = (pixel & 0xFF00FF00u) | (pixel >> 16 & 0xFFu) | (pixel & 0xFFu) << 16;
    }

private:
    void Read() const {
        GError* error = nullptr;
        _handle = rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(_svg.data()), _svg.size(), &error);
        if (_handle) return;
        Log::Error("[Draw]: The sprite " + Name() + " can't be read: " + (error ? error->message : ""));
        g_clear_error(&error);
    }

    std::string _svg;
    float _softPixels;
    // An owned reference, null until Read succeeds. It is mutable because the const Draw fills it,
    // and is used under _guard.
    mutable RsvgHandle* _handle = nullptr;
    mutable std::mutex _guard;
};

// Works in place on a picture of its own. Adding 127 before the division rounds to the nearest: a
// channel of 200 at alpha 128 gives (25600 + 127) / 255 = 100.
PixelBlock Multiplied(Picture picture) {
    for (std::uint32_t& pixel : picture.Pixels) {
        const std::uint32_t alpha = pixel >> 24;
        if (alpha == 255) continue;
        const auto channel = [&](int shift) { return ((pixel >> shift & 255) * alpha + 127) / 255 << shift; };
        pixel = alpha << 24 | channel(16) | channel(8) | channel(0);
    }
    return {picture.Width, picture.Height, std::move(picture.Pixels)};
}

// So much of an old pixel goes into a new one.
struct Part {
    int Old;
    int New;
    float Share;
};

// All parts of a line that gets shorter, in the order of the new pixels.
std::vector<Part> Shrink(int from, int to) {
    std::vector<Part> parts;
    const float step = float(from) / float(to);
    for (int i = 0; i < to; ++i) {
        const float begin = float(i) * step;
        const float end = float(i + 1) * step;
        // The limit at from keeps a rounding error in end from reaching past the last old pixel.
        for (int old = int(begin); old < std::min(int(std::ceil(end)), from); ++old)
            parts.push_back({old, i, (std::min(end, float(old + 1)) - std::max(begin, float(old))) / step});
    }
    return parts;
}

// Starts either with its pixels or with a file that is decoded once on demand. The size in pixels
// is known from the start in both cases, so UsefulScale needn't wait for the decoding.
class PixelSprite final : public SpriteSource {
public:
    PixelSprite(std::string name, Vector2 size, SpriteBorder border, Picture picture)
        : SpriteSource(std::move(name), size, border),
          _pixels{float(picture.Width), float(picture.Height)},
          _block(Multiplied(std::move(picture))) {}
    // A file is decoded beside the main thread, at the latest when it is first drawn.
    PixelSprite(std::string name, Vector2 size, std::string file)
        : SpriteSource(std::move(name), size, {}), _pixels(size), _file(std::move(file)) {}

    void Decode() const {
        if (_file.empty()) return;
        // The first caller decodes and others wait until _block is complete. The exception is
        // caught inside, because one that escaped would leave the flag unset and make the next
        // call read the broken file again.
        std::call_once(_isDecoded, [this] {
            try {
                _block = Multiplied(ReadPicture(_file));
            } catch (const std::exception&) {
                Log::Error("[Draw]: The sprite " + Name() +
                           " can't be drawn: " + Describe(std::current_exception()).Message);
            }
        });
    }

    float UsefulScale(float pixelsPerUnit) const override {
        // The axis with more pixels per unit decides. A picture of 200 by 100 pixels shown at 100
        // by 100 units can use a scale of 2, and Draw then holds its height at 100.
        return std::min(pixelsPerUnit, std::max(_pixels.X / Size().X, _pixels.Y / Size().Y));
    }

    // Each new pixel is the mean of those that it covers.
    void Draw(float pixelsPerUnit, PixelBlock& block) const override {
        Decode();
        if (_block.Pixels.empty()) return;
        // Never more than the stored pixels, as Shrink can't enlarge, and never less than one.
        const int width = std::clamp(int(std::lround(Size().X * pixelsPerUnit)), 1, _block.Width);
        const int height = std::clamp(int(std::lround(Size().Y * pixelsPerUnit)), 1, _block.Height);
        block.Reset(width + 2, height + 2);
        // At full size nothing needs a mean. The copy goes row by row because a row of the block
        // is two pixels longer.
        if (width == _block.Width && height == _block.Height) {
            for (int y = 0; y < height; ++y)
                std::copy_n(&_block.Pixels[std::size_t(y * width)], width,
                            &block.Pixels[std::size_t((y + 1) * block.Width + 1)]);
            return;
        }
        // First whole rows become one, because a plain loop over all their channels is fast.
        const std::vector<Part> columns = Shrink(_block.Width, width);
        const std::vector<Part> rows = Shrink(_block.Height, height);
        std::vector<float> tall(std::size_t(_block.Width) * 4);
        // The parts are ordered by New, so the inner loop takes exactly the run for row y and
        // leaves the iterator at the next one.
        for (auto part = rows.begin(); part != rows.end();) {
            const int y = part->New;
            std::ranges::fill(tall, 0.0f);
            for (; part != rows.end() && part->New == y; ++part) {
                const std::uint8_t* channels =
                    reinterpret_cast<const std::uint8_t*>(&_block.Pixels[std::size_t(part->Old * _block.Width)]);
                for (std::size_t i = 0; i < tall.size(); ++i)
                    tall[i] += part->Share * float(channels[i]);
            }
            std::uint32_t* row = &block.Pixels[std::size_t((y + 1) * block.Width + 1)];
            for (auto column = columns.begin(); column != columns.end();) {
                const int x = column->New;
                // The half makes the cut to int below round to the nearest.
                float sums[4] = {0.5f, 0.5f, 0.5f, 0.5f};
                for (; column != columns.end() && column->New == x; ++column)
                    for (int i = 0; i < 4; ++i)
                        sums[i] += column->Share * tall[std::size_t(column->Old * 4 + i)];
                // The channels are joined with |=, which relies on Reset having cleared the block.
                // Because colours are multiplied with alpha, clear pixels add no colour of their
                // own to the mean.
                for (int i = 0; i < 4; ++i)
                    row[x] |= std::uint32_t(int(sums[i])) << (i * 8);
            }
        }
    }

private:
    // Declared before _block, so that the constructor reads the picture's measures before it moves
    // the picture away.
    Vector2 _pixels;
    std::string _file;
    mutable std::once_flag _isDecoded;
    mutable PixelBlock _block;
};

SpritePtr ReadSvg(std::string name, std::string svg, const std::string& file) {
    pugi::xml_document document;
    // The parser works on a copy of the text, which is why svg can still be moved into the sprite
    // at the end. Only the attributes of the top element are used here.
    const pugi::xml_parse_result result = document.load_buffer(svg.data(), svg.size());
    const pugi::xml_node top = document.child("svg");
    if (!result || !top) {
        const auto line =
            1 + std::count(svg.begin(), svg.begin() + std::min(result.offset, std::ptrdiff_t(svg.size())), '\n');
        throw FormatException(file + ":" + std::to_string(line) +
                              (result ? ": there is no <svg> at the top." : std::string(": ") + result.description()));
    }
    Vector2 size{ReadLength(top.attribute("width").value()), ReadLength(top.attribute("height").value())};
    const std::vector<float> box = ReadNumbers(top.attribute("viewBox").value());
    // A view box is x, y, width and height. Each axis falls back by itself: a width of 60 with the
    // box "0 0 120 80" gives 60 by 80.
    if (size.X <= 0.0f && box.size() == 4) size.X = box[2];
    if (size.Y <= 0.0f && box.size() == 4) size.Y = box[3];
    if (size.X <= 0.0f || size.Y <= 0.0f) throw FormatException(file + ": the drawing has no size.");

    SpriteBorder border;
    const std::vector<float> borders = ReadNumbers(top.attribute("data-border").value());
    if (borders.size() == 1) border = {borders[0], borders[0], borders[0], borders[0]};
    // The attribute goes left, top, right, bottom, but the struct goes Left, Bottom, Right, Top.
    // "10 20 30 40" becomes Left 10, Bottom 40, Right 30, Top 20. Any count besides one and four
    // leaves the border empty.
    if (borders.size() == 4) border = {borders[0], borders[3], borders[2], borders[1]};
    if (border.Left + border.Right > size.X || border.Bottom + border.Top > size.Y)
        throw FormatException(file + ": the borders are larger than the drawing.");
    const float softPixels = ReadLength(top.attribute("data-soft-pixels").value());
    return std::make_shared<DrawnSprite>(std::move(name), size, border, std::move(svg), softPixels);
}

// By file. A null stands for a file that there isn't.
std::map<std::string, SpritePtr>& Loaded() {
    // Never deleted, so it outlives other static objects when the program ends.
    static auto* const loaded = new std::map<std::string, SpritePtr>;
    return *loaded;
}

}

SpritePtr Sprites::Load(std::string_view name) {
    if (name.empty() || name.find("..") != std::string_view::npos) return nullptr;
    const std::string path = (AssetFolder() / "sprites" / name).string();
    const auto found = Loaded().find(path);
    if (found != Loaded().end()) return found->second;
    SpritePtr sprite;
    // When both files exist the SVG is taken. If reading throws, nothing has been stored yet, so
    // the next call tries again.
    if (fs::exists(path + ".svg")) {
        sprite = ReadSvg(std::string(name), ReadFile(path + ".svg"), path + ".svg");
    } else if (fs::exists(path + ".png")) {
        // Only the size is read here. The worker's lambda shares ownership, so the sprite lives
        // until it is decoded, and a Draw that comes earlier meets it in Decode.
        const auto photograph =
            std::make_shared<PixelSprite>(std::string(name), ReadPictureSize(path + ".png"), path + ".png");
        // So that what the player scrolls to is ready.
        Start(Workers::Run([photograph] { photograph->Decode(); }));
        sprite = photograph;
    }
    // A null is stored too, so a missing file is looked for on disk only once until ReleaseUnused
    // drops the entry.
    return Loaded()[path] = std::move(sprite);
}

bool Sprites::Exists(std::string_view name) {
    const std::string path = (AssetFolder() / "sprites" / name).string();
    if (const auto found = Loaded().find(path); found != Loaded().end()) return found->second != nullptr;
    return fs::exists(path + ".svg") || fs::exists(path + ".png");
}

// The name is taken by value because the coroutine can be suspended for longer than the caller's
// string lives.
Task<SpritePtr> Sprites::LoadAsync(std::string name) {
    const std::string path = (AssetFolder() / "sprites" / name).string();
    if (Loaded().contains(path) || !fs::exists(path + ".png")) co_return Load(name);
    SpritePtr sprite = co_await Workers::Run([name, path]() -> SpritePtr {
        auto photograph = std::make_shared<PixelSprite>(name, ReadPictureSize(path + ".png"), path + ".png");
        photograph->Decode();
        return photograph;
    });
    // Another call may have stored the same path during the wait. Its sprite then stays and this
    // one is dropped, so that all users share one.
    co_return Loaded().try_emplace(path, std::move(sprite)).first->second;
}

SpritePtr Sprites::Create(std::string name, const Picture& picture, Vector2 size, SpriteBorder border) {
    if (picture.IsEmpty()) throw ArgumentException("A sprite needs pixels.", "picture");
    // A size that is missing on one axis is replaced on both.
    if (size.X <= 0.0f || size.Y <= 0.0f) size = {float(picture.Width), float(picture.Height)};
    return std::make_shared<PixelSprite>(std::move(name), size, border, picture);
}

SpritePtr Sprites::Parse(std::string name, std::string svg) {
    // Copied before name is moved, because ReadSvg needs it for its error messages.
    const std::string file = name;
    return ReadSvg(std::move(name), std::move(svg), file);
}

std::vector<std::string> Sprites::AllNames() {
    std::vector<std::string> names;
    const fs::path folder = AssetFolder() / "sprites";
    // Covers the opening of the folder: when that fails, the loop has nothing to visit and the
    // list is empty.
    std::error_code ignored;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder, ignored)) {
        const fs::path& file = entry.path();
        if (file.extension() == ".svg" || file.extension() == ".png")
            names.push_back(fs::relative(file, folder).replace_extension().generic_string());
    }
    std::ranges::sort(names);
    return names;
}

void Sprites::ReleaseUnused() {
    // The map itself holds one reference. A null has a count of 0, so missing files are forgotten
    // as well and looked for again.
    std::erase_if(Loaded(), [](const auto& entry) { return entry.second.use_count() <= 1; });
}

}
