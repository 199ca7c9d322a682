#include "common/widgets/decorations.h"

#include "support/hub_widgets.h"

using namespace HubWidgetsTest;

TEST_F(HubWidgets, DecorationsMoveWhileTheyAreSeen) {
    SceneObject& page = ShowWidget(R"(
<Element name="widget" anchors="stretch">
  <Image name="mark" size="90 90" offset="0 100"><With><LevelUpAnimation/></With></Image>
  <RawImage name="pattern" sprite="pattern" catchesTaps="false"><With><BackgroundPatternBehaviour/></With></RawImage>
  <TimerView name="clock" template="hub/Clock" offset="300 0"/>
  <ModelAxisRotationBehaviour name="stand" size="600 400" offset="0 -400" _model="#model" defaultRotation="0 40 0"
                              automaticRotationSpeed="10">
    <Object name="model"/>
  </ModelAxisRotationBehaviour>
</Element>)");
    SceneObject& mark = *page.Child("mark");
    SceneObject& model = *page.Child("stand")->Child("model");
    const SceneObject& hand = *page.Child("clock")->Child("_arrowRoot");
    World->Seconds(0.75);
    EXPECT_NEAR(mark.AnchoredPosition().Y, 120.0f, 1.0f);
    mark.SetActive(false);
    mark.SetActive(true);
    EXPECT_NEAR(mark.AnchoredPosition().Y, 100.0f, 0.1f);
    EXPECT_NEAR(page.Child("pattern")->Get<Engine::RawImage>()->TextureRect().X, -0.15f, 0.01f);
    EXPECT_NEAR(model.LocalRotation().EulerAngles().Y, 47.5f, 0.5f);
    World->Seconds(1);
    EXPECT_NEAR(hand.LocalRotation().EulerAngles().Z, 180.0f, 1.0f);

    const float before = model.LocalRotation().EulerAngles().Y;
    Player(*World).DragBy("stand", {120.0f, 0.0f});
    EXPECT_LT(model.LocalRotation().EulerAngles().Y, before - 40.0f);
    // On its way back when it is seen again.
    SceneObject& stand = *page.Child("stand");
    stand.SetActive(false);
    World->Frames(2);
    stand.SetActive(true);
    World->Frames(2);
    EXPECT_NEAR(model.LocalRotation().EulerAngles().Y, 40.0f, 1.0f);
}
