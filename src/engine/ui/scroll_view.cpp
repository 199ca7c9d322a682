#include "engine/ui/scroll_view.h"

#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"

namespace Engine {

BEHAVIOUR(ScrollView)
BEHAVIOUR(PagingScrollView)

namespace {

constexpr float Deceleration = 0.135f;    // what is left of the speed after a second
constexpr float SlowestSpeed = 8.0f;      // canvas units a second; below it stands still
constexpr float RollingSpeed = 250.0f;    // above it a press only stops the content
constexpr float FlickSpeed = 400.0f;      // above it a short pull turns the page
constexpr double PaceSeconds = 0.08;      // of the finger before it lifts, which the content keeps
constexpr float ReturnPerSecond = 14.0f;  // how fast it comes back from beyond its ends
constexpr float WheelNotch = 220.0f;      // canvas units
constexpr float WheelPerSecond = 16.0f;

// What a pull beyond the end gives: ever less, and never a whole viewport.
float Stretched(float beyond, float size) {
    if (size <= 0.0f) return 0.0f;
    return std::copysign((1.0f - 1.0f / (std::fabs(beyond) * 0.55f / size + 1.0f)) * size, beyond);
}

}

Engine::Rect ScrollView::ContentRect() const {
    const Engine::Rect local = _content->LocalRect();
    const Vector3 place = _content->LocalPosition();
    const Vector3 scale = _content->LocalScale();
    return {place.X + local.X * scale.X, place.Y + local.Y * scale.Y, local.Width * scale.X, local.Height * scale.Y};
}

bool ScrollView::IsWide() const {
    // By less than a pixel many windows are wider.
    if (!_isHorizontal || Screen::View().Width <= Screen::Width() + 4.0f) return false;
    const Engine::Rect place = Viewport().WorldRect();
    return place.X <= 1.0f && place.X + place.Width >= Screen::Width() - 1.0f;
}

Engine::Rect ScrollView::ViewRect() const {
    Engine::Rect view = Viewport().LocalRect();
    if (_staysInCanvas || !IsWide()) return view;
    const float scale = Viewport().WorldRect().Width / std::max(view.Width, 1.0f);
    const Engine::Rect window = Screen::View();
    view.X += (window.X - Viewport().WorldRect().X) / scale;
    view.Width = window.Width / scale;
    return view;
}

Vector2 ScrollView::Overshoot(Vector2 offset) const {
    const Engine::Rect view = ViewRect();
    const Vector2 moved = offset - Offset();
    const Engine::Rect content = ContentRect();
    const float left = content.X + moved.X - view.X;
    const float right = left + content.Width - view.Width;
    const float top = content.Y + content.Height + moved.Y - view.Y - view.Height;
    const float bottom = content.Y + moved.Y - view.Y;
    Vector2 beyond;
    // Content that is too small stands at the left or the top.
    if ((_centersFew || IsWide()) && content.Width <= view.Width)
        beyond.X = (left + right) * 0.5f;
    else if (left > 0.0f || content.Width <= view.Width)
        beyond.X = left;
    else if (right < 0.0f)
        beyond.X = right;
    if (top < 0.0f || content.Height <= view.Height)
        beyond.Y = top;
    else if (bottom > 0.0f)
        beyond.Y = bottom;
    return AlongAxes(beyond);
}

Vector2 ScrollView::NormalizedPosition() const {
    const Engine::Rect view = ViewRect();
    const Engine::Rect content = ContentRect();
    const Vector2 room = content.Size() - view.Size();
    return {room.X > 0.0f ? (view.X - content.X) / room.X : 0.0f, room.Y > 0.0f ? (view.Y - content.Y) / room.Y : 1.0f};
}

void ScrollView::SetNormalizedPosition(Vector2 position) {
    const Engine::Rect content = ContentRect();
    const Vector2 room = content.Size() - ViewRect().Size();
    const Vector2 way = NormalizedPosition() - position;
    SetOffset(Offset() + AlongAxes({std::max(room.X, 0.0f) * way.X, std::max(room.Y, 0.0f) * way.Y}));
}

void ScrollView::SnapTo(const SceneObject& child) {
    const Vector3 place = Viewport().LocalPosition() + child.LocalPosition();
    _content->SetLocalPosition({-place.X, -place.Y, 0.0f});
}

void ScrollView::Center(const SceneObject& child) {
    StopMoving();
    const Vector3 middle = _content->Parent()->PointToLocal(child.PointToWorld(child.LocalRect().Center()));
    const Vector2 wanted = Offset() + AlongAxes(Viewport().LocalRect().Center() - Vector2{middle.X, middle.Y});
    SetOffset(wanted - Overshoot(wanted));
}

bool ScrollView::KeepsPress(const PointerEvent&) {
    const bool isRolling = _velocity.Length() > RollingSpeed;
    _velocity = {};
    _wheelWay = {};
    return isRolling;
}

bool ScrollView::WantsDrag(Vector2 direction) const {
    if (!_isScrollable) return false;
    if (_isVertical && _isHorizontal) return true;
    return _isVertical ? std::fabs(direction.Y) >= std::fabs(direction.X)
                       : _isHorizontal && std::fabs(direction.X) >= std::fabs(direction.Y);
}

void ScrollView::OnDragBegin(const PointerEvent& event) {
    _isDragged = _isTouched = true;
    _velocity = {};
    _wheelWay = {};
    _dragOffset = Offset();
    _trail = {{Time::Real() - double(Time::UnscaledDelta()), _dragOffset}};
    _dragPointer = Viewport().PointToLocal(event.Position).XY();
}

void ScrollView::OnDrag(const PointerEvent& event) {
    if (!_isDragged) return;
    const Vector2 way = AlongAxes(Viewport().PointToLocal(event.Position).XY() - _dragPointer);
    const Vector2 wanted = _dragOffset + way;
    const Vector2 beyond = Overshoot(wanted);
    const Vector2 size = Viewport().Size();
    const Vector2 given = _isElastic ? Vector2{Stretched(beyond.X, size.X), Stretched(beyond.Y, size.Y)} : Vector2{};
    SetOffset(wanted - beyond + given);
}

void ScrollView::OnDragEnd(const PointerEvent&) {
    _isDragged = false;
    if (!_hasInertia) _velocity = {};
}

bool ScrollView::OnWheel(Vector2 notches) {
    const Vector2 way =
        AlongAxes({_isVertical ? notches.X : notches.X + notches.Y, -notches.Y}) * (_isScrollable ? WheelNotch : 0.0f);
    const Vector2 before = _wheelWay;
    const Vector2 wanted = Offset() + before + way;
    _wheelWay = before + way - Overshoot(wanted);
    _velocity = {};
    _isTouched = true;
    // At its end the view around it may go on.
    return (_wheelWay - before).Length() > 1.0f || before.Length() > 1.0f;
}

void ScrollView::OnStep() {
    const float seconds = Time::UnscaledDelta();
    if (seconds <= 0.0f) return;
    const Vector2 offset = Offset();
    if (_isDragged) {
        const double now = Time::Real();
        while (_trail.size() > 1 && _trail.front().first < now - PaceSeconds)
            _trail.erase(_trail.begin());
        _trail.emplace_back(now, offset);
        const auto& [then, from] = _trail.front();
        _velocity = (offset - from) / float(now - then);
        return;
    }
    const Vector2 beyond = Overshoot(offset);
    if (!_isTouched && IsWide() && !(beyond == Vector2{})) return SetOffset(offset - beyond);
    if (_velocity == Vector2{} && _wheelWay == Vector2{} && beyond.SqrLength() < 0.0001f) return;

    Vector2 next = offset;
    if (!(_wheelWay == Vector2{})) {
        const Vector2 step = _wheelWay * (1.0f - std::exp(-seconds * WheelPerSecond));
        const bool isLast = _wheelWay.Length() < 1.0f;
        next += isLast ? _wheelWay : step;
        _wheelWay = isLast ? Vector2{} : _wheelWay - step;
    }
    next += _velocity * seconds;
    _velocity = _velocity * std::pow(Deceleration, seconds);
    const auto settle = [&](float& place, float& speed, float over) {
        if (over != 0.0f) {
            const float back = over * (1.0f - std::exp(-seconds * ReturnPerSecond));
            place -= !_isElastic || std::fabs(over) < 0.5f ? over : back;
            speed *= std::exp(-seconds * 20.0f);
        }
        if (std::fabs(speed) < SlowestSpeed) speed = 0.0f;
    };
    const Vector2 over = Overshoot(next);
    settle(next.X, _velocity.X, over.X);
    settle(next.Y, _velocity.Y, over.Y);
    if (!(next == offset)) SetOffset(next);
}

void ScrollView::OnLateStep() {
    const Engine::Rect rect = ContentRect();
    const Vector2 size = Viewport().Size();
    if (rect == _toldRect && size == _toldSize) return;
    _toldRect = rect;
    _toldSize = size;
    _changeSubject.Emit(NormalizedPosition());
}

void ScrollView::OnDisable() {
    _isDragged = false;
    _velocity = {};
    _wheelWay = {};
    _isTouched = false;
}

PagingScrollView::PagingScrollView() {
    _isVertical = false;
    _isHorizontal = true;
}

std::vector<SceneObject*> PagingScrollView::Pages() const {
    std::vector<SceneObject*> pages;
    for (SceneObject* child : _content->Children())
        if (child->ActiveSelf() && child->HasRect() && !child->IsMarkedForDestruction()) pages.push_back(child);
    return pages;
}

Vector2 PagingScrollView::OffsetOf(const SceneObject& page) const {
    // Not by way of the world: from there none leads back to what is scaled to nothing, as at the start of a pop.
    const Vector2 onContent = page.LocalPosition().XY() + page.LocalRect().Center();
    const Vector2 center = (_content->LocalPosition() + Scale(onContent, _content->LocalScale())).XY();
    return Offset() + AlongAxes(Viewport().LocalRect().Center() - center);
}

Vector2 PagingScrollView::Overshoot(Vector2 offset) const {
    const std::vector<SceneObject*> pages = Pages();
    if (pages.empty()) return {};
    const Vector2 first = OffsetOf(*pages.front());
    const Vector2 last = OffsetOf(*pages.back());
    const auto beyond = [](float value, float a, float b) {
        return value - Clamp(value, std::min(a, b), std::max(a, b));
    };
    return AlongAxes({beyond(offset.X, first.X, last.X), beyond(offset.Y, first.Y, last.Y)});
}

void PagingScrollView::GoTo(int page, bool isAnimated) {
    const std::vector<SceneObject*> pages = Pages();
    if (pages.empty()) return;
    page = std::clamp(page, 0, int(pages.size()) - 1);
    const Vector2 offset = OffsetOf(*pages[std::size_t(page)]);
    _move.Kill();
    StopMoving();
    if (isAnimated)
        _move = Tween::MoveAnchored(_content, offset, _seconds).Ease(Ease::OutCubic).Unscaled();
    else
        SetOffset(offset);
    _page = page;
}

void PagingScrollView::Advance(int pages) {
    const int count = PageCount();
    if (count == 0 || IsDragged()) return;
    const int next = Page() + pages;
    GoTo(_wraps ? (next % count + count) % count : next);
}

void PagingScrollView::OnDragBegin(const PointerEvent& event) {
    _move.Kill();
    ScrollView::OnDragBegin(event);
}

void PagingScrollView::OnDragEnd(const PointerEvent& event) {
    const Vector2 speed = Velocity();
    ScrollView::OnDragEnd(event);
    const std::vector<SceneObject*> pages = Pages();
    int nearest = 0;
    float distance = 0.0f;
    for (int i = 0; i < int(pages.size()); ++i) {
        const float away = (OffsetOf(*pages[std::size_t(i)]) - Offset()).Length();
        if (i > 0 && away >= distance) continue;
        nearest = i;
        distance = away;
    }
    // A flick turns the page however short it was. Towards the left and up is on.
    const float pace = speed.Y - speed.X;
    if (nearest == Page() && std::fabs(pace) > FlickSpeed) nearest += pace > 0.0f ? 1 : -1;
    GoTo(nearest);
}

bool PagingScrollView::OnWheel(Vector2 notches) {
    if (_move.IsRunning()) return true;
    const int before = Page();
    Advance(notches.X + notches.Y < 0.0f ? 1 : -1);
    return Page() != before;
}

void PagingScrollView::OnLateStep() {
    ScrollView::OnLateStep();
    if (!_marks) return;
    int index = 0;
    for (SceneObject* mark : _marks->Children()) {
        if (Toggle* toggle = mark->Get<Toggle>()) toggle->SetOn(index == Page(), false);
        ++index;
    }
}

void PagingScrollView::OnDisable() {
    _move.Kill(true);
    ScrollView::OnDisable();
}

}
