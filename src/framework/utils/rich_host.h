#pragma once

// What the game runs on, and switches for the whole of it.
namespace Tavren::Utils::RichHost {

bool IsAndroid();
bool IsApple();
bool IsAnyEditor();  // a desktop

void UnlockFpsUnsafe(bool isUnlocked);  // 60 frames a second, else 30
void EnableShadowsUnsafe(bool isEnabled);

}
