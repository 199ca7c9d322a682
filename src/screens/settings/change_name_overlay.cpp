/*
 * Lets the player type a name and allows saving once the cleaned text is valid. Each change runs
 * through CleanName, whose result is both what the button state is judged by and what a save
 * emits, so typed text does not leave the overlay raw.
 */
#include "screens/settings/change_name_overlay.h"

#include "engine/core/format.h"
#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "model/pilot.h"
#include "services/garage/pilot_service.h"

namespace Tavren::Ui {

BEHAVIOUR(ChangeNameOverlay)

namespace {

bool IsBlank(char32_t letter) {
    return letter == U' ' || letter == 0xA0 || (letter >= 0x2000 && letter <= 0x200A) || letter == 0x202F ||
           letter == 0x205F || letter == 0x3000;
}

// What breaks lines, turns the direction of writing around or is never seen.
bool IsControl(char32_t letter) {
    return letter < U' ' || (letter >= 0x7F && letter < 0xA0) || letter == 0x200B || letter == 0xFEFF ||
           (letter >= 0x2028 && letter <= 0x202E) || (letter >= 0x2060 && letter <= 0x206F);
}

// A name as it can be written anywhere in the game.
std::u32string CleanName(std::string_view text) {
    std::u32string letters = Engine::DecodeUtf8(text);
    // Goes before the trimming, because an unseen letter in front would shield the blanks behind
    // it: 0x200B, a space and "Ann" become "Ann". Blanks inside a name stay.
    std::erase_if(letters, IsControl);
    const auto first = std::ranges::find_if_not(letters, IsBlank);
    letters.erase(letters.begin(), first);
    while (!letters.empty() && IsBlank(letters.back()))
        letters.pop_back();
    return letters;
}

}

void ChangeNameOverlay::OnInjectComplete() {
    _saveButton->ClickListener().Subscribe(*this, &ChangeNameOverlay::OnSaveButtonClick);
}

Engine::Task<> ChangeNameOverlay::RenderAsync(Models::Shared<Models::ChangeNameOverlayContext> args) {
    _pilot = co_await _pilotService->CurrentAsync();
    const Lumo::ILocalizationService& texts = Context().Localization();
    _nameInput->SetCharacterLimit(MaxNameLengthInclusive);
    _nameInput->SetText(_pilot->Name, false);
    _messageText->SetText(
        Engine::Format(texts.GetString("change_name_message"), MinNameLengthInclusive, MaxNameLengthInclusive));
    // With ForceActiveSave the button works before anything is typed, and a save then emits the
    // current name. The change listener is added after this, so filling the field above does not
    // undo that state.
    _trimmedName = _pilot->Name;
    SetSaveButtonState(args->ForceActiveSave);
    _nameInput->ChangeListener().Subscribe(*this, &ChangeNameOverlay::OnNameInput);
    _nameInput->Focus();
}

void ChangeNameOverlay::OnNameInput(const std::string& text) {
    const std::u32string name = CleanName(text);
    _trimmedName = Engine::EncodeUtf8(name);
    // Length is counted in code points, not bytes: two Cyrillic letters take 4 bytes in UTF-8 but
    // count as 2 and pass.
    SetSaveButtonState(name.size() >= MinNameLengthInclusive && name.size() <= MaxNameLengthInclusive &&
                       _trimmedName != _pilot->Name);
}

void ChangeNameOverlay::SetSaveButtonState(bool isEnabled) {
    _saveButton->SetInteractable(isEnabled);
    _saveButtonImage->SetSprite(isEnabled ? _saveButtonActiveSprite : _saveButtonUnavailableSprite);
    if (isEnabled)
        _saveButtonShine->Play();
    else
        _saveButtonShine->Stop();
}

Engine::Task<> ChangeNameOverlay::OnSaveButtonClick() {
    if (!_saved.Begin()) co_return;
    _onNameChangedSubject.Emit(_trimmedName);
    co_await CloseAsync();
}

}
