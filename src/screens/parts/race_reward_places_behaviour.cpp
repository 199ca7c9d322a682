/*
 * Shows a finishing place on one of four badges: the place picks the badge, which then renders the
 * number and its localized ending.
 */
#include "screens/parts/race_reward_places_behaviour.h"

#include "common/ln_extensions.h"

namespace Tavren::Ui {

BEHAVIOUR(RaceRewardPlaceBehaviour)
BEHAVIOUR(RaceRewardPlacesBehaviour)

void RaceRewardPlaceBehaviour::Render(int place) {
    _placeText->SetText(std::to_string(place));
    _endingText->SetText(Services::LnExtensions::PlaceEnding(Context().Localization(), place));
}

void RaceRewardPlacesBehaviour::Render(int place) {
    RaceRewardPlaceBehaviour* badges[] = {_firstPlaceContent.Get(), _secondPlaceContent.Get(), _thirdPlaceContent.Get(),
                                          _otherPlaceContent.Get()};
    // Switches off whatever an earlier Render left on.
    for (RaceRewardPlaceBehaviour* badge : badges)
        badge->Object().SetActive(false);
    _shineLayout->SetActive(place < 4);
    // Places 1 to 3 take indexes 0 to 2; others, such as 7, share index 3.
    RaceRewardPlaceBehaviour& badge = *badges[place >= 1 && place <= 3 ? place - 1 : 3];
    badge.Object().SetActive(true);
    badge.Render(place);
}

}
