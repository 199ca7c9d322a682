#pragma once

#include "common/widgets/bubble_hint_view.h"
#include "common/widgets/context_button_behaviour.h"
#include "engine/core/latch.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "model/forward.h"

namespace Tavren::Services {
class IActivityService;
struct IAssetsService;
struct IBoxesService;
struct IVirtualTimeService;
}

namespace Tavren::Ui {

// One slot for a box: the races that are missing to the next one, a box with its timer, or one that can be opened.
class BoxSocketView final : public ContextButtonBehaviour {
public:
    static constexpr double DefaultInterval = 0.5;  // seconds between two looks at a running timer

    BoxSocketView();
    ~BoxSocketView() override;

    void Initialize(Models::Shared<Models::BoxSocket> socket);
    // Whether the races up to its box are shown; only one slot does.
    void SetStreaksPanel(bool isActive, int racesLeft = 0);
    void PlayLightAnimation();
    const Models::Shared<Models::BoxSocket>& BoxSocket() const { return _boxSocket; }  // rendered last
    // The player wants this slot's timer to start.
    Engine::Stream<Models::Shared<Models::BoxSocket>>& StartOpenBoxClickListener() { return _onStartOpenBoxSubject; }
    Engine::Stream<Engine::Unit>& OpenTipClickListener() { return _onOpenTipSubject; }

private:
    void OnInjectComplete() override;
    Engine::Task<> OpenInfoAsync();
    Engine::Task<> RenderBoxIcon(Models::Shared<Models::Box> box);
    void RenderBackground();
    Engine::Task<> RenderReadyToStart();
    void RenderRunning();
    void RenderReady();
    void ShowReadyBackground();
    void ShowTimeLeft();

    FIELD(Engine::SceneObject, _unknownBoxItem);
    FIELD(Engine::Text, _boxSlotText);
    FIELD(Engine::Image, _boxImage);
    FIELD(Engine::Text, _hardValueText);
    FIELD(Engine::SceneObject, _adPanel);
    FIELD(Engine::Text, _lockedText);
    FIELD(Engine::SceneObject, _startButton);
    FIELD(Engine::SceneObject, _openButton);
    FIELD(Engine::Image, _boxBackgroundImage);
    FIELD(Engine::SceneObject, _boxEmptyBackground);
    VALUE(Engine::SpritePtr, _withBoxBackgroundSprite);
    VALUE(Engine::SpritePtr, _activityCompletedBackgroundSprite);
    VALUE(Engine::SpritePtr, _activityActiveBackgroundSprite);
    FIELD(Engine::SceneObject, _lightOutline);
    FIELD(Engine::SceneObject, _sparklesImage);
    FIELD(Engine::SceneObject, _glowImage);
    FIELD(Engine::Shine, _uiShiny);
    FIELD(Engine::SceneObject, _streaksPanel);
    LIST_FIELD(Engine::SceneObject, _completedStreakIndicators);
    FIELD(Engine::Button, _openStepsTipButton);
    FIELD(Engine::SceneObject, _durationPanel);
    FIELD(Engine::Text, _durationText);
    FIELD(Engine::SceneObject, _timerPanel);
    FIELD(Engine::Text, _timerText);
    INJECT(Services::IVirtualTimeService, _timeService);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IActivityService, _activityService);

    Models::Shared<Models::BoxSocket> _boxSocket;
    Engine::Latch _opening;  // its screen
    Engine::SubscriptionSlot _tick;
    Engine::Subject<Models::Shared<Models::BoxSocket>> _onStartOpenBoxSubject;
    Engine::Subject<Engine::Unit> _onOpenTipSubject;
};

// The hub's row of box slots. It follows the player by itself.
class BoxSocketsListView final : public Lumo::InjectContextBehaviour {
public:
    BoxSocketsListView();
    ~BoxSocketsListView() override;

    void Render();
    void RenderSocketsLightAnim();  // a light runs over the boxes
    // Null: no view shows that slot.
    BoxSocketView* GetView(const Models::BoxSocket& socket) const;

private:
    void OnInjectComplete() override;
    Engine::Task<> RenderAsync();
    Engine::Task<> StartOpenAsync(Models::Shared<Models::BoxSocket> socket);
    Engine::Task<> OpenTipAsync();
    void CloseTip();

    LIST_FIELD(BoxSocketView, _boxSocketViews);
    FIELD(BubbleHintView, _boxSocketTip);
    FIELD(Engine::SceneObject, _tipTail);
    INJECT(Services::IBoxesService, _boxesService);
    Engine::Lifetime _rendering;  // of what listens to the slots
    bool _tipActive = false;
};

}
