/*
 * Declares a view with two texts, one for the gain in boost and one for the gain in uses, which
 * RenderAsync fills from the car's level details.
 */
#pragma once

#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Services {
struct ICarService;
}

namespace Tavren::Ui {

// What a car's next level adds, beside what it has.
class LevelUpCarInfoView final : public Lumo::InjectContextBehaviour {
public:
    LevelUpCarInfoView();
    ~LevelUpCarInfoView() override;

    Engine::Task<> RenderAsync(Models::Shared<Models::Car> car, bool isLocked);

private:
    FIELD(Engine::Text, _boostText);
    FIELD(Engine::Text, _usesText);
    INJECT(Services::ICarService, _carService);
};

}
