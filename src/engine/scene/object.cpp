/*
 * Builds and changes the tree of scene objects and carries activity and destruction through it. A
 * move is always Leave, then Enter, then SettleActivity: the first two only change links, the last
 * one wakes or settles the behaviours whose activity changed. Behaviours may run any code when
 * they are told something, so lists are copied first and the state is checked again afterwards.
 * Destroy only marks an object, while DestroyNow tells the behaviours, cuts the links, ends the
 * lives and releases the memory units, in that order.
 */
#include "engine/scene/object.h"

#include "engine/scene/access.h"
#include "engine/scene/layout.h"
#include "engine/scene/world_data.h"

namespace Engine {

Ref<SceneObject> SceneObject::Create(std::string name, SceneObject* parent) {
    Detail::CurrentWorld();
    SceneObject& made = ObjectAccess::Make(std::move(name), MemoryAccess::Make());
    ObjectAccess::Enter(made, parent);
    ObjectAccess::SettleActivity(made);
    return made;
}

Ref<SceneObject> SceneObject::CreateElement(std::string name, SceneObject& parent) {
    Ref<SceneObject> made = Create(std::move(name), &parent);
    made->AddRect();
    return made;
}

void SceneObject::SetTag(std::string tag) {
    if (_tag == tag) return;
    // ForgetTag looks the object up under its present tag, so it has to run before the tag is
    // replaced.
    if (_isAlive) ObjectAccess::ForgetTag(*this);
    _tag = std::move(tag);
    if (_isAlive && !_tag.empty()) Detail::CurrentWorld().Tagged[_tag].push_back(this);
}

void SceneObject::SetLayer(Engine::Layer layer) {
    _layer = layer;
}

void SceneObject::SetLayerOfTree(Engine::Layer layer) {
    SetLayer(layer);
    for (SceneObject* child : _children)
        child->SetLayerOfTree(layer);
}

// --- tree

void SceneObject::SetParent(SceneObject* parent, bool keepWorldPlace) {
    // An object that is already at the top stays in the scene it has, even if another one is
    // active.
    if (!_isAlive || (parent == _parent && (parent || _scene))) return;
    if (parent && parent->IsUnder(*this))
        throw ArgumentException("The object " + _name + " can't be put below itself.", "parent");
    if (keepWorldPlace) {
        // The world values have to be read before Leave, while the old parent still counts.
        const Vector3 position = Position();
        const Quaternion rotation = Rotation();
        const Vector3 scale = ObjectAccess::WorldScaleOf(*this);
        ObjectAccess::Leave(*this);
        ObjectAccess::Enter(*this, parent);
        SetPosition(position);
        SetRotation(rotation);
        // Asks for _parent and not the argument, because Enter puts the object at the top when the
        // given parent is dead.
        const Vector3 above = _parent ? ObjectAccess::WorldScaleOf(*_parent) : Vector3::One();
        // A world scale of 6 below a parent of 2 becomes a local 3. An axis on which the parent is
        // 0 can't be divided and keeps its local scale.
        SetLocalScale({above.X != 0.0f ? scale.X / above.X : _localScale.X,
                       above.Y != 0.0f ? scale.Y / above.Y : _localScale.Y,
                       above.Z != 0.0f ? scale.Z / above.Z : _localScale.Z});
    } else {
        ObjectAccess::Leave(*this);
        ObjectAccess::Enter(*this, parent);
    }
    ObjectAccess::SettleActivity(*this);
}

SceneObject* SceneObject::Child(std::string_view name) const {
    const auto found = std::ranges::find(_children, name, &SceneObject::Name);
    return found == _children.end() ? nullptr : *found;
}

int SceneObject::SiblingIndex() const {
    if (!_parent && !_scene) return 0;
    const std::vector<SceneObject*>& siblings = _parent ? _parent->_children : _scene->Roots();
    return int(std::ranges::find(siblings, this) - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
    if (!_parent && !_scene) return;
    std::vector<SceneObject*>& siblings = _parent ? _parent->_children : ObjectAccess::RootsOf(*_scene);
    const int present = SiblingIndex();
    // The index is the final position, so the highest one is size - 1. In A B C D, moving A to 2
    // takes it out first and gives B C A D.
    index = std::clamp(index, 0, int(siblings.size()) - 1);
    if (index == present) return;
    siblings.erase(siblings.begin() + present);
    siblings.insert(siblings.begin() + index, this);
    ObjectAccess::TreeChanged(_parent);
}

void SceneObject::SetAsLastSibling() {
    SetSiblingIndex(std::numeric_limits<int>::max());
}

bool SceneObject::IsUnder(const SceneObject& ancestor) const {
    for (const SceneObject* object = this; object; object = object->_parent)
        if (object == &ancestor) return true;
    return false;
}

Scene* SceneObject::Scene() const {
    // Only top objects carry a scene, so moving a whole tree to another scene changes one pointer.
    // The result is null for a destroyed object.
    const SceneObject* top = this;
    while (top->_parent)
        top = top->_parent;
    return top->_scene;
}

void SceneObject::KeepAcrossScenes() {
    SetParent(nullptr);
    Engine::Scene& kept = *Detail::CurrentWorld().Scenes.Kept;
    // Checked after SetParent, which may have run behaviours that destroyed the object.
    if (!_isAlive || _scene == &kept) return;
    ObjectAccess::Leave(*this);
    ObjectAccess::Enter(*this, nullptr, &kept);
    ObjectAccess::SettleActivity(*this);
}

SceneObject& ObjectAccess::Make(std::string name, MemoryUnit& unit) {
    SceneObject* object = new SceneObject(std::move(name), unit);
    MemoryAccess::Own(unit, *object);
    return *object;
}

// Expects an object without links, new or after Leave, since it doesn't take it out of an old
// list. The caller settles the activity afterwards.
void ObjectAccess::Enter(SceneObject& object, SceneObject* parent, Scene* scene) {
    Detail::WorldData& world = Detail::CurrentWorld();
    const bool isLost = parent && !parent->_isAlive;
    // Below a dead parent nothing would ever destroy the object, so it goes to the top of the kept
    // scene and is marked at the end of this method.
    if (isLost) {
        parent = nullptr;
        scene = world.Scenes.Kept.get();
    }
    object._parent = parent;
    if (parent) {
        parent->_children.push_back(&object);
        TreeChanged(parent);
    } else {
        object._scene = scene ? scene : world.Scenes.Active ? world.Scenes.Active : world.Scenes.Kept.get();
        object._scene->_roots.push_back(&object);
    }
    PlaceChanged(object);
    SizeChanged(object);
    if (isLost) object.Destroy();
}

void ObjectAccess::Leave(SceneObject& object) {
    SceneObject* parent = std::exchange(object._parent, nullptr);
    Scene* scene = std::exchange(object._scene, nullptr);
    if (parent) {
        std::erase(parent->_children, &object);
        TreeChanged(parent);
    } else if (scene) {
        std::erase(scene->_roots, &object);
    }
}

void ObjectAccess::TreeChanged(SceneObject* parent) {
    // Counts up on every ancestor, so a reader can watch a whole tree through the version of its
    // top alone. With a null parent, as for changes among scene roots, no version changes.
    for (SceneObject* above = parent; above; above = above->_parent)
        ++above->_treeVersion;
    ChildrenChanged(parent);
}

std::unique_ptr<Scene> ObjectAccess::MakeScene(std::string name) {
    std::unique_ptr<Scene> scene(new Scene);
    scene->_name = std::move(name);
    return scene;
}

// --- behaviours

void SceneObject::VisitBelow(bool inactiveToo, const std::function<bool(Behaviour*)>& visit) const {
    // Returning true from visit ends the whole walk. An inactive object cuts off everything below
    // it, which can't be active either. The lists are walked in place, so visit must not add or
    // remove behaviours or children.
    const auto walk = [&](const auto& self, const SceneObject& object) -> bool {
        if (!inactiveToo && !object._isActive) return false;
        for (Behaviour* behaviour : object._behaviours)
            if (visit(behaviour)) return true;
        for (const SceneObject* child : object._children)
            if (self(self, *child)) return true;
        return false;
    };
    walk(walk, *this);
}

void SceneObject::Attach(std::unique_ptr<Behaviour> behaviour) {
    Behaviour& added = *behaviour;
    ObjectAccess::Equip(*this, std::move(behaviour));
    // On a dead object the behaviour is still joined and listed, but its life ends at once and it
    // is never woken.
    if (!_isAlive) return BehaviourAccess::EndLives(std::array{&added});
    MarkLayoutDirty();
    BehaviourAccess::Wake(added);
    BehaviourAccess::Settle(added);
}

void ObjectAccess::Equip(SceneObject& object, std::unique_ptr<Behaviour> behaviour) {
    Behaviour& added = *behaviour.release();
    BehaviourAccess::Join(added, object);
    object._behaviours.push_back(&added);
    if (added.NeedsRect()) object.AddRect();
    if (dynamic_cast<ILayout*>(&added)) ++object._layouts;
    MarkDue(object);
}

void ObjectAccess::Remove(SceneObject& object, Behaviour& behaviour) {
    std::erase(object._behaviours, &behaviour);
    object.MarkLayoutDirty();
    // The cast needs the whole object, so this has to be called before the destructor of the
    // behaviour has begun.
    if (dynamic_cast<ILayout*>(&behaviour)) --object._layouts;
}

Behaviour* SceneObject::GetByName(std::string_view className) const {
    for (Behaviour* behaviour : _behaviours)
        if (BehaviourAccess::ShortName(*behaviour) == className) return behaviour;
    return nullptr;
}

void SceneObject::SendMessage(std::string_view action) {
    if (!_isAlive) return;
    // A copy, because an action may add or remove behaviours. Those added meanwhile aren't called,
    // and those that died are skipped below.
    const std::vector<Behaviour*> present = _behaviours;
    for (Behaviour* behaviour : present) {
        const FieldBase* field = behaviour->Fields().Find(action);
        if (!field || field->Kind() != FieldKind::Action || !behaviour->IsAlive()) continue;
        try {
            static_cast<const ActionField*>(field)->Call();
        } catch (...) {
            // Reported for each behaviour by itself, so that one failing action doesn't keep the
            // others from being called.
            ReportUnhandled(std::current_exception(),
                            BehaviourAccess::ShortName(*behaviour) + "::" + std::string(action));
        }
    }
}

// --- life

void SceneObject::SetActive(bool active) {
    if (!_isAlive || _isActiveSelf == active) return;
    _isActiveSelf = active;
    ObjectAccess::TreeChanged(_parent);
    ObjectAccess::SettleActivity(*this);
}

void ObjectAccess::CollectChanged(SceneObject& object, bool isActive, std::vector<Behaviour*>& touched) {
    isActive = isActive && object._isActiveSelf && !object._isEnding;
    // Activity below depends on this object only through its own result, so an unchanged one ends
    // the descent. A child that is switched off itself stays inactive when its parent is switched
    // on, and nothing below it is touched.
    if (object._isActive == isActive) return;
    object._isActive = isActive;
    touched.insert(touched.end(), object._behaviours.begin(), object._behaviours.end());
    for (SceneObject* child : object._children)
        CollectChanged(*child, isActive, touched);
}

void ObjectAccess::SettleActivity(std::span<SceneObject* const> objects) {
    // All flags are set before the first behaviour is called, and all are offered Wake before the
    // first Settle, so none sees a half-switched tree.
    std::vector<Behaviour*> touched;
    for (SceneObject* object : objects) {
        const bool isAboveActive =
            object->_parent ? object->_parent->_isActive : object->_scene && object->_scene->IsLoaded();
        CollectChanged(*object, isAboveActive && object->_isAlive, touched);
    }
    // Each call may change everything, so each is decided when its turn comes. Memory stays until the frame's end.
    for (Behaviour* behaviour : touched)
        BehaviourAccess::Wake(*behaviour);
    for (Behaviour* behaviour : touched)
        BehaviourAccess::Settle(*behaviour);
}

std::vector<SceneObject*> ObjectAccess::WithAllBelow(SceneObject& object) {
    std::vector<SceneObject*> all{&object};
    // Parents before children, siblings in order.
    const auto walk = [&all](const auto& self, const SceneObject& above) -> void {
        for (SceneObject* child : above._children) {
            all.push_back(child);
            self(self, *child);
        }
    };
    walk(walk, object);
    return all;
}

void SceneObject::Destroy() {
    // The mark also makes sure that the object is listed only once, however often this is called.
    if (!_isAlive || std::exchange(_isMarked, true)) return;
    Detail::CurrentWorld().MarkedObjects.push_back(this);
    // The tree version stays, as the object is still a child until the frame ends; but layouts
    // leave out marked elements, so the parent has to hear of it.
    ObjectAccess::ChildrenChanged(_parent);
}

void SceneObject::DestroyNow() {
    if (!_isAlive) return;
    // From here on CollectChanged finds this object inactive, and with it all below, whatever
    // SetActive is called with. The behaviours are thus switched off before they are told of the
    // end.
    _isEnding = true;
    ObjectAccess::SettleActivity(*this);

    // Again, for what comes below while they are told.
    for (bool isSettled = false; !isSettled;) {
        isSettled = true;
        for (SceneObject* object : ObjectAccess::WithAllBelow(*this))
            for (Behaviour* behaviour : std::vector(object->_behaviours)) {
                // Those that were never awake aren't told, nor those whose object was moved out of
                // this tree during the pass. The loop ends with the first pass that tells nobody.
                if (!behaviour->IsAlive() || !BehaviourAccess::IsAwake(*behaviour) || !object->IsUnder(*this)) continue;
                BehaviourAccess::TellDestroyed(*behaviour);
                isSettled = false;
            }
    }
    if (!_isAlive) return;  // one of them destroyed it, or something above it

    // Collected before the links are cut, since EndLife clears the lists of children that this
    // walk follows.
    const std::vector<SceneObject*> gone = ObjectAccess::WithAllBelow(*this);
    ObjectAccess::Leave(*this);
    std::vector<Behaviour*> behaviours;
    for (SceneObject* object : gone) {
        ObjectAccess::EndLife(*object);
        behaviours.insert(behaviours.end(), object->_behaviours.begin(), object->_behaviours.end());
    }
    // Ending a life may wake flows, which find all of them gone.
    BehaviourAccess::EndLives(behaviours);
    for (SceneObject* object : gone)
        object->_life.End();
    // Comes last: this gives back the hold that Make took, and after it the unit may be listed for
    // freeing.
    for (SceneObject* object : gone)
        object->_unit->Release();
}

// Leaves the behaviours and the unit in place, because DestroyNow still reads both. It clears the
// children without telling them, so it has to be called for each of them too.
void ObjectAccess::EndLife(SceneObject& object) {
    ForgetTag(object);
    ForgetLayout(object);
    object._isAlive = false;
    object._parent = nullptr;
    object._children.clear();
}

void ObjectAccess::ForgetTag(SceneObject& object) {
    if (!object._tag.empty()) std::erase(Detail::CurrentWorld().Tagged[object._tag], &object);
}

}
