/*
 * Declares the overlay that presents a car's level-up, with the scene parts it fills and the
 * services it asks. RenderAsync is the entry point and drives the private steps, while
 * OnInjectComplete connects the button to OnActionClick, which ends the overlay. The context
 * supplies the car and its level details, of which both the current and the next level are needed.
 */
#pragma once

#include "base/audio_track_service.h"
#include "base/overlay.h"
#include "common/widgets/grade_looks.h"
#include "engine/motion/timeline_player.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "model/screens.h"
#include "screens/parts/car_level_slider_view.h"

namespace Tavren::Services {
struct IAssetsService;
struct ICarAssetsService;
struct ICarService;
}

namespace Tavren::Ui {

// A car has reached its next level: it is shown, and how much faster it is now.
class CarLevelUpResultOverlay final : public Services::BaseOverlay<Models::CarLevelUpResultContext> {
public:
    // Constructor and destructor are defaulted in the .cpp file, which includes the headers of the
    // services that are only forward-declared here.
    CarLevelUpResultOverlay();
    ~CarLevelUpResultOverlay() override;

    Engine::Task<> RenderAsync(Models::Shared<Models::CarLevelUpResultContext> args) override;

private:
    void OnInjectComplete() override;
    void RenderProgress(const Models::CarLevelDetails& levels, Models::SurfaceType surface);
    Engine::Task<> CreateCar(std::string carId);
    Engine::Task<> OnActionClick();

    FIELD(Engine::Button, _actionButton);  // the whole screen
    FIELD(Engine::SceneObject, _carRoot);
    // Hidden until the opening timeline has ended, then bounces for as long as a tap is awaited.
    FIELD(Engine::SceneObject, _tapLayout);
    FIELD(Engine::Text, _carNameText);
    FIELD(Engine::Text, _carLevelText);
    LIST_FIELD(Engine::Image, _surfaceIcons);
    FIELD(GradeLooks, _gradeObjects);
    FIELD(CarLevelSliderView, _carLevelSlider);
    LIST_FIELD(Engine::Text, _progressTitleTexts);
    FIELD(Engine::Text, _progressPrevValueText);
    // Starts equal to the previous value and is counted up to the next level's boost.
    FIELD(Engine::Text, _progressNextValueText);
    FIELD(Engine::TimelinePlayer, _playableDirector);
    VALUE(Engine::ClipRef, _renderPlayable);
    VALUE(Engine::ClipRef, _hidePlayable);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Services::ICarAssetsService, _carAssetsService);
    INJECT(Services::ICarService, _carService);
};

}
