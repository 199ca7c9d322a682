/*
 * Declares the overlay for a car that has just been gained. Its context carries a car id rather
 * than the car, so RenderAsync has to find the car first and hands it on to RenderTexts and
 * CreateCar. The button and the tap hint belong together: both become available when the opening
 * clip is over, and OnActionClick takes both away before closing.
 */
#pragma once

#include "base/audio_track_service.h"
#include "base/overlay.h"
#include "common/widgets/grade_looks.h"
#include "engine/motion/timeline_player.h"
#include "engine/ui/control.h"
#include "engine/ui/text.h"
#include "model/screens.h"

namespace Tavren::Services {
struct IAssetsService;
struct ICarAssetsService;
struct ICarService;
}

namespace Tavren::Ui {

// A new car drives in. The player has it already.
class CarResearchResultOverlay final : public Services::BaseOverlay<Models::CarResearchResultContext> {
public:
    // Both are defaulted in the .cpp file, where the headers of the forward-declared services are
    // included.
    CarResearchResultOverlay();
    ~CarResearchResultOverlay() override;

    Engine::Task<> RenderAsync(Models::Shared<Models::CarResearchResultContext> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> RenderTexts(Models::Shared<Models::Car> car, Models::GradeType grade);
    // Replaces whatever the car root holds.
    Engine::Task<> CreateCar(Models::Shared<Models::Car> car);
    Engine::Task<> OnActionClick();

    FIELD(Engine::Button, _actionButton);  // the whole screen
    FIELD(Engine::SceneObject, _carRoot);  // where the car stands
    FIELD(Engine::SceneObject, _tapLayout);
    FIELD(Engine::Text, _carNameText);
    FIELD(Engine::Text, _carGradeText);
    FIELD(Engine::Text, _carNotesText);
    FIELD(GradeLooks, _gradeObjects);
    FIELD(Engine::TimelinePlayer, _playableDirector);
    VALUE(Engine::ClipRef, _renderPlayable);
    VALUE(Engine::ClipRef, _hidePlayable);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IAudioTrackService, _audioTrackService);
    INJECT(Services::ICarAssetsService, _carAssetsService);
    INJECT(Services::IAssetsService, _assetsService);
};

}
