#include "engine/ui/image.h"

#include "engine/draw/device.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"

namespace Engine {

BEHAVIOUR(Image)
BEHAVIOUR(RawImage)
BEHAVIOUR(Shine)

// So much wider than the canvas is what was drawn to fill it.
constexpr float LargestMargin = 60.0f;

void ParseValue(std::string_view text, SpritePtr& sprite) {
    sprite = text.empty() ? nullptr : Sprites::Load(text);
    if (!sprite && !text.empty()) throw ArgumentException("There is no sprite \"" + std::string(text) + "\".");
}

void Image::SetSprite(SpritePtr sprite) {
    if (sprite != _sprite.Get()) _sprite = std::move(sprite);
}

void Image::SetSprite(std::string_view name) {
    SpritePtr sprite;
    ParseValue(name, sprite);
    SetSprite(std::move(sprite));
}

void Image::OnValueChanged() {
    Graphic::OnValueChanged();
    if (_sprite.Get().get() == _measured) return;
    _measured = _sprite.Get().get();
    AskForLayout();
}

Vector2 Image::PreferredSize(float) const {
    return _sprite.Get() && _sprite->get()->Border().IsEmpty() ? _sprite->get()->Size() : Vector2{};
}

CornerColors Image::Colors() const {
    return CornerColors::Vertical(_color.Get() * _topColor.Get(), _color.Get() * _bottomColor.Get());
}

void Image::Draw(DrawList& list, const Engine::Rect& rect) {
    const SpritePtr& sprite = _sprite;
    if (!sprite) {
        list.AddShape(rect, {Colors(), _corner, _border, _softness, _fill, _fillAmount});
        return;
    }
    SpriteLook look{Colors(), SpriteMode::Stretched, 1.0f, _fill, _fillAmount, _isMirrored};
    const Vector2 size = sprite->Size();
    Engine::Rect where = rect;
    switch (_kind) {
        case ImageKind::Auto:
            if (!sprite->Border().IsEmpty()) look.Mode = SpriteMode::Sliced;
            break;
        case ImageKind::Tiled:
            look.Mode = SpriteMode::Tiled;
            break;
        case ImageKind::Fit:
        case ImageKind::Cover: {
            const float x = rect.Width / std::max(size.X, 1.0f);
            const float y = rect.Height / std::max(size.Y, 1.0f);
            const Vector2 fitted = size * (_kind == ImageKind::Fit ? std::min(x, y) : std::max(x, y));
            const Vector2 corner = rect.Center() - fitted * 0.5f;
            where = {corner.X, corner.Y, fitted.X, fitted.Y};
            break;
        }
    }
    if (_kind == ImageKind::Cover) list.BeginClip(rect);
    list.AddSprite(sprite, where, look);
    if (_kind == ImageKind::Cover) list.EndClip();
}

void Image::DrawGround(DrawList& list, const Engine::Rect& rect, const Engine::Rect& whole) {
    const SpritePtr& sprite = _sprite;
    if (_corner > 0.0f) return Draw(list, rect);  // a card that pops up is larger than the canvas for a moment
    if (!sprite || _kind == ImageKind::Tiled || !sprite->Border().IsEmpty()) return Draw(list, whole);
    // What was drawn to fill the canvas fills the window. Lights and the like are only large.
    const bool isFrame = rect.Width < Screen::Width() + LargestMargin && rect.Height > Screen::Height() - 1.0f;
    Draw(list, _kind == ImageKind::Cover || (_kind == ImageKind::Auto && isFrame) ? whole : rect);
}

void RawImage::SetTexture(std::shared_ptr<const Engine::Texture> texture) {
    if (texture == _texture) return;
    _texture = std::move(texture);
    MarkDirty();
    AskForLayout();
}

Engine::Rect RawImage::TextureRect() const {
    return {_textureOffset->X, _textureOffset->Y, _textureSize->X, _textureSize->Y};
}

void RawImage::SetTextureRect(Engine::Rect rect) {
    _textureOffset = rect.Min();
    _textureSize = rect.Size();
}

Vector2 RawImage::PreferredSize(float) const {
    if (_texture) return Vector2{float(_texture->Width()), float(_texture->Height())} * _textureSize.Get();
    return _sprite.Get() ? _sprite->get()->Size() * _textureSize.Get() : Vector2{};
}

void RawImage::Draw(DrawList& list, const Engine::Rect& rect) {
    DrawPart(list, rect, TextureRect());
}

void RawImage::DrawGround(DrawList& list, const Engine::Rect& rect, const Engine::Rect& whole) {
    const Engine::Rect part = TextureRect();
    const Vector2 tile{part.Width / rect.Width, part.Height / rect.Height};
    DrawPart(list, whole,
             {part.X + (whole.X - rect.X) * tile.X, part.Y + (whole.Y - rect.Y) * tile.Y, whole.Width * tile.X,
              whole.Height * tile.Y});
}

void RawImage::DrawPart(DrawList& list, const Engine::Rect& rect, const Engine::Rect& part) {
    if (_texture) return list.AddTexture(_texture, rect, part, Color(), _corner);
    if (!_sprite.Get()) return;
    // The pattern is as large as the texture rectangle says, and as many copies as are needed are drawn, cut at the
    // edges.
    if (part.Width <= 0.0f || part.Height <= 0.0f) return;
    const Vector2 tile{rect.Width / part.Width, rect.Height / part.Height};
    SpriteLook look{Color()};
    look.Mode = SpriteMode::Tiled;
    look.TileSize = tile;
    list.BeginClip(rect);
    for (float y = std::floor(part.Y); y < part.Y + part.Height; ++y)
        for (float x = std::floor(part.X); x < part.X + part.Width; ++x)
            list.AddSprite(_sprite, {rect.X + (x - part.X) * tile.X, rect.Y + (y - part.Y) * tile.Y, tile.X, tile.Y},
                           look);
    list.EndClip();
}

void Shine::Play(bool fromStart) {
    if (fromStart || !_isPlaying) _time = 0.0f;
    _isPlaying = true;
}

void Shine::Stop() {
    _isPlaying = false;
    Show(0.0f);
}

void Shine::OnEnable() {
    if (_playsOnEnable) Play();
}

void Shine::OnDisable() {
    Show(0.0f);
}

void Shine::OnStep() {
    if (!_isPlaying) return;
    _time += Time::UnscaledDelta();
    if (_time >= _seconds && !_loops) return Stop();
    if (_time >= _seconds + _pause) _time = 0.0f;
    Show(std::min(_time / std::max(_seconds.Get(), 0.01f), 1.0f));
}

void Shine::Show(float at) {
    const bool isSeen = at > 0.0f && at < 1.0f;
    for (Graphic* graphic : Object().GetAll<Graphic>())
        graphic->SetShine(isSeen ? ShineBand{at, _strength, _width} : ShineBand());
}

}
