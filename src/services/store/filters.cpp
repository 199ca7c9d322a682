/*
 * Judges products by looking up their requirements by type and comparing the values with what each
 * filter was made with. Find gives the first match or null, and ValueOf and DateOf turn that into
 * an optional, so a filter can tell a missing requirement from a present one. Limits let a product
 * without the requirement pass, while the filters for ways of paying need it to be there.
 * CompositeFilter runs a list of such filters in order and stops at the first refusal.
 */
#include "services/store/filters.h"

#include <algorithm>

#include "engine/core/text.h"
#include "engine/core/type_name.h"
#include "framework/logger_service.h"
#include "model/store.h"

namespace Lumo {

using ValuesExtensions::As;

namespace {

using Types = std::initializer_list<RequirementType>;

// The result points into the product's own list, so it is valid only while the product lives and
// the list is unchanged. With several types, the product's order decides which requirement is
// found, not the order of the types.
const Requirement* Find(const Product& product, Types types) {
    const auto found = std::ranges::find_if(product.Requirements, [&](const Requirement& requirement) {
        return std::ranges::find(types, requirement.Type) != types.end();
    });
    return found == product.Requirements.end() ? nullptr : &*found;
}

template <class T>
std::optional<T> ValueOf(const Product& product, RequirementType type) {
    const Requirement* requirement = Find(product, {type});
    return requirement ? std::optional(As<T>(*requirement)) : std::nullopt;
}

// A date must be there when its requirement is.
std::optional<Engine::DateTime> DateOf(const Product& product, RequirementType type) {
    const Requirement* requirement = Find(product, {type});
    return requirement ? std::optional(Engine::ParseDateTime(Engine::Trim(requirement->Value))) : std::nullopt;
}

}

bool ActiveFilter::Apply(const Product& product) const {
    return product.Active;
}

bool SessionFilter::Apply(const Product& product) const {
    return ValueOf<int>(product, RequirementType::Session).value_or(INT32_MAX) >= _session;
}

bool LevelFilter::Apply(const Product& product) const {
    // The requirement is an upper bound: with 5, level 5 passes and level 6 doesn't. Without one
    // the bound is INT32_MAX.
    return ValueOf<int>(product, RequirementType::Level).value_or(INT32_MAX) >= _level;
}

bool DateFilter::Apply(const Product& product) const {
    // A missing date becomes the earliest or latest possible one, so a product with just a start
    // stays open at the end, and the other way round.
    return _now >= DateOf(product, RequirementType::StartDate).value_or(Engine::DateTime::Min()) &&
           _now <= DateOf(product, RequirementType::EndDate).value_or(Engine::DateTime::Max());
}

bool StockLimitFilter::Apply(const Product& product) const {
    const std::optional<int> limit = ValueOf<int>(product, RequirementType::StockLimit);
    // With a limit of 2, one earlier purchase passes and two don't. A limit of 0 hides the product
    // from the start.
    return !limit || std::ranges::count(_history, product.ProductId, &Purchase::ProductId) < *limit;
}

bool DependencyFilter::Apply(const Product& product) const {
    const std::optional<std::string> needed = ValueOf<std::string>(product, RequirementType::Dependency);
    return !needed || std::ranges::find(_history, *needed, &Purchase::ProductId) != _history.end();
}

bool RollbackFilter::Apply(const Product& product) const {
    const Engine::Duration rollback = ProductExtensions::Rollback(product);
    // Without this, a purchase dated ahead of a clock that was set back would hide a product that
    // has no rollback.
    if (rollback == Engine::Duration()) return true;
    return std::ranges::none_of(_history, [&](const PurchasePtr& purchase) {
        // Bought at 10:00 with a rollback of 2 hours, the product is hidden until 12:00 and is
        // back at 12:00 sharp.
        return purchase->ProductId == product.ProductId && _now < purchase->PurchasedAt + rollback;
    });
}

bool DurationFilter::Apply(const Product& product) const {
    using enum RequirementType;
    // Without a duration the product is always shown, even if it names a recurring time.
    if (!Find(product, {DurationMinutes, DurationHours, DurationDays})) return true;
    const Engine::Duration duration = ProductExtensions::Duration(product);
    if (!Find(product, {RecurringMinutes, RecurringHours, RecurringDays})) return _now < _createdAt + duration;

    const Engine::Duration period = duration + ProductExtensions::Recurring(product);
    // Keeps the division below from a zero period.
    if (period <= Engine::Duration()) return false;
    // Whole periods since _createdAt give the start of the current window. With a duration of 2
    // hours and a pause of 3, the period is 5: at hour 11 the start is 10 and the product is shown
    // until 12; at hour 13 the start is still 10 and it is hidden. Division rounds towards zero,
    // so one hour before _createdAt gives _createdAt itself, which the next line moves back by a
    // period.
    Engine::DateTime start = _createdAt + Engine::Duration{(_now - _createdAt).Ticks / period.Ticks * period.Ticks};
    if (start > _now) start = start - period;  // the clock was ahead when the player came
    return start <= _now && _now < start + duration;
}

bool TagsFilter::Apply(const Product& product) const {
    // An empty list of wanted tags passes every product.
    return std::ranges::all_of(_tags, [&](const std::string& wanted) {
        return std::ranges::any_of(product.Tags,
                                   [&](const std::string& tag) { return Engine::EqualsIgnoreCase(tag, wanted); });
    });
}

bool HardValueFilter::Apply(const Product& product) const {
    return _held >= ValueOf<int>(product, RequirementType::HardValue).value_or(INT32_MIN);
}

bool SoftValueFilter::Apply(const Product& product) const {
    return _held >= ValueOf<int>(product, RequirementType::SoftValue).value_or(INT32_MIN);
}

bool AdsFilter::Apply(const Product& product) const {
    // Presence is enough; the requirement's value isn't read.
    return Find(product, {RequirementType::Ads});
}

bool FreeFilter::Apply(const Product& product) const {
    return Find(product, {RequirementType::Free});
}

bool ConsumableFilter::Apply(const Product& product) const {
    return Find(product, {RequirementType::Consumable});
}

bool NonConsumableFilter::Apply(const Product& product) const {
    return Find(product, {RequirementType::NonConsumable});
}

bool CompositeFilter::Apply(const Product& product) const {
    std::string results;
    bool isPassed = true;
    for (const FilterPtr& filter : _filters) {
        // Overwriting is enough, because the loop ends at the first false. With no filters the
        // initial true stands.
        isPassed = filter->Apply(product);
        if (_logger) {
            // typeid needs the object itself to name the filter's real class; the pointer would
            // give only the pointer's type.
            const IFilter& one = *filter;
            results +=
                (results.empty() ? "" : ", ") + Engine::ShortTypeName(typeid(one)) + (isPassed ? ": True" : ": False");
        }
        if (!isPassed) break;
    }
    if (_logger) _logger->Verbose("[CompositeFilter]: " + product.ProductId + " (" + results + ")");
    return isPassed;
}

}
