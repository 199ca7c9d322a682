/*
 * Builds the row of cars for a race preview and keeps one owned car selected. A render lists the
 * cars that may race, ranks them into locked, recommended and other, makes the cells in that order
 * and then selects one. The ranking decides the order, unless the parameters ask for the
 * recommended ones to be shuffled. Taps on cells come back through SelectAsync or ShowLockedAsync,
 * and the latter renders the whole list again once its overlay has closed.
 */
#include "screens/race/preview/race_preview_cars_list_view.h"

#include "engine/scene/template.h"
#include "framework/user_service.h"
#include "framework/utils/enumerable_extensions.h"
#include "framework/utils/math_utils.h"
#include "framework/utils/transform_extensions.h"
#include "model/event.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "screens/garage/car_level_up_overlay.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"
#include "services/store/offers_service.h"
#include "services/tracks/tracks_service.h"

namespace Tavren::Ui {

BEHAVIOUR(RacePreviewCarsListView)

using namespace Models;

namespace {

bool Contains(const auto& list, const auto& value) {
    return std::ranges::find(list, value) != list.end();
}
bool HasCar(const auto& cars, const std::string& id) {
    return std::ranges::find(cars, id, [](const auto& car) { return car->Id; }) != cars.end();
}

}

Engine::Task<> RacePreviewCarsListView::RenderAsync(Shared<RacePreviewResultContext> args) {
    _racePreviewContext = args;
    // Numbers this render so that an overtaken one can tell. If render 2 starts while render 1 is
    // waiting, render 1 later finds 2 instead of 1 and leaves without touching the cells.
    const int renderIndex = ++_renderIndex;
    const List<Car> owned = co_await _carService->ListAsync(false);
    const Groups groups = co_await SortCarsAsync(co_await ListAllowedAsync(owned), owned);
    for (const CarPtr& car : groups.Locked)
        co_await _offersService->UpdateDynamicsAsync(car);
    const CarPtr selected = co_await _carService->SelectedAsync();
    // Keep slow calls above this check. From here to the selection nothing is awaited, so cells of
    // two renders can't mix.
    if (renderIndex != _renderIndex || !IsAlive()) co_return;

    _views.clear();
    Utils::TransformExtensions::Clear(&_cars->Content(), true);
    for (const CarPtr& car : groups.Locked)
        CreateCell(car, true, true);
    for (const CarPtr& car : groups.Recommended)
        CreateCell(car, true, false);
    for (const CarPtr& car : groups.Other)
        CreateCell(car, false, false);

    // The locked ones stand at the begin.
    const auto firstOwned = _views.begin() + std::ptrdiff_t(groups.Locked.size());
    _hasOwnedCar = firstOwned != _views.end();
    _noCarsText->Object().SetActive(!_hasOwnedCar);
    if (!_hasOwnedCar) co_return;
    // The search begins behind the locked cells, so only an owned car can be selected. The
    // player's current car may be absent, as the event may not admit it; then the first owned one
    // is taken.
    const auto ofSelected =
        std::find_if(firstOwned, _views.end(), [&](const auto& view) { return view->Car()->Id == selected->Id; });
    const Engine::Ref<CarViewBehaviour> view = ofSelected != _views.end() ? *ofSelected : *firstOwned;
    // Whoever comes with a car that isn't made for the track sees the good picks first. A lesson's hand stays there.
    if (view->Recommended() || (_hasChosen && !_hasLessons)) _cars->Center(view->Object());
    co_await SelectAsync(view);
}

Engine::Task<std::vector<RacePreviewCarsListView::CarPtr>> RacePreviewCarsListView::ListAllowedAsync(
    const List<Car>& owned) {
    const List<CarDetails> all = co_await _carService->ListDetailsAsync(true);
    const std::vector<std::string> unlocked =
        co_await _progressService->ListUnlockedCarsAsync(co_await _progressService->CurrentLeagueAsync());
    Shared<Event> event;
    if (_racePreviewContext->EventContext)
        event = co_await _eventsService->FindAsync(_racePreviewContext->EventContext->Socket);

    std::vector<CarPtr> allowed;
    for (const Shared<CarDetails>& details : all) {
        // An owned car stays in even if the current league's list doesn't name it. The others need
        // to be unlocked there.
        if (!HasCar(owned, details->Car->Id) && !Contains(unlocked, details->Car->Id)) continue;
        // An empty list sets no limit and admits everything.
        const auto admits = [](const auto& values, auto value) { return values.empty() || Contains(values, value); };
        if (event && !admits(event->AllowedGradeTypes, details->GradeType)) continue;
        if (event && !admits(event->AllowedSurfaceTypes, details->SurfaceType)) continue;
        allowed.push_back(details->Car);
    }
    co_return allowed;
}

Engine::Task<RacePreviewCarsListView::Groups> RacePreviewCarsListView::SortCarsAsync(std::vector<CarPtr> cars,
                                                                                     const List<Car>& owned) {
    // Half of the owned cars, but from 1 to 4: 1 car gives 1, 6 give 3 and 20 give 4.
    const int recommendCount =
        std::clamp(Utils::MathUtils::RoundToInt(double(owned.size()) / RecommendPerCars), 1, MaxRecommended);
    const Shared<EventContext> event = _racePreviewContext->EventContext;
    Groups groups;
    for (const CarChance& chance :
         co_await _carService->RankAsync(cars, _racePreviewContext->Track, event ? event->Chain : nullptr)) {
        // Locked and recommended cars share the places. With 3 places and good picks ranked
        // locked, owned, locked, owned, the first three fill them and the last goes to the others.
        // A car that isn't owned and gets no place is dropped.
        const CarPtr& car = chance.Car;
        const bool isStrong =
            chance.IsGoodPick && int(groups.Locked.size() + groups.Recommended.size()) < recommendCount;
        if (HasCar(owned, car->Id))
            (isStrong ? groups.Recommended : groups.Other).push_back(car);
        else if (isStrong && int(groups.Locked.size()) < MaxLocked)
            groups.Locked.push_back(car);
    }
    // Reached when no owned car got a place, because none was a good pick or locked ones took them
    // all. The best ranked of the others then moves up. Without any owned car even the locked ones
    // are dropped, so the list is empty and the text for no cars shows.
    if (groups.Recommended.empty()) {
        if (groups.Other.empty()) co_return Groups();
        groups.Recommended.push_back(groups.Other.front());
        groups.Other.erase(groups.Other.begin());
    }
    if (ParamsOf(Context().Params())->Values->Default->ShuffleRecommendedCars) {
        // Sorting by id first makes the shuffle independent of the ranking: the same cars and the
        // same seed give the same order, even if their chances have changed places.
        std::ranges::sort(groups.Recommended, {}, [](const CarPtr& car) { return car->Id; });
        Engine::Random seed = co_await SeedAsync();
        groups.Recommended = Utils::EnumerableExtensions::Shuffle(groups.Recommended, &seed).ToList();
    }
    co_return groups;
}

// The same for each preview of one track.
Engine::Task<Engine::Random> RacePreviewCarsListView::SeedAsync() {
    const List<Track> tracks = co_await _tracksService->ListAsync(true);
    const auto place = std::ranges::find(tracks, _racePreviewContext->Track->IndexedTrackId,
                                         [](const Shared<Track>& track) { return track->IndexedTrackId; });
    // The seed is the track's place in the list, so it changes if the list is reordered. Tracks
    // that aren't found share -1.
    co_return Engine::Random(place != tracks.end() ? place - tracks.begin() : -1);
}

void RacePreviewCarsListView::CreateCell(const CarPtr& car, bool isRecommended, bool isLocked) {
    const Engine::Ref<CarViewBehaviour> view = _carView.Copy(&_cars->Content());
    const auto choose = [this, cell = view.Pointer()] {
        // Set by a tap only, not by the selection that a render makes. The next render uses it to
        // decide whether to centre a car that isn't recommended.
        _hasChosen = true;
        return SelectAsync(cell);
    };
    // Both subscriptions end with the cell, since each render throws the old cells away while this
    // view lives on.
    view->ActionListener().Subscribe(*this, choose).Until(*view);
    view->LockedListener().Subscribe(*this, &RacePreviewCarsListView::ShowLockedAsync).Until(*view);
    view->Render(car, {.IsNew = Contains(PlayerOf(Context().User())->NewCars, car->Id),
                       .IsRecommended = isRecommended,
                       .IsLocked = isLocked,
                       .ShowOnlyLevelUpIndicator = true});
    _views.push_back(view);
}

Engine::Task<> RacePreviewCarsListView::SelectAsync(Engine::Ref<CarViewBehaviour> view) {
    const CarPtr car = view->Car();
    for (const Engine::Ref<CarViewBehaviour>& other : _views)
        other->SetSelected(other == view);
    // The badge goes at once, before the services are awaited.
    view->SetNewBadge(false);
    co_await _carService->MarkNotNewAsync(car->Id);
    co_await _carService->SelectAsync(car->Id);
    // Comes last, so listeners hear of a car only after the service has been told to select it.
    _onSelectSubject.Emit(car);
}

Engine::Task<> RacePreviewCarsListView::ShowLockedAsync(CarPtr car) {
    // Held until the overlay has closed and the list is rendered again, so further taps on locked
    // cars do nothing until then.
    const auto turn = _showingLocked.Take();
    if (!turn) co_return;
    const Engine::Ref<CarLevelUpOverlay> overlay = co_await Context().Ui().OpenOverlayAsync<CarLevelUpOverlay>(
        Share(CarLevelUpContext{.Car = car, .IsLocked = true}));
    overlay->GoToShopListener().Subscribe(*this, [this] { _onGoToShopSubject.Emit(); }).Until(*overlay);
    overlay->GoToEventsListener().Subscribe(*this, [this] { _onGoToEventsSubject.Emit(); }).Until(*overlay);
    co_await overlay->ClosedAsync();
    // The view may have gone while the overlay was open, so this is checked before its fields are
    // used.
    if (IsAlive()) co_await RenderAsync(_racePreviewContext);
}

}
