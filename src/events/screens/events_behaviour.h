/*
 * Stands for the events tab: it names its tab type, leaves activation to LayoutBehaviour and lets
 * others listen for rendering and clicks.
 */
#pragma once

#include "hub/screens/layout_behaviour.h"
#include "model/forward.h"

namespace Tavren::Ui {

// All events: running, waiting and locked.
class EventsBehaviour final : public LayoutBehaviour {
public:
    Models::TabType Type() const override { return Models::TabType::Events; }
    void SetActive(Models::TabOptions args) override;
    // The listeners get references to the subjects below, so a stream must not be used after this
    // behaviour is gone.
    Engine::Stream<Engine::Unit>& RenderListener() { return _onRenderSubject; }
    Engine::Stream<Models::Shared<Models::EventContext>>& ClickListener() { return _onClickSubject; }
    Engine::Stream<Models::Shared<Models::EventContext>>& ClickInfoListener() { return _onClickInfoSubject; }

private:
    Engine::Subject<Engine::Unit> _onRenderSubject;
    Engine::Subject<Models::Shared<Models::EventContext>> _onClickSubject;
    Engine::Subject<Models::Shared<Models::EventContext>> _onClickInfoSubject;
};

}
