#pragma once

#include "engine/motion/curve.h"
#include "engine/motion/timeline_player.h"
#include "engine/motion/tween.h"
#include "engine/ui/image.h"
#include "engine/ui/value_controls.h"
#include "screens/buying/activity_timer_behaviour.h"

namespace Tavren::Services {
class IActivityService;
}

// What the hub shows while the crew is busy with something else than a box.
namespace Tavren::Ui {

// The time that is left of it.
class HubTimerView final : public ContextButtonBehaviour {
public:
    static constexpr double DefaultInterval = 0.5;  // seconds

    // Every tap, also those from before somebody began to listen.
    Engine::Stream<ActivityTimerResult>& ActivityButtonListener() { return _onActivityButtonSubject; }
    void Render() { Start(RenderAsync()); }
    void SetActive(bool isActive);

private:
    void OnInjectComplete() override;
    void OnFocus(bool hasFocus) override;
    Engine::Task<> OnButtonClick() override;
    Engine::Task<> RenderAsync();
    Engine::Task<> OnIntervalLoop();

    FIELD(Engine::SceneObject, _root);
    LIST_FIELD(Engine::Image, _rootImages);
    FIELD(Engine::Text, _timerText);
    FIELD(Engine::Text, _progressText);
    FIELD(Engine::Slider, _progressSlider);
    FIELD(Engine::TimelinePlayer, _director);
    VALUE(Engine::ClipRef, _showPlayable);
    VALUE(Engine::ClipRef, _hidePlayable);
    INJECT(Services::IActivityService, _activityService);
    INJECT(Services::IVirtualTimeService, _timeService);

    bool _isShown = false;
    int _rendersCount = 0;
    Engine::SubscriptionSlot _interval;
    Engine::SubscriptionSlot _hiding;
    Engine::ReplaySubject<ActivityTimerResult> _onActivityButtonSubject;
};

// Says for a moment that the crew is busy.
class HubTimerAlertView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr double Duration = 3.0;  // seconds

    void Render() { Start(RenderAsync()); }
    void Show();
    void Hide();

private:
    Engine::Task<> RenderAsync();

    FIELD(Engine::SceneObject, _root);
    LIST_FIELD(Engine::Image, _rootImages);
    FIELD(Engine::SceneObject, _hintRect);
    int _rendersCount = 0;
};

// Lets what the crew does rise in words, left and right in turn.
class HubTitleView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr double DefaultInterval = 0.5;  // seconds
    static constexpr float PosOffsetX = 80.0f;
    static constexpr float PosOriginY = 470.0f;
    static constexpr float PosTargetY = 770.0f;
    static constexpr float MoveDuration = 1.5f;
    static constexpr float ScaleDuration = 0.25f;
    static constexpr float FadeDuration = 1.0f;
    static constexpr float FadeDelay = 0.5f;

    void Render() { Start(RenderAsync()); }

private:
    void OnInjectComplete() override;
    void OnFocus(bool hasFocus) override;
    Engine::Task<> RenderAsync();
    void OnIntervalLoop(const std::string& title);

    TEMPLATE_FIELD(Engine::Text, _title);
    INJECT(Services::IActivityService, _activityService);
    int _rendersCount = 0;
    Engine::SubscriptionSlot _interval;
    bool _side = false;  // the next one rises on the right
};

// The hand of a clock: a quarter turn every second, until it is switched off for the first time.
class TimerView final : public Engine::Behaviour {
public:
    static constexpr float Duration = 0.4f;  // seconds
    static constexpr float Delay = 0.6f;
    static constexpr float Angle = -90.0f;

protected:
    void OnStart() override;
    void OnDisable() override { _timerSequence.Kill(); }

private:
    FIELD(Engine::SceneObject, _arrowRoot);
    VALUE(Engine::Curve, _ease, Engine::Curve::Linear());
    Engine::Tween _timerSequence;
};

}
