/*
 * Only hands SandboxBehaviour to the BEHAVIOUR macro; its methods are inline.
 */
#include "screens/developer/sandbox_behaviour.h"

namespace Tavren::Scenes {

BEHAVIOUR(SandboxBehaviour)

}
