#pragma once

#include "base/overlay.h"
#include "common/assets_service.h"
#include "common/widgets/context_button_behaviour.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "model/screens.h"

namespace Tavren::Ui {

// What a league is worth to those who are in it.
class ResearchLeagueInfoOverlay final : public Services::BaseOverlay<Models::ResearchLeagueInfoContext> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::ResearchLeagueInfoContext> args) override;

private:
    // One of the two bonuses; without one, why there is none.
    struct Bonus {
        float Factor = 1.0f;
        std::string Name;  // in the keys of its texts
        Engine::Image& Icon;
        Engine::Text& Percent;
        Engine::Text& Title;
        Engine::Text& Notes;
    };

    void RenderSoftBonus(const Models::League& league);
    void RenderCardsBonus(const Models::League& league);
    void RenderBonus(const Bonus& bonus);

    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _notesText);
    FIELD(Engine::Image, _leagueIconImage);
    FIELD(Engine::Image, _cashBuffIcon);
    FIELD(Engine::Text, _cashBonusPercentText);
    FIELD(Engine::Text, _cashBonusTitleText);
    FIELD(Engine::Text, _cashBonusDescText);
    FIELD(Engine::Image, _cardsBuffIcon);
    FIELD(Engine::Text, _cardsBonusPercentText);
    FIELD(Engine::Text, _cardsBonusTitleText);
    FIELD(Engine::Text, _cardsBonusDescText);
    INJECT(Services::IAssetsService, _assetsService);
};

}
