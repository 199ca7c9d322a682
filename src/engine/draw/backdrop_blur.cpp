/*
 * Blurs the canvas by drawing it down through ever smaller targets and back up to the first, which
 * is half the canvas in size. The targets are kept between calls and made anew only when their
 * size changes, so a later call draws over a picture returned before.
 */
#include "engine/draw/backdrop_blur.h"

#include <algorithm>

namespace Engine {

std::shared_ptr<const Texture> BackdropBlur::Make(const FrameOutput& output, float softness) {
    if (!_triangle) _triangle = std::make_unique<MeshBuffer>(VertexLayout{});
    // Each halving doubles the reach, and the stretch makes up for the rounding: softness 12 gives
    // log2 3.58, so depth 4 and stretch 12 / 16 = 0.75. Below 2 the depth stays 1, and 300 stops
    // at depth 7 with stretch 1.5.
    const int depth = std::clamp(int(std::lround(std::log2(std::max(softness, 2.0f)))), 1, 7);
    const float stretch = Clamp(softness / std::exp2(float(depth)), 0.5f, 1.5f);

    int width = output.Canvas.Width;
    int height = output.Canvas.Height;
    for (std::size_t i = 0; i < std::size_t(depth); ++i) {
        // Rounds up, so 135 becomes 68 and no side reaches 0.
        width = std::max((width + 1) / 2, 1);
        height = std::max((height + 1) / 2, 1);
        if (i == _steps.size()) _steps.emplace_back();
        std::unique_ptr<RenderTarget>& step = _steps[i];
        if (!step || step->Width() != width || step->Height() != height) {
            RenderTargetSettings settings;
            settings.Width = width;
            settings.Height = height;
            settings.HasDepth = false;
            step = std::make_unique<RenderTarget>(settings);
        }
    }

    const auto pass = [&](ShaderProgram& program, const std::shared_ptr<const Texture>& source, PixelRect part,
                          const RenderTarget& to) {
        const Vector2 pixel{1.0f / float(source->Width()), 1.0f / float(source->Height())};
        const Vector2 low = Vector2{float(part.X), float(part.Y)} * pixel;
        const Vector2 size = Vector2{float(part.Width), float(part.Height)} * pixel;
        const Vector2 high = low + size;
        Device::SetTarget(to);
        program.Set("uSource", source);
        program.Set("uPart", Color{low.X, low.Y, size.X, size.Y});
        program.Set("uStep", pixel * 0.5f * stretch);
        // The centres of the part's outermost pixels: a linear read between them mixes in nothing
        // from beside the part.
        program.Set("uEdge", Color{low.X + pixel.X * 0.5f, low.Y + pixel.Y * 0.5f, high.X - pixel.X * 0.5f,
                                   high.Y - pixel.Y * 0.5f});
        Device::Draw(program, *_triangle, {}, 0, 3);
    };
    const std::shared_ptr<ShaderProgram> down = ShaderProgram::Load("blur");
    const std::shared_ptr<ShaderProgram> up = ShaderProgram::Load("blur", {"UP"});
    pass(*down, output.Target->Color(), output.Canvas, *_steps[0]);
    for (int i = 1; i < depth; ++i)
        pass(*down, _steps[std::size_t(i - 1)]->Color(), _steps[std::size_t(i - 1)]->Area(), *_steps[std::size_t(i)]);
    // Each pass replaces what the way down left in the larger step. At depth 1 both loops are
    // skipped.
    for (int i = depth - 1; i > 0; --i)
        pass(*up, _steps[std::size_t(i)]->Color(), _steps[std::size_t(i)]->Area(), *_steps[std::size_t(i - 1)]);
    return _steps[0]->Color();
}

}
