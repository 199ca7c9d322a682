/*
 * Connects the developer page's controls to the player's data and to the tools. OnInjectComplete
 * gives toggles and dropdowns their current values and subscribes the handlers, while Render fills
 * the dropdown lists and shows the page. The grants share one pattern: read the player's
 * properties, build a changed copy and pass it to UpdateAsync. The race and boxes buttons only
 * emit a signal, and the owner of the page decides what follows.
 */
#include "screens/developer/develop_buttons_behaviour.h"

#include "common/collectables_service.h"
#include "framework/logger_service.h"
#include "framework/settings_service.h"
#include "framework/user_service.h"
#include "model/car.h"
#include "model/params.h"
#include "model/pilot.h"
#include "model/player.h"
#include "model/properties.h"
#include "platform/runtime_tools.h"
#include "services/developer/developer_service.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/progress/progress_service.h"

namespace Tavren::Ui {

using namespace Models;
using Engine::Task;
using Platform::LogConsole;
using Platform::PerformanceMonitor;

BEHAVIOUR(DevelopButtonsBehaviour)

namespace {

// The dropdown handlers cast an index straight to the enum and back, so the order of these names
// has to match the numeric values: the entry at index 0 must be the one with value 0.
template <Engine::NamedEnum E>
std::vector<std::string> NamesOf() {
    std::vector<std::string> names;
    for (const Engine::EnumName& one : EnumNamesOf(E()))
        names.emplace_back(one.Name);
    return names;
}

}

// The options go in before the object is activated, so a hidden page has its lists by the time it
// appears.
void DevelopButtonsBehaviour::Render() {
    _adsDropdown->SetOptions(NamesOf<Lumo::AdsType>());
    _purchaseDropdown->SetOptions(NamesOf<Lumo::PurchaseType>());
    Object().SetActive(true);
}

void DevelopButtonsBehaviour::OnInjectComplete() {
    InitializeToggles();
    InitializeDropdowns();

    GrantCurrency(*_hard, CollectableType::Hard);
    GrantCurrency(*_soft, CollectableType::Soft);
    GrantCurrency(*_cups, CollectableType::Cups);
    GrantCurrency(*_simpleDice, CollectableType::SimpleDice);
    GrantCurrency(*_magicDice, CollectableType::MagicDice);
    GrantCurrency(*_simpleDumbbells, CollectableType::SimpleDumbbell);
    GrantCurrency(*_keys, CollectableType::Keys);
    GrantSkill(*_plain, &Pilot::Plain);
    GrantSkill(*_icy, &Pilot::Icy);
    GrantSkill(*_rainy, &Pilot::Rainy);
    GrantSkill(*_offRoad, &Pilot::OffRoad);
    _cards->GrantListener().Subscribe(*this, &DevelopButtonsBehaviour::AddCardsAsync);

    _unlockCarsButton->ClickListener().Subscribe(*this, &DevelopButtonsBehaviour::UnlockCarsAsync);
    _raceButton->ClickListener().Subscribe(*this, [this] { _onRaceSubject.Emit({}); });
    _boxesButton->ClickListener().Subscribe(*this, [this] { _onBoxesSubject.Emit({}); });
}

// Each toggle gets its state before its handler is subscribed, so setting up the page doesn't
// write the same value back.
void DevelopButtonsBehaviour::InitializeToggles() {
    // There may be no monitor; the toggle then shows off and changing it does nothing. The handler
    // looks it up again instead of keeping this pointer, because the monitor may have come or gone
    // since.
    const PerformanceMonitor* monitor = PerformanceMonitor::Find();
    _performanceToggle->SetOn(monitor && monitor->IsOn(), false);
    _performanceToggle->ChangeListener().Subscribe(*this, [](bool isOn) {
        if (PerformanceMonitor* monitor = PerformanceMonitor::Find()) monitor->SetOn(isOn);
    });
    const LogConsole* console = LogConsole::Find();
    _consoleToggle->SetOn(console && console->IsPopupEnabled(), false);
    _consoleToggle->ChangeListener().Subscribe(*this, [](bool isOn) {
        if (LogConsole* console = LogConsole::Find()) console->SetPopupEnabled(isOn);
    });
    _adsToggle->SetOn(_developerService->AdsEnabled(), false);
    _adsToggle->ChangeListener().Subscribe(*this, [this](bool isOn) { _developerService->SetAdsEnabled(isOn); });
    _raceInfoToggle->SetOn(_developerService->RaceInfoEnabled(), false);
    _raceInfoToggle->ChangeListener().Subscribe(*this,
                                                [this](bool isOn) { _developerService->SetRaceInfoEnabled(isOn); });
}

void DevelopButtonsBehaviour::InitializeDropdowns() {
    // The handlers capture the service itself by reference, not this local name, so it has to
    // outlive the subscriptions.
    Lumo::ISettingsService& settings = Context().Settings();
    _adsDropdown->SetIndex(int(settings.Ads()), false);
    _adsDropdown->ChangeListener().Subscribe(*this, [&settings](int index) { settings.SetAds(Lumo::AdsType(index)); });
    _purchaseDropdown->SetIndex(int(settings.Purchase()), false);
    _purchaseDropdown->ChangeListener().Subscribe(
        *this, [&settings](int index) { settings.SetPurchase(Lumo::PurchaseType(index)); });
}

// The type is captured by value and the amount comes from the view at each click, so one handler
// serves all the currencies.
void DevelopButtonsBehaviour::GrantCurrency(DevelopGrantView& view, CollectableType type) {
    view.GrantListener().Subscribe(*this, [this, type](int amount) { return AddCurrencyAsync(type, amount); });
}

// The skill is a pointer to a member of Pilot, which lets the four skills share one handler:
// &Pilot::Icy makes AddSkillAsync change Icy and leave the others alone.
void DevelopButtonsBehaviour::GrantSkill(DevelopGrantView& view, float Pilot::* skill) {
    view.GrantListener().Subscribe(*this, [this, skill](int amount) { return AddSkillAsync(skill, amount); });
}

// A negative amount takes, also what the player hasn't got.
Task<> DevelopButtonsBehaviour::AddCurrencyAsync(CollectableType type, int amount) {
    const Shared<Properties> player = PlayerOf(Context().User());
    co_await Context().User().UpdateAsync(
        Properties::Builder(player).Collectables(player->Collectables.Increase(type, amount)).Build());
    // Cups touch more than a balance: the maximum is updated first and the events are refreshed
    // after it. Other currencies skip both.
    if (type == CollectableType::Cups) {
        co_await _progressService->UpdateMaxCupsAsync();
        co_await _eventsService->RefreshEventsAsync();
    }
    // Comes last, when the new amounts have already been stored.
    co_await _collectablesService->RefreshAsync();
}

Task<> DevelopButtonsBehaviour::AddSkillAsync(float Pilot::* skill, int amount) {
    // Dereferencing copies the pilot, so the shared one stays as it was and the change arrives
    // only with UpdateAsync. The service has to return a pilot here, not null.
    Pilot pilot = *co_await _pilotService->CurrentAsync();
    pilot.*skill += float(amount);
    // Fetched after the await above, so that changes made in the meantime are not overwritten with
    // older properties.
    const Shared<Properties> player = PlayerOf(Context().User());
    co_await Context().User().UpdateAsync(Properties::Builder(player).Pilot(Share(std::move(pilot))).Build());
}

Task<> DevelopButtonsBehaviour::AddCardsAsync(int count) {
    // Disabled while the update runs, so a second grant can't start from the same old counts and
    // lose the first.
    _cards->SetInteractable(false);
    const Shared<Properties> player = PlayerOf(Context().User());
    List<Car> cars;
    // The sum is taken as a double and limited to the int range: 2147483000 cards and 1000 more
    // end at 2147483647 instead of overflowing.
    for (const Shared<Car>& car : player->Cars)
        cars.push_back(Car::Builder(car).Count(Engine::SaturateToInt32(double(car->Count) + count)).Build());
    co_await Context().User().UpdateAsync(Properties::Builder(player).Cars(std::move(cars)).Build());
    _cards->SetInteractable(true);
}

Task<> DevelopButtonsBehaviour::UnlockCarsAsync() {
    // Kept in a local for the whole loop, so the levels stay alive across the awaits even if newer
    // params arrive.
    const Shared<ParamsWrapper> params = ParamsOf(Context().Params());
    for (const Shared<CarLevel>& car : CarExtensions::LowestLevels(params->Cars->Levels)) {
        // The try is inside the loop, so a car that can't be acquired is logged and the next ones
        // still get their turn.
        try {
            co_await _carService->AcquireAsync(car->Id);
        } catch (...) {
            Context().Logger().Warning("[Develop]: Can't unlock car " + car->Id);
            Context().Logger().Error(std::current_exception());
        }
    }
}

}
