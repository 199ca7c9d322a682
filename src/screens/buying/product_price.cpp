/*
 * Builds the texts for a discount, the price before it and the rate in percent, both from the
 * product's discount feature.
 */
#include "screens/buying/product_price.h"

#include <algorithm>

#include "engine/core/format.h"
#include "model/find_by.h"
#include "model/product.h"

namespace Tavren::Ui::ProductExtensions {

namespace {

// 0 without one.
float DiscountOf(const Models::Product& product) {
    const auto discount = Models::FindBy(product.Features, &Lumo::Feature::Type, Lumo::FeatureType::DiscountRate);
    return discount ? Lumo::ValuesExtensions::As<float>(*discount) : 0.0f;
}

}

std::string GetProductPriceWithoutDiscountText(const Models::Product& product) {
    const float discount = DiscountOf(product);
    // A full discount would divide by zero below.
    if (discount >= 1.0f) return {};
    // A price of 7.5 at a discount of 0.25 is 7.5 / 0.75, which gives "10" before the currency;
    // without a discount the divisor is 1.
    return Engine::Format("{0:0.##} {1}", Lumo::ProductExtensions::NativePrice(product) / (1.0f - discount),
                          Lumo::ProductExtensions::NativeCurrency(product));
}

std::string DiscountText(const Models::Product& product) {
    const float discount = DiscountOf(product);
    // The cast drops fractions: 0.255 gives "-25%".
    return discount == 0.0f ? std::string() : Engine::Format("-{0}%", int(discount * 100.0f));
}

}
