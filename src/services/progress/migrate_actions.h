#pragma once

#include "framework/migrate_service.h"
#include "framework/params_service.h"
#include "model/forward.h"

namespace Lumo {
struct ILoggerService;
class ISerializeService;
struct IUserService;
}

namespace Tavren::Services {

class IActivityService;
struct IBoxesService;
struct IHuntService;
struct IProgressService;
struct ITracksService;
struct IVirtualTimeService;

using ParamsCache = Lumo::IParamsCacheProvider<Models::ParamsWrapper>;

// Players from before the four surfaces: their old meta score becomes skills, cups and researches.
class Version12MigrateAction final : public Lumo::IMigrateAction {
public:
    static constexpr int MaxCupsCount = 1200;  // from here on, a migrated player starts a little below
    static constexpr int DiffCupsCount = 200;

    Version12MigrateAction(Lumo::ILoggerService& loggerService, ParamsCache& paramsCache,
                           Lumo::IParamsService& paramsService, Lumo::IUserService& userService,
                           IProgressService& progressService, ITracksService& tracksService,
                           IActivityService& activityService);

    std::string Id() const override { return "0.12.x-default-migrate-action"; }
    Engine::VersionRange Versions() const override { return Engine::VersionRange(">= 0.12.x"); }
    Engine::Task<> ApplyAsync() override;

private:
    Engine::Task<int> CupsTargetAsync(int metaScore);

    Lumo::ILoggerService& _loggerService;
    ParamsCache& _paramsCache;
    Lumo::IParamsService& _paramsService;
    Lumo::IUserService& _userService;
    IProgressService& _progressService;
    ITracksService& _tracksService;
    IActivityService& _activityService;
};

// Race counters, roulette, hunt and tutorial step move into their own records.
class Version13MigrateAction final : public Lumo::IMigrateAction {
public:
    Version13MigrateAction(Lumo::ILoggerService& loggerService, Lumo::ISerializeService& serializeService,
                           ParamsCache& paramsCache, Lumo::IUserService& userService,
                           Lumo::IParamsService& paramsService, IHuntService& huntService, IBoxesService& boxesService,
                           IVirtualTimeService& timeService);

    std::string Id() const override { return "0.13.x-default-migrate-action"; }
    Engine::VersionRange Versions() const override { return Engine::VersionRange(">= 0.13.x"); }
    Engine::Task<> ApplyAsync() override;

private:
    Models::Shared<Models::RouletteIndex> AsRoulette(const Models::Properties& player) const;
    Engine::Task<Models::Shared<Models::HuntIndex>> AsHuntAsync(Models::Shared<Models::Properties> player);

    Lumo::ILoggerService& _loggerService;
    Lumo::ISerializeService& _serializeService;
    ParamsCache& _paramsCache;
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    IHuntService& _huntService;
    IBoxesService& _boxesService;
    IVirtualTimeService& _timeService;
};

// Players from before the numbers of a long year, whose gifts of the research road are known by the number of their
// stop. Whoever came past has had what lay there: their road goes on where they stand. They get the skill that races
// ask for since then, and lose no prize of a dice game that is under way.
class RoadGiftsMigrateAction final : public Lumo::IMigrateAction {
public:
    RoadGiftsMigrateAction(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                           ITracksService& tracksService)
        : _userService(userService), _paramsService(paramsService), _tracksService(tracksService) {}

    std::string Id() const override { return "0.13.x-road-gifts-migrate-action"; }
    Engine::VersionRange Versions() const override { return Engine::VersionRange(">= 0.13.x"); }
    Engine::Task<> ApplyAsync() override;

private:
    Engine::Ready<Models::Shared<Models::Pilot>> TrainedPilotAsync();

    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    ITracksService& _tracksService;
};

}
