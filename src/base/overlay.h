#pragma once

#include "engine/motion/tween.h"
#include "engine/ui/control.h"
#include "framework/inject_context_behaviour.h"
#include "framework/ui_service.h"

namespace Tavren::Services {

// The side of an overlay that only its manager uses.
struct IManagedOverlay : Lumo::IOverlayBase {
    virtual Engine::SceneObject& RootObject() = 0;
    virtual Engine::ReplaySubject<Engine::Unit>& CloseSubject() = 0;
    virtual void LinkParentService(Lumo::IUiService& service) = 0;
    virtual void AnimateRender() = 0;
    virtual Engine::Task<> AnimateClose() = 0;
    virtual void Dispose() = 0;
};

// What all overlays have in common, whatever their argument is.
class OverlayBehaviour : public Lumo::InjectContextBehaviour, public IManagedOverlay {
public:
    static constexpr float ScaleOffset = 1.1f;       // of the pop
    static constexpr float RenderDuration = 0.075f;  // seconds of each half of it

    Engine::Stream<Engine::Unit>& CloseListener() final { return _closeSubject; }
    Engine::Task<> ClosedAsync() final;
    Engine::Task<> CloseAsync() final;
    Lumo::OverlayType Type() const override { return Lumo::OverlayType::Default; }

    Engine::SceneObject& RootObject() final { return Object(); }
    Engine::ReplaySubject<Engine::Unit>& CloseSubject() final { return _closeSubject; }
    void LinkParentService(Lumo::IUiService& service) final;
    void AnimateRender() final;
    Engine::Task<> AnimateClose() override { return {}; }
    void Dispose() override {}  // once it has closed

protected:
    void OnDisable() override;
    virtual Engine::Task<> OnCloseClick() { return CloseAsync(); }  // a tap on its close button

    OPTIONAL_FIELD(Engine::SceneObject, _content);  // the panel that pops
    OPTIONAL_FIELD(Engine::Button, _closeButton);

private:
    Engine::Handle<Lumo::IUiService> _parentServiceRef;
    Engine::ReplaySubject<Engine::Unit> _closeSubject;
    Engine::Tween _pop;
};

// Base of every screen that opens over the hub or a race: one template "Overlays/" with the class's name, one argument.
//
//   class BoxInfoOverlay final : public BaseOverlay<Models::Box> {
//       Engine::Task<> RenderAsync(Models::Shared<Models::Box> box) override;
//   };
template <class TArgs>
class BaseOverlay : public OverlayBehaviour, public Lumo::IOverlay<TArgs> {
public:
    Engine::Task<> RenderAsync(std::shared_ptr<const TArgs>) override { return {}; }
};

}
