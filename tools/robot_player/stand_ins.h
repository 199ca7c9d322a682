#pragma once

#include "engine/core/container.h"
#include "model/params.h"

// What the robot does without: screens, sounds, texts, analytics and the network.
namespace Tavren::Robot {

void RegisterStandIns(Engine::Container& container, Models::Shared<Models::ParamsWrapper> params);

}
