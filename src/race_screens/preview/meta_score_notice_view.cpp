/*
 * Compares the pilot's score with what the track's pool requires and colours the notice to match.
 * Render and user updates both lead to UpdateMetaScoreValue, which works from the last rendered
 * track and chain. It leaves its results in members, and a click passes those to the hints
 * overlay, so the overlay shows the numbers from the last finished update.
 */
#include "race_screens/preview/meta_score_notice_view.h"

#include "engine/core/format.h"
#include "framework/user_service.h"
#include "framework/utils/ui_utils.h"
#include "garage/pilot_service.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "race_screens/results/race_hints_overlay.h"
#include "tracks/tracks_service.h"

namespace Tavren::Ui {

BEHAVIOUR(MetaScoreNoticeView)

using namespace Models;

namespace {

constexpr Engine::Color NormalColor{0.55f, 0.86f, 0.94f, 1.0f};
constexpr Engine::Color AlertColor{0.94f, 0.55f, 0.55f, 1.0f};
constexpr Engine::Color BonusColor{0.78f, 0.37f, 0.07f, 1.0f};

constexpr float SquashSeconds = 0.2f;
constexpr float SquashScale = 0.2f;

}

void MetaScoreNoticeView::OnInjectComplete() {
    _metascoreButton->ClickListener().Subscribe(*this, &MetaScoreNoticeView::OnMetaScoreClick);
    // A user update can arrive before the first Render, which is why the handler returns early
    // while there is no track.
    Context().User().UpdateListener().Subscribe(*this, &MetaScoreNoticeView::UpdateMetaScoreValue);
}

void MetaScoreNoticeView::Render(Shared<Track> track, Shared<Chain> chainOpt) {
    _lastRenderTrack = std::move(track);
    _lastRenderChain = std::move(chainOpt);
    Engine::Start(UpdateMetaScoreValue());
}

Engine::Task<> MetaScoreNoticeView::UpdateMetaScoreValue() {
    if (!_lastRenderTrack) co_return;
    const Shared<Properties> player = PlayerOf(Context().User());
    // The selection alone isn't enough: at least one nitro must be in stock.
    const bool isNitroSelected = player->NitroSelected && player->Collectables.Safe(CollectableType::Nitro) >= 1;
    Shared<Pilot> pilot = co_await _pilotService->CurrentAsync();
    // Must come before the score is read, so that both the number and the low-score check include
    // the nitro.
    if (isNitroSelected) pilot = co_await _pilotService->ApplyUltraNitroAsync(pilot);
    const Shared<TrackPool> pool = co_await _tracksService->CurrentPoolAsync(_lastRenderTrack, _lastRenderChain);

    const int pilotMetaScore = pilot->DisplayMetaScore();
    const int required = pool->SumRequiredBaseMetaScore();
    const int threshold = ParamsOf(Context().Params())->Values->Default->LowMetaScoreThreshold;
    // With a threshold of 50 and 500 required, a pilot at 440 is low (50 < 60), but one at 450 is
    // not (50 < 50 fails).
    _isLowMetaScore = threshold < required - pilotMetaScore;

    // Nitro takes precedence over the alert colour, though the button below still follows the
    // low-score flag alone.
    _metascoreTitleText->SetColor(isNitroSelected ? BonusColor : _isLowMetaScore ? AlertColor : NormalColor);
    _metascoreButton->SetInteractable(_isLowMetaScore);
    _metascoreBonusBgImage->SetAlpha(isNitroSelected ? 1.0f : 0.0f);
    _requiredValueText->SetText(Engine::Format("/ {0}", required));

    const std::string format(_isLowMetaScore ? MetaScoreAlertFmt : MetaScoreFmt);
    // Zero stands for no earlier score, so the first value appears without counting or squash; an
    // unchanged score is simply written again.
    if (_lastPilotMetascore != 0 && _lastPilotMetascore != pilotMetaScore) {
        Utils::UiUtils::RecountTextWithColor(*_metascoreValueText, _lastPilotMetascore, pilotMetaScore, {}, format);
        AnimateSquash();
    } else {
        _metascoreValueText->SetText(Engine::Format(format, pilotMetaScore));
    }
    _lastPilotMetascore = pilotMetaScore;
    _lastRequiredMetaScore = required;
}

void MetaScoreNoticeView::AnimateSquash() {
    using Engine::Tween;
    // The tweens below are relative, so a sequence still running would add its offsets to the new
    // one.
    _animationSequence.Kill(true);
    const auto scale = [this](float x, float y) {
        return Tween::Scale(Object(), Engine::Vector3{x, y, 0.0f}, SquashSeconds).Relative();
    };
    // The second step undoes the first: from a scale of 1 by 1 to 0.8 by 1.2 and back, in 0.4
    // seconds.
    _animationSequence =
        Engine::Sequence(*this).Append(scale(-SquashScale, SquashScale)).Append(scale(SquashScale, -SquashScale));
}

Engine::Task<> MetaScoreNoticeView::OnMetaScoreClick() {
    // Held until this task ends, so a click made while the overlay is still opening gets no turn
    // and is dropped.
    const auto turn = _openingHints.Take();
    if (!turn) co_return;
    const Engine::Ref<RaceHintsOverlay> hints = co_await Context().Ui().OpenOverlayAsync<RaceHintsOverlay>(
        Share(RaceHintsContext{RaceHintType::Pilot, _lastPilotMetascore, _lastRequiredMetaScore, _isLowMetaScore}));
    // Event clicks are passed on to this view's own subject, for no longer than the overlay lives.
    hints->EventClickListener()
        .Subscribe(*this, [this](const Shared<EventContext>& event) { _onEventClickSubject.Emit(event); })
        .Until(*hints);
}

}
