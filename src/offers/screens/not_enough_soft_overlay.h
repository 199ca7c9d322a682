/*
 * Declares an overlay for a NotEnoughContext with two separate streams, so that a subscriber can
 * tell a click on the action from a reward for an advertisement.
 */
#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/offers.h"

namespace Tavren::Ui {

// Coins are missing: for gems, or some for an advertisement.
class NotEnoughSoftOverlay final : public Services::BaseOverlay<Models::NotEnoughContext> {
public:
    // Both listeners hand out references to members, which are valid as long as the overlay lives.
    Engine::Stream<Engine::Unit>& ActionClickListener() { return _onActionClickSubject; }
    Engine::Stream<Engine::Unit>& AdRewardReceivedListener() { return _onAdRewardReceivedSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::NotEnoughContext> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
    Engine::Subject<Engine::Unit> _onActionClickSubject;
    Engine::Subject<Engine::Unit> _onAdRewardReceivedSubject;
};

}
