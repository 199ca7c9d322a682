/*
 * Declares the views that show an event's best reward, and the container that chooses between
 * them. Box, car and collectable share a base that holds the icon, the count format and the
 * colours. The dice view derives straight from the plain interface, because it shows the player's
 * stock without such effects. Callers use the container's Render with a reward that is not null,
 * and ApplyStyle separately.
 */
#pragma once

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/event.h"

namespace Tavren::Services {
struct IAssetsService;
struct IBoxesService;
struct ICarService;
struct IDiceService;
}

// The best reward of an event, large: a view for each kind.
namespace Tavren::Ui {

// Lets the container hand the same reward to each view and leave the choice to the view.
class EventRewardView : public Lumo::InjectContextBehaviour {
public:
    virtual void Render(Models::Shared<Models::EventReward> reward) = 0;  // nothing happens for other kinds
};

class EventRewardEffectView : public EventRewardView {
public:
    EventRewardEffectView();
    ~EventRewardEffectView() override;
    // The colours of an event of that kind with that best reward.
    virtual void ApplyStyle(Models::VisualType type, Models::CollectableType collectable);

protected:
    // Shared by cars and collectables, whose counts sit in different text fields.
    void SetCount(Engine::Text& text, int count);  // only when there are several

    FIELD(Engine::Image, _iconImage);
    FIELD(Engine::Text, _bestRewardText);
    INJECT(Services::IAssetsService, _assetsService);

private:
    // Does the work behind ApplyStyle, which starts it and returns at once.
    Engine::Task<> ApplyStyleAsync(Models::VisualType type, Models::CollectableType collectable);

    FIELD(Engine::Image, _shineImage);
    FIELD(Engine::SceneObject, _starsLayout);
};

class EventRewardBoxView final : public EventRewardEffectView {
public:
    void Render(Models::Shared<Models::EventReward> reward) override;

private:
    // Owns its string, so it does not depend on the reward living on.
    Engine::Task<> RenderAsync(std::string boxId);

    FIELD(Engine::Text, _rewardText);
    INJECT(Services::IBoxesService, _boxesService);
};

class EventRewardCarView final : public EventRewardEffectView {
public:
    void Render(Models::Shared<Models::EventReward> reward) override;

private:
    Engine::Task<> RenderAsync(Models::Shared<Models::EventReward> reward);

    FIELD(Engine::Image, _surfaceIconImage);
    FIELD(Engine::Text, _rewardText);
    FIELD(Engine::Text, _countText);
    INJECT(Services::ICarService, _carService);
};

class EventRewardCollectableView final : public EventRewardEffectView {
public:
    void Render(Models::Shared<Models::EventReward> reward) override;

private:
    // Works on a copy, so later changes to the reward cannot reach a load in progress.
    Engine::Task<> RenderAsync(Models::Collectable collectable);

    FIELD(Engine::Text, _countText);
};

// The player's dice, which the dice board takes.
class EventRewardDiceView final : public EventRewardView {
public:
    // How often the dice service is asked to refresh.
    static constexpr double DefaultInterval = 2.0;  // seconds
    static constexpr Engine::Color EnoughColor{0.6f, 1.0f, 0.4f, 1.0f};
    static constexpr Engine::Color NotEnoughColor{1.0f, 0.44f, 0.4f, 1.0f};

    EventRewardDiceView();
    ~EventRewardDiceView() override;
    void Render(Models::Shared<Models::EventReward> reward) override;

protected:
    void OnInjectComplete() override;
    // Stops the refreshing. The slot is filled in OnInjectComplete and not in Render, so another
    // render does not start it again.
    void OnDisable() override { _refill.Clear(); }

private:
    void RenderDices();

    FIELD(Engine::Text, _simpleDiceText);
    FIELD(Engine::Text, _magicDiceText);
    INJECT(Services::IDiceService, _diceService);
    Engine::SubscriptionSlot _refill;
};

// All of them in one place.
class EventRewardsView final : public Engine::Behaviour {
public:
    // Decides by event type first and by reward kind second.
    void Render(Models::VisualType type, const Models::Shared<Models::EventReward>& best);
    // May be called without a preceding Render, as happens when an event has no rewards; the
    // collectable is then None.
    void ApplyStyle(Models::VisualType type, Models::CollectableType collectable);

private:
    FIELD(EventRewardBoxView, _boxView);
    FIELD(EventRewardCarView, _carView);
    FIELD(EventRewardCollectableView, _collectableView);
    FIELD(EventRewardDiceView, _diceView);
};

}
