#pragma once

#include <memory>

#include "engine/core/enum.h"
#include "engine/ui/graphic.h"

namespace Engine {

class Texture;

enum class ImageKind {
    Auto,   // nine slices when the sprite has borders, else stretched
    Fit,    // as large as it fits, with its own proportions
    Cover,  // fills the rectangle with its own proportions; what sticks out is cut
    Tiled,  // repeated at its own size
};
ENUM_NAMES(ImageKind, Auto, Fit, Cover, Tiled)

enum class FillKind { None, Right, Left, Up, Down, Clockwise, Counterclockwise };
ENUM_NAMES(FillKind, None, Right, Left, Up, Down, Clockwise, Counterclockwise)

enum class PictureEffect {
    None,
    Grey,      // without its colours, for what can't be used
    Additive,  // light on what is behind
};
ENUM_NAMES(PictureEffect, None, Grey, Additive)

// A sprite, or without one a plain shape: a rectangle with round corners.
class Image : public Graphic {
public:
    Image() : Graphic(true) {}

    // By name, from assets/sprites. An empty one gives the plain shape.
    const std::string& Sprite() const { return _sprite; }
    void SetSprite(std::string sprite) { _sprite = std::move(sprite); }
    float FillAmount() const { return _fillAmount; }
    void SetFillAmount(float amount) { _fillAmount = amount; }
    void SetEffect(PictureEffect effect) { _effect = effect; }
    void SetNativeSize();  // gives the object the sprite's own size

    Vector2 PreferredSize(float width) const override;

protected:
    void Draw(DrawList& list, const Engine::Rect& rect) override;

private:
    VALUE(std::string, _sprite);
    VALUE(ImageKind, _kind, ImageKind::Auto);
    VALUE(FillKind, _fill, FillKind::None);  // the way in which it grows with the amount
    VALUE(float, _fillAmount, 1.0f);         // 0..1
    VALUE(PictureEffect, _effect, PictureEffect::None);
    VALUE(float, _corner, 0.0f);         // radius of the plain shape's corners, canvas units
    VALUE(float, _border, 0.0f);         // draws only an outline of this width
    VALUE(Engine::Color, _bottomColor);  // multiplies the colour towards the lower edge
};

// A whole texture: from a camera, the network, or a pattern that repeats.
class RawImage : public Graphic {
public:
    RawImage() : Graphic(true) {}

    void SetTexture(std::shared_ptr<Texture> texture);
    const std::shared_ptr<Texture>& Texture() const { return _texture; }
    // The part of the texture that is seen, 0..1 for the whole; beyond that it repeats.
    Engine::Rect TextureRect() const;
    void SetTextureRect(Engine::Rect rect);
    void SetNativeSize();

    Vector2 PreferredSize(float width) const override;

protected:
    void Draw(DrawList& list, const Engine::Rect& rect) override;

private:
    std::shared_ptr<Engine::Texture> _texture;
    VALUE(std::string, _sprite);  // a picture to begin with
    VALUE(Vector2, _textureOffset);
    VALUE(Vector2, _textureSize, {1.0f, 1.0f});
};

// A light that sweeps over the image on the same object.
class Shine : public Behaviour {
public:
    void Play(bool fromStart = true);
    void Stop();
    bool IsPlaying() const { return _isPlaying; }

protected:
    void OnEnable() override;
    void OnStep() override;

private:
    VALUE(bool, _playsOnEnable, true);
    VALUE(bool, _loops, true);
    VALUE(float, _seconds, 0.9f);  // one sweep
    VALUE(float, _pause, 2.0f);    // between two of them, seconds
    VALUE(float, _width, 0.3f);    // of the image's width
    VALUE(float, _strength, 0.5f);
    bool _isPlaying = false;
    float _time = 0.0f;
};

}
