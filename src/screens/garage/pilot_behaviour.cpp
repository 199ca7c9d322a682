/*
 * Runs the pilot tab: it draws three training cards and opens an overlay for the first two. A tap
 * on one of these first checks whether it is unlocked; if not, a tip tells how many cups are
 * missing, otherwise the roulette or the hunt opens and the pilot's model is hidden till it
 * closes. The cards are drawn again on user updates and when the tab is shown, while their timers
 * run on a separate half-second beat.
 */
#include "screens/garage/pilot_behaviour.h"

#include "common/tabs_service.h"
#include "engine/scene/world.h"
#include "framework/params_service.h"
#include "framework/ui_service.h"
#include "framework/user_service.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "screens/hunts/hunt_idol_overlay.h"
#include "screens/hunts/hunt_info_overlay.h"
#include "screens/hunts/hunt_overlay.h"
#include "screens/roulette/roulette_info_overlay.h"
#include "screens/roulette/roulette_overlay.h"
#include "services/roulette/roulette_service.h"

namespace Tavren::Ui {

BEHAVIOUR(PilotBehaviour)

using namespace Models;

namespace {
constexpr double DefaultInterval = 0.5;  // seconds
}

PilotBehaviour::PilotBehaviour() = default;
PilotBehaviour::~PilotBehaviour() = default;

void PilotBehaviour::OnInjectComplete() {
    _training1View->ClickListener().Subscribe(*this, &PilotBehaviour::OnTraining1Click);
    _training1View->InfoClickListener().Subscribe(
        *this, [this] { return Context().Ui().OpenOverlayAsync<RouletteInfoOverlay>(); });
    _training2View->ClickListener().Subscribe(*this, &PilotBehaviour::OnTraining2Click);
    _training2View->InfoClickListener().Subscribe(
        *this, [this] { return Context().Ui().OpenOverlayAsync<HuntInfoOverlay>(); });
    Context().User().UpdateListener().Subscribe(*this, &PilotBehaviour::RenderAsync);
    Engine::Every(DefaultInterval, [this] { RenderTimers(); }, true).Until(*this);
}

void PilotBehaviour::RenderTimers() {
    // Started without waiting for one another, so a slow answer for one timer doesn't hold up the
    // rest.
    for (PilotTrainingView* view : {_training1View.Get(), _training2View.Get(), _training3View.Get()})
        Engine::Start(view->RenderTimer());
}

void PilotBehaviour::SetActive(TabOptions args) {
    LayoutBehaviour::SetActive(args);
    // LayoutBehaviour is told in any case; the tabs and the drawing follow only if TrySetActive
    // agrees.
    if (!TrySetActive(args)) return;
    Engine::Start(_tabsService->ShowAsync());
    Engine::Start(RenderAsync());
}

Engine::Task<> PilotBehaviour::RenderAsync() {
    // Held as a shared pointer, so all three thresholds come from the same object even if the
    // params are replaced during the awaits.
    const Shared<BaseValuesWrapper> values = ParamsOf(Context().Params())->Values->Default;
    co_await _metascoreView->RenderAsync();
    co_await _training1View->RenderAsync(values->PilotTraining1StartFrom);
    co_await _training2View->RenderAsync(values->PilotTraining2StartFrom);
    co_await _training3View->RenderAsync(values->PilotTraining3StartFrom);
}

template <class TOverlay>
void PilotBehaviour::HideModelUntilClosed(const Engine::Ref<TOverlay>& overlay) {
    // Comes after the await in the caller's argument, so the model vanishes only once the overlay
    // is there, and stays if opening throws.
    _modelLayout->SetActive(false);
    overlay->CloseListener().Subscribe(*this, [this] { _modelLayout->SetActive(true); });
}

Engine::Task<> PilotBehaviour::OnTraining1Click() {
    // False until SetUnlockable has said otherwise, so a tap before the first render gives the
    // tip.
    if (!_training1View->IsUnlock()) {
        _training1View->RenderLockTip(PlayerOf(Context().User())->MaxCups,
                                      ParamsOf(Context().Params())->Values->Default->PilotTraining1StartFrom);
        co_return;
    }
    const List<RouletteItemContext> items = co_await _rouletteService->ListAsync();
    HideModelUntilClosed(co_await Context().Ui().OpenOverlayAsync<RouletteOverlay>(Share(RouletteContext{items})));
}

Engine::Task<> PilotBehaviour::OnTraining2Click() {
    const Shared<ParamsWrapper> params = ParamsOf(Context().Params());
    if (!_training2View->IsUnlock()) {
        _training2View->RenderLockTip(PlayerOf(Context().User())->MaxCups,
                                      params->Values->Default->PilotTraining2StartFrom);
        co_return;
    }
    // The params decide which hunt is on; a type without an overlay here is an error, not a silent
    // tap.
    switch (params->Hunts->Settings->Type) {
        case HuntType::Keys:
            HideModelUntilClosed(co_await Context().Ui().OpenOverlayAsync<HuntOverlay>());
            break;
        case HuntType::Idols:
            HideModelUntilClosed(co_await Context().Ui().OpenOverlayAsync<HuntIdolOverlay>());
            break;
        default:
            throw Engine::ArgumentOutOfRangeException("Type");
    }
}

}
