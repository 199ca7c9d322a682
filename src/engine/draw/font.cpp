#include "engine/draw/font.h"

#include <ft2build.h>
#include <hb-ot.h>

#include <cstdlib>
#include <filesystem>
#include <unordered_map>

#include "engine/core/error.h"
#include "engine/core/text.h"
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

namespace Engine {

namespace {

namespace fs = std::filesystem;

constexpr const char* Family = "Manrope";

// Fonts lie in the data folders of the user and of the system, in folders whose depth differs.
fs::path FindFontFile(const std::string& name) {
    std::vector<fs::path> folders;
    const char* home = std::getenv("HOME");
    const char* userData = std::getenv("XDG_DATA_HOME");
    if (userData && *userData)
        folders.emplace_back(userData);
    else if (home && *home)
        folders.push_back(fs::path(home) / ".local/share");
    const char* systemData = std::getenv("XDG_DATA_DIRS");
    for (const std::string& folder : Split(systemData && *systemData ? systemData : "/usr/local/share:/usr/share", ':'))
        if (!folder.empty()) folders.emplace_back(folder);
    folders.emplace_back("/usr/share");

    std::error_code ignored;
    for (const fs::path& folder : folders) {
        // Where the package puts it, before looking everywhere.
        const fs::path usual = folder / "fonts/truetype/manrope" / name;
        if (fs::exists(usual, ignored)) return usual;
    }
    for (const fs::path& folder : folders) {
        const auto options = fs::directory_options::skip_permission_denied;
        for (auto entry = fs::recursive_directory_iterator(folder / "fonts", options, ignored);
             !ignored && entry != fs::recursive_directory_iterator(); entry.increment(ignored))
            if (entry->path().filename() == name) return entry->path();
    }
    throw IoException("The font " + name +
                      " is missing. Debian's package fonts-manrope has it. It may also lie in ~/.local/share/fonts.");
}

FT_Library Library() {
    // Never closed: faces may still be in use at the very end.
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made) != 0) throw NotSupportedException("FreeType doesn't start.");
        return made;
    }();
    return library;
}

// Three passes of a plain mean come close to a soft bell curve.
void Blur(GlyphPicture& picture, float softness) {
    const int reach = std::max(1, int(std::lround(softness / 3.0f)));
    const int margin = reach * 3;
    const int width = picture.Width + margin * 2;
    const int height = picture.Height + margin * 2;
    std::vector<float> now(std::size_t(width) * std::size_t(height));
    std::vector<float> next(now.size());
    for (int y = 0; y < picture.Height; ++y)
        for (int x = 0; x < picture.Width; ++x)
            now[std::size_t((y + margin) * width + x + margin)] = picture.Alpha[std::size_t(y * picture.Width + x)];
    const auto pass = [&](int length, int lines, int step, int lineStep) {
        const float share = 1.0f / float(reach * 2 + 1);
        for (int line = 0; line < lines; ++line) {
            const float* from = now.data() + line * lineStep;
            float* to = next.data() + line * lineStep;
            float sum = 0.0f;
            for (int i = 0; i < std::min(reach, length); ++i)
                sum += from[i * step];
            for (int i = 0; i < length; ++i) {
                if (i + reach < length) sum += from[(i + reach) * step];
                if (i - reach - 1 >= 0) sum -= from[(i - reach - 1) * step];
                to[i * step] = sum * share;
            }
        }
        now.swap(next);
    };
    for (int i = 0; i < 3; ++i) {
        pass(width, height, 1, width);
        pass(height, width, width, 1);
    }
    picture.Left -= margin;
    picture.Top += margin;
    picture.Width = width;
    picture.Height = height;
    picture.Alpha.resize(now.size());
    for (std::size_t i = 0; i < now.size(); ++i)
        picture.Alpha[i] = std::uint8_t(Clamp(now[i] + 0.5f, 0.0f, 255.0f));
}

}

struct Font::Data {
    FT_Face Face = nullptr;
    FT_Stroker Stroker = nullptr;
    hb_font_t* Shaper = nullptr;
    hb_buffer_t* Buffer = nullptr;
    float UnitsPerSize = 1000.0f;
    float PixelSize = 0.0f;
    // The same words come again and again; counters bring new ones all the time, so it is emptied now and then.
    std::unordered_map<std::u32string, std::vector<ShapedGlyph>> Known[2];
};

Font& Font::Get(FontWeight weight) {
    static std::unordered_map<int, std::unique_ptr<Font>>* const fonts =
        new std::unordered_map<int, std::unique_ptr<Font>>;
    std::unique_ptr<Font>& font = (*fonts)[int(weight)];
    if (!font) font.reset(new Font(weight));
    return *font;
}

Font::Font(FontWeight weight) : _data(std::make_unique<Data>()) {
    const fs::path file = FindFontFile(std::string(Family) + "-" + EnumText(weight) + ".ttf");
    if (FT_New_Face(Library(), file.c_str(), 0, &_data->Face) != 0)
        throw FormatException("The font " + file.string() + " can't be read.");
    FT_Stroker_New(Library(), &_data->Stroker);
    hb_blob_t* blob = hb_blob_create_from_file(file.c_str());
    hb_face_t* face = hb_face_create(blob, 0);
    _data->UnitsPerSize = float(hb_face_get_upem(face));
    _data->Shaper = hb_font_create(face);
    hb_face_destroy(face);
    hb_blob_destroy(blob);
    _data->Buffer = hb_buffer_create();
}

Font::~Font() = default;

const std::vector<ShapedGlyph>& Font::Shape(std::u32string_view text, bool hasEvenDigits) {
    auto& known = _data->Known[hasEvenDigits];
    if (const auto found = known.find(std::u32string(text)); found != known.end()) return found->second;
    if (known.size() > 4000) known.clear();

    hb_buffer_t* buffer = _data->Buffer;
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf32(buffer, reinterpret_cast<const std::uint32_t*>(text.data()), int(text.size()), 0,
                        int(text.size()));
    hb_buffer_guess_segment_properties(buffer);
    // Screens are read from the left; other directions would need more than shaping.
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    std::vector<hb_feature_t> features;
    if (hasEvenDigits)
        features.push_back({HB_TAG('t', 'n', 'u', 'm'), 1, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END});
    // The font pulls blanks so far under an L or a T that "LEVEL UP" reads as one word.
    for (unsigned i = 1; i < text.size(); ++i)
        if (text[i] == U' ') features.push_back({HB_TAG('k', 'e', 'r', 'n'), 0, i - 1, i});
    hb_shape(_data->Shaper, buffer, features.data(), unsigned(features.size()));

    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, nullptr);
    std::vector<ShapedGlyph> glyphs(count);
    const float scale = 1.0f / _data->UnitsPerSize;
    for (unsigned i = 0; i < count; ++i)
        glyphs[i] = {infos[i].codepoint, infos[i].cluster, float(places[i].x_advance) * scale,
                     Vector2{float(places[i].x_offset), float(places[i].y_offset)} * scale};
    return known.emplace(text, std::move(glyphs)).first->second;
}

GlyphPicture Font::Draw(std::uint32_t glyph, float pixelSize, float shift, float outline, float softness) {
    FT_Face face = _data->Face;
    if (_data->PixelSize != pixelSize) {
        FT_Set_Char_Size(face, 0, FT_F26Dot6(std::lround(pixelSize * 64.0f)), 72, 72);
        _data->PixelSize = pixelSize;
    }
    GlyphPicture picture;
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_BITMAP | FT_LOAD_NO_HINTING) != 0) return picture;
    FT_Glyph drawn = nullptr;
    if (FT_Get_Glyph(face->glyph, &drawn) != 0) return picture;
    if (outline > 0.0f) {
        FT_Stroker_Set(_data->Stroker, FT_Fixed(std::lround(outline * 64.0f)), FT_STROKER_LINECAP_ROUND,
                       FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_StrokeBorder(&drawn, _data->Stroker, 0, 1);
    }
    FT_Vector origin{FT_Pos(std::lround(shift * 64.0f)), 0};
    if (FT_Glyph_To_Bitmap(&drawn, FT_RENDER_MODE_NORMAL, &origin, 1) == 0) {
        const auto* bitmap = reinterpret_cast<FT_BitmapGlyph>(drawn);
        picture.Left = bitmap->left;
        picture.Top = bitmap->top;
        picture.Width = int(bitmap->bitmap.width);
        picture.Height = int(bitmap->bitmap.rows);
        picture.Alpha.resize(std::size_t(picture.Width) * std::size_t(picture.Height));
        for (int y = 0; y < picture.Height; ++y)
            std::copy_n(bitmap->bitmap.buffer + y * bitmap->bitmap.pitch, picture.Width,
                        picture.Alpha.data() + std::size_t(y) * std::size_t(picture.Width));
    }
    FT_Done_Glyph(drawn);
    if (softness > 0.0f && !picture.Alpha.empty()) Blur(picture, softness);
    return picture;
}

}
