/*
 * Edits a name in a text field and keeps a cleaned copy beside it, updated on each change. The
 * loaded pilot holds the name to compare with, so an unchanged name leaves the save button off
 * unless the arguments force it on at the start.
 */
#pragma once

#include "base/overlay.h"
#include "engine/core/latch.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/ui/value_controls.h"
#include "model/screens.h"

namespace Tavren::Services {
struct IPilotService;
}

namespace Tavren::Ui {

// The pilot's name. It tells the new one before it closes, and saves nothing itself.
class ChangeNameOverlay final : public Services::BaseOverlay<Models::ChangeNameOverlayContext> {
public:
    static constexpr int MinNameLengthInclusive = 2;  // letters
    static constexpr int MaxNameLengthInclusive = 16;

    Engine::Stream<std::string>& NameChangedListener() { return _onNameChangedSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::ChangeNameOverlayContext> args) override;

private:
    void OnInjectComplete() override;
    void OnNameInput(const std::string& text);
    void SetSaveButtonState(bool isEnabled);
    Engine::Task<> OnSaveButtonClick();

    FIELD(Engine::Button, _saveButton);
    FIELD(Engine::TextField, _nameInput);
    FIELD(Engine::Image, _saveButtonImage);
    FIELD(Engine::Shine, _saveButtonShine);
    VALUE(Engine::SpritePtr, _saveButtonActiveSprite);
    VALUE(Engine::SpritePtr, _saveButtonUnavailableSprite);
    FIELD(Engine::Text, _messageText);
    INJECT(Services::IPilotService, _pilotService);

    Models::Shared<Models::Pilot> _pilot;
    // Starts as the pilot's current name, just as it is stored, until the first change.
    std::string _trimmedName;
    // Lets the first save through, so a second tap during closing emits nothing.
    Engine::Once _saved;
    Engine::Subject<std::string> _onNameChangedSubject;
};

}
