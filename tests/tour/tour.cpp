/*
 * Plays the game on behalf of the tests and checks what the screen shows. The constructor brings
 * the game to a scene and turns errors logged from then on into failures. Tap, Save and CloseAll
 * change something and then let the world run on, so that it takes effect before the next look.
 * See notes the name, has LookForFaults go through texts, buttons and images, and saves one tall
 * and one wide picture.
 */
#include "tour/tour.h"

#include <regex>

#include "base/overlay.h"
#include "engine/core/format.h"
#include "engine/draw/frame_output.h"
#include "engine/draw/sprite.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "support/picture.h"

using namespace Engine;

namespace {

// A text as it comes from the table never looks like that: "not_enough.cards.title". Players may have such names.
bool IsKey(const Text& shown) {
    const std::string& text = shown.Content();
    const std::string& place = shown.Object().Name();
    if (place == "_carNicknameText" || place == "_teamTitleText") return false;
    static const std::regex key("[a-z0-9]+([._][a-z0-9]+)+", std::regex::icase);
    // Amounts such as "2.5k" also fit the pattern of a key, so they are taken out again here.
    static const std::regex number("[0-9.]+[a-z]?", std::regex::icase);
    return std::regex_match(text, key) && !std::regex_match(text, number);
}

// Joins the names from the top down to the object but leaves out the root, which has no parent: a
// button in a panel below the root gives "panel/button".
std::string PathOf(const SceneObject& object) {
    std::string path = object.Name();
    for (const SceneObject* above = object.Parent(); above && above->Parent(); above = above->Parent())
        path = above->Name() + "/" + path;
    return path;
}

}

Tour::Tour(GameRun::Options options, std::string_view scene) : Game(std::move(options)) {
    // Listens before the scene is reached, so errors while loading count too.
    _endLog = Log::Listen([](const LogMessage& line) {
        if (line.Type >= LogType::Error) ADD_FAILURE() << "The game has logged an error: " << line.Text;
    });
    Game.ReachScene(scene);
    Game.World.Seconds(1);
}

Tour::~Tour() {
    // Runs before the members are destroyed, so the listener is gone by the time the game is taken
    // down.
    _endLog();
}

void Tour::Tap(const Player::Target& target, double seconds) {
    Game.Finger.Tap(target);
    Game.World.Seconds(seconds);
}

void Tour::CloseAll() {
    if (!Ui().Overlays().empty()) {
        // The reference turns false once the overlay is gone, and that tells whether the button
        // has worked.
        const Engine::Ref<Tavren::Services::IManagedOverlay> screen =
            dynamic_cast<Tavren::Services::IManagedOverlay*>(Ui().Overlays().back().Pointer());
        for (Button* button : screen->RootObject().FindAll<Button>()) {
            if (button->Object().Name() != "_closeButton") continue;
            // Read before the tap, after which the button may no longer exist. The loop ends there
            // for the same reason.
            const std::string path = PathOf(button->Object());
            Tap(*button);
            EXPECT_FALSE(screen) << path << " closes nothing.";
            break;
        }
    }
    // Closes what is still open, such as overlays without a close button.
    Wait(Ui().CloseAsync());
    Game.World.Frames(2);
}

void Tour::Save(const Tavren::Models::Properties::Builder& player) {
    Wait(Get<Lumo::IUserService>().UpdateAsync(player.Build()));
    Game.World.Frames(2);
}

void Tour::See(const std::string& name) {
    // Names like "hubPage_new" or "CarLevelUpOverlay_locked" don't end this way and skip the
    // check.
    if (name.ends_with("Overlay")) {
        std::set<std::string> open;
        for (const Lumo::IUiService::OverlayRef& overlay : Ui().Overlays()) {
            const Lumo::IOverlayBase& screen = *overlay;
            open.insert(std::string(ShortTypeName(typeid(screen))));
        }
        // Returns from See on failure, so the name isn't noted as seen.
        ASSERT_TRUE(open.contains(name)) << name << " isn't open.";
    }
    _seen.insert(name);
    LookForFaults(name);
    SavePicture(Game.World.World(), "tour/" + name, 582, 1260);
    // What looks different in a wide window does so a frame later.
    auto wide = std::make_shared<FrameOutput>(FrameOutput::Fit(1600, 900, Screen::Size()));
    wide->Target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = 1600, .Height = 900});
    FrameOutput::SetCurrent(wide);
    Game.World.Frames(2);
    SavePicture(Game.World.World(), "tour/" + name + "_wide", 1600, 900);
}

void Tour::LookForFaults(const std::string& where) {
    const auto report = [&](const SceneObject& object, const std::string& fault) {
        // The same fault at the same place is reported once per tour, however often it is looked
        // at.
        if (_faults.insert(PathOf(object) + fault).second) ADD_FAILURE() << where << ": " << PathOf(object) << fault;
    };
    for (const Text* text : FindEverywhere<Text>()) {
        if (text->Content().empty()) {
            // A single thing needs no number, and there is nothing behind the last league.
            const bool isBehindLast = text->Object().Parent()->Name() == "_nextView";
            if (text->Object().Name() != "_countText" && !isBehindLast) report(text->Object(), " is empty");
            continue;
        }
        if (IsKey(*text)) report(text->Object(), " shows the key " + text->Content());
        const Vector2 room = text->Object().Size();
        const Vector2 needed = text->Layout()->Bounds().Size();
        // Leaves some tolerance: a room of 200 x 40 allows up to 204 x 54.
        if (!text->Layout()->Fits() && (needed.X > room.X + 4.0f || needed.Y > room.Y * 1.25f + 4.0f))
            report(text->Object(), Format(" needs {0} x {1} and has {2} x {3}: \"{4}\"", int(needed.X), int(needed.Y),
                                          int(room.X), int(room.Y), text->Content()));
        if (text->Layout()->FontSize() < 24.0f)
            report(text->Object(),
                   Format(" is too small to read with {0}: \"{1}\"", text->Layout()->FontSize(), text->Content()));
    }
    // No screen lets taps through to the page behind it, but for a tip of the tutorial. The currencies lie above both.
    if (!Ui().Overlays().empty() && where != "TutorialOverlay")
        for (Button* button : FindEverywhere<Button>()) {
            // WhyNot gives the reason why a tap can't reach the button, so an empty answer means
            // that it can.
            const std::string path = PathOf(button->Object());
            if (!path.starts_with("_defaultParent/") && !path.starts_with("currencies/") &&
                Game.Finger.WhyNot(*button).empty())
                report(button->Object(), " lies behind the screen and can be tapped");
        }
    for (const Image* image : FindEverywhere<Image>())
        if (image->Sprite() && image->Sprite()->Name() == "signs/question") report(image->Object(), " has no picture");
}
