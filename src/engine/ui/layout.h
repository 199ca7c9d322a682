#pragma once

#include "engine/core/enum.h"
#include "engine/scene/behaviour.h"

namespace Engine {

enum class Align { Start, Center, End };  // left or top, middle, right or bottom
ENUM_NAMES(Align, Start, Center, End)

// What one element asks of the layout that it lies in. Negative: whatever its content asks for.
class LayoutItem : public Behaviour {
public:
    void SetFlexibleWidth(float share) { _flexibleWidth = share; }
    float FlexibleWidth() const { return _flexibleWidth; }
    void SetFlexibleHeight(float share) { _flexibleHeight = share; }
    float FlexibleHeight() const { return _flexibleHeight; }
    float PreferredWidth() const { return _width; }
    float PreferredHeight() const { return _height; }
    void SetPreferredWidth(float width) { _width = width; }
    void SetPreferredHeight(float height) { _height = height; }
    float MinWidth() const { return _minWidth; }
    float MinHeight() const { return _minHeight; }
    bool IgnoresLayout() const { return _ignoresLayout; }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override;

private:
    VALUE(float, _minWidth, -1.0f);
    VALUE(float, _minHeight, -1.0f);
    VALUE(float, _width, -1.0f);
    VALUE(float, _height, -1.0f);
    VALUE(float, _flexibleWidth, 0.0f);  // its share of what is left over
    VALUE(float, _flexibleHeight, 0.0f);
    VALUE(bool, _ignoresLayout, false);
};

// Arranges the active children of its object. Children keep their sizes, unless it controls them: then each gets what
// it asks for (LayoutItem, texts, pictures, layouts inside), and flexible ones share what is left.
class LayoutGroup : public Behaviour {
public:
    void SetSpacing(float spacing) { _spacing = spacing; }
    float Spacing() const { return _spacing; }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override;

    VALUE(float, _left, 0.0f);  // margins inside the rectangle
    VALUE(float, _right, 0.0f);
    VALUE(float, _top, 0.0f);
    VALUE(float, _bottom, 0.0f);
    VALUE(float, _spacing, 0.0f);
    VALUE(Align, _horizontal, Align::Center);
    VALUE(Align, _vertical, Align::Center);
};

// In a line, from left to right or from top to bottom.
class LineLayout : public LayoutGroup {
protected:
    explicit LineLayout(bool isRow) : _isRow(isRow) {}

private:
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

// Cells of one size, row after row from the top left.
class GridLayout : public LayoutGroup {
private:
    VALUE(Vector2, _cell, {200.0f, 200.0f});
    VALUE(float, _lineSpacing, -1.0f);  // between the rows; negative: the same as between the columns
    VALUE(int, _columns, 0);            // 0: as many as there is room for
};

// Makes its object as large as its content asks for. Switch it off with SetEnabled(false).
class SizeFitter : public Behaviour {
protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override;

private:
    VALUE(bool, _fitsWidth, false);
    VALUE(bool, _fitsHeight, true);
    VALUE(float, _maxWidth, 0.0f);  // 0: none
};

enum class AspectMode { WidthFromHeight, HeightFromWidth, FitParent, CoverParent };
ENUM_NAMES(AspectMode, WidthFromHeight, HeightFromWidth, FitParent, CoverParent)

// Keeps the proportions of its object.
class AspectFitter : public Behaviour {
protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override;

private:
    VALUE(AspectMode, _mode, AspectMode::FitParent);
    VALUE(float, _aspect, 1.0f);  // width by height
};

}
