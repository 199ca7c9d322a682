#pragma once

#include <cstdint>
#include <vector>

#include "engine/draw/sprite.h"

// For the files of this folder only: how sprites get their pixels.
namespace Engine {

// Colours are multiplied with their alpha; row after row from the top, red in the lowest byte.
struct PixelBlock {
    int Width = 0;
    int Height = 0;
    std::vector<std::uint32_t> Pixels;
};

class SpriteSource : public Sprite {
public:
    SpriteSource(std::string name, Vector2 size, SpriteBorder border);

    const std::string& Name() const override { return _name; }
    Vector2 Size() const override { return _size; }
    SpriteBorder Border() const override { return _border; }
    std::uint32_t Id() const { return _id; }

    // So many pixels for one canvas unit. On any thread. Empty when the picture turns out to be broken.
    virtual PixelBlock Draw(float pixelsPerUnit) const = 0;
    // What it can use of that: more pixels than it has are no gain.
    virtual float UsefulScale(float pixelsPerUnit) const { return pixelsPerUnit; }

private:
    std::string _name;
    Vector2 _size;
    SpriteBorder _border;
    std::uint32_t _id;
};

}
