#pragma once

#include <memory>

#include "engine/draw/draw_list.h"
#include "engine/ui/graphic.h"

namespace Engine {

// A VALUE of this type takes the sprite's name.
void ParseValue(std::string_view text, SpritePtr& sprite);

enum class ImageKind {
    Auto,   // nine slices when the sprite has borders, else stretched
    Fit,    // as large as it fits, with its own proportions
    Cover,  // fills the rectangle with its own proportions; what sticks out is cut
    Tiled,  // repeated at its own size
};
ENUM_NAMES(ImageKind, Auto, Fit, Cover, Tiled)

// A sprite, or without one a plain shape: a rectangle with round corners.
class Image : public Graphic {
public:
    Image() : Graphic(true) {}

    const SpritePtr& Sprite() const { return _sprite; }
    void SetSprite(SpritePtr sprite);
    void SetSprite(std::string_view name);  // from assets/sprites; raises an argument error for a missing one
    float FillAmount() const { return _fillAmount; }
    void SetFillAmount(float amount) {
        if (amount != _fillAmount) _fillAmount = amount;
    }

    Vector2 PreferredSize(float width) const override;

protected:
    void Draw(DrawList& list, const Engine::Rect& rect) override;
    void DrawGround(DrawList& list, const Engine::Rect& rect, const Engine::Rect& whole) override;
    void OnValueChanged() override;

private:
    CornerColors Colors() const;

    VALUE(SpritePtr, _sprite);
    VALUE(ImageKind, _kind, ImageKind::Auto);
    VALUE(bool, _isMirrored, false);
    VALUE(FillMode, _fill, FillMode::None);  // the way in which it grows with the amount
    VALUE(float, _fillAmount, 1.0f);         // 0..1
    VALUE(Engine::Color, _topColor);         // the two multiply the colour towards the upper and the lower edge
    VALUE(Engine::Color, _bottomColor);
    // Of the plain shape, in canvas units:
    VALUE(float, _corner, 0.0f);
    VALUE(float, _border, 0.0f);    // above 0 only a frame of this width is drawn
    VALUE(float, _softness, 0.0f);  // over which the edge fades
    const Engine::Sprite* _measured = nullptr;
};

// A whole texture: from a camera, the network, or a pattern that repeats.
class RawImage : public Graphic {
public:
    RawImage() : Graphic(true) {}

    const std::shared_ptr<const Engine::Texture>& Texture() const { return _texture; }
    void SetTexture(std::shared_ptr<const Engine::Texture> texture);
    // The part that is seen: 0, 0, 1, 1 is the whole. Beyond its edges the texture goes on as it says itself.
    Engine::Rect TextureRect() const;
    void SetTextureRect(Engine::Rect rect);

    Vector2 PreferredSize(float width) const override;

protected:
    void Draw(DrawList& list, const Engine::Rect& rect) override;
    void DrawGround(DrawList& list, const Engine::Rect& rect, const Engine::Rect& whole) override;

private:
    void DrawPart(DrawList& list, const Engine::Rect& rect, const Engine::Rect& part);

    std::shared_ptr<const Engine::Texture> _texture;
    VALUE(SpritePtr, _sprite);  // a picture that repeats, in place of a texture
    VALUE(Vector2, _textureOffset);
    VALUE(Vector2, _textureSize, {1.0f, 1.0f});
    VALUE(float, _corner, 0.0f);
};

// A light that sweeps over the graphics of its object.
class Shine : public Behaviour {
public:
    void Play(bool fromStart = true);
    void Stop();
    bool IsPlaying() const { return _isPlaying; }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnStep() override;

private:
    void Show(float at);

    VALUE(bool, _playsOnEnable, true);
    VALUE(bool, _loops, true);
    VALUE(float, _seconds, 0.9f);  // one sweep
    VALUE(float, _pause, 2.0f);    // between two of them, seconds
    VALUE(float, _width, 0.3f);    // of the graphic
    VALUE(float, _strength, 0.35f);
    bool _isPlaying = false;
    float _time = 0.0f;
};

}
