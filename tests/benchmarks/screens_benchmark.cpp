/*
 * Opens the tabs and overlays of the game one after another and prints a table of what each costs
 * the main thread. Screens gathers data from the running game's services and turns it into a list
 * of Ways, each a name with a function that opens one overlay. Tour takes such a function together
 * with one that closes the screen, opens it twice, watches and scrolls it in between, and keeps a
 * Row of figures. The benchmark clears the hub first, visits the tabs, then builds the list of
 * overlays and visits those, and writes the table last.
 */
#include <benchmark/benchmark.h>

#include <iomanip>
#include <iostream>
#include <thread>

#include "benchmarks/old_player.h"
#include "common/widgets/blocking_loading_overlay.h"
#include "engine/ui/scroll_view.h"
#include "framework/params_service.h"
#include "framework/ui_service.h"
#include "model/params.h"
#include "screens/boxes/box_limit_reached_overlay.h"
#include "screens/boxes/box_result_overlay.h"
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
#include "screens/hunts/hunt_overlay.h"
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
#include "screens/tutorial/tutorial_overlay.h"
#include "services/boxes/boxes_service.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/progress/progress_service.h"
#include "services/race/race_service.h"
#include "services/roulette/roulette_service.h"
#include "services/tracks/tracks_service.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tavren::Services;
using namespace Tavren::Ui;

namespace {

// Open can be called again and again and starts a new task each time, which the tour relies on, as
// it opens each screen twice.
struct Way {
    std::string Name;
    std::function<Task<>()> Open;
};

// Every screen that lies over the hub or a race, with what this player would see in it.
class Screens {
public:
    // Reads the results of service tasks directly, without stepping the game in between, so it is
    // to be built once the hub has been reached and the services can answer.
    explicit Screens(GameRun& game) : _game(game) {
        const Shared<ParamsWrapper> params = game.Get<Lumo::IParamsService>().Current<ParamsWrapper>();
        const Shared<Car> car = game.Get<ICarService>().SelectedAsync().Result();
        const Shared<Pilot> pilot = game.Get<IPilotService>().CurrentAsync().Result();
        const Shared<Track> track = game.Get<ITracksService>().CurrentTrackAsync().Result();
        const List<EventSocket> events = game.Get<IEventsService>().ListActiveAsync(true).Result();
        const List<BoxSocket> sockets = game.Get<IBoxesService>().ListSocketsAsync().Result();
        const List<League> leagues = game.Get<IProgressService>().ListLeaguesAsync().Result();
        const Shared<Box> box = params->Boxes->Boxes.back();
        // Rolled through the service, so that BoxResultOverlay below gets a result that belongs to
        // this box and not a made-up one.
        const Shared<BoxResult> rolled = game.Get<IBoxesService>().ApplyAsync(box).Result();
        const Shared<RaceResult> race =
            game.Get<IRaceService>().SimulateAsync(Share(RaceBase{pilot, car, track, nullptr, false})).Result();
        const Shared<CarRewardResult> cards = Share(CarRewardResult{car, true, 3, 9});
        // The store needs at least one product with the tag Offer and one with Boxes, since both
        // search results are dereferenced without a check.
        const Shared<Product> product = *std::ranges::find_if(
            params->Store->Products, [](const auto& one) { return ProductExtensions::Has(*one, {TagType::Offer}); });
        const Shared<Product> boxProduct = *std::ranges::find_if(
            params->Store->Products, [](const auto& one) { return ProductExtensions::Has(*one, {TagType::Boxes}); });
        const Collectable price(CollectableType::Hard, 120);

        // These overlays name no arguments, so the Add without parameters makes default ones for
        // each.
        Add<SettingsOverlay, ChangeNameOverlay, DeleteAccountOverlay, RateUsOverlay, BlockingLoadingOverlay>();
        Add<BoxLimitReachedOverlay>();
        Add<BoxInfoOverlay>(box);
        Add<BoxLootRatesOverlay>(Share(BoxLootRatesContext{box}));
        Add<BoxSocketInfoOverlay>(Share(BoxSocketInfoContext{sockets.at(0)}));
        Add<BoxResultOverlay>(BoxResultContext::Builder().Result(rolled).PersistRewards(false).Build());
        Add<CarInfoOverlay>(car);
        Add<CarLevelUpOverlay>(Share(CarLevelUpContext{.Car = car}));
        Add<CarLevelUpResultOverlay>(Share(CarLevelUpResultContext{
            car, game.Get<ICarService>().DescribeLevelAsync(car).Result(), Share(CarLevelUpResult{car->Id, 2})}));
        Add<CarRewardOverlay>(cards);
        Add<CarResearchResultOverlay>(Share(CarResearchResultContext{"shark"}));
        Add<PilotUpgradeResultOverlay>(Share(PilotUpgradeResultContext{pilot, pilot}));
        Add<EventInfoOverlay>(events.at(0));
        Add<EventNewOverlay>(events.at(0));
        Add<RacePreviewOverlay>(Share(RacePreviewResultContext{.Track = track}));
        Add<LowMetaScoreOverlay>(Share(LowMetaScoreContext{100, 200, nullptr}));
        Add<MatchmakingOverlay>(Share(MatchmakingContext{race, track, nullptr}));
        Add<RacePauseOverlay>();
        List<CarRenderResultContext> arrived;
        // ResultPlace is lowered by one for the context: the subject in place 1 gets 0, the one in
        // place 6 gets 5.
        for (const Shared<RaceSubject>& subject : race->Subjects)
            arrived.push_back(Share(CarRenderResultContext{subject->Type == RaceSubjectType::Player,
                                                           subject->ResultPlace - 1, 60.0f, subject}));
        // The context is given the address of _finishes, so this object has to outlive the
        // overlay.
        Add<RaceResultOverlay>(Share(RaceResultContext{race, &_finishes, arrived}));
        // The three overlays share one context object; each still gets an entry of its own in the
        // list.
        Add<RaceRewardsWinOverlay, RaceRewardsLoseOverlay, FortuneWheelOverlay>(Share(RaceRewardsContext{race}));
        Add<RaceHintsOverlay>(Share(RaceHintsContext{RaceHintType::Car, 100, 200, true}));
        Add<ResearchLeagueInfoOverlay>(Share(ResearchLeagueInfoContext{leagues.at(1)}));
        Add<ResearchLeagueNewOverlay>(Share(ResearchLeagueNewContext{leagues.at(1)}));
        Add<RouletteOverlay>(Share(RouletteContext{game.Get<IRouletteService>().ListAsync().Result()}));
        Add<RouletteInfoOverlay, RouletteLootRatesOverlay>();
        Add<CollectableRewardOverlay>(Share(price));
        Add<HuntOverlay, HuntIdolOverlay, HuntInfoOverlay>();
        Add<HuntRewardsOverlay>(Share(HuntRewardsContext{{price}, {cards}, {}}));
        Add<DiceGameOverlay>(Share(DiceGameContext{}));
        Add<DiceInfoOverlay, DicePitStopOverlay, MagicDiceOverlay>();
        Add<DiceRewardsOverlay>(Share(DiceRewardsContext{
            {Tavren::Models::DiceReward::Builder().Type(DiceRewardType::Collectable).Collectable(price).Build()}}));
        Add<DefaultOfferOverlay>(Share(DefaultOfferContext{product, DisplayType::Entry}));
        Add<ShopOfferInfoOverlay>(product);
        Add<ShopApplyBoxOverlay>(Share(ShopApplyBoxContext{price, box, boxProduct}));
        Add<ShopApplyCarOverlay>(Share(ShopApplyCarContext{price, car, true, 4}));
        Add<ShopApplyPurchaseOverlay>(Share(ShopApplyPurchaseContext{boxProduct, nullptr}));
        Add<NotEnoughHardOverlay, NotEnoughSoftOverlay, ShopKeysOfferOverlay, ShopTripleOfferOverlay>(
            Share(NotEnoughContext{50}));
        Add<NotEnoughDumbbellsOverlay, NotEnoughTicketsOverlay, NotEnoughSimpleDiceOverlay, NotEnoughMagicDiceOverlay,
            ShopNitroPurchaseOverlay>();
        Add<TutorialOverlay>(TutorialStepContext::Builder()
                                 .Step(TutorialStep::TapToSpin1)
                                 .OverlayType(TutorialOverlayType::Full)
                                 .NoticeType(TutorialNoticeType::Talk)
                                 .AreaType(TutorialAreaType::Full)
                                 .Build());
    }

    // The stored functions hold a pointer to this object, so it must not be copied or moved once
    // filled. They are also coroutines, which read their captures from the stored function and not
    // from their own frame, so an entry has to stay in place until its task is done.
    std::vector<Way> All;

private:
    // The overlay types are written out by the caller, and Args is deduced from the argument. The
    // fold appends one Way per type from left to right, so the order of the calls in the
    // constructor is the order of the visits.
    template <class... Overlays, class Args>
    void Add(Shared<Args> args) {
        (All.push_back(
             {ShortTypeName(typeid(Overlays)),
              [this, args]() -> Task<> { co_await _game.Get<Lumo::IUiService>().OpenOverlayAsync<Overlays>(args); }}),
         ...);
    }
    // Each type gets default-made arguments of its own Args type and then goes through the
    // overload above, one at a time.
    template <class... Overlays>
    void Add() {
        (Add<Overlays>(std::make_shared<const typename Overlays::Args>()), ...);
    }

    GameRun& _game;
    // Nothing in this class sends anything through it; it exists so that the race result context
    // has an address to take.
    Subject<CarRenderResultContext> _finishes;
};

// The figures of one screen, in milliseconds of the main thread's processor time, so waiting and
// the work of helper threads do not show in them.
struct Row {
    std::string Name;
    double First = 0.0;    // from the tap to the first picture
    double Again = 0.0;    // the same for the second time
    double Coming = 0.0;   // the slowest frame of the second after that
    double Moving = 0.0;   // the slowest but one of a hundred frames, while it comes and is scrolled through
    double Resting = 0.0;  // a frame when all is done
};

// Picks the value at a share of the sorted list, rounding the index down: 100 values and 0.5 give
// index 49, while 121 values and 0.99 give index 118, the third slowest. The list is taken as a
// copy, so the caller's keeps its order, and an empty one gives 0.
double Sorted(std::vector<double> values, double share) {
    std::ranges::sort(values);
    return values.empty() ? 0.0 : values[std::size_t(double(values.size() - 1) * share)];
}

// Rows pile up in the order of the visits until Write prints them. The player is held by reference
// and has to outlive the tour.
class Tour {
public:
    explicit Tour(OldPlayer& player) : _player(player) {}

    // Calls open and close twice each. The close function has to bring the game back to where it
    // was, as the second opening and the next visit start from there.
    void Visit(const std::string& name, const std::function<Task<>()>& open, const std::function<void()>& close) {
        Row row{name};
        row.First = Open(open);
        std::vector<double> moving = Watch(60);
        // Taken before Scroll appends its frames to the same list, so Coming covers just the 60
        // frames after the opening, while Moving covers the scrolling too.
        row.Coming = std::ranges::max(moving);
        Scroll(moving);
        // Three seconds go by unmeasured so that movement can die down; the median of the next
        // hundred frames then stands for the screen at rest.
        _player.Game.World.Seconds(3.0);
        row.Resting = Sorted(Watch(100), 0.5);
        row.Moving = Sorted(moving, 0.99);
        close();
        // What the first opening loaded or built and the game still keeps is not paid for again,
        // so the gap between First and Again shows the cost of the first time.
        row.Again = Open(open);
        _player.Game.World.Seconds(1.0);
        close();
        Rows.push_back(row);
    }
    // The width holds for the next value alone and is repeated for each cell, whereas the fixed
    // notation with two decimals stays set on the stream afterwards.
    void Write(std::ostream& out) const {
        out << std::left << std::setw(30) << "milliseconds" << std::right << std::setw(9) << "first" << std::setw(9)
            << "again" << std::setw(9) << "coming" << std::setw(9) << "moving" << std::setw(9) << "at rest" << '\n'
            << std::fixed << std::setprecision(2);
        for (const Row& row : Rows)
            out << std::left << std::setw(30) << row.Name << std::right << std::setw(9) << row.First << std::setw(9)
                << row.Again << std::setw(9) << row.Coming << std::setw(9) << row.Moving << std::setw(9) << row.Resting
                << '\n';
    }

    std::vector<Row> Rows;

private:
    // Start does not wait for the task to end, so this covers launching it and the one frame
    // after. Work that the screen puts off to later frames shows up in Watch instead.
    double Open(const std::function<Task<>()>& open) {
        const Work before = Work::Done();
        Start(open());
        _player.Game.World.Frames();
        return (Work::Done() - before).Main;
    }
    // Gives one figure per frame instead of a sum, so that a single slow frame stays visible among
    // quick ones.
    std::vector<double> Watch(int frames) {
        std::vector<double> work;
        for (int i = 0; i < frames; ++i) {
            const Work before = Work::Done();
            _player.Game.World.Frames();
            work.push_back((Work::Done() - before).Main);
        }
        return work;
    }
    // Takes each active list from 1 to 0 on both axes in 61 positions, one frame apiece: step 15
    // sets 0.75. A screen without such a list adds nothing, and Moving then rests on the first 60
    // frames, of which 0.99 picks the second slowest.
    void Scroll(std::vector<double>& work) {
        for (ScrollView* list : FindEverywhere<ScrollView>()) {
            if (!list->IsActiveAndEnabled()) continue;
            for (int step = 0; step <= 60; ++step) {
                list->SetNormalizedPosition(Vector2{1.0f, 1.0f} * (1.0f - float(step) / 60.0f));
                // One frame at a time, so that the pause below falls between two measurements and
                // not inside one.
                std::ranges::copy(Watch(1), std::back_inserter(work));
                // For what others do meanwhile, as in the game.
                std::this_thread::sleep_for(std::chrono::milliseconds(15));
            }
        }
    }

    OldPlayer& _player;
};

// Writes what opening each screen costs, and its frames.
void OpenEveryScreen(benchmark::State& state) {
    for (auto _ : state) {
        OldPlayer player;
        player.ReachTheHub();
        player.Game.World.Seconds(2.0);
        auto& ui = player.Game.Get<Lumo::IUiService>();
        // Goes on for half a second after the closing is done, so that what is left of the old
        // screen does not weigh on the next measurement.
        const auto closeAll = [&] {
            player.Game.World.Until(ui.CloseAsync());
            player.Game.World.Seconds(0.5);
        };
        // Clears whatever came up on the way to the hub, so that the first visit starts without
        // anything lying over it.
        closeAll();
        Tour tour(player);
        auto& tabs = player.Game.Get<ITabsService>();
        // Tabs are no overlays, so closing alone does not leave them: their close function also
        // selects the hub again.
        for (const TabType tab : {TabType::Shop, TabType::Pilot, TabType::Garage, TabType::Research, TabType::Events})
            tour.Visit(
                std::string(EnumText(tab)), [&] { return tabs.SelectAsync({.Type = tab}); },
                [&] {
                    closeAll();
                    player.Select(TabType::Hub);
                    player.Game.World.Seconds(0.5);
                    // Clears anything that came up on the return to the hub, which would otherwise
                    // be measured along with the next screen.
                    closeAll();
                });
        // Stays alive until the end of the iteration, as the functions in its list point back to
        // it. It is declared after player and so destroyed before the game that it refers to.
        Screens screens(player.Game);
        for (const Way& screen : screens.All)
            tour.Visit(screen.Name, screen.Open, closeAll);
        tour.Write(std::cout);
    }
}
// The single iteration covers the whole tour with its waits and pauses, so the time reported for
// the benchmark says little about any screen; the printed table holds the figures to compare.
BENCHMARK(OpenEveryScreen)->Unit(benchmark::kSecond)->Iterations(1);

}
