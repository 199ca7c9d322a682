#pragma once

#include "model/properties.h"

// A player record in which every stored member, down to the last record inside, has a value of its own. A member that
// is added to a description is filled too.
Tavren::Models::Shared<Tavren::Models::Properties> FilledPlayer();
