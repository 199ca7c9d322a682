/*
 * Draws a world into an offscreen target, writes the pixels as PNG files, and measures how varied
 * or what colour an area is. Areas come in fractions from the bottom left corner and are turned
 * into pixel rows from the top in one place, which the strips and both measurements share. A strip
 * gathers its pictures through the test world's AfterFrame hook while the caller's action runs,
 * and joins them at the end.
 */
#include "support/picture.h"

#include <algorithm>

#include "engine/draw/frame_output.h"
#include "engine/scene/world.h"
#include "support/test_world.h"

namespace Engine {

namespace {

constexpr int StripWidth = 1920;

// The pixels of an area given in fractions from the bottom left corner.
PixelRect PixelsOf(const Picture& picture, Rect area) {
    // Rounds outwards and clamps to the picture. With a height of 100, an area with Y 0.25 and
    // Height 0.25 covers rows 50 to 74. An area wholly outside can get a size of zero or less, and
    // then VisitPixels visits nothing.
    const int left = std::max(int(area.X * float(picture.Width)), 0);
    const int right = std::min(int(std::ceil((area.X + area.Width) * float(picture.Width))), picture.Width);
    const int top = std::max(int((1.0f - area.Y - area.Height) * float(picture.Height)), 0);
    const int bottom = std::min(int(std::ceil((1.0f - area.Y) * float(picture.Height))), picture.Height);
    return {left, top, right - left, bottom - top};
}

template <class Visit>
void VisitPixels(const Picture& picture, Rect area, Visit visit) {
    const PixelRect pixels = PixelsOf(picture, area);
    for (int y = pixels.Y; y < pixels.Y + pixels.Height; ++y)
        for (int x = pixels.X; x < pixels.X + pixels.Width; ++x)
            visit(picture.At(x, y));
}

Picture DrawPicture(World& world, int width, int height) {
    auto output = std::make_shared<FrameOutput>(FrameOutput::Fit(width, height, world.Settings().Screen));
    RenderTargetSettings settings;
    settings.Width = width;
    settings.Height = height;
    output->Target = std::make_shared<RenderTarget>(settings);
    Device::SetTarget(*output->Target);
    Device::Clear(Color::Black());
    // Current for this one draw only, and taken back before the picture is captured.
    FrameOutput::SetCurrent(output);
    world.Draw();
    FrameOutput::SetCurrent(nullptr);
    return Capture(*output->Target);
}

// Needs at least one picture, and all of the first one's size, since the part and the row length
// are taken from it.
Picture Join(const std::vector<Picture>& pictures, Rect area) {
    const PixelRect part = PixelsOf(pictures.front(), area);
    const int count = int(pictures.size());
    // Twenty pictures 225 wide give 1920 / 226 = 8 columns and 3 rows. A part wider than the strip
    // still gets one column.
    const int columns = std::clamp(StripWidth / (part.Width + 1), 1, count);
    const int rows = (count + columns - 1) / columns;
    Picture strip{columns * (part.Width + 1), rows * (part.Height + 1), {}};  // a line of nothing between them
    strip.Pixels.resize(std::size_t(strip.Width) * std::size_t(strip.Height));
    for (int i = 0; i < count; ++i)
        for (int y = 0; y < part.Height; ++y) {
            const auto from = pictures[std::size_t(i)].Pixels.begin() + (part.Y + y) * pictures.front().Width + part.X;
            // With 8 columns, picture 9 lands in row 1, column 1.
            const int to = (i / columns * (part.Height + 1) + y) * strip.Width + i % columns * (part.Width + 1);
            std::copy_n(from, part.Width, strip.Pixels.begin() + to);
        }
    return strip;
}

}

Picture SavePicture(World& world, std::string_view name, int width, int height) {
    return SavePicture(DrawPicture(world, width, height), name);
}

const Picture& SavePicture(const Picture& picture, std::string_view name) {
    WritePicture(picture, std::filesystem::path("build/pictures") / (std::string(name) + ".png"));
    return picture;
}

void SaveStrip(TestWorld& world, std::string_view name, const std::function<void()>& meanwhile,
               const StripOptions& options) {
    std::vector<Picture> pictures;
    int frame = 0;
    // Takes the place of the earlier hook, which isn't called meanwhile. The guard puts it back
    // even if the action throws.
    const auto earlier = std::exchange(world.AfterFrame, [&] {
        // The first frame is always taken: with Every at 3 these are frames 0, 3 and 6. Every must
        // not be 0.
        if (frame++ % options.Every == 0) pictures.push_back(DrawPicture(world.World(), options.Width, options.Height));
    });
    const ScopeGuard end([&] { world.AfterFrame = earlier; });
    meanwhile();
    if (!pictures.empty()) SavePicture(Join(pictures, options.Area), name);
}

// The widest spread within a single channel, without alpha. Reds of 0.2 and 0.6 with equal greens
// and blues give 0.4. Without pixels each spread is -1, and the 0.0f lifts the result to 0.
float Contrast(const Picture& picture, Rect area) {
    Color low{1, 1, 1, 1};
    Color high{0, 0, 0, 0};
    VisitPixels(picture, area, [&](Color color) {
        low = {std::min(low.R, color.R), std::min(low.G, color.G), std::min(low.B, color.B), 1.0f};
        high = {std::max(high.R, color.R), std::max(high.G, color.G), std::max(high.B, color.B), 1.0f};
    });
    return std::max({high.R - low.R, high.G - low.G, high.B - low.B, 0.0f});
}

Color MeanColor(const Picture& picture, Rect area) {
    double sums[4] = {};
    double count = 0;
    VisitPixels(picture, area, [&](Color color) {
        const float channels[] = {color.R, color.G, color.B, color.A};
        for (int i = 0; i < 4; ++i)
            sums[i] += double(channels[i]);
        ++count;
    });
    // An area without pixels would divide by zero below.
    if (count == 0) return Color::Clear();
    return {float(sums[0] / count), float(sums[1] / count), float(sums[2] / count), float(sums[3] / count)};
}

}
