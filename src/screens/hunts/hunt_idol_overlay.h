#pragma once

#include "screens/hunts/hunt_overlay.h"

namespace Tavren::Ui {

// The hunt that is won by finding idols: the fewer boxes, the larger they are.
class HuntIdolOverlay final : public HuntOverlay {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    void SetSocketTransform();

    FIELD(Engine::SceneObject, _socketTransform);
};

}
