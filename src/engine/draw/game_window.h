#pragma once

#include "engine/draw/window.h"

namespace Engine {

class World;

// Runs the world in a window until one of them ends. Closing the window and termination signals quit the world,
// minimising pauses it.
void RunInWindow(World& world, const WindowSettings& settings);

}
