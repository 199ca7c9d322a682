/*
 * Ties the ring, the spin button, the lock panel, the score and the pilot's figure into one
 * overlay. RenderAsync picks the state and keeps its arguments, and Refresh replays it with them
 * after a spin, a shortened rest or a timer tick that finds the rest over. The handlers work on
 * the injected services first and let the views catch up.
 */
#pragma once

#include "base/overlay.h"
#include "common/collectables_needs.h"
#include "engine/core/latch.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "framework/ads_service.h"
#include "model/collectable.h"
#include "model/roulette.h"
#include "model/screens.h"
#include "screens/parts/meta_score_view.h"
#include "screens/parts/pilot_view_behaviour.h"
#include "screens/roulette/roulette_items_view.h"
#include "screens/roulette/roulette_lock_view.h"
#include "screens/roulette/roulette_spin_button_view.h"

namespace Tavren::Ui {

// Dumbbells turn into skill.
class RouletteOverlay final : public Services::BaseOverlay<Models::RouletteContext>,
                              public Services::ICollectablesNeeds {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::RouletteContext> args) override;
    Engine::Button& SpinButton() const { return _spinButtonView->ActionButton(); }

    std::vector<Models::CollectableType> NeededCollectables() const override {
        return {Models::CollectableType::SimpleDumbbell, Models::CollectableType::Soft, Models::CollectableType::Hard};
    }

private:
    static constexpr double LoopInterval = 0.5;  // seconds
    static constexpr float FlightDuration = 0.55f;
    // Shorter than a flight, so neighbours overlap in the air: the second starts at 0.3 and the
    // first lands at 0.55.
    static constexpr float FlightDelay = 0.3f;  // between two of them

    void OnInjectComplete() override;
    Models::Shared<Models::RouletteIndex> Index() const;
    Engine::Duration TimeLeft() const;
    // Needs an earlier RenderAsync, which stores the arguments, and does not wait for the new
    // render to finish.
    void Refresh() { Engine::Start(RenderAsync(_lastArgs)); }
    void Tick();

    Engine::Task<> OnSpinClick();
    Engine::Task<> OpenNotEnoughDumbbellsAsync();
    Engine::Task<Models::PilotUpgradeResultContext> SpinAsync();
    Engine::Ready<Models::Shared<Models::Pilot>> PayAsync(Models::List<Models::RouletteItemContext> results);
    Engine::Task<> FlyAsync(Models::List<Models::RouletteItemContext> results, Models::Shared<Models::Pilot> before);
    Engine::Task<> FlyAsync(RouletteItemView& from, Models::SurfaceType surface, std::string total, int score,
                            float delay);
    Engine::Task<> OnAdsClick();
    Engine::Task<> OnHardClick();

    FIELD(Engine::Button, _infoButton);
    FIELD(RouletteItemsView, _itemsView);
    FIELD(RouletteLockView, _lockView);
    FIELD(RouletteSpinButtonView, _spinButtonView);
    FIELD(MetaScoreView, _metaScoreView);
    FIELD(PilotViewBehaviour, _pilotView);
    FIELD(Engine::SceneObject, _flights);
    TEMPLATE_FIELD(Engine::Image, _flyingSkill);
    INJECT(Services::IPilotService, _pilotService);
    INJECT(Services::IRouletteService, _rouletteService);
    INJECT(Services::IVirtualTimeService, _timeService);

    Models::Shared<Models::RouletteContext> _lastArgs;
    // Set while rendering, so that OnAdsClick asks for the ad under the same placement that the
    // offer event reports.
    std::shared_ptr<const Lumo::IAdPlacement> _placement;
    // Set while the lock panel is shown; the spin button needs no ticks from here.
    Engine::SubscriptionSlot _interval;
    // Shared by spin, ads and gems: a tap that finds it taken is dropped, not queued.
    Engine::Latch _busy;
};

}
