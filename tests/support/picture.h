#pragma once

#include <functional>
#include <string_view>

#include "engine/draw/picture_file.h"

class TestWorld;

namespace Engine {

class World;

// Draws what the world shows now, with the real renderer, into a window of that size, and writes it to
// build/pictures/NAME.png. No time passes.
Picture SavePicture(World& world, std::string_view name, int width = 563, int height = 1218);

// Writes it there, and gives it back.
const Picture& SavePicture(const Picture& picture, std::string_view name);

struct StripOptions {
    int Every = 1;    // frames from one picture to the next
    int Width = 225;  // of each picture's window
    int Height = 487;
    Rect Area = {0.0f, 0.0f, 1.0f, 1.0f};  // what is kept of it, in fractions from its bottom left corner
};
// What moves: a picture of each frame that passes in `meanwhile`, side by side and row after row in
// build/pictures/NAME.png.
//
//   SaveStrip(world, "popup", [&] {
//       player.Tap("_infoButton");
//       world.Seconds(0.3);
//   });
void SaveStrip(TestWorld& world, std::string_view name, const std::function<void()>& meanwhile,
               const StripOptions& options = {});

// How much the pixels of an area differ among themselves, 0..1: an empty or plain one has 0. The area is in fractions
// of the picture, from its bottom left corner.
float Contrast(const Picture& picture, Rect area = {0.0f, 0.0f, 1.0f, 1.0f});
// The mean colour.
Color MeanColor(const Picture& picture, Rect area = {0.0f, 0.0f, 1.0f, 1.0f});

}
