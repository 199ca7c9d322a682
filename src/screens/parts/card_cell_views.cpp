/*
 * Draws two kinds of card cell, each a picture with an amount such as "x5". Render starts a
 * coroutine that loads the sprites and writes the amount last, so a cell may show its former
 * content for a moment. The metascore cell also rocks from injection until it is destroyed,
 * whatever is rendered on it.
 */
#include "screens/parts/card_cell_views.h"

#include "common/assets_service.h"
#include "model/track.h"

namespace Tavren::Ui {

BEHAVIOUR(CarCardCellView)
BEHAVIOUR(MetascoreCardCellView)

using namespace Models;

CarCardCellView::CarCardCellView() = default;
CarCardCellView::~CarCardCellView() = default;

void CarCardCellView::Render(std::optional<GradeType> gradeType, int amount) {
    Engine::Start(RenderAsync(gradeType, amount));
}

Engine::Task<> CarCardCellView::RenderAsync(std::optional<GradeType> gradeType, int amount) {
    _iconImage->SetSprite(co_await _assetsService->GradeCarCardAsync(gradeType));
    _amountText->SetText("x" + std::to_string(amount));
}

MetascoreCardCellView::MetascoreCardCellView() = default;
MetascoreCardCellView::~MetascoreCardCellView() = default;

void MetascoreCardCellView::OnInjectComplete() {
    // Starts at the opposite angle, so that the swing is even around upright: with the default it
    // goes from -3 to 3 and back.
    Object().SetLocalAngles(_rotate.Get() * -1.0f);
    _rotateTween = Engine::Tween::Rotate(Object(), _rotate, _duration)
                       .Ease(Engine::Ease::Linear)
                       .Endless(Engine::LoopMode::BackAndForth)
                       .Unscaled();
}

void MetascoreCardCellView::OnDestroy() {
    // The tween is endless and would not finish by itself when the object goes.
    _rotateTween.Kill();
}

void MetascoreCardCellView::Render(GradeType gradeType, bool isLock, int amount) {
    Render(SurfaceType::Any, gradeType, isLock, amount);
}

void MetascoreCardCellView::Render(SurfaceType surfaceType, GradeType gradeType, bool isLock, int amount) {
    Engine::Start(RenderAsync(surfaceType, gradeType, isLock, amount));
}

Engine::Task<> MetascoreCardCellView::RenderAsync(SurfaceType surfaceType, GradeType gradeType, bool isLock,
                                                  int amount) {
    _bgImage->SetSprite(co_await _assetsService->PilotMetaScoreShieldIcon(gradeType, isLock));
    _iconImage->SetSprite(co_await _assetsService->PilotMetaScoreSurfaceIcon(surfaceType, gradeType, isLock));
    // Written after both loads, so it replaces a text set through SetText in the meantime.
    SetText("x" + std::to_string(amount));
}

void MetascoreCardCellView::SetText(std::string text) {
    _amountText->SetText(std::move(text));
}

}
