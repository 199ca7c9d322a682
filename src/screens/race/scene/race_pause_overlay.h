/*
 * Declares the pause screen and the choices it can report. Its owner subscribes to ActionListener
 * after opening it and gets the choice there; the overlay itself changes nothing in the race.
 */
#pragma once

#include "base/overlay.h"
#include "common/widgets/developer_taps.h"
#include "engine/core/latch.h"
#include "engine/ui/control.h"
#include "engine/ui/text.h"
#include "model/forward.h"
#include "model/unit_ref.h"

namespace Tavren::Services {
struct IHarborService;
}

namespace Tavren::Ui {

// RacePauseBehaviour handles Continue itself and passes the others on to its own listeners, unless
// the race has ended meanwhile.
enum class PauseActionType { Continue, Quit, Complete, SkipTutorial };
// Repeats the enumerators above, so a new action has to be added to both lines.
ENUM_NAMES(PauseActionType, Continue, Quit, Complete, SkipTutorial)

// What lies over a race that stands still. It tells what the player has chosen, and closes.
class RacePauseOverlay final : public Services::BaseOverlay<Models::UnitRef> {
public:
    Engine::Stream<PauseActionType>& ActionListener() { return _onActionSubject; }

private:
    void OnInjectComplete() override;
    void Choose(Engine::Button& button, PauseActionType action);
    void OnHeaderTap();
    Engine::Task<> OnDeveloperButtonClick();
    Engine::Task<> SaveNameAsync(std::string name);
    void ShowDeveloperButtons(bool isShown);

    FIELD(Engine::Button, _headerButton);
    FIELD(Engine::Button, _continueButton);
    FIELD(Engine::Button, _quitButton);
    FIELD(Engine::Button, _completeButton);
    FIELD(Engine::Button, _skipTutorialButton);
    FIELD(Engine::Button, _developerButton);
    FIELD(Engine::Text, _userIdText);
    FIELD(Engine::Text, _versionText);
    INJECT(Services::IHarborService, _harborService);

    DeveloperTaps _developerTaps;
    Engine::Latch _openingSettings;
    Engine::Subject<PauseActionType> _onActionSubject;
};

}
