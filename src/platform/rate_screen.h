/*
 * Declares a screen that asks for a star rating and reports it by callback.
 */
#pragma once

#include <functional>

#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "platform/system_screen.h"

namespace Platform {

// How many stars the player gives the game.
class RateScreen final : public SystemScreen {
public:
    // The callback isn't called when the player goes back or puts it off, so nothing may wait for
    // it.
    static void Open(int rating, std::function<void(int rating)> rated);

private:
    void OnWake() override;
    void OnBack() override { Object().Destroy(); }
    void Choose(int rating);

    LIST_FIELD(Engine::Button, _starButtons);
    FIELD(Engine::Button, _sendButton);
    FIELD(Engine::Button, _laterButton);
    VALUE(Engine::SpritePtr, _fullStar);
    VALUE(Engine::SpritePtr, _emptyStar);
    int _rating = 0;
    std::function<void(int)> _rated;
};

}
