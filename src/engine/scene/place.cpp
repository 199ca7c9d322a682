/*
 * Keeps where scene objects are, how large their rectangles are and which layouts are due. Setters
 * store a value and mark it through PlaceChanged and SizeChanged; readers such as ToWorld and Size
 * first settle due layouts from the outermost parent inwards, then work out what is marked. That
 * order matters, because a layout can still change the sizes that anchor points are taken from.
 * The file-wide `due` and `moved` hold the waiting layouts and the watched objects that were
 * marked. ArrangeAll settles the layouts that no reader has asked for.
 */
#include "engine/scene/access.h"
#include "engine/scene/layout.h"
#include "engine/scene/world_data.h"

// Where objects are. Places, sizes and layouts are worked out when somebody reads them; changes only leave marks. An
// object whose place is marked has only marked ones below it, so marking stops there. The same holds for sizes, along
// elements that stretch.
namespace Engine {

// Size is a cache, good only while IsSizeDirty is false; SizeOf refreshes it. The state sits
// behind a pointer, so readers of a const object can still update it.
struct SceneObject::RectState {
    RectPlace Place;
    Vector2 Size;
    bool IsSizeDirty = true;

    // Anchors that differ tie the size to the parent's; equal ones leave it at SizeDelta alone.
    bool Stretches() const { return Place.AnchorMin != Place.AnchorMax; }
};

namespace {
// Objects whose layouts are due. While there are none, reading costs nothing more.
struct DueLayouts {
    // Objects with a fit or an arrangement due. Counted apart from the list, because an object
    // stays listed after a reader has settled it.
    int Count = 0;
    std::vector<SceneObject*> Objects;
} due;

// Places have no perspective: the last row is always 0 0 0 1.
Matrix4 Combine(const Matrix4& a, const Matrix4& b) {
    Matrix4 result;
    // Column-major: an element is at column * 4 + row. Only the last column takes a's translation
    // as well, and row 3 stays as a new Matrix4 has it.
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 3; ++row)
            result.M[column * 4 + row] = a.M[row] * b.M[column * 4] + a.M[4 + row] * b.M[column * 4 + 1] +
                                         a.M[8 + row] * b.M[column * 4 + 2] + (column == 3 ? a.M[12 + row] : 0.0f);
    return result;
}

std::vector<SceneObject*> moved;

// A single flat axis is enough to leave the matrix without an inverse.
bool HasNoVolume(Vector3 scale) {
    return scale.X == 0.0f || scale.Y == 0.0f || scale.Z == 0.0f;
}
}

SceneObject::SceneObject(std::string name, MemoryUnit& unit) : _name(std::move(name)), _unit(&unit) {}
SceneObject::~SceneObject() {
    // Lowers the count if a layout was still due; the list needs its own erase, or ArrangeAll
    // would meet a dangling pointer.
    ObjectAccess::ForgetLayout(*this);
    if (_isListedAsDue) std::erase(due.Objects, this);
}

// --- place

void ObjectAccess::PlaceChanged(SceneObject& object) {
    // Several changes between two reads walk the objects below only once.
    if (std::exchange(object._isPlaceDirty, true)) return;
    if (object._placeWatchers > 0) moved.push_back(&object);
    for (SceneObject* child : object._children)
        PlaceChanged(*child);
}

// A place that is already marked gives no new entry in `moved`, so a watcher hears of the next
// change only after the place has been read again.
void ObjectAccess::WatchPlace(SceneObject& object) {
    ++object._placeWatchers;
}
void ObjectAccess::LeavePlace(SceneObject& object) {
    if (--object._placeWatchers == 0) std::erase(moved, &object);
}
void ObjectAccess::TakeMoved(std::vector<SceneObject*>& objects) {
    // Cleared before the swap, or the caller's old entries would come back as newly moved ones.
    // Swapping also hands the caller's buffer on for reuse.
    objects.clear();
    objects.swap(moved);
}

// The point the anchored position is added to, measured from the parent's pivot. With both anchors
// at 1 and a parent 200 wide with its pivot at 0.5, it is (1 - 0.5) * 200 = 100. An object without
// a parent is measured against the screen.
Vector2 ObjectAccess::AnchorPointOf(const SceneObject& object) {
    const RectPlace& place = object._rect->Place;
    Vector2 size;
    Vector2 pivot;
    if (!object._parent) {
        size = Detail::CurrentWorld().Settings.Screen;
    } else if (object._parent->_rect) {
        size = SizeOf(*object._parent);
        pivot = object._parent->_rect->Place.Pivot;
    }
    return (place.AnchorMin + (place.AnchorMax - place.AnchorMin) * place.Pivot - pivot) * size;
}

// Updates the parents too, so an unmarked object has no marked parent; PlaceChanged relies on that
// when it stops early. Runs no layouts itself: callers settle them first.
void ObjectAccess::UpdatePlace(const SceneObject& object) {
    if (!object._isPlaceDirty) return;
    Vector3 position = object._localPosition;
    if (object._rect)
        position = Vector3(AnchorPointOf(object) + object._rect->Place.AnchoredPosition, object._localPosition.Z);
    Matrix4 toWorld;
    // Without a rotation the matrix is written directly, scale on the diagonal and position in the
    // last column.
    if (object._localRotation == Quaternion::Identity())
        toWorld.M = {object._localScale.X,
                     0,
                     0,
                     0,
                     0,
                     object._localScale.Y,
                     0,
                     0,
                     0,
                     0,
                     object._localScale.Z,
                     0,
                     position.X,
                     position.Y,
                     position.Z,
                     1};
    else
        toWorld = Matrix4::Place(position, object._localRotation, object._localScale);
    if (object._parent) {
        UpdatePlace(*object._parent);
        toWorld = Combine(object._parent->_toWorld, toWorld);
    }
    object._isPlaceDirty = false;
    // An object moved from 5 to 8 and back to 5 between two reads keeps its version, so whoever
    // compares versions sees no change.
    if (toWorld == object._toWorld) return;
    object._toWorld = toWorld;
    // Counted for all together, so that a new object at the address of a destroyed one isn't taken for it.
    static std::uint32_t latestVersion = 0;
    object._placeVersion = ++latestVersion;
}

const Matrix4& SceneObject::ToWorld() const {
    // A destroyed one keeps its last place.
    if (!_isAlive) return _toWorld;
    ObjectAccess::SettleLayoutAbove(*this);
    ObjectAccess::UpdatePlace(*this);
    return _toWorld;
}

std::uint32_t SceneObject::PlaceVersion() const {
    // The version only moves on when the matrix is worked out, so it has to be brought up to date
    // first.
    ToWorld();
    return _placeVersion;
}

// With a rectangle, X and Y follow from anchors and parent size, and only Z comes from the stored
// position.
Vector3 SceneObject::LocalPosition() const {
    if (!_rect || !_isAlive) return _localPosition;
    ObjectAccess::SettleLayoutAbove(*this);
    return Vector3(ObjectAccess::AnchorPointOf(*this) + _rect->Place.AnchoredPosition, _localPosition.Z);
}

void SceneObject::SetLocalPosition(Vector3 position) {
    if (!_isAlive) return;
    if (_rect) {
        // The anchor point depends on the parent's size, so layouts above must be done before the
        // position is turned into an anchored one. With the anchor point at 100, a position of 130
        // is stored as 30.
        ObjectAccess::SettleLayoutAbove(*this);
        const Vector2 anchored = position.XY() - ObjectAccess::AnchorPointOf(*this);
        if (anchored == _rect->Place.AnchoredPosition && position.Z == _localPosition.Z) return;
        _rect->Place.AnchoredPosition = anchored;
    } else if (position == _localPosition) {
        return;
    }
    _localPosition = position;
    ObjectAccess::PlaceChanged(*this);
}

void SceneObject::SetLocalRotation(const Quaternion& rotation) {
    if (!_isAlive || rotation == _localRotation) return;
    _localRotation = rotation;
    ObjectAccess::PlaceChanged(*this);
}

void SceneObject::SetLocalScale(Vector3 scale) {
    if (!_isAlive || scale == _localScale) return;
    _localScale = scale;
    ObjectAccess::PlaceChanged(*this);
}

// Turns the world position into a local one through the inverse of the parent's matrix. Under a
// parent with a zero scale only the parent's translation is taken off.
void SceneObject::SetPosition(Vector3 position) {
    if (!_isAlive) return;
    if (!_parent) return SetLocalPosition(position);
    const Matrix4& above = _parent->ToWorld();
    // Something scaled to nothing, as at the start of a pop, has no way back from the world.
    SetLocalPosition(HasNoVolume(ObjectAccess::WorldScaleOf(*_parent)) ? position - above.Translation()
                                                                       : above.Inverse().Point(position));
}

Quaternion SceneObject::Rotation() const {
    Quaternion rotation = _localRotation;
    // Each parent's rotation goes on the left, so the outermost one is applied last.
    for (const SceneObject* above = _parent; above; above = above->_parent)
        rotation = above->_localRotation * rotation;
    return rotation;
}

void SceneObject::SetRotation(const Quaternion& rotation) {
    // Taking off the parent's rotation multiplies quaternions, and normalizing keeps rounding
    // errors from building up in the stored one.
    SetLocalRotation(_parent ? (_parent->Rotation().Inverse() * rotation).Normalized() : rotation);
}

// Multiplies the local scales up to the root without regard to rotations between them.
Vector3 ObjectAccess::WorldScaleOf(const SceneObject& object) {
    Vector3 scale = object._localScale;
    for (const SceneObject* above = object._parent; above; above = above->_parent)
        scale = Scale(scale, above->_localScale);
    return scale;
}

// --- rectangles

void SceneObject::AddRect() {
    if (_rect) return;
    _rect = std::make_unique<RectState>();
    ObjectAccess::PlaceChanged(*this);
    MarkLayoutDirty();
}

const RectPlace& SceneObject::Rect() const {
    if (!_rect) throw InvalidOperationException("The object " + _name + " has no rectangle.");
    // Called for its effect: a due layout may still change the place that is returned.
    Size();
    return _rect->Place;
}

// Adds a rectangle if there is none, whereas SetAnchoredPosition and SetPivot read Rect() first
// and so throw without one.
void SceneObject::SetRect(const RectPlace& rect) {
    if (!_isAlive) return;
    if (!_rect) AddRect();
    RectPlace& place = _rect->Place;
    // Only these three values enter into the size. A new pivot or anchored position moves the
    // object and what is below it but makes no layout due.
    const bool isResized =
        place.SizeDelta != rect.SizeDelta || place.AnchorMin != rect.AnchorMin || place.AnchorMax != rect.AnchorMax;
    const bool isMoved = place.AnchoredPosition != rect.AnchoredPosition || place.Pivot != rect.Pivot;
    if (!isResized && !isMoved) return;
    place = rect;
    ObjectAccess::PlaceChanged(*this);
    if (!isResized) return;
    ObjectAccess::SizeChanged(*this);
    // The parent's layouts may take their own size from this one.
    ObjectAccess::ChildrenChanged(_parent);
}

void SceneObject::SetAnchoredPosition(Vector2 position) {
    RectPlace rect = Rect();
    rect.AnchoredPosition = position;
    SetRect(rect);
}

void SceneObject::SetPivot(Vector2 pivot) {
    RectPlace rect = Rect();
    rect.Pivot = pivot;
    SetRect(rect);
}

void SceneObject::SetSize(Vector2 size) {
    if (!_isAlive || size == Size()) return;
    RectPlace rect = Rect();
    // Changes SizeDelta by the difference, which also works for stretched elements. Across a
    // parent 400 wide, a delta of -20 gives 380; asking for 300 adds -80, and 400 - 100 is 300.
    rect.SizeDelta += size - Size();
    SetRect(rect);
}

Vector2 ObjectAccess::SizeOf(const SceneObject& object) {
    if (!object._rect) return {};
    SceneObject::RectState& rect = *object._rect;
    if (!std::exchange(rect.IsSizeDirty, false)) return rect.Size;
    const RectPlace& place = rect.Place;
    rect.Size = place.SizeDelta;
    // Only a stretched element asks for its parent's size, so the recursion ends at the first one
    // that doesn't stretch.
    if (rect.Stretches()) {
        const Vector2 above = object._parent ? SizeOf(*object._parent) : Detail::CurrentWorld().Settings.Screen;
        rect.Size += (place.AnchorMax - place.AnchorMin) * above;
    }
    return rect.Size;
}

Vector2 SceneObject::Size() const {
    if (!_rect) return {};
    if (!_isAlive) return _rect->Size;
    ObjectAccess::SettleLayoutAbove(*this);
    // Its own fit can change the size, its arrangement only concerns the children, so that stays
    // due.
    if (_isFitDue) ObjectAccess::SettleLayout(const_cast<SceneObject&>(*this), false);
    return ObjectAccess::SizeOf(*this);
}

Engine::Rect SceneObject::LocalRect() const {
    const Vector2 size = Size();
    // The local origin is the pivot: at 0.5, a 200 by 100 rectangle starts at -100, -50.
    const Vector2 corner = _rect ? -(_rect->Place.Pivot * size) : Vector2{};
    return {corner.X, corner.Y, size.X, size.Y};
}

Engine::Rect SceneObject::WorldRect() const {
    // Taken before the matrix, because reading the size may run a fit that changes the place.
    const Engine::Rect local = LocalRect();
    const Matrix4& toWorld = ToWorld();
    Vector2 low{std::numeric_limits<float>::max(), std::numeric_limits<float>::max()};
    Vector2 high = -low;
    // All four corners are needed, since under a rotation any of them can be the outermost. The
    // result is the upright box around them.
    for (const Vector2 corner :
         {local.Min(), local.Max(), Vector2{local.X, local.Max().Y}, Vector2{local.Max().X, local.Y}}) {
        const Vector3 point = toWorld.Point(corner);
        low = {std::min(low.X, point.X), std::min(low.Y, point.Y)};
        high = {std::max(high.X, point.X), std::max(high.Y, point.Y)};
    }
    return {low.X, low.Y, high.X - low.X, high.Y - low.Y};
}

// --- layouts

void ObjectAccess::SetDue(SceneObject& object, bool isFitDue, bool isArrangeDue) {
    const bool wasDue = object._isFitDue || object._isArrangeDue;
    object._isFitDue = isFitDue;
    object._isArrangeDue = isArrangeDue;
    due.Count += int(isFitDue || isArrangeDue) - int(wasDue);
}

void ObjectAccess::MarkDue(SceneObject& object) {
    // What a layout changes about its own element or its children is no news to it.
    if (!object._layouts || object._isArranging || !object._isAlive) return;
    // A change made during the object's own fit asks for an arrangement but not for another fit,
    // which would keep it due for ever.
    SetDue(object, object._isFitDue || !object._isFitting, true);
    if (!std::exchange(object._isListedAsDue, true)) due.Objects.push_back(&object);
}

void ObjectAccess::SizeChanged(SceneObject& object) {
    // A size already marked makes nothing due again until SizeOf has read it.
    if (!object._rect || std::exchange(object._rect->IsSizeDirty, true)) return;
    MarkDue(object);
    for (SceneObject* child : object._children)
        if (child->_rect && child->_rect->Stretches()) SizeChanged(*child);
}

// A layout's own size may follow from its children, and so the layouts around it.
void ObjectAccess::ChildrenChanged(SceneObject* parent) {
    // Goes up only through parents that have layouts; the first one without any ends the chain,
    // and so does one that is just arranging.
    for (; parent && parent->_layouts && !parent->_isArranging; parent = parent->_parent)
        MarkDue(*parent);
}

void SceneObject::MarkLayoutDirty() {
    ObjectAccess::MarkDue(*this);
    ObjectAccess::ChildrenChanged(_parent);
}

void ObjectAccess::SettleLayoutAbove(const SceneObject& object) {
    if (due.Count > 0 && object._parent) SettleLayout(*object._parent, true);
}

// Parents go first, as their arrangement can set this object's size. Within one object the fit
// precedes the arrangement, which needs the final size. The two running flags keep reads made by a
// layout from starting it again.
void ObjectAccess::SettleLayout(SceneObject& object, bool andArrange) {
    if (object._parent) SettleLayout(*object._parent, true);
    if (object._isFitDue && !object._isFitting && !object._isArranging) {
        // Cleared before the call, so that marks made while the layouts run aren't lost.
        SetDue(object, false, object._isArrangeDue);
        object._isFitting = true;
        CallLayouts(object, false);
        object._isFitting = false;
    }
    if (andArrange && object._isArrangeDue && !object._isFitting && !object._isArranging) {
        // From here on a new size is news again.
        SizeOf(object);
        SetDue(object, object._isFitDue, false);
        object._isArranging = true;
        CallLayouts(object, true);
        object._isArranging = false;
    }
}

void ObjectAccess::CallLayouts(SceneObject& object, bool isArranging) {
    // Works on a copy, since a layout may add or remove behaviours.
    for (Behaviour* behaviour : std::vector(object._behaviours)) {
        ILayout* layout = behaviour->IsAlive() && behaviour->Enabled() ? dynamic_cast<ILayout*>(behaviour) : nullptr;
        if (!layout) continue;
        // One failing layout is reported and the others still run; the caller also gets to reset
        // its running flag.
        try {
            isArranging ? layout->Arrange() : layout->Fit();
        } catch (...) {
            ReportUnhandled(std::current_exception(),
                            BehaviourAccess::ShortName(*behaviour) + (isArranging ? "::Arrange" : "::Fit"));
        }
    }
}

void ObjectAccess::ArrangeAll() {
    // Layouts that keep disturbing each other go on in the next frame.
    for (int round = 0; round < 8 && !due.Objects.empty(); ++round)
        for (SceneObject* object : std::exchange(due.Objects, {})) {
            // Reset before settling, or an object disturbed again couldn't be listed again.
            object->_isListedAsDue = false;
            if (object->_isFitDue || object->_isArrangeDue) SettleLayout(*object, true);
        }
}

void ObjectAccess::ForgetLayout(SceneObject& object) {
    // Leaves the object in the list; PruneLayouts or the destructor takes it out.
    SetDue(object, false, false);
}

void ObjectAccess::PruneLayouts() {
    std::erase_if(due.Objects, [](SceneObject* object) {
        if (object->_isAlive) return false;
        object->_isListedAsDue = false;
        return true;
    });
}

// The children a layout has to place, in their order: with a rectangle, active themselves and not
// about to be destroyed.
std::vector<SceneObject*> LayoutChildren(const SceneObject& object) {
    std::vector<SceneObject*> children;
    for (SceneObject* child : object.Children())
        if (child->HasRect() && child->ActiveSelf() && !child->IsMarkedForDestruction()) children.push_back(child);
    return children;
}

}
