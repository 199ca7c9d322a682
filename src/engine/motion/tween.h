#pragma once

#include <cstring>
#include <functional>
#include <memory>
#include <source_location>

#include "engine/core/stream.h"
#include "engine/motion/curve.h"
#include "engine/motion/ease.h"
#include "engine/motion/value_access.h"
#include "engine/scene/behaviour.h"

namespace Engine {

enum class Axis { X, Y, Z };

// Restart begins every loop anew, Add goes on from where the last one ended.
enum class LoopMode { Restart, BackAndForth, Add };

struct Shake {
    Vector3 Strength;          // canvas units, metres or degrees
    float Vibrations = 10.0f;  // swings a second
    float Randomness = 90.0f;  // degrees, up to 90; 0 swings evenly to and fro
    bool FadesOut = true;
};

// Whose place is tweened: an object, or that of a behaviour. None makes a tween that ends in the next frame.
class TweenObject {
public:
    TweenObject(SceneObject* object) : _object(object) {}
    TweenObject(SceneObject& object) : _object(&object) {}
    TweenObject(const Behaviour& behaviour) : _object(&behaviour.Object()) {}
    template <class Holder>  // a Field, Ref, Handle or pointer
        requires requires(const Holder& holder) { TweenObject(*holder); }
    TweenObject(const Holder& holder) : TweenObject(holder ? TweenObject(*holder) : TweenObject(nullptr)) {}
    TweenObject(std::nullptr_t) {}
    SceneObject* Object() const { return _object; }

private:
    SceneObject* _object = nullptr;
};

namespace Detail {

struct TweenState;

struct TweenTarget {
    void* Pointer = nullptr;
    // What it lives with; services have none.
    SceneObject* Object = nullptr;
    Behaviour* Owner = nullptr;
};

template <class T>
TweenTarget TargetOf(T& target) {
    if constexpr (std::derived_from<T, Behaviour>)
        return {&target, nullptr, &target};
    else if constexpr (std::same_as<T, SceneObject>)
        return {&target, &target, nullptr};
    else if constexpr (requires { TargetOf(*target); })  // a Field, Ref, Handle or pointer
        return target ? TargetOf(*target) : TweenTarget{};
    else
        return {&target, nullptr, nullptr};
}
template <class T>
auto& TargetType(T& target) {
    if constexpr (!std::derived_from<T, Behaviour> && requires { *target; })
        return *target;
    else
        return target;
}

// A handler with its place in the code, for the report of its failure.
struct TweenCall {
    std::function<void()> Handler;
    std::source_location Where;
    void operator()() const;
};

template <class T, class Access>
inline constexpr ValueAccess TweenAccessOf{ComponentsOf<decltype(Access::Read(std::declval<T&>()))>,
                                           [](void* target, float* values) {
                                               const auto value = Access::Read(*static_cast<T*>(target));
                                               std::memcpy(values, &value, sizeof(value));
                                           },
                                           [](void* target, const float* values) {
                                               std::remove_cvref_t<decltype(Access::Read(std::declval<T&>()))> value;
                                               std::memcpy(&value, values, sizeof(value));
                                               Access::Write(*static_cast<T*>(target), value);
                                           }};
struct TweenValueOf {
    static auto Read(auto& target) { return target.Value(); }
    static void Write(auto& target, float value) { target.SetValue(value); }
};
struct TweenVolumeOf {
    static auto Read(auto& target) { return target.Volume(); }
    static void Write(auto& target, float value) { target.SetVolume(value); }
};
struct TweenColorOf {
    static auto Read(auto& target) { return target.Color(); }
    static void Write(auto& target, Engine::Color value) { target.SetColor(value); }
};
struct TweenAlphaOf {
    static auto Read(auto& target) { return target.Alpha(); }
    static void Write(auto& target, float value) { target.SetAlpha(value); }
};
struct TweenMemberOf {
    static auto Read(auto& member) { return member.Get(); }
    static void Write(auto& member, auto value) { member = value; }
};

}

// A value on its way. Say what moves and where to; everything else has a default:
//
//   Tween::Scale(_content, 1.1f, 0.075f).Unscaled().Ease(Ease::OutBack).OnComplete(*this, &Panel::OnPopped);
//   co_await Tween::MoveAnchored(_card, {0, 300}, 0.25f).Finished();
//
// It begins in the next animation phase and reads there where it starts from; it goes on while its target is inactive.
// When several write one value, the latest started one has it: the others run to their end without effect, but endless
// ones go on afterwards. A tween ends with its target; who waits for it goes on in the next frame, as after a normal
// end, but nothing that it was to call is called.
//
// This is a handle. Dropping it doesn't stop the tween.
class Tween {
public:
    Tween() = default;  // none: finished, and every call does nothing

    // --- what moves
    static Tween Move(TweenObject object, Vector3 to, float seconds);  // in the world
    static Tween Move(TweenObject object, Axis axis, float to, float seconds);
    static Tween MoveLocal(TweenObject object, Vector3 to, float seconds);
    static Tween MoveLocal(TweenObject object, Axis axis, float to, float seconds);
    static Tween MoveAnchored(TweenObject object, Vector2 to, float seconds);
    static Tween MoveAnchored(TweenObject object, Axis axis, float to, float seconds);
    static Tween Scale(TweenObject object, Vector3 to, float seconds);
    static Tween Scale(TweenObject object, float to, float seconds);
    // The local rotation, by the shortest way.
    static Tween Rotate(TweenObject object, Vector3 degrees, float seconds);
    // The local rotation, angle by angle from 0..360, also by full turns.
    static Tween Turn(TweenObject object, Vector3 degrees, float seconds);
    // In the world, in arcs of that height; the ease is that of the way as a whole.
    static Tween Jump(TweenObject object, Vector3 to, float height, int jumps, float seconds);
    static Tween ShakePosition(TweenObject object, const Shake& shake, float seconds);  // ends where it began
    static Tween ShakeRotation(TweenObject object, const Shake& shake, float seconds);

    // Anything with Color and SetColor: images, texts.
    template <class T>
    static Tween Color(T&& graphic, Engine::Color to, float seconds) {
        return OfMember<Detail::TweenColorOf>(graphic, to, seconds);
    }
    // The alpha of a color, or of a whole group.
    template <class T>
    static Tween Fade(T&& graphic, float alpha, float seconds) {
        using Graphic = std::remove_reference_t<decltype(Detail::TargetType(graphic))>;
        if constexpr (requires(Graphic& single) { single.SetColor(Engine::Color()); })
            return OfMember<Detail::TweenColorOf>(graphic, Engine::Color{0, 0, 0, alpha}, seconds, 0b1000);
        else
            return OfMember<Detail::TweenAlphaOf>(graphic, alpha, seconds);
    }
    // Anything with Value and SetValue: sliders.
    template <class T>
    static Tween Slide(T&& slider, float to, float seconds) {
        return OfMember<Detail::TweenValueOf>(slider, to, seconds);
    }
    // Anything with Volume and SetVolume: sound sources.
    template <class T>
    static Tween Volume(T&& source, float to, float seconds) {
        return OfMember<Detail::TweenVolumeOf>(source, to, seconds);
    }
    // A VALUE member of a behaviour.
    template <class V>
    static Tween Member(Behaviour& owner, Engine::Value<V>& member, std::type_identity_t<V> to, float seconds) {
        static constexpr const Detail::ValueAccess& access =
            Detail::TweenAccessOf<Engine::Value<V>, Detail::TweenMemberOf>;
        return Make({&member, nullptr, &owner}, access, reinterpret_cast<const float*>(&to), seconds, 0b1111);
    }

    // Numbers that only the caller knows. The tween ends with the owner, when that has a life.
    template <class Owner>
    static Tween Value(Owner& owner, float from, float to, float seconds, std::function<void(float)> write) {
        return MakeCall(Detail::TargetOf(owner), [from] { return from; }, std::move(write), to, seconds);
    }
    // The same, from what is read when it begins.
    template <class Owner>
    static Tween To(Owner& owner, std::function<float()> read, std::function<void(float)> write, float to,
                    float seconds) {
        return MakeCall(Detail::TargetOf(owner), std::move(read), std::move(write), to, seconds);
    }

    // --- how. To be said before it begins.
    Tween& From(float value);  // written at once; one number stands for all
    Tween& From(Vector3 value);
    Tween& From(Engine::Color value);
    Tween& Relative();                // the goal counts from the start
    Tween& Delay(float seconds);      // once, before the first loop
    Tween& Ease(Engine::Ease ease);   // OutQuad by default; Linear for sequences
    Tween& Ease(const Curve& curve);  // values are not clamped
    Tween& Loops(int count, LoopMode mode = LoopMode::Restart);
    Tween& Endless(LoopMode mode = LoopMode::Restart);
    Tween& Unscaled();  // runs on real time, also while the game stands still
    // Called after each change; after the end. With a receiver, only while that lives.
    template <class Handler>
    Tween& OnUpdate(Handler handler, std::source_location where = std::source_location::current()) {
        return Add(Moment::Update, Call(std::move(handler), where));
    }
    template <class Receiver, class Handler>
        requires std::is_class_v<Receiver>
    Tween& OnUpdate(Receiver& receiver, Handler handler, std::source_location where = std::source_location::current()) {
        return Add(Moment::Update, Call(receiver, std::move(handler), where));
    }
    template <class Handler>
    Tween& OnComplete(Handler handler, std::source_location where = std::source_location::current()) {
        return Add(Moment::Complete, Call(std::move(handler), where));
    }
    template <class Receiver, class Handler>
        requires std::is_class_v<Receiver>
    Tween& OnComplete(Receiver& receiver, Handler handler,
                      std::source_location where = std::source_location::current()) {
        return Add(Moment::Complete, Call(receiver, std::move(handler), where));
    }

    // --- while it runs
    bool IsRunning() const;  // or is about to
    float Duration() const;  // all loops, without the delay; infinite when endless
    // Where it stands; or at its end, which an endless one hasn't.
    void Kill(bool complete = false) const;
    // Every tween and sequence of that object with all its behaviours, of that behaviour and its object's place, or of
    // that service. What lies inside a sequence goes on.
    template <class T>
    static void KillAll(T&& target, bool complete = false) {
        KillTarget(Detail::TargetOf(target), complete);
    }
    // Canceled by a kill that doesn't complete it. Finished at once when the duration is 0 or less.
    Task<> Finished() const;
    // A canceled token kills the tween at its next step.
    Task<> Finished(CancellationToken token) const;

protected:
    enum class Moment { Update, Complete };
    explicit Tween(std::shared_ptr<Detail::TweenState> state);
    static Tween MakeSequence(Detail::TweenTarget owner);

    template <class Handler>
    static Detail::TweenCall Call(Handler handler, std::source_location where) {
        return {[handler = std::move(handler), where]() mutable { Detail::CallHandler<Unit>(handler, Unit{}, where); },
                where};
    }
    template <class Receiver, class Handler>
    static Detail::TweenCall Call(Receiver& receiver, Handler handler, std::source_location where) {
        Detail::TweenCall call;
        if constexpr (std::is_member_function_pointer_v<Handler>)
            call = Call([&receiver, handler] { return (receiver.*handler)(); }, where);
        else
            call = Call(std::move(handler), where);
        if constexpr (std::derived_from<Receiver, Behaviour> || std::same_as<Receiver, SceneObject>)
            call.Handler = [alive = Handle<Receiver>(receiver), handler = std::move(call.Handler)] {
                if (alive) handler();
            };
        return call;
    }

    std::shared_ptr<Detail::TweenState> _state;

private:
    template <class Access, class T, class V>
    static Tween OfMember(T& target, V to, float seconds, unsigned mask = 0b1111) {
        using Target = std::remove_reference_t<decltype(Detail::TargetType(target))>;
        static constexpr const Detail::ValueAccess& access = Detail::TweenAccessOf<Target, Access>;
        return Make(Detail::TargetOf(target), access, reinterpret_cast<const float*>(&to), seconds, mask);
    }
    static Tween Make(Detail::TweenTarget target, const Detail::ValueAccess& access, const float* to, float seconds,
                      unsigned mask);
    static Tween MakeCall(Detail::TweenTarget owner, std::function<float()> read, std::function<void(float)> write,
                          float to, float seconds);
    static void KillTarget(const Detail::TweenTarget& target, bool complete);
    Tween& Add(Moment moment, Detail::TweenCall call);
    friend class Sequence;
};

// Tweens one after another and side by side. It ends with its owner.
//
//   _running = Sequence(*this).Append(Tween::Scale(_row, 1.2f, 0.1f)).Then([this] { Recount(); })
//                  .Append(Tween::Scale(_row, 1.0f, 0.2f).Ease(Ease::OutBack)).Interval(0.5f).Endless();
//
// Its tweens belong to it: their own clock and endless loops count for nothing, their delays and loops do.
class Sequence final : public Tween {
public:
    template <class Owner>
    explicit Sequence(Owner& owner) : Tween(MakeSequence(Detail::TargetOf(owner))) {}

    Sequence& Append(Tween next);
    Sequence& Join(Tween other);  // begins together with the one appended last
    Sequence& Interval(float seconds);
    template <class Handler>
    Sequence& Then(Handler handler, std::source_location where = std::source_location::current()) {
        return AddCall(Call(std::move(handler), where));
    }
    template <class Receiver, class Handler>
        requires std::is_class_v<Receiver>
    Sequence& Then(Receiver& receiver, Handler handler, std::source_location where = std::source_location::current()) {
        return AddCall(Call(receiver, std::move(handler), where));
    }

private:
    Sequence& AddCall(Detail::TweenCall call);
};

}
