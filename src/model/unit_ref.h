#pragma once

namespace Tavren::Models {

// The argument of screens and flows that take none.
struct UnitRef {};

}
