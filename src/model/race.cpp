/*
 * Describes how race records are stored, and works out what a race pays, where the player finished
 * and how many races have been counted. The prize comes from the rank's base amounts scaled by
 * rates for the place, with a win streak raising only a first place's cups. Places are read from
 * the order of the result's subjects. Race counts are never changed in place: each increment
 * returns a new shared copy, which the caller has to keep.
 */
#include "model/race.h"

#include <algorithm>

#include "model/event.h"

namespace Tavren::Models {

RECORD(RaceBase, "Tavren.Models.Engine.RaceBase, Tavren.Models") {
    type.Field("pilot", &RaceBase::Pilot).Field("car", &RaceBase::Car).Field("track", &RaceBase::Track);
    type.Field("eventContext", &RaceBase::EventContext);
    type.Field("isUltraNitroEnabled", &RaceBase::IsUltraNitroEnabled);
}

RECORD(RaceRank, "Tavren.Models.Engine.RaceRank, Tavren.Models") {
    // The key is "rivalsPackId", although the member is RivalPackId.
    type.Field("requiredCups", &RaceRank::RequiredCups).Field("rivalsPackId", &RaceRank::RivalPackId);
    type.Field("basePrizeDumbbells", &RaceRank::BasePrizeDumbbells).Field("basePrizeSoft", &RaceRank::BasePrizeSoft);
    type.Field("basePrizeCups", &RaceRank::BasePrizeCups);
    type.Field("secondPlaceRate", &RaceRank::SecondPlaceRate).Field("thirdPlaceRate", &RaceRank::ThirdPlaceRate);
    type.Field("fourthPlaceRate", &RaceRank::FourthPlaceRate).Field("fifthPlaceRate", &RaceRank::FifthPlaceRate);
    type.Field("sixthPlaceRate", &RaceRank::SixthPlaceRate).Field("restPlacesRate", &RaceRank::RestPlacesRate);
    type.Field("cupsSecondPlaceRate", &RaceRank::CupsSecondPlaceRate);
    type.Field("cupsThirdPlaceRate", &RaceRank::CupsThirdPlaceRate);
    type.Field("cupsFourthPlaceRate", &RaceRank::CupsFourthPlaceRate);
    type.Field("cupsFifthPlaceRate", &RaceRank::CupsFifthPlaceRate);
    type.Field("cupsSixthPlaceRate", &RaceRank::CupsSixthPlaceRate);
    type.Field("cupsRestPlacesRate", &RaceRank::CupsRestPlacesRate);
}

RECORD(RaceScenarioStep, "Tavren.Models.Engine.RaceScenarioStep, Tavren.Models") {
    type.Field("startPercent", &RaceScenarioStep::StartPercent).Field("targetPlace", &RaceScenarioStep::TargetPlace);
}

RECORD(RaceScenario, "Tavren.Models.Engine.RaceScenario, Tavren.Models") {
    type.Field("trackMetaScoreDiff", &RaceScenario::TrackMetaScoreDiff);
    // The steps are stored as "simpleScenario", not under the member's name.
    type.Field("startPosition", &RaceScenario::StartPosition).Field("simpleScenario", &RaceScenario::SimpleSteps);
}

RECORD(WinStreak, "Tavren.Models.Engine.WinStreak, Tavren.Models") {
    type.Field("winStreakCount", &WinStreak::WinStreakCount);
    type.Field("firstPlaceCupsMultiplier", &WinStreak::FirstPlaceCupsMultiplier);
}

RECORD(RacesWrapper, "Tavren.Models.Params.RacesWrapper, Tavren.Models") {
    type.Field("ranks", &RacesWrapper::Ranks).Field("tracks", &RacesWrapper::Tracks);
    type.Field("scenarios", &RacesWrapper::Scenarios).Field("pools", &RacesWrapper::Pools);
    type.Field("winStreaks", &RacesWrapper::WinStreaks);
}

RECORD(RaceSubject, "Tavren.Models.Engine.RaceSubject, Tavren.Models") {
    type.Field("id", &RaceSubject::Id).Field("type", &RaceSubject::Type).Field("car", &RaceSubject::Car);
    type.Field("pilot", &RaceSubject::Pilot).Field("pilotCoreValues", &RaceSubject::PilotCoreValues);
    type.Field("place", &RaceSubject::ResultPlace).Field("displayLevel", &RaceSubject::DisplayLevel);
    type.Field("displayMetaScore", &RaceSubject::DisplayMetaScore);
    type.Field("resultMetaScore", &RaceSubject::ResultMetaScore).Field("displayCups", &RaceSubject::DisplayCups);
    type.Field("checkPoints", &RaceSubject::CheckPoints);
}

RECORD(Rival, "Tavren.Models.Engine.Rival, Tavren.Models") {
    type.Field("indexedTrackId", &Rival::IndexedTrackId).Field("name", &Rival::Name).Field("carId", &Rival::CarId);
    type.Field("skinId", &Rival::SkinId).Field("colorType", &Rival::ColorType);
    type.Field("displayMetaScore", &Rival::DisplayMetaScore).Field("displayCups", &Rival::DisplayCups);
}

RECORD(Race, "Tavren.Models.Engine.Race, Tavren.Models") {
    type.Field("rank", &Race::Rank).Field("track", &Race::Track).Field("pool", &Race::Pool);
    type.Field("scenario", &Race::Scenario).Field("winStreak", &Race::WinStreak);
    type.Field("raceIndex", &Race::RaceIndex).Field("trackRaceIndex", &Race::TrackRaceIndex);
    type.Field("baseMetaScore", &Race::BaseMetaScore).Field("resultMetaScore", &Race::ResultMetaScore);
    type.Field("metaScoreDiff", &Race::MetaScoreDiff).Field("playerStartPlace", &Race::PlayerStartPlace);
    type.Field("duel", &Race::Duel);
}

RECORD(RaceResult, "Tavren.Models.Engine.RaceResult, Tavren.Models") {
    type.Field("race", &RaceResult::Race).Field("chain", &RaceResult::Chain);
    type.Field("subjects", &RaceResult::Subjects).Field("rewards", &RaceResult::Rewards);
    // Nitro is stored as "wasNitroActive".
    type.Field("wasNitroActive", &RaceResult::Nitro).Field("eventResult", &RaceResult::EventResult);
}

RECORD(TrackRaceIndex, "Tavren.Models.Engine.TrackRaceIndex, Tavren.Models") {
    // These keys serve two places: the track list inside RaceIndex and the older list in
    // Properties::LegacyRaceIndices. A change here touches both.
    type.Field("trackId", &TrackRaceIndex::TrackId).Field("raceIndex", &TrackRaceIndex::RaceIndex);
}

RECORD(RaceIndex, "Tavren.Models.Engine.RaceIndex, Tavren.Models") {
    type.Field("base", &RaceIndex::Base).Field("events", &RaceIndex::Events).Field("tracks", &RaceIndex::Tracks);
}

namespace RaceExtensions {

CompositeCollectable ResultCollectables(const RaceRank& rank, const Shared<WinStreak>& winStreak, int placeResult,
                                        bool withWinStreak) {
    // Two rates, because cups follow their own scale and may be lost while the other prizes may
    // not. Both start at 1, so a first place without a streak gets the full base prize.
    float rate = 1.0f;
    float cupsRate = 1.0f;
    switch (placeResult) {
        case 1:
            // The streak may be null, which leaves the cups at their base amount. Soft currency
            // and dumbbells keep the rate of 1 either way.
            if (withWinStreak && winStreak) cupsRate = winStreak->FirstPlaceCupsMultiplier;
            break;
        case 2:
            rate = rank.SecondPlaceRate;
            cupsRate = rank.CupsSecondPlaceRate;
            break;
        case 3:
            rate = rank.ThirdPlaceRate;
            cupsRate = rank.CupsThirdPlaceRate;
            break;
        case 4:
            rate = rank.FourthPlaceRate;
            cupsRate = rank.CupsFourthPlaceRate;
            break;
        case 5:
            rate = rank.FifthPlaceRate;
            cupsRate = rank.CupsFifthPlaceRate;
            break;
        case 6:
            rate = rank.SixthPlaceRate;
            cupsRate = rank.CupsSixthPlaceRate;
            break;
        // Takes every place outside 1 to 6, including 0, which is what AsPlayerPlace gives for a
        // result without the player.
        default:
            rate = rank.RestPlacesRate;
            cupsRate = rank.CupsRestPlacesRate;
    }
    const auto share = [](float part, int prize) { return Engine::RoundHalfEven(part * float(prize)); };
    // Cups are left unclamped so that a negative rate can take some away: a base of 30 at a rate
    // of -0.5 gives -15. Soft currency and dumbbells stop at 0, so a race can't cost the player
    // either of them.
    return {{CollectableType::Cups, share(cupsRate, rank.BasePrizeCups)},
            {CollectableType::Soft, std::max(0, share(rate, rank.BasePrizeSoft))},
            {CollectableType::SimpleDumbbell, std::max(0, share(rate, rank.BasePrizeDumbbells))}};
}

CompositeCollectable ResultCollectables(const Race& race, int placeResult, bool isPlayer) {
    // The race must have a rank, as it is dereferenced unchecked, while its win streak may be
    // null. Passing isPlayer as the streak switch means that a rival in first place gets the base
    // cups.
    return ResultCollectables(*race.Rank, race.WinStreak, placeResult, isPlayer);
}

int AsResultPosition(const RaceScenario& scenario) {
    // Needed before front() below, which is undefined on an empty vector.
    if (scenario.SimpleSteps.empty()) throw Engine::InvalidOperationException("The race scenario has no steps.");
    const RaceScenarioStep* last = &scenario.SimpleSteps.front();
    // Looks for the largest StartPercent rather than taking the final element, so the steps
    // needn't be sorted. On a tie the later one wins: steps of (0, 5), (0.8, 2) and (0.8, 1) give
    // place 1.
    for (const RaceScenarioStep& step : scenario.SimpleSteps)
        if (step.StartPercent >= last->StartPercent) last = &step;
    return last->TargetPlace;
}

}

namespace RaceResultExtensions {

int AsPlayerPlace(const RaceResult& result) {
    // The place is the position in the list, not the subject's ResultPlace, so Subjects must
    // already be ordered by place. A player at index 2 is third. Entries are dereferenced up to
    // the player and can't be null.
    const auto player = std::ranges::find(result.Subjects, RaceSubjectType::Player, &RaceSubject::Type);
    return player == result.Subjects.end() ? 0 : int(player - result.Subjects.begin()) + 1;
}

bool VictoryUnsafe(const RaceResult& result) {
    // The 0 for a missing player is below 4 as well. A caller that must tell the two apart has to
    // ask AsPlayerPlace.
    return AsPlayerPlace(result) < 4;
}

}

namespace RaceIndexExtensions {

int CountRaces(const Shared<RaceIndex>& index) {
    // Event races and the counts per track don't enter into this number.
    return index ? index->Base : 0;
}

namespace {
// Copies by value, the track list included, so that whoever else holds the shared index sees no
// change. Null turns into an index with zero counts and no tracks.
RaceIndex CopyOf(const Shared<RaceIndex>& index) {
    return index ? *index : RaceIndex();
}
}

Shared<RaceIndex> IncrementBaseIndexSafe(const Shared<RaceIndex>& index) {
    RaceIndex copy = CopyOf(index);
    // Leaves the track's own count alone. To raise both, pass the result of one increment to the
    // other: two copies made from the same original would each lack the other's change.
    ++copy.Base;
    return Share(std::move(copy));
}

Shared<RaceIndex> IncrementEventIndexSafe(const Shared<RaceIndex>& index) {
    RaceIndex copy = CopyOf(index);
    ++copy.Events;
    return Share(std::move(copy));
}

Shared<RaceIndex> IncrementTrackIndexSafe(const Shared<RaceIndex>& index, std::string_view trackId) {
    RaceIndex copy = CopyOf(index);
    bool isCounted = false;
    // With a track "a" at 2, counting "a" makes it 3, and counting "b" appends "b" at 1. Base
    // stays as it was.
    for (TrackRaceIndex& track : copy.Tracks) {
        if (track.TrackId != trackId) continue;
        ++track.RaceIndex;
        isCounted = true;
    }
    // The view is turned into a string because the entry outlives the call and must own its text.
    if (!isCounted) copy.Tracks.push_back({std::string(trackId), 1});
    return Share(std::move(copy));
}

}

}
