/*
 * Names the fields of the game's single numbers and works out three results from them: the price
 * of ending a timer, the bonus for an advertisement and the grade of a skill. The helpers take the
 * values as an argument and keep nothing between calls.
 */
#include "model/values.h"

namespace Tavren::Models {

RECORD(BaseValuesWrapper, "Tavren.Models.Params.BaseValuesWrapper, Tavren.Models") {
// #Name makes the member's own name the key, so renaming a member also renames its field in the
// data.
#define VALUE(Name) type.Field(#Name, &BaseValuesWrapper::Name)
    VALUE(BootstrapCarBaseId);
    VALUE(BootstrapSoftValue);
    VALUE(BootstrapHardValue);
    VALUE(BootstrapMagicDiceValue);
    VALUE(BootstrapKeysValue);
    VALUE(BootstrapPlainValue);
    VALUE(BootstrapOffRoadValue);
    VALUE(BootstrapIcyValue);
    VALUE(BootstrapRainyValue);
    VALUE(AdsSpeedUpSeconds);
    VALUE(HardSpeedUpPerSecond);
    VALUE(HardValuePerSoftValue);
    VALUE(ActivityAdsCount);
    VALUE(RouletteAdsCount);
    VALUE(FortuneWheelAdsCount);
    VALUE(NitroValueSeconds);
    VALUE(NitroRefreshSeconds);
    VALUE(ShopDailyRefreshSeconds);
    VALUE(BaseAdsSoftValue);
    VALUE(RateUsRaceIndex);
    VALUE(ChangeNameRaceIndex);
    VALUE(AfterRaceAdsType);
    VALUE(AfterRaceAdsRewardType);
    VALUE(AfterRaceAdsRewardValue);
    VALUE(AfterRaceAdsCupsValue);
    VALUE(DoubleSoftAdsRaceIndex);
    VALUE(TicketsMaxCount);
    VALUE(SingleTicketRefreshSeconds);
    VALUE(AfterRacePauseRaceIndex);
    VALUE(LowMetaScoreThreshold);
    VALUE(LoseScreenRaceIndex);
    VALUE(SurfaceRareCountFrom);
    VALUE(SurfaceEpicCountFrom);
    VALUE(SurfaceLegendaryCountFrom);
    VALUE(PilotTraining1StartFrom);
    VALUE(PilotTraining2StartFrom);
    VALUE(PilotTraining3StartFrom);
    VALUE(EntryOffersDelayHours);
    VALUE(EntryOffersForceUnlock);
    VALUE(ShopUnlockCupsCount);
    VALUE(GarageUnlockCupsCount);
    VALUE(EventsUnlockCupsCount);
    VALUE(WinStreakUnlockCupsCount);
    VALUE(SelectCarCupsCount);
    VALUE(UltraNitroSurfaceBonus);
    VALUE(ShuffleRecommendedCars);
    VALUE(MinRivalDisplayBMS);
    VALUE(TutorialType);
#undef VALUE
}

RECORD(ValuesWrapper, "Tavren.Models.Params.ValuesWrapper, Tavren.Models") {
    type.Field("default", &ValuesWrapper::Default);
}

namespace ValuesExtensions {

int HardByDuration(const BaseValuesWrapper& values, Engine::Duration duration) {
    // Halves round away from zero: 5 seconds at 0.5 make 2.5 and cost 3, while less than half a
    // unit costs nothing.
    return Engine::RoundHalfAway(duration.TotalSeconds() * double(values.HardSpeedUpPerSecond));
}

int RaceBonus(const BaseValuesWrapper& values, int softReward) {
    // Only FixedValue uses the configured amount; otherwise the bonus equals what the race paid.
    return values.AfterRaceAdsRewardType == AfterRaceAdsRewardType::FixedValue ? values.AfterRaceAdsRewardValue
                                                                               : softReward;
}

GradeType SurfaceGradeByCount(const BaseValuesWrapper& values, int count) {
    // The lower bound is left out and the upper one included, so neighbouring bands share a
    // threshold without overlapping. With 10, 20 and 30, a count of 10 is Common, 20 Rare, 21 Epic
    // and 31 Legendary.
    const auto isWithin = [count](int above, int last) { return above < count && count <= last; };
    if (isWithin(values.SurfaceRareCountFrom, values.SurfaceEpicCountFrom)) return GradeType::Rare;
    if (isWithin(values.SurfaceEpicCountFrom, values.SurfaceLegendaryCountFrom)) return GradeType::Epic;
    return count > values.SurfaceLegendaryCountFrom ? GradeType::Legendary : GradeType::Common;
}

}

}
