/*
 * Plays a car's sounds in a test world and compares the names of the audible clips with what
 * should be heard. The fixture copies the sound controller from its template and gives it a
 * motionless car whose sound a test can choose. Tests call the controller, let time pass so that
 * fades can end, and then ask Heard(). SetupCar comes before StartEngine, because the car's sound
 * decides which clips the engine uses. The last test reads the levels of the mixer, which outlive
 * a controller.
 */
#include <gmock/gmock.h>

#include "base/tavren_audio_services.h"
#include "engine/audio/audio_mixer.h"
#include "race_engine/car/car_main_script.h"
#include "race_engine/car/car_sounds_controller.h"
#include "race_engine/vehicles/unique_vehicle_behaviour.h"
#include "support/silent_services.h"
#include "support/test_world.h"

namespace Tumble {
namespace {

using namespace Engine;
using Tavren::Models::SurfaceType;
using testing::ElementsAre;
using testing::IsEmpty;

// A car that stands still and has whatever sound a test gives it.
class CarSoundsTest : public testing::Test {
protected:
    // Assigning a new Sound destroys the object that UniqueCarSound() returned a reference to, so
    // Begin swaps it before SetupCar.
    struct Vehicle final : UniqueVehicleBehaviour {
        std::unique_ptr<CarSound> Sound = std::make_unique<UseDefaultCarSound>();
        const CarSound& UniqueCarSound() override { return *Sound; }
    };

    CarSoundsTest() {
        // The script is switched off, so the sounds follow what the test calls and not a driving
        // car.
        Car.SetEnabled(false);
        Car.UniqueVehicleBehaviour = Model;
        Sounds->UnsafeHaptic = &Haptic;
    }

    void Begin(std::unique_ptr<CarSound> sound) {
        Model.Sound = std::move(sound);
        Sounds->SetupCar(Car);
        Sounds->StartEngine();
        // After 1.1 seconds the engine loop runs, but the starter can still be heard beside it.
        // Tests that expect the loop alone let another second pass first.
        World.Seconds(1.1);
    }

    // The sources that can be heard now, with their clips.
    std::vector<std::string> Heard() const {
        // Names come in the order in which FindAll meets the sources, not in the order they
        // started. ElementsAre depends on that: "Offroad" is listed before "SkidOffroad" even
        // though the skid began first.
        std::vector<std::string> heard;
        for (const AudioSource* source : Sounds->Object().FindAll<AudioSource>())
            if (source->IsPlaying() && !source->IsMuted() && source->Volume() > 0.0f)
                heard.push_back(source->Clip()->Name());
        return heard;
    }

    // Declared before Sounds and so destroyed after it, because Sounds holds a pointer to it.
    // Model in turn is built from Car and has to stay below it.
    TestHaptic Haptic;
    TestWorld World;
    Ref<CarSoundsController> Sounds = Copy<CarSoundsController>(Templates::Load("race/CarSounds"));
    CarMainScript& Car = SceneObject::Create("car")->Add<CarMainScript>();
    Vehicle& Model = Car.Object().Add<Vehicle>();
    const AudioClip* Growl = AudioClip::Load("EngineTank");
    const AudioClip* Roar = AudioClip::Load("EngineTankBuffed");
};

TEST_F(CarSoundsTest, EngineStartsAndFollowsTheSpeed) {
    Sounds->SetupCar(Car);
    Sounds->StartEngine();
    World.Seconds(0.5);
    EXPECT_THAT(Heard(), ElementsAre("EngineStart"));
    World.Seconds(0.6);
    EXPECT_THAT(Heard(), ElementsAre("EngineStart", "EngineLow"));

    const AudioSource& low = *Sounds->Object().Child("engineLow_AS")->Get<AudioSource>();
    const AudioSource& high = *Sounds->Object().Child("engineHigh_AS")->Get<AudioSource>();
    const float idlePitch = low.Pitch();
    // Takes effect at once; no frame has to pass before pitch and volume are read.
    Sounds->SetEngineSounds(1.0f);
    EXPECT_GT(low.Pitch(), 2.0f * idlePitch);
    EXPECT_NEAR(high.Pitch(), 0.5f * low.Pitch(), 0.01f) << "the two loops drift apart";
    EXPECT_GT(high.Volume(), low.Volume());
    // It changes gear: the engine slows down for a moment while the car gets faster.
    int shifts = 0;
    float before = 0.0f;
    for (float speed = 0.0f; speed <= 1.0f; speed += 0.01f) {
        Sounds->SetEngineSounds(speed);
        // Counts a drop of more than 0.01 from a ratio above 0.5: going from 0.9 to 0.6 is a
        // shift, from 0.4 to 0.2 is not. As before starts at 0, the first step can't count.
        shifts += Sounds->SpeedTransmissionRatio() < before - 0.01f && before > 0.5f;
        before = Sounds->SpeedTransmissionRatio();
    }
    EXPECT_GE(shifts, 2);

    Sounds->StopEngine();
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(CarSoundsTest, CarsHaveEnginesOfTheirOwn) {
    Begin(std::make_unique<CustomEngineCarSound>(Growl, Roar));
    World.Seconds(1.0);
    EXPECT_THAT(Heard(), ElementsAre("EngineTank"));
    // The buffed loop replaces the plain one without a fade, as no time passes before the check.
    Sounds->SetBuffActivated(true);
    EXPECT_THAT(Heard(), ElementsAre("EngineTankBuffed"));
    // A change of speed during the boost must not bring the plain loop back.
    Sounds->SetEngineSounds(0.7f);
    EXPECT_THAT(Heard(), ElementsAre("EngineTankBuffed"));
    // Disabling this service silences the car, and enabling it must bring back the buffed clip,
    // not the plain one.
    Tavren::Services::LazyBehaviourCoreAudioService pause;
    pause.SetEnabled(false);
    EXPECT_THAT(Heard(), IsEmpty());
    pause.SetEnabled(true);
    EXPECT_THAT(Heard(), ElementsAre("EngineTankBuffed"));
    Sounds->SetBuffActivated(false);
    EXPECT_THAT(Heard(), ElementsAre("EngineTank"));
    Sounds->StopEngine();
    // A boost that arrives after the engine has stopped must not start a loop again.
    Sounds->SetBuffActivated(true);
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(CarSoundsTest, RollingSoundsBelongToTheSurface) {
    Begin(std::make_unique<CustomSurfaceMutedEngineCarSound>(AudioClip::Load("WaterSail")));
    // Stops the last surface before starting the next, then waits a second so that the old sound
    // is gone when Heard() looks.
    const auto drive = [this](SurfaceType surface) {
        Sounds->StopRoadEffects();
        Sounds->StartRoadEffects(surface);
        World.Seconds(1.0);
        return Heard();
    };
    EXPECT_THAT(drive(SurfaceType::Plain), ElementsAre("EngineLow"));
    EXPECT_THAT(drive(SurfaceType::OffRoad), ElementsAre("EngineLow", "RoadDirt"));
    EXPECT_THAT(drive(SurfaceType::Icy), ElementsAre("EngineLow", "RoadSnow"));
    EXPECT_THAT(drive(SurfaceType::Rainy), ElementsAre("EngineLow", "RoadWater"));
    EXPECT_THAT(drive(SurfaceType::Any), ElementsAre("EngineLow"));
    // Puts the water sound back on, so the boost has a rolling sound to replace and later to
    // restore.
    drive(SurfaceType::Rainy);
    Sounds->SetBuffActivated(true);
    // The clatter belongs to the engine and has to stay unheard while the boost mutes it.
    Sounds->PlayEngineClatter();
    World.Seconds(1.0);
    EXPECT_THAT(Heard(), ElementsAre("WaterSail")) << "under sail the engine is silent";
    Sounds->SetBuffActivated(false);
    World.Seconds(1.0);
    EXPECT_THAT(Heard(), ElementsAre("EngineLow", "RoadWater"));
}

TEST_F(CarSoundsTest, SkidsChangeBesideTheRoad) {
    // The engine was never started here, so the lists hold the skid and roadside sounds alone.
    Sounds->StartSkidding();
    World.Seconds(0.1);
    EXPECT_THAT(Heard(), ElementsAre("Skid"));
    // Leaving the road during a skid swaps the skid clip and adds the roadside sound; coming back
    // undoes both.
    Sounds->StartOffroad();
    World.Seconds(0.5);
    EXPECT_THAT(Heard(), ElementsAre("Offroad", "SkidOffroad"));
    Sounds->StopOffroad();
    World.Seconds(0.5);
    EXPECT_THAT(Heard(), ElementsAre("Skid"));
    Sounds->StopSkidding();
    World.Seconds(0.5);
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(CarSoundsTest, NoCrashSoundsTwiceInARow) {
    std::string last;
    for (int i = 0; i < 30; ++i) {
        // No time passes between two crashes, so a single audible clip means that the new one took
        // the place of the old.
        Sounds->PlayCarCollision();
        ASSERT_EQ(Heard().size(), 1u);
        EXPECT_NE(Heard().front(), last);
        last = Heard().front();
    }
    Sounds->PlayPropsCollision();
    EXPECT_EQ(Heard().back(), "PropCollision2");
    // One haptic signal for each of the 30 car crashes and one for the props.
    EXPECT_EQ(Haptic.Felt.size(), 31u);
    EXPECT_EQ(Haptic.Felt.back(), "props-collision-default");
    // Without a haptic service a crash must still be playable; the call below passes if it doesn't
    // fail.
    Sounds->UnsafeHaptic = nullptr;
    Sounds->PlayCarCollision();
}

// A race that is left while its road is still muted doesn't silence the roads of all later ones.
TEST_F(CarSoundsTest, LevelsComeBack) {
    Sounds->MuteRoadEffects();
    EXPECT_EQ(AudioMixer::Decibels("RoadEffectsVolume"), -40.0f);
    // Destroyed while muted, so the mixer is left at -40. The next controller must not take this
    // for the normal level, or unmuting would end at -40 instead of 0.
    Sounds->Object().DestroyNow();
    const Ref<CarSoundsController> next = Copy<CarSoundsController>(Templates::Load("race/CarSounds"));
    next->MuteRoadEffects();
    next->UnmuteRoadEffects();
    World.Seconds(0.6);
    EXPECT_NEAR(AudioMixer::Decibels("RoadEffectsVolume"), 0.0f, 0.01f);
    next->FullStopOnFinish();
    // The fade to -80 at the finish has to be over within 0.3 seconds.
    World.Seconds(0.3);
    EXPECT_NEAR(AudioMixer::Decibels("Car_SFX_Volume"), -80.0f, 0.01f);
}

}
}
