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
    if (discount >= 1.0f) return {};
    const float price = Lumo::ProductExtensions::NativePrice(product) / (1.0f - discount);
    // Written like the price beside it: "$7.68" with "$4.99".
    std::string text = Lumo::ProductExtensions::NativePriceText(product);
    const std::size_t begin = text.find_first_of("0123456789");
    if (begin == std::string::npos)
        return Engine::Format("{0:0.##} {1}", price, Lumo::ProductExtensions::NativeCurrency(product));
    const std::size_t end = text.find_last_of("0123456789") + 1;
    const char point = end - begin > 3 ? text[end - 3] : '0';
    const bool hasCents = point == '.' || point == ',';
    std::string amount = Engine::Format(hasCents ? "{0:0.00}" : "{0:0}", price);
    std::ranges::replace(amount, '.', point);
    return text.replace(begin, end - begin, amount);
}

std::string DiscountText(const Models::Product& product) {
    const float discount = DiscountOf(product);
    return discount == 0.0f ? std::string() : Engine::Format("-{0}%", int(discount * 100.0f));
}

}
