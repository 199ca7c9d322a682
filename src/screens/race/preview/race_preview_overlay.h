/*
 * Declares the screen before a race, which gathers the track, car, header and notice views and
 * reports to its owner through streams. The owner calls RenderAsync first; the event queries and
 * the click handlers depend on the args it stores. Selections, shop and event links and the final
 * start each leave through a subject of their own, so the screen needs no knowledge of who opened
 * it. Its private coroutines share the stored args, the closed flag and two latches.
 */
#pragma once

#include "base/overlay.h"
#include "common/collectables_needs.h"
#include "engine/core/latch.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "race_engine/tracks/track_preview_renderer.h"
#include "screens/race/preview/meta_score_notice_view.h"
#include "screens/race/preview/nitro_button_view.h"
#include "screens/race/preview/race_preview_cars_list_view.h"
#include "screens/race/preview/race_preview_header_view.h"
#include "screens/race/preview/race_preview_theme_view.h"
#include "screens/race/preview/track_car_preview.h"
#include "screens/race/preview/track_info_view.h"

namespace Tavren::Services {
struct IAssetsService;
struct ICarService;
struct ICollectablesService;
struct IEventsService;
struct IPilotService;
struct IProgressService;
struct IRaceService;
struct IRouletteService;
struct ITabsService;
struct ITutorialService;
}

namespace Tavren::Ui {

// The track, the cars that may race on it, and what is at stake. It tells the choice once, when the player starts, and
// closes.
class RacePreviewOverlay final : public Services::BaseOverlay<Models::RacePreviewResultContext>,
                                 public Services::ICollectablesNeeds,
                                 public Services::ILendsCollectables {
public:
    static constexpr int NoLosesTutorialTargetPlace = 4;  // a race planned to end there or worse isn't begun unwarned

    // Emits when the ticket and nitro are already spent, just before the screen closes. A start
    // that is called off emits nothing.
    Engine::Stream<Models::RacePreviewResultContext>& ActionListener() { return _onActionSubject; }
    Engine::Stream<Models::Shared<Models::Car>>& ChangeCarListener() { return _onChangeCarSubject; }
    Engine::Stream<Engine::Unit>& RenderListener() { return _onRenderSubject; }
    Engine::Stream<Engine::Unit>& GoToShopListener() { return _onGoToShopSubject; }
    Engine::Stream<Engine::Unit>& GoToEventsListener() { return _onGoToEventsSubject; }
    // False until the first render, as there are no args yet. After that the presence of an
    // EventContext alone decides.
    bool IsEvent() const { return _lastRenderArgs && _lastRenderArgs->EventContext; }
    // What the currency bar shows above it.
    Models::CollectableType Collectable() const {
        return IsEvent() ? Models::CollectableType::Tickets : Models::CollectableType::None;
    }
    RacePreviewCarsListView& CarListView() const { return *_carListView; }
    Engine::Button& ActionButton() const { return *_actionButton; }

    // May be called again with other args: it locks the start button and hides the car details
    // until a car is selected.
    Engine::Task<> RenderAsync(Models::Shared<Models::RacePreviewResultContext> args) override;
    void Dispose() override;

    std::vector<Models::CollectableType> NeededCollectables() const override;
    // The needs depend on the args alone, so the render signal doubles as the sign that they may
    // have changed.
    Engine::Stream<Engine::Unit>* NeedsChangedListener() override { return &_onRenderSubject; }

private:
    using CarPtr = Models::Shared<Models::Car>;
    // What the player chose in the warning. None is a close without a choice and stops the start,
    // Race goes on to the ticket, Train leads to the pilot tab.
    enum class Answer { None, Race, Train };

    void OnInjectComplete() override;
    Engine::Task<> RenderEventAsync();
    void ShowSpecialRules(bool isShown);
    Engine::Task<> SelectTutorialCarAsync();
    Engine::Task<> OnCarSelected(CarPtr car);
    Engine::Task<> RenderUpgradeButtonAsync(CarPtr car);
    Engine::Task<> OnUpgradeClick();
    Engine::Task<> OnEventChosen(Models::Shared<Models::EventContext> event);

    Engine::Task<> OnStartClick();
    Engine::Task<bool> NeedsWarningAsync();
    Engine::Task<Answer> WarnAsync();
    // True also for an ordinary race, which costs no ticket. For an event it may open a prompt and
    // wait until that closes.
    Engine::Task<bool> HasTicketAsync();
    // Expects the warning and the ticket to be settled; it asks nothing more.
    Engine::Task<> StartRaceAsync();
    Engine::Task<> SpendTicketAsync();
    Engine::Task<> SpendNitroAsync();

    FIELD(TrackInfoView, _trackInfoView);
    FIELD(Services::TrackPreviewRenderer, _trackPreviewRenderer);
    FIELD(TrackCarPreview, _trackCarPreview);
    FIELD(NitroButtonView, _nitroButtonView);
    FIELD(PreviewSpecialRulesView, _specialRulesView);
    FIELD(MetaScoreNoticeView, _metaScoreNoticeView);
    FIELD(RacePreviewThemeView, _themeView);
    FIELD(RacePreviewCarsListView, _carListView);
    FIELD(RacePreviewHeaderView, _headerView);
    FIELD(Engine::Image, _selectedCarTypeImage);
    FIELD(Engine::SceneObject, _wrongRoadSign);  // the selected car is at home nowhere on the track
    FIELD(Engine::SceneObject, _previewContentLayout);
    FIELD(Engine::SceneObject, _selectedCarLayout);
    FIELD(Engine::Button, _actionButton);
    FIELD(Engine::SceneObject, _buttonRaceLayout);
    FIELD(Engine::SceneObject, _buttonEventLayout);
    FIELD(Engine::Button, _upgradeCarButton);
    FIELD(Engine::Image, _upgradeCarImage);
    // Plays just while the selected car can be upgraded at once.
    FIELD(Engine::Shine, _upgradeButtonUiShiny);
    FIELD(Engine::Text, _upgradeCarText);
    VALUE(std::string, _upgradeButtonSprite);
    VALUE(std::string, _infoButtonSprite);
    VALUE(std::string, _unavailableButtonSprite);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IPilotService, _pilotService);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::ICollectablesService, _collectablesService);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::ITutorialService, _tutorialService);
    INJECT(Services::IRaceService, _raceService);
    INJECT(Services::IRouletteService, _rouletteService);

    // Null before the first render. Handlers read it without a check, since they can run only once
    // something has been rendered.
    Models::Shared<Models::RacePreviewResultContext> _lastRenderArgs;
    // Set by Dispose and not reset, so a screen that was disposed isn't meant to be rendered
    // again.
    bool _isClosed = false;
    // Held from the tap to the end of the flow, warning and prompt included. The upgrade has a
    // latch of its own, so neither flow blocks the other.
    Engine::Latch _starting;
    Engine::Latch _upgrading;
    // A member and not a local of OnUpgradeClick, because the level may come up after that
    // coroutine has ended, and the list must still be refreshed.
    Engine::SubscriptionSlot _levelUpSubscription;
    Engine::Subject<Models::RacePreviewResultContext> _onActionSubject;
    Engine::Subject<CarPtr> _onChangeCarSubject;
    Engine::Subject<Engine::Unit> _onRenderSubject;
    Engine::Subject<Engine::Unit> _onGoToShopSubject;
    Engine::Subject<Engine::Unit> _onGoToEventsSubject;
};

}
