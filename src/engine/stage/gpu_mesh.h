#pragma once

// What a mesh is on the graphics card. Only the stage's own drawing looks in here.
namespace Engine {

struct GpuMesh {};

}
