#include <gmock/gmock.h>

#include "base/harbor_service.h"
#include "engine/input/input.h"
#include "framework/environment.h"
#include "framework/params_service.h"
#include "framework/user_service.h"
#include "model/params.h"
#include "model/properties.h"
#include "model/values.h"
#include "platform/build_settings.h"
#include "screens/race/scene/nitro_button_behaviour.h"
#include "screens/race/scene/nitro_tip_behaviour.h"
#include "support/picture.h"
#include "support/player.h"
#include "support/silent_services.h"
#include "support/test_context.h"
#include "support/test_params.h"

using namespace Engine;
using namespace Tavren;
using namespace Tavren::Ui;

namespace {

Models::Shared<Models::ParamsWrapper> WithNitro(int lasts, int comesBack) {
    const Models::Shared<Models::ParamsWrapper> params = TestParams();
    Models::BaseValuesWrapper values = *params->Values->Default;
    values.NitroValueSeconds = lasts;
    values.NitroRefreshSeconds = comesBack;
    return Models::ParamsWrapper::Builder(params)
        .Values(Models::Share(Models::ValuesWrapper{Models::Share(values)}))
        .Build();
}

class RaceWidgets : public testing::Test {
protected:
    TestServices Services;
    TestAudio Audio;
    TestHaptic Haptic;
    GameTexts Texts;
    TestParamsService Params{WithNitro(2, 4)};
    TestUserService User;
    std::optional<TestWorld> World;
    std::vector<std::unique_ptr<Template>> Sources;

    RaceWidgets() {
        Services.Add<Lumo::IAudioService>(Audio);
        Services.Add<Tavren::Services::IAudioTrackService>(Audio);
        Services.Add<Lumo::IHapticService>(Haptic);
        Services.Add<Lumo::ILocalizationService>(Texts);
        Services.Add<Lumo::IParamsService>(Params);
        Services.Add<Lumo::IUserService>(User);
    }
    void SetUp() override { World.emplace(TestWorldOptions{.HasPicture = true}); }
    void TearDown() override { World.reset(); }
    SceneObject& Show(const std::string& xml) {
        Sources.push_back(
            Templates::Parse("<Element anchors='stretch'><With><Canvas/></With><Image anchors='stretch' "
                             "color='surfacePlain'/>" +
                             xml + "</Element>"));
        SceneObject& screen = *Sources.back()->Copy();
        World->Frames(1);
        return screen;
    }
};

TEST_F(RaceWidgets, NitroLastsAndComesBack) {
    SceneObject& screen = Show("<NitroButtonBehaviour name='nitro' template='race/NitroButton'/>");
    NitroButtonBehaviour& nitro = *screen.Child("nitro")->Get<NitroButtonBehaviour>();
    std::vector<bool> presses;
    float charge = 0.0f;
    nitro.PressedListener().Subscribe([&](bool isPressed) { presses.push_back(isPressed); });
    nitro.ValueProperty().Subscribe([&](float value) { nitro.SetValue(charge = value); });
    EXPECT_EQ(charge, 1.0f);
    const SceneObject& fullSign = *FindByName("_fullSign");
    EXPECT_TRUE(fullSign.IsActive());

    int taps = 0;
    const Subscription heard = Button::TapListener().Subscribe([&] { ++taps; });
    Player player(*World);
    player.Down("nitro");
    nitro.RenderPress(true);
    World->Seconds(1);
    EXPECT_NEAR(charge, 0.5f, 0.05f);
    EXPECT_FALSE(fullSign.IsActive());
    SavePicture(World->World(), "nitro");
    World->Seconds(1.2);
    // It has let go by itself while the finger is still there.
    EXPECT_THAT(presses, testing::ElementsAre(false, true, false));
    World->Seconds(2);
    EXPECT_GT(charge, 0.4f);
    player.Up();
    EXPECT_EQ(taps, 0) << "the nitro was heard, long before";
    player.MoveTo({5, 5});

    Input::Feed(InputEvent::Press(Key::Space));
    World->Seconds(0.2);
    EXPECT_TRUE(presses.back());
    Input::Feed(InputEvent::Release(Key::Space));
    World->Seconds(0.2);
    EXPECT_FALSE(presses.back());
    // Over a race that stands still, the key is somebody else's.
    Time::SetScale(0.0f);
    Input::Feed(InputEvent::Press(Key::Space));
    World->Seconds(0.2);
    EXPECT_FALSE(presses.back());

    nitro.SetValue(1.0f);
    EXPECT_TRUE(fullSign.IsActive());
    nitro.Button().SetInteractable(false);  // behind the finish nobody needs it
    nitro.SetValue(1.0f);
    EXPECT_FALSE(fullSign.IsActive());
}

TEST_F(RaceWidgets, PhonesShowNoKeyForNitro) {
    const Platform::BuildSettings before = Platform::Settings();
    for (const Platform::DeviceType device : {Platform::DeviceType::Editor, Platform::DeviceType::Android}) {
        Platform::BuildSettings settings = before;
        settings.Device = device;
        Platform::SetSettings(settings);
        SceneObject& screen = Show("<NitroButtonBehaviour name='nitro' template='race/NitroButton'/>");
        EXPECT_EQ(screen.Child("nitro")->Child("_keySign")->IsActive(), device == Platform::DeviceType::Editor);
    }
    Platform::SetSettings(before);
}

TEST_F(RaceWidgets, TheTipRemindsOfNitro) {
    const std::string xml = "<NitroTipBehaviour name='tip' template='race/NitroTip'/>";
    SceneObject& first = *Show(xml).Child("tip");
    first.Get<NitroTipBehaviour>()->RenderAutoTip();
    World->Seconds(11);
    EXPECT_FALSE(first.IsActive());  // who has used it lately isn't told

    User.Set(Models::Properties::Builder(User.Player()).LastUseNitro(1).Build());
    SceneObject& tip = *Show(xml).Child("tip");
    NitroTipBehaviour& behaviour = *tip.Get<NitroTipBehaviour>();
    behaviour.RenderAutoTip();
    behaviour.RenderPress(true);  // before it is there, that changes nothing
    behaviour.RenderPress(false);
    World->Seconds(9);
    EXPECT_FALSE(tip.IsActive());
    World->Seconds(1.5);
    EXPECT_EQ(Player(*World).Find("tip/_text").Get<Text>()->Content(), Texts.Table["race_nitro_notification"]);
    SavePicture(World->World(), "nitro_tip");
    behaviour.RenderPress(true);
    World->Seconds(0.5);
    const SceneObject& bubble = Player(*World).Find("tip/_animator");
    EXPECT_LT(bubble.LocalScale().X, 0.01f);
    behaviour.RenderTip("Careful", 1.0f);
    World->Seconds(0.5);
    EXPECT_NEAR(bubble.LocalScale().X, 1.0f, 0.01f);
    World->Seconds(1);
    EXPECT_LT(bubble.LocalScale().X, 0.01f);
}

}
