#include "screens/research/research_league_info_overlay.h"

#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "framework/localization_service.h"
#include "framework/utils/math_utils.h"
#include "screens/research/research_league_panels.h"

namespace Tavren::Ui {

BEHAVIOUR(ResearchLeagueInfoOverlay)

using namespace Models;

Engine::Task<> ResearchLeagueInfoOverlay::RenderAsync(Shared<ResearchLeagueInfoContext> args) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    const League& league = *args->League;
    _titleText->SetText(Services::LnExtensions::LeagueTitle(texts, league.Type));
    _notesText->SetText(LeagueNotice(texts, league));
    _leagueIconImage->SetSprite(co_await _assetsService->LeagueResearchAsync(league.Type, 0));
    RenderSoftBonus(league);
    RenderCardsBonus(league);
}

void ResearchLeagueInfoOverlay::RenderSoftBonus(const League& league) {
    RenderBonus(
        {league.SoftFactor, "soft", *_cashBuffIcon, *_cashBonusPercentText, *_cashBonusTitleText, *_cashBonusDescText});
}

void ResearchLeagueInfoOverlay::RenderCardsBonus(const League& league) {
    RenderBonus({league.CardsFactor, "cards", *_cardsBuffIcon, *_cardsBonusPercentText, *_cardsBonusTitleText,
                 *_cardsBonusDescText});
}

void ResearchLeagueInfoOverlay::RenderBonus(const Bonus& bonus) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    const float factor = bonus.Factor - 1.0f;
    const bool hasBonus = factor > 0.0f;
    bonus.Icon.Object().SetActive(hasBonus);
    bonus.Percent.Object().SetActive(hasBonus);
    bonus.Percent.SetText(Engine::Format("{0}%", Utils::MathUtils::RoundToInt(factor * 100.0f)));
    bonus.Title.SetText(texts.GetString(hasBonus ? "bonus_" + bonus.Name + "_title" : "no_bonus"));
    bonus.Notes.SetText(texts.GetString(hasBonus ? "bonus_" + bonus.Name + "_desc" : "no_bonus_" + bonus.Name));
}

}
