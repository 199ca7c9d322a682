#pragma once

#include "base/audio_track_service.h"
#include "base/overlay.h"
#include "common/widgets/grade_looks.h"
#include "engine/ui/control.h"
#include "screens/parts/box_car_result_step_view.h"

namespace Tavren::Ui {

// Cards for a car that the player has already.
class CarRewardOverlay final : public Services::BaseOverlay<Models::CarRewardResult> {
public:
    static constexpr double TapDelay = 0.4;  // seconds before a tap closes it

    CarRewardOverlay();
    ~CarRewardOverlay() override;

    Engine::Task<> RenderAsync(Models::Shared<Models::CarRewardResult> args) override;

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _actionButton);  // the whole screen
    FIELD(BoxTitledCarResultStepView, _carRewardView);
    FIELD(GradeLooks, _gradeObjects);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IAudioTrackService, _audioTrackService);
};

}
