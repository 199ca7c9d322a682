#pragma once

#include "model/car.h"

namespace Tavren::Models {

// After which races an advertisement may follow.
enum class AfterRaceAdsType { Every, Even };
ENUM_NAMES(AfterRaceAdsType, Every, Even)

// What a watched advertisement does to a race's reward.
enum class AfterRaceAdsRewardType { MultiplyValue, FixedValue };
ENUM_NAMES(AfterRaceAdsRewardType, MultiplyValue, FixedValue)

enum class TutorialType { Default, NoLoses, Smart };
ENUM_NAMES(TutorialType, Default, NoLoses, Smart)

// The game's single numbers.
struct BaseValuesWrapper {
    // What a new player starts with. The skills are also those of the sandbox race's pilot.
    std::string BootstrapCarBaseId;
    int BootstrapSoftValue = 0;
    int BootstrapHardValue = 0;
    int BootstrapMagicDiceValue = 0;
    int BootstrapKeysValue = 0;
    int BootstrapPlainValue = 0;
    int BootstrapOffRoadValue = 0;
    int BootstrapIcyValue = 0;
    int BootstrapRainyValue = 0;

    int AdsSpeedUpSeconds = 0;           // that one advertisement takes off a timer
    float HardSpeedUpPerSecond = 0.0f;   // hard currency for each second that is left of a timer
    float HardValuePerSoftValue = 0.0f;  // soft currency that one hard stands for
    float ActivityAdsCount = 0.0f;       // advertisements allowed on one timer
    float RouletteAdsCount = 0.0f;
    float FortuneWheelAdsCount = 0.0f;
    int NitroValueSeconds = 0;
    int NitroRefreshSeconds = 0;
    int ShopDailyRefreshSeconds = 0;
    int BaseAdsSoftValue = 0;  // paid by the advertisement of the prompt for missing soft currency

    // Numbers of finished races from which on something appears.
    int RateUsRaceIndex = 0;
    int ChangeNameRaceIndex = 0;
    Models::AfterRaceAdsType AfterRaceAdsType = Models::AfterRaceAdsType::Every;
    Models::AfterRaceAdsRewardType AfterRaceAdsRewardType = Models::AfterRaceAdsRewardType::MultiplyValue;
    int AfterRaceAdsRewardValue = 0;  // the factor or the amount
    int AfterRaceAdsCupsValue = 0;    // cups from which on advertisements follow races and dynamic car offers appear
    int DoubleSoftAdsRaceIndex = 0;
    int TicketsMaxCount = 0;  // of the timed refill; a new player has as many
    int SingleTicketRefreshSeconds = 0;
    int AfterRacePauseRaceIndex = 0;
    int LowMetaScoreThreshold = 0;
    int LoseScreenRaceIndex = 0;  // earlier races show the win screen even when lost

    // A count of skill points above these has the grade.
    int SurfaceRareCountFrom = 0;
    int SurfaceEpicCountFrom = 0;
    int SurfaceLegendaryCountFrom = 0;

    // Highest cups ever held from which on a training is open.
    int PilotTraining1StartFrom = 0;  // the roulette
    int PilotTraining2StartFrom = 0;  // the hunt
    int PilotTraining3StartFrom = 0;

    int EntryOffersDelayHours = 0;
    bool EntryOffersForceUnlock = false;
    int ShopUnlockCupsCount = 0;
    int GarageUnlockCupsCount = 0;
    int EventsUnlockCupsCount = 0;
    int WinStreakUnlockCupsCount = 0;
    int SelectCarCupsCount = 0;      // for the race preview's tutorial
    int UltraNitroSurfaceBonus = 0;  // on each of the pilot's skills
    bool ShuffleRecommendedCars = false;
    int MinRivalDisplayBMS = 0;  // lowest meta score that is shown for a rival
    Models::TutorialType TutorialType = Models::TutorialType::Default;

    static void Describe(Engine::Description<BaseValuesWrapper>& type);
};

struct ValuesWrapper {
    Shared<BaseValuesWrapper> Default;

    static void Describe(Engine::Description<ValuesWrapper>& type);
};

namespace ValuesExtensions {
int HardByDuration(const BaseValuesWrapper& values, Engine::Duration duration);  // to finish a timer now
GradeType SurfaceGradeByCount(const BaseValuesWrapper& values, int count);
// For an advertisement after a race that paid so many.
int RaceBonus(const BaseValuesWrapper& values, int softReward);
}

}
