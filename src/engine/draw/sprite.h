#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/math.h"

namespace Engine {

struct Picture;

// What stays unstretched when a sprite is drawn in nine slices, in canvas units.
struct SpriteBorder {
    float Left = 0.0f;
    float Bottom = 0.0f;
    float Right = 0.0f;
    float Top = 0.0f;

    bool operator==(const SpriteBorder&) const = default;
    bool IsEmpty() const { return *this == SpriteBorder{}; }
};

// A picture for screens. It is drawn anew at each size in which it is needed, so it is sharp in every window.
class Sprite {
public:
    virtual ~Sprite() = default;
    virtual const std::string& Name() const = 0;
    virtual Vector2 Size() const = 0;  // canvas units
    virtual SpriteBorder Border() const = 0;
};
using SpritePtr = std::shared_ptr<const Sprite>;

namespace Sprites {
// assets/sprites/NAME.svg or NAME.png, "icons/soft" for example. Null when there is none; a broken one raises a format
// error that names the file. The size of an SVG file is its width and height, or else its view box, in canvas units. An
// attribute data-border="40" or "left top right bottom" on its top element makes nine slices of it, and
// data-soft-pixels="256" says that a glow needs no more pixels than that, however large it gets.
SpritePtr Load(std::string_view name);
// From pixels: a downloaded picture, for example. One pixel is one canvas unit unless a size is given.
SpritePtr Create(std::string name, const Picture& picture, Vector2 size = {}, SpriteBorder border = {});
// From the text of an SVG file.
SpritePtr Parse(std::string name, std::string svg);
// The names of all files there are, sorted.
std::vector<std::string> AllNames();
// Lets go of what nobody else holds. Scenes::ReleaseUnusedAssets does this too.
void ReleaseUnused();
}

}
