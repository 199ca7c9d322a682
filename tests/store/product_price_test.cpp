#include "store/screens/product_price.h"

#include <gtest/gtest.h>

#include "engine/core/json.h"
#include "model/product.h"
#include "platform/purchases.h"

namespace {

// Beside the price of today, which the device's shop writes as its country does.
TEST(ProductPrice, OldPricesAreWrittenLikeNewOnes) {
    const auto offer = Engine::FromJson<Tavren::Models::Product>(
        R"({"productId": "kit", "features": [{"type": "discount_rate", "value": "0.35"}]})");
    const struct {
        Platform::PlatformProduct Sold;
        std::string Before;
    } cases[] = {{{.PriceText = "$4.99", .Price = 4.99, .Currency = "USD"}, "$7.68"},
                 {{.PriceText = "4,99 €", .Price = 4.99, .Currency = "EUR"}, "7,68 €"},
                 {{.PriceText = "R$ 24,90", .Price = 24.9, .Currency = "BRL"}, "R$ 38,31"},
                 {{.PriceText = "¥800", .Price = 800, .Currency = "JPY"}, "¥1231"},
                 {{.PriceText = "", .Price = 4.99, .Currency = "USD"}, "7.68 USD"}};
    for (const auto& [sold, before] : cases) {
        const auto native = std::make_shared<const Platform::PlatformProduct>(sold);
        EXPECT_EQ(Tavren::Ui::ProductExtensions::GetProductPriceWithoutDiscountText(
                      *Lumo::ProductExtensions::WithNative(offer, native)),
                  before);
    }
}

}
