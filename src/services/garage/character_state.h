#pragma once

#include <string_view>

#include "engine/core/enum.h"

namespace Tavren::Ui {

// What the mechanic and the pilot do in the garage.
enum class CharacterState {
    None,
    Idle,
    Move,
    Read,
    Work1,
    Work2,
    Think1,
    Think2,
    Train,
    Boxing,
    Victory,
    UseDumbbells,
    UseExpander,
    UseHeadphones,
    UseHammer,
    UseWeld,
    Defeat
};
ENUM_NAMES(CharacterState, None, Idle, Move, Read, Work1, Work2, Think1, Think2, Train, Boxing, Victory, UseDumbbells,
           UseExpander, UseHeadphones, UseHammer, UseWeld, Defeat)

namespace CharacterStateExtensions {
// The trigger of the animator that begins it. Raises an argument error for a number that is no state.
std::string_view AsId(CharacterState type);
}

}
