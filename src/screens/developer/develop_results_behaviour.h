#pragma once

#include "engine/ui/text.h"
#include "model/forward.h"

namespace Tavren::Ui {

// What a race was worked out from, for developers.
class DevelopResultsBehaviour final : public Engine::Behaviour {
public:
    void Render(const Models::RaceResult& result);

private:
    FIELD(Engine::Text, _raceText);
    FIELD(Engine::Text, _trackText);
    FIELD(Engine::Text, _poolText);
    FIELD(Engine::Text, _resultsText);
};

}
