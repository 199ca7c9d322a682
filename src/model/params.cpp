/*
 * Describes the wrappers that gather the game's parameter groups, and checks that a loaded set has
 * what it needs. Member and field names differ in places: Values is bound to "params" and Dices to
 * "dice".
 */
#include "model/params.h"

#include "model/ads.h"
#include "model/cards.h"
#include "model/daily.h"
#include "model/dice.h"
#include "model/event.h"
#include "model/hunt.h"
#include "model/race.h"
#include "model/roulette.h"
#include "model/values.h"
#include "model/wheel.h"

namespace Tavren::Models {

RECORD(CarsWrapper, "Tavren.Models.Params.CarsWrapper, Tavren.Models") {
    type.Field("base", &CarsWrapper::Base).Field("levels", &CarsWrapper::Levels);
    type.Field("cards", &CarsWrapper::Cards).Field("skins", &CarsWrapper::Skins);
}

RECORD(ParamsWrapper, "Tavren.Models.Params.ParamsWrapper, Tavren.Models") {
    type.Field("ads", &ParamsWrapper::Ads).Field("boxes", &ParamsWrapper::Boxes).Field("cars", &ParamsWrapper::Cars);
    type.Field("events", &ParamsWrapper::Events).Field("races", &ParamsWrapper::Races);
    type.Field("params", &ParamsWrapper::Values).Field("progress", &ParamsWrapper::Progress);
    type.Field("store", &ParamsWrapper::Store).Field("roulette", &ParamsWrapper::Roulette);
    type.Field("dice", &ParamsWrapper::Dices).Field("hunts", &ParamsWrapper::Hunts);
    type.Field("daily", &ParamsWrapper::Daily).Field("wheel", &ParamsWrapper::Wheel);
    type.AllOrNothing();
}

bool ParamsWrapper::IsComplete() const {
    // The groups are tested first because the next statement looks inside some of them; && stops
    // at the first missing one, so no null group is dereferenced. For Ads, Boxes, Events, Races,
    // Store and Daily only their presence counts, not their contents.
    const bool hasGroups = Ads && Boxes && Cars && Events && Races && Values && Progress && Store && Roulette &&
                           Dices && Hunts && Daily && Wheel;
    return hasGroups && Cars->Base && Values->Default && !Progress->Researches.empty() && Roulette->Settings &&
           Dices->Settings && Hunts->Settings && Wheel->Settings;
}

}
