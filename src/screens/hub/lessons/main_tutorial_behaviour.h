#pragma once

#include "engine/core/latch.h"
#include "framework/ui_service.h"
#include "model/tutorial.h"
#include "screens/events/events_behaviour.h"
#include "screens/garage/garage_behaviour.h"
#include "screens/garage/pilot_behaviour.h"
#include "screens/hub/hub_behaviour.h"
#include "screens/hub/tabs_behaviour.h"

namespace Tavren::Services {
struct IBoxesService;
struct IProgressService;
}

namespace Tavren::Ui {
class RacePreviewOverlay;
}

namespace Tavren::Scenes {

// Leads new players through the hub. Whenever a screen opens or closes, or the player turns to another page, it asks
// its lessons, one file for each, and the first that has something to show there shows it. What a player has learned is
// stored when a lesson ends; until then it begins anew, wherever they have gone meanwhile.
class MainTutorialBehaviour final : public Lumo::InjectContextBehaviour {
public:
    MainTutorialBehaviour();
    ~MainTutorialBehaviour() override;

    void Render();
    // Before a race: ends the lessons that the player has passed by and doesn't need any more.
    Engine::Task<> AutoComplete();

private:
    using Step = Models::TutorialStep;
    using Builder = Models::TutorialStepContext::Builder;
    using SocketPtr = Models::Shared<Models::EventSocket>;

    // What lies over the page, but for the tutorial's own steps.
    class Screens {
    public:
        explicit Screens(const Lumo::IUiService& ui);
        bool AreNone() const { return _overlays.empty(); }
        std::size_t Count() const { return _overlays.size(); }
        template <class TOverlay>
        TOverlay* Find() const {
            for (const Lumo::IUiService::OverlayRef& overlay : _overlays)
                if (auto* found = dynamic_cast<TOverlay*>(overlay.Pointer())) return found;
            return nullptr;
        }
        template <class TOverlay>
        TOverlay* Only() const {
            return Count() == 1 ? Find<TOverlay>() : nullptr;
        }

    private:
        std::vector<Lumo::IUiService::OverlayRef> _overlays;
    };

    void OnInjectComplete() override { Engine::Start(BeginAsync()); }
    void OnDestroy() override;
    Engine::Task<> BeginAsync();
    void OpenOverlay(const Lumo::IUiService::OverlayRef& overlay);
    void CloseOverlay(const Lumo::IUiService::OverlayRef& overlay);
    void ChangeTab(const Models::TabOptions& options);
    Engine::Task<> LookUntilSettledAsync();
    Engine::Task<> LookAsync();

    // Each answers whether it shows something.
    Engine::Task<bool> TryPilotLockTutorial();
    Engine::Task<bool> TryCarTutorial();
    Engine::Task<bool> TryPilotTutorial(int step);  // 1 to 3
    Engine::Task<bool> TryDiceTutorial();
    Engine::Task<bool> TryHuntTutorial();
    Engine::Task<bool> TryRacePreviewTutorial();
    Engine::Task<bool> TryEventTutorial();
    Engine::Task<bool> TryBoxTutorial();

    // --- for the lessons
    // At a button, to be tapped; that changes nothing but is counted.
    Builder At(Engine::Button& button, Step step);
    // The same, and the lesson ends with it.
    Builder LastAt(Engine::Button& button, Step step);
    // Once the button has come to rest, unless something has changed again by then.
    Engine::Task<bool> ShowAsync(Builder step);
    void TapCallback(Step step);
    Engine::Task<> Complete(Step step);
    // Whatever the player taps for it.
    void CompleteWith(Engine::Stream<Engine::Unit>& action, Step step);
    void CloseTutorial();
    // The same, while the hub is there.
    std::function<void()> Later(std::function<void(MainTutorialBehaviour&)> action);

    Models::Shared<Models::Properties> Me() const;
    Models::Shared<Models::BaseValuesWrapper> Values() const;
    bool IsSmart() const;
    bool HasKeysForHunt() const;
    // For the race preview.
    Models::Shared<Models::TutorialSubStepContext> HeldBack(Ui::RacePreviewOverlay& preview, Engine::Button& button,
                                                            Step step);
    // For the events page; null: it has no such card.
    Ui::EventItemView* FindCard(const SocketPtr& socket) const;

    FIELD(Ui::TabsBehaviour, _tabsBehaviour);
    FIELD(Ui::PilotBehaviour, _pilotBehaviour);
    FIELD(Ui::GarageBehaviour, _garageBehaviour);
    FIELD(Ui::HubBehaviour, _hubBehaviour);
    FIELD(Ui::EventsBehaviour, _eventsBehaviour);
    INJECT(Services::ITutorialService, _tutorialService);
    INJECT(Services::ITabsService, _tabsService);
    INJECT(Services::IRouletteService, _rouletteService);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IBoxesService, _boxesService);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IProgressService, _progressService);

    bool _isDue = false;  // something has changed since the last look
    Engine::Latch _looking;
    bool _hasArrived = false;             // and had a first look at the hub
    Engine::SubscriptionSlot _performed;  // what the player does elsewhere than on the step
};

}
