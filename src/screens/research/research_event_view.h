#pragma once

#include "engine/stage/particles.h"
#include "framework/params_service.h"
#include "model/event.h"
#include "screens/research/research_cell_view.h"
#include "services/boxes/boxes_service.h"

namespace Tavren::Ui {

// The light of an event's best reward.
class ResearchEventRewardView : public Lumo::InjectContextBehaviour {
public:
    virtual void Render(Models::Shared<Models::EventReward>) {}
    void ApplyStyle(Models::VisualType type, Models::CollectableType collectable);

protected:
    INJECT(Services::IAssetsService, _assetsService);

private:
    Engine::Task<> ApplyStyleAsync(Models::VisualType type, Models::CollectableType collectable);

    FIELD(Engine::Particles, _shineFx);
    FIELD(Engine::Particles, _starsFx);
};

// With its picture.
class ResearchEventItemWithImageView final : public ResearchEventRewardView {
public:
    void Render(Models::Shared<Models::EventReward> reward) override;

private:
    Engine::Task<> RenderAsync(Models::Shared<Models::EventReward> reward);

    FIELD(Engine::Image, _iconImage);
    INJECT(Services::IBoxesService, _boxesService);
};

// An event that opens here.
class ResearchEventView final : public ResearchCellView {
public:
    void Render(Models::Shared<Models::Event> event, float posY);

private:
    Engine::Task<> RenderAsync(Models::Shared<Models::Event> event, float posY);
    Models::Shared<Models::EventReward> FindBestReward(const Models::Event& event) const;
    void RenderReward(const Models::Event& event, const Models::Shared<Models::EventReward>& reward);
    Engine::Task<> ApplyStyle(Models::VisualType type, Models::CollectableType collectable);

    FIELD(Engine::Image, _bgImage);
    FIELD(Engine::SceneObject, _specialLayout);
    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _notesText);
    FIELD(Engine::Text, _rewardText);
    FIELD(ResearchEventRewardView, _boxView);
    FIELD(ResearchEventRewardView, _carView);
    FIELD(ResearchEventRewardView, _collectableView);
    FIELD(ResearchEventRewardView, _diceView);
    FIELD(Engine::SceneObject, _rewardLayout);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Lumo::IParamsService, _paramsService);
};

}
