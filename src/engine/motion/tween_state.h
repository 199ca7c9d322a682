#pragma once

#include <array>
#include <list>
#include <optional>
#include <unordered_map>

#include "engine/motion/tween.h"
#include "engine/scene/world.h"

// What stands behind the handles.
namespace Engine::Detail {

enum class TweenKind : std::uint8_t { Values, Rotation, Jump, Shake, Call, Sequence };
enum class TweenEnd { Completed, Killed, TargetGone };

// A tween or a call that lies in a sequence.
struct SequenceItem {
    enum class Place { Before, Inside, After };  // where the sequence stands, seen from the item

    double At = 0.0;  // seconds from the start of a loop
    std::shared_ptr<TweenState> Tween;
    TweenCall Call;
    Place Where = Place::Before;
};

// What few tweens need.
struct TweenExtras {
    // Handlers may add others.
    std::list<TweenCall> OnUpdate;
    std::list<TweenCall> OnComplete;
    std::optional<Completion<>> Finished;
    CancellationToken Token;
    std::optional<Curve> Curve;
    std::function<float()> Read;
    std::function<void(float)> Write;
    Shake Shake;
    std::vector<Vector3> Swings;  // where each ends, away from the start
    float JumpHeight = 0.0f;
    int Jumps = 1;
    std::vector<SequenceItem> Items;  // by time
    double LastStart = 0.0;           // of the tween appended last
    double Position = 0.0;            // in the present loop
};

struct TweenState {
    TweenKind Kind = TweenKind::Values;
    Ease Ease = Ease::OutQuad;
    LoopMode Mode = LoopMode::Restart;
    bool IsUnscaled = false;
    bool IsRelative = false;
    bool HasFrom = false;
    bool HasBegun = false;
    bool HasEnded = false;
    bool GoesOn = false;  // begins from where the last loop of its sequence has left the value
    bool WasKilled = false;
    bool HasLife = false;     // it ends with its target
    std::uint8_t Mask = 0;    // the components that it is about
    std::uint8_t Writes = 0;  // those that no later one has taken

    void* Target = nullptr;
    Handle<SceneObject> Object;
    Handle<Behaviour> Owner;
    const ValueAccess* Access = nullptr;
    const void* Value = nullptr;  // together with the target: what is written
    std::array<float, 4> Start{};
    std::array<float, 4> Goal{};  // of a rotation: the axis and the angle from the start

    float Seconds = 0.0f;  // of one loop
    float Delay = 0.0f;
    int Loops = 1;  // 0 is endless
    int Loop = 0;   // the one that a sequence is in
    double Elapsed = 0.0;
    TweenState* Parent = nullptr;  // the sequence that it lies in
    std::unique_ptr<TweenExtras> Extras;

    TweenExtras& More() {
        if (!Extras) Extras = std::make_unique<TweenExtras>();
        return *Extras;
    }
    const TweenState& Root() const { return Parent ? Parent->Root() : *this; }
    bool IsEndless() const { return Loops == 0 && Seconds > 0.0f; }
    double Total() const { return double(Seconds) * std::max(Loops, 1); }  // when it isn't endless
    bool IsTargetGone() const { return HasLife && !Object && !Owner; }

    void Begin();
    // Shows what it is at this time since the end of its delay. True at its end.
    bool Seek(double time);
    void End(TweenEnd how);
    void Tell(std::list<TweenCall> TweenExtras::* calls);
    void Write(const float* values);  // those that it still may
    void SetStart(const float* values);
    void Forget();  // everything that its handlers hold

private:
    void Apply(float part, float way);
    void BeginAgain();
    void SetUpSwings();
    void SeekSequence(int loop, double position);
    void MoveTo(double position);
    void Rewind();
    void CarryOn();
    void Finish(TweenEnd how);
};

class TweenSystem final : public WorldSystem {
public:
    explicit TweenSystem(World& world);
    ~TweenSystem() override;
    static TweenSystem& Current();

    void Animate() override;
    void Add(std::shared_ptr<TweenState> tween) { _running.push_back(std::move(tween)); }
    void KillAll(const TweenTarget& target, bool complete);

    // Takes the value from those that began before.
    void Claim(TweenState& tween);
    void Release(TweenState& tween);

private:
    struct ValueKey {
        const void* Target;
        const void* Value;
        bool operator==(const ValueKey&) const = default;
    };
    struct HashKey {
        std::size_t operator()(const ValueKey& key) const {
            return std::hash<const void*>()(key.Target) * 31 + std::hash<const void*>()(key.Value);
        }
    };
    void Step(TweenState& tween, float seconds);

    std::vector<std::shared_ptr<TweenState>> _running;                         // in the order of their making
    std::unordered_map<ValueKey, std::vector<TweenState*>, HashKey> _writers;  // in the order of their beginning
};

void KillTween(TweenState& tween, bool complete);

}
