#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

#include "engine/core/math.h"
#include "engine/draw/device.h"

namespace Engine {

// Pixels on the processor's side, row after row from the top, as files have them; red in the lowest byte, colours not
// multiplied with their alpha.
struct Picture {
    int Width = 0;
    int Height = 0;
    std::vector<std::uint32_t> Pixels;

    bool IsEmpty() const { return Pixels.empty(); }
    // From the top left corner.
    Color At(int x, int y) const;
};

// PNG. Reading raises an io error for a missing file and a format error for a broken one.
Picture ReadPicture(const std::filesystem::path& file);
Vector2 ReadPictureSize(const std::filesystem::path& file);  // without its pixels
Picture ReadPicture(std::span<const std::byte> bytes);
void WritePicture(const Picture& picture, const std::filesystem::path& file);

// Waits for the drawing and reads it back.
Picture Capture(const RenderTarget& target);
Picture Capture(const RenderTarget& target, PixelRect area);
std::shared_ptr<Texture> MakeTexture(const Picture& picture, TextureFilter filter = TextureFilter::Linear);

}
