/*
 * Declares the small car that drives over the track preview and the arrows that follow it. The
 * tunable values set the size, path, timing and boost of the run; the methods build it as a
 * sequence for one car at a time. PreProcessSharedSurfaces has to come before ShowCarPreview,
 * which replaces the former car and may itself be overtaken by a newer call while it loads.
 */
#pragma once

#include "engine/motion/tween.h"
#include "engine/ui/image.h"
#include "framework/inject_context_behaviour.h"
#include "screens/race/preview/car_run.h"

namespace Tumble {
class CarObjectBehaviour;
class CarWheelEffectsController;
}
namespace Tavren::Services {
struct ICarAssetsService;
struct ICarService;
}

namespace Tavren::Ui {

// The arrows over the little car while its boost grows.
class CarPreviewUiComponent final : public Engine::Behaviour {
public:
    // Called again for each new car; the arrows keep their place until the first call.
    void Follow(Engine::SceneObject& car) { _car = car; }
    void Show(std::string_view sprite);  // none: hidden

private:
    void OnLateStep() override;

    FIELD(Engine::Image, BuffImage);
    VALUE(Engine::Vector3, _offset);  // from the car, in its units
    Engine::Handle<Engine::SceneObject> _car;
};

// The selected car drives along the miniature of the track, over and over, and shows where it has its boost.
class TrackCarPreview final : public Lumo::InjectContextBehaviour {
public:
    // Call it for each new track. A car that is already driving keeps the parts it was planned
    // with.
    void PreProcessSharedSurfaces(const Models::Track& track);
    // Takes the place of the car that was there. Finished when it drives.
    Engine::Task<> ShowCarPreview(Models::Shared<Models::Car> car);
    // Can be called repeatedly and with no car shown; it also calls off a load that is under way.
    void Dispose();

private:
    // Lives from the end of loading to Dispose. The raw pointers lead to the car and things on it,
    // so they mustn't be used once the car is destroyed.
    struct PreviewContext {
        Engine::Ref<Tumble::CarObjectBehaviour> CarBehaviour;
        Engine::SceneObject* CarTf = nullptr;
        Engine::SceneObject* CarShadow = nullptr;  // or missing
        Tumble::CarWheelEffectsController* CarWheelFX = nullptr;
        Engine::Ref<CarPreviewUiComponent> UiComponent;
        Models::SurfaceType CarSurface = Models::SurfaceType::Plain;
        Models::Shared<Models::CarLevel> CarLevel;
        // This car's plan. The sequence's callbacks look parts up here by index, so the list must
        // not change while it runs.
        std::vector<SequencePart> SequenceParts;
        Engine::Tween Sequence;
    };

    void OnPhysicsStep() override;
    void OnDestroy() override { Dispose(); }
    CarRunSettings Settings() const;
    void SetupCar();
    void SetCarToBegin();
    void StartRun();
    void AppendPart(Engine::Sequence& run, std::size_t index);
    // Runs between two parts, and prepares the boost and the arrows for the one that follows.
    void OnPartEnd(std::size_t index);
    void Buff(float startTime, bool immediately);
    void ShowArrows(const SequencePart& part);
    Engine::Tween ScaleShadow(float scale, float seconds) const;

    FIELD(CarPreviewUiComponent, _uiComponent);
    VALUE(bool, _showPilot, true);
    // The ends of the path on the car's local Z; road shares from 0 to 1 are mapped between them.
    VALUE(float, _beginZ);
    VALUE(float, _endZ);
    VALUE(float, _carSize, 1.0f);
    VALUE(float, _wheelsRotationSpeed, 400.0f);
    VALUE(float, _accumulatorStartBuff);
    VALUE(float, _accumulatorStepBuff);
    VALUE(float, _buffEnterShift);
    VALUE(float, _buffExitShift);
    VALUE(float, _defaultSpeed, 1.0f);
    // Used for planning the run, and also handed to the car at each physics step, whatever part it
    // is on.
    VALUE(float, _buffedSpeed, 1.0f);
    VALUE(float, _totalDuration, 1.0f);  // seconds for the whole road at speed 1
    VALUE(float, _sequenceDelay);
    VALUE(std::vector<std::string>, _buffSprites);  // one, two and three arrows
    VALUE(float, _doubleBuffThresholdFactor);
    VALUE(float, _tripleBuffThresholdFactor);
    // How far into its animation a boost begins when the first part is already boosted.
    VALUE(float, _startBuffAnimationOffset);
    VALUE(float, _upscaleDuration);
    VALUE(Engine::Ease, _upscaleEase);
    VALUE(float, _downscaleDuration);
    VALUE(Engine::Ease, _downscaleEase);
    VALUE(float, _inWaterDuration);
    VALUE(Engine::Curve, _inWaterCurve, Engine::Curve::Linear());
    VALUE(Engine::Curve, _inWaterShadowCurve, Engine::Curve::Linear());
    VALUE(float, _outWaterDuration);
    VALUE(Engine::Curve, _outWaterCurve, Engine::Curve::Linear());
    VALUE(Engine::Curve, _outWaterShadowCurve, Engine::Curve::Linear());
    INJECT(Services::ICarAssetsService, _carAssetsService);
    INJECT(Services::ICarService, _carService);

    // Shared by all cars on this track, with no heights or speeds of a particular car.
    std::vector<SequencePart> _sharedSequenceParts;
    // Null while no car is shown or one is still loading.
    std::unique_ptr<PreviewContext> _context;
    // The number of the latest request; a load that finishes under an older one is dropped.
    int _showIndex = 0;
};

}
