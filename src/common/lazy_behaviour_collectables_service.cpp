/*
 * Keeps the currency bar in step with the player's record. The bar is looked up by tag on each
 * call and never stored, so a call works in whatever scene is open and quietly does nothing when
 * there is no bar. Amounts reach the bar in two ways: Refresh writes the totals from the user's
 * record, while the append and subtract calls only animate the difference they are given. User
 * updates lead to the same Refresh through the subscription made in the constructor.
 */
#include "common/lazy_behaviour_collectables_service.h"

#include "engine/scene/world.h"
#include "model/player.h"
#include "model/properties.h"

namespace Tavren::Services {

using namespace Models;

// Nothing is drawn here: the bar first gets its totals at the next user update or at a call of
// RefreshAsync.
LazyBehaviourCollectablesService::LazyBehaviourCollectablesService(Lumo::IUserService& userService,
                                                                   IAudioTrackService& audioTrackService)
    : _userService(userService), _audioTrackService(audioTrackService) {
    _updates = userService.UpdateListener().Subscribe([this] { Refresh(); });
}

// Null without a world or without a tagged object, so callers test the result before use. The
// world is asked for first, as an update may arrive while there is none.
Engine::Ref<ICollectablesView> LazyBehaviourCollectablesService::FindView() {
    const Engine::SceneObject* bar = Engine::World::Exists() ? Engine::FindByTag(ViewTag) : nullptr;
    return bar ? bar->Get<ICollectablesView>() : nullptr;
}

void LazyBehaviourCollectablesService::Refresh() {
    const Engine::Ref<ICollectablesView> view = FindView();
    if (!view) return;
    const Shared<Properties> player = PlayerOf(_userService);
    using enum CollectableType;
    // Just these five are written as totals. Other types, such as Nitro or Cups, are left
    // untouched by a refresh.
    for (const CollectableType type : {Soft, Hard, Tickets, SimpleDumbbell, Keys})
        view->UpdateAmount(type, player->Collectables.Safe(type));
}

Engine::Task<> LazyBehaviourCollectablesService::RefreshAsync() {
    Refresh();
    return {};
}

Engine::Task<> LazyBehaviourCollectablesService::AppendAsync(CompositeCollectable gain) {
    if (const Engine::Ref<ICollectablesView> view = FindView())
        for (const Collectable& one : gain)
            if (one.Amount != 0) view->Append(one.Type, one.Amount);
    return {};
}

Engine::Task<> LazyBehaviourCollectablesService::SubtractAsync(CompositeCollectable cost) {
    const Engine::Ref<ICollectablesView> view = FindView();
    if (!view) co_return;
    // Played once for the whole cost, and after the check for a bar, so that a scene without one
    // stays silent.
    _audioTrackService.Play(AudioTrackType::CollectableSubtract1);
    for (const Collectable& one : cost)
        if (one.Amount != 0) view->Subtract(one.Type, one.Amount);
}

Engine::Task<> LazyBehaviourCollectablesService::SubtractAsync(CompositeCollectable cost, Engine::Vector3 target) {
    const Engine::Ref<ICollectablesView> view = FindView();
    if (!view) co_return;
    _audioTrackService.Play(AudioTrackType::CollectableSubtract1);
    // Each flight is awaited before the next starts, so the task ends with the last one. The cost
    // is taken by value because the loop still reads it after a suspension.
    for (const Collectable& one : cost)
        if (one.Amount != 0) co_await view->SubtractAsync(one.Type, target);
}

}
