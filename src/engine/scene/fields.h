#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/core/enum.h"
#include "engine/core/math.h"
#include "engine/core/task.h"
#include "engine/scene/ref.h"

// What a behaviour needs, listed once, where the behaviour is declared:
//
//   FIELD(Text, _titleText);                    another behaviour or object of the template, by name
//   FIELD(SceneObject, _badge);
//   OPTIONAL_FIELD(Image, _icon);               may be missing there
//   LIST_FIELD(Image, _stars);                  _stars="#s1 #s2 #s3"
//   TEMPLATE_FIELD(BoxCell, _cellTemplate);     what copies are made from: _cellTemplate="cells/BoxCell", or a node
//                                               <Template name="_cellTemplate"> with the cell inside
//   VALUE(float, _popSeconds, 0.25f);           an attribute there; clips can animate it
//   ACTION(OnBoxOpen);                          clips, timelines and messages can call it; it may take a number
//   INJECT(IPrivacyService, _privacyService);   from the service container, on first use
namespace Engine {

class Template;

enum class FieldKind { Reference, Template, Value, Action, Service };

// One declared member. Lives inside its behaviour.
class FieldBase {
public:
    FieldBase(const FieldBase&) = delete;
    FieldBase& operator=(const FieldBase&) = delete;
    virtual ~FieldBase() = default;
    std::string_view Name() const { return _name; }
    FieldKind Kind() const { return _kind; }

protected:
    FieldBase(Behaviour* owner, std::string_view name, FieldKind kind);

private:
    std::string_view _name;
    FieldKind _kind;
};

class FieldList {
public:
    const std::vector<FieldBase*>& All() const { return _fields; }
    // Null when the behaviour declares no such member.
    FieldBase* Find(std::string_view name) const;

private:
    friend FieldBase;
    std::vector<FieldBase*> _fields;
};

// Points to something inside the same scene load or template copy, which lives exactly as long in memory.
class ReferenceField : public FieldBase {
public:
    bool IsOptional() const { return _isOptional; }
    bool IsList() const { return _isList; }
    // Takes the object, or the behaviour of the wanted class on it; false when it has none. A list adds it.
    virtual bool Fill(SceneObject& object) = 0;
    // Whether an object with that behaviour would do; null stands for one without any.
    virtual bool Fits(const Behaviour* behaviour) const = 0;
    virtual bool IsFilled() const = 0;
    virtual std::string WantedClass() const = 0;

protected:
    ReferenceField(Behaviour* owner, std::string_view name, bool isOptional, bool isList)
        : FieldBase(owner, name, FieldKind::Reference), _isOptional(isOptional), _isList(isList) {}

private:
    bool _isOptional;
    bool _isList;
};

template <class T>
class Field final : public ReferenceField {
public:
    Field(Behaviour* owner, std::string_view name, bool isOptional = false)
        : ReferenceField(owner, name, isOptional, false) {}

    T& operator*() const { return *_target; }
    T* operator->() const { return _target; }
    T* Get() const { return _target; }
    // False when it is missing or destroyed.
    explicit operator bool() const { return _target && Detail::IsAlive(Detail::Base(_target)); }
    void Set(T* target) { _target = target; }

    bool Fill(SceneObject& object) override;
    bool Fits(const Behaviour* behaviour) const override;
    bool IsFilled() const override { return _target != nullptr; }
    std::string WantedClass() const override;

private:
    T* _target = nullptr;
};

template <class T>
class ListField final : public ReferenceField {
public:
    ListField(Behaviour* owner, std::string_view name) : ReferenceField(owner, name, true, true) {}

    auto begin() const { return _targets.begin(); }
    auto end() const { return _targets.end(); }
    std::size_t size() const { return _targets.size(); }
    bool empty() const { return _targets.empty(); }
    T* operator[](std::size_t index) const { return _targets.at(index); }
    const std::vector<T*>& All() const { return _targets; }
    void Set(std::vector<T*> targets) { _targets = std::move(targets); }

    bool Fill(SceneObject& object) override;
    bool Fits(const Behaviour* behaviour) const override;
    bool IsFilled() const override { return !_targets.empty(); }
    std::string WantedClass() const override;

private:
    std::vector<T*> _targets;
};

class TemplateFieldBase : public FieldBase {
public:
    void Set(const Template* source) { _template = source; }
    const Template* Source() const { return _template; }
    explicit operator bool() const { return _template != nullptr; }

protected:
    TemplateFieldBase(Behaviour* owner, std::string_view name) : FieldBase(owner, name, FieldKind::Template) {}
    const Template* _template = nullptr;
};

template <class T>
class TemplateField final : public TemplateFieldBase {
public:
    TemplateField(Behaviour* owner, std::string_view name) : TemplateFieldBase(owner, name) {}
    // Wakes the copy, when the parent is active, before it returns. Include scene/template.h to call it.
    Ref<T> Copy(SceneObject* parent) const;
};

// A member that a template's attribute sets and that a clip or tween can change by name.
class ValueFieldBase : public FieldBase {
public:
    // Raises a format error for a text that isn't such a value.
    virtual void Parse(std::string_view text) = 0;
    // From the same member of another behaviour of that class.
    virtual void Take(const ValueFieldBase& other) = 0;
    // For numbers, vectors and colours: the components as floats; 0 for the others.
    virtual int Components() const = 0;
    virtual void GetComponents(float* values) const = 0;
    virtual void SetComponents(const float* values) = 0;

protected:
    ValueFieldBase(Behaviour* owner, std::string_view name) : FieldBase(owner, name, FieldKind::Value), _owner(owner) {}
    void ReportChange();  // to the behaviour's OnValueChanged

private:
    Behaviour* _owner;
};

namespace Detail {
void ParseValue(std::string_view text, bool& value);
void ParseValue(std::string_view text, int& value);
void ParseValue(std::string_view text, float& value);  // or a length of the theme, also inside of the others
void ParseValue(std::string_view text, std::string& value);
void ParseValue(std::string_view text, Vector2& value);  // "1 2"
void ParseValue(std::string_view text, Vector3& value);  // "1 2 3"
void ParseValue(std::string_view text, Color& value);    // "#RRGGBB[AA]", "ink" of the theme or, see-through, "ink/40"
// Installed by the theme; false for names that it doesn't know.
extern bool (*ColorByName)(std::string_view name, Color& color);
extern bool (*NumberByName)(std::string_view name, float& number);
void ParseValue(std::string_view text, std::vector<Color>& value);  // with blanks in between, as all lists
void ParseValue(std::string_view text, std::vector<float>& value);
void ParseValue(std::string_view text, std::vector<std::string>& value);
template <NamedEnum E>
void ParseValue(std::string_view text, E& value) {
    value = ParseEnum<E>(text);
}
template <class T>
inline constexpr int ComponentsOf = std::same_as<T, float>     ? 1
                                    : std::same_as<T, Vector2> ? 2
                                    : std::same_as<T, Vector3> ? 3
                                    : std::same_as<T, Color>   ? 4
                                                               : 0;
std::string WantedClassName(const std::type_info& type);
}

template <class T>
class Value final : public ValueFieldBase {
public:
    Value(Behaviour* owner, std::string_view name, T initial = {})
        : ValueFieldBase(owner, name), _value(std::move(initial)) {}

    operator const T&() const { return _value; }
    const T& Get() const { return _value; }
    const T* operator->() const { return &_value; }
    Value& operator=(T value) {
        _value = std::move(value);
        ReportChange();
        return *this;
    }

    void Parse(std::string_view text) override {
        using Detail::ParseValue;  // other types of the engine and the game bring one in their own namespace
        ParseValue(text, _value);
        ReportChange();
    }
    void Take(const ValueFieldBase& other) override { _value = static_cast<const Value&>(other)._value; }
    int Components() const override { return Detail::ComponentsOf<T>; }
    void GetComponents(float* values) const override {
        if constexpr (Detail::ComponentsOf<T> > 0) *reinterpret_cast<T*>(values) = _value;
    }
    void SetComponents(const float* values) override {
        if constexpr (Detail::ComponentsOf<T> > 0) _value = *reinterpret_cast<const T*>(values);
        ReportChange();
    }

private:
    T _value;
};

class ActionField final : public FieldBase {
public:
    ActionField(Behaviour* owner, std::string_view name, std::function<void(float)> call)
        : FieldBase(owner, name, FieldKind::Action), _call(std::move(call)) {}
    // The number is for actions that take one.
    void Call(float number = 0.0f) const { _call(number); }

private:
    std::function<void(float)> _call;
};

namespace Detail {
// Installed by whoever keeps the services. Raises an error for an interface that has none.
extern void* (*ServiceByType)(std::type_index interface);
}

class ServiceFieldBase : public FieldBase {
public:
    // What the first use does anyway.
    void LookUp() const {
        if (!_service) _service = Detail::ServiceByType(_interface);
    }
    bool IsLookedUp() const { return _service != nullptr; }

protected:
    ServiceFieldBase(Behaviour* owner, std::string_view name, std::type_index interface)
        : FieldBase(owner, name, FieldKind::Service), _interface(interface) {}
    void* Get() const {
        LookUp();
        return _service;
    }

private:
    std::type_index _interface;
    mutable void* _service = nullptr;  // the interface's pointer, as the container resolves it
};

template <class I>
class ServiceField final : public ServiceFieldBase {
public:
    ServiceField(Behaviour* owner, std::string_view name) : ServiceFieldBase(owner, name, typeid(I)) {}
    I& operator*() const { return *operator->(); }
    I* operator->() const { return static_cast<I*>(Get()); }
};

namespace Detail {
// Actions may be flows.
template <class T, class Member>
void CallAction(T& behaviour, Member member, float number) {
    const auto call = [&] {
        if constexpr (std::is_invocable_v<Member, T&, float>)
            return (behaviour.*member)(number);
        else
            return (behaviour.*member)();
    };
    if constexpr (std::is_void_v<decltype(call())>)
        call();
    else
        Start(call());
}
}

}

// NOLINTBEGIN(bugprone-macro-parentheses): names of classes and members take none.
#define FIELD(Class, name)        \
    ::Engine::Field<Class> name { \
        this, #name               \
    }
#define OPTIONAL_FIELD(Class, name) \
    ::Engine::Field<Class> name {   \
        this, #name, true           \
    }
#define LIST_FIELD(Class, name)       \
    ::Engine::ListField<Class> name { \
        this, #name                   \
    }
#define TEMPLATE_FIELD(Class, name)       \
    ::Engine::TemplateField<Class> name { \
        this, #name                       \
    }
#define VALUE(Type, name, ...)                 \
    ::Engine::Value<Type> name {               \
        this, #name __VA_OPT__(, ) __VA_ARGS__ \
    }
#undef ACTION  // googlemock has one as well
#define ACTION(name)                                                                                   \
    ::Engine::ActionField _action##name {                                                              \
        this, #name, [this](float number) {                                                            \
            ::Engine::Detail::CallAction(*this, &std::remove_pointer_t<decltype(this)>::name, number); \
        }                                                                                              \
    }
#define INJECT(Interface, name)              \
    ::Engine::ServiceField<Interface> name { \
        this, #name                          \
    }
// NOLINTEND(bugprone-macro-parentheses)
