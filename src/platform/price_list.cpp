/*
 * Reads the price table from JSON, checks it once and then answers lookups by product id and
 * region code. ReadPriceList does the checking: it refuses a table without regions, an amount that
 * doesn't parse and a product whose step a region lacks. Find leans on this and indexes and
 * dereferences without looking again, so a list put together by other means has to keep the same
 * rules.
 */
#include "platform/price_list.h"

#include <algorithm>

#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/format.h"
#include "engine/core/json.h"
#include "engine/core/text.h"

namespace Platform {

RECORD(PriceList::Product, "Platform.PriceList.Product, Platform") {
    type.Field("id", &PriceList::Product::Id).Field("name", &PriceList::Product::Name);
    type.Field("step", &PriceList::Product::Step);
}

RECORD(PriceList::Region, "Platform.PriceList.Region, Platform") {
    type.Field("regions", &PriceList::Region::Regions).Field("currency", &PriceList::Region::Currency);
    type.Field("text", &PriceList::Region::Text).Field("steps", &PriceList::Region::Steps);
}

RECORD(PriceList, "Platform.PriceList, Platform") {
    type.Field("products", &PriceList::Products).Field("regions", &PriceList::Regions);
}

namespace {

// Some regions write a comma before the cents.
std::optional<double> AmountOf(std::string text) {
    // "4,99" becomes "4.99" and parses as 4.99. The text is a copy, so the table keeps its comma
    // for display.
    std::ranges::replace(text, ',', '.');
    return Engine::ParseNumber(text);
}

}

bool PriceList::Has(std::string_view productId) const {
    return std::ranges::find(Products, productId, &Product::Id) != Products.end();
}

std::string PriceList::NameOf(std::string_view productId) const {
    const auto product = std::ranges::find(Products, productId, &Product::Id);
    return product != Products.end() && !product->Name.empty() ? product->Name : std::string(productId);
}

ProductPrice PriceList::Find(std::string_view productId, std::string_view region) const {
    const auto product = std::ranges::find(Products, productId, &Product::Id);
    if (product == Products.end())
        throw Engine::ArgumentException("'" + std::string(productId) + "' has no price.", "productId");
    auto prices = std::ranges::find_if(
        Regions, [&](const Region& one) { return std::ranges::find(one.Regions, region) != one.Regions.end(); });
    if (prices == Regions.end()) prices = Regions.begin();
    // With step 2 and the steps "0,99", "1,99", "4,99" the amount is "4,99": the text "{0} €"
    // turns into "4,99 €", while Amount is the number 4.99.
    const std::string& amount = prices->Steps[std::size_t(product->Step)];
    return {Engine::Format(prices->Text, amount), *AmountOf(amount), prices->Currency};
}

PriceList ReadPriceList(const std::filesystem::path& file) {
    PriceList list = Engine::FromJson<PriceList>(Engine::ReadFile(file));
    if (list.Regions.empty()) throw Engine::FormatException(file.string() + ": no region has prices.");
    for (const PriceList::Region& region : list.Regions) {
        for (const std::string& step : region.Steps)
            if (!AmountOf(step)) throw Engine::FormatException(file.string() + ": '" + step + "' is no price.");
        // Each product needs its step in each region, since Find may pair any of them: four
        // amounts allow steps 0 to 3.
        for (const PriceList::Product& product : list.Products)
            if (product.Step < 0 || std::size_t(product.Step) >= region.Steps.size())
                throw Engine::FormatException(file.string() + ": '" + product.Id + "' has no price in " +
                                              region.Currency + ".");
    }
    return list;
}

}
