/*
 * Declares the page that simulates a race for a selected car and track and can hand the pair on to
 * be raced. The dropdown indexes point into _tracks and _cars, so lists and options have to be
 * replaced together. The last preview leaves its context in _lastContext, and the button emits it
 * to the owner.
 */
#pragma once

#include "engine/ui/value_controls.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Services {
struct ICarService;
struct IPilotService;
struct IRaceService;
struct ITracksService;
}

namespace Tavren::Ui {

// Any of the player's cars on any track: how that race would end, and the race itself.
class DevelopRaceBehaviour final : public Lumo::InjectContextBehaviour {
public:
    Engine::Stream<Models::Shared<Models::CoreContext>>& RaceListener() { return _onRaceSubject; }

private:
    void OnInjectComplete() override;
    // Loads the lists anew at each enabling, so cars gained since the last visit show up.
    void OnEnable() override { Engine::Start(RenderAsync()); }
    Engine::Task<> RenderAsync();
    Engine::Task<> PreviewAsync();

    FIELD(Engine::Dropdown, _tracksDropdown);
    FIELD(Engine::Dropdown, _carsDropdown);
    FIELD(Engine::Text, _detailsText);
    FIELD(Engine::Button, _raceButton);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::ITracksService, _tracksService);
    INJECT(Services::IRaceService, _raceService);
    INJECT(Services::IPilotService, _pilotService);

    Models::List<Models::Track> _tracks;  // as the dropdowns show them
    Models::List<Models::Car> _cars;
    Models::Shared<Models::CoreContext> _lastContext;
    Engine::Subject<Models::Shared<Models::CoreContext>> _onRaceSubject;
};

}
