#pragma once

#include "model/product.h"

namespace Tavren::Models {

// The player's state with the offers.
struct OffersIndex {
    Engine::DateTime LastEntryAt = Engine::DateTime::FromUnixSeconds(0);  // when entry offers were shown last
    List<DynamicCar> Dynamics;                                            // in the order in which they came

    static void Describe(Engine::Description<OffersIndex>& type);
};

// What the offer screen opens with.
struct DefaultOfferContext {
    Shared<Models::Product> Product;
    DisplayType Type = DisplayType::Shop;
};

// What the prompts for missing currency open with.
struct NotEnoughContext {
    int MissingAmount = 0;
};

}
