/*
 * Writes the texts around a discounted price: the amount before the discount, and the discount as
 * a percentage. Both read the rate from the product's DiscountRate feature, a fraction such as
 * 0.5.
 */
#include "store/screens/product_price.h"

#include <algorithm>

#include "engine/core/format.h"
#include "model/product.h"

namespace Tavren::Ui::ProductExtensions {

namespace {

// 0 without one.
float DiscountOf(const Models::Product& product) {
    const auto discount = std::ranges::find(product.Features, Lumo::FeatureType::DiscountRate, &Lumo::Feature::Type);
    return discount == product.Features.end() ? 0.0f : Lumo::ValuesExtensions::As<float>(*discount);
}

}

std::string GetProductPriceWithoutDiscountText(const Models::Product& product) {
    const float discount = DiscountOf(product);
    // A rate of 1 would divide by zero below, and a higher one would give a negative price.
    if (discount >= 1.0f) return {};
    const float price = Lumo::ProductExtensions::NativePrice(product);
    // The price is already reduced: 4.99 at a rate of 0.5 was 9.98 before.
    const float before = price / (1.0f - discount);
    // As the shop writes it, "$4.99", when the amount is found in there.
    std::string text = Lumo::ProductExtensions::NativePriceText(product);
    const std::string amount = Engine::Format("{0:0.00}", price);
    if (const std::size_t place = text.find(amount); place != std::string::npos)
        return text.replace(place, amount.size(), Engine::Format("{0:0.00}", before));
    // A text such as "4,99 €" doesn't contain "4.99", so amount and currency are joined here.
    return Engine::Format("{0:0.##} {1}", before, Lumo::ProductExtensions::NativeCurrency(product));
}

std::string DiscountText(const Models::Product& product) {
    const float discount = DiscountOf(product);
    // The cast cuts off decimals: 0.125 becomes "-12%".
    return discount == 0.0f ? std::string() : Engine::Format("-{0}%", int(discount * 100.0f));
}

}
