#include "screens/research/research_league_panels.h"

#include <algorithm>
#include <cmath>

#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "engine/scene/template.h"
#include "framework/localization_service.h"
#include "framework/utils/transform_extensions.h"
#include "model/car.h"
#include "screens/research/research_item_view.h"
#include "screens/research/research_road.h"

namespace Tavren::Ui {

BEHAVIOUR(ResearchLeagueInfoView)
BEHAVIOUR(ResearchLeagueUnlockCarView)
BEHAVIOUR(ResearchLeagueUnlockView)

using namespace Models;

std::string LeagueNotice(const Lumo::ILocalizationService& texts, const League& league) {
    const int percent = int(std::nearbyint(league.PlayersFactor * 100.0f));  // halves to the even one
    return Engine::Format(texts.GetString("league_notice"), Engine::Format("{0}%", percent));
}

void ResearchLeagueInfoView::Render(Shared<League> league) {
    if (league) Engine::Start(RenderAsync(std::move(league)));
}

Engine::Task<> ResearchLeagueInfoView::RenderAsync(Shared<League> league) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    _titleText->SetText(Services::LnExtensions::LeagueTitle(texts, league->Type));
    _notesText->SetText(LeagueNotice(texts, *league));
    _leagueIconImage->SetSprite(co_await _assetsService->LeagueResearchAsync(league->Type, 0));
    _starsFx->SetMaterial(Engine::Material::Load(co_await _assetsService->LeagueStarsMaterial(league->Type)));
    _shineFx->SetColor(co_await _assetsService->LeagueShineColor(league->Type));
    ResetEffects();
}

void ResearchLeagueInfoView::ResetEffects() {
    for (const bool isActive : {false, true})
        for (Engine::Particles* effect : {_shineFx.Get(), _starsFx.Get()})
            effect->Object().SetActive(isActive);
}

void ResearchLeagueUnlockCarView::Render(std::string carId) {
    Engine::Start(RenderAsync(std::move(carId)));
}

Engine::Task<> ResearchLeagueUnlockCarView::RenderAsync(std::string carId) {
    const List<CarDetails> cars = co_await _carService->ListDetailsAsync(true);
    const auto found = std::ranges::find_if(cars, [&](const auto& one) { return one->Car->Id == carId; });
    if (found == cars.end())
        throw Engine::InvalidOperationException("A league unlocks '" + carId + "', which is no car.");
    const Shared<CarDetails> details = *found;
    _carGradeIcon->SetSprite(co_await _assetsService->GradeCardShineAsync(details->GradeType));
    _carSurfaceView->Render(details->Car);
    co_await ShowPicture(*_carIcon, co_await _assetsService->CarResearchIconWithBuffAsync(carId));
}

void ResearchLeagueUnlockView::Render(const std::vector<std::string>& cars) {
    _unlockTitleText->SetText(Context().Localization().GetString("league_unlock_title"));
    for (Engine::Text* text : {_unlockTitleText.Get(), _unlockNotesText.Get()})
        text->Object().SetActive(!cars.empty());
    for (Engine::SceneObject* old : _carParent->Children())
        old->SetActive(false);  // they go at the end of the frame, and take no room until then
    Utils::TransformExtensions::Clear(_carParent.Get());
    Object().SetSize({Object().Size().X, ResearchRoad::UnlockHeight(cars.size())});
    for (const std::string& carId : cars)
        _carItem.Copy(_carParent.Get())->Render(carId);
}

void ResearchLeagueUnlockView::RenderUnlocked(const std::vector<std::string>& cars) {
    Render(cars);
    _unlockTitleText->SetText(Context().Localization().GetString("league_unlocked_title"));
}

}
