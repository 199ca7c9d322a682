#pragma once

#include "model/forward.h"

namespace Lumo {
class IParamsService;
struct IUserService;
}

namespace Tavren::Models {

// What nearly every rule begins with: the player's latest record, a fresh one for a player without any, and the
// parameters. Read them anew after each wait.
Shared<Properties> PlayerOf(const Lumo::IUserService& user);
Shared<ParamsWrapper> ParamsOf(const Lumo::IParamsService& params);

}
