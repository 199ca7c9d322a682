#pragma once

#include <string_view>

namespace Engine {

// Groups of sounds, each with one parameter: its level in decibels, 0 at first. assets/sounds/mixer.xml says which
// group lies in which. A world begins with fresh levels.
class AudioMixer {
public:
    // Raise an argument error for a name that there isn't.
    static float Decibels(std::string_view parameter);
    static void SetDecibels(std::string_view parameter, float decibels);  // -80 is silence
};

}
