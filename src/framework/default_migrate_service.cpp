/*
 * Runs the migrations that are due for the current application version and keeps a record of each
 * run. InitializeAsync loads the earlier results, skips what has succeeded or doesn't fit the
 * version, and lets RunAsync turn each remaining action into a result, failed or not. The list is
 * stored again after every run, so progress isn't held back until the end.
 */
#include "framework/default_migrate_service.h"

#include <algorithm>

#include "engine/core/format.h"
#include "framework/environment_service.h"
#include "framework/logger_service.h"
#include "framework/storage_service.h"

namespace Lumo {

// The quoted names are the ones in the stored results. Changing one cuts the link to results that
// were stored before.
RECORD(MigrateActionResult, "Lumo.Migrate.MigrateActionResult, Lumo.Migrate") {
    type.Field("version", &MigrateActionResult::Version).Field("actionId", &MigrateActionResult::ActionId);
    type.Field("result", &MigrateActionResult::Result).Field("completedAt", &MigrateActionResult::CompletedAt);
    type.Field("notes", &MigrateActionResult::Notes);
}

RECORD(MigrateResultsWrapper, "Lumo.Migrate.MigrateResultsWrapper, Lumo.Migrate") {
    type.Field("results", &MigrateResultsWrapper::Results);
    // A migration that ran again, because its result is lost, would set the player back.
    type.AllOrNothing();
}

DefaultMigrateService::DefaultMigrateService(IEnvironmentService& environmentService, ILoggerService& loggerService,
                                             IStorageService& storageService, Engine::Many<IMigrateAction> actions)
    : _environmentService(environmentService),
      _loggerService(loggerService),
      _storageService(storageService),
      _actions(std::move(actions)) {}

Engine::Task<> DefaultMigrateService::InitializeAsync() {
    if (_isInitialized) co_return;
    const Engine::Version version = Engine::Version::Parse(_environmentService.Version());
    _loggerService.Info(
        Engine::Format("[Migrate]: Initializing... {0}:{1}", _environmentService.Type(), version.Text()));

    auto stored = co_await _storageService.GetOneAsync<MigrateResultsWrapper>(StorageKey);
    MigrateResultsWrapper results = stored ? *stored : MigrateResultsWrapper();
    for (IMigrateAction& action : _actions) {
        const std::string id = action.Id();
        // Only a success counts as done. An action that failed once and then succeeded has two
        // entries, and the second one stops further runs. Results of this start count too, so of
        // two actions with the same id the second is skipped once the first has succeeded.
        const bool isDone = std::ranges::any_of(results.Results, [&](const MigrateActionResult& one) {
            return one.ActionId == id && one.Result == MigrateResultType::Success;
        });
        if (isDone || !action.Versions().Contains(version)) continue;
        MigrateActionResult result = co_await RunAsync(action);
        result.Version = version.Text();
        results.Results.push_back(std::move(result));
        // Stores a copy, because the list goes on growing. If the game ends during the third
        // action, the first two are already recorded and only the third is due again.
        co_await _storageService.SetOneAsync(StorageKey, std::make_shared<const MigrateResultsWrapper>(results));
    }
    _isInitialized = true;
}

Engine::Task<MigrateActionResult> DefaultMigrateService::RunAsync(IMigrateAction& action) {
    // Result starts as Success, its default, and only the handler below changes it.
    MigrateActionResult result{.ActionId = action.Id()};
    _loggerService.Info("[Migrate]: Executing action: " + result.ActionId + "...");
    try {
        co_await action.ApplyAsync();
        _loggerService.Info("[Migrate]: Completed action: " + result.ActionId + ".");
    } catch (const std::exception&) {
        const Engine::ErrorText error = Engine::Describe(std::current_exception());
        result.Result = MigrateResultType::Failure;
        result.Notes = error.Kind + ": " + error.Message;
        _loggerService.Error("[Migrate]: Failed to execute action: " + result.ActionId + ".");
        _loggerService.Error(std::current_exception());
    }
    // Set after a failure as well, so it tells when the run ended, not that it worked.
    result.CompletedAt = Engine::Clock::Now();
    co_return result;
}

}
