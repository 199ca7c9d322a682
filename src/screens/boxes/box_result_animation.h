#pragma once

#include "framework/inject_context_behaviour.h"
#include "framework/utils/async_extensions.h"

namespace Tavren::Ui {

// The longer scenes of the result screen: the box falls, idles and opens; a new car comes and leaves.
class BoxResultAnimation final : public Lumo::InjectContextBehaviour {
public:
    void PlayIdlePlayable();
    bool IsDropPlaying() const;
    Engine::Task<> PlayRenderBoxPlayableAsync(Engine::CancellationToken token);
    Engine::Task<> PlayOpenBoxPlayableAsync(Engine::CancellationToken token);
    Engine::Task<> PlayRenderNewCarPlayableAsync(Engine::CancellationToken token);
    Engine::Task<> PlayHideNewCarPlayableAsync(Engine::CancellationToken token);

private:
    OPTIONAL_FIELD(Engine::TimelinePlayer, _director);  // without one everything is over at once
    VALUE(Engine::ClipRef, _renderBoxPlayable);
    VALUE(Engine::ClipRef, _idleBoxPlayable);
    VALUE(Engine::ClipRef, _openBoxPlayable);
    VALUE(Engine::ClipRef, _renderNewCarPlayable);
    VALUE(Engine::ClipRef, _hideNewCarPlayable);
};

}
