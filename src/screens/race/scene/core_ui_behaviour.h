#pragma once

#include "engine/ui/canvas.h"
#include "race_engine/view/ui_manager.h"
#include "screens/race/scene/nitro_button_behaviour.h"
#include "screens/race/scene/nitro_tip_behaviour.h"

namespace Lumo {
struct IReadOnlyUser;
}

namespace Tavren::Ui {

// The panels over a race.
class CoreUiBehaviour final : public Engine::Behaviour {
public:
    static constexpr float EffectDuration = 0.25f;  // seconds
    static constexpr float WindDuration = 0.15f;

    std::shared_ptr<const Lumo::IReadOnlyUser> UnsafeUser;  // may be missing

    NitroButtonBehaviour& NitroButton() const { return *_nitroButton; }
    void RenderNitro(bool isUltraNitroEnabled);  // once, before the race
    void RenderNitroPress(bool isPressed);
    void RenderNitroTip(const std::string& message, float seconds);
    void SetNitro(float value);
    void RaceComplete();  // everything slides out of the screen

private:
    Engine::Task<> OnCountdownCompleted();
    bool IsNitroTaughtNow() const;

    // Each stands at the edge of the screen that it leaves over.
    FIELD(Tumble::UI_Manager, _uiManager);
    FIELD(Engine::SceneObject, _pauseTransform);
    FIELD(Engine::SceneObject, _statsTransform);
    FIELD(Engine::SceneObject, _progressTransform);
    FIELD(Engine::SceneObject, _placeTransform);
    FIELD(Engine::SceneObject, _nitroButtonTransform);
    FIELD(Engine::SceneObject, _buffPanelTransform);
    FIELD(Engine::SceneObject, _mapTransform);
    FIELD(Engine::CanvasGroup, _wind);  // streaks of air at the edges, while nitro is used
    FIELD(NitroButtonBehaviour, _nitroButton);
    FIELD(NitroTipBehaviour, _nitroTip);
    // In the first race somebody else brings the button, when he explains nitro.
    VALUE(bool, _isNitroTaught, false);
};

}
