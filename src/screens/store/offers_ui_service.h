#pragma once

#include "engine/core/task.h"
#include "model/forward.h"

namespace Engine {
class Template;
}

namespace Tavren::Services {

// The templates that offer views are copied from; each has an IOffersView at its top.
struct IOffersUiService {
    virtual ~IOffersUiService() = default;
    virtual Engine::Ready<const Engine::Template*> ButtonAsync(Models::OfferType type) = 0;
    virtual Engine::Ready<const Engine::Template*> CellAsync(Models::OfferType type) = 0;
};

}
