#pragma once

#include "engine/motion/animation_player.h"
#include "engine/motion/curve.h"
#include "engine/stage/mesh_renderer.h"

namespace Tumble {

// Shows what pilots feel, one face at a time, above a car. A race scene has one.
class Emojis_Controller final : public Engine::Behaviour {
public:
    Emojis_Controller();
    ~Emojis_Controller() override;

    // The one of the race scene; null when there is none.
    static Emojis_Controller* EmojisController();
    // The player has overtaken another car. Nothing while another face is shown.
    void SetOvertakeEmotion(Engine::SceneObject& fwd_Tr, Engine::SceneObject& bwd_Tr, bool playerBuffActive);
    bool IsPlaying() const { return emojiIsPlaying; }

private:
    void OnWake() override;
    void OnLateStep() override { Place(); }
    void SetAnimationEmoji(Engine::SceneObject& face, Engine::AnimationPlayer& animation, Engine::SceneObject& target);
    void SetAngry(Engine::SceneObject& target);
    bool Begin(Engine::SceneObject& face, Engine::SceneObject& target);
    void End(Engine::SceneObject& face);
    Engine::Routine PlayAnimation(Engine::SceneObject* face, Engine::AnimationPlayer* animation);
    Engine::Routine GrowAngry();
    void UpdateAngry(float ratio);
    void Place();

    FIELD(Engine::SceneObject, evilSmileEmojiParent_GO);
    FIELD(Engine::AnimationPlayer, evilSmileAnimation);
    FIELD(Engine::SceneObject, coolEmojiParent_GO);
    FIELD(Engine::AnimationPlayer, coolEmojiAnimation);
    FIELD(Engine::SceneObject, angryEmojiParent_GO);
    FIELD(Engine::MeshRenderer, angry_Tr);   // the face
    FIELD(Engine::SceneObject, angryPS_GO);  // bursts at the end
    VALUE(float, angry_Time, 1.1f);          // seconds
    VALUE(float, angry_EndSize_Mult, 1.6f);
    VALUE(float, angry_MaxJiggle, 9.0f);  // degrees
    VALUE(Engine::Curve, angryRatio_Curve, Engine::Curve::Linear());
    VALUE(Engine::Color, angry_TargetColor, Engine::Color::Hex(0xFF5A4AFF));
    VALUE(float, fwdOffset, 0.0f);
    VALUE(float, upOffset, 0.75f);

    bool emojiIsPlaying = false;
    float angry_StartSize = 1.0f;
    int previousOvertakeEmojiIndex = 0;
    Engine::Handle<Engine::SceneObject> target_Tr;
};

}
