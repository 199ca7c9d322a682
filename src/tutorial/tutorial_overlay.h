#pragma once

#include "framework/overlay.h"
#include "model/tutorial.h"

namespace Tavren::Ui {

// Shows one step of the tutorial over whatever screen is open.
class TutorialOverlay : public Services::BaseOverlay<Models::TutorialStepContext> {
public:
    // The player has done what the step asks for.
    virtual Engine::Stream<Engine::Unit>& ActionListener() = 0;
};

}
