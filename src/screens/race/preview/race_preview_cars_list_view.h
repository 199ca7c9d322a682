#pragma once

#include "engine/core/latch.h"
#include "engine/core/random.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"
#include "model/screens.h"
#include "screens/garage/car_view_behaviour.h"

namespace Tavren::Services {
struct ICarService;
struct IEventsService;
struct IOffersService;
struct IProgressService;
struct ITracksService;
}

namespace Tavren::Ui {

// The cars that may race on a track, those that would do best there first. A strong one that the player could have by
// now is shown locked, as a hint.
class RacePreviewCarsListView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr int RecommendPerCars = 2;  // one of so many owned cars is recommended
    static constexpr int MaxRecommended = 4;
    static constexpr int MaxLocked = 3;

    // Selects the player's car, or his first one in the list when that may not race.
    Engine::Task<> RenderAsync(Models::Shared<Models::RacePreviewResultContext> args);
    Engine::Task<> SelectAsync(Engine::Ref<CarViewBehaviour> view);
    // They can't point at what stands beside the canvas.
    void PrepareForLessons() {
        _hasLessons = true;
        _cars->StayInCanvas();
    }
    void ScrollToBegin() { _cars->SetOffset({0.0f, _cars->Offset().Y}); }

    const std::vector<Engine::Ref<CarViewBehaviour>>& Views() const { return _views; }  // as they are shown
    bool HasOwnedCar() const { return _hasOwnedCar; }
    // Each selected car, also those from before somebody began to listen.
    Engine::Stream<Models::Shared<Models::Car>>& SelectListener() { return _onSelectSubject; }
    Engine::Stream<Engine::Unit>& GoToShopListener() { return _onGoToShopSubject; }
    Engine::Stream<Engine::Unit>& GoToEventsListener() { return _onGoToEventsSubject; }

private:
    using CarPtr = Models::Shared<Models::Car>;
    struct Groups {
        std::vector<CarPtr> Locked;
        std::vector<CarPtr> Recommended;
        std::vector<CarPtr> Other;
    };

    Engine::Task<std::vector<CarPtr>> ListAllowedAsync(const Models::List<Models::Car>& owned);
    Engine::Task<Groups> SortCarsAsync(std::vector<CarPtr> cars, const Models::List<Models::Car>& owned);
    Engine::Task<Engine::Random> SeedAsync();
    void CreateCell(const CarPtr& car, bool isRecommended, bool isLocked);
    Engine::Task<> ShowLockedAsync(CarPtr car);

    FIELD(Engine::ScrollView, _cars);
    FIELD(Engine::Text, _noCarsText);
    TEMPLATE_FIELD(CarViewBehaviour, _carView);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Services::ITracksService, _tracksService);
    INJECT(Services::IOffersService, _offersService);

    Models::Shared<Models::RacePreviewResultContext> _racePreviewContext;
    std::vector<Engine::Ref<CarViewBehaviour>> _views;
    bool _hasOwnedCar = false;
    bool _hasChosen = false;  // a car in this list
    bool _hasLessons = false;
    Engine::Latch _showingLocked;
    int _renderIndex = 0;
    Engine::ReplaySubject<CarPtr> _onSelectSubject;
    Engine::Subject<Engine::Unit> _onGoToShopSubject;
    Engine::Subject<Engine::Unit> _onGoToEventsSubject;
};

}
