#pragma once

#include <optional>
#include <span>

#include "engine/core/record.h"
#include "model/forward.h"

namespace Platform {
struct PlatformProduct;
}

// The store's catalogue. Every rule about a product is data on the product itself: what it costs, when it shows, how
// often it can be bought.
namespace Lumo {

// Durations are whole numbers in the unit that the name says. Of several requirements of one kind the first counts.
enum class RequirementType {
    Session,  // the last session in which it shows
    Level,    // the last level
    StartDate,
    EndDate,
    StockLimit,
    HardValue,  // prices
    SoftValue,
    Consumable,  // for real money, again and again
    NonConsumable,
    Ads,  // the placement of the advertisement that pays for it
    Free,
    Dependency,       // the product that must have been bought before
    RollbackMinutes,  // hidden for so long after a purchase
    RollbackHours,
    RollbackDays,
    DurationMinutes,  // shown for so long after the player came
    DurationHours,
    DurationDays,
    RecurringMinutes,  // and again after such a gap
    RecurringHours,
    RecurringDays,
    DeleteAfterMinutes,  // when its purchases are forgotten
    DeleteAfterHours,
    DeleteAfterDays,
    CustomValue,
    Rollback,  // only in old documents; means nothing
};
ENUM_NAMES(RequirementType, Session, Level, StartDate, EndDate, StockLimit, HardValue, SoftValue, Consumable,
           NonConsumable, Ads, Free, Dependency, RollbackMinutes, RollbackHours, RollbackDays, DurationMinutes,
           DurationHours, DurationDays, RecurringMinutes, RecurringHours, RecurringDays, DeleteAfterMinutes,
           DeleteAfterHours, DeleteAfterDays, CustomValue, Rollback)

enum class FeatureType { MostPopular, BestOffer, LimitedOffer, ProfitRate, DiscountRate, CustomValue };
ENUM_NAMES(FeatureType, MostPopular, BestOffer, LimitedOffer, ProfitRate, DiscountRate, CustomValue)

// One thing that a product grants. The game knows the words.
struct Content {
    std::string Type;
    std::string Value;

    static void Describe(Engine::Description<Content>& type);
};

struct Requirement {
    RequirementType Type = RequirementType::Session;
    std::string Value;

    static void Describe(Engine::Description<Requirement>& type);
};

struct Feature {
    FeatureType Type = FeatureType::MostPopular;
    std::string Value;

    static void Describe(Engine::Description<Feature>& type);
};

struct Product {
    std::string ProductId;  // the platform's too, when it is sold for real money
    bool Active = false;
    std::vector<Content> Contents;
    std::vector<std::string> Tags;  // compared in any case
    std::vector<Requirement> Requirements;
    std::vector<Feature> Features;
    std::shared_ptr<const Platform::PlatformProduct> Native;  // null where the platform doesn't sell it; never written

    static void Describe(Engine::Description<Product>& type);
};

// The platform's proof of a purchase. Keep it out of log lines.
struct Receipt {
    std::string Store;  // "Android"
    std::string TransactionId;
    std::string Payload;

    static void Describe(Engine::Description<Receipt>& type);
};

struct Purchase {
    std::string ProductId;
    Engine::DateTime PurchasedAt;
    std::shared_ptr<const Lumo::Receipt> Receipt;  // only for real money
    bool IsOwed = false;                           // its contents haven't been granted yet
    std::vector<std::string> Boxes;                // owed ones in saved games of earlier versions

    static void Describe(Engine::Description<Purchase>& type);
};

// The value of a content, a requirement or a feature as a flag, a number, a date or a text. A missing one gives false,
// 0 or no text; one of another form raises a format error.
namespace ValuesExtensions {
template <class T>
T Parse(const std::string& value) = delete;
template <>
bool Parse<bool>(const std::string& value);
template <>
int Parse<int>(const std::string& value);
template <>
std::int64_t Parse<std::int64_t>(const std::string& value);
template <>
float Parse<float>(const std::string& value);
template <>
double Parse<double>(const std::string& value);
template <>
std::string Parse<std::string>(const std::string& value);
template <>
Engine::DateTime Parse<Engine::DateTime>(const std::string& value);

template <class T, class Provider>
T As(const Provider& provider) {
    return Parse<T>(provider.Value);
}
}

namespace ProductExtensions {
std::shared_ptr<const Product> WithNative(const Product& product,
                                          std::shared_ptr<const Platform::PlatformProduct> native);
bool AnyNativeType(const Product& product);           // sold for real money
std::string NativePriceText(const Product& product);  // "$4.99"; empty without a platform product
float NativePrice(const Product& product);            // 0 without one
std::string NativeCurrency(const Product& product);   // "USD"
// The first requirement of the type, or null.
const Requirement* FindRequirement(const Product& product, RequirementType type);
// Zero where the product says nothing.
Engine::Duration Rollback(const Product& product);
Engine::Duration Duration(const Product& product);
Engine::Duration Recurring(const Product& product);
Engine::Duration DeleteAfter(const Product& product);
}

}
