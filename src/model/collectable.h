#pragma once

#include <compare>
#include <initializer_list>
#include <span>

#include "engine/core/record.h"
#include "model/forward.h"

namespace Tavren::Models {

enum class CollectableType {
    None,
    Soft,
    Hard,
    Cups,
    Nitro,
    Tickets,
    SimpleDumbbell,
    GoldenDumbbell,
    Flags,
    SimpleDice,
    MagicDice,
    Keys
};
ENUM_NAMES(CollectableType, None, Soft, Hard, Cups, Nitro, Tickets, SimpleDumbbell, GoldenDumbbell, Flags, SimpleDice,
           MagicDice, Keys)

// One amount of one currency or item.
struct Collectable {
    CollectableType Type = CollectableType::None;
    int Amount = 0;

    bool operator==(const Collectable&) const = default;
    // Raises an invalid operation for different types.
    std::strong_ordering operator<=>(const Collectable& other) const;
    Collectable operator+(const Collectable& other) const;  // keeps the left type
    Collectable operator-(const Collectable& other) const;

    static void Describe(Engine::Description<Collectable>& type);
};
std::string ToText(const Collectable& collectable);  // "Soft=250"

// At most one amount of each type, in the order in which the types came in: what a player holds, a price, a reward.
// Every operation gives a new bag. Amounts stop at the limits of 32 bits.
class CompositeCollectable {
public:
    CompositeCollectable() = default;
    // A later amount of a type replaces an earlier one, in its place.
    CompositeCollectable(std::initializer_list<Collectable> collectables);
    explicit CompositeCollectable(std::span<const Collectable> collectables);

    std::span<const Collectable> Collectables() const { return _items; }
    auto begin() const { return _items.begin(); }
    auto end() const { return _items.end(); }
    bool Empty() const { return _items.empty(); }

    int Safe(CollectableType type) const;  // 0 when there is none
    // What isn't there covers 0 and less.
    bool Enough(const CompositeCollectable& requirements) const;
    // How much more of the type the others hold: the shortfall, when they are a price.
    int Diff(const CompositeCollectable& others, CollectableType type) const;

    CompositeCollectable Increase(CollectableType type, int amount) const;
    CompositeCollectable Increase(const CompositeCollectable& others) const;
    // Never below zero; a type that isn't there stays away.
    CompositeCollectable Decrease(CollectableType type, int amount) const;
    CompositeCollectable Decrease(const CompositeCollectable& others) const;

    static void Describe(Engine::Description<CompositeCollectable>& type);

    // Written as an object with a member for each type.
    struct Items : std::vector<Collectable> {};

private:
    Collectable* Find(CollectableType type);
    const Collectable* Find(CollectableType type) const;
    void Set(Collectable collectable);

    Items _items;
};

}
