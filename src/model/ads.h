#pragma once

#include "framework/ads_service.h"
#include "model/record_builder.h"

namespace Tavren::Models {

// The settings of one placement. One without settings is enabled from the first session on.
struct Placement {
    std::string Name;
    bool Enabled = false;
    int StartsAfterSession = 0;

    static void Describe(Engine::Description<Placement>& type);
};

struct AdsWrapper {
    List<Placement> Placements;

    static void Describe(Engine::Description<AdsWrapper>& type);
};

enum class AdsIndexType { None, Activity, Roulette };
ENUM_NAMES(AdsIndexType, None, Activity, Roulette)

// A rewarded advertisement that the player has watched, for the limits on them.
struct AdsIndex {
    AdsIndexType Type = AdsIndexType::None;
    std::string ActivityId;  // of the timer that it shortened, or an id of its own
    Engine::DateTime UpdatedAt;

    static Shared<AdsIndex> Now(AdsIndexType type, std::string activityId);
    static void Describe(Engine::Description<AdsIndex>& type);
};

namespace AdsIndexExtensions {
List<AdsIndex> OfType(const List<AdsIndex>& indices, AdsIndexType type);
// Those that still count.
List<AdsIndex> Recent(List<AdsIndex> indices, Engine::DateTime now);
}

}

// The spots of the game where advertisements are shown, made where they are needed.
namespace Tavren::Services {

class AdPlacement : public Lumo::IAdPlacement {
public:
    AdPlacement(std::string name, Lumo::PlacementType type) : _name(std::move(name)), _type(type) {}
    const std::string& Name() const override { return _name; }
    Lumo::PlacementType Type() const override { return _type; }

private:
    std::string _name;
    Lumo::PlacementType _type;
};

struct DefaultInterstitial final : AdPlacement {
    explicit DefaultInterstitial(std::string name) : AdPlacement(std::move(name), Lumo::PlacementType::Interstitial) {}
};
struct DefaultReward final : AdPlacement {
    explicit DefaultReward(std::string name) : AdPlacement(std::move(name), Lumo::PlacementType::Rewarded) {}
};
// The bonus step of a box.
struct BoxRewardStepReward final : AdPlacement {
    explicit BoxRewardStepReward(Models::BoxRewardType type);
};

#define PLACEMENT(Class, name, type)                                    \
    struct Class final : AdPlacement {                                  \
        Class() : AdPlacement("ad_" name, Lumo::PlacementType::type) {} \
    };
PLACEMENT(AfterRaceInterstitial, "interstitial_after_race", Interstitial)
PLACEMENT(DailyRewardPlacement, "rewarded_daily", Rewarded)
PLACEMENT(DiceReward, "rewarded_dice", Rewarded)
PLACEMENT(DoubleSoftReward, "rewarded_double_soft", Rewarded)
PLACEMENT(NitroReward, "rewarded_nitro", Rewarded)
PLACEMENT(NotEnoughSoftReward, "rewarded_not_enough_soft", Rewarded)
PLACEMENT(SpeedUpBoxReward, "rewarded_speed_up_box", Rewarded)
PLACEMENT(SpeedUpPilotTrainingReward, "rewarded_speed_up_pilot_train", Rewarded)
PLACEMENT(SpinWheelReward, "rewarded_spin_wheel", Rewarded)
PLACEMENT(TicketReward, "rewarded_ticket", Rewarded)
#undef PLACEMENT

}
