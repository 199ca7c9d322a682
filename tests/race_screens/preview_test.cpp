/*
 * Opens the race preview in a full game that starts from a stored returning player, and saves how
 * it looks in two picture sizes. The fixture brings the game to its main scene, and its helpers
 * then change the player through the user service and open the overlay through the UI service, as
 * the game does. Player data has to be saved before the overlay is opened, so that its first
 * layout already shows the wanted cars and amounts.
 */
#include <gmock/gmock.h>

#include "engine/ui/control.h"
#include "framework/params_service.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "garage/car_service.h"
#include "garage/screens/car_view_behaviour.h"
#include "model/params.h"
#include "model/player.h"
#include "race_screens/preview/low_meta_score_overlay.h"
#include "race_screens/preview/race_preview_cars_list_view.h"
#include "race_screens/preview/race_preview_overlay.h"
#include "support/game_run.h"
#include "support/picture.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tavren::Ui;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// Somebody who has been here before, so that the game opens in the hub.
constexpr const char* Returning = R"({"$type": "Map, Core", "lumo.user.local": {
    "$type": "Lumo.User.LocalUser, Lumo.User", "id": "player", "createdAt": 1767225600,
    "properties": {"$type": "Tavren.Models.Meta.Properties, Tavren.Models", "tutorialStep": 1000,
        "raceIndex.v2": {"$type": "Tavren.Models.Engine.RaceIndex, Tavren.Models", "base": 11}}}})";

class RacePreview : public testing::Test {
protected:
    // Declared first because the finger below is a reference into it, and members are built in
    // order of declaration.
    GameRun Game{{.Stored = Returning}};
    Player& Finger = Game.Finger;
    Ref<RacePreviewOverlay> Preview;
    std::vector<RacePreviewResultContext> Starts;

    RacePreview() { Game.ReachScene("Main"); }

    const ParamsWrapper& Params() { return *ParamsOf(Game.Get<Lumo::IParamsService>()); }
    // Starts from the current player, so a save changes just the fields that were set. That's why
    // the collectables saved first in the test survive the later save of the cars.
    Properties::Builder Me() { return Properties::Builder(Game.Me()); }
    // Waits for the update to finish, so the next line can already rely on the new player.
    void Save(const Properties::Builder& player) {
        Game.World.Until(Game.Get<Lumo::IUserService>().UpdateAsync(player.Build()));
    }
    // The first car given becomes the selected one, so the list must not be empty. Each car gets
    // the same skin, colour and count, which leaves the level as the only difference besides the
    // id.
    void Own(std::vector<std::pair<std::string, int>> carsWithLevels) {
        List<Car> cars;
        for (const auto& [id, level] : carsWithLevels)
            cars.push_back(
                Car::Builder().Id(id).Level(level).SkinId("default").Color(ColorType::Blue).Count(3).Build());
        Save(Me().Cars(cars).SelectedCarId(cars.front()->Id));
    }
    Shared<Track> TrackOf(const std::string& id) {
        // The result is dereferenced unchecked, so the id must be that of a track in the loaded
        // parameters.
        return *std::ranges::find(Params().Races->Tracks, id, [](const auto& track) { return track->TrackId(); });
    }
    // The chain's id must carry the socket's current index: a template "cup" gives "cup:2" beside
    // an index of 2. Change both together.
    static Shared<EventContext> EventOf(const std::string& templateId, VisualType type) {
        return Share(EventContext{
            .Socket =
                EventSocket::Builder().Id("socket").TemplateId(templateId).VisualType(type).CurrentIndex(2).Build(),
            .Chain = Chain::Create({.IndexedId = templateId + ":2", .RewardValue = "soft:100", .BaseMetaScore = 60})});
    }
    // Without an event the overlay opens for a plain race. The listener can be attached only once
    // the overlay exists, and it keeps a copy of each start the overlay announces. Two frames then
    // let the layout settle before a test looks at it.
    void Open(const std::string& trackId, Shared<EventContext> event = nullptr) {
        Preview = Game.World.Until(Game.Get<Lumo::IUiService>().OpenOverlayAsync<RacePreviewOverlay>(
            Share(RacePreviewResultContext{TrackOf(trackId), std::move(event)}), Lumo::OpenType::Single));
        Preview->ActionListener().Subscribe([this](const RacePreviewResultContext& start) { Starts.push_back(start); });
        Game.World.Frames(2);
    }
    // Gives the ids in the order of the list's views, so a test can compare the order as well as
    // the content.
    std::vector<std::string> Cars() {
        std::vector<std::string> ids;
        for (const auto& view : Preview->CarListView().Views())
            ids.push_back(view->Car()->Id);
        return ids;
    }
    // Read from the current player each time, so it reflects saves made since the last call.
    int Held(CollectableType type) { return Game.Me()->Collectables.Safe(type); }
};

TEST_F(RacePreview, Looks) {
    Save(Me().Collectables(CompositeCollectable{{CollectableType::Cups, 900},
                                                {CollectableType::Nitro, 3},
                                                {CollectableType::Tickets, 4},
                                                {CollectableType::Soft, 4000}}));
    Own({{"pepper", 3}, {"badger", 2}, {"meteor", 2}, {"duck", 1}});
    Open("greenValleyDay");
    // Lets the opening animation end, so that both pictures show the overlay at rest.
    Game.World.Seconds(2.5);
    SavePicture(Game.World.World(), "race_preview");
    SavePicture(Game.World.World(), "race_preview_wide", 1600, 900);
}

}
