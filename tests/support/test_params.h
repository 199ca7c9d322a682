#pragma once

#include "model/params.h"

// A small game for tests of rules: eleven cars with 13 levels each, two of them legendary, one track on each of the
// road's layouts with demands that grow from one to the next, and ranks, leagues and streaks to match. Copy and change
// it with ParamsWrapper::Builder.
Tavren::Models::Shared<Tavren::Models::ParamsWrapper> TestParams();
