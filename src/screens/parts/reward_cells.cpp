/*
 * Fills the reward cells for car cards and for surface points. In both, Render runs the base class
 * first and then starts a task that holds the reward while it awaits data and sprites. The fields
 * change as the awaited results arrive, so a cell fills in steps.
 */
#include "screens/parts/reward_cells.h"

#include "model/params.h"
#include "model/player.h"
#include "model/values.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(CarRewardCellBehaviour)
BEHAVIOUR(PilotMetaScoreRewardCellBehaviour)

using namespace Models;

CarRewardCellBehaviour::CarRewardCellBehaviour() = default;
CarRewardCellBehaviour::~CarRewardCellBehaviour() = default;

void CarRewardCellBehaviour::Render(Shared<CarRewardResult> reward) {
    BaseRewardCellBehaviour::Render(reward);
    Engine::Start(RenderAsync(std::move(reward)));
}

Engine::Task<> CarRewardCellBehaviour::RenderAsync(Shared<CarRewardResult> reward) {
    const Shared<CarLevelDetails> level = co_await _carService->DescribeLevelAsync(reward->Car);
    _newBadge->SetActive(!reward->Exists);
    // The gain, not the total: going from 12 to 20 cards shows x8.
    _amountText->SetText("x" + std::to_string(reward->UpdatedCount - reward->PreviousCount));
    // Without a next level there is nothing to upgrade to, and the arrow stays off; the test of
    // Next also guards the read behind it.
    _upgradeArrowObject->SetActive(level->Next && reward->UpdatedCount >= level->Next->RequiresCount);
    _backgroundImage->SetSprite(co_await _assetsService->GradeCardShineAsync(level->Current->GradeType));
    _iconImage->SetSprite(co_await _assetsService->CarResearchIconWithBuffAsync(reward->Car->Id));
    _carSurfaceView->Render(reward->Car);
}

void PilotMetaScoreRewardCellBehaviour::Render(Shared<BoxSurfaceRewardResult> reward) {
    BaseRewardCellBehaviour::Render(reward);
    Engine::Start(RenderAsync(std::move(reward)));
}

Engine::Task<> PilotMetaScoreRewardCellBehaviour::RenderAsync(Shared<BoxSurfaceRewardResult> reward) {
    // One grade, found from the points, picks both the icon and the shield.
    const GradeType grade =
        ValuesExtensions::SurfaceGradeByCount(*ParamsOf(Context().Params())->Values->Default, reward->Value);
    _amountText->SetText(std::to_string(reward->Value));
    _iconImage->SetSprite(co_await _assetsService->PilotMetaScoreSurfaceIcon(reward->Type, grade, false));
    _shieldIcon->SetSprite(co_await _assetsService->PilotMetaScoreShieldIcon(grade, false));
}

}
