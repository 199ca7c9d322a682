/*
 * Separates the display of the daily deals from their rules: an IDailyUiService renders views
 * under a parent object and shows the result of a deal, while an IDailyView renders one socket and
 * reports attempts to buy it.
 */
#pragma once

#include <utility>

#include "engine/core/stream.h"
#include "engine/scene/ref.h"
#include "model/forward.h"

namespace Engine {
class Template;
}

namespace Tavren::Services {

struct IDailyView {
    virtual ~IDailyView() = default;
    virtual Engine::SceneObject& Object() const = 0;
    // Carries the socket itself, so a listener needs no way back from the view to its deal.
    virtual Engine::Stream<Models::Shared<Models::DailySocket>>& TryPurchaseListener() = 0;
    virtual Engine::Task<> RenderAsync(Models::Shared<Models::DailySocket> socket) = 0;
};

struct IDailyUiService {
    virtual ~IDailyUiService() = default;
    virtual Engine::Task<std::vector<Engine::Ref<IDailyView>>> RenderAsync(Engine::Ref<Engine::SceneObject> parent,
                                                                           const Engine::Template* cell) = 0;
    virtual Engine::Task<> DisplayResultAsync(Models::Shared<Models::DailySocket> socket) = 0;
    // What is missing, and of which currency.
    virtual Engine::Stream<std::pair<Models::Shared<Models::NotEnoughContext>, Models::CollectableType>>&
    NotEnoughListener() = 0;
};

}
