#pragma once

#include "engine/scene/behaviour.h"

namespace Engine {

class Canvas;
class DrawList;

// Something that a canvas draws into the rectangle of its object.
class Graphic : public Behaviour {
public:
    Engine::Color Color() const { return _color; }
    void SetColor(Engine::Color color) { _color = color; }
    float Alpha() const { return _color.Get().A; }
    void SetAlpha(float alpha) { _color = _color.Get().WithAlpha(alpha); }
    bool CatchesTaps() const { return _catchesTaps; }
    void SetCatchesTaps(bool catchesTaps) { _catchesTaps = catchesTaps; }

    // What a layout gives it when nobody says otherwise; for a width that is known, 0 when it isn't.
    virtual Vector2 PreferredSize(float width) const { return {}; }

protected:
    explicit Graphic(bool catchesTaps) { _catchesTaps = catchesTaps; }

    // Appends the picture, in local coordinates around the pivot.
    virtual void Draw(DrawList& list, const Engine::Rect& rect) = 0;
    // Says that the picture changed for another reason than a VALUE or the rectangle.
    void MarkDirty();
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override { MarkDirty(); }

    VALUE(Engine::Color, _color);
    // Whether taps stop here: they go to the controls above in the tree and reach nothing that lies behind.
    VALUE(bool, _catchesTaps);

private:
    friend class Canvas;
    bool _isDirty = true;
};

}
