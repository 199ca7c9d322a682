/*
 * Describes the stored fields of cards and card sets, and deals a set into a new random order.
 */
#include "model/cards.h"

#include "engine/core/random.h"

namespace Tavren::Models {

RECORD(Card, "Tavren.Models.Tumble.Card, Tavren.Models") {
    type.Field("type", &Card::Type).Field("maxSpeed", &Card::MaxSpeed).Field("acceleration", &Card::Acceleration);
    type.Field("steering", &Card::Steering).Field("friction", &Card::Friction);
}

RECORD(CardSet, "Tavren.Models.Tumble.CardSet, Tavren.Models") {
    type.Field("cards", &CardSet::_cards);
}

Shared<CardSet> CardSet::Shuffle(Engine::Random& generator) const {
    List<Card> buffer = _cards;
    List<Card> shuffled;
    for (std::size_t i = 0; i < buffer.size(); ++i) {
        // Draws among the cards still left, from i on. A, B, C with the draws 2, 1, 2 become C, B,
        // A.
        const std::size_t drawn = std::size_t(generator.Between(int(i), int(buffer.size())));
        shuffled.push_back(buffer[drawn]);
        // Keeps the card from slot i in play, as that slot isn't read again.
        buffer[drawn] = buffer[i];
    }
    return std::make_shared<const CardSet>(std::move(shuffled));
}

}
