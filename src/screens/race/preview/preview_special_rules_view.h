#pragma once

#include "engine/ui/control.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/event.h"

namespace Tavren::Services {
struct IAssetsService;
}

namespace Tavren::Ui {

// Which cars an event admits, as a sign before its race.
class PreviewSpecialRulesView final : public Lumo::InjectContextBehaviour {
public:
    void Render(Models::Shared<Models::Event> evt);
    // The rule as a sentence: "Only Epic cars may start." Always that of the first event that was asked for.
    Engine::Task<std::string> GetRestrictionText(Models::Shared<Models::Event> evt);
    Engine::Stream<Engine::Unit>& ClickListener() { return _onClickSubject; }

private:
    void OnInjectComplete() override;
    Engine::Task<> RenderAsync(Models::Shared<Models::Event> evt);

    FIELD(Engine::Button, _actionButton);
    FIELD(Engine::SceneObject, _tapLayout);
    FIELD(Engine::Text, _restrictionContentText);
    INJECT(Services::IAssetsService, _assetsService);

    std::optional<std::string> _cachedRestrictionText;
    Engine::ReplaySubject<Engine::Unit> _onClickSubject;
};

}
