/*
 * Declares the wheel as both an overlay and a race rewards overlay, so code that waits for a race
 * to end can listen through the interface without knowing this class.
 */
#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/screens.h"
#include "race_screens/results/race_rewards_overlay.h"

namespace Tavren::Ui {

// The wheel after special races; the end of such a race.
class FortuneWheelOverlay final : public Services::BaseOverlay<Models::RaceRewardsContext>, public IRaceRewardsOverlay {
public:
    Engine::Stream<RaceContinue>& ContinueListener() override { return _onContinueSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::RaceRewardsContext> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> OnCloseClick();

    FIELD(Engine::Button, _closeButton);
    // Replays what it emitted, so a listener that subscribes late still gets the answer.
    Engine::ReplaySubject<RaceContinue> _onContinueSubject;
};

}
