/*
 * Drives the loading screen through progress, errors and the request to update. The fixture
 * registers texts and an environment, creates a world that can be drawn and copies the screen from
 * its template, but leaves Initialize to the tests, because the screen must also work before it
 * has services. Texts are read back from the scene by object name. Platform settings and the link
 * opener are global and have to be put back after use.
 */
#include <gmock/gmock.h>

#include "framework/environment.h"
#include "framework/loading_renderer_behaviour.h"
#include "framework/localization_service.h"
#include "platform/application.h"
#include "platform/build_settings.h"
#include "support/picture.h"
#include "support/player.h"
#include "support/test_context.h"

using namespace Engine;
using Lumo::LoadingRendererBehaviour;
using testing::HasSubstr;

namespace {

// A table that a test can fill at any time. A key that isn't in it gives the fallback, or the key
// itself if there is none, so an empty table shows the screen's built-in texts.
struct Texts final : Lumo::ILocalizationService {
    std::map<std::string, std::string, std::less<>> Table;
    std::string GetString(std::string_view key, std::optional<std::string_view> fallback) const override {
        const auto found = Table.find(key);
        return found != Table.end() ? found->second : std::string(fallback.value_or(key));
    }
};

class LoadingScreenTest : public testing::Test {
protected:
    TestServices Services;
    Texts Localization;
    Lumo::Environment Environment = Lumo::Environment::Builder(Lumo::Environment::Master()).Version("1.2.3").Build();
    std::optional<TestWorld> World;
    // Belongs to the scene, not to the fixture, and dangles once World is reset.
    LoadingRendererBehaviour* Screen = nullptr;

    void SetUp() override {
        Services.Add<Lumo::ILocalizationService>(Localization);
        // Hands out a pointer to the fixture's own environment, which therefore has to outlive the
        // users of the container.
        Services.Container.Factory<Lumo::IEnvironmentService>([this] { return &Environment; });
        World.emplace(TestWorldOptions{.HasPicture = true});
        Screen = Copy<LoadingRendererBehaviour>(Templates::Load("boot/LoadingScreen")).Pointer();
    }
    void TearDown() override {
        // The world goes first, while the services and texts its objects refer to still exist.
        World.reset();
        Platform::SetSettings({});
    }
    std::string TextOf(const std::string& name) { return Player(*World).Find(name).Get<Text>()->Content(); }
    // Waits half a second so that movements have ended, then draws a small, a wide and a large
    // picture; only the large one is measured for contrast.
    void SavePictures(const std::string& name) {
        World->Seconds(0.5);
        SavePicture(World->World(), name + "_small", 360, 780);
        SavePicture(World->World(), name + "_wide", 1280, 800);
        EXPECT_GT(Contrast(SavePicture(World->World(), name + "_large", 1125, 2436)), 0.5f);
    }
};

TEST_F(LoadingScreenTest, ShowsHowFarItIs) {
    EXPECT_EQ(TextOf("_sliderValueText"), "Loading...0%");
    // The version comes from the services, so nothing is shown for it before Initialize.
    EXPECT_FALSE(FindByName("_versionText"));
    // Halves go to the even number: 12.5 gives 12, while 99.5 gives 100. The last case falls back
    // from 100 to 42, so the screen shows what is reported even when it is less than before.
    const struct {
        float Progress;
        const char* Text;
    } cases[] = {
        {0.125f, "Loading...12%"}, {0.995f, "Loading...100%"}, {1.0f, "Loading...100%"}, {0.42f, "Loading...42%"}};
    for (const auto& [progress, text] : cases) {
        // Each report comes from a new temporary service, so it has to reach the screen without
        // the two being connected by the test.
        Lumo::LazyBehaviourLoadingService().Report({progress, {}});
        EXPECT_EQ(TextOf("_sliderValueText"), text);
    }
    SavePictures("loading");

    Screen->Initialize(Services.Container);
    Screen->Enable(nullptr);
    // The last report was 42%; Enable starts again from zero.
    EXPECT_EQ(TextOf("_sliderValueText"), "Loading...0%");
    EXPECT_EQ(TextOf("_versionText"), "1.2.3-master");
    Screen->Disable(nullptr);
    World->Seconds(0.5);
    EXPECT_FALSE(FindByName("_sliderValueText"));
    // Another switch begins while it fades.
    Screen->Enable(nullptr);
    // Only 0.1 seconds of the fade pass before the next Enable, which must call off the hiding.
    // The half second that follows was enough above for the screen to vanish, so a forgotten fade
    // would show.
    Screen->Disable(nullptr);
    World->Seconds(0.1);
    Screen->Enable(nullptr);
    World->Seconds(0.5);
    EXPECT_TRUE(FindByName("_sliderValueText"));
    Screen->Disable(nullptr);
    // It stays when the boot scene goes, and another one gives way to it.
    const Ref<SceneObject> second = Copy(Templates::Load("boot/LoadingScreen"));
    World->Frames(1);
    // The copy removes itself within a frame, and Instance still names the first screen.
    EXPECT_FALSE(second);
    EXPECT_EQ(LoadingRendererBehaviour::Instance(), Screen);
}

TEST_F(LoadingScreenTest, TellsAboutAnError) {
    const auto fail = [this](const std::string& message) {
        Screen->RenderException(std::make_exception_ptr(IoException(message)));
        return TextOf("_alertMessageText");
    };
    // Before there are any texts.
    EXPECT_THAT(fail(""), HasSubstr("IoException: Unknown error...\n\n" + std::string(Platform::GameVersion())));
    // The title has a built-in text for errors that come before localization is there.
    EXPECT_EQ(TextOf("_alertTitleText"), "ERROR");
    Screen->Initialize(Services.Container);
    // Rendered again because the title is written with the alert. The services are there now but
    // the table is still empty, so the fallback has to hold here too.
    fail("");
    EXPECT_EQ(TextOf("_alertTitleText"), "ERROR");

    Localization.Table = {{"error_alert.title", "Flat tyre"},
                          {"error_alert.unexpectedError",
                           "Something broke down on the way. Start the game again, and "
                           "tell us if it keeps happening."},
                          {"support", "Support"}};
    const std::string message(100, 'm');
    // Of the 100 letters 64 remain, followed by dots. The version now comes from the environment
    // and no longer from the platform.
    EXPECT_THAT(fail(message), HasSubstr("IoException: " + message.substr(0, 64) + "...\n\n1.2.3-master"));
    // Braces in an error's message are plain text and must not be filled in as a format. The dots
    // follow even here, where 48 characters are within the limit.
    EXPECT_THAT(fail("The file player.json can't be written: {0} bytes"), HasSubstr("written: {0} bytes..."));
    EXPECT_EQ(TextOf("_alertTitleText"), "Flat tyre");
    EXPECT_FALSE(FindByName("_alertActionButton"));
    SavePictures("loading_error");

    std::string opened;
    // The opener holds a reference to a local string, so it has to be taken out again before the
    // test ends.
    Platform::Application::SetUrlOpener([&](const std::string& url) { opened = url; });
    // Set after the alert was drawn, so the link has to be looked up when the button is tapped.
    Platform::SetSettings({.SupportLink = "https://support.example.org"});
    Player(*World).Tap("_alertSupportButton");
    EXPECT_EQ(opened, "https://support.example.org");
    Platform::Application::SetUrlOpener({});
}

TEST_F(LoadingScreenTest, SendsOldVersionsToTheStore) {
    Localization.Table = {
        {"update_alert.title", "New version"},
        {"update_alert.messageFmt", "This version has had its last lap. Get the new one from the {0}."},
        {"update_alert.action", "Update"},
        {"support", "Support"}};
    Screen->Initialize(Services.Container);
    std::string opened;
    Platform::Application::SetUrlOpener([&](const std::string& url) { opened = url; });
    const struct {
        Platform::DeviceType Device;
        const char* Store;
        const char* Link;
    } cases[] = {{Platform::DeviceType::Iphone, "App Store", "https://apple.example.org"},
                 {Platform::DeviceType::Android, "Google Play", "https://other.example.org"}};
    for (const auto& [device, store, link] : cases) {
        // Both links are set in both cases, so the device alone decides which shop is named and
        // opened.
        Platform::SetSettings({.Device = device,
                               .AppleStoreLink = "https://apple.example.org",
                               .OtherStoreLink = "https://other.example.org"});
        Screen->RequestUpdate();
        // The update alert puts its title and button in capitals, whereas the error title above
        // stayed "Flat tyre".
        EXPECT_EQ(TextOf("_alertTitleText"), "NEW VERSION");
        EXPECT_EQ(TextOf("_alertActionText"), "UPDATE");
        EXPECT_THAT(TextOf("_alertMessageText"), HasSubstr(store));
        World->Seconds(0.3);
        Player(*World).Tap("_alertActionButton");
        EXPECT_EQ(opened, link);
    }
    // Without a link the tap can't open a shop and has to bring up a message instead, two frames
    // later.
    Platform::SetSettings({});
    Player(*World).Tap("_alertActionButton");
    World->Frames(2);
    EXPECT_THAT(TextOf("_messageText"), HasSubstr("names no shop"));
    // Closes that message first, so the pictures show the update alert itself.
    Player(*World).Tap("_acceptButton");
    Platform::Application::SetUrlOpener({});
    SavePictures("loading_update");
}

}
