#include "screens/research/research_cell_view.h"

#include <algorithm>

#include "common/assets_service.h"
#include "framework/haptic_service.h"
#include "framework/localization_service.h"
#include "framework/utils/ui_utils.h"
#include "services/analytics/haptic_clips.h"
#include "services/progress/progress_service.h"

namespace Tavren::Ui {

BEHAVIOUR(ResearchBannerView)
BEHAVIOUR(ResearchTrainingView)

using namespace Models;

namespace {
float ProgressAt(int cups, const ResearchDetails& reached) {
    if (cups == reached.RankCups) return reached.Progress;
    return cups < reached.RankCups ? 1.0f : 0.0f;
}
}

void ResearchCellView::Render(const ResearchDetails& currentRank, const ResearchDetails& maxRank) {
    const int cups = _researchable->Cups;
    _currentCupsSlider->SetValue(ProgressAt(cups, currentRank));
    _maxCupsSlider->SetValue(ProgressAt(cups, maxRank));
    _rankValueText->SetText(std::to_string(cups));
    _lockImage->Object().SetActive(cups > maxRank.RankCups);
    SetHandle(cups == currentRank.RankCups, currentRank.CurrentCups);
}

void ResearchCellView::PlaceAt(float posY, float height) {
    _rectTransform->SetAnchoredPosition({0.0f, posY});
    _rectTransform->SetSize({_rectTransform->Size().X, height});
    // They lie, turned upright.
    for (Engine::Slider* bar : {_currentCupsSlider.Get(), _maxCupsSlider.Get()})
        bar->Object().SetSize({height, bar->Object().Size().Y});
}

void ResearchCellView::SetHandle(bool isRender, int value) {
    _sliderHandle->SetActive(isRender);
    _sliderHandleText->SetText(std::to_string(value));
}

void ResearchCellView::RenderFrom(const ResearchEffectDetails& current) {
    SetHandle(false, current.CupsFrom);
    _currentCupsSlider->SetValue(current.ProgressFrom);
}

Engine::Task<> ResearchCellView::RenderToAsync(Shared<ResearchEffectDetails> current, float duration) {
    SetHandle(true, current->CupsFrom);
    _lockImage->Object().SetActive(false);
    const Engine::Tween bar =
        Engine::Tween::Slide(_currentCupsSlider, current->ProgressTo, duration).Ease(Engine::Ease::Linear);
    const Engine::Tween count =
        Utils::UiUtils::Recount(*_sliderHandleText, current->CupsFrom, current->CupsTo, duration, [this](int) {
            Context().Haptic().Accumulate(std::make_shared<const Services::ReCountClip>());
        }).Ease(Engine::Ease::Linear);
    co_await bar.Finished();
    co_await count.Finished();
}

Engine::Task<> ResearchCellView::RenderProgressAsync(Services::IProgressService& progress,
                                                     Services::IAssetsService& assets) {
    const Shared<ResearchDetails> currentRank = co_await progress.ResearchDetailsAsync();
    const Shared<ResearchDetails> maxRank = co_await progress.MaxResearchDetailsAsync();
    const Shared<League> league = ResearchRoad::LeagueOf(co_await progress.ListLeaguesAsync(), _researchable->Cups);
    _lockImage->SetColor(co_await assets.LeagueLockColor(league->Type));
    Render(*currentRank, *maxRank);
}

void ResearchBannerView::Render(Shared<Banner> banner, float posY) {
    SetResearchable(banner);
    Engine::Start(RenderAsync(std::move(banner), posY));
}

Engine::Task<> ResearchBannerView::RenderAsync(Shared<Banner> banner, float posY) {
    PlaceAt(posY);
    const auto announces = [&](TabType tab) { return std::ranges::find(banner->Types, tab) != banner->Types.end(); };
    _shopLayout->SetActive(announces(TabType::Shop));
    _garageLayout->SetActive(announces(TabType::Garage));
    _eventsLayout->SetActive(announces(TabType::Events));
    co_await RenderProgressAsync(*_progressService, *_assetsService);
}

void ResearchTrainingView::Render(Shared<Training> training, float posY) {
    SetResearchable(training);
    Engine::Start(RenderAsync(std::move(training), posY));
}

Engine::Task<> ResearchTrainingView::RenderAsync(Shared<Training> training, float posY) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    PlaceAt(posY);
    if (training->Type == TrainingType::Hunt) _titleText->SetText(texts.GetString("pilot_training_2.title"));
    co_await RenderProgressAsync(*_progressService, *_assetsService);
}

}
