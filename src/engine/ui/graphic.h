#pragma once

#include "engine/core/enum.h"
#include "engine/scene/behaviour.h"

namespace Engine {

class DrawList;

enum class PictureEffect {
    None,
    Gray,      // without its colours, for what can't be used
    Additive,  // adds its light to what is behind
};
ENUM_NAMES(PictureEffect, None, Gray, Additive)

// A band of light across a graphic: 0 before its left edge, 1 past its right one.
struct ShineBand {
    float At = 0.0f;
    float Strength = 0.0f;
    float Width = 0.3f;  // of the graphic

    bool operator==(const ShineBand&) const = default;
};

// Something that a canvas draws into the rectangle of its object.
class Graphic : public Behaviour {
public:
    const Engine::Color& Color() const { return _color; }
    void SetColor(Engine::Color color) {
        if (!(color == _color.Get())) _color = color;
    }
    float Alpha() const { return _color->A; }
    void SetAlpha(float alpha) { SetColor(_color->WithAlpha(alpha)); }
    PictureEffect Effect() const { return _effect; }
    const ShineBand& Shine() const { return _shine; }
    void SetShine(const ShineBand& shine);
    // Whether taps stop here: they go to the controls above it in the tree and reach nothing that lies behind.
    bool CatchesTaps() const { return _catchesTaps; }
    void SetCatchesTaps(bool catchesTaps) { _catchesTaps = catchesTaps; }

    // What a layout gives it when nobody says otherwise, at a width that is known or 0 for any. Zero asks for nothing.
    virtual Vector2 PreferredSize(float width) const { return {}; }

protected:
    explicit Graphic(bool catchesTaps) : _catchesTaps(this, "_catchesTaps", catchesTaps) {}

    // Appends the picture; the list is set up for coordinates around the pivot.
    virtual void Draw(DrawList& list, const Engine::Rect& rect) = 0;
    // The same for one that reaches from edge to edge of the canvas, in a window that shows more than the canvas: what
    // is a ground for others goes on over the whole of it.
    virtual void DrawGround(DrawList& list, const Engine::Rect& rect, const Engine::Rect& whole) { Draw(list, rect); }
    // Says that the picture is another one, for a reason that isn't a VALUE or the rectangle.
    void MarkDirty() { _isDirty = true; }
    // Says that it asks for another size than before.
    void AskForLayout();
    // Whether it is seen, and catches taps, where the mask around it is not.
    virtual bool IsOutsideMask() const { return false; }

    bool NeedsRect() const final { return true; }
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override { _isDirty = true; }

    VALUE(Engine::Color, _color);
    VALUE(PictureEffect, _effect, PictureEffect::None);
    Value<bool> _catchesTaps;

private:
    friend class CanvasPicture;
    ShineBand _shine;
    bool _isDirty = true;
    bool _isShown = false;  // between enable and disable
};

}
