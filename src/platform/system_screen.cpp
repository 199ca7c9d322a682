#include "platform/system_screen.h"

namespace Platform {

void SystemScreen::OnWake() {
    Object().KeepAcrossScenes();
    _guard.emplace();
}

void SystemScreen::OnStep() {
    if (Engine::Input::KeyWentDown(Engine::Key::Escape)) OnBack();
}

}
