/*
 * Writes the figures of a finished race into four texts: its indexes, track, pool and scores.
 * Render only reads the result and keeps nothing of it.
 */
#include "screens/developer/develop_results_behaviour.h"

#include "engine/core/format.h"
#include "model/race.h"
#include "model/track.h"

namespace Tavren::Ui {

BEHAVIOUR(DevelopResultsBehaviour)

using Engine::Format;

void DevelopResultsBehaviour::Render(const Models::RaceResult& result) {
    // The race and its Track, Pool and Scenario must all be set, because each is dereferenced
    // below.
    const Models::Race& race = *result.Race;
    _raceText->SetText(Format("<color=grey>GlobalIndex:</color> {0} ", race.RaceIndex) +
                       Format("<color=grey>TrackIndex:</color> {0}", race.TrackRaceIndex));
    _trackText->SetText(Format("{0} L:{1}", race.Track->IndexedTrackId, race.Track->TrackLength));
    // The n2 asks for two decimals, so a factor of 1.5 reads 1.50.
    _poolText->SetText(
        Format("{0} ({1:n2}/{2})", race.Pool->Id, race.Pool->CupsFactor, race.Pool->SumRequiredBaseMetaScore()));
    _resultsText->SetText(
        Format("<color=grey>Base:</color> {0}, ", race.BaseMetaScore) +
        Format("<color=grey>Result:</color> {0} ", race.ResultMetaScore) +
        Format("<color=grey>Diff:</color> {0} ", race.MetaScoreDiff) +
        Format("<color=grey>Place:</color> {0}", Models::RaceExtensions::AsResultPosition(*race.Scenario)));
}

}
