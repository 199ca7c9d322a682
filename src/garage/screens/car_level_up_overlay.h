/*
 * Declares an overlay that is rendered with a level-up context and offers its events as streams,
 * each backed by a subject that it owns.
 */
#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/screens.h"

namespace Tavren::Ui {

// A car, what its next level adds and what that costs.
class CarLevelUpOverlay final : public Services::BaseOverlay<Models::CarLevelUpContext> {
public:
    // The stream carries Unit, so a subscriber learns that something happened and no more. The
    // reference points into this overlay and is good only while the overlay lives.
    Engine::Stream<Engine::Unit>& GoToShopListener() { return _onGoToShopSubject; }
    Engine::Stream<Engine::Unit>& GoToEventsListener() { return _onGoToEventsSubject; }
    Engine::Stream<Engine::Unit>& LevelUpListener() { return _onLevelUpSubject; }
    Engine::Stream<Engine::Unit>& LevelUpClosedListener() { return _onLevelUpClosedSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::CarLevelUpContext> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
    Engine::Subject<Engine::Unit> _onGoToShopSubject;
    Engine::Subject<Engine::Unit> _onGoToEventsSubject;
    Engine::Subject<Engine::Unit> _onLevelUpSubject;
    Engine::Subject<Engine::Unit> _onLevelUpClosedSubject;
};

}
