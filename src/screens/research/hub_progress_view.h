/*
 * Declares the hub's button for the research road, which shows the player's cups, league and next
 * reward. It redraws itself when the user changes, and Render lets its owner ask for the same.
 */
#pragma once

#include "common/widgets/context_button_behaviour.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/ui/value_controls.h"
#include "model/forward.h"

namespace Tavren::Services {
struct IAssetsService;
struct IBoxesService;
struct ICarService;
struct IProgressService;
struct ITabsService;
}

namespace Tavren::Ui {

// How far it is to the next reward of the research road, and the way there.
class HubProgressView final : public ContextButtonBehaviour {
public:
    // Returns before the drawing is done, since the services are awaited in the started task.
    void Render() { Start(RenderAsync()); }

private:
    void OnInjectComplete() override;
    Engine::Task<> RenderAsync();
    Engine::Task<> RenderReward(Models::Shared<Models::Research> research);
    // The empty default count is what clears the count text for rewards that have none.
    void ShowReward(Engine::Image& image, std::string sprite, std::string count = {});
    void OnClickHandler();

    FIELD(Engine::Slider, _progressSlider);
    FIELD(Engine::Image, _leagueImage);
    FIELD(Engine::SceneObject, _reward);
    FIELD(Engine::Image, _boxImage);
    FIELD(Engine::Image, _carImage);
    FIELD(Engine::Image, _collectableImage);
    FIELD(Engine::Text, _cupsText);
    FIELD(Engine::Text, _countText);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::ITabsService, _tabsService);
};

}
