/*
 * Shows a surface reward from a box: its grade, icons, title and count, with a variant that adds
 * separate titles. Each Render works out what is needed at once and starts a task for the parts
 * that load. The grade is shared through _gradeType, which the base view sets and both tasks read.
 */
#include "screens/boxes/box_pilot_result_step_view.h"

#include "common/assets_service.h"
#include "common/ln_extensions.h"
#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "model/box_result.h"
#include "model/params.h"
#include "model/player.h"
#include "model/values.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxPilotResultStepView)
BEHAVIOUR(BoxTitledPilotResultStepView)

using namespace Models;
using Services::LnExtensions::GradeTitle;
using Services::LnExtensions::SurfaceTitle;

// Defaulted here and not in the class, so the members are constructed and destroyed by code in
// this file.
BoxStepResultView::BoxStepResultView() = default;
BoxStepResultView::~BoxStepResultView() = default;
BoxPilotResultStepView::BoxPilotResultStepView() = default;
BoxPilotResultStepView::~BoxPilotResultStepView() = default;

void BoxPilotResultStepView::Render(Shared<BoxSurfaceRewardResult> rewardResult) {
    // Must be set before the task starts, since the task reads it for both sprites.
    _gradeType =
        ValuesExtensions::SurfaceGradeByCount(*ParamsOf(Context().Params())->Values->Default, rewardResult->Value);
    Engine::Start(RenderAsync(std::move(rewardResult)));
}

Engine::Task<> BoxPilotResultStepView::RenderAsync(Shared<BoxSurfaceRewardResult> rewardResult) {
    // Shown and animated before the first wait, so the pop-in doesn't depend on how long the
    // sprites take to load.
    Object().SetActive(true);
    _popIn.Play(Object());
    _background->SetSprite(co_await _assetsService->PilotMetaScoreShieldIcon(_gradeType, false));
    _icon->SetSprite(co_await _assetsService->PilotMetaScoreSurfaceIcon(rewardResult->Type, _gradeType, false));
    _titleText->SetText(SurfaceTitle(*_localizationService, rewardResult->Type) + " " +
                        _localizationService->GetString("points"));
    _countText->SetText("x" + std::to_string(rewardResult->Value));
}

void BoxTitledPilotResultStepView::Render(Shared<BoxSurfaceRewardResult> rewardResult) {
    // The base goes first because it sets the grade that the titles use. It gets a copy of the
    // pointer, as the next line moves it away.
    BoxPilotResultStepView::Render(rewardResult);
    Engine::Start(RenderTitlesAsync(std::move(rewardResult)));
}

Engine::Task<> BoxTitledPilotResultStepView::RenderTitlesAsync(Shared<BoxSurfaceRewardResult> rewardResult) {
    _typeText->SetText(SurfaceTitle(*_localizationService, rewardResult->Type));
    _gradeText->SetText(Engine::ToUpper(GradeTitle(*_localizationService, _gradeType)));
    // Only the colour has to load; both texts are already in place by then.
    _gradeText->SetColor(co_await _assetsService->GradeTextColorAsync(_gradeType));
}

}
