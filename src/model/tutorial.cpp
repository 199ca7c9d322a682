/*
 * Builds a step's text key from its number, so renumbering a step changes its key.
 */
#include "model/tutorial.h"

namespace Tavren::Models {

std::string TutorialStepContextExtensions::FetchKey(const TutorialStepContext& context) {
    return "tutorial.step_" + std::to_string(int(context.Step));
}

}
