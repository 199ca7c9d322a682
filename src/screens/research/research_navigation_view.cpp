#include "screens/research/research_navigation_view.h"

#include "common/ln_extensions.h"
#include "framework/localization_service.h"
#include "screens/research/research_league_panels.h"

namespace Tavren::Ui {

BEHAVIOUR(ResearchNavigationInfoView)
BEHAVIOUR(ResearchNavigationView)
BEHAVIOUR(ResearchBackgroundView)

using namespace Models;

void ResearchNavigationInfoView::Render(Shared<League> league) {
    if (league) Engine::Start(RenderAsync(std::move(league)));
}

Engine::Task<> ResearchNavigationInfoView::RenderAsync(Shared<League> league) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    _leagueTitleText->SetText(Services::LnExtensions::LeagueTitle(texts, league->Type));
    _leagueNotesText->SetText(LeagueNotice(texts, *league));
    _leagueImage->SetSprite(co_await _assetsService->LeagueResearchAsync(league->Type, 0));
}

void ResearchNavigationView::OnInjectComplete() {
    _backButton->ClickListener().Subscribe(*this, [this] { _backSubject.Emit({}); });
    _scrollButton->ClickListener().Subscribe(*this, [this] { _topSubject.Emit({}); });
    _currentView->ClickListener().Subscribe(*this, [this] { _infoSubject.Emit({}); });
}

void ResearchNavigationView::Render(Shared<League> current, Shared<League> next) {
    _currentView->Render(current);
    _nextView->Render(next);
    if (current && next) _animator->SetTrigger(current->Type > next->Type ? "ToBottom" : "ToTop");
}

void ResearchNavigationView::SetActive(bool isActive) {
    _isActive = isActive;
    _backButton->Object().SetActive(isActive);
    _scrollButton->Object().SetActive(false);
    _currentView->SetInteractable(isActive);
    _nextView->SetInteractable(isActive);
}

void ResearchNavigationView::RenderScroll(ScrollType type) {
    if (!_isActive) return;
    _scrollButton->Object().SetActive(type != ScrollType::None);
    _upIcon->SetActive(type == ScrollType::Up);
    _downIcon->SetActive(type == ScrollType::Down);
}

void ResearchBackgroundView::Render(float height, float posY) {
    Object().SetAnchoredPosition({Object().AnchoredPosition().X, posY});
    Object().SetSize({Object().Size().X, height});
    Engine::Rect seen = _pattern->TextureRect();
    seen.Width = Object().Size().X / PatternWidth;
    seen.Height = height / PatternHeight;
    _pattern->SetTextureRect(seen);
}

}
