#include "support/picture.h"

#include <algorithm>

#include "engine/draw/frame_output.h"
#include "engine/scene/world.h"

namespace Engine {

namespace {

// The pixels of an area given in fractions from the bottom left corner.
template <class Visit>
void VisitPixels(const Picture& picture, Rect area, Visit visit) {
    const int left = int(area.X * float(picture.Width));
    const int right = std::min(int(std::ceil((area.X + area.Width) * float(picture.Width))), picture.Width);
    const int top = int((1.0f - area.Y - area.Height) * float(picture.Height));
    const int bottom = std::min(int(std::ceil((1.0f - area.Y) * float(picture.Height))), picture.Height);
    for (int y = std::max(top, 0); y < bottom; ++y)
        for (int x = std::max(left, 0); x < right; ++x)
            visit(picture.At(x, y));
}

}

Picture SavePicture(World& world, std::string_view name, int width, int height) {
    auto output = std::make_shared<FrameOutput>(FrameOutput::Fit(width, height, world.Settings().Screen));
    RenderTargetSettings settings;
    settings.Width = width;
    settings.Height = height;
    output->Target = std::make_shared<RenderTarget>(settings);
    Device::SetTarget(*output->Target);
    Device::Clear(Color::Black());
    FrameOutput::SetCurrent(output);
    world.Draw();
    FrameOutput::SetCurrent(nullptr);
    Picture picture = Capture(*output->Target);
    SavePicture(picture, name);
    return picture;
}

const Picture& SavePicture(const Picture& picture, std::string_view name) {
    WritePicture(picture, std::filesystem::path("build/pictures") / (std::string(name) + ".png"));
    return picture;
}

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
    if (count == 0) return Color::Clear();
    return {float(sums[0] / count), float(sums[1] / count), float(sums[2] / count), float(sums[3] / count)};
}

}
