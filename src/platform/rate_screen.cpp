/*
 * Shows a row of stars, keeps the chosen count and hands it to the caller when the player sends
 * it. Leaving by the other button drops the callback uncalled.
 */
#include "platform/rate_screen.h"

namespace Platform {

BEHAVIOUR(RateScreen)

void RateScreen::Open(int rating, std::function<void(int)> rated) {
    const Engine::Ref<RateScreen> screen = OpenSystemScreen<RateScreen>("Rate");
    screen->_rated = std::move(rated);
    screen->Choose(rating);
}

void RateScreen::OnWake() {
    SystemScreen::OnWake();
    int stars = 0;
    // Each handler captures its own number by value, and the first button stands for 1, not 0.
    for (Engine::Button* button : _starButtons)
        button->ClickListener().Subscribe(*this, [this, rating = ++stars] { Choose(rating); });
    _laterButton->ClickListener().Subscribe(*this, [this] { Object().Destroy(); });
    _sendButton->ClickListener().Subscribe(*this, [this] {
        Object().Destroy();
        if (const auto rated = std::exchange(_rated, nullptr)) rated(_rating);
    });
}

void RateScreen::Choose(int rating) {
    _rating = rating;
    // A rating of 3 fills the stars at 0, 1 and 2.
    for (std::size_t i = 0; i < _starButtons.size(); ++i)
        _starButtons[i]->Object().Find<Engine::Image>()->SetSprite(int(i) < rating ? _fullStar : _emptyStar);
    _sendButton->SetInteractable(rating > 0);
}

}
