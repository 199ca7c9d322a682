/*
 * Names the stored fields of the catalogue and of purchases, turns their text values into typed
 * ones, and answers questions about a product from its list of requirements. Values stay text
 * until As asks for a type, which leads to the matching Parse. The time spans all go through Span,
 * and single requirements through FindRequirement. Nothing here changes a product: WithNative
 * returns a copy.
 */
#include "model/store.h"

#include <algorithm>

#include "engine/core/text.h"
#include "model/compact_text.h"
#include "model/find_by.h"
#include "platform/purchases.h"

namespace Lumo {

namespace CompactText = Tavren::Models::CompactText;

// The value is loaded as plain text, so a malformed number or date raises only when it is first
// read as one.
RECORD(Content, "Lumo.Store.Content, Lumo.Store") {
    type.Field("type", &Content::Type).Field("value", &Content::Value);
}

RECORD(Requirement, "Lumo.Store.Requirement, Lumo.Store") {
    type.Field("type", &Requirement::Type).Field("value", &Requirement::Value);
}

RECORD(Feature, "Lumo.Store.Feature, Lumo.Store") {
    type.Field("type", &Feature::Type).Field("value", &Feature::Value);
}

// Native has no field here: it isn't part of the stored product and is attached later by
// WithNative.
RECORD(Product, "Lumo.Store.Product, Lumo.Store") {
    type.Field("productId", &Product::ProductId).Field("active", &Product::Active);
    type.Field("contents", &Product::Contents).Field("tags", &Product::Tags);
    type.Field("requirements", &Product::Requirements).Field("features", &Product::Features);
}

RECORD(Receipt, "Lumo.Store.Receipt, Lumo.Store") {
    type.Field("store", &Receipt::Store).Field("transactionId", &Receipt::TransactionId);
    type.Field("payload", &Receipt::Payload);
}

RECORD(Purchase, "Lumo.Store.Purchase, Lumo.Store") {
    type.Field("productId", &Purchase::ProductId).Field("purchasedAt", &Purchase::PurchasedAt);
    type.Field("receipt", &Purchase::Receipt).Secret();
    type.Field("owed", &Purchase::IsOwed).Field("boxes", &Purchase::Boxes);
    type.AllOrNothing();
}

namespace ValuesExtensions {

namespace {
// Being noreturn lets Parse<bool> end in a call to it without a return value. The message quotes
// the text untrimmed.
[[noreturn]] void Fail(const std::string& value, const char* wanted) {
    throw Engine::FormatException("'" + value + "' is not " + wanted + ".");
}
}

// Case and surrounding spaces don't matter, so " True " is true. Only a text of no characters
// counts as missing: blanks alone raise, and so does "1".
template <>
bool Parse<bool>(const std::string& value) {
    const std::string_view trimmed = Engine::Trim(value);
    if (value.empty() || Engine::EqualsIgnoreCase(trimmed, "false")) return false;
    if (Engine::EqualsIgnoreCase(trimmed, "true")) return true;
    Fail(value, "true or false");
}

// Reads through CompactText, unlike the 64-bit version below, so don't assume that both accept the
// same forms.
template <>
int Parse<int>(const std::string& value) {
    return value.empty() ? 0 : CompactText::ParseInt(value);
}

// A text that is there but isn't a number raises, so a 0 means either a written zero or a missing
// value.
template <>
std::int64_t Parse<std::int64_t>(const std::string& value) {
    if (value.empty()) return 0;
    const std::optional<std::int64_t> number = Engine::ParseInteger(value);
    if (!number) Fail(value, "a whole number");
    return *number;
}

template <>
double Parse<double>(const std::string& value) {
    if (value.empty()) return 0.0;
    const std::optional<double> number = Engine::ParseNumber(value);
    if (!number) Fail(value, "a number");
    return *number;
}

// Read as a double and then narrowed, which can round: 16777217 becomes 16777216.
template <>
float Parse<float>(const std::string& value) {
    return float(Parse<double>(value));
}

// Returned untouched; spaces are kept, unlike with flags and dates.
template <>
std::string Parse<std::string>(const std::string& value) {
    return value;
}

template <>
Engine::DateTime Parse<Engine::DateTime>(const std::string& value) {
    return value.empty() ? Engine::DateTime() : Engine::ParseDateTime(Engine::Trim(value));
}

}

namespace ProductExtensions {

namespace {

using enum RequirementType;

// The first requirement in any of the three units decides, in the product's own order. They aren't
// added up: 2 hours followed by 30 minutes gives 2 hours. The types must be passed as minutes,
// hours, days, since the position sets the unit and a swap would still compile.
Engine::Duration Span(const Product& product, RequirementType minutes, RequirementType hours, RequirementType days) {
    for (const Requirement& requirement : product.Requirements) {
        if (requirement.Type == minutes) return Engine::Duration::FromMinutes(ValuesExtensions::As<int>(requirement));
        if (requirement.Type == hours) return Engine::Duration::FromHours(ValuesExtensions::As<int>(requirement));
        if (requirement.Type == days) return Engine::Duration::FromDays(ValuesExtensions::As<int>(requirement));
    }
    // A caller can't tell this from a written 0.
    return {};
}

}

// Others may share the original, so it keeps its old Native. A null pointer gives a copy without a
// platform product.
std::shared_ptr<const Product> WithNative(const Product& product,
                                          std::shared_ptr<const Platform::PlatformProduct> native) {
    auto copy = std::make_shared<Product>(product);
    copy->Native = std::move(native);
    return copy;
}

// Goes by the requirements and not by Native, so it holds even before a platform product is
// attached.
bool AnyNativeType(const Product& product) {
    return FindRequirement(product, Consumable) || FindRequirement(product, NonConsumable);
}

std::string NativePriceText(const Product& product) {
    return product.Native ? product.Native->PriceText : std::string();
}

// A float can't hold a price such as 4.99 exactly; show NativePriceText instead.
float NativePrice(const Product& product) {
    return product.Native ? float(product.Native->Price) : 0.0f;
}

std::string NativeCurrency(const Product& product) {
    return product.Native ? product.Native->Currency : std::string();
}

// The pointer leads into the product's own list, so it is valid only while the product lives and
// that list is unchanged.
const Requirement* FindRequirement(const Product& product, RequirementType type) {
    return Tavren::Models::FindBy(product.Requirements, &Requirement::Type, type);
}

// The old Rollback type isn't among the three, so it has no effect here.
Engine::Duration Rollback(const Product& product) {
    return Span(product, RollbackMinutes, RollbackHours, RollbackDays);
}

Engine::Duration Duration(const Product& product) {
    return Span(product, DurationMinutes, DurationHours, DurationDays);
}

// Gives only the gap; how long the product shows is a separate requirement, read by Duration.
Engine::Duration Recurring(const Product& product) {
    return Span(product, RecurringMinutes, RecurringHours, RecurringDays);
}

Engine::Duration DeleteAfter(const Product& product) {
    return Span(product, DeleteAfterMinutes, DeleteAfterHours, DeleteAfterDays);
}

}

}
