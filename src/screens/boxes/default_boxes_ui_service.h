#pragma once

#include "engine/core/latch.h"
#include "services/boxes/boxes_ui_service.h"

namespace Lumo {
class IAnalyticsService;
struct IContext;
}
namespace Tavren::Ui {
class BoxResultOverlay;
}

namespace Tavren::Services {

struct IAudioTrackService;
struct IBoxesService;
struct IPilotService;

// The whole opening of a box: its screen with sounds and haptics, the choices, the bonus, the payout, and at last what
// has become of the pilot. From before the screen opens until the payout the box is pending.
//
// An opening keeps what it needs to itself: another one may run on top of it, when the player buys a box with the gems
// for the bonus.
class DefaultBoxesUiService final : public IBoxesUiService {
public:
    DefaultBoxesUiService(Lumo::IContext& context, IBoxesService& boxesService, IPilotService& pilotService,
                          IAudioTrackService& audioTrackService, Lumo::IAnalyticsService& analyticsService);

    Engine::Task<> OpenAsync(Models::List<Models::BoxResultContext> contexts, Lumo::OpenType openType) override;
    Engine::Task<> OpenAsync(Models::Shared<Models::BoxResultContext> context, Lumo::OpenType openType) override;
    Engine::Task<> OpenOwedAsync(Lumo::OpenType openType) override;
    Engine::Task<> ResumeAsync() override;

private:
    struct Opening;
    using OpeningPtr = std::shared_ptr<Opening>;

    // Everything but the pilot's screen.
    Engine::Task<> ShowAsync(Models::Shared<Models::BoxResultContext> context, Lumo::OpenType openType);
    Engine::Task<> ShowPilotUpgradeAsync(Models::Shared<Models::Pilot> before);
    void Subscribe(const OpeningPtr& opening, Ui::BoxResultOverlay& screen);
    // Once for each opening.
    Engine::Ready<> PayAsync(OpeningPtr opening, bool applyReward);

    Engine::Task<> CheckBonusReward(OpeningPtr opening);
    Engine::Task<> OnBonusRewardAdClick(OpeningPtr opening);
    Engine::Task<> OnBonusPurchaseClick(OpeningPtr opening);
    Engine::Ready<> BuyBonusAsync(OpeningPtr opening, Models::Collectable price);
    Engine::Task<> ApplyBonusReward(OpeningPtr opening, bool isEarned);
    Engine::Ready<> OnChoiceClick(OpeningPtr opening, Models::Shared<Models::BoxSurfaceRewardResult> chosen);
    Engine::Ready<> OnChoiceClick(OpeningPtr opening, Models::Shared<Models::CarRewardResult> chosen);

    Lumo::IContext& _context;
    IBoxesService& _boxesService;
    IPilotService& _pilotService;
    IAudioTrackService& _audioTrackService;
    Lumo::IAnalyticsService& _analyticsService;
    Engine::Once _resumed;
    int _openings = 0;  // that run now
};

}
