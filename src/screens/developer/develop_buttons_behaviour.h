/*
 * Declares the page that grants currencies, skills, cards and cars to the player and holds the
 * switches for the tools. Injection subscribes the controls, and the owner then calls Render to
 * fill the dropdowns and show the page. Grants go from a DevelopGrantView through one of the Add
 * methods into the player's properties. Two streams tell the owner that the race or the boxes were
 * asked for.
 */
#pragma once

#include "framework/inject_context_behaviour.h"
#include "model/forward.h"
#include "screens/developer/develop_grant_view.h"

namespace Tavren::Services {
struct ICarService;
struct ICollectablesService;
struct IDeveloperService;
struct IEventsService;
struct IPilotService;
struct IProgressService;
}

namespace Tavren::Ui {

// The developer panel's first page: gives whatever the player can own, and switches tools on.
class DevelopButtonsBehaviour final : public Lumo::InjectContextBehaviour {
public:
    // Needed in addition to injection, which selects the current entries but doesn't fill the
    // lists.
    void Render();
    // Unit carries no data; the signal says only that the button was clicked.
    Engine::Stream<Engine::Unit>& RaceListener() { return _onRaceSubject; }
    Engine::Stream<Engine::Unit>& BoxesListener() { return _onBoxesSubject; }

private:
    void OnInjectComplete() override;
    void InitializeToggles();
    void InitializeDropdowns();
    void GrantCurrency(DevelopGrantView& view, Models::CollectableType type);
    void GrantSkill(DevelopGrantView& view, float Models::Pilot::* skill);
    // Coroutine parameters are taken by value here, because a reference could dangle once the
    // caller has gone on after the first co_await.
    Engine::Task<> AddCurrencyAsync(Models::CollectableType type, int amount);
    Engine::Task<> AddSkillAsync(float Models::Pilot::* skill, int amount);
    // The count goes to each car the player owns, not shared out among them.
    Engine::Task<> AddCardsAsync(int count);
    Engine::Task<> UnlockCarsAsync();

    FIELD(Engine::Toggle, _performanceToggle);
    FIELD(Engine::Toggle, _consoleToggle);
    FIELD(Engine::Toggle, _adsToggle);
    FIELD(Engine::Toggle, _raceInfoToggle);
    FIELD(DevelopGrantView, _hard);
    FIELD(DevelopGrantView, _soft);
    FIELD(DevelopGrantView, _cups);
    FIELD(DevelopGrantView, _cards);  // for each car
    FIELD(DevelopGrantView, _simpleDice);
    FIELD(DevelopGrantView, _magicDice);
    FIELD(DevelopGrantView, _simpleDumbbells);
    FIELD(DevelopGrantView, _keys);
    FIELD(DevelopGrantView, _plain);
    FIELD(DevelopGrantView, _icy);
    FIELD(DevelopGrantView, _rainy);
    FIELD(DevelopGrantView, _offRoad);
    FIELD(Engine::Button, _unlockCarsButton);
    FIELD(Engine::Button, _raceButton);
    FIELD(Engine::Button, _boxesButton);
    FIELD(Engine::Dropdown, _adsDropdown);
    FIELD(Engine::Dropdown, _purchaseDropdown);
    INJECT(Services::ICollectablesService, _collectablesService);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IPilotService, _pilotService);
    INJECT(Services::IDeveloperService, _developerService);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Services::IEventsService, _eventsService);

    Engine::Subject<Engine::Unit> _onRaceSubject;
    Engine::Subject<Engine::Unit> _onBoxesSubject;
};

}
