/*
 * Declares the views for a won pilot reward: a base with picture, count and title widgets, a view
 * that renders the points, and a titled one that adds type and grade texts. Render is virtual, so
 * code that holds the plain type gets the titles too when the object is the titled one. It returns
 * nothing to wait for, so a caller can't tell from it when the texts and pictures are complete.
 */
#pragma once

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"
#include "screens/parts/pop_in.h"

namespace Lumo {
struct ILocalizationService;
}
namespace Tavren::Services {
struct IAssetsService;
}

namespace Tavren::Ui {

class BoxStepResultView : public Lumo::InjectContextBehaviour {
public:
    BoxStepResultView();
    ~BoxStepResultView() override;

protected:
    FIELD(Engine::Image, _icon);
    FIELD(Engine::Text, _countText);
    FIELD(Engine::Image, _background);
    FIELD(Engine::Text, _titleText);
    INJECT(Services::IAssetsService, _assetsService);
};

// Skill points that the player's pilot has won.
class BoxPilotResultStepView : public BoxStepResultView {
public:
    BoxPilotResultStepView();
    ~BoxPilotResultStepView() override;

    virtual void Render(Models::Shared<Models::BoxSurfaceRewardResult> rewardResult);

protected:
    INJECT(Lumo::ILocalizationService, _localizationService);
    Models::GradeType _gradeType{};  // of the points rendered last; set before Render returns

private:
    // The reward is taken by value, so a suspended task still owns it after the caller has let go.
    Engine::Task<> RenderAsync(Models::Shared<Models::BoxSurfaceRewardResult> rewardResult);
    PopIn _popIn;
};

// The same with the surface's name and the grade.
class BoxTitledPilotResultStepView final : public BoxPilotResultStepView {
public:
    void Render(Models::Shared<Models::BoxSurfaceRewardResult> rewardResult) override;

private:
    Engine::Task<> RenderTitlesAsync(Models::Shared<Models::BoxSurfaceRewardResult> rewardResult);

    FIELD(Engine::Text, _typeText);
    FIELD(Engine::Text, _gradeText);
};

}
