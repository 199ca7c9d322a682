/*
 * Declares the overlay that BoxRewardView opens for a box, which reaches it through the context. A
 * title part shows which box it is, and one text field is left for the chances. The strings and
 * the league are members, so the helpers can share them without taking them as parameters.
 */
#pragma once

#include "base/overlay.h"
#include "model/box.h"
#include "model/screens.h"
#include "screens/parts/box_title_view.h"

namespace Tavren::Services {
struct ICarService;
struct IProgressService;
}

namespace Tavren::Ui {

// The chances of everything that a box may hold, step by step.
class BoxLootRatesOverlay final : public Services::BaseOverlay<Models::BoxLootRatesContext> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::BoxLootRatesContext> args) override;

private:
    void OnInjectComplete() override;
    Engine::Ready<> FillLootRates(Models::Shared<Models::Box> box);
    Engine::Ready<std::string> GetStepStr(Models::BoxPoolValue value);  // nothing when it gives nothing
    Engine::Ready<bool> IsKnownCarAsync(Models::Shared<Models::CarPoolValue> wanted);

    FIELD(BoxTitleView, _boxTitleView);
    FIELD(Engine::Text, _descriptionText);
    INJECT(Services::ICarService, _carService);
    INJECT(Services::IProgressService, _progressService);
    Models::Shared<Models::League> _league;
    std::string _carStr;
    std::string _newStr;
    std::string _existingStr;
    std::string _boxStep;
    std::string _boxChance;
    std::string _singleChance;  // of one card
    std::string _surfaceChance;
    std::string _randomStr;
};

}
