#pragma once

#include "engine/core/stream.h"
#include "engine/scene/behaviour.h"
#include "engine/ui/pointer.h"

namespace Engine {

// Shows a part of its content, which the player drags. The place is the content's anchored position: in a vertical one
// 0 shows the top and it grows towards the bottom; in a horizontal one 0 shows the left end and it falls towards the
// right. Whoever writes it, tweens included, the change is told once a frame.
class ScrollView : public Behaviour, public PointerReceiver {
public:
    SceneObject& Content() const { return *_content; }
    SceneObject& Viewport() const { return _viewport ? *_viewport : Object(); }

    Vector2 Offset() const;
    void SetOffset(Vector2 offset);
    // 0..1 on each axis: 0 is the left or bottom end, 1 the right or top end.
    Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(Vector2 position);
    Stream<Vector2>& ChangeListener() { return _changeSubject; }  // the normalized position

    Vector2 Velocity() const { return _velocity; }  // canvas units a second
    void StopMoving();
    bool IsDragged() const { return _isDragged; }
    // Moves the content so that the child stands at the viewport's origin.
    void SnapTo(const SceneObject& child);
    void SetScrollable(bool isScrollable) { _isScrollable = isScrollable; }

    bool WantsDrag(Vector2 direction) const override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;
    bool OnWheel(Vector2 notches) override;

protected:
    void OnStep() override;
    void OnLateStep() override;
    void OnDisable() override;

    FIELD(SceneObject, _content);
    OPTIONAL_FIELD(SceneObject, _viewport);
    VALUE(bool, _isVertical, true);
    VALUE(bool, _isHorizontal, false);
    VALUE(bool, _isScrollable, true);
    VALUE(bool, _hasInertia, true);
    VALUE(bool, _isElastic, true);  // gives way beyond its ends and comes back

private:
    Subject<Vector2> _changeSubject;
    Vector2 _velocity;
    Vector2 _shownOffset;
    bool _isDragged = false;
};

// Stops at one child after another, as pages or as a wheel of cards.
class PagingScrollView : public ScrollView {
public:
    int PageCount() const;
    int Page() const { return _page; }
    Stream<int>& PageListener() { return _pageProperty; }
    void GoTo(int page, bool isAnimated = true);
    // To the next one; from the last one to the first, when it wraps.
    void Advance(int pages = 1);

    void OnDragBegin(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;
    bool OnWheel(Vector2 notches) override;

protected:
    void OnStep() override;

private:
    VALUE(bool, _wraps, false);
    VALUE(float, _seconds, 0.3f);  // of one move
    int _page = 0;
    int _firstPage = 0;
    Property<int> _pageProperty{0};
    bool _isMoving = false;
};

}
