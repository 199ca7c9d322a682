#pragma once

#include "engine/core/enum.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/layout.h"

namespace Engine {

// Distances from the edges, written as one number or as "left top right bottom".
struct Sides {
    float Left = 0.0f;
    float Top = 0.0f;
    float Right = 0.0f;
    float Bottom = 0.0f;

    float Width() const { return Left + Right; }
    float Height() const { return Top + Bottom; }
};
void ParseValue(std::string_view text, Sides& sides);

// What an element would like to have on one axis.
struct LayoutWish {
    float Least = 0.0f;
    float Preferred = 0.0f;
    float Flexible = 0.0f;  // its share of what is left over
};

// A behaviour whose values layouts read: says so when one of them changes.
class LayoutPart : public Behaviour {
protected:
    bool NeedsRect() const override { return true; }
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override;

private:
    bool _isShown = false;
};

// What one element asks of the layout that it lies in. Negative: whatever its content asks for.
class LayoutItem : public LayoutPart {
public:
    void SetFlexibleWidth(float share) { _flexibleWidth = share; }
    float FlexibleWidth() const { return _flexibleWidth; }
    bool IgnoresLayout() const { return _ignoresLayout; }
    void Apply(LayoutWish& wish, bool isWidth) const;

private:
    VALUE(float, _minWidth, -1.0f);
    VALUE(float, _minHeight, -1.0f);
    VALUE(float, _width, -1.0f);
    VALUE(float, _height, -1.0f);
    VALUE(float, _flexibleWidth, -1.0f);
    VALUE(float, _flexibleHeight, -1.0f);
    VALUE(bool, _ignoresLayout, false);
};

// A behaviour that sizes or places.
class Layout : public LayoutPart, public ILayout {};

enum class HorizontalAlign { Left, Center, Right };
ENUM_NAMES(HorizontalAlign, Left, Center, Right)
enum class VerticalAlign { Top, Middle, Bottom };
ENUM_NAMES(VerticalAlign, Top, Middle, Bottom)

// Places the shown children of its object, inside of its margins.
class LayoutGroup : public Layout {
public:
    const Sides& Padding() const { return _padding; }
    void SetPadding(Sides padding) { _padding = padding; }
    // What the children and the margins need, for the width that is known or a negative one.
    virtual LayoutWish WishedWidth() const = 0;
    virtual LayoutWish WishedHeight(float width) const = 0;

protected:
    Engine::Rect Inside() const;
    std::vector<SceneObject*> Items() const;

    VALUE(Sides, _padding);
    VALUE(float, _spacing, 0.0f);
    VALUE(HorizontalAlign, _horizontal, HorizontalAlign::Center);
    VALUE(VerticalAlign, _vertical, VerticalAlign::Middle);
};

// One after another. Children keep their own size, unless the layout controls it: then each gets what it asks for, and
// those that are flexible share what is left. Who asks for nothing is flexible.
class LineLayout : public LayoutGroup {
public:
    LayoutWish WishedWidth() const override;
    LayoutWish WishedHeight(float width) const override;
    void Arrange() override;

protected:
    explicit LineLayout(bool isRow) : _isRow(isRow) {}

private:
    LayoutWish WishOf(const SceneObject& item, bool isWidth, float width) const;
    float OwnHeight(const SceneObject& item, float width) const;
    LayoutWish Along(bool isWidth, float width) const;
    LayoutWish Across(bool isWidth, float width) const;
    std::vector<float> Share(const std::vector<SceneObject*>& items, bool isWidth, float room, float width) const;

    bool _isRow;
    VALUE(bool, _controlsWidth, false);
    VALUE(bool, _controlsHeight, false);
    VALUE(bool, _isReversed, false);
};
class RowLayout : public LineLayout {
public:
    RowLayout() : LineLayout(true) {}
};
class ColumnLayout : public LineLayout {
public:
    ColumnLayout() : LineLayout(false) {}
};

// Cells of one size, row after row from the top.
class GridLayout : public LayoutGroup {
public:
    // Keeps room for so many from the start, so that none moves aside for those that come later.
    void SetPlaces(std::size_t count) { _places = int(count); }
    LayoutWish WishedWidth() const override;
    LayoutWish WishedHeight(float width) const override;
    void Arrange() override;

private:
    int Places() const;
    int ColumnsIn(float width, int places) const;

    VALUE(Vector2, _cell, {200.0f, 200.0f});
    VALUE(float, _lineSpacing, -1.0f);  // between the rows; negative: the same as between the columns
    VALUE(int, _columns, 0);            // 0: as many as there is room for
    // Two and two in place of three and one; where one place is left over, the last cell takes two.
    VALUE(bool, _evenRows, false);
    VALUE(int, _places, 0);
};

// Makes its object as large as its content asks for: the layout or the text on it. Switch it off with SetEnabled.
class SizeFitter : public Layout {
public:
    void Fit() override;
    // What its object will have once it is that wide.
    float HeightAt(float width) const;

private:
    VALUE(bool, _fitsWidth, false);
    VALUE(bool, _fitsHeight, true);
    VALUE(float, _maxWidth, 0.0f);  // 0: none
};

}
