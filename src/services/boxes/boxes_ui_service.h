#pragma once

#include "framework/ui_service.h"
#include "model/forward.h"

namespace Tavren::Services {

// Shows rolled boxes, one after the other, and pays them. Finishes when the last screen has closed.
struct IBoxesUiService {
    virtual ~IBoxesUiService() = default;
    virtual Engine::Task<> OpenAsync(Models::List<Models::BoxResultContext> contexts, Lumo::OpenType openType) = 0;
    virtual Engine::Task<> OpenAsync(Models::Shared<Models::BoxResultContext> context, Lumo::OpenType openType) = 0;
    // Rolls and opens every box that the player is owed: what whoever gives boxes calls behind the change that added
    // them (Properties::Builder::OwedBox).
    virtual Engine::Task<> OpenOwedAsync(Lumo::OpenType openType) = 0;
    // What an earlier run left: pays the box whose opening it interrupted, and opens the owed ones. For every hub page;
    // only the first one after a start does it.
    virtual Engine::Task<> ResumeAsync() = 0;
};

}
