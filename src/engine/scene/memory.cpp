/*
 * Keeps the memory of objects and behaviours in counted units, apart from whether they are alive.
 * Own takes one hold for each object or behaviour, and a unit that loses its last hold is at first
 * only listed. FreeUnused deletes the contents later, so a pointer to a dead object can still be
 * read until then. The unit record itself outlasts its contents while holders or watchers remain.
 */
#include "engine/scene/access.h"

namespace Engine {

namespace {
struct Units {
    std::vector<MemoryUnit*> All;
    std::vector<MemoryUnit*> Unused;
};
// Never destroyed: a Ref may go later than every other static object.
Units& TheUnits() {
    static Units& units = *new Units;
    return units;
}
}

void MemoryUnit::Release() {
    if (--_holders > 0) return;
    if (_isFreed) return MemoryAccess::DeleteWhenForgotten(this);
    if (!std::exchange(_isUnused, true)) TheUnits().Unused.push_back(this);
}

void MemoryUnit::Unwatch() {
    if (--_watchers == 0 && _isFreed) MemoryAccess::DeleteWhenForgotten(this);
}

MemoryUnit& MemoryAccess::Make() {
    MemoryUnit* unit = new MemoryUnit;
    unit->_index = TheUnits().All.size();
    TheUnits().All.push_back(unit);
    return *unit;
}

void MemoryAccess::Own(MemoryUnit& unit, SceneObject& object) {
    unit._objects.push_back(&object);
    unit.Hold();
}

void MemoryAccess::Own(MemoryUnit& unit, Behaviour& behaviour) {
    unit._behaviours.push_back(&behaviour);
    unit.Hold();
}

void MemoryAccess::Own(MemoryUnit& unit, std::shared_ptr<const void> source) {
    // A source takes no hold, so it doesn't keep the unit in use; it just lasts until the contents
    // are deleted.
    unit._sources.push_back(std::move(source));
}

int MemoryAccess::Count() {
    return int(TheUnits().All.size());
}

bool MemoryAccess::HasUnused() {
    return !TheUnits().Unused.empty();
}

void MemoryAccess::FreeUnused() {
    // What goes may let go of others.
    while (!TheUnits().Unused.empty())
        for (MemoryUnit* unit : std::exchange(TheUnits().Unused, {})) {
            // Cleared before the check, so that a unit that is held again by now can be listed
            // anew by a later Release.
            unit->_isUnused = false;
            if (unit->_holders == 0) Free(*unit);
        }
}

void MemoryAccess::FreeAll() {
    FreeUnused();
    while (!TheUnits().All.empty())
        Free(*TheUnits().All.back());
    TheUnits().Unused.clear();
}

void MemoryAccess::Free(MemoryUnit& unit) {
    std::vector<MemoryUnit*>& all = TheUnits().All;
    // The last unit fills the gap: with five units, freeing index 1 moves unit 4 into slot 1 and
    // gives it that index.
    all[unit._index] = all.back();
    all[unit._index]->_index = unit._index;
    all.pop_back();

    unit._isFreed = true;
    // Keeps the unit record from being deleted while the destructors below let go of holds or
    // watches on it.
    unit.Watch();
    while (!unit._behaviours.empty()) {
        Behaviour* last = unit._behaviours.back();
        unit._behaviours.pop_back();
        if (last->IsAlive()) --unit._holders;
        delete last;
    }
    while (!unit._objects.empty()) {
        SceneObject* last = unit._objects.back();
        unit._objects.pop_back();
        // A dead object gave its hold back in DestroyNow; only a living one is still counted.
        if (last->IsAlive()) --unit._holders;
        ObjectAccess::Delete(last);
    }
    unit._sources.clear();
    unit.Unwatch();
}

void MemoryAccess::DeleteWhenForgotten(MemoryUnit* unit) {
    if (unit->_holders == 0 && unit->_watchers == 0) delete unit;
}

namespace Detail {
MemoryUnit* UnitOf(const SceneObject* object) {
    return object ? object->_unit : nullptr;
}
MemoryUnit* UnitOf(const Behaviour* behaviour) {
    return behaviour && behaviour->_object ? UnitOf(behaviour->_object) : nullptr;
}
bool IsAlive(const SceneObject* object) {
    return object && object->IsAlive();
}
bool IsAlive(const Behaviour* behaviour) {
    return behaviour && behaviour->IsAlive();
}
}

}
