/*
 * Keeps one card per car and brings them into order on user updates. RenderAsync gathers all cars
 * with their lock and grade, sorts them, then reuses or makes a card for each through ViewOf. Taps
 * on cards come back as SelectCar or OpenLockedLevelUpOverlay, which send events outwards. _views
 * holds the cards in the order of their making, while the order on screen lives in the sibling
 * indices, so the two can differ.
 */
#include "screens/garage/garage_cars_list_view.h"

#include <algorithm>
#include <set>

#include "engine/scene/template.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/car.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/tutorial.h"
#include "screens/garage/car_level_up_overlay.h"
#include "services/garage/car_service.h"
#include "services/tutorial/tutorial_service.h"

namespace Tavren::Ui {

BEHAVIOUR(GarageCarsListView)

using namespace Models;

GarageCarsListView::GarageCarsListView() = default;
GarageCarsListView::~GarageCarsListView() = default;

void GarageCarsListView::OnInjectComplete() {
    Context().User().UpdateListener().Subscribe(*this, &GarageCarsListView::Render);
}

Engine::Task<> GarageCarsListView::RenderAsync() {
    // A copy, as the list is used again after several awaits.
    const std::vector<std::string> newCars = PlayerOf(Context().User())->NewCars;
    std::set<std::string> owned;
    for (const Shared<Car>& car : co_await _carService->ListAsync(false))
        owned.insert(car->Id);

    struct Entry {
        Shared<Models::Car> Car;
        bool IsLocked;
        GradeType Grade;
    };
    std::vector<Entry> entries;
    for (const Shared<Car>& car : co_await _carService->ListAsync(true))
        entries.push_back(
            {car, !owned.contains(car->Id), (co_await _carService->DescribeLevelAsync(car))->Current->GradeType});
    // False sorts before true, so an owned car of a greater grade still comes before a locked one
    // of a lesser grade. Where lock and grade are equal, the service's order stays.
    std::ranges::stable_sort(entries, {}, [](const Entry& entry) { return std::pair(entry.IsLocked, entry.Grade); });
    const Shared<Car> selected = co_await _carService->SelectedAsync();

    for (std::size_t i = 0; i < entries.size(); ++i) {
        const auto& [car, isLocked, grade] = entries[i];
        // There is no co_await in this loop: ViewOf reads Car()->Id of the cards it searches, so a
        // new card must have got its car before the next lookup.
        CarViewBehaviour& view = ViewOf(car->Id);
        view.Render(car, {.ShowLevelProgress = !isLocked,
                          .IsNew = std::ranges::find(newCars, car->Id) != newCars.end(),
                          .IsLocked = isLocked});
        if (view.Object().SiblingIndex() != int(i)) view.Object().SetSiblingIndex(int(i));
    }
    MarkSelected(selected->Id);

    // The tutorial points at the second car's card, which must stay where it is.
    const bool isHeld = owned.size() > 1 && co_await _tutorialService->HasAvailableAsync(TutorialStep::TapToSpinLock,
                                                                                         TutorialStep::TapToCarConfirm);
    _fitter->SetEnabled(!isHeld);
    // With the fitter off the width has to be set by hand: as wide as the viewport, with the
    // height unchanged.
    if (isHeld) _parent->SetSize({_scrollView->Viewport().Size().X, _parent->Size().Y});
}

CarViewBehaviour& GarageCarsListView::ViewOf(const std::string& carId) {
    const auto found = std::ranges::find(_views, carId, [](const CarViewBehaviour* view) { return view->Car()->Id; });
    if (found != _views.end()) return **found;
    CarViewBehaviour* view = _cardTemplate.Copy(_parent.Get()).Pointer();
    // Subscribed only here, at the making, so rendering a card again adds no second listener.
    view->ActionListener().Subscribe(*this, &GarageCarsListView::SelectCar);
    view->LockedListener().Subscribe(*this, &GarageCarsListView::OpenLockedLevelUpOverlay);
    return *_views.emplace_back(view);
}

void GarageCarsListView::MarkSelected(const std::string& carId) {
    for (CarViewBehaviour* view : _views) {
        const bool isSelected = view->Car()->Id == carId;
        view->SetSelected(isSelected);
        // Keeps its former value when no card has this id.
        if (isSelected) _selectedView = view;
    }
}

void GarageCarsListView::ScrollToNews() {
    const std::vector<std::string> newCars = PlayerOf(Context().User())->NewCars;
    const auto news = std::ranges::find_if(_views, [&](const CarViewBehaviour* view) {
        return std::ranges::find(newCars, view->Car()->Id) != newCars.end();
    });
    // _selectedView is null until a render has marked a card; without news nothing scrolls then.
    const CarViewBehaviour* target = news != _views.end() ? *news : _selectedView;
    if (target) _scrollView->Center(target->Object());
}

Engine::Task<> GarageCarsListView::SelectCar(Shared<Car> car) {
    // Only clears the new mark; the selection itself is made by GarageBehaviour when it gets the
    // event below.
    co_await _carService->MarkNotNewAsync(car->Id);
    MarkSelected(car->Id);
    _selectSubject.Emit(car);
}

Engine::Task<> GarageCarsListView::OpenLockedLevelUpOverlay(Shared<Car> car) {
    const auto overlay = co_await Context().Ui().OpenOverlayAsync<CarLevelUpOverlay>(
        Share(CarLevelUpContext{.Car = car, .IsLocked = true}));
    overlay->GoToShopListener().Subscribe(*this, [this] { _onGoShopClickSubject.Emit({}); });
}

}
