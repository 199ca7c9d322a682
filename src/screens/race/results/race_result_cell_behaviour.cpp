/*
 * Fills one row of the result table; the calls don't depend on one another, except that
 * RenderEventResult hides the cups that RenderCups fills.
 */
#include "screens/race/results/race_result_cell_behaviour.h"

#include "common/amount_color.h"
#include "engine/core/format.h"

namespace Tavren::Ui {

BEHAVIOUR(RaceResultCellBehaviour)

void RaceResultCellBehaviour::RenderPlaceResult(int place) {
    // From place 4 on, none of the three is active.
    _firstPlaceObject->SetActive(place == 1);
    _secondPlaceObject->SetActive(place == 2);
    _thirdPlaceObject->SetActive(place == 3);
    _placeText->SetText(std::to_string(place));
}

void RaceResultCellBehaviour::RenderTimeText(const std::string& text) {
    _timeLayout->SetActive(!text.empty());
    _timeText->SetText(text);
    _timeText->SetColor(AdditionalInfoColor());
    _timeIcon->SetColor(AdditionalInfoColor());
}

void RaceResultCellBehaviour::RenderCups(int cups) {
    // A negative number brings its own sign: -5 reads -5, 7 reads +7, and 0 reads +0 in green.
    _cupsText->SetText(Engine::Format(cups < 0 ? "{0}" : "+{0}", cups));
    _cupsText->SetColor(cups < 0 ? AmountColor(false) : Engine::Color{0, 1, 0, 1});
}

void RaceResultCellBehaviour::RenderEventResult(bool isEventWin) {
    _cupsLayout->SetActive(false);
    _eventWinLayout->SetActive(isEventWin);
    _eventFailLayout->SetActive(!isEventWin);
}

}
