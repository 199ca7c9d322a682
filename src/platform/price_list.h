#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/record.h"

namespace Platform {

struct ProductPrice {
    std::string Text;  // as players of the region read it: "4,99 €"
    double Amount = 0.0;
    std::string Currency;  // "EUR"
};

// What products cost in money. Each has a step, and each region its own price for every step.
struct PriceList {
    struct Product {
        std::string Id;
        std::string Name;  // on the bill
        int Step = 0;

        static void Describe(Engine::Description<Product>& type);
    };
    struct Region {
        std::vector<std::string> Regions;  // "US"
        std::string Currency;
        std::string Text;  // with a place for the amount: "${0}"
        std::vector<std::string> Steps;

        static void Describe(Engine::Description<Region>& type);
    };

    std::vector<Product> Products;
    std::vector<Region> Regions;

    static void Describe(Engine::Description<PriceList>& type);

    bool Has(std::string_view productId) const;
    std::string NameOf(std::string_view productId) const;  // its id when it has none
    // For a region without prices of its own, those of the first one. Raises an argument error for an unknown product.
    ProductPrice Find(std::string_view productId, std::string_view region) const;
};

// assets/settings/prices.json. Raises a format error for a price that isn't there or isn't a number.
PriceList ReadPriceList(const std::filesystem::path& file);

}
