#pragma once

#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"

namespace Tavren::Ui {

// "1st", "2nd", …
class RaceRewardPlaceBehaviour final : public Lumo::InjectContextBehaviour {
public:
    void Render(int place);

private:
    FIELD(Engine::Text, _placeText);
    FIELD(Engine::Text, _endingText);
};

// The badge of a finishing place, from 1: each of the first three has a look of its own, and shines.
class RaceRewardPlacesBehaviour final : public Engine::Behaviour {
public:
    void Render(int place);

private:
    FIELD(Engine::SceneObject, _shineLayout);
    FIELD(RaceRewardPlaceBehaviour, _firstPlaceContent);
    FIELD(RaceRewardPlaceBehaviour, _secondPlaceContent);
    FIELD(RaceRewardPlaceBehaviour, _thirdPlaceContent);
    FIELD(RaceRewardPlaceBehaviour, _otherPlaceContent);
};

}
