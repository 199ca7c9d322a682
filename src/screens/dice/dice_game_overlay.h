/*
 * Declares the overlay for the dice board: it renders a DiceGameContext, has handlers for the
 * action, the magic dice and the shop, and tells through ICollectablesNeeds which collectables it
 * wants shown. Code outside can follow the start of a throw through ActionClickListener and reach
 * the button through SpinButton. Inside, the _moving latch is shared state that OnCloseClick reads
 * before it lets the overlay go.
 */
#pragma once

#include "base/overlay.h"
#include "common/collectables_needs.h"
#include "common/collectables_view.h"
#include "common/widgets/context_button_behaviour.h"
#include "engine/core/latch.h"
#include "engine/ui/text.h"
#include "model/collectable.h"
#include "model/dice.h"
#include "screens/dice/dice_behaviour.h"
#include "screens/dice/dice_event.h"
#include "screens/dice/dice_roll_layout_view.h"

namespace Tavren::Services {
struct IBoxesUiService;
struct IDiceService;
struct IEventsService;
struct ITabsService;
struct IVirtualTimeService;
}

namespace Tavren::Ui {

// The dice board. A throw is paid and everything that it brings is the player's before the pilot moves; what is seen
// afterwards only shows it, and may be left at any time.
class DiceGameOverlay final : public Services::BaseOverlay<Models::DiceGameContext>,
                              public Services::ICollectablesNeeds {
public:
    static constexpr double DefaultInterval = 0.5;  // seconds

    Engine::Task<> RenderAsync(Models::Shared<Models::DiceGameContext> args) override;
    Engine::Stream<Engine::Unit>& ActionClickListener() { return _onActionClickSubject; }  // a throw begins
    // Goes through the context button's behaviour, so _actionButton must be bound before this is
    // called.
    Engine::Button& SpinButton() const { return _actionButton->ActionButton(); }

    std::vector<Models::CollectableType> NeededCollectables() const override {
        return {Models::CollectableType::Tickets, Models::CollectableType::Soft, Models::CollectableType::Hard};
    }
    // The overlays passed in make no difference: the answer is yes whatever they are.
    bool NeedsCollectablesAbove(const std::vector<Lumo::IUiService::OverlayRef>&) const override { return true; }

private:
    void OnInjectComplete() override;
    Engine::Task<> RenderInfoOverlay();
    Engine::Task<> ResumePitStopAsync();

    Engine::Task<> OnIntervalLoop();
    void OnTimerIntervalLoop();
    void RefreshCounters();

    // While _moving is taken the click is dropped, not kept for later: an empty task comes back
    // and the overlay stays open.
    Engine::Task<> OnCloseClick() override { return _moving.IsTaken() ? Engine::Task<>() : CloseAsync(); }
    Engine::Task<> OnActionClick();
    Engine::Task<> OnMagicDiceClick();
    Engine::Task<> MoveAsync(Models::DiceType dice, int number);
    // Takes the list by value, so a coroutine body keeps its own copy while it is suspended;
    // RollResultEvent returns void and can do with a reference.
    Engine::Task<> ShowCollectableRewards(Models::List<Models::DiceReward> rewards);
    void RollResultEvent(Models::DiceType dice, int number, const Models::List<Models::DiceReward>& rewards);

    Engine::Task<> OnShopButtonClick();
    void RenderHint(Engine::Ref<BubbleHintView> bubble);

    FIELD(Services::ICollectablesView, _collectablesBehaviour);
    FIELD(DiceBehaviour, _diceBehaviour);
    FIELD(DiceRollLayoutView, _diceRollLayout);
    FIELD(ContextButtonBehaviour, _actionButton);
    FIELD(Engine::Button, _simpleDiceButton);
    FIELD(Engine::Button, _magicDiceButton);
    FIELD(Engine::Button, _shopButton);
    FIELD(Engine::Button, _infoButton);
    FIELD(Engine::Text, _timerText);
    FIELD(Engine::Text, _simpleDiceAmount);
    FIELD(Engine::Text, _simpleDiceTimerText);
    FIELD(Engine::Text, _magicDiceAmount);
    FIELD(Engine::SceneObject, _effectRoot);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::IVirtualTimeService, _timeService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IDiceService, _diceService);
    INJECT(Services::IBoxesUiService, _boxesUiService);

    Engine::Latch _moving;
    Models::CompositeCollectable _unseen;  // the player has it, and hasn't been shown it yet
    // May be empty, so test it before reading.
    std::optional<DiceEvent> _event;
    // Handed out as a Stream, which leaves emitting to this class.
    Engine::Subject<Engine::Unit> _onActionClickSubject;
};

}
