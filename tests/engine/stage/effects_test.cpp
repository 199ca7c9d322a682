/*
 * Covers what is drawn or hit beside plain models: trails, particles, canvases in the world and
 * models inside a screen. The first test saves a picture for the eye and expects nothing of it.
 * The other two check numbers: how far a particle drifts with its moving object, and where a
 * pointer has to be to hit a model within a ModelView.
 */
#include <gmock/gmock.h>

#include "engine/physics/physics.h"
#include "engine/stage/camera.h"
#include "engine/stage/stage.h"
#include "engine/stage/stage_access.h"
#include "engine/stage/trail.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "support/picture.h"
#include "support/test_world.h"

namespace Engine {
namespace {

const char* const RaceText = R"(
<Object name="race">
  <Camera name="eye" tag="MainCamera" position="0.3 5 -9" angles="36 0 0"/>
  <MeshRenderer mesh="basic/plate" scale="300" position="0 0 0"/>
  <Object name="car" template="models/cars/roadster" angles="0 12 0" position="0.6 0 1"/>
  <Trail name="left" width="0.3" color="#2A304090" endColor="#2A304000" position="0 0 0"/>
  <Trail name="right" width="0.3" color="#2A304090" endColor="#2A304000" position="0 0 0"/>
  <Particles name="dust" position="0 0.2 -0.6" angles="-20 180 0" rate="60" colors="cream sand" sizes="0.2 0.45" life="0.6 1.2" speed="1 3" force="0 1 0"/>
  <Particles name="flame" position="0.9 0.9 -0.7" angles="0 192 0" shape="Spark" colors="#FFC93C #FF8A3D" rate="80" speed="4 6" sizes="0.25 0.4" life="0.15 0.3"/>
  <WorldCanvas name="label" position="0.6 2.4 1" scale="0.004" size="500 160">
    <Image anchors="stretch" corner="80" color="blue"/>
    <Text anchors="stretch" style="button" text="1st"/>
  </WorldCanvas>
</Object>)";

const char* const ScreenText = R"(
<Canvas anchors="stretch">
  <Image name="panel" sprite="panel" size="820 640" anchors="bottom" pivot="0.5 0" offset="0 200">
    <ModelView name="stand" anchors="bottom" size="10 10" offset="0 150" zoom="1.1">
      <Object angles="-14 0 0"><Object template="models/cars/roadster" angles="0 150 0"/></Object>
      <Particles name="stars" shape="Star" unscaled="true" colors="yellow white" position="0 1 0" spread="180" rate="20" speed="1.5 2.5" sizes="0.1 0.25" staysWithObject="true"/>
    </ModelView>
    <Text anchors="top" size="700 90" offset="0 -70" style="heading" text="Roadster"/>
  </Image>
  <Element name="light" size="260 260" anchors="top left" offset="220 -240">
    <With><Mask showsImage="false"/><Image corner="130"/></With>
    <CutoutImage size="900 480" color="#0B1230B8"/>
  </Element>
  <Element name="window" size="300 300" anchors="top right" offset="-220 -240">
    <With><Mask/><Image corner="60" color="sky"/></With>
    <RawImage name="mirror" size="300 300"/>
  </Element>
</Canvas>)";

// Everything that the stage draws beside plain models: trails, particles, labels in the world, models inside a screen,
// and what a second camera sees.
TEST(Effects, Look) {
    TestWorld world({.HasPicture = true});
    const auto raceTemplate = Templates::Parse(RaceText);
    const Ref<SceneObject> race = raceTemplate->Copy();
    // Gives both trails a finished path, so the car needn't drive one. They share a sine curve and
    // lie 1.44 apart, from just behind the car at Z 0.2 back to -8.5, and 0.02 above the ground so
    // that they don't sink into it.
    for (const float side : {-0.72f, 0.72f}) {
        std::vector<Vector3> points;
        for (int i = 0; i < 30; ++i)
            points.push_back({0.4f + side + std::sin(float(i) * 0.12f) * 0.8f, 0.02f, 0.2f - float(i) * 0.3f});
        race->Child(side < 0 ? "left" : "right")->Get<Trail>()->SetPoints(points);
    }
    const auto screenTemplate = Templates::Parse(ScreenText);
    const Ref<SceneObject> screen = screenTemplate->Copy();
    const Ref<SceneObject> second = SceneObject::Create("second");
    // Straight above the car, looking down.
    second->SetLocalPosition({0.6f, 9.0f, 1.0f});
    second->SetLocalAngles({90, 0, 0});
    const auto target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = 300, .Height = 300});
    // Drawing into a target keeps this camera off the screen; its picture appears there only
    // through the RawImage in the round-cornered window.
    second->Add<Camera>().SetTarget(target);
    for (RawImage* image : screen->FindAll<RawImage>())
        image->SetTexture(target->Color());
    // Longer than the 1.2 s that dust lives at most, so the streams of particles are at full
    // strength in the picture.
    world.Seconds(1.5);
    SavePicture(world.World(), "stage-effects", 1125, 2436);
}

TEST(Effects, BurstsAfterARestTakeTheSpeedOfTheirObjectAlong) {
    TestWorld world;
    // One piece without any speed of its own, so all its movement comes from the object. Its life
    // of 9 s lasts well beyond the frames of the test.
    const auto burst = Templates::Parse(
        "<Particles playsOnEnable='false' loops='false' rate='0' burst='1' life='9 9' speed='0 0' inheritance='0.5'/>");
    const Ref<SceneObject> object = burst->Copy();
    const auto drive = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            object->SetPosition(object->Position() + Vector3::Forward() * 0.1f);
            world.Frames(1);
        }
    };
    // The object covers 3 units while the effect rests. That distance mustn't count as one sudden
    // move when the burst starts; only the steady speed may be passed on.
    drive(30);
    Particles& effect = *object->Get<Particles>();
    effect.Play();
    const float start = object->Position().Z;
    drive(20);
    StageAccess::VisitPieces(effect, {}, [start](const Matrix4& place, std::uint32_t) {
        // The object goes on for 20 frames of 0.1, which is 2 units, and the piece takes along
        // half of its speed: 1 unit.
        EXPECT_NEAR(place.Translation().Z - start, 1.0f, 0.1f);
    });
    // Without this check the test would pass with no piece at all, because the visitor above would
    // never be called.
    EXPECT_EQ(effect.Count(), 1);
}

TEST(Effects, PointersHitModelsWhereTheyAreSeen) {
    TestWorld world;
    const auto screenTemplate = Templates::Parse(R"(
        <Canvas anchors="stretch">
          <ModelView name="stand" size="400 400" offset="100 300">
            <BoxCollider name="box" position="1 0 0" layer="UiModel"/>
          </ModelView>
        </Canvas>)");
    const Ref<SceneObject> screen = screenTemplate->Copy();
    const SceneObject& box = screen->Find<BoxCollider>()->Object();
    world.Frames(1);
    const Vector2 seen = Stage::ToScreen(box, box.Position());
    const Vector2 stand = Engine::Screen::PositionOf(*screen->Child("stand"));
    // The box stands one model unit to the right of the middle of its view, so on the screen the
    // two must be one model unit apart, counted in canvas units.
    EXPECT_NEAR(seen.X - stand.X, Stage::CanvasUnitsPerModelUnit, 0.01f);
    // The corner at (70, 70) is about 99 units from the middle and is still hit, while 80 straight
    // to the side is a miss. The box is therefore hit as a square, with half a side between 70 and
    // 80 units.
    EXPECT_TRUE(Physics::Raycast(Stage::RayToward(box, seen + Vector2{70, 70}), 1000.0f, MaskOf(Layer::UiModel)));
    EXPECT_FALSE(Physics::Raycast(Stage::RayToward(box, seen + Vector2{80, 0}), 1000.0f, MaskOf(Layer::UiModel)));
}

}
}
