/*
 * Runs a countdown over one product picked at random and reports through two callbacks. Open sets
 * the callbacks and the time, OnStep counts down and pays the reward, and each way out ends in
 * Close. Both callbacks are emptied before they are called, so neither can run twice.
 */
#include "platform/advertisement_screen.h"

#include "engine/core/format.h"
#include "engine/core/random.h"
#include "engine/scene/world.h"

namespace Platform {

BEHAVIOUR(AdvertisementScreen)

void AdvertisementScreen::Open(std::function<void()> closed, std::function<void()> earned) {
    const Engine::Ref<AdvertisementScreen> screen = OpenSystemScreen<AdvertisementScreen>("Advertisement");
    // This must be read before the move below, which takes the callback away.
    screen->_hasReward = bool(earned);
    screen->_earned = std::move(earned);
    screen->_closed = std::move(closed);
    screen->_left = screen->_hasReward ? screen->_rewardSeconds : screen->_interstitialSeconds;
    screen->Show();
}

bool AdvertisementScreen::IsOpen() {
    // One that has said that it closed is gone for the game, though it is there until the frame ends.
    return std::ranges::any_of(Engine::FindEverywhere<AdvertisementScreen>(),
                               [](const AdvertisementScreen* screen) { return bool(screen->_closed); });
}

void AdvertisementScreen::OnWake() {
    SystemScreen::OnWake();
    const int chosen = Engine::SharedRandom::Between(0, int(_products.size()));
    for (std::size_t i = 0; i < _products.size(); ++i)
        _products[i]->SetActive(int(i) == chosen);
    _leavePanel->SetActive(false);
    _closeButton->ClickListener().Subscribe(*this, [this] { OnBack(); });
    _stayButton->ClickListener().Subscribe(*this, [this] { _leavePanel->SetActive(false); });
    _leaveButton->ClickListener().Subscribe(*this, [this] { Close(); });
}

void AdvertisementScreen::OnStep() {
    SystemScreen::OnStep();
    // The countdown rests while the leave panel asks its question. After zero nothing more happens
    // here.
    if (_leavePanel->ActiveSelf() || _left <= 0.0f) return;
    // Unscaled time keeps the countdown going even when the game's time is stopped.
    _left -= Engine::Time::UnscaledDelta();
    Show();
    if (_left <= 0.0f && _earned) std::exchange(_earned, nullptr)();
}

void AdvertisementScreen::Show() {
    const bool isOver = _left <= 0.0f;
    _closeButton->Object().SetActive(isOver || _hasReward);
    _earnedMark->SetActive(isOver && _hasReward);
    _timePanel->SetActive(!isOver || _hasReward);
    // Rounding up shows 2.3 seconds as 3 and 0.2 as 1, so 0 never appears while time is left.
    const int seconds = int(std::ceil(_left));
    _timeText->SetText(isOver       ? "Reward earned"
                       : _hasReward ? Engine::Format("Reward in {0}", seconds)
                                    : Engine::Format("Continues in {0}", seconds));
}

// With a reward pending, going back opens or shuts the leave panel; without one it does nothing
// until the time is over.
void AdvertisementScreen::OnBack() {
    if (_left <= 0.0f)
        Close();
    else if (_hasReward)
        _leavePanel->SetActive(!_leavePanel->ActiveSelf());
}

void AdvertisementScreen::OnDestroy() {
    SystemScreen::OnDestroy();
    // Covers a screen destroyed from elsewhere; after a normal Close the callback is already empty
    // and stays silent.
    Close();
}

void AdvertisementScreen::Close() {
    Object().Destroy();
    // Emptied before the call, so IsOpen no longer counts this screen while the callback runs.
    if (const auto closed = std::exchange(_closed, nullptr)) closed();
}

}
