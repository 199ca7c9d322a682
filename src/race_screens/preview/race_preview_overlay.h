#pragma once

#include "engine/ui/control.h"
#include "framework/overlay.h"
#include "model/screens.h"

namespace Tavren::Ui {

// The track, the cars that may race on it, and what is at stake. It tells the choice once, when the player starts.
class RacePreviewOverlay final : public Services::BaseOverlay<Models::RacePreviewResultContext> {
public:
    Engine::Stream<Models::RacePreviewResultContext>& ActionListener() { return _onActionSubject; }
    Engine::Stream<Models::Shared<Models::Car>>& ChangeCarListener() { return _onChangeCarSubject; }
    Engine::Stream<Engine::Unit>& RenderListener() { return _onRenderSubject; }
    Engine::Stream<Engine::Unit>& GoToShopListener() { return _onGoToShopSubject; }
    Engine::Stream<Engine::Unit>& GoToEventsListener() { return _onGoToEventsSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::RacePreviewResultContext> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _closeButton);
    Engine::Subject<Models::RacePreviewResultContext> _onActionSubject;
    Engine::Subject<Models::Shared<Models::Car>> _onChangeCarSubject;
    Engine::Subject<Engine::Unit> _onRenderSubject;
    Engine::Subject<Engine::Unit> _onGoToShopSubject;
    Engine::Subject<Engine::Unit> _onGoToEventsSubject;
};

}
