#include <algorithm>
#include <set>

#include "data_rules/rules.h"
#include "engine/core/text.h"
#include "model/compact_text.h"
#include "model/product.h"
#include "model/store.h"

using namespace Tavren::Models;

namespace Tavren::Data {

namespace {

bool HasRequirement(const Lumo::Product& product, Lumo::RequirementType type) {
    return std::ranges::any_of(product.Requirements, [&](const auto& one) { return one.Type == type; });
}

int HardOf(const Lumo::Product& product) {
    return ProductExtensions::AsSatchel(product).Collectables.Safe(CollectableType::Hard);
}

// One value that can't be read keeps the whole shop empty.
bool IsReadable(const Lumo::Requirement& requirement) {
    using enum Lumo::RequirementType;
    try {
        switch (requirement.Type) {
            case StartDate:
            case EndDate:
                Engine::ParseDateTime(requirement.Value);
                return true;
            case Consumable:
            case NonConsumable:
            case Ads:
            case Free:
            case Dependency:
            case CustomValue:
            case Rollback:
                return true;
            default:
                CompactText::ParseInt(requirement.Value);
                return true;
        }
    } catch (const Engine::Error&) {
        return false;
    }
}

bool IsReadable(const Lumo::Feature& feature) {
    using enum Lumo::FeatureType;
    return (feature.Type != ProfitRate && feature.Type != DiscountRate) || Engine::ParseNumber(feature.Value);
}

void CheckProduct(Findings& findings, const Lumo::Product& product) {
    const auto require = [&](bool holds, const std::string& problem) {
        findings.Require(holds, &product, "the product '" + product.ProductId + "' " + problem);
    };
    require(!product.Contents.empty(), "holds nothing.");
    require(!product.Requirements.empty(), "has no price.");
    std::set<Lumo::RequirementType> types;
    for (const auto& requirement : product.Requirements) {
        require(types.insert(requirement.Type).second, "has two requirements of one type.");
        findings.Need(IsReadable(requirement), &product,
                      "the product '" + product.ProductId + "' has the " + Engine::EnumText(requirement.Type) + " '" +
                          requirement.Value + "', which can't be read.");
    }
    for (const Lumo::Feature& feature : product.Features)
        findings.Need(IsReadable(feature), &product,
                      "the product '" + product.ProductId + "' has the " + Engine::EnumText(feature.Type) + " '" +
                          feature.Value + "', which can't be read.");
    for (const std::string& tag : product.Tags) {
        const auto names = EnumNamesOf(TagType{});
        require(std::ranges::any_of(names, [&](const auto& name) { return Engine::EqualsIgnoreCase(name.Name, tag); }),
                "has the tag '" + tag + "', which means nothing.");
    }
    const Satchel satchel = ProductExtensions::AsSatchel(product);
    for (const std::string& box : satchel.Boxes)
        require(HasBox(findings.Data, box), "holds '" + box + "', which is no box.");
    for (const std::string& car : satchel.Cars)
        require(car == "dynamicCar" || HasCar(findings.Data, car), "holds '" + car + "', which is no car.");
    const bool isOffer = ProductExtensions::Has(product, {TagType::Offer});
    require(!isOffer || ProductExtensions::OfferType(product) != OfferType::Unknown, "is an offer without a look.");
    if (ProductExtensions::Has(product, {TagType::Shop}) && !isOffer)
        require(product.Tags.size() >= 2 && product.Tags[0] == "shop", "needs 'shop' and its section as first tags.");
}

}

void CheckStore(Findings& findings) {
    const StoreWrapper& store = *findings.Data.Params->Store;
    std::set<std::string> ids;
    int withoutAds = 0;
    int gemPacks = 0;
    int triples = 0;
    int keys = 0;
    bool hasNitroPack = false;
    int previousGems = 0;
    for (const Shared<Lumo::Product>& product : store.Products) {
        CheckProduct(findings, *product);
        findings.Require(ids.insert(product->ProductId).second, product.get(), "this product is listed twice.");
        withoutAds += ProductExtensions::Has(*product, {TagType::Ads}) ? 1 : 0;
        triples += ProductExtensions::Has(*product, {TagType::Triple}) ? 1 : 0;
        keys += ProductExtensions::Has(*product, {TagType::Keys}) ? 1 : 0;
        hasNitroPack |= ProductExtensions::Has(*product, {TagType::Nitro, TagType::Extra}) &&
                        HasRequirement(*product, Lumo::RequirementType::Consumable);
        if (!ProductExtensions::Has(*product, {TagType::Hard}) || ProductExtensions::Has(*product, {TagType::Extra}))
            continue;
        ++gemPacks;
        findings.Require(HardOf(*product) > previousGems, product.get(), "the gem packs don't ascend.");
        previousGems = HardOf(*product);
    }
    findings.Require(withoutAds == 2, &store, "exactly two products are tagged 'ads'.");
    findings.Require(gemPacks >= 2 && triples >= 1, &store,
                     "the offer for missing gems needs two gem packs and a 'triple'.");
    findings.Require(keys >= 1 && keys <= 3, &store, "the offer for missing keys shows one to three products.");
    findings.Require(hasNitroPack, &store, "no nitro is sold for money ('nitro' and 'extra').");
}

}
