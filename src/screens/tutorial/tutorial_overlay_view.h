#pragma once

#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "framework/inject_context_behaviour.h"
#include "model/tutorial.h"

namespace Tavren::Ui {

// The darkness over the screen with its cut-outs, and what can be tapped there.
class TutorialOverlayView final : public Lumo::InjectContextBehaviour {
public:
    Engine::Stream<Engine::Unit>& ClickListener() { return _onClickSubject; }
    Engine::Stream<Engine::Unit>& SubClickListener() { return _onSubClickSubject; }
    Engine::Stream<Engine::PointerEvent>& ClickInstantlyListener() { return _onClickInstantlySubject; }

    void Render(const Models::TutorialStepContext& context);
    void RenderOverlay(const Models::TutorialStepContext& context);
    // On the middle of the target, or of the screen without one.
    static void SetPosition(Engine::SceneObject& rect, const Engine::Behaviour* target);
    // As large as the target.
    void SetScale(Engine::SceneObject& rect, const Engine::Behaviour* target) const;

private:
    void OnInjectComplete() override;

    VALUE(Engine::Vector2, _defaultOverlaySize, {380.0f, 380.0f});
    FIELD(Engine::Image, _lockImage);  // under the cut-outs, over the whole screen
    FIELD(Engine::Image, _fullImage);
    FIELD(Engine::Button, _fullButton);
    FIELD(Engine::Image, _areaImage);
    FIELD(Engine::Button, _areaButton);
    FIELD(Engine::Image, _subAreaImage);
    FIELD(Engine::Button, _subAreaButton);
    FIELD(Engine::SceneObject, _fullLayout);
    FIELD(Engine::SceneObject, _areaLayout);
    FIELD(Engine::SceneObject, _circleLayout);
    FIELD(Engine::SceneObject, _squareLayout);
    FIELD(Engine::SceneObject, _areaTransform);
    FIELD(Engine::SceneObject, _subAreaTransform);
    Engine::Subject<Engine::Unit> _onClickSubject;
    Engine::Subject<Engine::Unit> _onSubClickSubject;
    Engine::Subject<Engine::PointerEvent> _onClickInstantlySubject;
};

}
