/*
 * Describes the hub's opening context, binding its two members to field names.
 */
#include "model/hub.h"

#include "model/race.h"

namespace Tavren::Models {

RECORD(MainContext, "Tavren.Models.MainContext, Tavren.Models") {
    type.Field("tabType", &MainContext::TabType).Field("raceResult", &MainContext::RaceResult);
}

}
