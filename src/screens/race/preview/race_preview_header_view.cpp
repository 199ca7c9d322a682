/*
 * Fills the head of the race preview in one of two ways: league picture and race number for an
 * ordinary race, or event title with the race number below it. Render picks the way by whether
 * there is an event context and starts it without waiting. For an event with limits it also shows
 * a hint, whose sentence comes from the special rules view. The hint button opens an explanation
 * and the fade button closes it.
 */
#include "screens/race/preview/race_preview_header_view.h"

#include "common/assets_service.h"
#include "engine/core/format.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/race.h"
#include "services/events/events_service.h"
#include "services/progress/progress_service.h"

namespace Tavren::Ui {

BEHAVIOUR(RacePreviewHeaderView)

using namespace Models;

void RacePreviewHeaderView::OnInjectComplete() {
    _restrictionsHintButton->ClickListener().Subscribe(*this, [this] { ShowHint(true); });
    _fadeButton->ClickListener().Subscribe(*this, [this] { ShowHint(false); });
}

void RacePreviewHeaderView::ShowHint(bool isShown) {
    if (isShown)
        _restrictionsHintView->Render(Context().Localization().GetString("restriction_title"));
    else
        _restrictionsHintView->Hide();
    // The fade button is active only along with the hint, as a tap on it is what hides the hint.
    _fadeButton->Object().SetActive(isShown);
}

void RacePreviewHeaderView::Render(Shared<RacePreviewResultContext> args) {
    // Hidden before anything is awaited. Only an event with limits shows it again, so no old hint
    // stays up in the meantime.
    _restrictionsHintLayout->SetActive(false);
    Engine::Start(args->EventContext ? RenderEventAsync(args->EventContext) : RenderDefaultAsync());
}

std::string RacePreviewHeaderView::RaceNumberText(std::optional<int> number) const {
    return Engine::Format(Context().Localization().GetString("race_result_title_text"),
                          number ? std::to_string(*number) : std::string());
}

Engine::Task<> RacePreviewHeaderView::RenderDefaultAsync() {
    const Shared<League> league = co_await _progressService->CurrentLeagueAsync();
    _leagueImage->SetSprite(co_await _assetsService->LeagueResearchAsync(league->Type, 0));
    const Shared<RaceIndex> index = PlayerOf(Context().User())->RaceIndex;
    // The index counts from 0, so a base of 0 is shown as race 1. A player without an index gets
    // the title with an empty number.
    _titleText->SetText(RaceNumberText(index ? std::optional(index->Base + 1) : std::nullopt));
    _subTitleText->Object().SetActive(false);
}

Engine::Task<> RacePreviewHeaderView::RenderEventAsync(Shared<EventContext> context) {
    const Shared<Event> event = co_await _eventsService->FindAsync(context->Socket);
    _titleText->SetText(Context().Localization().GetString(EventExtensions::TitleKey(*event)));
    _subTitleText->SetText(RaceNumberText(context->Socket->CurrentIndex + 1));
    _leagueImage->Object().SetActive(false);
    _subTitleText->Object().SetActive(true);
    // Leaves before the rules view is asked, as that would build and keep a sentence with no
    // limits in it.
    if (event->AllowedGradeTypes.empty() && event->AllowedSurfaceTypes.empty()) co_return;
    _restrictionsHintText->SetText(co_await _specialRulesView->GetRestrictionText(event));
    _restrictionsHintLayout->SetActive(true);
}

}
