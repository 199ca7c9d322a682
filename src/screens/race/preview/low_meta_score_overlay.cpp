/*
 * Fills the dialog that warns of a stronger rival and turns a tap on one of its three buttons into
 * one event, followed by closing. Rendering first settles whether training is advised, then stores
 * that the player has been warned, then shows the scores, the text and the one button that fits.
 * All three buttons share one guard, so the first tap decides and later ones do nothing.
 */
#include "screens/race/preview/low_meta_score_overlay.h"

#include "framework/localization_service.h"
#include "framework/params_service.h"
#include "framework/user_service.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/roulette.h"
#include "model/values.h"
#include "services/roulette/roulette_service.h"

namespace Tavren::Ui {

BEHAVIOUR(LowMetaScoreOverlay)

using namespace Models;

void LowMetaScoreOverlay::OnInjectComplete() {
    Choose(*_raceButton, _onRaceClickSubject);
    Choose(*_eventButton, _onEventClickSubject);
    Choose(*_trainButton, _onTrainClickSubject);
}

void LowMetaScoreOverlay::Choose(Engine::Button& button, Engine::Subject<Engine::Unit>& subject) {
    // The subject is captured by reference, which holds because each caller passes a member of
    // this same object.
    button.ClickListener().Subscribe(*this, [this, &subject]() -> Engine::Task<> {
        if (!_chosen.Begin()) return {};
        subject.Emit();
        return CloseAsync();
    });
}

Engine::Task<> LowMetaScoreOverlay::RenderAsync(Shared<LowMetaScoreContext> args) {
    const Shared<RouletteIndex> roulette = PlayerOf(Context().User())->RouletteIndex;
    // The service is asked last, and only when the cheap tests pass: 3 spins get that far, 4
    // don't. No roulette index counts as 0 spins.
    const bool withNotice = ParamsOf(Context().Params())->Values->Default->TutorialType == TutorialType::Smart &&
                            (roulette ? roulette->SpinCount : 0) < RouletteSpinCount &&
                            co_await _rouletteService->HasEnoughAsync();

    co_await Context().User().UpdateAsync(
        Properties::Builder(PlayerOf(Context().User())).MetaScoreWarningDisabled(true).Build());

    _lowMetaScoreView->Render(args->BaseMetaScore, args->RequiredBaseMetaScore);
    _descriptionText->SetText(Context().Localization().GetString(withNotice ? "strong_opponent_warning_training"
                                                                            : "strong_opponent_warning"));
    // The three conditions exclude each other, so exactly one button is active.
    _raceButton->Object().SetActive(!args->EventContext && !withNotice);
    _eventButton->Object().SetActive(args->EventContext && !withNotice);
    _trainButton->Object().SetActive(withNotice);
}

}
