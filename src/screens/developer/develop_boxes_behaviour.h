#pragma once

#include "engine/core/latch.h"
#include "engine/ui/value_controls.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Services {
struct IBoxesService;
struct IBoxesUiService;
}

namespace Tavren::Ui {

// Opens any box at once, or puts it into a free slot of the hub.
class DevelopBoxesBehaviour final : public Lumo::InjectContextBehaviour {
private:
    void OnInjectComplete() override;
    void OnEnable() override;
    Engine::Task<> OpenAsync();
    Engine::Task<> AddToSocketAsync();

    FIELD(Engine::Dropdown, _boxesDropdown);
    FIELD(Engine::Dropdown, _socketBoxesDropdown);
    FIELD(Engine::Toggle, _persistToggle);  // whether the player gets what is in the box
    FIELD(Engine::Button, _openButton);
    FIELD(Engine::Button, _addToSocketButton);
    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::IBoxesUiService, _boxesUiService);

    Models::List<Models::Box> _boxes;  // as the dropdowns show them
    Engine::Latch _opening;
};

}
