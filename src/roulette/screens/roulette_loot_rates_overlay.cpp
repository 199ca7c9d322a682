/*
 * Builds a text of the chances for each surface from the roulette parameters. RenderAsync fetches
 * the heading format and calls Rates, which groups the values of all pools by surface and then
 * joins the groups.
 */
#include "roulette/screens/roulette_loot_rates_overlay.h"

#include <algorithm>

#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "framework/localization_service.h"
#include "model/params.h"
#include "model/player.h"
#include "model/roulette.h"
#include "model/values.h"

namespace Tavren::Ui {

BEHAVIOUR(RouletteLootRatesOverlay)

using namespace Models;

Engine::Task<> RouletteLootRatesOverlay::RenderAsync(Shared<UnitRef>) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    // Has to be set before Rates runs, which uses it as the format of every heading.
    _trainingTokenStr = texts.GetString("training_token");
    _lootRatesValueText->SetText(Rates());
    return {};
}

std::string RouletteLootRatesOverlay::Rates() const {
    const Lumo::ILocalizationService& texts = Context().Localization();
    const ParamsWrapper& params = *ParamsOf(Context().Params());
    // One line for each surface, in the order of the ring.
    std::vector<std::pair<SurfaceType, std::string>> lines;
    for (const Shared<RouletteValuePool>& pool : params.Roulette->Values) {
        for (const RouletteValue& value : pool->Values) {
            const GradeType grade = ValuesExtensions::SurfaceGradeByCount(*params.Values->Default, value.Count);
            // The rate is a fraction belonging to the pool, so 0.25 is shown as 25%, next to the
            // grade that the value's count reaches.
            const std::string rate =
                Engine::Format("{0} - {1}%", Services::LnExtensions::GradeTitle(texts, grade), pool->WinRate * 100.0f);
            // A linear search in a vector keeps surfaces in the order they first appear; a map
            // would sort them by key.
            const auto line = std::ranges::find(lines, value.Surface, &std::pair<SurfaceType, std::string>::first);
            if (line == lines.end())
                lines.emplace_back(value.Surface, rate);
            else
                line->second += ", " + rate;
        }
    }
    std::string all;
    // Each surface takes a heading line and a line of rates; without any values the text is empty.
    for (const auto& [surface, rates] : lines)
        all += Engine::Format(_trainingTokenStr, Services::LnExtensions::SurfaceTitle(texts, surface)) + "\n" + rates +
               "\n";
    return all;
}

}
