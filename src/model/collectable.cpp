/*
 * Implements the arithmetic on single amounts and on bags of them, and describes how both are
 * stored. A bag is a short vector searched from the front, and its rule of one entry for each type
 * is kept by Set and, after reading, by the Finish step. Increase and Decrease work on a copy and
 * leave the bag they are called on unchanged. Sums and differences are taken in 64 bits and pass
 * through Saturate on the way back to int.
 */
#include "model/collectable.h"

#include <algorithm>

#include "engine/core/error.h"
#include "model/find_by.h"

namespace Engine::Detail {

// The bag's own container: a map in the order of entry.
template <>
struct ValueTypeMaker<Tavren::Models::CompositeCollectable::Items> {
    using Items = Tavren::Models::CompositeCollectable::Items;
    using Collectable = Tavren::Models::Collectable;
    // Has to stand before the description of the bag, since a specialization must be declared
    // before the first use that would instantiate the template.
    static ValueType Make() {
        return {.Kind = ValueKind::Map,
                .Element = &ValueTypeOf<Collectable>,
                .Key = &ValueTypeOf<Tavren::Models::CollectableType>,
                .Add = [](void* items, const void* key) -> void* {
                    Items& all = *static_cast<Items*>(items);
                    const auto type = *static_cast<const Tavren::Models::CollectableType*>(key);
                    // A repeated key reuses its entry, reset to 0, and keeps its place. The
                    // pointer handed back holds only until the next new key, as the vector may
                    // then move its entries.
                    const auto present = std::ranges::find(all, type, &Collectable::Type);
                    return present != all.end() ? &(*present = {type, 0}) : &all.emplace_back(Collectable{type, 0});
                },
                .Clear = [](void* items) { static_cast<Items*>(items)->clear(); },
                .Drop =
                    [](void* items, const void* key) {
                        const auto type = *static_cast<const Tavren::Models::CollectableType*>(key);
                        std::erase_if(*static_cast<Items*>(items), [&](const auto& item) { return item.Type == type; });
                    },
                .Visit =
                    [](const void* items, const auto& visit) {
                        for (const Collectable& item : *static_cast<const Items*>(items))
                            visit(&item.Type, &item);
                    }};
    }
};

}

namespace Tavren::Models {

namespace {
int Saturate(std::int64_t amount) {
    return int(std::clamp<std::int64_t>(amount, INT32_MIN, INT32_MAX));
}
}

RECORD(Collectable, "Tavren.Models.Meta.Collectable, Tavren.Models") {
    type.Field("type", &Collectable::Type).Field("amount", &Collectable::Amount);
}

RECORD(CompositeCollectable, "Tavren.Models.Meta.CompositeCollectable, Tavren.Models") {
    type.Field("collectables", &CompositeCollectable::_items);
    // In a damaged document a name and its type may differ; the first amount of a type is then the one that counts.
    type.Finish([](CompositeCollectable& bag) {
        // The bag is emptied first, so that Find sees just the entries already kept. If two
        // entries read as Hard, with 5 and then 7, the 5 stays; Set would have kept the 7.
        const Items read = std::exchange(bag._items, {});
        for (const Collectable& item : read)
            if (!bag.Find(item.Type)) bag._items.push_back(item);
    });
}

// Equality is separate and doesn't raise: amounts of different types are simply unequal, while
// ordering them with < ends here.
std::strong_ordering Collectable::operator<=>(const Collectable& other) const {
    if (Type != other.Type) throw Engine::InvalidOperationException("can't compare collectables of different types");
    return Amount <=> other.Amount;
}

Collectable Collectable::operator+(const Collectable& other) const {
    return {Type, Saturate(std::int64_t(Amount) + other.Amount)};
}

// May go below zero, unlike Decrease on a bag: 3 minus 5 is -2 here and 0 there.
Collectable Collectable::operator-(const Collectable& other) const {
    return {Type, Saturate(std::int64_t(Amount) - other.Amount)};
}

std::string ToText(const Collectable& collectable) {
    return Engine::EnumText(collectable.Type) + "=" + std::to_string(collectable.Amount);
}

CompositeCollectable::CompositeCollectable(std::initializer_list<Collectable> collectables)
    : CompositeCollectable(std::span(collectables.begin(), collectables.size())) {}

CompositeCollectable::CompositeCollectable(std::span<const Collectable> collectables) {
    for (const Collectable& collectable : collectables)
        Set(collectable);
}

Collectable* CompositeCollectable::Find(CollectableType type) {
    return FindBy(_items, &Collectable::Type, type);
}

// Casting const away only shares the search; nothing is changed, and the result is const again.
const Collectable* CompositeCollectable::Find(CollectableType type) const {
    return const_cast<CompositeCollectable*>(this)->Find(type);
}

void CompositeCollectable::Set(Collectable collectable) {
    if (Collectable* present = Find(collectable.Type))
        *present = collectable;
    else
        _items.push_back(collectable);
}

int CompositeCollectable::Safe(CollectableType type) const {
    const Collectable* present = Find(type);
    return present ? present->Amount : 0;
}

// Each type is judged by itself, and empty requirements are met. A bag with Soft 100 covers Soft
// 100 and Hard 0, but not Hard 1.
bool CompositeCollectable::Enough(const CompositeCollectable& requirements) const {
    return std::ranges::all_of(requirements, [this](const Collectable& required) {
        return Safe(required.Type) >= required.Amount || (!Find(required.Type) && required.Amount <= 0);
    });
}

// Holding 30 against a price of 100 gives 70; holding 100 against 30 gives -70, a surplus.
int CompositeCollectable::Diff(const CompositeCollectable& others, CollectableType type) const {
    return Saturate(std::int64_t(others.Safe(type)) - Safe(type));
}

// A missing type starts from 0 and is appended, even when the amount is 0. A negative amount can
// take the entry below zero.
CompositeCollectable CompositeCollectable::Increase(CollectableType type, int amount) const {
    CompositeCollectable result = *this;
    result.Set({type, Saturate(std::int64_t(Safe(type)) + amount)});
    return result;
}

CompositeCollectable CompositeCollectable::Increase(const CompositeCollectable& others) const {
    CompositeCollectable result = *this;
    for (const Collectable& other : others)
        result = result.Increase(other.Type, other.Amount);
    return result;
}

CompositeCollectable CompositeCollectable::Decrease(CollectableType type, int amount) const {
    CompositeCollectable result = *this;
    // An entry that runs down to 0 stays in the bag. The lower bound is applied before Saturate,
    // which still matters for a negative amount, as that raises the entry.
    if (Collectable* present = result.Find(type))
        present->Amount = Saturate(std::max<std::int64_t>(std::int64_t(present->Amount) - amount, 0));
    return result;
}

CompositeCollectable CompositeCollectable::Decrease(const CompositeCollectable& others) const {
    CompositeCollectable result = *this;
    for (const Collectable& other : others)
        result = result.Decrease(other.Type, other.Amount);
    return result;
}

}
