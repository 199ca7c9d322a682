#pragma once

#include "framework/inject_context_behaviour.h"
#include "race_engine/driving/race_manager.h"
#include "screens/race/scene/core_ui_behaviour.h"

namespace Tavren::Services {
struct IAudioTrackService;
}

namespace Tavren::Scenes {

// What the button for nitro does to the player's car, to ears and hands, and how long it was held in this race.
class PlayerNitroBehaviour final : public Lumo::InjectContextBehaviour {
public:
    static constexpr float TipDuration = 2.0f;     // seconds
    static constexpr double LoopInterval = 0.064;  // between two vibrations

    PlayerNitroBehaviour();
    ~PlayerNitroBehaviour() override;

    void Render(bool isUltra);  // once, before the race
    void Silence();             // its loop would go on in the hub
    bool WasUsed() const { return _wasUsed; }
    float UsedSeconds() const;

private:
    void OnInjectComplete() override;
    void OnNitroPressed(bool isPressed);
    void OnNitroChanged(float value);
    void Vibrate();

    FIELD(Ui::CoreUiBehaviour, _uiBehaviour);
    FIELD(Tumble::Race_Manager, _raceManager);
    INJECT(Services::IAudioTrackService, _audioTrackService);

    Engine::SubscriptionSlot _loop;  // until it is heard
    bool _isUltra = false;
    bool _isActive = false;
    bool _wasUsed = false;
    float _usedSeconds = 0.0f;  // without the present press
    double _pressedAt = 0.0;
};

}
