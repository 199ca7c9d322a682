#pragma once

#include <string>

#include "model/forward.h"

namespace Tavren::Ui::ProductExtensions {

// What a discounted product costs at other times: "13.3 USD". Empty for one that never costs anything else.
std::string GetProductPriceWithoutDiscountText(const Models::Product& product);
// "-25%", of the product's first discount; empty without one.
std::string DiscountText(const Models::Product& product);

}
