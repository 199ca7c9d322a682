/*
 * Describes vibrations as clips and declares the service that plays them, singly or gathered into
 * one. A caller can pass a clip by value: the templates move it into a shared pointer and hand it
 * to the virtual method of the same name. For gathered clips, the options' Fold makes one clip out
 * of a buffer of them.
 */
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/task.h"

namespace Lumo {

// What to feel; its class decides the pattern.
struct IHapticClip {
    virtual ~IHapticClip() = default;
    virtual const std::string& Id() const = 0;
    virtual int Priority() const = 0;
};
using HapticClipPtr = std::shared_ptr<const IHapticClip>;

// Id and priority are set once and have no setters, so one clip can be shared through
// HapticClipPtr by several holders.
class BaseHapticClip : public IHapticClip {
public:
    BaseHapticClip(std::string id, int priority) : _id(std::move(id)), _priority(priority) {}
    // Refers to the member, so the result is valid only as long as the clip lives.
    const std::string& Id() const final { return _id; }
    int Priority() const final { return _priority; }

private:
    std::string _id;
    int _priority;
};

struct DefaultCollapseClip final : BaseHapticClip {
    explicit DefaultCollapseClip(std::string id = "collapse-default", int priority = 0)
        : BaseHapticClip(std::move(id), priority) {}
};
struct DefaultTapClip final : BaseHapticClip {
    explicit DefaultTapClip(std::string id = "default-tap", int priority = -1)
        : BaseHapticClip(std::move(id), priority) {}
};
// Takes over the base constructor, which has no defaults: id and priority must both be given,
// unlike for the collapse and tap clips.
struct DefaultFailureClip final : BaseHapticClip {
    using BaseHapticClip::BaseHapticClip;
};
struct DefaultSelectionClip final : BaseHapticClip {
    using BaseHapticClip::BaseHapticClip;
};
struct DefaultSuccessClip final : BaseHapticClip {
    using BaseHapticClip::BaseHapticClip;
};

// How a burst of clips becomes one.
struct IAccumulateOptions {
    virtual ~IAccumulateOptions() = default;
    virtual const std::string& Id() const = 0;
    virtual int FrameCount() const = 0;
    virtual HapticClipPtr Fold(const std::vector<HapticClipPtr>& buffer) const = 0;  // null for an empty one
};

// One vibration at a time.
class IHapticService {
public:
    virtual ~IHapticService() = default;
    virtual bool Enabled() const = 0;
    virtual void Vibrate(HapticClipPtr clip) = 0;
    virtual Engine::Task<> VibrateAsync(HapticClipPtr clip, Engine::CancellationToken token = {}) = 0;
    // Everything of one id that comes within a frame makes one vibration.
    virtual void Accumulate(HapticClipPtr clip, std::shared_ptr<const IAccumulateOptions> options = {}) = 0;
    virtual Engine::Task<> AccumulateAsync(HapticClipPtr clip, std::shared_ptr<const IAccumulateOptions> options,
                                           Engine::CancellationToken token) = 0;
    virtual void Acquire() = 0;
    virtual void Release() = 0;

    // haptic.Vibrate(DefaultTapClip());
    template <std::derived_from<IHapticClip> C>
    void Vibrate(C clip) {
        // Keeps the concrete class C, since the class decides the pattern. A HapticClipPtr isn't
        // itself derived from IHapticClip, so this call goes to the virtual overload and not back
        // into the template.
        Vibrate(HapticClipPtr(std::make_shared<const C>(std::move(clip))));
    }
    template <std::derived_from<IHapticClip> C>
    void Accumulate(C clip) {
        // Leaves the options at their empty default. To choose them, call the virtual overload
        // with a HapticClipPtr.
        Accumulate(HapticClipPtr(std::make_shared<const C>(std::move(clip))));
    }
};

}
