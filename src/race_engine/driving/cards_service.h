#pragma once

#include "engine/core/task.h"
#include "model/forward.h"

namespace Engine {
class Random;
}

namespace Tavren::Services {

struct ICardsService {
    virtual ~ICardsService() = default;
    virtual Engine::Ready<Models::Shared<Models::Card>> FindAsync(Models::CardType type) = 0;
    // The four base cards, in an order drawn from the generator.
    virtual Engine::Ready<Models::Shared<Models::CardSet>> FetchSetAsync(int size, Engine::Random& seed) = 0;
};

}
