#pragma once

#include "base/audio_track_service.h"
#include "screens/dice/filmed_view.h"

namespace Tavren::Ui {

// The die that is thrown for a move. It fades while the player has none.
class DiceRollLayoutView final : public FilmedView {
public:
    static constexpr int MinDiceValue = 1;
    static constexpr int MaxDiceValue = 6;
    static constexpr float JumpPositionY = 0.015f;  // metres: the die has its real size
    static constexpr float JumpDuration = 0.1f;
    static constexpr float JumpInterval = 0.3f;
    static constexpr float RotateForce = 10.0f;
    static constexpr float RotateDuration = 0.4f;
    static constexpr Engine::Color DisabledColor{1.0f, 1.0f, 1.0f, 0.5f};

    Engine::Task<int> RollDiceAsync();
    // How it lies with that number on top, in one of its four ways.
    static Engine::Vector3 EndAngles(int number, int way);

private:
    void OnInjectComplete() override;
    void OnUserRefreshed();

    FIELD(Engine::SceneObject, _diceTransform);
    INJECT(Services::IAudioTrackService, _audioTrackService);
};

}
