#pragma once

#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"
#include "framework/inject_context_behaviour.h"
#include "screens/garage/car_view_behaviour.h"

namespace Tavren::Services {
struct ITutorialService;
}

namespace Tavren::Ui {

// Every car of the game as a card: the player's own first, then the locked ones.
class GarageCarsListView final : public Lumo::InjectContextBehaviour {
public:
    GarageCarsListView();
    ~GarageCarsListView() override;

    void Render() { Engine::Start(RenderAsync()); }
    void ScrollToNews();                                                    // to a new car, else to the selected one
    const std::vector<CarViewBehaviour*>& Views() const { return _views; }  // in the order of their making
    Engine::Stream<Models::Shared<Models::Car>>& SelectListener() { return _selectSubject; }  // also earlier ones
    Engine::Stream<Engine::Unit>& GoToShopListener() { return _onGoShopClickSubject; }

private:
    void OnInjectComplete() override;
    Engine::Task<> RenderAsync();
    Engine::Task<> SelectCar(Models::Shared<Models::Car> car);
    Engine::Task<> OpenLockedLevelUpOverlay(Models::Shared<Models::Car> car);
    CarViewBehaviour& ViewOf(const std::string& carId);  // made when there is none
    void MarkSelected(const std::string& carId);

    FIELD(Engine::ScrollView, _scrollView);
    FIELD(Engine::SceneObject, _parent);  // its content
    FIELD(Engine::SizeFitter, _fitter);
    TEMPLATE_FIELD(CarViewBehaviour, _cardTemplate);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::ITutorialService, _tutorialService);

    std::vector<CarViewBehaviour*> _views;
    CarViewBehaviour* _selectedView = nullptr;
    Engine::ReplaySubject<Models::Shared<Models::Car>> _selectSubject;
    Engine::Subject<Engine::Unit> _onGoShopClickSubject;
};

}
