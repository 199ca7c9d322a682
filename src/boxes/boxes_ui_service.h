#pragma once

#include "framework/ui_service.h"
#include "model/forward.h"

namespace Tavren::Services {

// Shows rolled boxes, one after the other, and pays them. Finishes when the last screen has closed.
struct IBoxesUiService {
    virtual ~IBoxesUiService() = default;
    virtual Engine::Task<> OpenAsync(Models::List<Models::BoxResultContext> contexts, Lumo::OpenType openType) = 0;
    virtual Engine::Task<> OpenAsync(Models::Shared<Models::BoxResultContext> context, Lumo::OpenType openType) = 0;
};

}
