/*
 * Declares the tab that puts the metascore and three training cards beside a model that can be
 * hidden. RenderAsync redraws the cards from the params, RenderTimers only refreshes their
 * countdowns, and the two click handlers lead to overlays. HideModelUntilClosed is a template
 * because these overlays are of different types.
 */
#pragma once

#include "common/widgets/layout_behaviour.h"
#include "screens/garage/pilot_training_view.h"
#include "screens/parts/meta_score_view.h"

namespace Tavren::Services {
struct ITabsService;
}

namespace Tavren::Ui {

// The pilot and the three ways to train.
class PilotBehaviour final : public LayoutBehaviour {
public:
    PilotBehaviour();
    ~PilotBehaviour() override;

    Models::TabType Type() const override { return Models::TabType::Pilot; }
    void SetActive(Models::TabOptions args) override;
    Engine::Task<> RenderAsync();
    PilotTrainingView& Training1View() const { return *_training1View; }
    PilotTrainingView& Training2View() const { return *_training2View; }
    Engine::Stream<Engine::Unit>& GoToRaceListener() { return _onGoToRaceSubject; }

private:
    void OnInjectComplete() override;
    void RenderTimers();
    Engine::Task<> OnTraining1Click();
    Engine::Task<> OnTraining2Click();
    // The pilot isn't in two places.
    template <class TOverlay>
    void HideModelUntilClosed(const Engine::Ref<TOverlay>& overlay);

    FIELD(MetaScoreView, _metascoreView);
    FIELD(PilotTrainingView, _training1View);
    FIELD(PilotTrainingView, _training2View);
    FIELD(PilotTrainingView, _training3View);
    // Switched off when a training's overlay has opened, and on again through its CloseListener.
    FIELD(Engine::SceneObject, _modelLayout);
    INJECT(Services::IRouletteService, _rouletteService);
    INJECT(Services::ITabsService, _tabsService);
    Engine::Subject<Engine::Unit> _onGoToRaceSubject;
};

}
