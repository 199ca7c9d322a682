#pragma once

#include <optional>
#include <vector>

#include "engine/draw/draw_list.h"
#include "engine/draw/renderer_2d.h"
#include "engine/scene/object.h"

namespace Engine {

class CanvasGroup;
class Control;
class Graphic;
class Mask;

// One canvas as a flat row of parts, in the order of drawing. The tree is walked only when it has changed, and only
// the stretches of the row in which something changed are filled anew.
class CanvasPicture {
public:
    explicit CanvasPicture(Behaviour& canvas, bool isInWorld = false) : _canvas(canvas), _isInWorld(isInWorld) {}

    // Brings the row up to date. Costs next to nothing when nothing changed; true when something did.
    bool Update();
    // The topmost element at that point of the screen that catches taps, or null.
    SceneObject* Hit(Vector2 point);
    // Fills the lists that need it and adds them.
    void Append(std::vector<PlacedList>& lists);

    // Somewhere an element was switched on or off by itself.
    static void ElementsChanged() { ++_elementsVersion; }

private:
    enum class PartKind : std::uint8_t { Graphic, Catcher, BeginMask, EndMask };
    struct Part {
        PartKind Kind;
        bool IsDirty = true;
        int Group;
        int Mask;  // the part that begins the mask around it, or the one that it ends; -1 for none
        SceneObject* Object;
        Engine::Graphic* Graphic = nullptr;  // of a mask: its shape, or null for the rectangle
        std::uint32_t PlaceVersion = 0;
        Rect Local;
        Transform2D Place;
        Rect Bounds;  // upright, in canvas units
    };
    // What is inherited: fading, greying, whether taps are caught.
    struct Group {
        int Parent;
        const CanvasGroup* Source = nullptr;
        const Control* Grayed = nullptr;
        float Alpha = 1.0f;
        float Gray = 0.0f;
        bool CatchesTaps = true;
        bool HasChanged = true;
    };
    struct Stretch {
        std::size_t First;
        std::size_t End;
        DrawList List;
        bool IsDirty = true;
    };

    void Walk();
    void WalkObject(SceneObject& object, int group, int mask);
    void Cut();
    void TakeOver(std::vector<Part> parts, std::vector<Group> groups, std::vector<Stretch> stretches);
    bool UpdateGroups();
    Transform2D PlaceOf(const SceneObject& object, const Matrix4& toCanvas) const;
    void Fill(Stretch& stretch);
    void FillGraphic(DrawList& list, const Part& part);
    void BeginMask(DrawList& list, const Part& part);
    bool IsVisible(const Part& part) const;
    void SeeView();
    bool IsCanvasAlone() const;
    // Where its left and its right side would be if nothing enlarged it, as opening does a popup.
    static Vector2 SidesAtRest(const Part& part);
    // What reaches beyond the canvas only because it is enlarged is seen there, up to its own edges.
    bool StandsOut(const Part& part) const;
    // What reaches from the left edge of the canvas to the right one goes on beyond them as far as the window does,
    // unless a mask around it doesn't. So does a mask that ends at one of them.
    bool GoesOn(const Part& part) const;
    // Its rectangle with what it gains there, in its own units. What is turned or pressed flat stays as it is.
    Rect Around(const Part& part) const;
    bool IsSeenBeside(const Part& part) const;
    // The innermost mask that the part must lie in; -1 for none.
    int MaskAround(const Part& part) const;

    static std::uint32_t _elementsVersion;

    Behaviour& _canvas;
    bool _isInWorld;
    std::uint32_t _seenElements = 0;
    std::uint32_t _seenTree = 0;
    std::vector<Part> _parts;
    std::vector<Group> _groups;
    std::vector<Stretch> _stretches;
    Rect _view;  // what the window shows, in canvas units
};

}
