#pragma once

#include "base/audio_track_service.h"
#include "common/collectables_needs.h"
#include "common/collectables_view.h"
#include "engine/core/latch.h"
#include "framework/inject_context_behaviour.h"
#include "framework/ui_service.h"
#include "screens/hub/collectable_view.h"
#include "screens/parts/collectable_effects.h"

namespace Tavren::Services {
struct ITabsService;
}

namespace Tavren::Ui {

// The currencies at the top of the hub. What the topmost screen needs is lifted above it (hub/collectables_needs.h).
//
//   <CollectablesBehaviour name="_collectables" tag="Collectables" template="hub/CollectablesBar"/>
class CollectablesBehaviour final : public Lumo::InjectContextBehaviour, public Services::ICollectablesView {
public:
    static constexpr int LowCount = 50;  // of icons: fewer come at shorter steps
    static constexpr float FlyDelayPerStart = 0.15f;
    static constexpr float FlyDelayStep = 0.025f;
    static constexpr float FlyDelayStepForLowCount = 0.0125f;
    static constexpr float AppendAxisOffset = 300.0f;  // icons appear so far around the middle, at most
    static constexpr float FlySoundDelay = 0.65f;      // when the first one lands
    static constexpr float SpendOffset = 30.0f;        // what is spent appears so far below the counter

    void UpdateAmount(Models::CollectableType type, int amount) override;
    void Append(Models::CollectableType type, int amount) override;
    void Subtract(Models::CollectableType type, int amount) override;
    Engine::Task<> SubtractAsync(Models::CollectableType type, Engine::Vector3 to) override;
    void SetBackgroundActive(bool isActive) { _background->SetActive(isActive); }

    static int FetchRenderValue(int amount);  // how many icons stand for it

private:
    using Types = std::vector<Models::CollectableType>;

    void OnInjectComplete() override;
    void Refresh(Lumo::IUiService::OverlayRef opened = nullptr);
    void Ordered(const Types& types);
    CollectableView* FindVisible(Models::CollectableType type) const;
    Engine::Task<> PlayCountingAsync(float seconds);
    Engine::Task<> OnClickCollectable(Models::CollectableType type);
    Engine::Task<> CloseAllAsync();

    FIELD(Engine::SceneObject, _background);
    LIST_FIELD(CollectableView, _collectableViews);
    TEMPLATE_FIELD(AppendCollectableView, _appendView);
    TEMPLATE_FIELD(SpendCollectableView, _spendView);
    TEMPLATE_FIELD(SpendKeyView, _spendKeyView);
    FIELD(Engine::SceneObject, _effectRoot);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Services::ITabsService, _tabsService);

    int _countingsCount = 0;
    Engine::Latch _leaving;
    Engine::SubscriptionSlot _needsChanges;
};

}
