#pragma once

#include "engine/scene/object.h"

namespace Tumble {

// Shows what pilots feel, one face at a time, above a car.
class Emojis_Controller final : public Engine::Behaviour {
public:
    // The one of the race scene; null when there is none.
    static Emojis_Controller* EmojisController();
    // The player has overtaken another car.
    void SetOvertakeEmotion(Engine::SceneObject& fwd_Tr, Engine::SceneObject& bwd_Tr, bool playerBuffActive);
};

}
