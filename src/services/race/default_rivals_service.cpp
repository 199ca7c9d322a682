/*
 * Gathers the parameters, the player's cups and race count and, when rivals have to be generated,
 * the unlocked cars, then lets a LineUp made for this one call work out the subjects.
 */
#include "services/race/default_rivals_service.h"

#include "framework/logger_service.h"
#include "framework/params_service.h"
#include "model/params.h"
#include "model/properties.h"
#include "services/progress/progress_service.h"
#include "services/race/line_up.h"

namespace Tavren::Services {

using namespace Models;

Engine::Ready<List<RaceSubject>> DefaultRivalsService::RivalsAsync(RivalsBase rivalsBase, Shared<RaceBase> raceBase,
                                                                   RivalsOptions options) {
    const Shared<ParamsWrapper> params = _paramsService.Current<ParamsWrapper>();
    const Shared<Properties> properties = _userService.Latest()->Properties<Properties>();
    LineUpPlayer player{.Cups = properties->Collectables.Safe(CollectableType::Cups),
                        .RaceCounter = RaceIndexExtensions::CountRaces(properties->RaceIndex)};
    // Settled before rivalsBase and options are moved from below. A count of 0 or given sandbox
    // rivals spare the call to the progress service.
    const bool areGenerated = rivalsBase.RivalsCount != 0 && options.SandboxRivals.empty();
    if (areGenerated) player.UnlockedRivals = co_await _progressService.ListUnlockedRivalsAsync();

    LineUp lineUp(params, std::move(rivalsBase), std::move(raceBase), std::move(options), std::move(player));
    // Has to come before Log, which returns the text that this call writes.
    List<RaceSubject> subjects = lineUp.Subjects();
    if (areGenerated) _logger.Debug(lineUp.Log());
    co_return subjects;
}

}
