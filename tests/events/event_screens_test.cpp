/*
 * Plays the events page in a running game and saves pictures of it. A test opens the game, writes
 * event sockets into the player through the user service, opens the page and then taps or drags as
 * a finger would. The helpers share one game run, so Open has to come before any of them. Time is
 * the world's own: screens move on only when the test lets seconds pass or waits for a task or an
 * overlay.
 */
#include <gmock/gmock.h>

#include "events/events_service.h"
#include "events/screens/events_behaviour.h"
#include "framework/params_service.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "hub/tabs_service.h"
#include "model/event.h"
#include "model/hub.h"
#include "model/params.h"
#include "model/player.h"
#include "progress/virtual_time_service.h"
#include "support/game_run.h"
#include "support/picture.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tavren::Services;
namespace Ui = Tavren::Ui;

namespace {

using SocketPtr = Shared<EventSocket>;

// Holds the game run and the steps that the tests share. Page and CardOf also need OpenPage to
// have run, because they look the page up by name in the live scene.
class EventScreens : public testing::Test {
protected:
    // Empty until Open; the helpers dereference it without asking.
    std::optional<GameRun> Game;

    void Open(GameRun::Options options = GameRun::ThirtyDays()) {
        Game.emplace(std::move(options));
        Game->ReachScene("Main");
    }
    // Starts from the player as it is now, so Save changes just what the test sets on the builder.
    Properties::Builder Me() { return Properties::Builder(Game->Me()); }
    void Save(const Properties::Builder& player) {
        Game->World.Until(Game->Get<Lumo::IUserService>().UpdateAsync(player.Build()));
    }
    void OpenPage() {
        Game->World.Until(Game->Get<ITabsService>().SelectAsync({.Type = TabType::Events}));
        Game->World.Seconds(1.0);
    }
    // Null when the player has no socket for that template.
    SocketPtr SocketOf(std::string_view templateId) {
        for (const SocketPtr& socket : Game->Me()->EventsSockets)
            if (socket->TemplateId == templateId) return socket;
        return nullptr;
    }
    // Null: it isn't on the page.
    Ui::EventItemView* CardOf(std::string_view templateId) {
        for (Ui::EventItemView* card : Page().EventViews())
            if (card->Socket()->TemplateId == templateId) return card;
        return nullptr;
    }
    Ui::EventsBehaviour& Page() { return *FindByName("eventsPage")->Get<Ui::EventsBehaviour>(); }
    int Held(CollectableType type) { return Game->Me()->Collectables.Safe(type); }
    // Overlays are recognised by the short name of their dynamic type, so the text must match the
    // class name exactly. The 0.6 seconds afterwards let the new screen settle before it is tapped
    // or drawn.
    void WaitFor(const std::string& screen) {
        Game->World.RunUntil([&] {
            return std::ranges::any_of(Game->Get<Lumo::IUiService>().Overlays(),
                                       [&](const auto& overlay) { return ShortTypeName(typeid(*overlay)) == screen; });
        });
        Game->World.Seconds(0.6);
    }
    void Shoot(const std::string& name) { SavePicture(Game->World.World(), name); }

    // An event with races that pay this.
    EventSocket::Builder Socket(const std::string& templateId, const std::vector<std::string>& rewards) {
        // The steps are numbered from zero because the size is read before the push: three rewards
        // for dailySprint give "dailySprint:0" to "dailySprint:2".
        List<Chain> steps;
        for (const std::string& reward : rewards)
            steps.push_back(Chain::Create({.IndexedId = templateId + ":" + std::to_string(steps.size()),
                                           .RewardValue = reward,
                                           .TrackId = "greenValleyDay",
                                           .RequiredPlace = 3,
                                           .RivalsCount = 5}));
        // The look comes from the game's own parameters, so the pictures match the real event; a
        // template that isn't listed there stays Common.
        VisualType type = VisualType::Common;
        for (const auto& event : ParamsOf(Game->Get<Lumo::IParamsService>())->Events->Events)
            if (event->TemplateId == templateId) type = event->VisualType;
        // Returned unbuilt, so that a test can still set an index, a price or the viewed mark. The
        // creation time is taken from the game's virtual clock, which the events are measured
        // against, and not from the device.
        return EventSocket::Builder()
            .Id("a-" + templateId)
            .TemplateId(templateId)
            .VisualType(type)
            .Viewed(true)
            .CreatedAt(Game->Get<IVirtualTimeService>().Current())
            .SerialNumber(1)
            .DynamicChain(steps);
    }
};

TEST_F(EventScreens, ANewEventIntroducesItselfAndLeadsToItsRace) {
    Open();
    // Turns the player's existing event back into one that hasn't been seen and costs nothing to
    // enter, which is the state that brings up the introduction.
    EventSocket::Builder event(SocketOf("rainCheck"));
    Save(Me().EventsSocket(event.Viewed(false).EntryValue({}).Build()));
    OpenPage();
    // Read before the tap, because opening the event pays at once; comparing the difference keeps
    // the check independent of what the player owned.
    const int coins = Held(CollectableType::Soft);
    Game->Finger.Tap(*CardOf("rainCheck"));
    // The pictures are taken 0.15 and 0.65 seconds after the tap, while the card is still opening,
    // so changing these pauses changes what they show.
    Game->World.Seconds(0.15);
    Shoot("event_unlock");
    Game->World.Seconds(0.5);
    Shoot("event_coins");
    WaitFor("EventNewOverlay");
    Shoot("event_new");
    SavePicture(Game->World.World(), "event_new_wide", 1600, 900);
    EXPECT_EQ(Held(CollectableType::Soft) - coins, 150);
    Game->Finger.Tap("_actionButton");
    WaitFor("RacePreviewOverlay");
    Shoot("event_preview");
}

TEST_F(EventScreens, Gallery) {
    Open();
    OpenPage();
    Shoot("events_thirty_days");
    // Events in progress, with different numbers of steps: muddyBoots stands at index 2 of five
    // steps, grandTour at index 5 of eight, and crownRun has an entry price of 20.
    const List<EventSocket> one = {
        Socket("dailySprint", {"soft:200", "hard:3", "box:dailyBox"}).Build(),
        Socket("wheelRun", {"soft:150"}).Build(),
        Socket("luckyRide", {"simpledice:2"}).Build(),
        Socket("muddyBoots", {"soft:200", "simpledumbbell:15", "hard:4", "keys:1", "box:eventBox"})
            .CurrentIndex(2)
            .Build(),
        Socket("rainCheck", {"soft:200", "simpledumbbell:15", "hard:4", "moto:3"}).Build(),
        Socket("grandTour",
               {"soft:200", "hard:4", "soft:200", "hard:4", "soft:200", "hard:4", "soft:200", "box:legendaryBox"})
            .CurrentIndex(5)
            .Build(),
        Socket("crownRun", {"soft:200", "hard:4", "box:legendaryBox"})
            .EntryValue(Collectable{CollectableType::Hard, 20})
            .Build()};
    // The edge cases: rainCheck has steps 0 to 2 and stands at 3, past the last, as a completed
    // event does; grandTour hasn't been viewed yet.
    const List<EventSocket> two = {
        Socket("muddyBoots", {"soft:200", "soft:2500"}).Build(),
        Socket("rainCheck", {"soft:200", "simpledumbbell:15", "hard:150"}).CurrentIndex(3).Completed(true).Build(),
        Socket("crownRun", {"soft:200", "hard:4", "box:legendaryBox"}).Build(),
        Socket("lonelyRoad", {"soft:200", "hard:4", "revenant:4"}).Build(),
        Socket("grandTour", {"soft:200", "box:legendaryBox"}).Viewed(false).Build()};
    int page = 0;
    for (const auto& sockets : {one, two}) {
        Save(Me().EventsSockets(sockets));
        // In the second round the events tab is already selected, so going to the hub first makes
        // OpenPage a real change of tabs that shows the new sockets.
        Game->World.Until(Game->Get<ITabsService>().SelectAsync({.Type = TabType::Hub}));
        OpenPage();
        // The first set is longer and gets three pictures, the second two. Each picture comes
        // before the drag, so number 0 shows the top of the list.
        for (int i = 0; i < (page ? 2 : 3); ++i) {
            Shoot("events_" + std::to_string(page) + "_" + std::to_string(i));
            Game->Finger.DragBy("_eventLayout", {0.0f, 1500.0f});
            Game->World.Seconds(0.5);
        }
        ++page;
    }
}

}
