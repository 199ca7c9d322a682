/*
 * Declares a button that remembers the amount and state it last drew, so that taps and outside
 * callers get an answer without a new look at the player's properties.
 */
#pragma once

#include "common/widgets/context_button_behaviour.h"
#include "engine/core/latch.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace Tavren::Services {
struct IProgressService;
}

namespace Tavren::Ui {

// Switches ultra nitro for the next race on and off. Who has none is offered some.
class NitroButtonView final : public ContextButtonBehaviour {
public:
    Engine::Task<> Render();
    // False until the first Render. A selection changes it at once, before the player's properties
    // are updated.
    bool IsNitroEnabled() const { return _isNitroEnabled; }

private:
    void OnInjectComplete() override;
    Engine::Task<> OnButtonClick() override;
    Engine::Task<> OfferNitroAsync();
    Engine::Task<> SelectNitroAsync(bool isSelected);

    FIELD(Engine::Text, _nitroCounterText);
    FIELD(Engine::Image, _nitroBgImage);
    FIELD(Engine::SceneObject, _nitroActivatedFrame);
    FIELD(Engine::SceneObject, _nitroCounterObject);
    FIELD(Engine::SceneObject, _nitroEnabledObject);
    FIELD(Engine::SceneObject, _nitroEmptyObject);
    VALUE(std::string, _bgSpriteEmpty);
    VALUE(std::string, _bgSpriteDisabled);
    VALUE(std::string, _bgSpriteEnabled);
    INJECT(Services::IProgressService, _progressService);

    int _lastNitroAmount = 0;
    bool _isNitroEnabled = false;
    // Taken while the purchase offer is being opened, so that a second tap can't open another.
    Engine::Latch _offering;
};

}
