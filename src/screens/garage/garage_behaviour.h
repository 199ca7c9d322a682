/*
 * Declares the tab that holds the level-up button and the list of cars, and passes the player's
 * choice on to other screens. Its listeners are set up in OnInjectComplete, as they need the
 * injected members. SetActive shows the tabs and scrolls the list once TrySetActive agrees.
 */
#pragma once

#include "common/widgets/layout_behaviour.h"
#include "screens/garage/garage_car_action_button_view.h"
#include "screens/garage/garage_cars_list_view.h"

namespace Tavren::Services {
struct ITabsService;
}

namespace Tavren::Ui {

// All cars, and the selected one.
class GarageBehaviour final : public LayoutBehaviour {
public:
    GarageBehaviour();
    ~GarageBehaviour() override;

    Models::TabType Type() const override { return Models::TabType::Garage; }
    void SetActive(Models::TabOptions args) override;
    GarageCarActionButtonView& LevelUpView() const { return *_levelUpView; }
    GarageCarsListView& ListView() const { return *_listView; }
    // What the player has selected here, also before somebody began to listen.
    Engine::Stream<Models::Shared<Models::Car>>& ChangeCarListener() { return _onChangeCarSubject; }

private:
    void OnInjectComplete() override;
    // Takes the car by value, so the coroutine holds its own share while the overlay opens.
    Engine::Task<> OpenLevelUp(Models::Shared<Models::Car> car);

    FIELD(GarageCarActionButtonView, _levelUpView);
    FIELD(GarageCarsListView, _listView);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::ITabsService, _tabsService);
    Engine::ReplaySubject<Models::Shared<Models::Car>> _onChangeCarSubject;
};

}
