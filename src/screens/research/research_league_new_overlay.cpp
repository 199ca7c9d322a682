#include "screens/research/research_league_new_overlay.h"

#include "framework/utils/game_object_extensions.h"
#include "screens/parts/waiting_screen.h"

namespace Tavren::Ui {

BEHAVIOUR(ResearchLeagueNewOverlay)

using namespace Models;
using namespace Utils;

void ResearchLeagueNewOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, &ResearchLeagueNewOverlay::OnActionClick);
}

Engine::Task<> ResearchLeagueNewOverlay::RenderAsync(Shared<ResearchLeagueNewContext> args) {
    _actionButton->Object().SetActive(false);
    _infoView->Object().SetActive(false);
    _unlockView->Object().SetActive(false);
    _tapText->Object().SetActive(false);
    co_await ShownAsync(Object());
    _audioTrackService->Play(Services::AudioTrackType::Congrats);
    _infoView->Render(args->League);
    _unlockView->RenderUnlocked(args->League->UnlocksCars);
    co_await GameObjectExtensions::ShowBounceAsync(_infoView);
    co_await GameObjectExtensions::ShowBounceAsync(_unlockView);
    _tapText->Object().SetActive(true);
    _actionButton->Object().SetActive(true);
    GameObjectExtensions::LoopBounce(_tapText);
}

Engine::Task<> ResearchLeagueNewOverlay::OnActionClick() {
    _actionButton->SetInteractable(false);
    co_await CloseAsync();
}

}
