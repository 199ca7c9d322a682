#pragma once

#include "common/widgets/context_button_behaviour.h"
#include "engine/motion/curve.h"
#include "model/screens.h"
#include "screens/parts/card_cell_views.h"
#include "screens/parts/meta_score_view.h"
#include "screens/parts/reward_cells.h"

namespace Tavren::Services {
struct IBoxesService;
struct IPilotService;
}

namespace Tavren::Ui {

// One of the rewards that the player chooses from.
class BoxChoiceItemView final : public ContextButtonBehaviour {
public:
    static constexpr float BaseDuration = 0.15f;  // seconds
    static constexpr float MoveDuration = 0.15f;
    static constexpr float Scale = 0.5f;  // while it flies

    BoxChoiceItemView();
    ~BoxChoiceItemView() override;

    Engine::Stream<Models::Shared<Models::BoxRewardResult>>& ClickListener() { return _onClickSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::BoxRewardResult> reward);
    Engine::Task<> SelectSurfaceAsync(Engine::Vector3 to);  // it flies there, in the world
    Engine::Task<> HideSurfaceAsync();

private:
    void OnInjectComplete() override;
    void RenderSurface(const Models::BoxRewardResult& reward);
    Engine::Task<> RenderCar(Models::Shared<Models::CarRewardResult> reward);
    void ShowGrade(Models::GradeType grade);

    VALUE(Engine::Color, _commonColor, {0.81f, 0.87f, 0.96f, 1.0f});
    VALUE(Engine::Color, _rareColor, {0.62f, 0.86f, 1.0f, 1.0f});
    VALUE(Engine::Color, _epicColor, {1.0f, 0.69f, 0.89f, 1.0f});
    VALUE(Engine::Color, _legendaryColor, {0.98f, 0.88f, 0.44f, 1.0f});
    VALUE(Engine::Vector3, _originPosition);
    VALUE(Engine::Curve, _xCurve);
    VALUE(Engine::Curve, _yCurve);
    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _gradeText);
    FIELD(Engine::Text, _notesText);
    FIELD(MetascoreCardCellView, _metascoreView);
    FIELD(CarRewardCellBehaviour, _carView);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    Models::Shared<Models::BoxRewardResult> _latestArgs;
    Engine::Subject<Models::Shared<Models::BoxRewardResult>> _onClickSubject;
};

// Two rewards of which the player takes one, below the pilot's skills:
//   <BoxChoiceView name="_boxChoiceView" template="boxes/BoxChoice" active="false"/>
// Switch it on before the first render. It tells the chosen step and pays nothing.
class BoxChoiceView final : public Lumo::InjectContextBehaviour {
public:
    BoxChoiceView();
    ~BoxChoiceView() override;

    // The step with the reward that was taken, and no choices any more.
    Engine::Stream<Models::Shared<Models::BoxRewardStepResult>>& ClickListener() { return _onClickSubject; }
    // Finishes when the cards can be tapped.
    Engine::Task<> RenderAsync(Models::Shared<Models::ChoiceContext> context);
    void SetInteractable(bool isInteractable);

private:
    Engine::Task<> RenderChoice(Models::Shared<Models::ChoiceContext> context);
    Engine::Task<> SelectAsync(Models::Shared<Models::ChoiceContext> context, int index);
    Engine::Task<> RenderEffect(int index);

    VALUE(float, _choiceDelay, 0.5f);  // seconds that a selection takes at least
    FIELD(MetaScoreView, _metascoreView);
    LIST_FIELD(BoxChoiceItemView, _itemViews);
    LIST_FIELD(Engine::SceneObject, _wave1Layouts);
    LIST_FIELD(Engine::SceneObject, _wave2Layouts);
    INJECT(Services::IPilotService, _pilotService);
    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    bool _isFirstItem = true;
    Engine::Lifetime _rendering;  // of the cards' taps
    Engine::Subject<Models::Shared<Models::BoxRewardStepResult>> _onClickSubject;
};

}
