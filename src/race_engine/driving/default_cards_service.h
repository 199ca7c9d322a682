#pragma once

#include "model/cards.h"
#include "race_engine/driving/cards_service.h"

namespace Lumo {
class IParamsService;
}

namespace Tavren::Services {

// The handling cards of the parameters.
class DefaultCardsService final : public ICardsService {
public:
    explicit DefaultCardsService(Lumo::IParamsService& paramsService) : _paramsService(paramsService) {}
    Engine::Ready<Models::Shared<Models::Card>> FindAsync(Models::CardType type) override;
    Engine::Ready<Models::Shared<Models::CardSet>> FetchSetAsync(int size, Engine::Random& seed) override;

private:
    Lumo::IParamsService& _paramsService;
};

// A table of its own, for a race without the game's services.
class LocalCardsService final : public ICardsService {
public:
    Engine::Ready<Models::Shared<Models::Card>> FindAsync(Models::CardType type) override;
    Engine::Ready<Models::Shared<Models::CardSet>> FetchSetAsync(int size, Engine::Random& seed) override;
};

}
