/*
 * Translates the store's products, which describe their contents, tags and custom features in
 * words, into the game's own types. Contents become a satchel of what is granted, and the satchel
 * becomes pockets, one for each item to show; requirements become a price. A product may hold
 * cards of a car not chosen yet: they travel under a placeholder id until ApplyDynamics writes a
 * real car into a copy, so call that before the satchel is granted. The time functions work from
 * the clock at the moment of the call.
 */
#include "model/product.h"

#include <algorithm>

#include "framework/user_service.h"
#include "model/compact_text.h"
#include "model/find_by.h"

namespace Tavren::Models {

namespace {
constexpr std::string_view BoxWord = "box";
constexpr std::string_view NoAdsWord = "noAds";
constexpr std::string_view CarWord = "car";
constexpr std::string_view DynamicCarWord = "dynamicCar";
constexpr std::string_view OfferTypePrefix = "offerType:";
constexpr std::string_view IconIndexPrefix = "iconIndex:";
}

RECORD(Satchel, "Tavren.Models.Meta.Satchel, Tavren.Models") {
    type.Field("collectables", &Satchel::Collectables).Field("boxes", &Satchel::Boxes);
    type.Field("cars", &Satchel::Cars).Field("specials", &Satchel::Specials);
}

RECORD(Subtract, "Tavren.Models.Meta.Subtract, Tavren.Models") {
    type.Field("collectables", &Subtract::Collectables);
}

RECORD(Pocket, "Tavren.Models.Meta.Pocket, Tavren.Models") {
    // The document calls Value "count", so the key has to stay even if the field is renamed.
    type.Field("type", &Pocket::Type).Field("count", &Pocket::Value).Field("collectable", &Pocket::Collectable);
    type.Field("boxId", &Pocket::BoxId).Field("carId", &Pocket::CarId).Field("specialType", &Pocket::SpecialType);
}

RECORD(DynamicCar, "Tavren.Models.Meta.DynamicCar, Tavren.Models") {
    type.Field("id", &DynamicCar::Id).Field("expiresAt", &DynamicCar::ExpiresAt);
}

RECORD(StoreWrapper, "Tavren.Models.Params.StoreWrapper, Tavren.Models") {
    type.Field("default", &StoreWrapper::Products);
}

namespace ProductExtensions {

namespace {

// What stands behind the prefix in the first custom feature that has it.
std::string FeatureBehind(const Product& product, std::string_view prefix) {
    // The first match wins and later ones are ignored. For the prefix "iconIndex:", the value
    // "iconIndex:3" gives "3"; without a match the text is empty.
    for (const Feature& feature : product.Features)
        if (feature.Type == FeatureType::CustomValue && feature.Value.starts_with(prefix))
            return Engine::Replace(feature.Value, prefix, "");
    return {};
}

// How often each text occurs, in the order of first appearance.
std::vector<std::pair<std::string, int>> Counted(const std::vector<std::string>& texts) {
    // A list that is searched each time, rather than a map, keeps the order: a, b, a becomes a
    // with 2, then b with 1.
    std::vector<std::pair<std::string, int>> counts;
    for (const std::string& text : texts) {
        const auto known = FindBy(counts, &std::pair<std::string, int>::first, text);
        if (!known)
            counts.emplace_back(text, 1);
        else
            ++known->second;
    }
    return counts;
}

}

std::vector<TagType> AsTypedTags(const Product& product) {
    std::vector<TagType> tags;
    for (const std::string& tag : product.Tags)
        if (const auto known = CompactText::FindEnum<TagType>(tag)) tags.push_back(*known);
    return tags;
}

// All the given tags must be there, not just one. A product without tags fails even when none are
// asked for.
bool Has(const Product& product, std::initializer_list<TagType> tags) {
    const std::vector<TagType> typed = AsTypedTags(product);
    return !product.Tags.empty() &&
           std::ranges::all_of(tags, [&](TagType tag) { return std::ranges::find(typed, tag) != typed.end(); });
}

// A name that isn't known counts as Unknown. The enum is written with Models:: because this
// function hides its name inside the namespace.
Models::OfferType OfferType(const Product& product) {
    return CompactText::FindEnum<Models::OfferType>(FeatureBehind(product, OfferTypePrefix))
        .value_or(Models::OfferType::Unknown);
}

int IconIndex(const Product& product) {
    const auto index = Engine::ParseInteger(FeatureBehind(product, IconIndexPrefix));
    // The range is checked before the cast, which would otherwise turn 4294967299 into 3. Anything
    // unreadable or too large falls back to 0.
    return index && *index >= INT32_MIN && *index <= INT32_MAX ? int(*index) : 0;
}

Satchel AsSatchel(const Product& product) {
    Satchel satchel;
    std::vector<Collectable> collectables;
    const auto addCards = [&](std::string_view carId, int count) {
        // Each card is an entry of its own. The check matters because a negative count would
        // become an enormous size.
        if (count > 0) satchel.Cars.insert(satchel.Cars.end(), std::size_t(count), std::string(carId));
    };
    // The fixed words are tried first, then the names of the collectables. A type that matches
    // none of them is skipped without an error.
    for (const Content& content : product.Contents) {
        if (content.Type == BoxWord) {
            satchel.Boxes.push_back(content.Value);
        } else if (content.Type == CarWord) {
            const std::vector<std::string> parts = Engine::Split(content.Value, ':');
            // "mini:5" adds five entries of "mini". A value without a colon adds nothing.
            if (parts.size() >= 2) addCards(parts[0], CompactText::ParseInt(parts[1]));
        } else if (content.Type == DynamicCarWord) {
            // The placeholder word stands in for the car id here, and AsPockets looks for the same
            // word to tell these cards from those of real cars.
            addCards(DynamicCarWord, Lumo::ValuesExtensions::As<int>(content));
            satchel.Specials.push_back(SpecialType::DynamicCar);
        } else if (content.Type == NoAdsWord) {
            satchel.Specials.push_back(SpecialType::NoAds);
        } else if (const auto type = CompactText::FindEnum<CollectableType>(content.Type)) {
            collectables.push_back({*type, Lumo::ValuesExtensions::As<int>(content)});
        }
    }
    satchel.Collectables = CompositeCollectable(collectables);
    return satchel;
}

// Only hard and soft requirements make up the price; other requirements are passed over, so a
// product may end up with an empty one.
Subtract AsSubtract(const Product& product) {
    std::vector<Collectable> prices;
    for (const Requirement& requirement : product.Requirements) {
        if (requirement.Type == RequirementType::HardValue)
            prices.push_back({CollectableType::Hard, Lumo::ValuesExtensions::As<int>(requirement)});
        else if (requirement.Type == RequirementType::SoftValue)
            prices.push_back({CollectableType::Soft, Lumo::ValuesExtensions::As<int>(requirement)});
    }
    return {CompositeCollectable(prices)};
}

std::vector<Pocket> AsPockets(const Satchel& satchel) {
    std::vector<Pocket> pockets;
    for (const auto& [boxId, count] : Counted(satchel.Boxes))
        pockets.push_back({.Type = PocketType::Box, .Value = count, .BoxId = boxId});
    // Cards under the placeholder get no car pocket. Their number is kept for the special pocket
    // below: two cards of "mini" and three placeholders show as a car pocket with 2 and a special
    // pocket with 3.
    int dynamicCards = 0;
    for (const auto& [carId, count] : Counted(satchel.Cars)) {
        if (carId == DynamicCarWord)
            dynamicCards = count;
        else
            pockets.push_back({.Type = PocketType::Car, .Value = count, .CarId = carId});
    }
    // Value stays 0 here, since the amount is inside the collectable.
    for (const Collectable& collectable : satchel.Collectables)
        pockets.push_back({.Type = PocketType::Collectable, .Collectable = collectable});
    for (const SpecialType special : satchel.Specials)
        pockets.push_back({.Type = PocketType::Special,
                           .Value = special == SpecialType::DynamicCar ? dynamicCards : 0,
                           .SpecialType = special});
    return pockets;
}

// The grade follows from the look of the offer alone; the car itself isn't consulted.
GradeType AsGradeType(const Product& product) {
    switch (OfferType(product)) {
        case Models::OfferType::Epic1:
            return GradeType::Epic;
        case Models::OfferType::Legendary1:
            return GradeType::Legendary;
        default:
            return GradeType::Common;
    }
}

Shared<Product> ApplyDynamics(const Product& product, std::string_view carId) {
    // Works on a copy, so that others who hold the product still see the placeholder.
    auto copy = std::make_shared<Product>(product);
    for (Content& content : copy->Contents) {
        if (content.Type != DynamicCarWord) continue;
        // Read before the content is overwritten on the next line. An amount of 5 for the car
        // "mini" becomes the type "car" with the value "mini:5", the form that AsSatchel splits.
        const int count = Lumo::ValuesExtensions::As<int>(content);
        content = {std::string(CarWord), std::string(carId) + ":" + std::to_string(count)};
    }
    return copy;
}

// Windows repeat from the moment the player came: open for the duration, then closed for the
// recurring time. With 2 hours open and 22 closed, a player who came 49 hours ago is in the window
// that began at hour 48 and has 1 hour left; at hour 51 the result is minus 1 hour. The service
// must have a user, since its latest record is read without a check.
Engine::Duration TimeLeft(const Product& product, const Lumo::IUserService& userService) {
    const Engine::DateTime now = Engine::Clock::Now();
    const Engine::DateTime createdAt = Engine::DateTime::FromUnixSeconds(userService.Latest()->CreatedAt).ToLocal();
    const Engine::Duration duration = Lumo::ProductExtensions::Duration(product);
    const Engine::Duration period = duration + Lumo::ProductExtensions::Recurring(product);
    // How many whole periods have passed since the player came.
    const std::int64_t count = period.Ticks == 0 ? 0 : (now - createdAt).Ticks / period.Ticks;
    // Division truncates towards zero, so a creation time less than a period ahead gives a count
    // of 0 and a start later than now, which the next step moves back by one period.
    const Engine::DateTime start = createdAt + Engine::Duration{count * period.Ticks};
    // The clock may have been ahead when the player came.
    return (start > now ? start - period : start) + duration - now;
}

Engine::Duration NextAvailableIn(const Product& product, const List<Purchase>& purchases) {
    const Engine::Duration rollback = Lumo::ProductExtensions::Rollback(product);
    Shared<Purchase> latest;
    // The list needs no particular order, because the latest purchase of this product is picked by
    // its time.
    for (const Shared<Purchase>& purchase : purchases)
        if (purchase->ProductId == product.ProductId && (!latest || purchase->PurchasedAt > latest->PurchasedAt))
            latest = purchase;
    if (!latest || rollback == Engine::Duration()) return {};
    // Bought 2 hours ago with a rollback of 5 hours, it leaves 3 hours; once the rollback has
    // passed, the result stays at zero.
    return std::max(Engine::Duration(), rollback - (Engine::Clock::Now() - latest->PurchasedAt));
}

}

// Only the first collectable of a price is returned. The check comes first because an empty price
// has no element to read.
Collectable SubtractExtensions::AsPrimary(const Subtract& subtract) {
    return subtract.Collectables.Empty() ? Collectable() : *subtract.Collectables.begin();
}

TagType TagTypeExtensions::AsTagType(CollectableType type) {
    switch (type) {
        case CollectableType::Soft:
            return TagType::Soft;
        case CollectableType::Nitro:
            return TagType::Nitro;
        case CollectableType::Tickets:
            return TagType::Tickets;
        // Both kinds of dice share one section, and collectables without a case of their own land
        // in the one for hard currency.
        case CollectableType::SimpleDice:
        case CollectableType::MagicDice:
            return TagType::Dice;
        case CollectableType::Keys:
            return TagType::Keys;
        default:
            return TagType::Hard;
    }
}

TagType DisplayTypeExtensions::AsTagType(DisplayType displayType) {
    switch (displayType) {
        case DisplayType::Shop:
            return TagType::Shop;
        case DisplayType::Right:
            return TagType::Right;
        case DisplayType::Left:
            return TagType::Left;
        case DisplayType::Entry:
            return TagType::Entry;
        case DisplayType::Hints:
            return TagType::Hint;
        case DisplayType::Loose:
            return TagType::Loose;
        case DisplayType::Dynamic:
            return TagType::Dynamic;
    }
    // Reached only by a value outside the enum. Without a default case, a compiler can warn when a
    // new display type is forgotten above.
    throw Engine::ArgumentOutOfRangeException("displayType");
}

}
