/*
 * Advances a point on a damped spring by one time step, using the freshly changed velocity for the
 * position, which keeps the swing steadier.
 */
#include "race_engine/car/virtual_spring.h"

namespace Tumble {

void VirtualSpring::Move(float deltaTime) {
    const Engine::Vector3 acceleration =
        (TargetPosition() - Position) * _parameters.SpringCoef - _velocity * (_parameters.Drag * _velocity.Length());
    _velocity += acceleration * deltaTime;
    Position += _velocity * deltaTime;
    if (_parameters.DebugPoint) _parameters.DebugPoint->SetPosition(Position);
}

}
