#pragma once

#include "common/widgets/bubble_hint_view.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "model/screens.h"
#include "screens/race/preview/preview_special_rules_view.h"

namespace Tavren::Services {
struct IEventsService;
struct IProgressService;
}

namespace Tavren::Ui {

// Which race it is: the player's next one, or that of an event, with the event's rule for cars.
class RacePreviewHeaderView final : public Lumo::InjectContextBehaviour {
public:
    void Render(Models::Shared<Models::RacePreviewResultContext> args);

private:
    void OnInjectComplete() override;
    Engine::Task<> RenderDefaultAsync();
    Engine::Task<> RenderEventAsync(Models::Shared<Models::EventContext> context);
    std::string RaceNumberText(std::optional<int> number) const;
    void ShowHint(bool isShown);

    FIELD(Engine::Image, _leagueImage);
    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _subTitleText);
    FIELD(Engine::Text, _restrictionsHintText);
    FIELD(Engine::Button, _fadeButton);  // catches the tap that closes the hint
    FIELD(Engine::Button, _restrictionsHintButton);
    FIELD(Engine::SceneObject, _restrictionsHintLayout);
    FIELD(BubbleHintView, _restrictionsHintView);
    FIELD(PreviewSpecialRulesView, _specialRulesView);
    INJECT(Services::IAssetsService, _assetsService);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Services::IEventsService, _eventsService);
};

}
