/*
 * Puts a face above a car after an overtaking and keeps it turned to the main camera.
 * SetOvertakeEmotion picks the face, Begin takes the only slot and shows it, a routine plays it
 * over several frames, and End hides it and frees the slot. emojiIsPlaying stands for that slot: a
 * routine that ended without End would keep later faces from starting.
 */
#include "race_engine/view/emojis_controller.h"

#include "engine/core/random.h"
#include "engine/scene/world.h"
#include "engine/stage/camera.h"

namespace Tumble {

BEHAVIOUR(Emojis_Controller)

using namespace Engine;

namespace {
enum Emotion { EvilSmile, Angry, Cool, EmotionCount };
constexpr float BurstTime = 0.6f;  // seconds

Handle<Emojis_Controller>& Current() {
    static Handle<Emojis_Controller> current;
    return current;
}
}

Emojis_Controller::Emojis_Controller() = default;
Emojis_Controller::~Emojis_Controller() = default;

Emojis_Controller* Emojis_Controller::EmojisController() {
    return Current().Get();
}

void Emojis_Controller::OnWake() {
    Current() = this;
    // Read before the face is first scaled, because UpdateAngry reckons from this size and not
    // from the last one.
    angry_StartSize = angry_Tr->Object().LocalScale().X;
    Object().SetActive(false);
}

// Never the same twice in a row.
void Emojis_Controller::SetOvertakeEmotion(SceneObject& fwd_Tr, SceneObject& bwd_Tr, bool playerBuffActive) {
    if (emojiIsPlaying) return;
    // With a buff it is Angry without a draw. Otherwise it draws until the index differs from the
    // last one, which starts at 0, so the first draw can't end on EvilSmile.
    int next = Angry;
    if (!playerBuffActive) do
            next = SharedRandom::Between(0, EmotionCount);
        while (next == previousOvertakeEmojiIndex);
    previousOvertakeEmojiIndex = next;
    if (next == Angry)
        SetAngry(bwd_Tr);
    else if (next == EvilSmile)
        SetAnimationEmoji(*evilSmileEmojiParent_GO, *evilSmileAnimation, fwd_Tr);
    else
        SetAnimationEmoji(*coolEmojiParent_GO, *coolEmojiAnimation, fwd_Tr);
}

bool Emojis_Controller::Begin(SceneObject& face, SceneObject& target) {
    // Tests and takes the slot in one step; while it is taken, a second caller changes nothing and
    // starts no routine.
    if (std::exchange(emojiIsPlaying, true)) return false;
    target_Tr = target;
    // Placed before it becomes active, so that it doesn't show up where the last face was.
    Place();
    Object().SetActive(true);
    face.SetActive(true);
    return true;
}

void Emojis_Controller::End(SceneObject& face) {
    face.SetActive(false);
    Object().SetActive(false);
    emojiIsPlaying = false;
}

void Emojis_Controller::SetAnimationEmoji(SceneObject& face, AnimationPlayer& animation, SceneObject& target) {
    if (Begin(face, target)) StartRoutine(PlayAnimation(&face, &animation));
}

Routine Emojis_Controller::PlayAnimation(SceneObject* face, AnimationPlayer* animation) {
    animation->Play();
    co_await NextFrame();
    co_await While([animation] { return animation->IsPlaying(); });
    End(*face);
}

void Emojis_Controller::SetAngry(SceneObject& target) {
    if (Begin(*angryEmojiParent_GO, target)) StartRoutine(GrowAngry());
}

Routine Emojis_Controller::GrowAngry() {
    UpdateAngry(0.0f);
    for (float time = 0.0f; time < angry_Time;) {
        // Time is added before the update, so the last ratio can pass 1: from 1.05 s, a frame of
        // 0.1 s gives 1.15 / 1.1, about 1.05, and the curve is asked for that.
        time += Time::Delta();
        UpdateAngry(time / angry_Time);
        co_await NextFrame();
    }
    angryPS_GO->SetActive(true);
    angry_Tr->Object().SetActive(false);
    co_await GameSeconds(BurstTime);
    angryPS_GO->SetActive(false);
    // Begin activates only the parent, so the face has to be active again before End, or the next
    // Angry would begin without it.
    angry_Tr->Object().SetActive(true);
    End(*angryEmojiParent_GO);
}

// It swells, trembles and turns red.
void Emojis_Controller::UpdateAngry(float ratio) {
    // With the default values, a strength of 0.5 gives 1.3 times the start size and up to 4.5
    // degrees either way, drawn anew for each axis.
    const float strength = angryRatio_Curve.Get()(ratio);
    const auto shake = [&] { return angry_MaxJiggle * SharedRandom::Between(-strength, strength); };
    SceneObject& face = angry_Tr->Object();
    face.SetLocalScale(Vector3::One() * Lerp(angry_StartSize, angry_StartSize * angry_EndSize_Mult, strength));
    face.SetLocalAngles({shake(), shake(), shake()});
    const Color color = Lerp(Color::White(), angry_TargetColor, strength);
    for (const char* property : {"_ColorMain", "_MidColor", "_SpecColor"})
        angry_Tr->OwnMaterial().SetColor(property, color);
}

void Emojis_Controller::Place() {
    // Runs in Begin and in each late step. When the car is gone, the face stays where it was last.
    if (!target_Tr) return;
    Object().SetPosition(target_Tr->Position() + target_Tr->Forward() * fwdOffset + Vector3::Up() * upOffset);
    if (const Camera* camera = Camera::Main())
        Object().SetRotation(Quaternion::LookRotation(camera->Object().Position() - Object().Position()));
}

}
