/*
 * Walks through the pages of the hub and has the tour look at them: the first page as a beginner,
 * then the pages behind the tabs after thirty days, and again with a rebuilt set of cars. SeePages
 * selects one tab after the other and passes a page that has become active to SeeAll, which
 * scrolls it down in steps and looks again after each. The suffix given by the test keeps the
 * pictures of the two long runs apart.
 */
#include "common/tabs_service.h"
#include "engine/core/worker.h"
#include "engine/ui/scroll_view.h"
#include "framework/params_service.h"
#include "model/params.h"
#include "model/player.h"
#include "model/tutorial.h"
#include "screens/hub/layouts_behaviour.h"
#include "services/garage/car_service.h"
#include "tour/tour.h"

using namespace Engine;
using namespace Tavren::Models;
using namespace Tavren::Services;

namespace {

// Somebody who has come home from the first race.
constexpr const char* Beginner = R"({"$type": "Map, Core", "lumo.user.local": {
    "$type": "Lumo.User.LocalUser, Lumo.User", "id": "player", "createdAt": 1772452800,
    "properties": {"$type": "Tavren.Models.Meta.Properties, Tavren.Models", "tutorialStep": 20,
        "raceIndex.v2": {"$type": "Tavren.Models.Engine.RaceIndex, Tavren.Models", "base": 1}}}})";

// Looks at a page from its beginning to its end.
void SeeAll(Tour& tour, SceneObject& page, const std::string& name) {
    tour.See(name);
    ScrollView* list = nullptr;
    // If several views are tall enough and have more than 100 to scroll, the last one found wins.
    for (ScrollView* view : page.FindAll<ScrollView>())
        if (view->Object().Size().Y > 900.0f && view->Content().Size().Y > view->Object().Size().Y + 100.0f)
            list = view;
    if (!list) return;
    const float step = list->Object().Size().Y * 0.85f;
    // A step of 85 percent leaves an overlap, and five steps are the limit. With a view of 1000
    // and a content of 2000 the offsets are 850 and then 1000, where the second step of 1700 is
    // cut to the end.
    const float end = std::min(list->Content().Size().Y - list->Object().Size().Y, 5.0f * step);
    int part = 1;
    for (float offset = step; offset < end + step; offset += step) {
        list->SetOffset({0.0f, std::min(offset, end)});
        tour.Game.World.Seconds(0.2);
        Workers::Drain();  // the photographs along the road
        tour.Game.World.Seconds(0.3);
        tour.See(name + "_" + std::to_string(++part));
    }
}

// Each page that the hub has, by its tab.
void SeePages(Tour& tour, const std::string& player) {
    std::set<SceneObject*> unseen;
    for (SceneObject* page : FindByName("layouts")->Children())
        unseen.insert(page);
    for (const TabType tab :
         {TabType::Hub, TabType::Shop, TabType::Pilot, TabType::Garage, TabType::Research, TabType::Events}) {
        tour.Wait(tour.Get<ITabsService>().SelectAsync({.Type = tab}));
        tour.Game.World.Seconds(1.5);
        // Walks over a copy, because erasing from the set under the loop would invalidate its
        // iterator.
        for (SceneObject* page : std::set(unseen)) {
            if (!page->IsActive()) continue;
            unseen.erase(page);
            SeeAll(tour, *page, page->Name() + "_" + player);
        }
    }
    for (const SceneObject* page : unseen)
        ADD_FAILURE() << "No tab leads to " << page->Name();
}

TEST(Pages, LookRightForABeginner) {
    Tour tour({.Stored = Beginner});
    tour.See("hubPage_new");
}

TEST(Pages, LookRightAfterThirtyDays) {
    Tour tour(GameRun::ThirtyDays());
    SeePages(tour, "days30");
}

TEST(Pages, LookRightWithEveryCar) {
    Tour tour(GameRun::ThirtyDays());
    List<Car> cars;
    for (const Shared<Car>& car : tour.Wait(tour.Get<ICarService>().ListAsync(true)))
        cars.push_back(Car::Builder(tour.Wait(tour.Get<ICarService>().FindAsync(car->Id))).Level(8).Count(2).Build());
    tour.Save(tour.Me().Cars(cars));
    SeePages(tour, "all_cars");
}

}
