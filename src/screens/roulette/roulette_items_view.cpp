/*
 * Draws a ring of prizes and runs a light around it until every result is picked. PlayAsync walks
 * the places step by step and asks each one to glow; a place that is hit remembers it in
 * _isSelected and stays lit for the rest of the spin. At the end the picked places sparkle
 * together. Refresh has to clear that memory before a new spin, and PlayAsync does so itself.
 */
#include "screens/roulette/roulette_items_view.h"

#include "common/assets_service.h"
#include "engine/scene/world.h"
#include "framework/haptic_service.h"
#include "model/params.h"
#include "model/player.h"
#include "model/roulette.h"
#include "model/values.h"

namespace Tavren::Ui {

BEHAVIOUR(RouletteItemView)
BEHAVIOUR(RouletteItemsView)

using namespace Models;
using Engine::Task;
using Engine::Tween;
using Services::AudioTrackType;

namespace {

// Blue marks a place at rest or under the passing light, orange and yellow a picked one.
constexpr Engine::Color DefaultBgColor{0.0f, 0.27f, 0.6f, 1.0f};
constexpr Engine::Color DefaultGlowColor{0.43f, 1.0f, 0.93f, 1.0f};
constexpr Engine::Color SelectBgColor{0.91f, 0.49f, 0.0f, 1.0f};
constexpr Engine::Color SelectGlowColor{1.0f, 0.96f, 0.0f, 1.0f};

}

// ---- One place

Task<> RouletteItemView::RenderAsync(Shared<RouletteItemContext> item) {
    const RouletteValue value = item->Value;
    const GradeType grade =
        ValuesExtensions::SurfaceGradeByCount(*ParamsOf(Context().Params())->Values->Default, value.Count);
    // Both icons are fetched before anything is set, so the count and the pictures change
    // together.
    const std::string shield = co_await _assetsService->PilotMetaScoreShieldIcon(grade, false);
    const std::string icon = co_await _assetsService->PilotMetaScoreSurfaceIcon(value.Surface, grade, false);
    _valueText->SetText("x" + std::to_string(value.Count));
    _shieldImage->SetSprite(shield);
    _iconImage->SetSprite(icon);
}

void RouletteItemView::SetColors(bool isSelected) {
    _bgImage->SetColor(isSelected ? SelectBgColor : DefaultBgColor);
    _glowImage->SetColor(isSelected ? SelectGlowColor : DefaultGlowColor);
}

Task<> RouletteItemView::RenderGlowEffectAsync(bool isSelected, bool isLast, float duration) {
    _glowImage->Object().SetActive(true);
    SetColors(isSelected || _isSelected);
    // A place picked earlier keeps its colours and its running animation, and the light passes it
    // without spending the step's duration.
    if (_isSelected) co_return;
    _sequence.Kill();
    if (isSelected) {
        _isSelected = true;
        Object().SetLocalScale(Engine::Vector3::One() * (isLast ? ScaleSize2 : ScaleSize1));
        _sequence = Engine::Sequence(*this).Interval(FadeDelay).Append(
            Tween::Scale(Object(), 1.0f, isLast ? FadeDuration2 : FadeDuration1));
    } else {
        // The glow fades out on its own, while the task waits only for the step's duration, so
        // places behind the light can still be fading when the next one lights up.
        _sequence = Engine::Sequence(*this).Interval(FadeDelay).Append(Tween::Fade(_glowImage, 0.0f, FadeDuration1));
    }
    co_await Engine::Delay(duration);
}

Task<> RouletteItemView::RenderSparkleEffectAsync() {
    // Places that weren't picked finish at once, so waiting for all of them means waiting for the
    // picked ones.
    if (!_isSelected) co_return;
    SetColors(true);
    _sequence.Kill();
    Object().SetLocalScale(Engine::Vector3::One() * ScaleSize1);
    _sequence = Engine::Sequence(*this).Interval(FadeDelay).Append(Tween::Scale(Object(), 1.0f, FadeDuration2));
    co_await _sequence.Finished();
}

void RouletteItemView::Refresh() {
    _sequence.Kill();
    _isSelected = false;
    Object().SetLocalScale(Engine::Vector3::One());
    SetColors(false);
    _glowImage->Object().SetActive(false);
}

// ---- The ring

RouletteItemView* RouletteItemsView::ItemAt(int index) const {
    // Null for a negative index or one past the end.
    return index >= 0 && index < int(_views.size()) ? _views[std::size_t(index)] : nullptr;
}

Task<> RouletteItemsView::RenderAsync(Shared<RouletteContext> context) {
    // Stops at the shorter of the two lists: surplus places keep their old content and surplus
    // values aren't shown.
    for (std::size_t i = 0; i < std::min(_views.size(), context->Values.size()); ++i)
        co_await _views[i]->RenderAsync(context->Values[i]);
}

void RouletteItemsView::Refresh() {
    for (RouletteItemView* view : _views)
        view->Refresh();
}

void RouletteItemsView::Sound(AudioTrackType track, float volume) {
    // While a track is still playing, a quick step adds neither another sound nor a vibration.
    if (_audioTrackService->Active(track)) return;
    _hapticService->Vibrate(Lumo::DefaultCollapseClip());
    _audioTrackService->Play(track, volume);
}

Task<> RouletteItemsView::PlayAsync(List<RouletteItemContext> results) {
    // Leaves before Refresh, so earlier picks stay lit, and before results.back(), which needs an
    // element.
    if (results.empty()) co_return;
    Refresh();
    // Each result takes LapsCount laps, and the last one ends at its own place. With 8 places, 3
    // results, a LapsCount of 2 and a last Index of 5, the final step is 5 + 8 * (3 * 2 - 1) = 45,
    // counted from 0. Every Index must lie below the number of places, or it is never hit.
    const int places = int(_views.size());
    // The step that finds the last result.
    const int fullSteps = results.back()->Index + places * (int(results.size()) * LapsCount - 1);
    int step = 0;
    int hits = 0;
    _audioTrackService->Play(AudioTrackType::RouletteStart);
    _audioTrackService->Loop(AudioTrackType::RouletteLoop, 0.25f);
    {
        // Stops the looping sound however this block is left, also by the early co_return below.
        const Engine::ScopeGuard silence([this] { _audioTrackService->Stop(AudioTrackType::RouletteLoop); });
        for (const Shared<RouletteItemContext>& result : results) {
            for (int lap = 0; lap < LapsCount; ++lap) {
                for (int i = 0; i < places && step <= fullSteps; ++i) {
                    // The curve is read from 0 to 1 over the whole spin: step 9 of 45 reads it at
                    // 0.2. The max avoids dividing by zero when the only step is step 0.
                    const float duration = _curve->Evaluate(float(step) / float(std::max(fullSteps, 1)));
                    const bool isHit = lap == LapsCount - 1 && i == result->Index;
                    if (isHit) ++hits;
                    // The hit has been counted already, so the first gives 1. From the third on,
                    // the third sound is used.
                    const AudioTrackType select = hits == 1   ? AudioTrackType::RouletteSelect1
                                                  : hits == 2 ? AudioTrackType::RouletteSelect2
                                                              : AudioTrackType::RouletteSelect3;
                    Sound(isHit ? select : AudioTrackType::RouletteTick, isHit ? 1.0f : 0.5f);
                    const bool isLast = step++ == fullSteps;
                    co_await _views[std::size_t(i)]->RenderGlowEffectAsync(isHit, isLast, duration);
                    // The ring may have gone during the wait, so its places aren't touched again
                    // without this check.
                    if (!IsAlive()) co_return;
                }
            }
        }
    }
    co_await Engine::Delay(ResultDelay);
    std::vector<Task<>> sparkles;
    for (RouletteItemView* view : _views)
        sparkles.push_back(view->RenderSparkleEffectAsync());
    co_await Engine::WhenAll(std::move(sparkles));
    co_await Engine::Delay(ResultDelay);
}

}
