/*
 * Does the part of rendering that cells share: injects context and fields, then notes whether the
 * subject is the player.
 */
#include "race_screens/matchmaking/base_team_cell_behaviour.h"

#include "garage/car_service.h"
#include "hub/assets_service.h"
#include "model/race.h"

namespace Tavren::Ui {

BaseTeamCellBehaviour::BaseTeamCellBehaviour() = default;
BaseTeamCellBehaviour::~BaseTeamCellBehaviour() = default;

// An override has to call this before it relies on IsPlayer, which is false until the first call.
void BaseTeamCellBehaviour::Render(Models::Shared<Models::RaceSubject> subject) {
    Inject(Lumo::InjectType::Context);
    Inject(Lumo::InjectType::Fields);
    _isPlayer = subject->Type == Models::RaceSubjectType::Player;
}

}
