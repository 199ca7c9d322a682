#pragma once

#include "base/overlay.h"
#include "common/collectables_needs.h"
#include "engine/core/latch.h"
#include "engine/ui/control.h"
#include "model/unit_ref.h"
#include "screens/hunts/hunt_contents_view.h"
#include "screens/hunts/hunt_progress_view.h"
#include "screens/hunts/hunt_socket_view.h"

namespace Tavren::Services {
struct IBoxesService;
struct IBoxesUiService;
struct IPilotService;
struct ITabsService;
}

namespace Tavren::Ui {

// A wall of boxes that are opened with keys. A tap takes the keys and decides what the player gets; all that follows
// shows it, and may end at any time.
class HuntOverlay : public Services::BaseOverlay<Models::UnitRef>, public Services::ICollectablesNeeds {
public:
    HuntOverlay();
    ~HuntOverlay() override;

    // Begins the next step when one is due.
    Engine::Task<> RenderAsync(Models::Shared<Models::UnitRef> args) override;
    HuntSocketView& SocketView() const { return *_sockets[3]; }
    Engine::Stream<Engine::Unit>& ClickAnyListener() { return _onClickAnySubject; }  // a box is being opened

    std::vector<Models::CollectableType> NeededCollectables() const override;

protected:
    void OnInjectComplete() override;
    void OnDisable() override;
    Models::Shared<Models::HuntIndex> Hunt() const;

private:
    void Refresh();
    Engine::Task<> RenderProgress();
    void SetState(Models::HuntStepType type);
    Engine::Ready<bool> IsOverAsync();  // the step's time
    Engine::Task<> RefreshWhenOverAsync();
    Engine::Task<bool> HasEnoughAsync();

    Engine::Task<> OnSocketClickHandler(std::string id);
    Engine::Task<> BurstAsync(HuntSocketView& tile);
    Engine::Task<> RenderRewardsAsync(std::string id);
    Engine::Task<> RenderRewardsOverlayAsync(Models::Shared<Models::BoxResult> result);
    Engine::Task<> OnOpenSpecialBoxHandler();
    Engine::Task<> OnBoxClickHandler();
    Engine::Task<> OnInfoClickHandler();

    FIELD(Engine::Button, _specialBoxButton);
    FIELD(Engine::SceneObject, _progressLayout);
    FIELD(Engine::SceneObject, _rewardLayout);
    FIELD(HuntProgressView, _progressView);
    FIELD(HuntContentsView, _contentsView);
    LIST_FIELD(HuntBackgroundView, _backgrounds);
    LIST_FIELD(HuntSocketView, _sockets);
    INJECT(Services::IHuntService, _huntService);
    INJECT(Services::IPilotService, _pilotService);
    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::IBoxesUiService, _boxesUiService);
    INJECT(Services::ITabsService, _tabsService);

    Engine::Latch _opening;  // a box, until what was in it has been seen; the step stays as it is
    Engine::SubscriptionSlot _expiry;
    Engine::Subject<Engine::Unit> _onClickAnySubject;
};

}
