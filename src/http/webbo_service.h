#pragma once

#include "framework/bootstrap_service.h"

namespace Lumo {

// Prepares the HTTP client and its caches at start-up.
struct IWebboService : IBootstrapService {};

}
