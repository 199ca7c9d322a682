/*
 * Declares one hint cell and the view that fills a grid with copies of it. Both offer the same
 * pair, a stream of tapped hint types and a switch for taps, so the owner deals with the view
 * alone and the view with its cells. The view keeps handles to its cells and checks each before
 * use.
 */
#pragma once

#include "engine/motion/animator.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/screens.h"

namespace Tavren::Services {
struct IAssetsService;
struct ICarService;
}

namespace Tavren::Ui {

// One way to get faster.
class RaceRewardsHintsCellView final : public Lumo::InjectContextBehaviour {
public:
    Engine::Stream<Models::RaceHintType>& ClickListener() { return _onClickSubject; }
    Engine::Task<> RenderAsync(Models::RaceHintType type);
    void SetInteractable(bool isInteractable) { _actionButton->SetInteractable(isInteractable); }
    void Refresh();  // its decorations begin anew

private:
    FIELD(Engine::Button, _actionButton);
    FIELD(Engine::Image, _carImage);
    // Restarted together by Refresh, once the whole row is there.
    LIST_FIELD(Engine::Animator, _animators);
    FIELD(Engine::Text, _titleText);
    FIELD(Engine::SceneObject, _pilotLayout);
    FIELD(Engine::SceneObject, _carLayout);
    FIELD(Engine::SceneObject, _boxLayout);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IAssetsService, _assetsService);

    Engine::ReplaySubject<Models::RaceHintType> _onClickSubject;
};

// After a lost race: what would have helped.
class RaceRewardsHintsView final : public Lumo::InjectContextBehaviour {
public:
    Engine::Stream<Models::RaceHintType>& ClickListener() { return _onClickSubject; }
    // One after another; nobody can tap them yet.
    Engine::Task<> Render(std::vector<Models::RaceHintType> types);
    void SetInteractable(bool isInteractable);

private:
    // Ends the token that CellAsync gives to a cell's entrance.
    void OnDestroy() override { _destroyed.Cancel(); }
    Engine::Task<Engine::Ref<RaceRewardsHintsCellView>> CellAsync(Models::RaceHintType type);

    FIELD(Engine::Text, _titleText);  // stands between two of them
    FIELD(Engine::GridLayout, _parent);
    TEMPLATE_FIELD(RaceRewardsHintsCellView, _cellTemplate);

    Engine::ReplaySubject<Models::RaceHintType> _onClickSubject;
    // A cell is added only after its bounce has finished, so SetInteractable during Render doesn't
    // reach the one still appearing. Render empties the list before it starts again.
    std::vector<Engine::Handle<RaceRewardsHintsCellView>> _cells;
    Engine::CancellationSource _destroyed;
};

}
