/*
 * Keeps the open system screens in order of waking, so that Escape reaches the last one.
 */
#include "platform/system_screen.h"

namespace Platform {

namespace {

std::vector<const SystemScreen*> open;  // the uppermost last

}

void SystemScreen::OnWake() {
    Object().KeepAcrossScenes();
    _guard.emplace();
    open.push_back(this);
}

void SystemScreen::OnStep() {
    if (open.back() == this && Engine::Input::KeyWentDown(Engine::Key::Escape)) OnBack();
}

void SystemScreen::OnDestroy() {
    _guard.reset();
    // Screens may close in any order, not just from the top.
    std::erase(open, this);
}

}
