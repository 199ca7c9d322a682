/*
 * Ties the garage tab together: a tap on the level-up button opens an overlay for that car, a card
 * chosen in the list is passed on and then selected in the car service, and a wish for the shop
 * becomes a change of tab.
 */
#include "screens/garage/garage_behaviour.h"

#include "common/tabs_service.h"
#include "framework/ui_service.h"
#include "model/car.h"
#include "screens/garage/car_level_up_overlay.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(GarageBehaviour)

using namespace Models;

GarageBehaviour::GarageBehaviour() = default;
GarageBehaviour::~GarageBehaviour() = default;

void GarageBehaviour::OnInjectComplete() {
    _levelUpView->ActionListener().Subscribe(*this, &GarageBehaviour::OpenLevelUp);
    _listView->SelectListener().Subscribe(*this, [this](const Shared<Car>& car) {
        // Sent before SelectAsync, so a listener that asks the service right away may still get
        // the previous car.
        _onChangeCarSubject.Emit(car);
        return _carService->SelectAsync(car->Id);
    });
    _listView->GoToShopListener().Subscribe(
        *this, [this] { return _tabsService->SelectAsync({.Type = TabType::Shop, .FocusToShopBoxes = true}); });
}

void GarageBehaviour::SetActive(TabOptions args) {
    LayoutBehaviour::SetActive(args);
    if (!TrySetActive(args)) return;
    Engine::Start(_tabsService->ShowAsync());
    _listView->ScrollToNews();
}

Engine::Task<> GarageBehaviour::OpenLevelUp(Shared<Car> car) {
    co_await Context().Ui().OpenOverlayAsync<CarLevelUpOverlay>(Share(CarLevelUpContext{.Car = car}));
}

}
