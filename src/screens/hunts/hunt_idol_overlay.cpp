/*
 * Draws the hunt as its base does, then scales and shifts the boxes to suit their number.
 */
#include "screens/hunts/hunt_idol_overlay.h"

namespace Tavren::Ui {

BEHAVIOUR(HuntIdolOverlay)

Engine::Task<> HuntIdolOverlay::RenderAsync(Models::Shared<Models::UnitRef> args) {
    // Comes first, as it may start a step with another number of boxes.
    co_await HuntOverlay::RenderAsync(std::move(args));
    SetSocketTransform();
}

void HuntIdolOverlay::SetSocketTransform() {
    struct Fit {
        std::size_t Boxes;  // up to so many
        float Scale;
        float Down;
    };
    static constexpr Fit Fits[] = {{5, 1.4f, 50}, {7, 1.3f, 100}, {8, 1.3f, 150}, {10, 1.15f, 100}, {12, 1.0f, 100}};
    const std::size_t count = Hunt()->Sockets.size();
    Fit fit{count, 1.0f, 0.0f};
    // Bounds ascend and the first fit wins: 6 boxes get scale 1.3 and move down 100. Above 12
    // nothing is changed.
    for (const Fit& one : Fits) {
        if (count > one.Boxes) continue;
        fit = one;
        break;
    }
    _socketTransform->SetLocalScale({fit.Scale, fit.Scale, fit.Scale});
    _socketTransform->SetLocalPosition({0.0f, -fit.Down, 0.0f});
}

}
