#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/object.h"

// Everything that has a look is a file under assets/templates/: screens, cells, scenes, cars, tracks. An element is an
// object, and its tag is the behaviour on it; <Object> and <Element> are bare ones, without and with a rectangle.
//
//   <SettingsOverlay anchors="stretch">
//     <Image name="_content" size="940 1300" sprite="panel">
//       <Text name="_titleText" style="title" anchors="top" offset="0 -90"/>
//       <ToggleBehaviour name="_soundToggle" template="widgets/Toggle" offset="0 300"/>
//     </Image>
//   </SettingsOverlay>
//
// A name fills the field of the nearest behaviour above that declares it. Any other reference is an attribute,
// _tabs="#tabs", or a list, _path="#c0 #c1". Errors name the file and the line.
//
// Attributes of every object: name, tag, layer="Ui", active="false";
//   its place: position="0 1 0" and angles="0 90 0" (relative to the parent), scale="2" or "1 2 1";
//   its rectangle:
//     anchors   words for the sides: top, bottom, middle, left, right, center, and stretch for the axes without a word:
//               "top right", "stretch", "bottom stretch"; or the two corners as numbers, "0 0 0.5 1"
//     pivot="0.5 1", size="940 1300" (on a stretched axis: what it is larger than the parent), offset="0 -90" (the
//     anchored position), margins="20" or "left top right bottom" on stretched axes
//   Where a canvas stands in the 3D world, it takes a position instead of anchors and an offset.
//   An object has a rectangle when one of these is set, when its behaviour is a screen element, or when its parent has
//   one; <Object> and objects with a position never inherit it.
// All other attributes are VALUE members of its behaviours: "sprite" sets _sprite. One that is called like something
// above is written as it is in the code: _size="3".
//
// Children that are no objects:
//   <With>                  further behaviours for the node: <With><Shadow depth="4"/></With>
//   <Template name="_cell"> one element inside: what a TEMPLATE_FIELD makes copies of; a file does as well,
//                           _cell="cells/BoxCell"
//
// template="widgets/Toggle" starts from another file: attributes written here win, another tag joins its behaviour to
// those of the file's top, and children go below the top, or below the node there that says slot="true".
// <Change name="_label" text="Play"/> alters a node inside it, and rename="_playText" gives it another name.
//
// A scene is a file under scenes/ with <Scene> around its top objects, which wake in their order.
namespace Engine {

class Template {
public:
    virtual ~Template() = default;
    virtual const std::string& Path() const = 0;
    // Copies the whole tree with its own active flags; references inside it point into the copy. When the copy is
    // active, it wakes before this returns. Without a parent it stands at the top of the active scene.
    virtual Ref<SceneObject> Copy(SceneObject* parent = nullptr) const = 0;
};

namespace Templates {
// By path under assets/templates/, without the ending. Finished at once. Null when there is none; a broken one raises
// a format error.
const Template* Load(std::string_view path);
// Every path there is, sorted.
std::vector<std::string> AllPaths();
// Reads a template from a text, for tests and tools.
std::unique_ptr<Template> Parse(std::string_view xml, std::string name = "text");
}

// Raises an argument error for a missing template, and an invalid cast when the copy's top has no such behaviour.
Ref<SceneObject> Copy(const Template* source, SceneObject* parent = nullptr);
template <class T>
Ref<T> Copy(const Template* source, SceneObject* parent = nullptr) {
    const Ref<SceneObject> copy = Copy(source, parent);
    T* behaviour = copy->Get<T>();
    if (!behaviour) {
        copy->Destroy();
        throw InvalidCastException("The template " + source->Path() + " has no " + Detail::WantedClassName(typeid(T)) +
                                   " at its top.");
    }
    return behaviour;
}

template <class T>
Ref<T> TemplateField<T>::Copy(SceneObject* parent) const {
    if constexpr (std::same_as<T, SceneObject>)
        return Engine::Copy(_template, parent);
    else
        return Engine::Copy<T>(_template, parent);
}

}
