/*
 * Reads and writes PNG files with libpng's simplified interface and moves pictures to and from the
 * card. A Picture has its top row first, red in the lowest byte of a pixel and colours that aren't
 * multiplied by alpha. The textures made here have the bottom row first and multiplied colours, so
 * MakeTexture and Capture convert in opposite directions.
 */
#include "engine/draw/picture_file.h"

#include <png.h>

#include <algorithm>
#include <cstring>

#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/draw/gl_context.h"

namespace Engine {

// Throws when the place lies behind the last pixel, but an x beyond the width can land in a later
// row.
Color Picture::At(int x, int y) const {
    const std::uint32_t pixel = Pixels.at(std::size_t(y) * std::size_t(Width) + std::size_t(x));
    const auto channel = [pixel](int shift) { return float(pixel >> shift & 255) / 255.0f; };
    return {channel(0), channel(8), channel(16), channel(24)};
}

static Picture Decode(std::span<const std::byte> bytes, const std::string& name) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size()))
        throw FormatException(name + " is no picture: " + image.message);
    image.format = PNG_FORMAT_RGBA;
    Picture picture{int(image.width), int(image.height), {}};
    // A few bytes can claim to be a huge picture.
    constexpr std::size_t most = 16384;
    // Checked before any memory is taken. At the limit the pixels need one gigabyte. Throwing
    // between the two reading steps requires freeing libpng's state by hand.
    if (image.width > most || image.height > most) {
        png_image_free(&image);
        throw FormatException(name + " is too large.");
    }
    picture.Pixels.resize(std::size_t(image.width) * image.height);
    // Frees libpng's state itself, even when it fails. A stride of 0 means rows without gaps,
    // which is how Pixels is laid out.
    if (!png_image_finish_read(&image, nullptr, picture.Pixels.data(), 0, nullptr))
        throw FormatException(name + " is broken: " + image.message);
    return picture;
}

Picture ReadPicture(const std::filesystem::path& file) {
    const std::string content = ReadFile(file);
    return Decode(std::as_bytes(std::span(content)), file.string());
}

// Reads just the header, so it is cheap even for a large picture.
Vector2 ReadPictureSize(const std::filesystem::path& file) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_file(&image, file.c_str()))
        throw FormatException(file.string() + " is no picture: " + image.message);
    const Vector2 size{float(image.width), float(image.height)};
    // Needed because the reading is never finished.
    png_image_free(&image);
    return size;
}

Picture ReadPicture(std::span<const std::byte> bytes) {
    return Decode(bytes, "The content");
}

void WritePicture(const Picture& picture, const std::filesystem::path& file) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(picture.Width);
    image.height = png_uint_32(picture.Height);
    image.format = PNG_FORMAT_RGBA;
    // Favours speed over a small file.
    image.flags = PNG_IMAGE_FLAG_FAST;
    // A bare file name has no parent, and an empty path can't be created as a directory.
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
    // An empty picture never reaches libpng, so the message at the end is blank then.
    if (picture.IsEmpty() || !png_image_write_to_file(&image, file.c_str(), 0, picture.Pixels.data(), 0, nullptr))
        throw IoException("The picture " + file.string() + " can't be written. " + image.message);
}

Picture Capture(const RenderTarget& target) {
    return Capture(target, target.Area());
}

Picture Capture(const RenderTarget& target, PixelRect area) {
    Picture picture{area.Width, area.Height, {}};
    picture.Pixels.resize(std::size_t(area.Width) * std::size_t(area.Height));
    Device::SetTarget(target);
    // OpenGL counts the area from the bottom left and gives the bottom row first.
    glReadPixels(area.X, area.Y, area.Width, area.Height, GL_RGBA, GL_UNSIGNED_BYTE, picture.Pixels.data());
    const std::size_t row = std::size_t(area.Width);
    // Swaps rows from the outside in. With a height of 5 these are 0 and 4, then 1 and 3, and the
    // middle one stays.
    for (int y = 0; y < area.Height / 2; ++y)
        std::swap_ranges(picture.Pixels.begin() + std::ptrdiff_t(row * std::size_t(y)),
                         picture.Pixels.begin() + std::ptrdiff_t(row * std::size_t(y + 1)),
                         picture.Pixels.begin() + std::ptrdiff_t(row * std::size_t(area.Height - 1 - y)));
    for (std::uint32_t& pixel : picture.Pixels) {
        const std::uint32_t alpha = pixel >> 24;
        // Full alpha changes nothing, and zero would divide by zero.
        if (alpha == 255 || alpha == 0) continue;
        // With an alpha of 128, a channel of 64 becomes 127. The limit matters where a colour is
        // brighter than its alpha and would spill into the next channel.
        const auto channel = [&](int shift) { return std::min((pixel >> shift & 255) * 255 / alpha, 255u) << shift; };
        pixel = alpha << 24 | channel(16) | channel(8) | channel(0);
    }
    return picture;
}

std::shared_ptr<Texture> MakeTexture(const Picture& picture, TextureFilter filter) {
    TextureSettings settings;
    settings.Width = picture.Width;
    settings.Height = picture.Height;
    settings.Filter = filter;
    std::vector<std::byte> pixels(picture.Pixels.size() * 4);
    for (int y = 0; y < picture.Height; ++y) {
        const std::uint32_t* from = picture.Pixels.data() + std::size_t(y) * std::size_t(picture.Width);
        std::byte* to = pixels.data() + std::size_t(picture.Height - 1 - y) * std::size_t(picture.Width) * 4;
        for (int x = 0; x < picture.Width; ++x) {
            // Adding 127 rounds to the nearest: 201 at an alpha of 100 gives 79, where plain
            // division gives 78.
            const std::uint32_t alpha = from[x] >> 24;
            for (int i = 0; i < 3; ++i)
                to[x * 4 + i] = std::byte(((from[x] >> (i * 8) & 255) * alpha + 127) / 255);
            to[x * 4 + 3] = std::byte(alpha);
        }
    }
    return std::make_shared<Texture>(settings, std::move(pixels));
}

}
