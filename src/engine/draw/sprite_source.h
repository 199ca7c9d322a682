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

    // Clear, and in the same memory where that is large enough.
    void Reset(int width, int height) {
        Width = width;
        Height = height;
        Pixels.assign(std::size_t(width) * std::size_t(height), 0);
    }
};

class SpriteSource : public Sprite {
public:
    SpriteSource(std::string name, Vector2 size, SpriteBorder border);

    const std::string& Name() const override { return _name; }
    Vector2 Size() const override { return _size; }
    SpriteBorder Border() const override { return _border; }
    std::uint32_t Id() const { return _id; }

    // So many pixels for one canvas unit, and a clear pixel on each side. On any thread. The block stays as it is when
    // the picture turns out to be broken.
    virtual void Draw(float pixelsPerUnit, PixelBlock& block) const = 0;
    // What it can use of that: more pixels than it has are no gain.
    virtual float UsefulScale(float pixelsPerUnit) const { return pixelsPerUnit; }

private:
    std::string _name;
    Vector2 _size;
    SpriteBorder _border;
    std::uint32_t _id;
};

}
