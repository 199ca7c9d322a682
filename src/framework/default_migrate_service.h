#pragma once

#include "engine/core/container.h"
#include "engine/core/record.h"
#include "framework/bootstrap_service.h"
#include "framework/migrate_service.h"

namespace Lumo {

struct IEnvironmentService;
struct ILoggerService;
class IStorageService;

enum class MigrateResultType { Success, Failure };
ENUM_NAMES(MigrateResultType, Success, Failure)

// One run of one action.
struct MigrateActionResult {
    std::string Version;  // of the application
    std::string ActionId;
    MigrateResultType Result = MigrateResultType::Success;
    Engine::DateTime CompletedAt;
    std::string Notes;  // what went wrong

    static void Describe(Engine::Description<MigrateActionResult>& type);
};

struct MigrateResultsWrapper {
    std::vector<MigrateActionResult> Results;  // in the order of the runs

    static void Describe(Engine::Description<MigrateResultsWrapper>& type);
};

// Runs, once at each start, every action for this version that has not succeeded yet. A failing one is recorded and
// never keeps the game from starting.
class DefaultMigrateService final : public IMigrateService, public IBootstrapService {
public:
    static constexpr const char* StorageKey = "lumo.migrate.results";

    DefaultMigrateService(IEnvironmentService& environmentService, ILoggerService& loggerService,
                          IStorageService& storageService, Engine::Many<IMigrateAction> actions);

    Engine::Task<> InitializeAsync() override;
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return 101; }

private:
    Engine::Task<MigrateActionResult> RunAsync(IMigrateAction& action);

    IEnvironmentService& _environmentService;
    ILoggerService& _loggerService;
    IStorageService& _storageService;
    Engine::Many<IMigrateAction> _actions;
    bool _isInitialized = false;
};

}
