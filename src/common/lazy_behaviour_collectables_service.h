/*
 * Declares the service that passes currency changes on to the bar of the current scene. It holds
 * references to the user and audio services and one subscription to user updates, but no view.
 */
#pragma once

#include "base/audio_track_service.h"
#include "common/collectables_service.h"
#include "common/collectables_view.h"
#include "engine/core/subscription.h"
#include "engine/scene/ref.h"

namespace Lumo {
struct IReadOnlyUser;
struct IUserService;
}

namespace Tavren::Services {

class LazyBehaviourCollectablesService final : public ICollectablesService {
public:
    static constexpr std::string_view ViewTag = "Collectables";

    LazyBehaviourCollectablesService(Lumo::IUserService& userService, IAudioTrackService& audioTrackService);
    /* The subscribed callback captures this object, so it must be cut off before the object goes. */
    ~LazyBehaviourCollectablesService() override { _updates.Dispose(); }

    Engine::Task<> RefreshAsync() override;
    Engine::Task<> AppendAsync(Models::CompositeCollectable gain) override;
    Engine::Task<> SubtractAsync(Models::CompositeCollectable cost) override;
    Engine::Task<> SubtractAsync(Models::CompositeCollectable cost, Engine::Vector3 target) override;

private:
    static Engine::Ref<ICollectablesView> FindView();
    void Refresh();

    /* Both services are borrowed, and must outlive this object. */
    Lumo::IUserService& _userService;
    IAudioTrackService& _audioTrackService;
    Engine::Subscription _updates;
};

}
