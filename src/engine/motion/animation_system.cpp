/*
 * Runs each enabled Animated once a frame, sorted by BehaviourAccess::Order. Enabling adds it and
 * disabling puts a null in its place, so that the others keep their places while the list is being
 * run.
 */
#include <algorithm>

#include "engine/motion/animated.h"
#include "engine/scene/access.h"

namespace Engine {

class AnimationSystem final : public WorldSystem {
public:
    explicit AnimationSystem(World&) {}

    void Add(Animated& animated) {
        _animated.push_back(&animated);
        _isSorted = false;
    }
    void Remove(Animated& animated) { std::replace(_animated.begin(), _animated.end(), &animated, Nobody()); }

    void Animate() override {
        if (!_isSorted) {
            // Gaps go first, as the comparison reads through the pointers.
            std::erase(_animated, nullptr);
            std::sort(_animated.begin(), _animated.end(), [](const Animated* a, const Animated* b) {
                return BehaviourAccess::Order(*a) < BehaviourAccess::Order(*b);
            });
            _isSorted = true;
        }
        // One that is enabled during the run waits for the next frame. The loop goes by index
        // because adding may move the list's storage.
        const std::size_t count = _animated.size();
        for (std::size_t i = 0; i < count; ++i) {
            if (!_animated[i]) continue;
            try {
                _animated[i]->Animate();
            } catch (...) {
                // One that throws doesn't keep the others from moving.
                ReportUnhandled(std::current_exception());
            }
        }
    }

private:
    static Animated* Nobody() { return nullptr; }

    std::vector<Animated*> _animated;  // in the order of their making; those that went leave a gap
    bool _isSorted = true;
};

WORLD_SYSTEM(AnimationSystem, 30)

void Animated::OnEnable() {
    World::Current().System<AnimationSystem>().Add(*this);
}

void Animated::OnDisable() {
    World::Current().System<AnimationSystem>().Remove(*this);
}

}
