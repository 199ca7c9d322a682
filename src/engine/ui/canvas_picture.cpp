/*
 * Turns the active elements below one canvas into a flat row of parts, cuts the row into stretches
 * and keeps a draw list for each, so that a change costs only the stretches it touches. Update
 * walks the tree when a version number has moved, then works out the groups and compares places;
 * Append fills the dirty stretches, and Hit reads the same row from its end. Parts hold plain
 * pointers and indices, so after a change of the tree Update has to run before the other two.
 */
#include "engine/ui/canvas_picture.h"

#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/mask.h"

namespace Engine {

namespace {

// So many parts are filled together: few enough that a running timer costs little.
constexpr std::size_t ShortestStretch = 16;
constexpr std::size_t LongestStretch = 96;
// Outlines and shadows may reach so far beyond a rectangle, in canvas units.
constexpr float Overhang = 120.0f;
// Pictures that are so near get ready to come into view.
constexpr float Foresight = 600.0f;
// What comes so near to the edge of the canvas reaches it.
constexpr float EdgeWidth = 10.0f;
// So far outside of the window's edge does a ground end, with its soft edge and its round corners.
constexpr float Beyond = 80.0f;
// What can't be used is pale as well as grey.
constexpr float GrayedAlpha = 0.72f;

// The upright box around a turned rectangle: each half extent adds up what both half axes reach in
// that direction. A rectangle of 100 by 20 turned by 90 degrees gets a box 20 wide and 100 high.
Rect BoundsOf(const Transform2D& place, Rect local) {
    const Vector2 center = place.Point(local.Center());
    const Vector2 x = place.XAxis * (local.Width * 0.5f);
    const Vector2 y = place.YAxis * (local.Height * 0.5f);
    const Vector2 half{std::fabs(x.X) + std::fabs(y.X), std::fabs(x.Y) + std::fabs(y.Y)};
    return {center.X - half.X, center.Y - half.Y, half.X * 2.0f, half.Y * 2.0f};
}

// Takes the point back into the element's own units, so it is exact for turned elements too. With
// the axes (2, 0) and (0, 2) and the origin (10, 10), the point (30, 14) becomes (10, 2).
bool Contains(const Transform2D& place, Rect local, Vector2 point) {
    const Vector2 way = point - place.Origin;
    const float area = place.XAxis.X * place.YAxis.Y - place.XAxis.Y * place.YAxis.X;
    // Axes that span no area leave nothing to hit, and the division below would fail.
    if (area == 0.0f) return false;
    return local.Contains({(way.X * place.YAxis.Y - way.Y * place.YAxis.X) / area,
                           (place.XAxis.X * way.Y - place.XAxis.Y * way.X) / area});
}

bool Touches(const Rect& a, const Rect& b, float margin) {
    return a.X < b.X + b.Width + margin && b.X < a.X + a.Width + margin && a.Y < b.Y + b.Height + margin &&
           b.Y < a.Y + a.Height + margin;
}

}

// Starts ahead of _seenElements, which is 0 in a new picture, so the first Update walks the tree.
// All canvases share it: a switch in one makes the others walk as well.
std::uint32_t CanvasPicture::_elementsVersion = 1;

bool CanvasPicture::Update() {
    bool hasChanged = false;
    if (_seenElements != _elementsVersion || _seenTree != _canvas.Object().TreeVersion()) {
        _seenElements = _elementsVersion;
        _seenTree = _canvas.Object().TreeVersion();
        Walk();
        hasChanged = true;
    }
    // Has to follow Walk, which replaces the groups, and precede the loop, which reads their
    // HasChanged.
    const bool haveGroupsChanged = UpdateGroups();

    const Matrix4 toCanvas = _isInWorld ? _canvas.Object().ToWorld().Inverse() : Matrix4();
    for (Stretch& stretch : _stretches) {
        bool isDirty = false;
        for (std::size_t i = stretch.First; i < stretch.End; ++i) {
            Part& part = _parts[i];
            part.IsDirty = false;
            if (part.Kind == PartKind::EndMask) continue;
            const Rect local = part.Object->LocalRect();
            const std::uint32_t version = part.Object->PlaceVersion();
            part.IsDirty = version != part.PlaceVersion || !(local == part.Local);
            if (part.IsDirty) {
                part.PlaceVersion = version;
                part.Local = local;
                part.Place = PlaceOf(*part.Object, toCanvas);
                part.Bounds = BoundsOf(part.Place, local);
            }
            isDirty |= part.IsDirty || (part.Graphic && part.Graphic->_isDirty) ||
                       (haveGroupsChanged && _groups[std::size_t(part.Group)].HasChanged);
        }
        // A mask that moved cuts what stands in later stretches anew.
        for (int mask = _parts[stretch.First].Mask; mask >= 0 && !isDirty; mask = _parts[std::size_t(mask)].Mask)
            isDirty = _parts[std::size_t(mask)].IsDirty;
        // Only added to, since Append is what clears it: several Updates in a row lose no change.
        // The masks looked up above already carry this pass's IsDirty, because a mask begins
        // before what lies in it.
        stretch.IsDirty |= isDirty;
        hasChanged |= isDirty;
    }
    return hasChanged;
}

Transform2D CanvasPicture::PlaceOf(const SceneObject& object, const Matrix4& toCanvas) const {
    return _isInWorld ? Transform2D(toCanvas * object.ToWorld()) : Transform2D(object.ToWorld());
}

void CanvasPicture::Walk() {
    // The old rows serve only for comparison. Nothing here keeps their elements alive, so TakeOver
    // compares the old pointers but doesn't follow them.
    std::vector<Part> parts = std::exchange(_parts, {});
    std::vector<Group> groups = std::exchange(_groups, {});
    std::vector<Stretch> stretches = std::exchange(_stretches, {});
    _parts.reserve(parts.size());
    _groups.push_back({-1});
    WalkObject(_canvas.Object(), 0, -1);
    Cut();
    TakeOver(std::move(parts), std::move(groups), std::move(stretches));
}

// Adds an element before its children, which gives the order of drawing, and a group before the
// groups inside it, which UpdateGroups relies on. Group and mask are passed by value, so what an
// element sets doesn't reach its siblings.
void CanvasPicture::WalkObject(SceneObject& object, int group, int mask) {
    Graphic* graphics[4];
    int graphicCount = 0;
    bool isCatcher = false;
    Mask* maskSource = nullptr;
    for (Behaviour* behaviour : object.Behaviours()) {
        if (!behaviour->IsActiveAndEnabled()) continue;
        if (auto* graphic = dynamic_cast<Graphic*>(behaviour)) {
            if (graphicCount < 4) graphics[graphicCount++] = graphic;
        } else if (auto* canvas = dynamic_cast<Canvas*>(behaviour)) {
            // No part has been added yet, so this leaves the element and all below it out of the
            // row.
            if (canvas != &_canvas && canvas->IsDrawnByItself()) return;
        } else if (auto* source = dynamic_cast<CanvasGroup*>(behaviour)) {
            _groups.push_back({group, source});
            group = int(_groups.size()) - 1;
        } else if (auto* masking = dynamic_cast<Mask*>(behaviour)) {
            maskSource = masking;
        } else if (auto* receiver = dynamic_cast<PointerReceiver*>(behaviour)) {
            isCatcher |= receiver->FillsRect();
            if (auto* control = dynamic_cast<Control*>(behaviour); control && control->GraysOut()) {
                _groups.push_back({group, nullptr, control});
                group = int(_groups.size()) - 1;
            }
        }
    }

    // Reads group and mask at the time of the call. So BeginMask holds the mask around it, while
    // EndMask, added after mask has moved on, holds the index of its own beginning.
    const auto add = [&](PartKind kind, Graphic* graphic) {
        _parts.push_back({kind, true, group, mask, &object, graphic});
    };
    // Without a graphic there would be no part for Hit to find; this one is only a rectangle.
    if (isCatcher && graphicCount == 0) add(PartKind::Catcher, nullptr);
    if (maskSource) {
        if (graphicCount > 0 && maskSource->ShowsImage()) add(PartKind::Graphic, graphics[0]);
        add(PartKind::BeginMask, graphicCount > 0 ? graphics[0] : nullptr);
        mask = int(_parts.size()) - 1;
    } else {
        for (int i = 0; i < graphicCount; ++i)
            add(PartKind::Graphic, graphics[i]);
    }
    for (SceneObject* child : object.Children()) {
        if (child->ActiveSelf() && child->HasRect()) WalkObject(*child, group, mask);
    }
    if (maskSource) add(PartKind::EndMask, graphicCount > 0 ? graphics[0] : nullptr);
}

// Where a stretch ends is decided by the element itself, not by counting: so a new element changes one stretch, and not
// all that follow. A rectangular mask is opened again in the next stretch; a shaped one stays within one.
void CanvasPicture::Cut() {
    std::size_t first = 0;
    int shapes = 0;
    for (std::size_t i = 0; i < _parts.size(); ++i) {
        const std::size_t length = i + 1 - first;
        if (_parts[i].Graphic && _parts[i].Kind == PartKind::BeginMask) ++shapes;
        if (_parts[i].Graphic && _parts[i].Kind == PartKind::EndMask) --shapes;
        // The top five bits of the mixed address have to be zero, which makes about one element in
        // 32 an end. The address doesn't change between walks, so neither does the answer.
        const bool isEnd = std::hash<const void*>()(_parts[i].Object) / 64 * 0x9E3779B97F4A7C15u >> 59 == 0;
        const bool isLong = length >= (isEnd ? ShortestStretch : LongestStretch);
        // The last part closes its stretch whatever the length. Before that, with ends at the
        // indices 9 and 20, a length of 10 is too short for a cut and one of 21 is enough.
        if (i + 1 < _parts.size() && (shapes > 0 || !isLong)) continue;
        _stretches.push_back({first, i + 1, {}, true});
        first = i + 1;
    }
}

// Stretches that hold the same as before keep their lists.
void CanvasPicture::TakeOver(std::vector<Part> parts, std::vector<Group> groups, std::vector<Stretch> stretches) {
    const auto isSameGroup = [](const Group& a, const Group& b) {
        return a.Source == b.Source && a.Grayed == b.Grayed && (a.Parent < 0) == (b.Parent < 0);
    };
    for (Group& group : _groups)
        for (const Group& before : groups)
            if (isSameGroup(group, before)) {
                // A new group starts at an alpha of 1. Had it stood at 0.5 before, UpdateGroups
                // would see a change and have its stretches filled again.
                group.Alpha = before.Alpha;
                group.Gray = before.Gray;
                break;
            }

    const auto isSame = [&](const Part& part, const Part& before) {
        // Masks are compared by their elements, for an index shifts when a part is added further
        // ahead.
        const SceneObject* mask = part.Mask < 0 ? nullptr : _parts[std::size_t(part.Mask)].Object;
        const SceneObject* maskBefore = before.Mask < 0 ? nullptr : parts[std::size_t(before.Mask)].Object;
        return part.Kind == before.Kind && part.Object == before.Object && part.Graphic == before.Graphic &&
               mask == maskBefore && isSameGroup(_groups[std::size_t(part.Group)], groups[std::size_t(before.Group)]);
    };
    std::unordered_map<const SceneObject*, Stretch*> known;
    for (Stretch& stretch : stretches)
        known.emplace(parts[stretch.First].Object, &stretch);
    for (Stretch& stretch : _stretches) {
        const auto found = known.find(_parts[stretch.First].Object);
        if (found == known.end()) continue;
        Stretch& before = *found->second;
        const auto begin = parts.begin() + std::ptrdiff_t(before.First);
        const auto end = parts.begin() + std::ptrdiff_t(before.End);
        if (!std::equal(_parts.begin() + std::ptrdiff_t(stretch.First), _parts.begin() + std::ptrdiff_t(stretch.End),
                        begin, end, isSame))
            continue;
        for (std::size_t i = 0; i < stretch.End - stretch.First; ++i) {
            Part& part = _parts[stretch.First + i];
            const Part& old = parts[before.First + i];
            part.PlaceVersion = old.PlaceVersion;
            part.Local = old.Local;
            part.Place = old.Place;
            part.Bounds = old.Bounds;
        }
        stretch.List = std::move(before.List);
        stretch.IsDirty = before.IsDirty;
        // The list has been moved out, so no second stretch may take it.
        known.erase(found);
    }
}

bool CanvasPicture::UpdateGroups() {
    // Everything that the canvas itself inherits from the tree above it.
    Group root{-1};
    for (const SceneObject* above = _canvas.Object().Parent(); above; above = above->Parent()) {
        if (const auto* group = above->Get<CanvasGroup>(); group && group->IsActiveAndEnabled()) {
            root.Alpha *= group->Alpha();
            root.CatchesTaps &= group->CatchesTaps();
        }
    }
    bool hasChanged = false;
    for (Group& group : _groups) {
        // Parents stand before their children, so one pass is enough. Only alpha, gray and taps
        // are copied back from next; its other fields are the parent's.
        Group next = group.Parent < 0 ? root : _groups[std::size_t(group.Parent)];
        if (group.Source) {
            next.Alpha *= group.Source->Alpha();
            next.CatchesTaps &= group.Source->CatchesTaps();
        }
        // Greyed inside a group of alpha 0.5, a control ends at 0.5 * 0.72 = 0.36.
        if (group.Grayed && !group.Grayed->Interactable()) {
            next.Gray = 1.0f;
            next.Alpha *= GrayedAlpha;
        }
        // Whether taps are caught changes no picture, and Hit reads it directly, so it is left
        // out.
        group.HasChanged = next.Alpha != group.Alpha || next.Gray != group.Gray;
        group.Alpha = next.Alpha;
        group.Gray = next.Gray;
        group.CatchesTaps = next.CatchesTaps;
        hasChanged |= group.HasChanged;
    }
    return hasChanged;
}

bool CanvasPicture::IsSeenBeside(const Part& part) const {
    const int around = MaskAround(part);
    return GoesOn(part) || (around >= 0 && GoesOn(_parts[std::size_t(around)]));
}

SceneObject* CanvasPicture::Hit(Vector2 point) {
    // What goes on around the canvas is there what it is at the nearest edge.
    const Vector2 nearest{Clamp(point.X, EdgeWidth, Screen::Width() - EdgeWidth),
                          Clamp(point.Y, EdgeWidth, Screen::Height() - EdgeWidth)};
    const bool isBeside = !_isInWorld && !Rect{0.0f, 0.0f, Screen::Width(), Screen::Height()}.Contains(point);
    const auto contains = [&](const Part& part) {
        return Contains(part.Place, part.Local, isBeside && GoesOn(part) ? nearest : point);
    };
    for (std::size_t i = _parts.size(); i-- > 0;) {
        const Part& part = _parts[i];
        if (part.Kind == PartKind::BeginMask || part.Kind == PartKind::EndMask) continue;
        // A quick test first. It is skipped beside the canvas, because the bounds end before a
        // picture that goes on does.
        if (!part.Bounds.Contains(point) && !isBeside) continue;
        if (!_groups[std::size_t(part.Group)].CatchesTaps) continue;
        if (part.Graphic && !part.Graphic->CatchesTaps()) continue;
        if (!part.Object->IsActive() || !contains(part) || (isBeside && !IsSeenBeside(part))) continue;
        const int around = MaskAround(part);
        const auto lets = [&](int mask) { return contains(_parts[std::size_t(mask)]); };
        // A graphic outside of its mask is hit only where that mask isn't. The masks further out
        // must all hold the point, shaped ones with their whole rectangle.
        bool isSeen = around == part.Mask || !lets(part.Mask);
        for (int mask = around; mask >= 0 && isSeen; mask = _parts[std::size_t(mask)].Mask)
            isSeen = lets(mask);
        if (isSeen) return part.Object;
    }
    return nullptr;
}

// What is left out as unseen and how far grounds reach both depend on the view, so a new one makes
// all lists stale.
void CanvasPicture::SeeView() {
    const Rect view = Screen::View();
    if (view == _view) return;
    _view = view;
    for (Stretch& stretch : _stretches)
        stretch.IsDirty = true;
}

bool CanvasPicture::IsCanvasAlone() const {
    return _view.Width <= Screen::Width() && _view.Height <= Screen::Height();
}

// Undoes the enlargement around the middle of the canvas. With a width of 1000, bounds from -50 to
// 1050 at a scale of 1.1 come back as 0 and 1000. X is the left side, Y the right one.
Vector2 CanvasPicture::SidesAtRest(const Part& part) {
    const float middle = Screen::Width() * 0.5f;
    const float growth = std::max(part.Place.XAxis.Length(), 1.0f);
    return {middle + (part.Bounds.X - middle) / growth, middle + (part.Bounds.Max().X - middle) / growth};
}

// On a canvas 1000 wide, a centred popup of 900 enlarged by 1.2 reaches from -40 to 1040 but rests
// at 50 to 950, so it stands out.
bool CanvasPicture::StandsOut(const Part& part) const {
    const Vector2 sides = SidesAtRest(part);
    return !_isInWorld && sides.X >= 0.0f && sides.Y <= Screen::Width() &&
           (part.Bounds.X < 0.0f || part.Bounds.Max().X > Screen::Width());
}

bool CanvasPicture::GoesOn(const Part& part) const {
    if (_isInWorld) return false;
    const Vector2 sides = SidesAtRest(part);
    const float fromLeft = sides.X;
    const float fromRight = Screen::Width() - sides.Y;
    const int around = MaskAround(part);
    // On a canvas 1000 wide, a picture from 4 to 995 reaches both edges. One from 0 to 600
    // doesn't, and goes on only if it is a mask with no other around it.
    if (fromLeft > EdgeWidth || fromRight > EdgeWidth)
        return part.Kind == PartKind::BeginMask && around < 0 &&
               std::min(std::fabs(fromLeft), std::fabs(fromRight)) <= EdgeWidth;
    return around < 0 || (!_parts[std::size_t(around)].Graphic && GoesOn(_parts[std::size_t(around)]));
}

Rect CanvasPicture::Around(const Part& part) const {
    const bool isTurned = std::fabs(part.Place.XAxis.Y) > 1e-4f || std::fabs(part.Place.YAxis.X) > 1e-4f;
    if (isTurned || std::fabs(part.Place.YAxis.Y) < 0.01f) return part.Local;
    const Rect& bounds = part.Bounds;
    Vector2 low = bounds.Min();
    Vector2 high = bounds.Max();
    // A side at the edge moves 80 beyond the window: if the view starts at -200, a left side at 0
    // goes to -280. One that reaches further stays.
    if (low.X <= EdgeWidth) low.X = std::min(low.X, _view.X - Beyond);
    if (high.X >= Screen::Width() - EdgeWidth) high.X = std::max(high.X, _view.Max().X + Beyond);
    if (low.Y <= EdgeWidth && _view.Y < 0.0f) low.Y = std::min(low.Y, _view.Y - Beyond);
    if (high.Y >= Screen::Height() - EdgeWidth && _view.Y < 0.0f) high.Y = std::max(high.Y, _view.Max().Y + Beyond);
    const auto toLocal = [&](Vector2 point) {
        const Vector2 way = point - part.Place.Origin;
        return Vector2{way.X / part.Place.XAxis.X, way.Y / part.Place.YAxis.Y};
    };
    const Vector2 a = toLocal(low);
    const Vector2 b = toLocal(high);
    // Mirroring swaps low and high: with an X axis of -1 and the origin at 500, 0 and 1000 become
    // 500 and -500, so the smaller one is taken as the start.
    return {std::min(a.X, b.X), std::min(a.Y, b.Y), std::fabs(b.X - a.X), std::fabs(b.Y - a.Y)};
}

void CanvasPicture::Append(std::vector<PlacedList>& lists) {
    SeeView();
    for (Stretch& stretch : _stretches) {
        if (stretch.IsDirty) Fill(stretch);
        stretch.IsDirty = false;
        // The list is handed on by address, which holds only until the next Walk replaces the
        // stretches.
        lists.push_back({&stretch.List});
    }
}

void CanvasPicture::Fill(Stretch& stretch) {
    DrawList& list = stretch.List;
    list.Clear();
    std::vector<int> open;
    for (int mask = _parts[stretch.First].Mask; mask >= 0; mask = _parts[std::size_t(mask)].Mask)
        open.push_back(mask);
    // Collected from the innermost outwards, but opened from the outermost inwards. Cut keeps a
    // shaped mask within one stretch, so these are all rectangles.
    std::ranges::reverse(open);
    for (const int mask : open)
        BeginMask(list, _parts[std::size_t(mask)]);

    for (std::size_t i = stretch.First; i < stretch.End; ++i) {
        const Part& part = _parts[i];
        if (part.Kind == PartKind::Graphic) FillGraphic(list, part);
        if (part.Kind == PartKind::BeginMask) {
            BeginMask(list, part);
            open.push_back(int(i));
        }
        if (part.Kind == PartKind::EndMask) {
            part.Graphic ? list.EndMask() : list.EndClip();
            open.pop_back();
        }
    }
    // Masks that end in a later stretch are closed here too, so that each list is balanced.
    for (; !open.empty(); open.pop_back())
        list.EndClip();
}

void CanvasPicture::BeginMask(DrawList& list, const Part& part) {
    list.SetTransform(part.Place);
    if (!part.Graphic) {
        if (IsCanvasAlone()) return list.BeginClip(part.Local);
        if (GoesOn(part)) return list.BeginWideClip(Around(part));
        return StandsOut(part) ? list.BeginWideClip(part.Local) : list.BeginClip(part.Local);
    }
    list.BeginMask();
    list.SetLook({});
    part.Graphic->_isDirty = false;
    part.Graphic->Draw(list, part.Local);
    list.ShowMasked();
}

void CanvasPicture::FillGraphic(DrawList& list, const Part& part) {
    Graphic& graphic = *part.Graphic;
    // Cleared even if nothing gets drawn, or Update would find an unseen graphic dirty each time
    // and have its stretch filled over and over.
    graphic._isDirty = false;
    if (!IsVisible(part)) return;
    const Group& group = _groups[std::size_t(part.Group)];
    list.SetTransform(part.Place);
    list.SetLook({group.Alpha, graphic.Effect() == PictureEffect::Additive,
                  graphic.Effect() == PictureEffect::Gray ? 1.0f : group.Gray, graphic.Shine().At,
                  graphic.Shine().Strength, graphic.Shine().Width});
    if (IsCanvasAlone()) return graphic.Draw(list, part.Local);
    const bool goesOn = GoesOn(part);
    if (!goesOn && !StandsOut(part)) return graphic.Draw(list, part.Local);
    // This clip is given in canvas units, so the element's transform is set aside for it and then
    // put back.
    list.SetTransform({});
    list.BeginWideClip({_view.X - Beyond, _view.Y - Beyond, _view.Width + 2.0f * Beyond, _view.Height + 2.0f * Beyond});
    list.SetTransform(part.Place);
    goesOn ? graphic.DrawGround(list, part.Local, Around(part)) : graphic.Draw(list, part.Local);
    list.EndClip();
}

int CanvasPicture::MaskAround(const Part& part) const {
    const bool isOutside = part.Mask >= 0 && part.Graphic && part.Graphic->IsOutsideMask();
    return isOutside ? _parts[std::size_t(part.Mask)].Mask : part.Mask;
}

bool CanvasPicture::IsVisible(const Part& part) const {
    if (_groups[std::size_t(part.Group)].Alpha <= 0.0f || part.Graphic->Alpha() <= 0.0f) return false;
    const float margin = dynamic_cast<const Image*>(part.Graphic) ? Foresight : Overhang;
    if (!_isInWorld && !Touches(part.Bounds, _view, margin)) return false;
    for (int mask = MaskAround(part); mask >= 0; mask = _parts[std::size_t(mask)].Mask) {
        Rect seen = _parts[std::size_t(mask)].Bounds;
        // Such a mask is opened wider than its bounds; without this, contents beside the canvas
        // would be left out.
        if (!IsCanvasAlone() && GoesOn(_parts[std::size_t(mask)])) {
            seen.X = _view.X;
            seen.Width = _view.Width;
        }
        if (!Touches(part.Bounds, seen, margin)) return false;
    }
    return true;
}

}
