#pragma once

#include "framework/user_service.h"
#include "model/collectable.h"
#include "model/record_builder.h"

namespace Tavren::Models {

// Everything that the player owns and has done. Include the header of each record you look into. To change one, build a
// changed copy of the latest:
//
//   const auto player = _user.Latest()->Properties<Properties>();
//   co_await _user.UpdateAsync(Properties::Builder(player).SelectedCarId(carId).Build());
struct Properties final : Lumo::IUserProperties {
    CompositeCollectable Collectables;  // every currency and item that the player holds
    List<IUnlockable> Unlockables;      // one for each research
    List<IActivity> Activities;
    List<Models::Car> Cars;  // one for each id
    List<Models::Purchase> Purchases;
    List<Models::AdsIndex> AdsIndices;
    List<BoxSocket> BoxSockets;
    List<EventSocket> EventsSockets;
    List<EventIndex> EventsIndices;
    List<EventCounter> EventsCounters;
    std::vector<std::string> NewCars;     // ids of cars that the player has not looked at yet
    std::vector<std::string> BoxRewards;  // ids of boxes for the slots; the next one first
    List<OwedBox> OwedBoxes;              // the next one first
    Shared<Models::RaceIndex> RaceIndex;
    Shared<Models::RateIndex> RateIndex;
    Shared<Models::PendingBoxIndex> PendingBoxIndex;
    // Those whose screens lie below that one's, the topmost last: boxes can be bought while another one is open.
    List<Models::PendingBoxIndex> CoveredBoxes;
    Shared<Models::DiceIndex> DiceIndex;
    Shared<Models::DailyIndex> DailyIndex;
    Shared<Models::OffersIndex> OffersIndex;
    Shared<Models::RouletteIndex> RouletteIndex;
    Shared<Models::HuntIndex> HuntIndex;
    Shared<Models::Pilot> Pilot;  // null marks a new player
    std::string SelectedCarId;
    int BoxSeedIndex = 0;
    int DiceSeedIndex = 0;
    int TutorialStep = 0;     // the last completed one
    int MaxCups = 0;          // the most ever held
    int LastUseNitro = 0;     // races since then
    int BoxSerialNumber = 0;  // boxes received
    int PilotUpgradeCount = 0;
    int WinStreakCount = 0;
    bool NitroSelected = false;  // for the next race
    bool EventsUnlocked = false;
    bool EntryOffersUnlocked = false;
    bool FortuneWheelViewed = false;
    bool PilotNameChanged = false;
    std::optional<bool> AmplitudeEnabled;  // whether this player is in the second analytics' sample
    bool DiceInfoOverlayDisabled = false;
    // Until the next start; never stored.
    bool MetaScoreWarningDisabled = false;
    bool BoxLimitNoticeDisabled = false;

    Engine::DateTime SessionStartedAt = Engine::Clock::Now();
    Engine::DateTime LastTicketsRefreshAt = Engine::Clock::Now();
    Engine::DateTime LastDiceRefreshAt = Engine::Clock::Now();

    // Of older versions; migrations read them.
    List<HuntSocket> LegacyHuntSockets;
    std::vector<std::string> LegacyOpenedHuntBoxes;
    std::vector<std::string> LegacyPurchases;
    List<TrackRaceIndex> LegacyRaceIndices;
    int LegacyRaceIndex = 0;
    bool LegacyHuntCompleted = false;
    Engine::DateTime LegacyLastHuntsRefreshAt;
    Engine::DateTime LegacyNextSpinAvailableAt;
    int LegacyRouletteSpinCount = 0;
    bool LegacyRouletteAvailable = false;  // never stored

    class Builder;
    static void Describe(Engine::Description<Properties>& type);
};

class Properties::Builder : public RecordBuilder<Properties> {
public:
    using RecordBuilder::RecordBuilder;

    SETTERS(Collectables, Activities, Cars, Purchases, AdsIndices, BoxSockets, EventsSockets, EventsIndices,
            EventsCounters, NewCars, BoxRewards, OwedBoxes, CoveredBoxes, RaceIndex, RateIndex, PendingBoxIndex,
            DiceIndex, DailyIndex, OffersIndex, RouletteIndex, HuntIndex, Pilot, SelectedCarId, BoxSeedIndex,
            DiceSeedIndex, TutorialStep, MaxCups, LastUseNitro, BoxSerialNumber, PilotUpgradeCount, WinStreakCount,
            NitroSelected, EventsUnlocked, EntryOffersUnlocked, FortuneWheelViewed, PilotNameChanged, AmplitudeEnabled,
            MetaScoreWarningDisabled, BoxLimitNoticeDisabled, SessionStartedAt, LastTicketsRefreshAt, LastDiceRefreshAt)
    Builder& DiceInfoOverlayShown(bool value);

    // Take the place of the one with the same id, or go to the end.
    Builder& Unlockable(Shared<IUnlockable> unlockable);
    Builder& Activity(Shared<IActivity> activity);
    Builder& Car(Shared<Models::Car> car);
    Builder& EventsSocket(Shared<EventSocket> socket);
    // Go to the end.
    Builder& Purchase(Shared<Models::Purchase> purchase);
    Builder& AdsIndex(Shared<Models::AdsIndex> index);
    Builder& OwedBox(Shared<Models::OwedBox> box);
    Builder& NewCar(std::string carId);  // once
};

}
