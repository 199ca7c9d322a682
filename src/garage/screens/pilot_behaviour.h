/*
 * Declares the layout behind the pilot tab: it names its tab type and offers a stream that others
 * can subscribe to.
 */
#pragma once

#include "hub/screens/layout_behaviour.h"

namespace Tavren::Ui {

// The pilot and the three ways to train.
class PilotBehaviour final : public LayoutBehaviour {
public:
    Models::TabType Type() const override { return Models::TabType::Pilot; }
    void SetActive(Models::TabOptions args) override;
    Engine::Stream<Engine::Unit>& GoToRaceListener() { return _onGoToRaceSubject; }

private:
    Engine::Subject<Engine::Unit> _onGoToRaceSubject;
};

}
