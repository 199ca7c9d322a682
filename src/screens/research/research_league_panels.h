#pragma once

#include "common/assets_service.h"
#include "engine/stage/particles.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/progress.h"
#include "screens/parts/car_surface_view.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

// How many of all racers get as far as a league, in words.
std::string LeagueNotice(const Lumo::ILocalizationService& texts, const Models::League& league);

// What a league is called, its badge in all its light, and who gets there.
class ResearchLeagueInfoView final : public Lumo::InjectContextBehaviour {
public:
    void Render(Models::Shared<Models::League> league);  // null changes nothing
    void ResetEffects();                                 // begins them anew

private:
    Engine::Task<> RenderAsync(Models::Shared<Models::League> league);

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _notesText);
    FIELD(Engine::Image, _leagueIconImage);
    FIELD(Engine::Particles, _shineFx);
    FIELD(Engine::Particles, _starsFx);
    INJECT(Services::IAssetsService, _assetsService);
};

class ResearchLeagueUnlockCarView final : public Lumo::InjectContextBehaviour {
public:
    void Render(std::string carId);

private:
    Engine::Task<> RenderAsync(std::string carId);

    FIELD(Engine::Image, _carIcon);
    FIELD(Engine::Image, _carGradeIcon);
    FIELD(CarSurfaceView, _carSurfaceView);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::ICarService, _carService);
};

// The cars that boxes may hold from a league on.
class ResearchLeagueUnlockView final : public Lumo::InjectContextBehaviour {
public:
    void Render(const std::vector<std::string>& cars);
    void RenderUnlocked(const std::vector<std::string>& cars);  // the player is there

private:
    FIELD(Engine::Text, _unlockTitleText);
    FIELD(Engine::Text, _unlockNotesText);
    TEMPLATE_FIELD(ResearchLeagueUnlockCarView, _carItem);
    FIELD(Engine::SceneObject, _carParent);
};

}
