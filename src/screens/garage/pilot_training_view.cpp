/*
 * Draws the training cards: what a go costs against what the player has, the lock, and the time
 * left. The base class holds what they share, namely the lock state, the notes and the tip bubble.
 * The first two cards work out their price text and then call ShowState, which compares the
 * player's cups with the threshold; the third sets its lock itself. The result is stored through
 * SetUnlockable, and IsUnlock reads it later. RenderTimer touches only the timer, so it can run
 * often.
 */
#include "screens/garage/pilot_training_view.h"

#include "engine/core/format.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "framework/localization_service.h"
#include "framework/params_service.h"
#include "framework/user_service.h"
#include "model/hunt.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/roulette.h"
#include "services/hunts/hunt_service.h"
#include "services/progress/virtual_time_service.h"
#include "services/roulette/roulette_service.h"

namespace Tavren::Ui {

BEHAVIOUR(PilotTraining1View)
BEHAVIOUR(PilotTraining2View)
BEHAVIOUR(PilotTraining3View)

using Engine::Color;
using Engine::Format;
using namespace Models;

namespace {

constexpr char EnoughFmt[] = "<color=#98FF67>{0}</color>";
constexpr char NotEnoughFmt[] = "<color=#FF7067>{0}</color>";

Shared<RouletteIndex> RouletteOf(const Properties& player) {
    // Gives callers an index they can read straight away; a player without one counts as having a
    // fresh one.
    return player.RouletteIndex ? player.RouletteIndex : Share(RouletteIndex());
}

}

// --- all

void PilotTrainingView::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
    _infoButton->ClickListener().Subscribe(*this, [this] { _onInfoClickSubject.Emit({}); });
}

int PilotTrainingView::MaxCups() const {
    return PlayerOf(Context().User())->MaxCups;
}

void PilotTrainingView::SetUnlockable(bool isUnlock) {
    _isUnlock = isUnlock;
    _lockLayout->SetActive(!isUnlock);
    _unlockLayout->SetActive(isUnlock);
}

void PilotTrainingView::ShowState(const char* notesKey, int requiredCups, Color notesColor) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    // At 300 cups of 400 the card is locked and its note names 400 in white; at exactly 400 it is
    // open.
    const bool isLocked = MaxCups() < requiredCups;
    _notesText->SetText(isLocked ? Format(texts.GetString("pilot_training.lock"), requiredCups)
                                 : texts.GetString(notesKey));
    _notesText->SetColor(isLocked ? Color::White() : notesColor);
    SetUnlockable(!isLocked);
}

void PilotTrainingView::RenderLockTip(int currentCups, int requiredCups) {
    // 250 cups of 400 give 150; more cups than needed give 0, not a negative number.
    const int missing = std::max(requiredCups - currentCups, 0);
    _bubbleHintView->Render(Format(Context().Localization().GetString("pilot_training.unlock"), missing));
    _tipWatch = Engine::EveryFrame().Subscribe(*this, [this, shownAt = Engine::Time::Frame()] {
        if (Engine::Time::Frame() == shownAt) return;  // the tap that asked for it
        if (!Engine::Input::AnyKeyWentDown() && Engine::Input::TouchCount() == 0) return;
        _bubbleHintView->Hide();
        // Stands last, as clearing the slot may destroy this lambda along with its captures.
        _tipWatch.Clear();
    });
}

// --- the roulette

PilotTraining1View::PilotTraining1View() = default;
PilotTraining1View::~PilotTraining1View() = default;

Engine::Task<> PilotTraining1View::RenderAsync(int requiredCups) {
    const int price = (co_await _rouletteService->SpinCostAsync()).Safe(CollectableType::SimpleDumbbell);
    const bool isEnough = co_await _rouletteService->HasEnoughAsync();
    // Read after both awaits, so the stock and the free spins belong to the same moment.
    const Shared<Properties> player = PlayerOf(Context().User());
    const int stock = player->Collectables.Safe(CollectableType::SimpleDumbbell);
    const Lumo::ILocalizationService& texts = Context().Localization();
    // A free spin or a price below 1 hides the numbers. Otherwise a stock of 3 against a price of
    // 5 gives "3/5", with only the 3 in colour.
    if (RouletteOf(*player)->FreeSpinCount > 0 || price < 1)
        _valueText->SetText(Format(EnoughFmt, texts.GetString("free")));
    else
        _valueText->SetText(Format(isEnough ? EnoughFmt : NotEnoughFmt, stock) + "/" + std::to_string(price));
    ShowState("pilot_training_1.notes", requiredCups, {0.67f, 0.98f, 1.0f, 1.0f});
}

Engine::Task<> PilotTraining1View::RenderTimer() {
    const Engine::Duration left =
        RouletteOf(*PlayerOf(Context().User()))->NextSpinAvailableAt - _virtualTimeService->Current();
    // Zero or less means the wait is over. The old text then stays in the hidden layout.
    const bool isWaiting = left > Engine::Duration();
    _timerLayout->SetActive(isWaiting);
    if (isWaiting) _timerText->SetText(_virtualTimeService->DefaultFormat(left));
    return {};
}

// --- the hunt

PilotTraining2View::PilotTraining2View() = default;
PilotTraining2View::~PilotTraining2View() = default;

Engine::Task<> PilotTraining2View::RenderAsync(int requiredCups) {
    const int needed = ParamsOf(Context().Params())->Hunts->Settings->OpenBoxKeysAmount;
    const int stock = PlayerOf(Context().User())->Collectables.Safe(CollectableType::Keys);
    const Lumo::ILocalizationService& texts = Context().Localization();
    // A stock of 2 with 3 needed shows 2 in the colour for too few. With 0 needed, a stock of 0 is
    // already enough, and the text is the one for "free".
    if (stock < needed)
        _valueText->SetText(Format(NotEnoughFmt, stock));
    else
        _valueText->SetText(Format(EnoughFmt, needed < 1 ? texts.GetString("free") : std::to_string(stock)));
    ShowState("pilot_training_2.notes", requiredCups, {1.0f, 0.75f, 0.87f, 1.0f});
    return {};
}

Engine::Task<> PilotTraining2View::RenderTimer() {
    const Engine::Duration left = co_await _huntService->TimeLeftAsync();
    // A hunt that is over begins anew with the next visit.
    _timerLayout->SetActive(left > Engine::Duration());
    // Unlike in the roulette, the text is written even when hidden, so DefaultFormat can also get
    // a duration of zero or less.
    _timerText->SetText(_virtualTimeService->DefaultFormat(left));
}

// --- the one that comes later

Engine::Task<> PilotTraining3View::RenderAsync(int requiredCups) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    // The cups are only named, not compared: this card stays locked however many the player has.
    _notesText->SetText(Format(texts.GetString("pilot_training.unavailable"), requiredCups));
    _notesText->SetColor(Color::White());
    SetUnlockable(false);
    return {};
}

}
