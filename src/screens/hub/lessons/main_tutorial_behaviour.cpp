/*
 * Decides when to look for a tutorial step and how it gets onto the screen. Overlays, tab clicks,
 * car changes and the events page lead to Render(), which marks a look as due; a single loop then
 * waits a frame and asks the lessons in a fixed order until one answers true. That lesson
 * describes its step with a builder and hands it to ShowAsync, which waits for the button to rest
 * and plays it. If no lesson answers, the tutorial is closed. A new due look makes a waiting step
 * give up, and the loop goes round again.
 */
#include "screens/hub/lessons/main_tutorial_behaviour.h"

#include "common/tabs_service.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "framework/params_service.h"
#include "framework/user_service.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "screens/race/preview/race_preview_overlay.h"
#include "screens/tutorial/tutorial_overlay.h"
#include "services/boxes/boxes_service.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"
#include "services/roulette/roulette_service.h"
#include "services/tutorial/tutorial_service.h"

namespace Tavren::Scenes {

BEHAVIOUR(MainTutorialBehaviour)

using namespace Models;
using Engine::Task;
using Lumo::IUiService;

namespace {
constexpr int FramesAtRest = 3;
constexpr double LongestMove = 0.4;  // seconds; some buttons never stop swinging
// In the same units as the button's rectangle and the screen's width, with which it is compared.
constexpr float HandLength = 300.0f;

// The tutorial's steps are overlays themselves. If they counted, each step shown would set off a
// new look, and no lesson would find the page free.
bool IsStep(const IUiService::OverlayRef& overlay) {
    return dynamic_cast<Ui::TutorialOverlay*>(overlay.Pointer()) != nullptr;
}
}

MainTutorialBehaviour::MainTutorialBehaviour() = default;
MainTutorialBehaviour::~MainTutorialBehaviour() = default;

MainTutorialBehaviour::Screens::Screens(const IUiService& ui) : _overlays(ui.Overlays()) {
    std::erase_if(_overlays, IsStep);
}

Task<> MainTutorialBehaviour::BeginAsync() {
    // With the tutorial completed nothing is subscribed, so changes in the hub start no looks.
    if (co_await _tutorialService->HasCompletedAsync()) co_return;
    Context().Ui().OpenListener().Subscribe(*this, &MainTutorialBehaviour::OpenOverlay);
    Context().Ui().CloseListener().Subscribe(*this, &MainTutorialBehaviour::CloseOverlay);
    _tabsBehaviour->OnClickListener().Subscribe(*this, &MainTutorialBehaviour::ChangeTab);
    _garageBehaviour->ChangeCarListener().Subscribe(*this, [this] { Render(); });
    _eventsBehaviour->RenderListener().Subscribe(*this, [this] { Render(); });
    // The subscriptions only tell of later changes, so the present state needs a first look of its
    // own.
    Render();
}

void MainTutorialBehaviour::OnDestroy() {
    // If the service was never looked up, this hub can't have played a step, and there is nothing
    // to close.
    if (_tutorialService.IsLookedUp()) CloseTutorial();
}

void MainTutorialBehaviour::OpenOverlay(const IUiService::OverlayRef& overlay) {
    if (IsStep(overlay)) return;
    if (auto* preview = dynamic_cast<Ui::RacePreviewOverlay*>(overlay.Pointer())) {
        preview->ChangeCarListener().Subscribe(*this, [this] { Render(); }).Until(*preview);
        // Until then there is something to teach there.
        if (Me()->MaxCups < Values()->SelectCarCupsCount) preview->CarListView().PrepareForLessons();
    }
    Render();
}

void MainTutorialBehaviour::CloseOverlay(const IUiService::OverlayRef& overlay) {
    if (!IsStep(overlay)) Render();
}

void MainTutorialBehaviour::ChangeTab(const TabOptions& options) {
    // That page says itself when its cards are there.
    if (options.Type != TabType::Events) Render();
}

void MainTutorialBehaviour::Render() {
    // Set before the start, as the loop tests it at once. If a loop is already running, the new
    // one ends without a turn and the running one picks up the flag.
    _isDue = true;
    Engine::Start(LookUntilSettledAsync());
}

Task<> MainTutorialBehaviour::LookUntilSettledAsync() {
    const auto turn = _looking.Take();  // one at a time
    while (turn && _isDue && IsAlive()) {
        // Changes that come together within this frame share one look. The flag is cleared after
        // the wait but before the look, so a Render() during the look sets it again and brings
        // another round.
        co_await Engine::WaitFrame();
        _isDue = false;
        // The look is waited for without passing its failure on, so a lesson that fails is
        // reported and the loop can still serve later changes.
        const Task<> look = LookAsync();
        co_await look.Settled();
        if (look.Status() == Engine::TaskStatus::Failed) Engine::ReportUnhandled(look.Failure());
    }
}

// The order is the precedence: the first lesson to answer true keeps the later ones from being
// asked. CloseTutorial() is reached only if all have answered false, which also removes a step
// that no longer fits.
Task<> MainTutorialBehaviour::LookAsync() {
    if (co_await TryPilotLockTutorial()) co_return;
    if (co_await TryCarTutorial()) co_return;
    for (int step = 1; step <= 3; ++step)
        if (co_await TryPilotTutorial(step)) co_return;
    if (co_await TryDiceTutorial()) co_return;
    if (co_await TryHuntTutorial()) co_return;
    if (co_await TryRacePreviewTutorial()) co_return;
    if (co_await TryEventTutorial()) co_return;
    if (co_await TryBoxTutorial()) co_return;
    CloseTutorial();
}

// --- for the lessons

std::function<void()> MainTutorialBehaviour::Later(std::function<void(MainTutorialBehaviour&)> action) {
    // The callback holds a handle and not a bare pointer, because a step can be tapped after the
    // hub has gone; it then does nothing.
    return [self = Engine::Handle(this), action = std::move(action)] {
        if (self) action(*self);
    };
}

MainTutorialBehaviour::Builder MainTutorialBehaviour::At(Engine::Button& button, Step step) {
    return Builder().Step(step).FocusButton(button).Callback(
        Later([step](MainTutorialBehaviour& self) { self.TapCallback(step); }));
}

MainTutorialBehaviour::Builder MainTutorialBehaviour::LastAt(Engine::Button& button, Step step) {
    return Builder().Step(step).FocusButton(button).Callback(
        Later([step](MainTutorialBehaviour& self) { Engine::Start(self.Complete(step)); }));
}

// The hole in the darkness doesn't follow a button: screens pop in, and lists are still being filled.
Task<bool> MainTutorialBehaviour::ShowAsync(Builder step) {
    const Shared<TutorialStepContext> context = step.Build();
    Engine::Vector2 place;
    const double latest = Engine::Time::Real() + LongestMove;
    // The first frame always makes still 1, and each further frame with a move under half a unit
    // adds one, so a resting button is accepted in the third. A larger move sets it back to 1.
    // When the time runs out, the last place is taken even if the button still moves.
    for (int still = 0; still < FramesAtRest && Engine::Time::Real() < latest;) {
        co_await Engine::WaitFrame();
        // True although nothing is shown: LookAsync then neither asks the other lessons nor closes
        // the tutorial on a state that is already out of date.
        if (_isDue || !IsAlive() || !context->FocusButton) co_return true;
        const Engine::Vector2 now = Engine::Screen::PositionOf(context->FocusButton->Object());
        still = (now - place).Length() < 0.5f ? still + 1 : 1;
        place = now;
    }
    // A hole beside the screen would leave nothing but darkness.
    const Engine::Rect screen{0.0f, 0.0f, Engine::Screen::Width(), Engine::Screen::Height()};
    // False lets the next lesson try.
    if (!context->FocusButton->IsActiveAndEnabled() || !screen.Contains(place)) co_return false;
    // From below, where nobody reads any more, unless the screen ends there; and from the side that has room.
    const Engine::Rect button = context->FocusButton->Object().WorldRect();
    // A button at Y 350 has more than the hand's 300 below it, so the hand turns to Up; at 250 it
    // stays Down.
    if (context->PointerType == TutorialPointerType::Down && button.Y > HandLength)
        step.PointerType(TutorialPointerType::Up);
    // On a screen 1000 wide, a right edge at 750 would need 1050, so the hand changes sides; at
    // 700 it just fits and stays.
    if (context->PointerType == TutorialPointerType::Left && button.Max().X + HandLength > screen.Width)
        step.PointerType(TutorialPointerType::Right);
    // Built again, so that a pointer turned above is part of what is played.
    _tutorialService->Play(step.Build());
    co_return true;
}

void MainTutorialBehaviour::TapCallback(Step step) {
    Engine::Start(_tutorialService->TapAsync(step));
}

Task<> MainTutorialBehaviour::Complete(Step step) {
    co_await _tutorialService->TapAsync(step);
    co_await _tutorialService->CompleteAsync(step);
}

void MainTutorialBehaviour::CompleteWith(Engine::Stream<Engine::Unit>& action, Step step) {
    _performed = action.Subscribe(*this, [this, step] {
        // Both captures are copied to locals first. Clear() may destroy the closure they live in,
        // and reading them from it afterwards would touch freed memory.
        MainTutorialBehaviour& self = *this;
        const Step done = step;
        self._performed.Clear();  // ends this handler, with all that it holds
        return self.Complete(done);
    });
}

void MainTutorialBehaviour::CloseTutorial() {
    Engine::Start(_tutorialService->CloseAsync());
}

Shared<Properties> MainTutorialBehaviour::Me() const {
    return PlayerOf(Context().User());
}

Shared<BaseValuesWrapper> MainTutorialBehaviour::Values() const {
    return ParamsOf(Context().Params())->Values->Default;
}

// Lets the box and event lessons show their hints when it isn't their turn in the tutorial.
bool MainTutorialBehaviour::IsSmart() const {
    return Values()->TutorialType == TutorialType::Smart;
}

}
