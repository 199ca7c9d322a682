/*
 * Describes the three fields of RateIndex, each under its name in the record.
 */
#include "model/rate.h"

namespace Tavren::Models {

RECORD(RateIndex, "Tavren.Models.Meta.RateIndex, Tavren.Models") {
    type.Field("clicked", &RateIndex::Clicked).Field("lastRaceIndexShown", &RateIndex::LastRaceIndexShown);
    type.Field("closings", &RateIndex::Closings);
}

}
