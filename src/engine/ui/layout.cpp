#include "engine/ui/layout.h"

#include "engine/ui/graphic.h"

namespace Engine {

BEHAVIOUR(LayoutItem)
BEHAVIOUR(RowLayout)
BEHAVIOUR(ColumnLayout)
BEHAVIOUR(GridLayout)
BEHAVIOUR(SizeFitter)

namespace {

// What the layout, the texts and the pictures on an object ask for; false when nobody asks.
bool ContentWish(const SceneObject& object, bool isWidth, float width, LayoutWish& wish) {
    bool isAsked = false;
    for (Behaviour* behaviour : object.Behaviours()) {
        if (!behaviour->Enabled()) continue;
        LayoutWish one;
        if (const auto* group = dynamic_cast<const LayoutGroup*>(behaviour)) {
            one = isWidth ? group->WishedWidth() : group->WishedHeight(width);
        } else if (const auto* graphic = dynamic_cast<const Graphic*>(behaviour)) {
            const Vector2 size = graphic->PreferredSize(isWidth ? 0.0f : std::max(width, 0.0f));
            one.Preferred = isWidth ? size.X : size.Y;
            if (size == Vector2{}) continue;
        } else {
            continue;
        }
        isAsked = true;
        wish.Least = std::max(wish.Least, one.Least);
        wish.Preferred = std::max(wish.Preferred, one.Preferred);
        wish.Flexible = std::max(wish.Flexible, one.Flexible);
    }
    return isAsked;
}

// Puts the child's rectangle there, in the units of its parent around the parent's pivot, whatever its anchors are.
void Place(SceneObject& child, const Rect& where, bool setsWidth, bool setsHeight) {
    const Vector2 size = child.Size();
    if ((setsWidth && size.X != where.Width) || (setsHeight && size.Y != where.Height))
        child.SetSize({setsWidth ? where.Width : size.X, setsHeight ? where.Height : size.Y});
    const Vector2 pivot = child.Rect().Pivot;
    const Vector2 now = child.Size();
    const Vector3 place{where.X + pivot.X * now.X, where.Y + pivot.Y * now.Y, child.LocalPosition().Z};
    if (!(child.LocalPosition() == place)) child.SetLocalPosition(place);
}

}

void ParseValue(std::string_view text, Sides& sides) {
    std::vector<float> numbers;
    Detail::ParseValue(text, numbers);
    if (numbers.size() == 1) numbers.resize(4, numbers[0]);
    if (numbers.size() != 4) throw FormatException("One number or four: left top right bottom.");
    sides = {numbers[0], numbers[1], numbers[2], numbers[3]};
}

void LayoutItem::Apply(LayoutWish& wish, bool isWidth) const {
    const float least = isWidth ? _minWidth : _minHeight;
    const float preferred = isWidth ? _width : _height;
    const float flexible = isWidth ? _flexibleWidth : _flexibleHeight;
    if (preferred >= 0.0f) wish.Preferred = wish.Least = preferred;
    if (least >= 0.0f) wish.Least = least;
    // Who says how large it wants to be doesn't grow without saying so.
    if (flexible >= 0.0f)
        wish.Flexible = flexible;
    else if (preferred >= 0.0f || least >= 0.0f)
        wish.Flexible = 0.0f;
}

void LayoutPart::OnEnable() {
    _isShown = true;
    Object().MarkLayoutDirty();
}
void LayoutPart::OnDisable() {
    _isShown = false;
    Object().MarkLayoutDirty();
}
void LayoutPart::OnValueChanged() {
    if (_isShown) Object().MarkLayoutDirty();
}

Engine::Rect LayoutGroup::Inside() const {
    const Engine::Rect rect = Object().LocalRect();
    return {rect.X + _padding->Left, rect.Y + _padding->Bottom, rect.Width - _padding->Width(),
            rect.Height - _padding->Height()};
}

std::vector<SceneObject*> LayoutGroup::Items() const {
    std::vector<SceneObject*> items = LayoutChildren(Object());
    std::erase_if(items, [](const SceneObject* child) {
        const auto* item = child->Get<LayoutItem>();
        return item && item->Enabled() && item->IgnoresLayout();
    });
    return items;
}

// An element that fits itself to its content gets another height with the width that it is given here.
float LineLayout::OwnHeight(const SceneObject& item, float width) const {
    const auto* fitter = _controlsWidth && width >= 0.0f ? item.Get<SizeFitter>() : nullptr;
    return fitter && fitter->Enabled() ? fitter->HeightAt(width) : item.Size().Y;
}

LayoutWish LineLayout::WishOf(const SceneObject& item, bool isWidth, float width) const {
    LayoutWish wish;
    if (!(isWidth ? _controlsWidth : _controlsHeight)) {
        wish.Preferred = wish.Least = isWidth ? item.Size().X : OwnHeight(item, width);
        return wish;
    }
    const bool isAsked = ContentWish(item, isWidth, width, wish);
    if (!isAsked) wish.Flexible = 1.0f;
    if (const auto* own = item.Get<LayoutItem>(); own && own->Enabled()) own->Apply(wish, isWidth);
    wish.Preferred = std::max(wish.Preferred, wish.Least);
    return wish;
}

LayoutWish LineLayout::Along(bool isWidth, float width) const {
    LayoutWish sum;
    const std::vector<SceneObject*> items = Items();
    for (const SceneObject* item : items) {
        const LayoutWish wish = WishOf(*item, isWidth, width);
        sum.Least += wish.Least;
        sum.Preferred += wish.Preferred;
        sum.Flexible += wish.Flexible;
    }
    const float gaps = items.empty() ? 0.0f : _spacing * float(items.size() - 1);
    const float margins = isWidth ? _padding->Width() : _padding->Height();
    sum.Least += gaps + margins;
    sum.Preferred += gaps + margins;
    return sum;
}

LayoutWish LineLayout::Across(bool isWidth, float width) const {
    LayoutWish most;
    const std::vector<SceneObject*> items = Items();
    // A row of texts is as high as the highest is at the width that it gets.
    const std::vector<float> widths =
        !isWidth && width >= 0.0f ? Share(items, true, width - _padding->Width(), -1.0f) : std::vector<float>();
    for (std::size_t i = 0; i < items.size(); ++i) {
        const LayoutWish wish = WishOf(*items[i], isWidth, widths.empty() ? -1.0f : widths[i]);
        most.Least = std::max(most.Least, wish.Least);
        most.Preferred = std::max(most.Preferred, wish.Preferred);
        most.Flexible = std::max(most.Flexible, wish.Flexible);
    }
    const float margins = isWidth ? _padding->Width() : _padding->Height();
    most.Least += margins;
    most.Preferred += margins;
    return most;
}

LayoutWish LineLayout::WishedWidth() const {
    return _isRow ? Along(true, -1.0f) : Across(true, -1.0f);
}
LayoutWish LineLayout::WishedHeight(float width) const {
    if (_isRow) return Across(false, width);
    return Along(false, width >= 0.0f ? std::max(width - _padding->Width(), 0.0f) : width);
}

// The lengths along the line: what each asks for, then the rest by their shares; too little room takes from what is
// above the least, in proportion.
std::vector<float> LineLayout::Share(const std::vector<SceneObject*>& items, bool isWidth, float room,
                                     float width) const {
    std::vector<LayoutWish> wishes;
    LayoutWish sum;
    for (const SceneObject* item : items) {
        const LayoutWish wish = wishes.emplace_back(WishOf(*item, isWidth, width));
        sum.Least += wish.Least;
        sum.Preferred += wish.Preferred;
        sum.Flexible += wish.Flexible;
    }
    if (!items.empty()) room -= _spacing * float(items.size() - 1);
    const bool isControlled = isWidth ? _controlsWidth : _controlsHeight;
    const float left = room - sum.Preferred;
    std::vector<float> lengths;
    for (const LayoutWish& wish : wishes) {
        float length = wish.Preferred;
        if (isControlled && left > 0.0f && sum.Flexible > 0.0f) length += left * wish.Flexible / sum.Flexible;
        if (isControlled && left < 0.0f && sum.Preferred > sum.Least)
            length +=
                std::max(left, sum.Least - sum.Preferred) * (wish.Preferred - wish.Least) / (sum.Preferred - sum.Least);
        lengths.push_back(length);
    }
    return lengths;
}

void LineLayout::Arrange() {
    std::vector<SceneObject*> items = Items();
    if (items.empty()) return;
    const Engine::Rect inside = Inside();
    const float inner = _isRow ? inside.Width : inside.Height;
    const std::vector<float> lengths = Share(items, _isRow, inner, _isRow ? -1.0f : inside.Width);
    float used = _spacing * float(items.size() - 1);
    for (const float length : lengths)
        used += length;

    // 0 at the left or the top.
    const float along = _isRow ? float(_horizontal.Get()) * 0.5f : float(_vertical.Get()) * 0.5f;
    const float across = _isRow ? float(_vertical.Get()) * 0.5f : float(_horizontal.Get()) * 0.5f;
    float place = (inner - used) * along;
    for (std::size_t n = 0; n < items.size(); ++n) {
        const std::size_t i = _isReversed ? items.size() - 1 - n : n;
        SceneObject& item = *items[i];
        const bool controlsAcross = _isRow ? _controlsHeight : _controlsWidth;
        const float breadthOf = _isRow ? inside.Height : inside.Width;
        float breadth = _isRow ? OwnHeight(item, lengths[i]) : item.Size().X;
        if (controlsAcross) {
            const LayoutWish wish = WishOf(item, !_isRow, _isRow ? lengths[i] : -1.0f);
            breadth = wish.Flexible > 0.0f ? std::max(breadthOf, wish.Least) : std::min(wish.Preferred, breadthOf);
        }
        const float offset = (breadthOf - breadth) * across;
        const Engine::Rect where =
            _isRow
                ? Engine::Rect{inside.X + place, inside.Y + inside.Height - offset - breadth, lengths[i], breadth}
                : Engine::Rect{inside.X + offset, inside.Y + inside.Height - place - lengths[i], breadth, lengths[i]};
        Place(item, where, _controlsWidth, _controlsHeight);
        place += lengths[i] + _spacing;
    }
}

int GridLayout::Places() const {
    return std::max(int(Items().size()), _places.Get());
}

int GridLayout::ColumnsIn(float width, int places) const {
    if (_columns > 0) return _columns;
    if (width < 0.0f) return std::max(places, 1);
    const float room = width - _padding->Width() + _spacing + 0.01f;
    return std::max(1, int(room / std::max(_cell->X + _spacing, 1.0f)));
}

LayoutWish GridLayout::WishedWidth() const {
    const int places = Places();
    const int columns = std::min(ColumnsIn(-1.0f, places), places);
    const float width = float(columns) * (_cell->X + _spacing) - (columns > 0 ? _spacing : 0.0f) + _padding->Width();
    return {_cell->X + _padding->Width(), width, 0.0f};
}

LayoutWish GridLayout::WishedHeight(float width) const {
    const int places = Places();
    const int columns = ColumnsIn(width, places);
    const int rows = (places + columns - 1) / columns;
    const float gap = _lineSpacing >= 0.0f ? _lineSpacing : _spacing;
    const float height = float(rows) * (_cell->Y + gap) - (rows > 0 ? gap : 0.0f) + _padding->Height();
    return {height, height, 0.0f};
}

void GridLayout::Arrange() {
    const std::vector<SceneObject*> items = Items();
    const Engine::Rect inside = Inside();
    const int places = Places();
    const int columns = ColumnsIn(Object().Size().X, places);
    const int rows = (places + columns - 1) / columns;
    const float gap = _lineSpacing >= 0.0f ? _lineSpacing : _spacing;
    const float height = float(rows) * (_cell->Y + gap) - gap;
    const float top = inside.Y + inside.Height - (inside.Height - height) * float(_vertical.Get()) * 0.5f;
    const bool isLastWide = _evenRows && rows * columns - places == 1;
    int next = 0;
    for (int row = 0; row < rows; ++row) {
        const int left = places - next;
        const int inRow = _evenRows ? (left + rows - row - 1) / (rows - row) : std::min(columns, left);
        const int breadth = isLastWide ? columns : inRow;
        const float width = float(breadth) * (_cell->X + _spacing) - _spacing;
        const float start = inside.X + (inside.Width - width) * float(_horizontal.Get()) * 0.5f;
        for (int i = 0; i < inRow && next + i < int(items.size()); ++i) {
            const float wider = inRow < breadth && i == inRow - 1 ? _cell->X + _spacing : 0.0f;
            Place(*items[std::size_t(next + i)],
                  {start + float(i) * (_cell->X + _spacing), top - float(row) * (_cell->Y + gap) - _cell->Y,
                   _cell->X + wider, _cell->Y},
                  true, true);
        }
        next += inRow;
    }
}

void SizeFitter::Fit() {
    Vector2 size = Object().Size();
    LayoutWish wish;
    if (_fitsWidth && ContentWish(Object(), true, -1.0f, wish))
        size.X = _maxWidth > 0.0f ? std::min(wish.Preferred, _maxWidth.Get()) : wish.Preferred;
    wish = {};
    if (_fitsHeight && ContentWish(Object(), false, size.X, wish)) size.Y = wish.Preferred;
    if (!(size == Object().Size())) Object().SetSize(size);
}

float SizeFitter::HeightAt(float width) const {
    LayoutWish wish;
    return _fitsHeight && ContentWish(Object(), false, width, wish) ? wish.Preferred : Object().Size().Y;
}

}
