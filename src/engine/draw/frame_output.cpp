#include "engine/draw/frame_output.h"

namespace Engine {

static std::shared_ptr<const FrameOutput>& Held() {
    static std::shared_ptr<const FrameOutput> output;
    return output;
}

const FrameOutput* FrameOutput::Current() {
    return Held().get();
}

void FrameOutput::SetCurrent(std::shared_ptr<const FrameOutput> output) {
    Held() = std::move(output);
}

}
