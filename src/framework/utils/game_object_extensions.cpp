/*
 * Pops objects in and out and lets them pulse, by tweens of their scale. Showing and hiding both
 * run through Bounce, which numbers its runs in an ObjectWatch added to the object on demand. The
 * same watch provides the enabled life that ends a pulse begun by LoopBounce.
 */
#include "framework/utils/game_object_extensions.h"

#include "engine/core/log.h"

namespace Tavren::Utils {

using namespace Engine;

namespace {

// Its own enabled life is that of the object.
class ObjectWatch final : public Behaviour {
public:
    static ObjectWatch& Of(SceneObject& object) {
        ObjectWatch* watch = object.Get<ObjectWatch>();
        return watch ? *watch : object.Add<ObjectWatch>();
    }
    // The number of the latest bounce; an earlier hide finds out by it that it has been overtaken.
    int Bounces = 0;
};

Task<> Bounce(Ref<SceneObject> object, bool isActive, float duration, CancellationToken token) {
    if (!object || token.IsCancellationRequested()) co_return;
    ObjectWatch& watch = ObjectWatch::Of(*object);
    const int number = ++watch.Bounces;
    // Also when hiding: the object has to be on while it shrinks, and is switched off only after
    // the tween.
    object->SetActive(true);
    object->SetLocalScale(isActive ? Vector3::Zero() : Vector3::One());
    const Tween tween =
        Tween::Scale(object, isActive ? 1.0f : 0.0f, duration).Ease(isActive ? Ease::OutBack : Ease::InBack);
    // If a hide has number 1 and a show begins meanwhile with number 2, the hide ends here with 1
    // against 2 and leaves the object on.
    co_await tween.Finished(token).Settled();
    // Somebody may have shown it again on the way.
    if (!isActive && number == watch.Bounces) object->SetActive(false);
}

}

// Goes straight to Bounce, without the test in HideBounceAsync: hiding an object that is off
// switches it on at full size and shrinks it.
Task<> GameObjectExtensions::SetActiveWithBounceAsync(TweenObject object, bool isActive, float duration,
                                                      CancellationToken token) {
    return Bounce(object.Object(), isActive, duration, std::move(token));
}

Task<> GameObjectExtensions::ShowBounceAsync(TweenObject object, float duration, CancellationToken token) {
    // Ends the object's enabled life as well, and with it a pulse from LoopBounce that would work
    // on the same scale.
    if (object.Object()) object.Object()->SetActive(false);
    return Bounce(object.Object(), true, duration, std::move(token));
}
Task<> GameObjectExtensions::ShowBounceAsync(TweenObject object, CancellationToken token) {
    return ShowBounceAsync(object, BounceShowDuration, std::move(token));
}
void GameObjectExtensions::ShowBounce(TweenObject object) {
    Start(ShowBounceAsync(object));
}

Task<> GameObjectExtensions::HideBounceAsync(TweenObject object, float duration, CancellationToken token) {
    if (!object.Object() || !object.Object()->ActiveSelf()) return {};
    return Bounce(object.Object(), false, duration, std::move(token));
}
Task<> GameObjectExtensions::HideBounceAsync(TweenObject object, CancellationToken token) {
    return HideBounceAsync(object, BounceHideDuration, std::move(token));
}

Tween GameObjectExtensions::LoopBounceTweener(TweenObject object) {
    if (!object.Object()) {
        Log::Warning("Tweenable GameObject is null. Wrong call. Check and fix this");
        return {};
    }
    return Tween::Scale(object, BounceEffectScale, BounceEffectDuration).Endless(LoopMode::BackAndForth);
}

void GameObjectExtensions::LoopBounce(TweenObject object) {
    const Tween tween = LoopBounceTweener(object);
    // For a missing object the tween is empty and the test fails, so the object is dereferenced
    // only when there is one.
    if (tween.IsRunning()) Subscription([tween] { tween.Kill(); }).Until(EnabledLifeOf(*object.Object()));
}

Lifetime& GameObjectExtensions::EnabledLifeOf(SceneObject& object) {
    return ObjectWatch::Of(object).EnabledLife();
}

}
