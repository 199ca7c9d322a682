#pragma once

#include "base/overlay.h"
#include "common/widgets/decorations.h"
#include "common/widgets/grade_looks.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "screens/boxes/box_model_view.h"
#include "screens/boxes/box_pilot_result_step_view.h"
#include "screens/boxes/box_result_animation.h"
#include "screens/parts/box_car_result_step_view.h"
#include "screens/parts/box_choice_view.h"
#include "screens/parts/collectable_reward_cell_behaviour.h"
#include "screens/parts/collectable_reward_view.h"

namespace Tavren::Services {
struct ICarAssetsService;
}

namespace Tavren::Ui {

enum class BoxResultState {
    None,
    WaitingForInitialAction,  // for the tap that opens the box
    OpeningCollectablesRelatedContent,
    OpeningCarRelatedContent,
    OpeningPilotRelatedContent,
    OpeningChoiceRelatedContent,
    ShowingRewards,       // all of them
    ForceShowingRewards,  // the same, because the player has skipped the rest
    BonusAdWatched,
    BonusAdSkipped,
    BuyBonusAttemptNotEnough,
    BonusPurchased
};

// A box falls, waits for a tap, opens and shows its rewards one by one, each until the next tap; then all of them, and
// the bonus. It pays nothing and is silent: whoever opened it hears what happens and does the rest.
class BoxResultOverlay final : public Services::BaseOverlay<Models::BoxResultContext> {
public:
    using Signal = Engine::Stream<Engine::Unit>;

    BoxResultOverlay();
    ~BoxResultOverlay() override;

    Engine::Task<> RenderAsync(Models::Shared<Models::BoxResultContext> args) override;
    // What it is to show, once it has been rendered.
    void Initialize(std::vector<Models::Collectable> collectables, Models::List<Models::CarRewardResult> carSteps,
                    Models::List<Models::BoxSurfaceRewardResult> pilotSteps,
                    Models::List<Models::BoxRewardStepResult> choiceSteps);
    BoxResultState ResultState() const { return _state; }
    void SetState(BoxResultState state) { _state = state; }

    // The bonus offer; not each can be had for an advertisement.
    Engine::Task<> RenderCarBonusView(Models::Shared<Models::BoxRewardResult> bonusReward, bool adButtonActive);
    Engine::Task<> RenderPilotBonusView(Models::Shared<Models::BoxRewardResult> bonusReward, bool adButtonActive);
    void HideBonusLayout();
    void SetActiveRewardsLayout(bool isActive);
    Engine::Task<> ShowCarStepInterfaceAsync(Models::Shared<Models::CarRewardResult> rewardStep, bool isBonus,
                                             Engine::CancellationToken token = {});
    void Close();

    Signal& ReadyToCheckBonusListener() { return _onReadyToCheckBonusSubject; }  // every reward is shown
    Signal& BoxAppearedListener() { return _onBoxAppearedSubject; }              // it has landed
    Signal& BoxOpenListener() { return _onBoxOpenSubject; }                      // the lid springs open
    Signal& BoxStepAppearingListener() { return _onBoxStepAppearingSubject; }
    Signal& BonusPurchaseClickListener() { return _onBonusPurchaseClickSubject; }
    Signal& BonusAdClickListener() { return _onBonusAdClickSubject; }
    Signal& NewCarStepListener() { return _onNewCarStepSubject; }
    Signal& DiscardBonusListener() { return _onDiscardBonusSubject; }  // the last tap, right before it closes
    Engine::Stream<Models::Shared<Models::BoxSurfaceRewardResult>>& ChoiceSurfaceListener() {
        return _onChoiceSurfaceSubject;
    }
    Engine::Stream<Models::Shared<Models::CarRewardResult>>& ChoiceCarListener() { return _onChoiceCarSubject; }

private:
    void OnInjectComplete() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnBoxOpen() { _onBoxOpenSubject.Emit(); }

    Engine::Task<Models::GradeType> BestGradeAsync();
    Engine::Task<Models::GradeType> GradeAsync(Models::Shared<Models::BoxRewardResult> reward);
    Engine::Task<> DropInAsync();
    Engine::Task<> OnActionClick();
    Engine::Task<> OnCloseClick() override { return OnActionClick(); }  // of the bonus offer
    Engine::Task<> OnOpenNowClick();
    Engine::Task<> OpenBoxAsync();
    Engine::Task<> RunMainFlowAsync();
    Engine::Task<> OpenCollectablesRewards();
    Engine::Task<> OpenCarRewards(Engine::CancellationToken token);
    Engine::Task<> OpenPilotRewards();
    Engine::Task<> OpenChoiceRewards();  // those that are left
    Engine::Task<> RenderRewardsAsync();

    // Shows the button that goes on and waits for it. Canceled when the player skips the rest.
    Engine::Task<> WaitForTapAsync();
    void ShowStepsLeft(int count);
    void HideSteps();  // whatever shows a single reward
    Engine::Task<> HideCarStepInterfaceAsync(Models::Shared<Models::CarRewardResult> rewardStep,
                                             Engine::CancellationToken token);
    void SetActionActive(bool isActive) { _actionButton->Object().SetActive(isActive); }
    Engine::Task<> RenderCarLayout(Models::Shared<Models::Car> car);
    Engine::Task<> CreateCar(Models::Shared<Models::Car> car);
    Engine::Task<> ShowBonusLayoutAsync(Models::Shared<Models::BoxRewardResult> bonusReward, bool adButtonActive);

    FIELD(Engine::Button, _actionButton);
    FIELD(ContextButtonBehaviour, _skipButton);
    FIELD(ContextButtonBehaviour, _adContextButton);
    FIELD(ContextButtonBehaviour, _purchaseContextButton);
    FIELD(BoxResultAnimation, _animation);
    FIELD(Engine::SceneObject, _shadow);  // of the box
    FIELD(Engine::SceneObject, _carRoot);
    FIELD(Engine::GridLayout, _rewardsRoot);
    FIELD(Engine::SceneObject, _tapLayout);
    FIELD(Engine::SceneObject, _stepsLeftObject);
    FIELD(Engine::SceneObject, _newCarLayout);
    FIELD(Engine::SceneObject, _newCarLight);  // and darkness, with the car
    FIELD(Engine::ColumnLayout, _rewardsLayout);
    FIELD(Engine::SceneObject, _bonusLayout);
    FIELD(Engine::SceneObject, _sunRaysFx);
    FIELD(BackgroundPatternBehaviour, _pattern);
    FIELD(BoxModelView, _boxImage);
    FIELD(Engine::Image, _innerLight);
    FIELD(BoxCarResultStepView, _boxCarResultBonusStepView);
    FIELD(BoxPilotResultStepView, _boxPilotResultBonusStepView);
    FIELD(CollectableRewardView, _collectableRewardView);
    FIELD(BoxTitledPilotResultStepView, _boxPilotResultStepView);
    FIELD(BoxTitledCarResultStepView, _boxTitledCarResultStepView);
    FIELD(BoxChoiceView, _boxChoiceView);
    TEMPLATE_FIELD(CollectableRewardCellBehaviour, _collectableRewardCell);
    TEMPLATE_FIELD(CarRewardCellBehaviour, _carRewardCellBehaviour);
    TEMPLATE_FIELD(PilotMetaScoreRewardCellBehaviour, _metaScoreRewardCellBehaviour);
    FIELD(Engine::Text, _stepsLeftText);
    FIELD(Engine::Text, _carNameText);
    FIELD(Engine::Text, _carGradeText);
    FIELD(Engine::Text, _carNotesText);
    FIELD(Engine::Text, _newCarText);
    FIELD(Engine::Text, _bonusPriceText);
    FIELD(GradeLooks, _gradeObjects);
    FIELD(Engine::CanvasGroup, _defaultRaysFxCanvasGroup);
    FIELD(Engine::SceneObject, _defaultBlurImage);  // dims what lies behind rewards
    INJECT(Services::ICarAssetsService, _carAssetsService);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::IPilotService, _pilotService);
    ACTION(OnBoxOpen);

    BoxResultState _state = BoxResultState::None;
    Models::Shared<Models::BoxResult> _result;
    std::vector<Models::Collectable> _collectables;
    Models::List<Models::CarRewardResult> _carSteps;
    Models::List<Models::BoxSurfaceRewardResult> _pilotSteps;
    Models::List<Models::BoxRewardStepResult> _choiceSteps;
    Models::List<Models::BoxRewardResult> _chosen;
    int _stepsLeft = 0;
    Engine::Task<> _mainFlow;
    Engine::Completion<> _tap;  // that is waited for
    Engine::Completion<Models::Shared<Models::BoxRewardStepResult>> _choice;
    Engine::CancellationSource _cancellationTokenSource;  // of what can be skipped
    Engine::Tween _tapTween;

    Engine::Subject<Engine::Unit> _onReadyToCheckBonusSubject;
    Engine::Subject<Engine::Unit> _onBoxAppearedSubject;
    Engine::Subject<Engine::Unit> _onBoxOpenSubject;
    Engine::Subject<Engine::Unit> _onBoxStepAppearingSubject;
    Engine::Subject<Engine::Unit> _onBonusPurchaseClickSubject;
    Engine::Subject<Engine::Unit> _onBonusAdClickSubject;
    Engine::Subject<Engine::Unit> _onNewCarStepSubject;
    Engine::Subject<Engine::Unit> _onDiscardBonusSubject;
    Engine::Subject<Models::Shared<Models::BoxSurfaceRewardResult>> _onChoiceSurfaceSubject;
    Engine::Subject<Models::Shared<Models::CarRewardResult>> _onChoiceCarSubject;
};

}
