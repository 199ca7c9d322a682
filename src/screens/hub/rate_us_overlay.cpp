/*
 * Asks how the player likes the game and passes the answer on. A yes opens the rating popup; a no
 * opens support if a link is set, or else a dialog of thanks. Answering and closing share one
 * latch, so the first of them decides what the service records.
 */
#include "screens/hub/rate_us_overlay.h"

#include "framework/localization_service.h"
#include "framework/privacy_service.h"
#include "platform/build_settings.h"
#include "platform/system_dialog.h"
#include "services/progress/rate_us_service.h"

namespace Tavren::Ui {

BEHAVIOUR(RateUsOverlay)

void RateUsOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, [this] { return AnswerAsync(true); });
    _secondaryActionButton->ClickListener().Subscribe(*this, [this] { return AnswerAsync(false); });
}

Engine::Task<> RateUsOverlay::RenderAsync(Models::Shared<Models::UnitRef>) {
    // Recorded on showing, so it holds even if the player never answers.
    return _rateUsService->SetLastShownRaceIndexAsync();
}

Engine::Task<> RateUsOverlay::AnswerAsync(bool isLiked) {
    // A second tap while the first is being saved ends here.
    const auto turn = _answering.Take();
    if (!turn) co_return;
    const Lumo::ILocalizationService& texts = Context().Localization();
    if (isLiked)
        Context().Privacy().OpenRateAppPopup(0);
    else if (!Platform::Settings().SupportLink.empty())
        Context().Privacy().OpenSupportUrl();
    else
        Platform::SystemDialog::Open(
            {.Title = texts.GetString("rate_us.thanks"), .Message = texts.GetString("rate_us.thanks_text")});
    co_await _rateUsService->SetActionClickedAsync(true);
    co_await CloseAsync();
}

Engine::Task<> RateUsOverlay::OnCloseClick() {
    const auto turn = _answering.Take();
    if (!turn) co_return;
    co_await _rateUsService->SetClosedAsync();
    co_await CloseAsync();
}

}
