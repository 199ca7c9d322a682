/*
 * Finds handling cards by type and deals the four base cards in shuffled order. The two services
 * share the helpers below and differ only in the list they pass: one reads the current parameters,
 * the other a fixed table built here.
 */
#include "race_engine/driving/default_cards_service.h"

#include <algorithm>

#include "engine/core/random.h"
#include "framework/params_service.h"
#include "model/find_by.h"
#include "model/params.h"

namespace Tavren::Services {

using namespace Models;

namespace {

Shared<Card> Find(const List<Card>& cards, CardType type) {
    const auto found = FindBy(cards, &Card::Type, type);
    // A missing type throws, so the callers never hand out an empty card.
    if (!found) throw Engine::InvalidOperationException("There is no handling card " + Engine::EnumText(type) + ".");
    return found;
}

// The base cards are collected in a fixed order before the shuffle, so their order in the source
// list has no influence on the result.
Shared<CardSet> ShuffledBaseSet(const List<Card>& cards, Engine::Random& seed) {
    List<Card> base;
    for (const CardType type : {CardType::Base1, CardType::Base2, CardType::Base3, CardType::Base4})
        base.push_back(Find(cards, type));
    return CardSet(std::move(base)).Shuffle(seed);
}

const List<Card>& LocalDefaultCards() {
    // Built at the first call and kept for the whole run, so the returned reference stays valid.
    static const List<Card> cards = [] {
        List<Card> made;
        for (const Card& card :
             {Card{CardType::SurfaceSlippery, -1.3f, -1.3f, -0.4f, -0.4f},
              Card{CardType::SurfaceSlow, -2.3f, -2.3f, 0.0f, 0.0f},
              Card{CardType::SurfaceGood, 1.0f, 1.0f, 0.2f, 0.2f}, Card{CardType::HiEnd, 0.3f, 0.3f, 0.3f, 0.3f},
              Card{CardType::LowEnd, -0.3f, -0.3f, -0.3f, -0.3f}, Card{CardType::Base1, -0.4f, -0.4f, -0.2f, -0.2f},
              Card{CardType::Base2, -0.2f, -0.2f, -0.1f, -0.1f}, Card{CardType::Base3, 0.2f, 0.2f, 0.1f, 0.1f},
              Card{CardType::Base4, 0.4f, 0.4f, 0.2f, 0.2f}})
            made.push_back(Share(card));
        return made;
    }();
    return cards;
}

}

Engine::Ready<Shared<Card>> DefaultCardsService::FindAsync(CardType type) {
    co_return Find(_paramsService.Current<ParamsWrapper>()->Cars->Cards, type);
}

// The requested size is ignored: the set is made from the four base cards whatever the caller asks
// for.
Engine::Ready<Shared<CardSet>> DefaultCardsService::FetchSetAsync(int, Engine::Random& seed) {
    co_return ShuffledBaseSet(_paramsService.Current<ParamsWrapper>()->Cars->Cards, seed);
}

Engine::Ready<Shared<Card>> LocalCardsService::FindAsync(CardType type) {
    co_return Find(LocalDefaultCards(), type);
}

Engine::Ready<Shared<CardSet>> LocalCardsService::FetchSetAsync(int, Engine::Random& seed) {
    co_return ShuffledBaseSet(LocalDefaultCards(), seed);
}

}
