#pragma once

#include "common/assets_service.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/ui/value_controls.h"
#include "framework/inject_context_behaviour.h"
#include "model/progress.h"
#include "screens/research/research_road.h"
#include "services/progress/progress_service.h"

namespace Tavren::Ui {

// Base of the road's cells: a milestone with the way to the next one. Each kind's Render takes the milestone, and its
// place at the lower end of the cell; it tells the milestone at once.
class ResearchCellView : public Lumo::InjectContextBehaviour {
public:
    const Models::Shared<Models::IResearchable>& Researchable() const { return _researchable; }
    void SetResearchable(Models::Shared<Models::IResearchable> milestone) { _researchable = std::move(milestone); }

    // The player's cups now, and the most that they ever had.
    void Render(const Models::ResearchDetails& currentRank, const Models::ResearchDetails& maxRank);
    void SetHandle(bool isRender, int value);

    // The way that won cups go: how it begins, and until its end.
    void RenderFrom(const Models::ResearchEffectDetails& current);
    Engine::Task<> RenderToAsync(Models::Shared<Models::ResearchEffectDetails> current, float duration);

protected:
    void PlaceAt(float posY, float height = ResearchRoad::RankHeight);
    // The bars, and the colour of the league in which the milestone lies.
    Engine::Task<> RenderProgressAsync(Services::IProgressService& progress, Services::IAssetsService& assets);

    FIELD(Engine::SceneObject, _rectTransform);
    FIELD(Engine::Image, _lockImage);
    FIELD(Engine::Text, _rankValueText);
    FIELD(Engine::Slider, _currentCupsSlider);
    FIELD(Engine::Slider, _maxCupsSlider);
    FIELD(Engine::SceneObject, _sliderHandle);
    FIELD(Engine::Text, _sliderHandleText);

private:
    Models::Shared<Models::IResearchable> _researchable;
};

// Tabs of the hub that open here.
class ResearchBannerView final : public ResearchCellView {
public:
    void Render(Models::Shared<Models::Banner> banner, float posY);

private:
    Engine::Task<> RenderAsync(Models::Shared<Models::Banner> banner, float posY);

    FIELD(Engine::SceneObject, _shopLayout);
    FIELD(Engine::SceneObject, _garageLayout);
    FIELD(Engine::SceneObject, _eventsLayout);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IProgressService, _progressService);
};

// A training of the pilot that opens here.
class ResearchTrainingView final : public ResearchCellView {
public:
    void Render(Models::Shared<Models::Training> training, float posY);

private:
    Engine::Task<> RenderAsync(Models::Shared<Models::Training> training, float posY);

    FIELD(Engine::Text, _titleText);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IProgressService, _progressService);
};

}
