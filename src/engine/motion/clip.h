#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/enum.h"

// Motion that is drawn in files: assets/clips/NAME.xml. docs/motion.md shows the formats.
namespace Engine {

// What happens after the end.
enum class ClipWrap { Once, Loop, Mirror };
ENUM_NAMES(ClipWrap, Once, Loop, Mirror)

// Values, activations, sounds and calls over time, for the object of a player and what stands below it. A timeline is a
// clip, too.
class Clip {
public:
    virtual ~Clip() = default;
    // By path under assets/clips/, without the ending; each file is read once. Raises a format error that names the
    // file and the line, and one for a file that isn't there.
    static std::shared_ptr<const Clip> Load(std::string_view path);
    // From a text, for tests and tools.
    static std::shared_ptr<const Clip> Read(std::string_view xml, std::string name = "text");

    const std::string& Path() const { return _path; }
    const std::string& Name() const { return _name; }  // the last part of the path
    float Length() const { return _length; }           // seconds
    ClipWrap Wrap() const { return _wrap; }

protected:
    std::string _path;
    std::string _name;
    float _length = 0.0f;
    ClipWrap _wrap = ClipWrap::Once;
};

// States with clips and the ways between them, for animators.
class AnimatorController {
public:
    virtual ~AnimatorController() = default;
    static std::shared_ptr<const AnimatorController> Load(std::string_view path);  // as clips are
    static std::shared_ptr<const AnimatorController> Read(std::string_view xml, std::string name = "text");
    const std::string& Path() const { return _path; }

protected:
    std::string _path;
};

// One of them as a member: VALUE(ClipRef, _showClip) and _showClip="ui/TimerShow". Empty unless a template sets it.
template <class T>
class MotionRef {
public:
    MotionRef() = default;
    MotionRef(std::shared_ptr<const T> asset) : _asset(std::move(asset)) {}

    const T* operator->() const { return _asset.get(); }
    const T& operator*() const { return *_asset; }
    explicit operator bool() const { return _asset != nullptr; }
    const std::shared_ptr<const T>& Share() const { return _asset; }
    bool operator==(const MotionRef&) const = default;

private:
    std::shared_ptr<const T> _asset;
};
using ClipRef = MotionRef<Clip>;
using ControllerRef = MotionRef<AnimatorController>;

// So that templates can name them.
template <class T>
void ParseValue(std::string_view path, MotionRef<T>& asset) {
    asset = path.empty() ? MotionRef<T>() : MotionRef<T>(T::Load(path));
}
void ParseValue(std::string_view paths, std::vector<ClipRef>& clips);  // with blanks in between

}
