#include <gmock/gmock.h>

#include "engine/draw/window.h"
#include "framework/settings_service.h"
#include "model/pilot.h"
#include "platform/build_settings.h"
#include "screens/race/scene/race_pause_overlay.h"
#include "screens/settings/change_name_overlay.h"
#include "screens/settings/delete_account_overlay.h"
#include "screens/settings/settings_overlay.h"
#include "support/hub_widgets.h"

using namespace HubWidgetsTest;
using namespace Tavren::Ui;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class SettingsScreens : public HubWidgets {
protected:
    void SetUp() override {
        HubWidgets::SetUp();
        Save(Properties::Builder(PlayerRecord()).Pilot(Pilot::Builder().Name("<b>Zoë</b>").Build()));
        Show("<Element anchors='stretch'><With><Canvas/></With><Image template='widgets/Backdrop'/></Element>");
    }
    void TearDown() override {
        Platform::SetSettings({});
        HubWidgets::TearDown();
    }
};

TEST_F(SettingsScreens, SettingsSwitchSoundsAndVibration) {
    auto& settings = Services.Container.Get<Lumo::ISettingsService>();
    settings.SetVibrationEnabled(false);
    Platform::SetSettings({.SupportLink = "https://example.org"});
    Harbor.IsGdprApplicable = true;
    int changes = 0;
    settings.UpdateListener().Subscribe([&] { ++changes; });
    const int before = changes;
    auto& overlay = Open<SettingsOverlay>();
    EXPECT_EQ(changes, before);
    SavePicture(World->World(), "settings");

    Player player(*World);
    player.Tap("_soundsToggle/_button");
    player.Tap("_vibrationsToggle/_button");
    EXPECT_FALSE(settings.SoundsEnabled());
    EXPECT_FALSE(CoreAudio.IsEnabled);
    EXPECT_TRUE(settings.VibrationEnabled());
    // A race that stands still stays silent.
    Engine::Time::SetScale(0.0f);
    player.Tap("_soundsToggle/_button");
    EXPECT_TRUE(settings.SoundsEnabled());
    EXPECT_FALSE(CoreAudio.IsEnabled);
    Engine::Time::SetScale(1.0f);

    EXPECT_EQ(TextOf(overlay.Object(), "_userNameText"), "<b>Zoë</b>");
    player.Tap("_copyUserIdButton");
    EXPECT_EQ(Engine::Clipboard::Text(), "User Id: " + User.Latest()->Id);
    player.Tap("_supportButton");
    EXPECT_THAT(Privacy.Opened, ElementsAre("support"));

    player.Tap("_withdrawConsentButton");
    EXPECT_EQ(Harbor.Consent, Platform::Consent::Revoked);
    EXPECT_NE(player.WhyNot("_withdrawConsentButton"), "");

    // Deleting is the player's own work.
    const Shared<Properties> owned = PlayerRecord();
    player.Tap("_deleteAccountButton");
    World->Seconds(0.3);
    SavePicture(World->World(), "delete_account");
    EXPECT_THAT(player.Find("_warningText").Get<Engine::Text>()->Content(),
                testing::HasSubstr(World->PersistentData().string()));
    player.Tap("_actionButton");
    World->Frames(2);
    EXPECT_EQ(Ui->Overlays().size(), 1u);
    EXPECT_EQ(PlayerRecord(), owned);
    player.Press(Engine::Key::Escape);
    World->Frames(2);
    EXPECT_THAT(Ui->Overlays(), IsEmpty());
}

TEST_F(SettingsScreens, ThirteenQuickTapsOpenTheDeveloperPanel) {
    auto& overlay = Open<SettingsOverlay>();
    const SceneObject& panel = *overlay.Object().Child("_developPanel");
    Player player(*World);
    for (int i = 0; i < 12; ++i)
        player.Tap("_headerButton");
    World->Seconds(1.7);
    for (int i = 0; i < 12; ++i)
        player.Tap("_headerButton");
    EXPECT_FALSE(panel.ActiveSelf());
    player.Tap("_headerButton");
    EXPECT_TRUE(panel.ActiveSelf());
}

TEST_F(SettingsScreens, NamesAreCountedInLettersAndCleaned) {
    struct Case {
        std::string Typed;
        std::string Saved;  // empty: it can't be saved
    };
    const Case cases[] = {
        {"Жар-птица", "Жар-птица"},
        {"  Max \r\n", "Max"},
        {" é ", ""},
        {"<b>Zoë</b>", ""},  // the present one
        {"\u202Eevil\u200B", "evil"},
        {"\x07\x1B", ""},
        {"ЖЖЖЖЖЖЖЖЖЖЖЖЖЖЖЖ", "ЖЖЖЖЖЖЖЖЖЖЖЖЖЖЖЖ"},  // sixteen
        {"12345678901234567", "1234567890123456"},
    };
    for (const Case& one : cases) {
        auto& overlay = Open<ChangeNameOverlay>();
        std::vector<std::string> names;
        overlay.NameChangedListener().Subscribe([&names](const std::string& name) { names.push_back(name); });
        Player player(*World);
        EXPECT_NE(player.WhyNot("_saveButton"), "");
        overlay.Object().Find<Engine::TextField>()->SetText(one.Typed);
        World->Frames(1);
        if (one.Saved.empty()) {
            EXPECT_NE(player.WhyNot("_saveButton"), "") << one.Typed;
            World->Until(overlay.CloseAsync());
        } else {
            if (&one == cases) SavePicture(World->World(), "change_name");
            player.Tap("_saveButton");
            EXPECT_THAT(names, ElementsAre(one.Saved));
        }
        World->Frames(2);
        EXPECT_THAT(Ui->Overlays(), IsEmpty());
    }
    // The field has the focus, and Enter saves.
    auto& overlay = Open<ChangeNameOverlay>();
    std::string name;
    overlay.NameChangedListener().Subscribe([&name](const std::string& saved) { name = saved; });
    Player(*World).Type("Robin");
    Player(*World).Press(Engine::Key::Enter);
    World->Frames(2);
    EXPECT_EQ(name, "Robin");
    EXPECT_THAT(Ui->Overlays(), IsEmpty());
    // The first time, the present name will do.
    Open<ChangeNameOverlay>(Share(ChangeNameOverlayContext{true}));
    Player(*World).Tap("_saveButton");
}

// The pause screen keeps a name that is changed behind it.
TEST_F(SettingsScreens, SettingsOpenOverARace) {
    Open<RacePauseOverlay>();
    Player player(*World);
    for (int i = 0; i < 13; ++i)
        player.Tap("_headerButton");
    World->Frames(2);
    SavePicture(World->World(), "race_pause_developer");
    player.Tap("_developerButton");
    World->Seconds(0.3);
    player.Tap("_changeNameButton");
    World->Seconds(0.3);
    player.Tap("_nameInput");
    player.Press(Engine::Key::End);
    player.Type("!");
    player.Tap("_saveButton");
    EXPECT_EQ(PlayerRecord()->Pilot->Name, "<b>Zoë</b>!");
}

}
