#pragma once

#include <functional>

#include "engine/scene/ref.h"
#include "model/record_builder.h"

namespace Engine {
class Button;
}

namespace Tavren::Models {

// The last completed step is stored by its number, so numbers never change. Blocks of steps are half-open ranges.
enum class TutorialStep {
    None = 0,
    // In the first race.
    CoreAutoPlay = 10,
    CoreNitro = 20,
    // In the hub.
    GoToPilotLock = 30,
    TapToSpinLock = 40,
    GoToRace = 50,
    GoToGarage = 60,
    TapToSelectCar = 70,
    TapToCarLevelUp = 80,
    TapToCarConfirm = 90,
    TapToBox = 100,
    TapToOpenBox = 110,
    PreviewSelectCar1 = 120,
    GoToPilot1 = 130,
    TapToTraining1 = 140,
    TapToSpin1 = 150,
    PreviewSelectCar2 = 160,
    GoToPilot2 = 170,
    TapToTraining2 = 180,
    TapToSpin2 = 190,
    GoToPilot3 = 200,
    TapToTraining3 = 210,
    TapToSpin3 = 220,
    GoToEvents = 230,
    TapToEvent = 240,
    GoToRaceFromEvent = 250,
    TapToDice = 260,
    TapToDiceRoll = 270,
    GoToPilotHunt = 280,
    TapToHunt = 290,
    TapToHuntBox = 300,
    Complete = 1000,
    // Hints after the tutorial; never stored.
    OutsideSelectCar = 1010,
    OutsideSelectCarForced = 1011,
    OutsideTapToBox = 1030,
    OutsideTapToOpenBox = 1031,
    OutsideEventsSelectCar = 1040,
    OutsideGoToEvents = 1041,
    OutsideTapToEvent = 1042,
    OutsideGoToRaceFromEvent = 1043,
};
ENUM_NAMES(TutorialStep, None, CoreAutoPlay, CoreNitro, GoToPilotLock, TapToSpinLock, GoToRace, GoToGarage,
           TapToSelectCar, TapToCarLevelUp, TapToCarConfirm, TapToBox, TapToOpenBox, PreviewSelectCar1, GoToPilot1,
           TapToTraining1, TapToSpin1, PreviewSelectCar2, GoToPilot2, TapToTraining2, TapToSpin2, GoToPilot3,
           TapToTraining3, TapToSpin3, GoToEvents, TapToEvent, GoToRaceFromEvent, TapToDice, TapToDiceRoll,
           GoToPilotHunt, TapToHunt, TapToHuntBox, Complete, OutsideSelectCar, OutsideSelectCarForced, OutsideTapToBox,
           OutsideTapToOpenBox, OutsideEventsSelectCar, OutsideGoToEvents, OutsideTapToEvent, OutsideGoToRaceFromEvent)

// The numbering of old player records.
enum class TutorialStepOld {
    None = 0,
    CoreAutoPlay,
    CoreNitro,
    GoToPilotLock,
    TapToSpinLock,
    GoToRace,
    GoToGarage,
    TapToSelectCar,
    TapToCarLevelUp,
    TapToCarConfirm,
    TapToBox,
    TapToOpenBox,
    GoToPilot1,
    TapToTraining1,
    TapToSpin1,
    PreviewSelectCar,
    GoToPilot2,
    TapToTraining,
    TapToSpin2,
    GoToEvents,
    TapToEvent,
    GoToRaceFromEvent,
    TapToDice,
    TapToDiceRoll,
    GoToPilotHunt,
    TapToHunt,
    TapToHuntBox,
    Complete = 100,
};
ENUM_NAMES(TutorialStepOld, None, CoreAutoPlay, CoreNitro, GoToPilotLock, TapToSpinLock, GoToRace, GoToGarage,
           TapToSelectCar, TapToCarLevelUp, TapToCarConfirm, TapToBox, TapToOpenBox, GoToPilot1, TapToTraining1,
           TapToSpin1, PreviewSelectCar, GoToPilot2, TapToTraining, TapToSpin2, GoToEvents, TapToEvent,
           GoToRaceFromEvent, TapToDice, TapToDiceRoll, GoToPilotHunt, TapToHunt, TapToHuntBox, Complete)

// The car that the tutorial's event gives.
inline constexpr std::string_view TutorialCarId = "duck";
// Whoever loses on it gets to know the events.
inline constexpr std::string_view TutorialTrackId = "zizaRizuDay";

// The dimming layer and its cut-out.
enum class TutorialOverlayType { None, Full, Circle, Square };
ENUM_NAMES(TutorialOverlayType, None, Full, Circle, Square)

enum class TutorialNoticeType { None, Bubble, ProTip, Talk, EnemyTalk };
ENUM_NAMES(TutorialNoticeType, None, Bubble, ProTip, Talk, EnemyTalk)

// Where the hand points.
enum class TutorialPointerType { None, Up, Down, Left, Right };
ENUM_NAMES(TutorialPointerType, None, Up, Down, Left, Right)

// Which tap performs the step.
enum class TutorialAreaType {
    None,
    Full,  // anywhere
    Area,  // on the cut-out
};
ENUM_NAMES(TutorialAreaType, None, Full, Area)

// What one step shows, and what the player has to do.
struct TutorialStepContext {
    TutorialStep Step = TutorialStep::None;
    TutorialOverlayType OverlayType = TutorialOverlayType::None;
    TutorialNoticeType NoticeType = TutorialNoticeType::None;
    TutorialPointerType PointerType = TutorialPointerType::Down;
    TutorialAreaType AreaType = TutorialAreaType::Area;
    bool ForceClick = false;        // the press performs it, not the release
    bool WithEffect = false;        // the hand moves
    float Duration = 0.0f;          // seconds after which it performs itself; 0: never
    float VerticalPosition = 0.0f;  // of the notice; 0: above the button
    Shared<TutorialSubStepContext> SubContext;
    Engine::Handle<Engine::Button> FocusButton;  // what the step is about; clicked when it is performed
    std::function<void()> Callback;              // after that

    class Builder;
};
BUILDER(TutorialStepContext, Step, OverlayType, NoticeType, PointerType, AreaType, ForceClick, WithEffect, Duration,
        VerticalPosition, SubContext, FocusButton, Callback)

// A second target on the same screen.
struct TutorialSubStepContext {
    Shared<TutorialStepContext> Context;  // shown once it is tapped
    Engine::Handle<Engine::Button> Button;
    std::function<void()> Callback;  // called first

    class Builder;
};
BUILDER(TutorialSubStepContext, Context, Button, Callback)

namespace TutorialStepContextExtensions {
std::string FetchKey(const TutorialStepContext& context);  // of its text: "tutorial.step_10"
}

}
