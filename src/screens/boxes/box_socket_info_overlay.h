/*
 * Declares the overlay that BoxSocketView opens for a slot with a box. It takes the slot in the
 * context given to RenderAsync and offers both a start and a forced finish. A request to start
 * travels outwards: BoxSocketView listens to BoxStartOpenListener and passes the slot on to
 * BoxSocketsListView, which asks the boxes service to begin. The other ways end in coroutines of
 * this class, which share the rendered slot and one latch.
 */
#pragma once

#include "base/overlay.h"
#include "common/collectables_needs.h"
#include "engine/core/latch.h"
#include "model/box_result.h"
#include "model/screens.h"
#include "screens/buying/activity_view_behaviour.h"
#include "screens/parts/box_reward_view.h"
#include "screens/parts/box_title_view.h"

namespace Tavren::Services {
struct IBoxesService;
struct IBoxesUiService;
struct ITutorialService;
}

namespace Tavren::Ui {

// The box of a slot: what it may hold, its timer, and the ways to open it.
class BoxSocketInfoOverlay final : public Services::BaseOverlay<Models::BoxSocketInfoContext>,
                                   public Services::ICollectablesNeeds {
public:
    BoxSocketInfoOverlay();
    ~BoxSocketInfoOverlay() override;

    Engine::Task<> RenderAsync(Models::Shared<Models::BoxSocketInfoContext> args) override;
    // Whoever opened it starts the timer.
    Engine::Stream<Models::Shared<Models::BoxSocket>>& BoxStartOpenListener() { return _boxStartOpenSubject; }
    // This is the button inside _forceOpenButton, the one with a price, and not the separate
    // _openButton field below.
    Engine::Button& OpenButton() const { return _forceOpenButton->ActionButton(); }

    std::vector<Models::CollectableType> NeededCollectables() const override { return {Models::CollectableType::Hard}; }

private:
    void OnInjectComplete() override;
    // The three functions from here return void and need the box only for the call, so a plain
    // reference is enough. PayOpeningAsync and OpenAsync can be suspended and take shared pointers
    // instead, which keep their objects alive until they finish.
    void RenderReadyToStartOpeningBox(const Models::Box& box);
    void RenderTeamBusy(const Models::Box& box);
    void RenderDuration(const Models::Box& box);
    void FitContent();
    void SetForceOpenButtonHardValueText(int price);
    int ForceOpenPrice(const Models::Box& box) const;

    Engine::Task<> OnStartClick();
    Engine::Task<> OnForceFinishButtonClick();
    // Both arguments are held by value in the coroutine, so a later render that puts another slot
    // into _socket can't change what is being paid for.
    Engine::Ready<> PayOpeningAsync(Models::Shared<Models::BoxSocket> socket, Models::Collectable price);
    Engine::Task<> OnActivityButtonClick(ActivityViewResult result);
    Engine::Task<> OnActivityStateChanged(ActivityViewState state);
    Engine::Task<> RenderStoredAsync();
    Engine::Task<> SpeedUpAsync(ActivityViewResult result);
    // Opens a box whose time is over. What was paid for that, and how often an advertisement helped, is reported.
    Engine::Task<> OpenBoxResultOverlay(Models::BoxOpenType openType);
    Engine::Task<> OpenAsync(Models::Shared<Models::BoxResult> result, Models::BoxOpenType openType, int hardSpent);
    Engine::Ready<> RenderTutorial();
    int WatchedAdsCount() const;

    FIELD(BoxTitleView, _boxTitleView);
    FIELD(BoxRewardView, _boxRewardView);
    FIELD(Engine::SceneObject, _startBoxPanel);
    FIELD(Engine::SceneObject, _timerPanel);
    FIELD(Engine::SceneObject, _unlockTakes);
    FIELD(Engine::Text, _durationText);
    FIELD(Engine::SceneObject, _openPanelButtons);
    FIELD(Engine::Button, _startButton);
    FIELD(ContextButtonBehaviour, _forceOpenButton);
    FIELD(Engine::Text, _forceOpenHardValueText);
    FIELD(Engine::SceneObject, _forceOpenButtonCollectablePanel);
    FIELD(Engine::Text, _teamBusyText);
    FIELD(ActivityViewBehaviour, _activityView);
    FIELD(Engine::SceneObject, _openBoxPanel);
    FIELD(Engine::Button, _openButton);
    VALUE(float, _heightAround);
    INJECT(Services::IActivityService, _activityService);
    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::IVirtualTimeService, _timeService);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Services::IBoxesUiService, _boxesUiService);
    INJECT(Services::ITutorialService, _tutorialService);

    Models::Shared<Models::BoxSocket> _socket;  // as it was rendered last; null without a box
    // A new overlay starts without a value, so whoever reads it has to allow for nullopt.
    std::optional<ActivityViewResult> _result;  // of the timer's buttons, the last one
    std::string _freeStr;
    Engine::Latch _opening;  // the box, by any of the ways
    Engine::Subject<Models::Shared<Models::BoxSocket>> _boxStartOpenSubject;
};

}
