#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/enum.h"
#include "engine/core/math.h"
#include "engine/core/subscription.h"
#include "engine/scene/ref.h"

namespace Engine {

class Scene;

// What cameras draw and rays hit.
enum class Layer {
    Default = 0,
    Road = 1,
    Ground = 2,
    Ui = 5,
    Car = 6,
    Prop = 7,
    Thrown = 15,
    UiModel = 16,
    PlayerFacePreview = 17
};
ENUM_NAMES(Layer, Default, Road, Ground, Ui, Car, Prop, Thrown, UiModel, PlayerFacePreview)

using LayerMask = std::uint32_t;
template <class... Layers>
constexpr LayerMask MaskOf(Layers... layers) {
    return ((1u << unsigned(layers)) | ...);
}

// How a screen element lies in its parent's rectangle, in canvas units; one without a parent lies in the screen.
// Anchors are fractions of the parent; where the two anchors of an axis differ, the element stretches with it, and its
// size delta is what it is larger than that.
struct RectPlace {
    Vector2 AnchorMin{0.5f, 0.5f};
    Vector2 AnchorMax{0.5f, 0.5f};
    Vector2 Pivot{0.5f, 0.5f};
    Vector2 AnchoredPosition;
    Vector2 SizeDelta{100.0f, 100.0f};
};

// One node of a scene: a name, a place, children, and the behaviours that do the work.
//
// An object that is marked for destruction exists until the end of the frame: it stays a child, is found and counted,
// and its subscriptions still hear. After that every operation on it does nothing. What is put under a destroyed object
// goes at the end of the same frame.
class SceneObject final {
public:
    // Under the parent, or at the top of the active scene.
    static Ref<SceneObject> Create(std::string name, SceneObject* parent = nullptr);
    // With a rectangle, for screens.
    static Ref<SceneObject> CreateElement(std::string name, SceneObject& parent);

    SceneObject(const SceneObject&) = delete;
    SceneObject& operator=(const SceneObject&) = delete;

    const std::string& Name() const { return _name; }
    void SetName(std::string name) { _name = std::move(name); }
    const std::string& Tag() const { return _tag; }
    void SetTag(std::string tag);
    Engine::Layer Layer() const { return _layer; }
    void SetLayer(Engine::Layer layer);
    void SetLayerOfTree(Engine::Layer layer);  // inactive ones included

    // --- life
    bool IsAlive() const { return _isAlive; }
    Lifetime& Life() { return _life; }
    bool ActiveSelf() const { return _isActiveSelf; }
    bool IsActive() const { return _isActive; }  // with all its ancestors
    void SetActive(bool active);
    void Destroy();  // at the end of the frame
    void DestroyNow();
    bool IsMarkedForDestruction() const { return _isMarked; }

    // --- tree
    SceneObject* Parent() const { return _parent; }
    // Null puts it at the top of the active scene. Keeps its place in the world, or its local one.
    void SetParent(SceneObject* parent, bool keepWorldPlace = true);
    // In sibling order, inactive ones included. Copy it when the loop adds or removes children.
    std::span<SceneObject* const> Children() const { return _children; }
    SceneObject* Child(std::string_view name) const;  // the first direct one of that name, or null
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    void SetAsLastSibling();
    bool IsUnder(const SceneObject& ancestor) const;  // itself included
    // Changes whenever something below it is added, removed, moved among its siblings or switched on or off.
    std::uint32_t TreeVersion() const { return _treeVersion; }
    Engine::Scene* Scene() const;
    // With everything below it, also what is put there later. Moves it to the top when it has a parent.
    void KeepAcrossScenes();

    // --- behaviours: by class, base class or interface
    template <class T>
    T* Get() const {
        for (Behaviour* behaviour : _behaviours)
            if (T* match = Cast<T>(behaviour)) return match;
        return nullptr;
    }
    template <class T>
    std::vector<T*> GetAll() const {
        std::vector<T*> found;
        for (Behaviour* behaviour : _behaviours)
            if (T* match = Cast<T>(behaviour)) found.push_back(match);
        return found;
    }
    // On this object or below it, in the order of the tree.
    template <class T>
    T* Find(bool inactiveToo = false) const {
        T* found = nullptr;
        VisitBelow(inactiveToo, [&found](Behaviour* behaviour) { return (found = Cast<T>(behaviour)) != nullptr; });
        return found;
    }
    template <class T>
    std::vector<T*> FindAll(bool inactiveToo = false) const {
        std::vector<T*> found;
        VisitBelow(inactiveToo, [&found](Behaviour* behaviour) {
            if (T* match = Cast<T>(behaviour)) found.push_back(match);
            return false;
        });
        return found;
    }
    // On this object or the nearest one above it.
    template <class T>
    T* FindAbove() const {
        for (const SceneObject* object = this; object; object = object->_parent)
            if (T* match = object->Get<T>()) return match;
        return nullptr;
    }
    Behaviour* GetByName(std::string_view className) const;  // short class name
    template <class T>
    T& Add() {
        auto made = std::make_unique<T>();
        T& added = *made;
        Attach(std::move(made));
        return added;
    }
    std::span<Behaviour* const> Behaviours() const { return _behaviours; }
    // Calls the action of that name on each behaviour that has it. Nobody has to.
    void SendMessage(std::string_view action);

    // --- place. Local values are relative to the parent; world values for screen elements are canvas units from the
    // bottom left corner of the screen.
    Vector3 LocalPosition() const;
    void SetLocalPosition(Vector3 position);
    Quaternion LocalRotation() const { return _localRotation; }
    void SetLocalRotation(const Quaternion& rotation);
    void SetLocalAngles(Vector3 degrees) { SetLocalRotation(Quaternion::Euler(degrees)); }
    Vector3 LocalScale() const { return _localScale; }
    void SetLocalScale(Vector3 scale);
    Vector3 Position() const { return ToWorld().Translation(); }
    void SetPosition(Vector3 position);
    Quaternion Rotation() const;
    void SetRotation(const Quaternion& rotation);
    const Matrix4& ToWorld() const;
    Vector3 Forward() const { return Rotation() * Vector3::Forward(); }
    Vector3 Right() const { return Rotation() * Vector3::Right(); }
    Vector3 Up() const { return Rotation() * Vector3::Up(); }
    Vector3 PointToWorld(Vector3 local) const { return ToWorld().Point(local); }
    Vector3 PointToLocal(Vector3 world) const { return ToWorld().Inverse().Point(world); }
    // Changes whenever the place in the world does.
    std::uint32_t PlaceVersion() const;

    // --- rectangle of a screen element. Reading it works out the layouts that are due, so that what a render reads is
    // valid.
    bool HasRect() const { return _rect != nullptr; }
    void AddRect();
    const RectPlace& Rect() const;
    void SetRect(const RectPlace& rect);
    Vector2 AnchoredPosition() const { return Rect().AnchoredPosition; }
    void SetAnchoredPosition(Vector2 position);
    void SetPivot(Vector2 pivot);
    Vector2 Size() const;
    void SetSize(Vector2 size);      // whatever the anchors are
    Engine::Rect LocalRect() const;  // around the pivot
    Engine::Rect WorldRect() const;  // the upright box around it, in canvas units
    // Says that something that layouts read has changed: a text, a size, an added child.
    void MarkLayoutDirty();

private:
    friend struct ObjectAccess;  // the engine's own way in; see scene/access.h
    friend MemoryUnit* Detail::UnitOf(const SceneObject* object);

    SceneObject(std::string name, MemoryUnit& unit);
    ~SceneObject();

    template <class T>
    static T* Cast(Behaviour* behaviour);
    void VisitBelow(bool inactiveToo, const std::function<bool(Behaviour*)>& visit) const;
    void Attach(std::unique_ptr<Behaviour> behaviour);

    std::string _name;
    std::string _tag;
    Engine::Layer _layer = Engine::Layer::Default;
    bool _isAlive = true;
    bool _isActiveSelf = true;
    bool _isActive = false;
    bool _isMarked = false;
    bool _isEnding = false;     // is being destroyed and can't become active again
    std::uint8_t _layouts = 0;  // how many of its behaviours are layouts
    bool _isFitDue = false;
    bool _isArrangeDue = false;
    bool _isFitting = false;
    bool _isArranging = false;
    bool _isListedAsDue = false;
    MemoryUnit* _unit = nullptr;
    Engine::Scene* _scene = nullptr;  // of top objects
    SceneObject* _parent = nullptr;
    std::vector<SceneObject*> _children;
    std::vector<Behaviour*> _behaviours;
    std::uint32_t _treeVersion = 0;
    Lifetime _life;

    Vector3 _localPosition;
    Quaternion _localRotation;
    Vector3 _localScale{1.0f, 1.0f, 1.0f};
    struct RectState;
    std::unique_ptr<RectState> _rect;
    mutable Matrix4 _toWorld;
    mutable std::uint32_t _placeVersion = 0;
    mutable bool _isPlaceDirty = true;
    std::uint8_t _placeWatchers = 0;
};

}

#include "engine/scene/behaviour.h"
