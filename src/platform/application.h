#pragma once

#include <functional>
#include <string>

// What the game asks of the system around its window.
namespace Platform::Application {

// Opens a web or mail address with the program that the player has for it; no shell is involved. Other addresses are
// refused: false.
bool OpenUrl(const std::string& url);
// Says so when there is none.
void OpenSupportPage(const std::string& playerId = {});
// Takes the player's place in tests; an empty one gives it back.
void SetUrlOpener(std::function<void(const std::string& url)> opener);

}
