#pragma once

#include "base/overlay.h"
#include "engine/ui/control.h"
#include "engine/ui/text.h"
#include "model/dice.h"
#include "model/unit_ref.h"
#include "screens/dice/dice_pit_stop_view.h"

namespace Tavren::Services {
struct IDiceService;
}

namespace Tavren::Ui {

// Two dice are thrown for a double, which wins more dice.
class DicePitStopOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    // Until it has closed; gives what was won.
    static Engine::Task<Models::List<Models::DiceReward>> VisitAsync(Lumo::IUiService& ui);
    // What was won; the player has it already.
    Engine::Stream<Models::List<Models::DiceReward>>& RewardListener() { return _onRewardsSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> OnActionClick();
    void RenderChances();

    FIELD(Engine::Button, _actionButton);
    FIELD(DicePitStopRollLayoutView, _dicesView);
    FIELD(Engine::Text, _chancesText);
    FIELD(Engine::Text, _tapText);
    INJECT(Services::IDiceService, _diceService);

    int _rollsLeft = 0;
    Engine::Subject<Models::List<Models::DiceReward>> _onRewardsSubject;
};

}
