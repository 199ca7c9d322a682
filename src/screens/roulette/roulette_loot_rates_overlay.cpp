/*
 * Writes out, for each surface, the grades it can be trained by and their chances in percent.
 * RenderAsync reads the heading pattern first, because Rates formats with it. Rates then runs
 * through the pools, asks Chance for the odds of each place and gathers the results by surface
 * into one text.
 */
#include "screens/roulette/roulette_loot_rates_overlay.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "framework/localization_service.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/roulette.h"
#include "model/values.h"

namespace Tavren::Ui {

BEHAVIOUR(RouletteLootRatesOverlay)

using namespace Models;

namespace {

// How often a place is among those of a workout, which are drawn one after the other and each once.
float Chance(std::size_t place, std::vector<float> rates, int draws) {
    // As long as no rate is negative, leaving here also keeps the total above zero for the
    // divisions below.
    if (draws < 1 || rates[place] <= 0.0f) return 0.0f;
    const float total = std::accumulate(rates.begin(), rates.end(), 0.0f);
    float chance = rates[place] / total;
    // Adds the cases in which another place is drawn first and this one later, with the other rate
    // set to 0 for the deeper call. Rates 1, 1, 2 and two draws give the first place 1/4 + 1/4 *
    // 1/3 + 2/4 * 1/2, about 0.583, shown as 58%. The work multiplies with each further draw, so
    // many places and draws get slow.
    for (std::size_t other = 0; other < rates.size(); ++other) {
        if (other == place || rates[other] <= 0.0f) continue;
        const float rate = std::exchange(rates[other], 0.0f);
        chance += rate / total * Chance(place, rates, draws - 1);
        rates[other] = rate;
    }
    return chance;
}

}

Engine::Task<> RouletteLootRatesOverlay::RenderAsync(Shared<UnitRef>) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    _trainingTokenStr = texts.GetString("training_token");
    _lootRatesValueText->SetText(Rates());
    return {};
}

std::string RouletteLootRatesOverlay::Rates() const {
    const Lumo::ILocalizationService& texts = Context().Localization();
    const ParamsWrapper& params = *ParamsOf(Context().Params());
    // One line for each surface, in the order of the ring.
    std::vector<std::pair<SurfaceType, std::string>> lines;
    std::vector<float> winRates;
    for (const Shared<RouletteValuePool>& pool : params.Roulette->Values)
        winRates.push_back(pool->WinRate);
    for (std::size_t place = 0; place < winRates.size(); ++place) {
        const Shared<RouletteValuePool>& pool = params.Roulette->Values[place];
        // With several draws the chances of the places add up to more than 100%, about 200% for
        // two draws.
        const long percent = std::lround(Chance(place, winRates, params.Roulette->Settings->ResultsCount) * 100.0f);
        for (const RouletteValue& value : pool->Values) {
            const GradeType grade = ValuesExtensions::SurfaceGradeByCount(*params.Values->Default, value.Count);
            const std::string rate =
                Engine::Format("{0} - {1}%", Services::LnExtensions::GradeTitle(texts, grade), percent);
            const auto line = FindBy(lines, &std::pair<SurfaceType, std::string>::first, value.Surface);
            if (!line)
                lines.emplace_back(value.Surface, rate);
            else
                line->second += ", " + rate;
        }
    }
    std::string all;
    for (const auto& [surface, rates] : lines)
        all += Engine::Format(_trainingTokenStr, Services::LnExtensions::SurfaceTitle(texts, surface)) + "\n" + rates +
               "\n";
    return all;
}

}
