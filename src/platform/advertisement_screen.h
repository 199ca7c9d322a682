#pragma once

#include <functional>

#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "platform/system_screen.h"

namespace Platform {

// An invented product, shown until its time is over. One with a reward can be left early, without it.
class AdvertisementScreen final : public SystemScreen {
public:
    // The reward is earned as soon as the screen says so. Tells exactly once that it has closed, whatever becomes of
    // it.
    static void Open(std::function<void()> closed, std::function<void()> earned = nullptr);
    static bool IsOpen();

private:
    void OnWake() override;
    void OnStep() override;
    void OnBack() override;
    void OnDestroy() override;
    void Show();
    void Close();

    LIST_FIELD(Engine::SceneObject, _products);  // one of them is shown
    FIELD(Engine::SceneObject, _timePanel);
    FIELD(Engine::Text, _timeText);
    FIELD(Engine::SceneObject, _earnedMark);
    FIELD(Engine::Button, _closeButton);
    FIELD(Engine::SceneObject, _leavePanel);  // asks whether the reward may go
    FIELD(Engine::Button, _stayButton);
    FIELD(Engine::Button, _leaveButton);
    VALUE(float, _rewardSeconds, 6.0f);
    VALUE(float, _interstitialSeconds, 3.0f);
    float _left = 0.0f;  // seconds
    bool _hasReward = false;
    std::function<void()> _earned;
    std::function<void()> _closed;
};

}
