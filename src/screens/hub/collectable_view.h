#pragma once

#include "engine/core/clock.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/collectable.h"

namespace Tavren::Services {
struct IEventsService;
struct IProgressService;
struct IVirtualTimeService;
}

namespace Tavren::Ui {

// One counter of the currency bar. What flies in is counted up, and however many counts run at once and whatever the
// player earns or spends meanwhile, it ends on what the player owns.
class CollectableView : public Lumo::InjectContextBehaviour {
public:
    static constexpr int DefaultOrder = 100;
    static constexpr int OverlayOrder = 510;  // above screens
    static constexpr float PulseAnimDuration = 0.025f;
    static constexpr float PulseAnimOffset = 0.5f;  // of the scale
    static constexpr float FinalValueTextAnimMoveDuration = 0.1f;
    static constexpr float FinalValueTextAnimFadeDuration = 0.5f;
    static constexpr float FinalValueTextAnimOffsetY = 76.0f;  // canvas units

    virtual Models::CollectableType Type() const = 0;
    Engine::Stream<Models::CollectableType>& ClickListener() { return _onClickSubject; }
    int Value() const { return _value; }
    int ShownValue() const { return _value - _uncounted; }
    Engine::SceneObject& AppendTarget() const { return *_appendTarget; }
    Engine::SceneObject& SpendTarget() const { return *_spendTarget; }

    // What the player owns now.
    void UpdateValue(int value);
    void SetOrder(bool isRaised) { _canvas->SetOrder(isRaised ? OverlayOrder : DefaultOrder); }
    // Whether a screen wants to see it.
    virtual void SetWanted(bool isWanted) { Object().SetActive(isWanted); }
    // The last so many of the value are counted up only after the delay.
    void Recount(int appendValue, float totalTimeSec, float delaySec);
    void DoPulseAnim();
    void DoFinalValueTextAnim(int value);

protected:
    void OnInjectComplete() override;
    virtual void UpdateValueText(int value) { _valueText->SetText(std::to_string(value)); }
    // Players without a shop can't go there.
    void FollowShop(Services::IProgressService& progress);

    FIELD(Engine::Text, _valueText);

private:
    Engine::Task<> RenderTutorial(Services::IProgressService& progress);
    Engine::Task<> RecountAsync(int appendValue, float totalTimeSec, float delaySec);

    FIELD(Engine::Canvas, _canvas);
    FIELD(Engine::Button, _button);
    FIELD(Engine::SceneObject, _addLayout);
    FIELD(Engine::Text, _finalValueText);
    FIELD(Engine::SceneObject, _appendTarget);  // where icons land; it pulses then
    FIELD(Engine::SceneObject, _spendTarget);

    int _value = 0;
    int _uncounted = 0;  // of the value, but not shown yet
    std::optional<Engine::Vector2> _finalValueTextStartPos;
    Engine::Subject<Models::CollectableType> _onClickSubject;
};

class SoftCollectableView final : public CollectableView {
public:
    Models::CollectableType Type() const override { return Models::CollectableType::Soft; }

private:
    void OnInjectComplete() override;
    INJECT(Services::IProgressService, _progressService);
};

class HardCollectableView final : public CollectableView {
public:
    Models::CollectableType Type() const override { return Models::CollectableType::Hard; }

private:
    void OnInjectComplete() override;
    INJECT(Services::IProgressService, _progressService);
};

// Tickets come back with time: it says when, and lets them come. It is seen once there are events.
class TicketsCollectableView final : public CollectableView {
public:
    static constexpr double DefaultInterval = 0.5;  // seconds

    Models::CollectableType Type() const override { return Models::CollectableType::Tickets; }
    void SetWanted(bool isWanted) override;

private:
    void OnInjectComplete() override;
    void UpdateValueText(int value) override;
    Engine::Task<> OnIntervalLoop();
    Engine::Task<> ShowNextAsync();
    Engine::Task<> SetAvailable();

    FIELD(Engine::Text, _timerText);
    FIELD(Engine::SceneObject, _timerLayout);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IVirtualTimeService, _timeService);

    int _maxTickets = 0;
    std::string _timerString;
    bool _isWanted = true;
    bool _isAvailable = true;
};

class DumbbellCollectableView final : public CollectableView {
public:
    Models::CollectableType Type() const override { return Models::CollectableType::SimpleDumbbell; }
};

class KeysCollectableView final : public CollectableView {
public:
    Models::CollectableType Type() const override { return Models::CollectableType::Keys; }
};

}
