#pragma once

#include "base/overlay.h"
#include "screens/parts/box_choice_view.h"

namespace Tavren::Ui {

// One reward of two from a box of the hunt, for as long as whoever opened it renders choices into it.
class HuntChoiceOverlay final : public Services::BaseOverlay<Models::ChoiceContext> {
public:
    Engine::Stream<Models::Shared<Models::BoxRewardStepResult>>& ClickListener() { return _onClickSubject; }
    // The index is the number of choices that are left, this one included.
    Engine::Task<> RenderAsync(Models::Shared<Models::ChoiceContext> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Text, _stepLeftText);
    FIELD(BoxChoiceView, _boxChoiceView);
    Engine::Subject<Models::Shared<Models::BoxRewardStepResult>> _onClickSubject;
};

}
