/*
 * Moves icons to and from the currency counters and to what a key opens. The two collectable views
 * load their content in InitializeAsync, fly in Render and destroy their object on arrival. The
 * key view instead returns a task for its flight and stays until Destroy is called.
 */
#include "screens/parts/collectable_effects.h"

#include "common/assets_service.h"
#include "engine/core/format.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "framework/haptic_service.h"

namespace Tavren::Ui {

BEHAVIOUR(AppendCollectableView)
BEHAVIOUR(SpendCollectableView)
BEHAVIOUR(SpendKeyView)

using Engine::Ease;
using Engine::Tween;

Engine::Task<> AppendCollectableView::InitializeAsync(Models::CollectableType type) {
    _icon->SetSprite(co_await _assetsService->CollectableIconAsync(type));
    // Shown only once the sprite is set, so that no wrong picture appears while it loads.
    _icon->Object().SetActive(true);
}

void AppendCollectableView::Render(Engine::Vector3 target, float delay) {
    Tween::Move(*this, target, FlyDuration).Delay(delay).Ease(Ease::InBack).OnComplete(*this, [this] {
        // Listeners hear of the arrival before the object is hidden and destroyed.
        _onCompleteSubject.Emit();
        Context().Haptic().Accumulate(Lumo::DefaultCollapseClip("collapse-collectable"));
        Object().SetActive(false);
        Object().Destroy();
    });
}

Engine::Task<> SpendCollectableView::InitializeAsync(Models::CollectableType type, int value) {
    _icon->SetSprite(co_await _assetsService->CollectableIconAsync(type));
    _valueText->SetText(Engine::Format("-{0}", value));
}

void SpendCollectableView::Render(Engine::Vector3 target) {
    Tween::Scale(*this, 1.0f, ScaleDuration).From(0.0f).Ease(Ease::OutBack);
    // The fade starts at 0.2 + 0.4 = 0.6 seconds and ends at 0.7, just when the flight does (0.2 +
    // 0.5).
    Tween::Fade(_group, 0.0f, FadeDuration).Delay(FlyDelay + FadeDelay);
    Tween::Move(*this, target, FlyDuration).Delay(FlyDelay).Ease(Ease::InBack).OnComplete(*this, [this] {
        Object().Destroy();
    });
}

Engine::Task<> SpendKeyView::RenderAsync(Engine::Vector3 from, Engine::Vector3 to) {
    Object().SetPosition(from);
    // Starts enlarged, as the sequence shrinks it to 1 on the way.
    Object().SetLocalScale(Engine::Vector3::One() * ScaleMultiply);
    SetAvailable(true);
    _audioTrackService->Play(Services::AudioTrackType::HuntKeyFly);
    // The joined tweens run together for 0.35 seconds, then the complete layout stays for 0.15
    // before the task finishes.
    return Engine::Sequence(*this)
        .Append(Tween::Move(*this, Engine::Axis::X, to.X, Duration).Ease(_xCurve))
        .Join(Tween::Move(*this, Engine::Axis::Y, to.Y, Duration).Ease(_yCurve))
        .Join(Tween::Scale(*this, 1.0f, Duration).Ease(Ease::InBack))
        .Then([this] { SetAvailable(false); })
        .Interval(CompleteDelay)
        .Finished();
}

void SpendKeyView::SetAvailable(bool isAvailable) {
    _iconLayout->SetActive(isAvailable);
    _completeLayout->SetActive(!isAvailable);
}

void SpendKeyView::Destroy() {
    // Tied to this view, so that the callback does not run on one that is already gone.
    Engine::After(DestroyDelay, [this] { Object().Destroy(); }).Until(*this);
}

}
