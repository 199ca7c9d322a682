/*
 * Holds the shop's products against the rules of the game, and works out whether keys sold for
 * gems bring too many gems back. CheckStore goes over the products once: CheckProduct judges each
 * alone, while counters gather what only the whole list can show, such as the number of gem packs.
 * CheckKeysForGems comes last and covers the daily deals too, with an average worked out from
 * hunts, boxes and leagues. A broken rule goes into the shared Findings and the check goes on;
 * requirements and features that can't be read also count as dead ends.
 */
#include <algorithm>
#include <cmath>
#include <set>

#include "data_rules/rules.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "model/box.h"
#include "model/compact_text.h"
#include "model/daily.h"
#include "model/find_by.h"
#include "model/hunt.h"
#include "model/product.h"
#include "model/progress.h"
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
    // The parsed value is dropped; what counts is whether the parser raises an error. The types
    // with a case of their own below the dates pass unread, and a type without a case must get
    // through ParseInt, so a new one falls under the strict rule at first.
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

bool IsPrice(const Lumo::Requirement& requirement) {
    using enum Lumo::RequirementType;
    switch (requirement.Type) {
        case HardValue:
        case SoftValue:
            // A text that is no number counts as 0 and is no price, just like '0' itself; '250' is
            // one.
            return Engine::ParseInteger(requirement.Value).value_or(0) > 0;
        case Consumable:
        case NonConsumable:
        case Ads:
        case Free:
            return true;
        default:
            return false;
    }
}

bool GivesAnything(const Lumo::Content& content) {
    // The content is put into a product of its own, so that AsSatchel can convert it and a full
    // content next to it can't hide an empty one.
    const Satchel satchel = ProductExtensions::AsSatchel({.Contents = {content}});
    return !satchel.Boxes.empty() || !satchel.Cars.empty() ||
           std::ranges::find(satchel.Specials, SpecialType::NoAds) != satchel.Specials.end() ||
           std::ranges::any_of(satchel.Collectables, [](const Collectable& one) { return one.Amount > 0; });
}

void CheckProduct(Findings& findings, const Lumo::Product& product) {
    const auto require = [&](bool holds, const std::string& problem) {
        findings.Require(holds, &product, "the product '" + product.ProductId + "' " + problem);
    };
    require(!product.Contents.empty(), "holds nothing.");
    for (const Lumo::Content& content : product.Contents)
        require(GivesAnything(content), "holds nothing of '" + content.Type + "'.");
    require(std::ranges::any_of(product.Requirements, IsPrice), "has no price.");
    std::set<Lumo::RequirementType> types;
    for (const auto& requirement : product.Requirements) {
        // second is false when the type was in the set already, so two start dates give one
        // problem and three give two.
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
    // Upper and lower case matter for 'shop' here, unlike in the check of the tags above. The
    // second tag is needed because KeysOf, for the texts, builds the key of the section's title
    // from it.
    if (ProductExtensions::Has(product, {TagType::Shop}) && !isOffer)
        require(product.Tags.size() >= 2 && product.Tags[0] == "shop", "needs 'shop' and its section as first tags.");
}

float Middle(int min, int max) {
    // Both become floats before the sum, so large values can't overflow an int, and 1 and 2 give
    // 1.5.
    return (float(min) + float(max)) * 0.5f;
}

// On average, before the league's bonus.
float GemsOf(const ParamsWrapper& params, HuntBoxType role) {
    float gems = 0.0f;
    int boxes = 0;
    for (const Shared<HuntValues>& value : params.Hunts->Values) {
        const auto box = FindBy(params.Boxes->Boxes, &Box::Id, value->Id);
        if (!box || value->Type != role) continue;
        // Counted before its ranges are looked at, so a box without gems lowers the average: one
        // with 10 to 20 gems and one with none give 15 / 2 = 7.5. Values without a box are left
        // out altogether.
        ++boxes;
        for (const BoxCollectable& range : box->Collectables)
            if (range.Type == CollectableType::Hard) gems += Middle(range.Min, range.Max);
    }
    return gems / float(std::max(boxes, 1));
}

// What a key brings back in gems, with the bonus of the league that pays most.
float GemsOfKey(const ParamsWrapper& params) {
    const HuntSettings& settings = *params.Hunts->Settings;
    float idols = 0.0f;
    float others = float(settings.KeysTargetCount);
    if (settings.Type == HuntType::Idols) {
        idols = float(settings.IdolsSteps.size());
        // From here on, others counts the boxes opened without finding an idol. Each step adds the
        // middle of Min and Max - 1, less the idol's own box, halved: 3 to 6 gives (4 - 1) * 0.5 =
        // 1.5. The inner max keeps the upper end from falling below Min when both are equal.
        others = 0.0f;
        // Half of them are open when the idol is found.
        for (const HuntStep& step : settings.IdolsSteps)
            others += (Middle(step.Min, std::max(step.Min, step.Max - 1)) - 1.0f) * 0.5f;
    }
    float bonus = 1.0f;
    for (const Shared<League>& league : params.Progress->Leagues)
        bonus = std::max(bonus, league->SoftFactor);
    const float gems = idols * GemsOf(params, HuntBoxType::Idol) + others * GemsOf(params, HuntBoxType::Base) +
                       GemsOf(params, HuntBoxType::Special);
    // The gems of a whole hunt are spread over the keys it takes. Without idols, with 10 boxes of
    // 2 gems on average, 30 gems from the special role, no bonus and 1 key a box, that is (20 +
    // 30) / 10 = 5 gems a key.
    return gems * bonus / ((idols + others) * float(settings.OpenBoxKeysAmount));
}

// Whoever gets most of the gems back buys keys again and again, and wins every race with what else is in the boxes.
void CheckKeysForGems(Findings& findings) {
    const ParamsWrapper& params = *findings.Data.Params;
    const float gemsOfKey = GemsOfKey(params);
    const auto check = [&](const void* row, int keys, int gems) {
        // What holds no keys or costs no gems isn't judged, which also keeps the division below
        // from a zero.
        if (keys == 0 || gems == 0) return;
        const float share = float(keys) * gemsOfKey / float(gems);
        // 10 keys that bring 2 gems each, sold for 50 gems, make a share of 0.4 and pass; for 25
        // gems it is 0.8, reported as 80 %. Exactly half is reported as well.
        findings.Require(share < 0.5f, row,
                         Engine::Format("these keys bring back {0} % of their gems.", std::lround(share * 100.0f)));
    };
    for (const Shared<Lumo::Product>& product : params.Store->Products)
        check(product.get(), ProductExtensions::AsSatchel(*product).Collectables.Safe(CollectableType::Keys),
              ProductExtensions::AsSubtract(*product).Collectables.Safe(CollectableType::Hard));
    // A deal may lack a reward, or have one without a collectable, so both are tested before the
    // type is read.
    for (const List<DailyPoolValue>& pool : DailyExtensions::AsPoolValues(*params.Daily))
        for (const Shared<DailyPoolValue>& deal : pool)
            if (deal->PriceType == PriceType::Hard && deal->Reward && deal->Reward->Collectable &&
                deal->Reward->Collectable->Type == CollectableType::Keys)
                check(deal.get(), deal->Reward->Collectable->Amount, deal->PriceValue);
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
        // Only gem packs get past this line. The tallies above have to stay in front of it, or
        // products without the Hard tag would go uncounted.
        if (!ProductExtensions::Has(*product, {TagType::Hard}) || ProductExtensions::Has(*product, {TagType::Extra}))
            continue;
        ++gemPacks;
        // The order of the list matters, and equal packs break the rule: of 100, 500 and 500 the
        // third is reported. As previousGems starts at 0, the first pack must hold some gems.
        findings.Require(HardOf(*product) > previousGems, product.get(), "the gem packs don't ascend.");
        previousGems = HardOf(*product);
    }
    findings.Require(withoutAds == 2, &store, "exactly two products are tagged 'ads'.");
    findings.Require(gemPacks >= 2 && triples >= 1, &store,
                     "the offer for missing gems needs two gem packs and a 'triple'.");
    findings.Require(keys >= 1 && keys <= 3, &store, "the offer for missing keys shows one to three products.");
    findings.Require(hasNitroPack, &store, "no nitro is sold for money ('nitro' and 'extra').");
    CheckKeysForGems(findings);
}

}
