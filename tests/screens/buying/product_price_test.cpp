#include "screens/buying/product_price.h"

#include <gtest/gtest.h>

#include "engine/core/json.h"
#include "model/product.h"
#include "platform/purchases.h"

namespace {

TEST(ProductPrice, OldPriceIsThatBeforeTheDiscount) {
    const struct {
        std::string Discount;
        double Price;
        std::string Before;
    } cases[] = {{"0.25", 3.0, "4 USD"}, {"0.35", 4.99, "7.68 USD"}, {"0", 0.5, "0.5 USD"}, {"1", 4.99, ""}};
    for (const auto& [discount, price, before] : cases) {
        const auto offer = Engine::FromJson<Tavren::Models::Product>(
            R"({"productId": "kit", "features": [{"type": "discount_rate", "value": ")" + discount + R"("}]})");
        const auto native = std::make_shared<const Platform::PlatformProduct>(
            Platform::PlatformProduct{.Price = price, .Currency = "USD"});
        EXPECT_EQ(Tavren::Ui::ProductExtensions::GetProductPriceWithoutDiscountText(
                      *Lumo::ProductExtensions::WithNative(offer, native)),
                  before);
    }
}

}
