/*
 * Draws one race subject as a cell. Render sets at once what the subject itself carries, in
 * colours chosen by whether it is the player. It then starts RenderCarAsync for what has to be
 * awaited: the car's picture first, then its grade, and last the gradient and colour that depend
 * on the grade.
 */
#include "screens/race/matchmaking/base_team_cell_behaviour.h"

#include "common/assets_service.h"
#include "engine/core/format.h"
#include "framework/localization_service.h"
#include "model/car.h"
#include "model/pilot.h"
#include "model/race.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

using Engine::Color;

namespace {
constexpr Color PlayerBackground{1.0f, 0.97f, 0.28f, 1.0f};
constexpr Color PlayerLeftGradient{1.0f, 0.89f, 0.25f, 1.0f};
constexpr Color PlayerRightGradient{1.0f, 0.88f, 0.12f, 1.0f};
constexpr Color OpponentBackground{0.16f, 0.7f, 0.99f, 1.0f};
constexpr Color OpponentLeftGradient{0.04f, 0.51f, 0.89f, 1.0f};
constexpr Color OpponentRightGradient{0.09f, 0.63f, 0.96f, 1.0f};
}

BaseTeamCellBehaviour::BaseTeamCellBehaviour() = default;
BaseTeamCellBehaviour::~BaseTeamCellBehaviour() = default;

void BaseTeamCellBehaviour::Render(Models::Shared<Models::RaceSubject> subject) {
    // Set before anything else, because the colours below and AdditionalInfoColor in derived cells
    // read it.
    _isPlayer = subject->Type == Models::RaceSubjectType::Player;
    _glowObject->SetActive(_isPlayer);
    _backgroundImage->SetColor(_isPlayer ? PlayerBackground : OpponentBackground);
    _gradientLeftImage->SetColor(_isPlayer ? PlayerLeftGradient : OpponentLeftGradient);
    _gradientRightImage->SetColor(_isPlayer ? PlayerRightGradient : OpponentRightGradient);
    // A subject may lack a pilot, but not a car: RenderCarAsync reads the car without a test.
    _teamTitleText->SetText(subject->Pilot ? subject->Pilot->Name : "");
    _powerValueText->SetText(std::to_string(subject->DisplayMetaScore));
    _levelText->SetText(Context().Localization().GetString("level") + Engine::Format(" {0}", subject->DisplayLevel));
    Engine::Start(RenderCarAsync(subject->Car));
}

Engine::Task<> BaseTeamCellBehaviour::RenderCarAsync(Models::Shared<Models::Car> car) {
    // DisplayId replaces the id for the picture alone; the grade is still that of the car itself.
    const std::string shownId = car->DisplayId.empty() ? car->Id : car->DisplayId;
    _carIconImage->SetSprite(co_await _assetsService->CarResearchIconWithBuffAsync(shownId));
    const Models::GradeType grade = co_await _carService->GradeAsync(car);
    _gradeGradientImage->SetSprite(co_await _assetsService->GradeGradientBgAsync(grade));
    _gradeImage->SetColor(co_await _assetsService->GradeColorAsync(grade));
}

}
