#pragma once

#include <memory>
#include <vector>

#include "engine/draw/frame_output.h"

// For the files of this folder only.
namespace Engine {

// A soft copy of what is on the canvas. The picture is halved several times and grown again, so a wide blur costs
// hardly more than a narrow one.
class BackdropBlur {
public:
    std::shared_ptr<const Texture> Make(const FrameOutput& output, float softness);

private:
    std::vector<std::unique_ptr<RenderTarget>> _steps;
    std::unique_ptr<MeshBuffer> _triangle;
};

}
