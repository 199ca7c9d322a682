/*
 * Shows a pilot's total score and a value for four surfaces, either at once or as an animated
 * upgrade. RenderAsync fills the texts directly; RenderUpgradeAsync compares two states of a pilot
 * and replaces what grew, one text after another, with a vibration, a sound and a punch of the
 * container. ItemOf maps a surface to its view, and the text and container getters go through it.
 */
#include "screens/parts/meta_score_view.h"

#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "engine/motion/tween.h"
#include "framework/haptic_service.h"
#include "framework/localization_service.h"
#include "framework/utils/rich_colors.h"
#include "model/pilot.h"
#include "model/track.h"
#include "services/garage/pilot_service.h"

namespace Tavren::Ui {

BEHAVIOUR(MetaScoreItemView)
BEHAVIOUR(MetaScoreView)

using namespace Models;
using Services::AudioTrackType;

void MetaScoreItemView::Render(std::string title, int value) {
    _titleText->SetText(std::move(title));
    _valueText->SetText(std::to_string(value));
}

Engine::Task<> MetaScoreView::RenderAsync(Shared<Pilot> pilot) {
    if (!pilot) pilot = co_await _pilotService->CurrentAsync();
    SetScore(pilot->DisplayMetaScore());
    for (const SurfaceType type : {SurfaceType::Icy, SurfaceType::OffRoad, SurfaceType::Plain, SurfaceType::Rainy})
        ItemOf(type).Render(Services::LnExtensions::SurfaceTitle(Context().Localization(), type),
                            Engine::RoundHalfEven(PilotExtensions::SurfaceMetaScore(*pilot, type)));
}

void MetaScoreView::SetScore(int score) {
    _valueText->SetText(Engine::Format(MetascoreValueFormat, score));
}

// Neither pilot may be null here, unlike in RenderAsync. Skills that stayed equal or fell are
// passed over, but the total is celebrated at the end even if no skill grew.
Engine::Task<> MetaScoreView::RenderUpgradeAsync(Shared<Pilot> before, Shared<Pilot> after) {
    bool hasGrown = false;
    for (const SurfaceType type : {SurfaceType::Plain, SurfaceType::OffRoad, SurfaceType::Icy, SurfaceType::Rainy}) {
        const float value = PilotExtensions::SurfaceMetaScore(*after, type);
        if (PilotExtensions::SurfaceMetaScore(*before, type) >= value) continue;
        GetParamText(type).SetColor(Utils::RichColors::PositiveBonus);
        // The exchange returns the old flag and sets it, so if Icy and Rainy grow, Icy gets the
        // first sound and Rainy the other.
        Celebrate(std::exchange(hasGrown, true) ? AudioTrackType::PilotLevelUpOther
                                                : AudioTrackType::PilotLevelUpFirst);
        co_await UpgradeTextWithPunch(GetParamContainer(type), GetParamText(type), Engine::Format("{0}", value));
        // The view may have been destroyed during the punch, and the next round would touch its
        // texts.
        if (!IsAlive()) co_return;
    }
    Celebrate(AudioTrackType::PilotLevelUpLast);
    co_await UpgradeTextWithPunch(Object(), *_valueText,
                                  Engine::Format(MetascoreValueFormat, after->DisplayMetaScore()));
}

void MetaScoreView::Celebrate(AudioTrackType track) {
    Context().Haptic().Vibrate(Lumo::DefaultCollapseClip());
    _audioTrackService->Play(track);
}

// Swaps the text between growing to 1.2 and shrinking to 1, about 0.35 seconds in all. The way
// back ends at a fixed 1, so the container should rest at that scale. The text is captured by
// reference and must last until the swap.
Engine::Task<> MetaScoreView::UpgradeTextWithPunch(Engine::SceneObject& container, Engine::Text& text,
                                                   std::string newText) {
    return Engine::Sequence(container)
        .Append(Engine::Tween::Scale(container, ScaleEffectValue, ScaleDuration1).Ease(Engine::Ease::InQuad))
        .Then([&text, newText = std::move(newText)] { text.SetText(newText); })
        .Append(Engine::Tween::Scale(container, 1.0f, ScaleDuration2).Ease(Engine::Ease::OutBack))
        .Finished();
}

MetaScoreItemView& MetaScoreView::ItemOf(SurfaceType type) const {
    switch (type) {
        case SurfaceType::Plain:
            return *_plainView;
        case SurfaceType::OffRoad:
            return *_offroadView;
        case SurfaceType::Icy:
            return *_icyView;
        case SurfaceType::Rainy:
            return *_rainyView;
        // A new surface needs a case here and a place in both loops above.
        default:
            throw Engine::ArgumentOutOfRangeException("type");
    }
}

Engine::SceneObject& MetaScoreView::GetParamContainer(SurfaceType type) const {
    return ItemOf(type).Object();
}

Engine::Text& MetaScoreView::GetParamText(SurfaceType type) const {
    return ItemOf(type).ValueText();
}

}
