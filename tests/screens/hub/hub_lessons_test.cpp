/*
 * Plays the first sessions of the game through its own scenes and services and checks which
 * lessons the hand points at, and in what order. Pupil owns the running game: Wait finds the next
 * step that can be tapped, Follow taps through the steps and collects their numbers, and the race
 * and Win helpers bring the player to the state a lesson needs. A step that Follow meets for the
 * first time costs a restart from the stored state, so progress must also survive a saved game.
 * Each test is one long story, in which later expectations rest on what earlier calls left behind.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <nlohmann/json.hpp>
#include <set>

#include "base/scene_loaders.h"
#include "common/tabs_service.h"
#include "engine/draw/frame_output.h"
#include "engine/input/input.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "framework/params_service.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/box.h"
#include "model/box_result.h"
#include "model/hub.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/race.h"
#include "model/track.h"
#include "model/tutorial.h"
#include "screens/race/preview/low_meta_score_overlay.h"
#include "screens/race/preview/race_preview_overlay.h"
#include "screens/tutorial/tutorial_overlay.h"
#include "services/boxes/boxes_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/race/race_service.h"
#include "services/tracks/tracks_service.h"
#include "services/tutorial/tutorial_service.h"
#include "support/game_run.h"

using namespace Engine;
using namespace Tavren;
using namespace Tavren::Models;
using testing::ElementsAre;

namespace {

// Somebody who taps where the hand points. When it shows something for the first time, the game ends there once, and
// the next start has to lead on.
class Pupil {
public:
    explicit Pupil(std::string tutorialType = {}, bool hasPicture = false)
        : _tutorialType(std::move(tutorialType)), _hasPicture(hasPicture) {
        // Done in the body because Game is declared before the two fields that OptionsOf reads,
        // and they have to be set first.
        Game.emplace(OptionsOf({}));
        Game->ReachScene("Core");
        // Marks this step as done without playing it. The game is then still in its first race,
        // which is why the tests go on with FinishRace.
        Game->World.Until(Game->Get<Services::ITutorialService>().CompleteAsync(TutorialStep::CoreNitro));
    }

    // The steps that the hand leads through on that page, until it shows nothing more or a race begins.
    std::vector<int> Follow(std::string tab = "hubTab") {
        std::vector<int> steps;
        // Main opens on the hub, so only other pages need a tap. It is called again after a
        // restart, which loses the page.
        const auto turn = [&] {
            if (tab != "hubTab") Game->Finger.Tap(tab + "/_button");
        };
        turn();
        while (const Shared<TutorialStepContext> step = Wait()) {
            // The first sight of a step restarts the game and taps nothing. Only when the step is
            // seen again, as it must be if the stored state is right, is it noted and tapped: 30
            // appears, the game restarts, 30 appears again and enters the list.
            if (_seen.insert(int(step->Step)).second) {
                Restart();
                turn();
                continue;
            }
            // The set lives as long as the Pupil, so a step that needs several taps, or returns in
            // a later call, is still listed once.
            if (_tapped.insert(int(step->Step)).second) steps.push_back(int(step->Step));
            Tap(*step);
        }
        return steps;
    }

    // With the car that the hand points at. Gives the steps that led there.
    std::vector<int> GoRacing() {
        std::vector<int> steps;
        // The hand may lead away from the preview, for instance to another page. Then the round
        // begins again at the play button, and the steps of all rounds end up in one list.
        do {
            if (Game->Get<Services::ITabsService>().CurrentTab() != TabType::Hub) Game->Finger.Tap("hubTab/_button");
            Game->Finger.Tap("_playButton");
            Game->World.Seconds(1.0);
            // Without a preview there is nothing to choose or start here, so the steps so far are
            // the result.
            if (!Find<Ui::RacePreviewOverlay>()) return steps;
            std::ranges::copy(Follow(), std::back_inserter(steps));
        } while (!Find<Ui::RacePreviewOverlay>());
        Game->Finger.Tap("start/_actionButton");
        Game->World.Seconds(0.5);
        // This overlay does not always come, so it is looked for before it is tapped.
        if (Find<Ui::LowMetaScoreOverlay>()) Game->Finger.Tap("_raceButton");
        return steps;
    }

    // On that place, without being driven.
    void FinishRace(int place, std::string trackId = "") {
        // The place counts from 1. A track that isn't in the list, such as the empty default,
        // leaves the current one.
        Game->ReachScene("Core");
        Game->World.Until(FinishRaceAsync(place, std::move(trackId)));
        Game->ReachScene("Main");
    }
    void LeaveRace() {
        Game->ReachScene("Core");
        // Opens the hub without a result, unlike FinishRaceAsync, so no race is counted.
        Game->World.Until(Game->Get<Lumo::IScenesService>().OpenAsync<Services::MainLoader>());
        Game->ReachScene("Main");
    }

    // What they would win in the races between.
    void Win(CollectableType type, int amount) {
        // The amount may be negative: the tests pass minus what the player holds to bring a
        // currency to zero.
        const CompositeCollectable held = Me()->Collectables.Increase(type, amount);
        Properties::Builder me(Me());
        // The record is written directly, without a race, so the highest number of cups has to be
        // raised along with the cups themselves.
        if (type == CollectableType::Cups) me.MaxCups(held.Safe(type));
        Game->World.Until(Game->Get<Lumo::IUserService>().UpdateAsync(me.Collectables(held).Build()));
    }

    void FillBoxSlots() {
        List<BoxSocket> slots;
        for (const Shared<BoxSocket>& slot : Game->World.Until(Game->Get<Services::IBoxesService>().ListSocketsAsync()))
            slots.push_back(BoxSocket::Builder(slot)
                                .Box(ParamsOf(Game->Get<Lumo::IParamsService>())->Boxes->Boxes.front())
                                .Viewed(true)
                                .Build());
        Game->World.Until(
            Game->Get<Lumo::IUserService>().UpdateAsync(Properties::Builder(Me()).BoxSockets(slots).Build()));
    }

    // Ends the game wherever it is, and starts it again.
    void Restart() {
        // State and time are both taken while the old game still exists. The new one starts at the
        // same moment, so timers in the stored state go on where they were.
        const std::string stored = Game->Leave();
        const DateTime now = Clock::UtcNow();
        Game.reset();
        Game.emplace(OptionsOf({.Stored = stored, .UtcStart = now}));
        Game->ReachScene("Main");
    }

    // Until the player can tap on what the hand shows; null when it shows nothing for a while.
    Shared<TutorialStepContext> Wait() {
        // Each round lasts 0.2 seconds. Ten quiet ones, about 2 seconds, mean that the hand has
        // nothing more to show, and 150 in all, 30 seconds, end the wait even when the screen
        // never settles. Leaving the Main scene ends it at once.
        for (int quiet = 0, all = 0; quiet < 10 && all < 150 && Scenes::Active()->Name() == "Main"; ++quiet, ++all) {
            Game->World.Seconds(0.2);
            const auto* open = Find<Ui::TutorialOverlay>();
            // WhyNot gives an empty text when a tap would get through, so a step that is shown but
            // still covered or moving in is not returned yet.
            if (open && open->Step() && Game->Finger.WhyNot("_areaButton").empty()) return open->Step();
            const bool isOnTheRoad = Game->Get<Services::ITabsService>().CurrentTab() == TabType::Research;
            // Input is live, no overlay is open and the page is not Research: this round counts as
            // quiet.
            if (Input::IsLive() && !isOnTheRoad && Game->Get<Lumo::IUiService>().Overlays().empty()) continue;
            // Anything else is a sign that something is going on, so the quiet count starts again.
            // The race preview is the exception: it stays open until the player acts, and
            // resetting there would use up all 150 rounds.
            quiet = Find<Ui::RacePreviewOverlay>() ? quiet : 0;
            // A result that waits for a tap.
            const ::Player::Target edge(Vector2{24.0f, 1218.0f});
            if (Game->Finger.WhyNot(edge).empty()) Game->Finger.Tap(edge);
        }
        return nullptr;
    }

    Shared<Properties> Me() { return Game->Me(); }
    std::optional<GameRun> Game;

private:
    template <class TOverlay>
    TOverlay* Find() {
        for (const auto& overlay : Game->Get<Lumo::IUiService>().Overlays())
            if (auto* found = dynamic_cast<TOverlay*>(overlay.Pointer())) return found;
        return nullptr;
    }

    void Tap(const TutorialStepContext& step) {
        // The tap goes to the hole that the hand shows, not to the button itself, so a hand that
        // points beside its button is found out.
        const Vector2 hole = FindByName("_areaTransform")->WorldRect().Center();
        const Rect button = step.FocusButton->Object().WorldRect();
        // Some swing to and fro.
        EXPECT_LT((hole - button.Center()).Length(), button.Height * 0.25f) << int(step.Step);
        // With a circle the rest of the page must be shut, so these buttons have to give a reason
        // why they can't be tapped.
        if (step.OverlayType == TutorialOverlayType::Circle)
            for (const char* other : {"hubTab/_button", "garageTab/_button", "_playButton"})
                EXPECT_NE(Game->Finger.WhyNot(other), "") << int(step.Step);
        Game->Finger.Tap(hole);
    }

    // The track name comes by value, since the coroutine still reads it after it has been
    // suspended several times.
    Task<> FinishRaceAsync(int place, std::string trackId) {
        auto& races = Game->Get<Services::IRaceService>();
        RaceBase race;
        race.Pilot = co_await Game->Get<Services::IPilotService>().CurrentAsync();
        race.Car = co_await Game->Get<Services::ICarService>().SelectedAsync();
        race.Track = co_await Game->Get<Services::ITracksService>().CurrentTrackAsync();
        for (const Shared<Track>& track : co_await Game->Get<Services::ITracksService>().ListAsync(true))
            if (track->TrackId() == trackId) race.Track = track;
        // The race is simulated as usual and only the order is changed afterwards, so the other
        // racers and their data stay believable.
        const Shared<RaceResult> planned = co_await races.SimulateAsync(Share(race));
        List<RaceSubject> subjects = planned->Subjects;
        const auto player = std::ranges::find(subjects, RaceSubjectType::Player, &RaceSubject::Type);
        // Copied before the erase, which makes the iterator invalid.
        const Shared<RaceSubject> me = *player;
        subjects.erase(player);
        // Place 1 goes in at the front and place 5 behind four others. The place must not be
        // larger than the number of racers.
        subjects.insert(subjects.begin() + place - 1, me);
        const Shared<RaceResult> result =
            co_await races.AdjustAsync(planned, {.Subjects = subjects, .PlaceOverride = place});
        // Stored before the hub opens, so that the hub finds the rewards and progress of this race
        // in the record.
        co_await races.PersistAsync(result);
        co_await Game->Get<Lumo::IScenesService>().OpenAsync<Services::MainLoader>(
            Share(MainContext{TabType::Hub, result}));
    }

    // Adds what has to be the same in each start, so a restarted game keeps its picture setting
    // and tutorial type.
    GameRun::Options OptionsOf(GameRun::Options options) const {
        options.HasPicture = _hasPicture;
        if (!_tutorialType.empty())
            options.ChangeParams = [type = _tutorialType](nlohmann::json& params) {
                params["params"]["default"]["TutorialType"] = type;
            };
        return options;
    }

    std::string _tutorialType;  // empty: as the game has it
    bool _hasPicture;
    std::set<int> _seen;
    std::set<int> _tapped;
};

TEST(HubLessons, LeadFromOneToTheNext) {
    Pupil pupil;
    pupil.FinishRace(1);
    EXPECT_THAT(pupil.Follow(), ElementsAre(30, 40, 50));
    pupil.FinishRace(2);
    EXPECT_THAT(pupil.Follow(), ElementsAre(60, 70, 80, 90, 100, 110));
    EXPECT_THAT(pupil.GoRacing(), ElementsAre());
    pupil.FinishRace(1);
    EXPECT_THAT(pupil.Follow(), ElementsAre(130, 140, 150, 170, 180, 190));
    pupil.Game->World.MoveClock(Duration::FromSeconds(600));  // the pilot rests
    pupil.Win(CollectableType::SimpleDumbbell, 10);
    pupil.Win(CollectableType::Cups, 140);
    // Just one step this time: the 140 cups and the dumbbells won above bring up the choice of a
    // car on the way to the race.
    EXPECT_THAT(pupil.GoRacing(), ElementsAre(int(TutorialStep::OutsideSelectCar)));
    // Who loses on the flooded track gets to know the events.
    pupil.FinishRace(5, "zizaRizuDay");
    // The list follows the order of the taps, not of the numbers, so 0 stands between 230 and 240.
    EXPECT_THAT(pupil.Follow(), ElementsAre(200, 210, 220, 230, 0, 240, 250));
    pupil.Win(CollectableType::Cups, 100);
    pupil.LeaveRace();
    EXPECT_THAT(pupil.Follow("eventsTab"), ElementsAre(260, 270));
    pupil.Win(CollectableType::Cups, 200);
    // The cups were written into a running game; the restart lets the hub open with them.
    pupil.Restart();
    EXPECT_THAT(pupil.Follow(), ElementsAre(280, 290, 300));
    pupil.Restart();
    EXPECT_THAT(pupil.GoRacing(), ElementsAre());
    pupil.Game->ReachScene("Core");
    // Read from the player's record once the race has loaded, so the end of the lessons has been
    // stored and not merely shown.
    EXPECT_EQ(pupil.Me()->TutorialStep, int(TutorialStep::Complete));
}

// In a wide window most of them have room beside the canvas, where nothing can be pointed at.
TEST(HubLessons, PointAtTheBetterOfManyCarsInAWideWindow) {
    Pupil pupil("", true);
    pupil.FinishRace(1);
    // Passes over the hub lessons, which would otherwise come before the choice of a car.
    pupil.Game->World.Until(pupil.Game->Get<Services::ITutorialService>().CompleteAsync(TutorialStep::TapToSpin2));
    // Belongs to the game that Restart destroys, so all uses of it come before that call.
    auto& cars = pupil.Game->Get<Services::ICarService>();
    for (const char* car : {"badger", "moto", "meteor", "puddle", "tractor", "duck", "mitten"})
        pupil.Game->World.Until(cars.AcquireAsync(car));
    pupil.Game->World.Until(cars.SelectAsync("mitten"));  // at home on ice, of which there is none yet
    pupil.Restart();
    auto output = std::make_shared<FrameOutput>(FrameOutput::Fit(320, 180, Screen::Size()));
    output->Target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = 320, .Height = 180});
    FrameOutput::SetCurrent(output);
    pupil.Game->Finger.Tap("_playButton");
    const Shared<TutorialStepContext> step = pupil.Wait();
    // The current output is global. It is reset before the assertion, which may end the test early
    // and would leave the wide window to the tests that follow.
    FrameOutput::SetCurrent(nullptr);
    ASSERT_TRUE(step);
    EXPECT_EQ(step->Step, TutorialStep::OutsideSelectCar);
}

TEST(HubLessons, TeachNobodyToRaiseALevelWhoHasDoneSo) {
    Pupil pupil;
    pupil.FinishRace(1);
    EXPECT_THAT(pupil.Follow(), ElementsAre(30, 40, 50));
    pupil.Game->World.Until(pupil.Game->Get<Services::ICarService>().LevelUpAsync("pepper"));
    pupil.FinishRace(2);
    // After the same two races the first test also gets 60 to 90 here. Raising the car beforehand
    // takes out just those four.
    EXPECT_THAT(pupil.Follow(), ElementsAre(100, 110));
}

// Whoever can win a better car is sent there before he races on.
TEST(HubLessons, HoldBackFromARaceWhenTheyAreSmart) {
    Pupil pupil("smart");
    pupil.FinishRace(1);
    pupil.Follow();
    pupil.FinishRace(2);
    pupil.Follow();
    pupil.Win(CollectableType::Cups, 140);
    // Brings the dumbbells to zero, whatever the races have given.
    pupil.Win(CollectableType::SimpleDumbbell, -pupil.Me()->Collectables.Safe(CollectableType::SimpleDumbbell));
    pupil.GoRacing();
    pupil.FinishRace(5, "zizaRizuDay");
    // Turns a missing step into None, so a failed expectation reports a value and doesn't read
    // through null.
    const auto shown = [&] {
        const Shared<TutorialStepContext> step = pupil.Wait();
        return step ? step->Step : TutorialStep::None;
    };
    EXPECT_EQ(shown(), TutorialStep::OutsideGoToEvents);
    pupil.Game->Finger.Tap("_playButton");
    pupil.Game->World.Seconds(2);
    pupil.Game->Finger.Tap("_subAreaButton");  // lies over the one that starts the race
    pupil.Game->World.Seconds(1);
    EXPECT_EQ(shown(), TutorialStep::OutsideEventsSelectCar);
}

TEST(HubLessons, LeadIntoARaceThatHasNoRoomForABox) {
    Pupil pupil;
    pupil.FinishRace(1);
    pupil.FillBoxSlots();
    // Full slots must not change the first lessons: the steps are the same as with empty ones, and
    // only then does the overlay about the boxes stand in the way.
    EXPECT_THAT(pupil.Follow(), ElementsAre(30, 40, 50));
    EXPECT_THAT(pupil.Game->Screens(), ElementsAre("BoxLimitReachedOverlay"));
    pupil.Game->Finger.Tap("_closeButton");  // to look at the boxes first
    EXPECT_THAT(pupil.Follow(), ElementsAre());
    pupil.GoRacing();
    pupil.FinishRace(2);
    EXPECT_THAT(pupil.Follow(), ElementsAre(60, 70, 80, 90));
}

TEST(HubLessons, LeadOnAfterALostRaceAndWithoutCoins) {
    Pupil pupil;
    pupil.FinishRace(6);
    EXPECT_THAT(pupil.Follow(), ElementsAre(30, 40, 50));
    pupil.FinishRace(6);
    // A second lost race brings no new lesson, and the steps already tapped are not listed again.
    EXPECT_THAT(pupil.Follow(), ElementsAre());
    pupil.GoRacing();
    pupil.FinishRace(1);
    // Leaves no coins for the lessons that follow.
    pupil.Win(CollectableType::Soft, -pupil.Me()->Collectables.Safe(CollectableType::Soft));
    EXPECT_THAT(pupil.Follow(), ElementsAre(60, 70, 80, 90));
    // The prompt for coins, and the car behind it.
    for (int i = 0; i < 2; ++i) {
        // The two screens lie one behind the other, and the pause lets the first go before the
        // next tap.
        pupil.Game->Finger.Tap("_closeButton");
        pupil.Game->World.Seconds(0.5);
    }
    // The lessons go on after the closed prompt, although nothing was bought.
    EXPECT_THAT(pupil.Follow(), ElementsAre(100, 110));
}

}
