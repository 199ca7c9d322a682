/*
 * Adds place, time, cups and the outcome of an event to the team cell it derives from, with one
 * render method for each.
 */
#pragma once

#include "screens/race/matchmaking/base_team_cell_behaviour.h"

namespace Tavren::Ui {

// One car of the result table.
class RaceResultCellBehaviour final : public BaseTeamCellBehaviour {
public:
    void RenderPlaceResult(int place);             // from 1
    void RenderTimeText(const std::string& text);  // empty: hidden
    void RenderCups(int cups);
    // RenderCups doesn't bring the cups back afterwards; the cell stays on the event's outcome.
    void RenderEventResult(bool isEventWin);  // in place of the cups

private:
    FIELD(Engine::Text, _placeText);
    FIELD(Engine::SceneObject, _firstPlaceObject);
    FIELD(Engine::SceneObject, _secondPlaceObject);
    FIELD(Engine::SceneObject, _thirdPlaceObject);
    FIELD(Engine::SceneObject, _timeLayout);
    FIELD(Engine::Image, _timeIcon);
    FIELD(Engine::Text, _timeText);
    FIELD(Engine::SceneObject, _cupsLayout);
    FIELD(Engine::Text, _cupsText);
    // Exactly one of these two is active after RenderEventResult.
    FIELD(Engine::SceneObject, _eventWinLayout);
    FIELD(Engine::SceneObject, _eventFailLayout);
};

}
