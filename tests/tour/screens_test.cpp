/*
 * Shows the overlays of the game one after the other, with data taken from the player's game or
 * put together here, and checks that the tour has seen them. AllGroups holds the stops by group,
 * and the Screens test runs once per group with a single Tour, so what one stop saves to the
 * player is still there for the stops after it. A stop either opens its overlay with tour.Open or
 * leads the game to it and calls See itself. The last test compares the names of the stops with
 * the templates on disk, so that a new overlay can't be forgotten.
 */
#include <gmock/gmock.h>

#include "common/widgets/blocking_loading_overlay.h"
#include "engine/scene/world.h"
#include "framework/params_service.h"
#include "framework/store_service.h"
#include "model/daily.h"
#include "model/params.h"
#include "model/player.h"
#include "model/race.h"
#include "model/screens.h"
#include "screens/boxes/box_limit_reached_overlay.h"
#include "screens/boxes/box_socket_info_overlay.h"
#include "screens/buying/not_enough_hard_overlay.h"
#include "screens/buying/not_enough_soft_overlay.h"
#include "screens/buying/not_enough_tickets_overlay.h"
#include "screens/buying/shop_keys_offer_overlay.h"
#include "screens/buying/shop_nitro_purchase_overlay.h"
#include "screens/buying/shop_triple_offer_overlay.h"
#include "screens/dice/dice_game_overlay.h"
#include "screens/dice/dice_info_overlay.h"
#include "screens/dice/dice_pit_stop_overlay.h"
#include "screens/dice/dice_rewards_overlay.h"
#include "screens/dice/magic_dice_overlay.h"
#include "screens/dice/not_enough_dice_overlays.h"
#include "screens/events/event_info_overlay.h"
#include "screens/events/event_new_overlay.h"
#include "screens/events/fortune_wheel_overlay.h"
#include "screens/garage/car_info_overlay.h"
#include "screens/garage/car_level_up_overlay.h"
#include "screens/hub/rate_us_overlay.h"
#include "screens/hunts/hunt_choice_overlay.h"
#include "screens/hunts/hunt_idol_overlay.h"
#include "screens/hunts/hunt_info_overlay.h"
#include "screens/hunts/hunt_rewards_overlay.h"
#include "screens/parts/box_info_overlay.h"
#include "screens/parts/box_loot_rates_overlay.h"
#include "screens/race/matchmaking/matchmaking_overlay.h"
#include "screens/race/preview/low_meta_score_overlay.h"
#include "screens/race/preview/race_preview_overlay.h"
#include "screens/race/results/race_hints_overlay.h"
#include "screens/race/results/race_result_overlay.h"
#include "screens/race/results/race_rewards_event_overlay.h"
#include "screens/race/results/race_rewards_lose_overlay.h"
#include "screens/race/results/race_rewards_win_overlay.h"
#include "screens/race/scene/race_pause_overlay.h"
#include "screens/research/research_league_info_overlay.h"
#include "screens/research/research_league_new_overlay.h"
#include "screens/rewards/car_level_up_result_overlay.h"
#include "screens/rewards/car_research_result_overlay.h"
#include "screens/rewards/car_reward_overlay.h"
#include "screens/rewards/collectable_reward_overlay.h"
#include "screens/rewards/pilot_upgrade_result_overlay.h"
#include "screens/roulette/not_enough_dumbbells_overlay.h"
#include "screens/roulette/roulette_info_overlay.h"
#include "screens/roulette/roulette_loot_rates_overlay.h"
#include "screens/roulette/roulette_overlay.h"
#include "screens/settings/change_name_overlay.h"
#include "screens/settings/delete_account_overlay.h"
#include "screens/settings/settings_overlay.h"
#include "screens/store/default_offer_overlay.h"
#include "screens/store/shop_apply_overlays.h"
#include "screens/store/shop_offer_info_overlay.h"
#include "services/boxes/boxes_service.h"
#include "services/boxes/boxes_ui_service.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"
#include "services/race/race_service.h"
#include "services/roulette/roulette_service.h"
#include "services/store/daily_service.h"
#include "services/store/filters.h"
#include "services/tracks/tracks_service.h"
#include "tour/tour.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tavren::Services;
using namespace Tavren::Ui;

namespace {

// Every screen, each with the data that a player would see it with. Those of one group share a game, and the groups run
// side by side.
struct Stop {
    // Must be a name that the tour has seen by the end of the stop, and also the stem of a
    // template in assets/templates/Overlays, since AreOnTheWay compares the two sets. See in turn
    // accepts a name that ends in "Overlay" only while an overlay of that type is open.
    std::string Screen;
    // May be empty when an earlier stop of the same group has already shown the screen, as with
    // HuntRewardsOverlay. Such a stop has to stay behind the one it depends on.
    std::function<void(Tour&)> Visit;
};
using Groups = std::map<std::string, std::vector<Stop>>;

Shared<Car> CarOf(Tour& tour, const std::string& id) {
    return tour.Wait(tour.Get<ICarService>().FindAsync(id));
}
Shared<Box> BoxOf(Tour& tour, const std::string& id) {
    return tour.Wait(tour.Get<IBoxesService>().FindAsync(id));
}
// Sets the amount instead of adding to it: what is held goes first, then the new amount comes on
// top. A player with 7 keys who shall hold 3 goes from 7 to 0 to 3. The change is saved, so later
// stops of the group see it too.
void Hold(Tour& tour, CollectableType type, int amount) {
    const CompositeCollectable held = tour.Game.Me()->Collectables;
    tour.Save(tour.Me().Collectables(held.Decrease(type, held.Safe(type)).Increase(type, amount)));
}
// Gives the first socket of that type. A missing one throws, so the stop ends here with a reason
// instead of opening an overlay with a null event.
Shared<EventSocket> EventOf(Tour& tour, VisualType type) {
    for (const Shared<EventSocket>& socket : tour.Game.Me()->EventsSockets)
        if (socket->VisualType == type) return socket;
    throw InvalidOperationException("The player has no such event.");
}
// Asks the store for its list with an empty filter and searches it by id. An unknown id throws and
// is named in the message.
Shared<Product> ProductOf(Tour& tour, const std::string& id) {
    for (const auto& product : tour.Wait(tour.Get<Lumo::IStoreService>().ListAsync(Share(Lumo::EmptyFilter()))))
        if (product->ProductId == id) return product;
    throw InvalidOperationException("There is no product " + id + ".");
}

// A race of the player's that ended with them in that place.
Shared<RaceResult> RaceOf(Tour& tour, int place) {
    // The race is simulated with the player's own pilot, selected car and current track, and only
    // the order of the subjects is changed afterwards. That way the rest of the result still comes
    // from the race service.
    const auto track = tour.Wait(tour.Get<ITracksService>().CurrentTrackAsync());
    const auto car = tour.Wait(tour.Get<ICarService>().SelectedAsync());
    const auto race =
        tour.Wait(tour.Get<IRaceService>().SimulateAsync(Share(RaceBase{tour.Game.Me()->Pilot, car, track})));
    // The order is changed in a list of its own, which the builder below puts into a new result.
    List<RaceSubject> subjects = race->Subjects;
    // Relies on the simulated race having a subject of type Player, as the iterator is
    // dereferenced right away.
    const auto player = std::ranges::find(subjects, RaceSubjectType::Player, &RaceSubject::Type);
    // Taken out before the erase, which makes the iterator invalid.
    const Shared<RaceSubject> self = *player;
    subjects.erase(player);
    // Places count from 1 and positions from 0. For place 5 among six subjects, five are left
    // after the erase and the player goes in at position 4, before the last one. The place must
    // lie between 1 and the number of subjects.
    subjects.insert(subjects.begin() + place - 1, self);
    // Moving the player shifts others as well, so the whole list is numbered anew from its order.
    // Otherwise two subjects could claim the same place.
    for (std::size_t i = 0; i < subjects.size(); ++i)
        subjects[i] = RaceSubject::Builder(subjects[i]).ResultPlace(int(i) + 1).Build();
    // The rewards are worked out again for the place asked for, because the simulation may have
    // ended with the player in another one.
    return RaceResult::Builder(race)
        .Subjects(subjects)
        .Rewards(RaceExtensions::ResultCollectables(*race->Race, place, true))
        .Build();
}

const Groups& AllGroups() {
    // Built on the first call and kept until the program ends, so the reference stays valid. Being
    // local to the function, it is also ready when Names asks for it while the tests are still
    // being registered. The map sorts the groups by name, but the stops of a group keep the order
    // written here, which some of them need.
    static const Groups groups = {
        {"Hub",
         {{"SettingsOverlay", [](Tour& tour) { tour.Open<SettingsOverlay>(); }},
          {"ChangeNameOverlay", [](Tour& tour) { tour.Open<ChangeNameOverlay>(); }},
          {"DeleteAccountOverlay", [](Tour& tour) { tour.Open<DeleteAccountOverlay>(); }},
          {"RateUsOverlay", [](Tour& tour) { tour.Open<RateUsOverlay>(); }},
          {"BlockingLoadingOverlay", [](Tour& tour) { tour.Open<BlockingLoadingOverlay>(); }},
          {"ResearchLeagueInfoOverlay",
           [](Tour& tour) {
               tour.Open<ResearchLeagueInfoOverlay>(
                   Share(ResearchLeagueInfoContext{tour.Wait(tour.Get<IProgressService>().CurrentLeagueAsync())}));
           }},
          {"ResearchLeagueNewOverlay",
           [](Tour& tour) {
               tour.Open<ResearchLeagueNewOverlay>(
                   Share(ResearchLeagueNewContext{tour.Wait(tour.Get<IProgressService>().CurrentLeagueAsync())}), 3.0);
           }}}},
        {"Events",
         {{"EventInfoOverlay", [](Tour& tour) { tour.Open<EventInfoOverlay>(EventOf(tour, VisualType::Rare)); }},
          {"EventNewOverlay", [](Tour& tour) { tour.Open<EventNewOverlay>(EventOf(tour, VisualType::Rare), 2.0); }},
          {"CollectableRewardOverlay",
           [](Tour& tour) { tour.Open<CollectableRewardOverlay>(Share(Collectable{CollectableType::Soft, 350})); }},
          {"FortuneWheelOverlay",
           [](Tour& tour) {
               const auto race = RaceResult::Builder(RaceOf(tour, 1)).Chain(Share(Chain{.RequiredPlace = 3})).Build();
               tour.Open<FortuneWheelOverlay>(Share(RaceRewardsContext{race}));
           }}}},
        {"Boxes",
         {{"BoxInfoOverlay", [](Tour& tour) { tour.Open<BoxInfoOverlay>(BoxOf(tour, "epicBox")); }},
          {"BoxLimitReachedOverlay", [](Tour& tour) { tour.Open<BoxLimitReachedOverlay>(); }},
          {"BoxLootRatesOverlay",
           [](Tour& tour) { tour.Open<BoxLootRatesOverlay>(Share(BoxLootRatesContext{BoxOf(tour, "epicBox")})); }},
          {"BoxSocketInfoOverlay",
           [](Tour& tour) {
               // The same builder supplies the socket that is saved and the one that the overlay
               // gets, so the player's data and the screen agree on the silver box. The player
               // needs at least one socket for this.
               BoxSocket::Builder socket(tour.Game.Me()->BoxSockets.front());
               socket.Box(BoxOf(tour, "silverBox"));
               // Only the first socket is exchanged. The list is saved as a whole, so the other
               // sockets have to be carried along.
               List<BoxSocket> sockets = tour.Game.Me()->BoxSockets;
               sockets.front() = socket.Build();
               tour.Save(tour.Me().BoxSockets(sockets));
               tour.Open<BoxSocketInfoOverlay>(Share(BoxSocketInfoContext{socket.Build()}));
           }},
          {"BoxResultOverlay",
           [](Tour& tour) {
               const auto box = tour.Wait(tour.Get<IBoxesService>().ApplyAsync(BoxOf(tour, "epicBox")));
               // Started and not waited for, so that the stop can go on looking and tapping while
               // the opening is under way.
               Start(tour.Get<IBoxesUiService>().OpenAsync(
                   BoxResultContext::Builder().Result(box).SourceType(BoxSourceType::Store).Build(),
                   Lumo::OpenType::Stack));
               tour.Game.World.Seconds(2);
               tour.See("BoxResultOverlay");
               // Taps through the opening until no overlay is left, but at most eleven times, so a
               // screen that never closes can't hold up the test. The pictures after the first get
               // the step as a suffix, such as BoxResultOverlay_3, and with that See no longer
               // asks for an open overlay of that name.
               for (int step = 1; step < 12 && !tour.Ui().Overlays().empty(); ++step) {
                   // When there are items to choose from, the first one is tapped, otherwise a
                   // fixed point of the screen. Each tap is followed by one and a half seconds for
                   // the animation.
                   if (FindByName("item0"))
                       tour.Tap("item0", 1.5);
                   else
                       tour.Tap(Vector2{562.0f, 1218.0f}, 1.5);
                   // Asked again, because the tap just made may have closed the last overlay, and
                   // then there is nothing left to look at.
                   if (!tour.Ui().Overlays().empty()) tour.See("BoxResultOverlay_" + std::to_string(step));
               }
           }}}},
        {"Garage",
         {{"CarInfoOverlay", [](Tour& tour) { tour.Open<CarInfoOverlay>(CarOf(tour, "snowcat")); }},
          {"CarLevelUpOverlay",
           [](Tour& tour) {
               const Shared<Car> car = tour.Wait(tour.Get<ICarService>().SelectedAsync());
               tour.Open<CarLevelUpOverlay>(Share(CarLevelUpContext{.Car = car}));
               // The same overlay comes a second time for a locked car, so the first one has to go
               // before.
               tour.CloseAll();
               // Opened through the UI service and seen by hand, so that this picture gets a name
               // of its own and doesn't replace the one of the unlocked car.
               tour.Wait(tour.Ui().OpenOverlayAsync<CarLevelUpOverlay>(
                   Share(CarLevelUpContext{.Car = CarOf(tour, "spider"), .IsLocked = true})));
               tour.Game.World.Seconds(1);
               tour.See("CarLevelUpOverlay_locked");
           }},
          {"CarLevelUpResultOverlay",
           [](Tour& tour) {
               auto& cars = tour.Get<ICarService>();
               const Shared<Car> car = tour.Wait(cars.SelectedAsync());
               const auto level = tour.Wait(cars.DescribeLevelAsync(car));
               // Shows the step to the level after the current one. The selected car must
               // therefore have a next level, as it is read without a check.
               tour.Open<CarLevelUpResultOverlay>(
                   Share(CarLevelUpResultContext{car, level,
                                                 Share(CarLevelUpResult{.Id = car->Id, .Level = level->Next->Level})}),
                   4.0);
           }},
          {"CarResearchResultOverlay",
           [](Tour& tour) { tour.Open<CarResearchResultOverlay>(Share(CarResearchResultContext{"roadster"}), 4.0); }},
          {"CarRewardOverlay",
           [](Tour& tour) {
               const Shared<Car> car = tour.Wait(tour.Get<ICarService>().SelectedAsync());
               // Passes the count before and after, here five more than the player has. Nothing is
               // saved, so the car itself keeps its count.
               tour.Open<CarRewardOverlay>(Share(CarRewardResult{car, true, car->Count, car->Count + 5}), 3.0);
           }},
          {"PilotUpgradeResultOverlay",
           [](Tour& tour) {
               const Shared<Pilot> pilot = tour.Game.Me()->Pilot;
               // The overlay gets the pilot before and after the upgrade. The second is built from
               // the first with 6 more for Plain and 2 more for Icy, and the player's own pilot
               // stays as it is.
               tour.Open<PilotUpgradeResultOverlay>(
                   Share(PilotUpgradeResultContext{
                       pilot, Pilot::Builder(pilot).Plain(pilot->Plain + 6).Icy(pilot->Icy + 2).Build()}),
                   4.0);
           }}}},
        {"Shop",
         {{"ShopApplyBoxOverlay",
           [](Tour& tour) {
               tour.Open<ShopApplyBoxOverlay>(
                   Share(ShopApplyBoxContext{{CollectableType::Hard, 60}, BoxOf(tour, "legendaryBox"), nullptr}));
           }},
          {"ShopApplyCarOverlay",
           [](Tour& tour) {
               tour.Open<ShopApplyCarOverlay>(
                   Share(ShopApplyCarContext{{CollectableType::Soft, 400}, CarOf(tour, "badger"), true, 8}));
           }},
          {"ShopApplyPurchaseOverlay",
           [](Tour& tour) {
               tour.Open<ShopApplyPurchaseOverlay>(
                   Share(ShopApplyPurchaseContext{ProductOf(tour, "tickets1"), nullptr}));
           }},
          {"ShopKeysOfferOverlay", [](Tour& tour) { tour.Open<ShopKeysOfferOverlay>(Share(NotEnoughContext{1})); }},
          {"ShopNitroPurchaseOverlay", [](Tour& tour) { tour.Open<ShopNitroPurchaseOverlay>(); }},
          {"ShopTripleOfferOverlay",
           [](Tour& tour) { tour.Open<ShopTripleOfferOverlay>(Share(NotEnoughContext{50})); }},
          {"DefaultOfferOverlay",
           [](Tour& tour) {
               const auto offer = ProductExtensions::ApplyDynamics(*ProductOf(tour, "epicCar1"), "snowcat");
               tour.Open<DefaultOfferOverlay>(Share(DefaultOfferContext{offer, DisplayType::Entry}));
           }},
          {"ShopOfferInfoOverlay",
           [](Tour& tour) {
               tour.Open<ShopOfferInfoOverlay>(
                   ProductExtensions::ApplyDynamics(*ProductOf(tour, "epicCar1"), "snowcat"));
           }}}},
        {"Missing",
         {{"NotEnoughHardOverlay", [](Tour& tour) { tour.Open<NotEnoughHardOverlay>(Share(NotEnoughContext{50})); }},
          {"NotEnoughSoftOverlay", [](Tour& tour) { tour.Open<NotEnoughSoftOverlay>(Share(NotEnoughContext{500})); }},
          {"NotEnoughTicketsOverlay",
           [](Tour& tour) {
               // The tickets are taken away before the overlay opens, so that the player's data
               // fit what it says. They stay at 0 for the rest of the group.
               Hold(tour, CollectableType::Tickets, 0);
               tour.Open<NotEnoughTicketsOverlay>();
           }},
          {"NotEnoughDumbbellsOverlay", [](Tour& tour) { tour.Open<NotEnoughDumbbellsOverlay>(); }},
          {"NotEnoughSimpleDiceOverlay", [](Tour& tour) { tour.Open<NotEnoughSimpleDiceOverlay>(); }},
          {"NotEnoughMagicDiceOverlay", [](Tour& tour) { tour.Open<NotEnoughMagicDiceOverlay>(); }}}},
        {"Games",
         {{"DiceGameOverlay", [](Tour& tour) { tour.Open<DiceGameOverlay>(Share(DiceGameContext{}), 1.5); }},
          {"DiceInfoOverlay", [](Tour& tour) { tour.Open<DiceInfoOverlay>(); }},
          {"MagicDiceOverlay", [](Tour& tour) { tour.Open<MagicDiceOverlay>(); }},
          {"DicePitStopOverlay", [](Tour& tour) { tour.Open<DicePitStopOverlay>(); }},
          {"DiceRewardsOverlay",
           [](Tour& tour) {
               // Wraps a single type and amount in the kind of reward that the context takes.
               const auto reward = [](CollectableType type, int amount) {
                   return Tavren::Models::DiceReward::Builder().Collectable(Collectable{type, amount}).Build();
               };
               tour.Open<DiceRewardsOverlay>(
                   Share(DiceRewardsContext{{reward(CollectableType::Soft, 250), reward(CollectableType::Keys, 2)}}),
                   3.0);
           }},
          {"RouletteOverlay",
           [](Tour& tour) {
               // The overlay gets the items that the service lists for this player, so the wheel
               // isn't filled by hand.
               const auto items = tour.Wait(tour.Get<IRouletteService>().ListAsync());
               tour.Open<RouletteOverlay>(Share(RouletteContext{items}));
           }},
          {"RouletteInfoOverlay", [](Tour& tour) { tour.Open<RouletteInfoOverlay>(); }},
          {"RouletteLootRatesOverlay", [](Tour& tour) { tour.Open<RouletteLootRatesOverlay>(); }}}},
        {"Hunt",
         {{"HuntIdolOverlay", [](Tour& tour) { tour.Open<HuntIdolOverlay>(); }},
          {"HuntChoiceOverlay",
           [](Tour& tour) {
               // The player has exactly three keys from here on, whatever the thirty days have
               // left, and this has to be saved before the hunt opens.
               Hold(tour, CollectableType::Keys, 3);
               // A new place, as if the third idol had been found.
               tour.Save(tour.Me().HuntIndex(
                   HuntIndex::Builder(tour.Game.Me()->HuntIndex).IdolsCount(3).StepCompleted(true).Build()));
               const auto hunt = tour.Open<HuntIdolOverlay>();
               // A copy, since the taps in the loop may replace the player's index while its
               // sockets are still being walked through.
               const HuntIndex index = *tour.Game.Me()->HuntIndex;
               // Looks for the socket whose box is the one with the idol and taps it by its object
               // name: if that is the socket at position 4, the tap goes to "s4". The idol is thus
               // found at once, without trying the others.
               for (std::size_t i = 0; i < index.Sockets.size(); ++i)
                   if (index.Sockets[i]->Result->Box->Id == index.IdolBoxKey) tour.Tap("s" + std::to_string(i));
               // Waits for the overlay itself and not for a fixed time, because it comes by way of
               // the tap. The second that follows lets it finish appearing.
               tour.Game.World.RunUntil([] { return !FindEverywhere<HuntChoiceOverlay>().empty(); });
               tour.Game.World.Seconds(1);
               tour.See("HuntChoiceOverlay");
               // The choice leads on to the rewards, so this one stop also sees
               // HuntRewardsOverlay. The next stop has nothing to visit for that reason.
               tour.Tap("item0");
               tour.Game.World.RunUntil([] { return !FindEverywhere<HuntRewardsOverlay>().empty(); });
               tour.Game.World.Seconds(2);
               tour.See("HuntRewardsOverlay");
           }},
          {"HuntRewardsOverlay", {}},
          {"HuntInfoOverlay", [](Tour& tour) { tour.Open<HuntInfoOverlay>(); }},
          {"HuntOverlay",
           [](Tour& tour) {
               // Changes the settings in place, in the parameters that the service hands out, and
               // not in a copy. The type then holds for the rest of this game, which is why this
               // stop stands at the end of its group.
               const auto& settings = ParamsOf(tour.Get<Lumo::IParamsService>())->Hunts->Settings;
               const_cast<HuntSettings&>(*settings).Type = HuntType::Keys;
               // An empty index replaces what the hunt before has left, so the screen starts from
               // the beginning.
               tour.Save(tour.Me().HuntIndex(HuntIndex::Builder().Build()));
               tour.Open<HuntOverlay>();
           }}}},
        {"Race",
         {{"RacePreviewOverlay",
           [](Tour& tour) {
               // Goes the way of the player, with a tap on the button of the page, and not through
               // Open. No other overlay may lie above the button then, which the CloseAll after
               // the stop before takes care of.
               tour.Game.Finger.Tap("_playButton");
               tour.Game.World.RunUntil([] { return !FindEverywhere<RacePreviewOverlay>().empty(); });
               tour.Game.World.Seconds(1);
               tour.See("RacePreviewOverlay");
           }},
          {"LowMetaScoreOverlay",
           [](Tour& tour) { tour.Open<LowMetaScoreOverlay>(Share(LowMetaScoreContext{80, 140})); }},
          {"MatchmakingOverlay",
           [](Tour& tour) {
               const Shared<RaceResult> race = RaceOf(tour, 2);
               // Opened directly, because the moment for the picture depends on what the counter
               // shows and not on a time after opening.
               tour.Wait(
                   tour.Ui().OpenOverlayAsync<MatchmakingOverlay>(Share(MatchmakingContext{race, race->Race->Track})));
               // It closes by itself a moment after the last one has come.
               const Text& count = *FindByName("_playersNumberText")->Get<Text>();
               // The counter has to reach six of six, so this wait ends only with a race of six.
               tour.Game.World.RunUntil([&] { return count.Content() == "6/6"; });
               tour.Game.World.Seconds(0.1);
               tour.See("MatchmakingOverlay");
           }},
          {"RaceResultOverlay",
           [](Tour& tour) {
               const Shared<RaceResult> race = RaceOf(tour, 2);
               // Places count from 0 here and the race was made with the player in second place,
               // so place 1 marks the player. The number beside it grows by 1.3 from one to the
               // next: 83.4 for the winner, 84.7 for the player, 86.0 for the third.
               List<CarRenderResultContext> cars;
               for (int place = 0; place < int(race->Subjects.size()); ++place)
                   cars.push_back(Share(CarRenderResultContext{place == 1, place, 83.4f + 1.3f * float(place),
                                                               race->Subjects[std::size_t(place)]}));
               Subject<CarRenderResultContext> finishes;
               tour.Open<RaceResultOverlay>(Share(RaceResultContext{race, &finishes, cars}), 5.0);
               // The overlay holds a pointer to finishes, which ends with this function. It has to
               // be closed here, as the CloseAll of the test would come too late.
               tour.CloseAll();
           }},
          {"RaceRewardsWinOverlay",
           [](Tour& tour) { tour.Open<RaceRewardsWinOverlay>(Share(RaceRewardsContext{RaceOf(tour, 1)}), 3.0); }},
          {"RaceRewardsLoseOverlay",
           [](Tour& tour) { tour.Open<RaceRewardsLoseOverlay>(Share(RaceRewardsContext{RaceOf(tour, 5)}), 3.0); }},
          {"RaceRewardsEventOverlay",
           [](Tour& tour) {
               // The event is taken from the player's sockets, while its reward is an empty one.
               // The result is then attached to a race that the player has won.
               const auto event =
                   Share(EventResult{.Socket = EventOf(tour, VisualType::Rare), .Reward = Share(EventReward{})});
               tour.Open<RaceRewardsEventOverlay>(
                   Share(RaceRewardsContext{RaceResult::Builder(RaceOf(tour, 1)).EventResult(event).Build()}), 3.0);
           }},
          {"RaceHintsOverlay",
           [](Tour& tour) {
               tour.Open<RaceHintsOverlay>(Share(RaceHintsContext{RaceHintType::Pilot, 80, 140, true}));
           }}}},
    };
    return groups;
}

// These names become the parameters of the Screens test, in the sorted order of the map.
std::vector<std::string> Names() {
    std::vector<std::string> names;
    for (const auto& [name, stops] : AllGroups())
        names.push_back(name);
    return names;
}

// Has no state of its own. The parameter is the name of a group, and as each test builds its own
// Tour, the groups can run in any order or in separate processes.
class Screens : public testing::TestWithParam<std::string> {};

TEST_P(Screens, LookRight) {
    Tour tour(GameRun::ThirtyDays());
    // Saved before the first stop, because the stops read the player as they find it. EventOf, for
    // one, throws if no socket has the type it looks for.
    tour.Save(tour.Me()
                  .EventsSocket(tour.Game.Event("luckyRide", {"simpledice:2"}).Build())
                  .DiceInfoOverlayShown(true)
                  .MetaScoreWarningDisabled(true));
    for (const Stop& stop : AllGroups().at(GetParam())) {
        // Adds the name of the screen to failures within this pass, also to those that the tour
        // reports from its own checks.
        SCOPED_TRACE(stop.Screen);
        // Calling an empty function would throw, so a stop without a visit goes straight to the
        // question below.
        if (stop.Visit) stop.Visit(tour);
        // Fails as well when See was called but found another overlay open, since it then returns
        // before noting the name. The stops after it still run.
        EXPECT_TRUE(tour.HasSeen(stop.Screen));
        // Leaves the next stop without open overlays and, on the way, tries the close button of
        // the topmost one.
        tour.CloseAll();
    }
}

// The group name serves as the name of the test, as in Screens.LookRight/Boxes. A new group may
// therefore have only letters, digits and underscores in its name, as GoogleTest asks for.
INSTANTIATE_TEST_SUITE_P(, Screens, testing::ValuesIn(Names()), [](const auto& name) { return name.param; });

// Where the first race begins, the only one with lessons.
TEST(FirstRace, LooksRight) {
    // Starts in the scene "Core" with default options, so there are no thirty days behind this
    // player. That is why these two overlays aren't stops of a group.
    Tour tour({}, "Core");
    tour.Game.World.Seconds(1.0);
    tour.See("TutorialOverlay");
    tour.Open<RacePauseOverlay>();
}

// Fails in both directions: for a template that no test shows and for a stop whose name has no
// template.
TEST(AllScreens, AreOnTheWay) {
    // The two that FirstRace sees. They have to be listed by hand, as they stand in no group.
    std::set<std::string> seen = {"TutorialOverlay", "RacePauseOverlay"};
    for (const auto& [name, stops] : AllGroups())
        for (const Stop& stop : stops)
            seen.insert(stop.Screen);
    std::set<std::string> existing;
    // The path is relative, so the tests have to be started from the folder that holds assets. The
    // stem is the file name without its last extension, and files that share one count once.
    for (const auto& file : std::filesystem::directory_iterator("assets/templates/Overlays"))
        existing.insert(file.path().stem());
    EXPECT_EQ(seen, existing);
}

}
