#pragma once

#include "model/record_builder.h"

namespace Engine {
class Random;
}

namespace Tavren::Models {

enum class CardType { SurfaceSlippery, SurfaceSlow, SurfaceGood, HiEnd, LowEnd, Base1, Base2, Base3, Base4 };
ENUM_NAMES(CardType, SurfaceSlippery, SurfaceSlow, SurfaceGood, HiEnd, LowEnd, Base1, Base2, Base3, Base4)

// Changes to how a car drives.
struct Card {
    CardType Type = CardType::SurfaceSlippery;
    float MaxSpeed = 0.0f;
    float Acceleration = 0.0f;  // carried, used by nothing
    float Steering = 0.0f;
    float Friction = 0.0f;  // carried, used by nothing

    static void Describe(Engine::Description<Card>& type);
};

class CardSet {
public:
    CardSet() = default;
    explicit CardSet(List<Card> cards) : _cards(std::move(cards)) {}
    const List<Card>& Cards() const { return _cards; }
    // A new set in drawn order; one draw for each card.
    Shared<CardSet> Shuffle(Engine::Random& generator) const;
    static void Describe(Engine::Description<CardSet>& type);

private:
    List<Card> _cards;
};

}
