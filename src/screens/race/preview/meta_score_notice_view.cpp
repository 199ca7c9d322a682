/*
 * Shows the pilot's power for a track beside the power required and marks it when it is too low.
 * Render stores the track and chain, and both it and each user update lead to
 * UpdateMetaScoreValue, which works everything out anew from them. That method leaves the two
 * scores and the low flag in fields, which the next refresh needs for its animation and the tap
 * handler needs for the hints. A chosen hint event is passed on through this view's own subject.
 */
#include "screens/race/preview/meta_score_notice_view.h"

#include <algorithm>

#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "framework/utils/ui_utils.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/race_rules.h"
#include "model/values.h"
#include "screens/race/results/race_hints_overlay.h"
#include "services/garage/pilot_service.h"
#include "services/tracks/tracks_service.h"

namespace Tavren::Ui {

BEHAVIOUR(MetaScoreNoticeView)

using namespace Models;

namespace {

constexpr Engine::Color NormalColor{0.55f, 0.86f, 0.94f, 1.0f};
constexpr Engine::Color AlertColor{0.94f, 0.55f, 0.55f, 1.0f};
constexpr Engine::Color BonusColor{0.78f, 0.37f, 0.07f, 1.0f};

constexpr float WeakRoadGradients = 4.0f;  // two places, in the race's own measure
constexpr float SquashSeconds = 0.2f;
constexpr float SquashScale = 0.2f;

}

void MetaScoreNoticeView::OnInjectComplete() {
    _metascoreButton->ClickListener().Subscribe(*this, &MetaScoreNoticeView::OnMetaScoreClick);
    Context().User().UpdateListener().Subscribe(*this, &MetaScoreNoticeView::UpdateMetaScoreValue);
}

void MetaScoreNoticeView::Render(Shared<Track> track, Shared<Chain> chainOpt) {
    _lastRenderTrack = std::move(track);
    _lastRenderChain = std::move(chainOpt);
    Engine::Start(UpdateMetaScoreValue());
}

Engine::Task<> MetaScoreNoticeView::UpdateMetaScoreValue() {
    // User updates can arrive before the first Render, when there is no track to measure against.
    if (!_lastRenderTrack) co_return;
    const Shared<Properties> player = PlayerOf(Context().User());
    // The stored choice counts only while at least one nitro is left.
    const bool isNitroSelected = player->NitroSelected && player->Collectables.Safe(CollectableType::Nitro) >= 1;
    Shared<Pilot> pilot = co_await _pilotService->CurrentAsync();
    // The boosted pilot replaces the plain one here, so the score shown, the low flag and the weak
    // road all include the nitro.
    if (isNitroSelected) pilot = co_await _pilotService->ApplyUltraNitroAsync(pilot);
    const Shared<TrackPool> pool = co_await _tracksService->CurrentPoolAsync(_lastRenderTrack, _lastRenderChain);

    const int pilotMetaScore = pilot->DisplayMetaScore();
    const int required = pool->SumRequiredBaseMetaScore();
    // The flag comes from the race rules, not from comparing the two numbers on the screen, so
    // keep it as the one source for colour, button and format below.
    _isLowMetaScore = RaceRules::IsPilotTooWeak(pilotMetaScore, *pool, *ParamsOf(Context().Params())->Values->Default);

    const Lumo::ILocalizationService& texts = Context().Localization();
    const std::optional<SurfaceType> weakRoad = WeakRoad(*pilot, *pool);
    _metascoreTitleText->SetText(
        weakRoad ? Engine::Format(texts.GetString("power-weak"),
                                  Engine::ToLower(Services::LnExtensions::SurfaceTitle(texts, *weakRoad)))
                 : texts.GetString("power-total"));
    // Nitro's colour wins over the alert colour. A pilot too weak even with nitro is still marked
    // by the alert format of the value.
    _metascoreTitleText->SetColor(isNitroSelected ? BonusColor : _isLowMetaScore ? AlertColor : NormalColor);
    _metascoreButton->SetInteractable(_isLowMetaScore);
    _metascoreBonusBgImage->SetAlpha(isNitroSelected ? 1.0f : 0.0f);
    _requiredValueText->SetText(Engine::Format(texts.GetString("power-needed"), required));

    const std::string format(_isLowMetaScore ? MetaScoreAlertFmt : MetaScoreFmt);
    // Zero means that no score has been shown yet. Going from 0 to 300 sets the text at once, 300
    // to 340 counts up and squashes, and 340 to 340 just sets it again.
    if (_lastPilotMetascore != 0 && _lastPilotMetascore != pilotMetaScore) {
        Utils::UiUtils::RecountTextWithColor(*_metascoreValueText, _lastPilotMetascore, pilotMetaScore, {}, format);
        AnimateSquash();
    } else {
        _metascoreValueText->SetText(Engine::Format(format, pilotMetaScore));
    }
    _lastPilotMetascore = pilotMetaScore;
    _lastRequiredMetaScore = required;
}

// The sum may be high enough and the race be lost on one road: the one that costs most beside the others, if it costs
// two places.
std::optional<SurfaceType> MetaScoreNoticeView::WeakRoad(const Pilot& pilot, const TrackPool& pool) const {
    const float gradient =
        pool.GradientFactor.value_or(ParamsOf(Context().Params())->Cars->Base->DefaultGradientFactor);
    // The lower of the two is the yardstick, so a pilot who is weak everywhere doesn't get a road
    // named for that alone. With 500 required on average, a base of 400 and 380 on one road, 20
    // are missing there, not 120.
    const float usual = std::min(pool.AvgRequiredBaseMetaScore(), PilotExtensions::BaseMetaScore(pilot));
    // Starts at the threshold and then holds the greatest loss so far. With a gradient of 2 it is
    // 8: a length of 0.5 with 20 missing loses 10 and is named, while a length of 0.3 loses 6 and
    // isn't. On a tie the later surface wins.
    float most = WeakRoadGradients * gradient;
    std::optional<SurfaceType> weakest;
    for (const auto& [surface, spans] : {std::pair(SurfaceType::Plain, &_lastRenderTrack->PlainSurfaces),
                                         std::pair(SurfaceType::OffRoad, &_lastRenderTrack->OffRoadSurfaces),
                                         std::pair(SurfaceType::Icy, &_lastRenderTrack->IcySurfaces),
                                         std::pair(SurfaceType::Rainy, &_lastRenderTrack->RainySurfaces)}) {
        const float missing = usual - PilotExtensions::SurfaceMetaScore(pilot, surface);
        const float loss = TrackSurfaceExtensions::AsLengthSafe(*spans) * missing;
        if (loss < most) continue;
        most = loss;
        weakest = surface;
    }
    return weakest;
}

void MetaScoreNoticeView::AnimateSquash() {
    using Engine::Tween;
    // The old squash has to end first: its steps are relative, so two running at once would add
    // up.
    _animationSequence.Kill(true);
    const auto scale = [this](float x, float y) {
        return Tween::Scale(Object(), Engine::Vector3{x, y, 0.0f}, SquashSeconds).Relative();
    };
    // The second step takes back what the first one added, -0.2 then +0.2 in x and the reverse in
    // y, so the scale ends where it began.
    _animationSequence =
        Engine::Sequence(*this).Append(scale(-SquashScale, SquashScale)).Append(scale(SquashScale, -SquashScale));
}

Engine::Task<> MetaScoreNoticeView::OnMetaScoreClick() {
    // The turn is held until this coroutine ends, so a second tap while the overlay is opening
    // does nothing.
    const auto turn = _openingHints.Take();
    if (!turn) co_return;
    const Engine::Ref<RaceHintsOverlay> hints = co_await Context().Ui().OpenOverlayAsync<RaceHintsOverlay>(
        Share(RaceHintsContext{RaceHintType::Pilot, _lastPilotMetascore, _lastRequiredMetaScore, _isLowMetaScore}));
    hints->EventClickListener()
        .Subscribe(*this, [this](const Shared<EventContext>& event) { _onEventClickSubject.Emit(event); })
        .Until(*hints);
}

}
