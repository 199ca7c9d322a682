#pragma once

#include "base/overlay.h"
#include "engine/core/latch.h"
#include "engine/ui/control.h"
#include "model/screens.h"
#include "screens/race/preview/low_meta_score_view.h"

namespace Tavren::Services {
struct IRouletteService;
}

namespace Tavren::Ui {

// Warns of rivals that are much stronger: race all the same, or train first. Once shown, the player counts as warned
// until the next start of the game.
class LowMetaScoreOverlay final : public Services::BaseOverlay<Models::LowMetaScoreContext> {
public:
    static constexpr int RouletteSpinCount = 4;  // fewer spins than this, and training is advised

    // Before it closes.
    Engine::Stream<Engine::Unit>& RaceClickListener() { return _onRaceClickSubject; }
    Engine::Stream<Engine::Unit>& EventClickListener() { return _onEventClickSubject; }
    Engine::Stream<Engine::Unit>& TrainClickListener() { return _onTrainClickSubject; }
    Engine::Button& TrainButton() const { return *_trainButton; }
    Engine::Task<> RenderAsync(Models::Shared<Models::LowMetaScoreContext> args) override;

private:
    void OnInjectComplete() override;
    void Choose(Engine::Button& button, Engine::Subject<Engine::Unit>& subject);

    FIELD(Engine::Text, _descriptionText);
    FIELD(LowMetaScoreView, _lowMetaScoreView);
    FIELD(Engine::Button, _raceButton);
    FIELD(Engine::Button, _eventButton);
    FIELD(Engine::Button, _trainButton);
    INJECT(Services::IRouletteService, _rouletteService);

    Engine::Once _chosen;
    Engine::Subject<Engine::Unit> _onRaceClickSubject;
    Engine::Subject<Engine::Unit> _onEventClickSubject;
    Engine::Subject<Engine::Unit> _onTrainClickSubject;
};

}
