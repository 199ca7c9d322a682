#include <gmock/gmock.h>

#include "common/amount_color.h"
#include "engine/draw/frame_output.h"
#include "engine/stage/mesh_renderer.h"
#include "engine/ui/canvas.h"
#include "model/box.h"
#include "model/box_result.h"
#include "model/pilot.h"
#include "model/tutorial.h"
#include "race_engine/car/car_object_behaviour.h"
#include "screens/buying/not_enough_soft_overlay.h"
#include "screens/garage/car_info_overlay.h"
#include "screens/garage/car_level_up_overlay.h"
#include "screens/garage/car_view_behaviour.h"
#include "screens/garage/garage_behaviour.h"
#include "screens/garage/pilot_behaviour.h"
#include "screens/rewards/car_level_up_result_overlay.h"
#include "screens/rewards/car_reward_overlay.h"
#include "screens/rewards/pilot_upgrade_result_overlay.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/progress/activity_service.h"
#include "support/garage_world.h"
#include "support/picture.h"

using namespace Tavren::Models;
using namespace Tavren::Services;
using namespace Tavren::Ui;

namespace {

struct CarCards : testing::Test {
    GarageWorld Garage;
};

TEST_F(CarCards, ShowWhatTheirListAsksFor) {
    Garage.Become("month");
    Engine::SceneObject& screen =
        Garage.Show(R"(<GridLayout name="cards" anchors="stretch" cell="300 380" spacing="40" columns="3">
      <CarViewBehaviour name="plain" template="garage/CarView"/><CarViewBehaviour name="progress" template="garage/CarView"/>
      <CarViewBehaviour name="top" template="garage/CarView"/><CarViewBehaviour name="locked" template="garage/CarView"/>
      <CarViewBehaviour name="best" template="garage/CarView"/><CarViewBehaviour name="ready" template="garage/CarView"/>
      <CarViewBehaviour name="selected" template="garage/CarView"/><CarViewBehaviour name="available" template="garage/CarView"/>
    </GridLayout>)");
    const auto card = [&](const char* name) -> CarViewBehaviour& {
        return *screen.Child("cards")->Child(name)->Get<CarViewBehaviour>();
    };
    const List<CarLevel>& levels = Garage.Params.Params->Cars->Levels;
    const auto car = [](const char* id, int level, int count) {
        return Car::Builder().Id(id).Level(level).Count(count).Build();
    };
    const int needed = CarExtensions::FindLevel(levels, "badger", 4)->RequiresCount;
    card("plain").Render(car("pepper", 2, 3), {.IsNew = true});
    card("progress").Render(car("badger", 3, needed - 1), {.ShowLevelProgress = true});
    card("top").Render(car("shark", CarExtensions::Max(levels, "shark"), 90), {.ShowLevelProgress = true});
    card("locked").Render(car("spider", 1, 0), {.ShowLevelProgress = true, .IsRecommended = true, .IsLocked = true});
    card("best").Render(car("husky", 1, 0), {.IsRecommended = true, .ShowOnlyLevelUpIndicator = true});
    card("ready").Render(car("badger", 3, needed), {.ShowOnlyLevelUpIndicator = true});
    card("selected").Render(car("duck", 1, 5), {.ShowLevelProgress = true});
    card("selected").SetSelected(true);
    card("available").Render(car("moto", 1, 5), {.ShowLevelProgress = true});
    card("available").RenderAvailable(true);
    Garage.World.Seconds(0.2);
    SavePicture(Garage.World.World(), "car_cards");

    const auto shown = [&](const char* name, const char* part) {
        return Garage.Finger.Find(std::string(name) + "/" + part).IsActive();
    };
    EXPECT_TRUE(shown("ready", "_upgradeArrowObject"));
    EXPECT_TRUE(card("best").Recommended());
    EXPECT_FALSE(card("locked").Recommended());

    std::vector<std::string> heard;
    for (const char* name : {"plain", "locked", "selected"}) {
        card(name).ActionListener().Subscribe([&](const Shared<Car>& one) { heard.push_back("use " + one->Id); });
        card(name).LockedListener().Subscribe([&](const Shared<Car>& one) { heard.push_back("find " + one->Id); });
    }
    Garage.Finger.Tap("plain");
    Garage.Finger.Tap("locked");
    EXPECT_NE(Garage.Finger.WhyNot("selected"), "");
    card("selected").SetSelected(false);
    Garage.Finger.Tap("selected");
    EXPECT_THAT(heard, testing::ElementsAre("use pepper", "find spider", "use duck"));
}

struct GarageScreens : testing::Test {
    GarageWorld Garage;

    GarageScreens() { Garage.Become("month"); }
    std::string TextOf(const char* name) { return Garage.Finger.Find(name).Get<Engine::Text>()->Content(); }
    bool IsShown(const char* name) {
        const Engine::SceneObject* object = Engine::FindByName(name);
        return object && object->IsActive();
    }
    const CarLevel& NextOf(const Car& car) {
        return *CarExtensions::FindLevel(Garage.Params.Params->Cars->Levels, car.Id, car.Level + 1);
    }
    void SetCoins(int coins) {
        Garage.Save(Properties::Builder(Garage.Me()).Collectables({{CollectableType::Soft, coins}}));
    }
    int Coins() { return Garage.Me()->Collectables.Safe(CollectableType::Soft); }
    template <class T>
    T& Top() {
        return *Engine::FindEverywhere<T>().at(0);
    }
};

TEST_F(GarageScreens, ALevelCostsAllItsCardsAndCoins) {
    const Shared<Car> car = Garage.Find("badger");
    const CarLevel& next = NextOf(*car);
    Garage.Own(car->Id, car->Level, next.RequiresCount);
    SetCoins(next.LevelUpSoftCost - 1);
    Garage.Show("<GarageBehaviour template='garage/GaragePage'/>");
    const std::string boost = TextOf("carInfo/_boostValueText");
    Garage.Finger.Tap("_levelUpView");
    Garage.World.Seconds(0.5);
    EXPECT_EQ(Garage.Finger.Find("_levelUpButtonText").Get<Engine::Text>()->Color(), AmountColor(false));
    Garage.Finger.Tap("_levelUpButton");
    Garage.World.Seconds(0.5);
    EXPECT_EQ(Garage.Find("badger")->Level, car->Level);
    EXPECT_EQ(TextOf("_needText"), "1 more needed");

    // The prompt brings the missing coin, and says so twice.
    auto& prompt = static_cast<Engine::Subject<Engine::Unit>&>(Top<NotEnoughSoftOverlay>().AdRewardReceivedListener());
    prompt.Emit({});
    EXPECT_EQ(Garage.Find("badger")->Level, car->Level);
    SetCoins(next.LevelUpSoftCost);
    prompt.Emit({});
    SetCoins(100000);
    prompt.Emit({});
    Garage.World.Until(Top<NotEnoughSoftOverlay>().CloseAsync());
    EXPECT_EQ(Garage.Find("badger")->Level, car->Level + 1);
    EXPECT_EQ(Garage.Find("badger")->Count, 0);
    EXPECT_EQ(Coins(), 100000);

    Garage.World.Seconds(3);
    EXPECT_TRUE(Engine::FindEverywhere<CarLevelUpOverlay>().empty());
    EXPECT_EQ(TextOf("_progressPrevValueText"), boost);
    EXPECT_NE(TextOf("_progressNextValueText"), boost);
    EXPECT_EQ(TextOf("_playableDirector/_carLevelSlider/_text"),
              "0/" + std::to_string(NextOf(*Garage.Find("badger")).RequiresCount));
    Garage.Finger.Tap("_actionButton");
    Garage.World.Seconds(1);
    EXPECT_EQ(TextOf("_levelText"), "LEVEL " + std::to_string(car->Level + 1));
    EXPECT_NE(TextOf("carInfo/_boostValueText"), boost);
}

TEST_F(GarageScreens, TwoQuickTapsBuyOneLevel) {
    const Shared<Car> car = Garage.Find("badger");
    Garage.Own(car->Id, car->Level, 5000);
    SetCoins(100000);
    CarLevelUpOverlay& overlay = *Garage.Open<CarLevelUpOverlay>(CarLevelUpContext{.Car = Garage.Find("badger")});
    overlay.LevelUpButton().Click();
    overlay.LevelUpButton().Click();
    Garage.World.Seconds(0.5);
    EXPECT_EQ(Garage.Find("badger")->Level, car->Level + 1);
    EXPECT_EQ(Coins(), 100000 - NextOf(*car).LevelUpSoftCost);
}

TEST_F(GarageScreens, ALockedCarsPageKeepsItsNumbers) {
    Garage.Show("<CarInfoView name='selected' template='garage/CarInfo'/>");
    Garage.Open<CarLevelUpOverlay>(CarLevelUpContext{.Car = Garage.Find("ferry"), .IsLocked = true});
    const std::string boost = TextOf("_carInfo/_boostValueText");
    EXPECT_NE(boost, TextOf("selected/_boostValueText"));
    auto& activities = Garage.Get<IActivityService>();
    const auto timer = Garage.World.Until(activities.ScheduleAsync<BoxOpenRequest>(
        ActivityType::OpenBox, ActivityPriorityType::High, Engine::Duration::FromSeconds(1), Share(BoxOpenRequest{})));
    Garage.World.Until(activities.CompleteAsync(timer->Id));
    Garage.World.Frames(2);
    EXPECT_EQ(TextOf("_carInfo/_boostValueText"), boost);
    // One that was given none goes with the player's choice.
    const std::string before = TextOf("selected/_titleText");
    Garage.World.Until(Garage.Get<ICarService>().SelectAsync("pepper"));
    EXPECT_NE(TextOf("selected/_titleText"), before);
}

TEST_F(GarageScreens, ChoosingACar) {
    GarageBehaviour& page = *Garage.Show("<GarageBehaviour name='page' template='garage/GaragePage'/>")
                                 .Child("page")
                                 ->Get<GarageBehaviour>();
    std::vector<std::pair<bool, GradeType>> order;
    const std::size_t owned = Garage.Me()->Cars.size();
    const auto cards = Garage.Finger.Find("_content").FindAll<CarViewBehaviour>();
    ASSERT_EQ(cards.size(), 24u);
    for (std::size_t i = 0; i < cards.size(); ++i) {
        EXPECT_EQ(Garage.Finger.Find("_content").Children()[i], &cards[i]->Object());
        order.emplace_back(i >= owned, Garage.Get<ICarService>().GradeAsync(cards[i]->Car()).Result());
    }
    EXPECT_TRUE(std::ranges::is_sorted(order));

    Garage.Save(Properties::Builder(Garage.Me()).NewCars({"pepper"}));
    Tumble::CarObjectBehaviour* shown = &Top<Tumble::CarObjectBehaviour>();
    SetCoins(77);
    Garage.World.Frames(2);
    EXPECT_EQ(&Top<Tumble::CarObjectBehaviour>(), shown);  // a save is no reason to build the car anew
    Garage.Finger.Tap(*cards[0]);
    Garage.World.Frames(2);
    EXPECT_EQ(Garage.Me()->SelectedCarId, "pepper");
    EXPECT_TRUE(Garage.Me()->NewCars.empty());
    EXPECT_NE(&Top<Tumble::CarObjectBehaviour>(), shown);
    EXPECT_EQ(Engine::FindEverywhere<Tumble::CarObjectBehaviour>().size(), 1u);
    int changes = 0;
    page.ChangeCarListener().Subscribe([&] { ++changes; });
    EXPECT_EQ(changes, 1);

    cards.back()->ActionButton().Click();
    Garage.World.Seconds(0.3);
    int visits = 0;
    page.ListView().GoToShopListener().Subscribe([&] { ++visits; });
    Garage.Finger.Tap("_lockedActionButton");
    Garage.World.Seconds(0.3);
    EXPECT_EQ(visits, 1);
}

TEST_F(GarageScreens, ACarTurnsUnderTheFingerAndTheNextOneShowsItsBestSide) {
    Garage.Show("<GarageBehaviour template='garage/GaragePage'/>");
    Garage.World.Frames(2);
    const auto turned = [&] {
        const Engine::SceneObject& podium = *Top<Tumble::CarObjectBehaviour>().Object().Parent();
        return std::remainder(podium.LocalRotation().EulerAngles().Y, 360.0f);
    };
    Garage.Finger.DragBy("carLayout", {300.0f, 0.0f});
    const float before = turned();
    EXPECT_NEAR(before, -70.0f, 10.0f);
    const Shared<Car> car = Garage.Get<ICarService>().SelectedAsync().Result();
    Garage.Own(car->Id, car->Level + 1, 0);
    Garage.World.Frames(2);
    EXPECT_EQ(turned(), before);
    Garage.Finger.Tap(*Garage.Finger.Find("_content").FindAll<CarViewBehaviour>()[0]);
    Garage.World.Frames(2);
    EXPECT_EQ(turned(), 0.0f);
}

TEST_F(GarageScreens, AHighCarKeepsItsSizeHoweverItIsTurned) {
    Garage.Become("all");
    Garage.Get<ICarService>().SelectAsync("revenant").Result();
    Garage.Show("<GarageBehaviour template='garage/GaragePage'/>");
    Garage.World.Frames(2);
    const auto size = [&] { return Top<Tumble::CarObjectBehaviour>().Object().Parent()->LocalScale().Y; };
    const float before = size();
    EXPECT_LT(before, 1.0f);
    Garage.Finger.DragBy("carLayout", {300.0f, 0.0f});
    Garage.Own("revenant", 3, 0);
    Garage.World.Frames(2);
    EXPECT_EQ(size(), before);
}

TEST_F(GarageScreens, CarsBesideTheCanvasAreOutOfReachBehindAPopup) {
    Garage.Become("all");
    Garage.Show("<GarageBehaviour template='garage/GaragePage'/>");
    Garage.World.Seconds(0.5);
    // In a window that is wide enough this one is seen.
    const auto cards = Garage.Finger.Find("_content").FindAll<CarViewBehaviour>();
    const auto beside = std::ranges::find_if(cards, [](const auto& card) {
        return Engine::Screen::PositionOf(card->Object()).X > Engine::Screen::Width() + 800.0f;
    });
    ASSERT_NE(beside, cards.end());
    const Engine::Vector2 place = Engine::Screen::PositionOf((*beside)->Object());
    const std::string before = Garage.Me()->SelectedCarId;
    const auto popup = Garage.Open<CarInfoOverlay>(*Garage.Find("badger"));
    Garage.Finger.Tap(place);
    Garage.World.Seconds(0.5);
    EXPECT_EQ(Garage.Me()->SelectedCarId, before);
    Garage.World.Until(popup->CloseAsync());
    Garage.World.Seconds(0.5);
    Garage.Finger.Tap(place);
    Garage.World.Seconds(0.5);
    EXPECT_EQ(Garage.Me()->SelectedCarId, (*beside)->Car()->Id);
}

TEST_F(GarageScreens, TheListBeginsWithWhatIsNew) {
    GarageBehaviour& page = *Garage.Show("<GarageBehaviour name='page' template='garage/GaragePage'/>")
                                 .Child("page")
                                 ->Get<GarageBehaviour>();
    Garage.World.Frames(2);
    CarViewBehaviour& last = *page.ListView().Views()[Garage.Me()->Cars.size() - 1];
    EXPECT_NE(Garage.Finger.WhyNot(last), "");
    Garage.Save(Properties::Builder(Garage.Me()).NewCars({last.Car()->Id}));
    page.SetActive({.Type = TabType::Garage});
    EXPECT_EQ(Garage.Finger.WhyNot(last), "");
}

TEST_F(GarageScreens, TheHuntOpensWithEnoughCups) {
    const int needed = Garage.Params.Params->Values->Default->PilotTraining2StartFrom;
    ASSERT_EQ(needed, 445);
    Garage.Save(Properties::Builder(Garage.Me()).MaxCups(needed - 1));
    Garage.Show("<PilotBehaviour template='garage/PilotPage'/>");
    Garage.Finger.Tap("_training2View");
    Garage.World.Seconds(0.5);
    EXPECT_EQ(TextOf("_training2View/_bubbleHintView/_text"), "Cups to go: 1");
    SavePicture(Garage.World.World(), "pilot_locked");
    Garage.Finger.Tap(Engine::Vector2{60, 2000});
    Garage.World.Frames(2);
    EXPECT_FALSE(IsShown("_bubbleHintView"));

    Garage.Save(Properties::Builder(Garage.Me()).MaxCups(needed));
    Garage.Finger.Tap("_training2View");
    Garage.World.Seconds(0.5);
    EXPECT_FALSE(IsShown("_modelLayout"));
    Garage.World.Until(Garage.Get<Lumo::IUiService>().CloseAsync());
    EXPECT_TRUE(IsShown("_modelLayout"));
}

TEST_F(GarageScreens, TheTutorialsCarLeadsToItsEvent) {
    const Shared<ParamsWrapper> params = Garage.Params.Params;
    BaseValuesWrapper values = *params->Values->Default;
    values.TutorialType = TutorialType::Smart;
    Garage.Params.Params = ParamsWrapper::Builder(params).Values(Share(ValuesWrapper{Share(values)})).Build();
    const CarLevelUpContext context{.Car = Garage.Find(std::string(TutorialCarId)), .IsLocked = true};
    Garage.Open<CarLevelUpOverlay>(context);
    EXPECT_TRUE(IsShown("_lockedLayout"));
    Garage.World.Until(Garage.Get<Lumo::IUiService>().CloseAsync());
    Garage.World.Until(Garage.Get<IEventsService>().StartTutorialEventAsync());
    const auto overlay = Garage.Open<CarLevelUpOverlay>(context);
    SavePicture(Garage.World.World(), "tutorial_car");
    int visits = 0;
    overlay->GoToEventsListener().Subscribe([&] { ++visits; });
    Garage.Finger.Tap("_eventButton");
    Garage.World.Frames(2);
    EXPECT_EQ(visits, 1);
}

// The tutorial points at a card.
TEST_F(GarageScreens, TheListStandsStillDuringTheTutorial) {
    for (const bool isHeld : {true, false}) {
        Garage.Tutorial.HasAvailable = isHeld;
        Garage.Show("<GarageBehaviour template='garage/GaragePage'/>");
        const Engine::SceneObject& card = *Garage.Finger.Find("_content").Children()[0];
        const float before = card.Position().X;
        Garage.Finger.Swipe("_scrollView", {-400, 0});
        Garage.World.Seconds(1);
        EXPECT_EQ(std::fabs(card.Position().X - before) < 1.0f, isHeld);
    }
}

TEST_F(GarageScreens, TheTutorialsCardStandsBelowThePageInAWideWindow) {
    Garage.Tutorial.HasAvailable = true;
    const auto output =
        std::make_shared<Engine::FrameOutput>(Engine::FrameOutput::Fit(640, 360, Engine::Screen::Size()));
    output->Target = std::make_shared<Engine::RenderTarget>(Engine::RenderTargetSettings{.Width = 640, .Height = 360});
    Engine::FrameOutput::SetCurrent(output);
    Garage.Show("<GarageBehaviour template='garage/GaragePage'/>");
    Garage.World.Seconds(0.5);
    const float second = Garage.Finger.Find("_content").Children()[1]->Position().X;
    Engine::FrameOutput::SetCurrent(nullptr);
    EXPECT_GT(second, 0.0f);
    EXPECT_LT(second, Engine::Screen::Width() * 0.5f);
}

TEST_F(GarageScreens, ThePilotHoldsWhatHeTrainsWith) {
    std::string models;
    const std::vector<const char*> states = {"None", "Read", "UseDumbbells", "UseExpander", "Victory", "Defeat"};
    for (const char* state : states)
        models +=
            "<ModelView size='375 900' zoom='2'><Object position='0 -1 0' angles='-6 170 0'><PilotViewBehaviour "
            "name='" +
            std::string(state) + "' template='characters/Pilot' defaultState='" + state + "'/></Object></ModelView>";
    Garage.Show("<GridLayout anchors='stretch' cell='375 900' columns='3'>" + models + "</GridLayout>");
    Garage.World.Seconds(1.5);
    SavePicture(Garage.World.World(), "pilot_states");
    const auto holds = [&](const char* state, const char* thing) {
        for (const Engine::Behaviour* part : Engine::FindByName(state)->FindAll<Engine::MeshRenderer>())
            for (const Engine::SceneObject* node = &part->Object(); node->Name() != state; node = node->Parent())
                if (node->Name() == thing) return true;
        return false;
    };
    for (const char* state : states) {
        EXPECT_EQ(holds(state, "_book"), state == std::string("Read")) << state;
        EXPECT_EQ(holds(state, "dumbbellLeft"), state == std::string("UseDumbbells")) << state;
        EXPECT_EQ(holds(state, "_wheelAnimator"), state == std::string("UseExpander")) << state;
    }
}

// Pictures to look at, of a new player, one of thirty days and one with all cars.
struct GaragePictures : testing::TestWithParam<const char*> {
    GarageWorld Garage;

    GaragePictures() { Garage.Become(GetParam()); }
    void Shoot(const char* name) { SavePicture(Garage.World.World(), std::string(name) + "_" + GetParam()); }
};

TEST_P(GaragePictures, Pages) {
    Garage.Show("<GarageBehaviour template='garage/GaragePage'/>");
    Garage.World.Seconds(0.5);
    Shoot("garage_page");
    Garage.World.Seconds(6);
    Shoot("garage_page_later");
    Garage.Show("<PilotBehaviour template='garage/PilotPage'/>");
    Garage.World.Seconds(1);
    Shoot("pilot_page");
}

TEST_P(GaragePictures, LevelUp) {
    Garage.Show("<GarageBehaviour template='garage/GaragePage'/>");
    const Shared<Car> car = Garage.Get<ICarService>().SelectedAsync().Result();
    const List<CarLevel>& levels = Garage.Params.Params->Cars->Levels;
    const Shared<CarLevel> next = CarExtensions::FindLevel(levels, car->Id, car->Level + 1);
    Garage.Own(car->Id, car->Level, next->RequiresCount);
    Garage.Save(Properties::Builder(Garage.Me()).Collectables({{CollectableType::Soft, next->LevelUpSoftCost}}));
    Garage.Finger.Tap("_levelUpView");
    Garage.World.Seconds(0.5);
    Shoot("level_up");
    Garage.Finger.Tap("_levelUpButton");
    for (const double seconds : {0.3, 0.4, 0.6, 1.4}) {
        Garage.World.Seconds(seconds);
        Shoot(("level_up_result_" + std::to_string(int(seconds * 10))).c_str());
    }
    Garage.World.Seconds(1);
}

TEST_P(GaragePictures, Overlays) {
    Garage.Open<CarInfoOverlay>(*Garage.Find("tank"));
    Shoot("car_info");
    Garage.Open<CarLevelUpOverlay>(CarLevelUpContext{.Car = Garage.Find("ferry"), .IsLocked = true});
    Shoot("locked_car");
    Garage.Open<CarRewardOverlay>(CarRewardResult{Garage.Find("pepper"), true, 2, 6}, 2);
    Shoot("car_reward");
    const Shared<Pilot> pilot = Garage.Me()->Pilot;
    Garage.Open<PilotUpgradeResultOverlay>(
        PilotUpgradeResultContext{pilot, Pilot::Builder(pilot).Plain(90).Icy(99).Build()}, 4);
    Shoot("pilot_result");
}

INSTANTIATE_TEST_SUITE_P(Players, GaragePictures, testing::Values("new", "month", "all"),
                         [](const auto& info) { return info.param; });

}
