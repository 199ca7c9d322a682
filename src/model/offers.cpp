/*
 * Describes the player's offer state, binding both members to field names.
 */
#include "model/offers.h"

namespace Tavren::Models {

RECORD(OffersIndex, "Tavren.Models.Meta.OffersIndex, Tavren.Models") {
    type.Field("lastEntryAt", &OffersIndex::LastEntryAt).Field("dynamics", &OffersIndex::Dynamics);
}

}
