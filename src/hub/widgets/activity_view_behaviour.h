#pragma once

#include "hub/widgets/context_button_behaviour.h"
#include "model/ads.h"
#include "model/collectable.h"

namespace Tavren::Ui {

enum class ActivityViewState { Unknown, ReadyToStart, InProgress, InProgressNoAds, ReadyToComplete, NotEnoughCurrency };
ENUM_NAMES(ActivityViewState, Unknown, ReadyToStart, InProgress, InProgressNoAds, ReadyToComplete, NotEnoughCurrency)

struct ActivityViewContext {
    Models::Shared<Models::IActivity> Activity;  // null before it exists
    Models::CompositeCollectable Value;          // what starting it costs
};

// What the player asked for.
struct ActivityViewResult {
    ActivityViewState State = ActivityViewState::Unknown;
    Models::Shared<Models::IActivity> Activity;
    std::shared_ptr<const Lumo::IAdPlacement> Placement;  // the advertisement that would speed it up
    std::optional<Models::Collectable> SpeedUpValue;      // hard currency that was taken to finish it now
};

// The buttons of a timer: start it, speed it up for an advertisement, finish it now for hard currency, claim it.
class ActivityViewBehaviour final : public Lumo::InjectContextBehaviour {
public:
    Engine::Stream<ActivityViewResult>& ClickListener() { return _onClickSubject; }
    // The present one at once, then every change.
    Engine::Stream<ActivityViewState>& LatestStateListener() { return _latestStateProperty; }
    void Render(ActivityViewContext args);
    void SetInteractable(bool isInteractable);

private:
    Engine::Subject<ActivityViewResult> _onClickSubject;
    Engine::Property<ActivityViewState> _latestStateProperty;
};

}
