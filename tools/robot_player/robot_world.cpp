/*
 * Runs the game's services without a window on a clock that stands still unless frames run or Pass
 * moves it. The constructor sets up the clock, the world and the services, then puts in a
 * returning player and starts the services. After that everything asynchronous goes through
 * RunWhile, which moves the clock and the world together.
 */
#include "robot_player/robot_world.h"

#include <algorithm>
#include <iostream>

#include "common/collectables_service.h"
#include "engine/core/text.h"
#include "framework/ads_service.h"
#include "framework/analytics_service.h"
#include "framework/audio_service.h"
#include "framework/localization_service.h"
#include "framework/logger_service.h"
#include "framework/params_service.h"
#include "framework/serialize_service.h"
#include "framework/settings_service.h"
#include "framework/user_service.h"
#include "model/player.h"
#include "platform/crash_reporter.h"
#include "robot_player/stand_ins.h"
#include "services/boxes/boxes_service.h"
#include "services/boxes/register.h"
#include "services/dice/register.h"
#include "services/events/register.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"
#include "services/garage/register.h"
#include "services/hunts/register.h"
#include "services/progress/default_user_bootstrap_service.h"
#include "services/progress/local_activity_service.h"
#include "services/progress/progress_service.h"
#include "services/progress/register.h"
#include "services/progress/virtual_time_service.h"
#include "services/race/register.h"
#include "services/roulette/register.h"
#include "services/store/default_daily_service.h"
#include "services/tracks/default_tracks_service.h"
#include "services/tracks/register.h"

using namespace Tavren::Models;
using namespace Tavren::Services;

namespace Tavren::Robot {

RobotWorld::RobotWorld(Shared<ParamsWrapper> params, Shared<Properties> player, Engine::DateTime start)
    : _params(std::move(params)),
      _start(start),
      _folder(std::filesystem::temp_directory_path() / ("robot-player-" + Engine::NewGuid())) {
    std::filesystem::create_directories(_folder);
    // Reads _now at each call, so moving _now moves the time for whoever asks the clock. It holds
    // this, so the destructor has to take it away.
    Engine::Clock::SetSource([this] { return _now; });
    _world = std::make_unique<Engine::World>(
        Engine::WorldSettings{.Assets = "assets", .PersistentData = _folder, .HasPicture = false});

    RegisterStandIns(_container, _params);
    RegisterProgress(_container);
    RegisterGarage(_container);
    RegisterBoxes(_container);
    RegisterRace(_container);
    RegisterEvents(_container);
    RegisterHunts(_container);
    RegisterDice(_container);
    RegisterRoulette(_container);
    RegisterTracks(_container);
    _container.Single<IDailyService, DefaultDailyService>();
    _container
        .Collection<Lumo::IBootstrapService, LocalActivityService, DefaultUserBootstrapService, DefaultTracksService>();
    // Saved before the services start, so that they find this player and not the empty one that
    // the user service begins with.
    if (player) Save(Properties::Builder(player));
    for (const auto& service : _container.GetAll<Lumo::IBootstrapService>())
        Wait(service->InitializeAsync());
}

RobotWorld::~RobotWorld() {
    // The world goes first, while the services, the clock and its folder are still there.
    _world.reset();
    Engine::Clock::SetSource({});
    std::error_code ignored;
    // With an error code a failed removal is ignored; an exception leaving a destructor would end
    // the program.
    std::filesystem::remove_all(_folder, ignored);
}

Shared<Properties> RobotWorld::Player() {
    return PlayerOf(Get<Lumo::IUserService>());
}

void RobotWorld::Save(const Properties::Builder& player) {
    // Replaces all the player's properties, so the builder should come from the latest Player().
    Wait(Get<Lumo::IUserService>().UpdateAsync(player.Build()));
}

void RobotWorld::Wait(const Engine::Task<>& task) {
    RunWhile([&task] { return !task.IsFinished(); });
    task.Result();
}

void RobotWorld::Pass(Engine::Duration time) {
    _now = _now + time;
    // Three frames follow the jump, so the clock ends 0.03 seconds beyond the time asked for.
    int frames = 3;
    RunWhile([&frames] { return frames-- > 0; });
}

void RobotWorld::RunWhile(const std::function<bool()>& condition) {
    constexpr double FrameSeconds = 0.5;  // the services look for what is due twice a second
    for (int frame = 0; condition(); ++frame) {
        // Frames 0 to 10000 may run, about 100 seconds on the clock but 5000 for the world. A
        // condition that still holds then throws instead of hanging the robot.
        if (frame > 10000) throw Engine::InvalidOperationException("A flow of the game never ends.");
        _now = _now + Engine::Duration::FromSeconds(0.01);
        _world->Frame(FrameSeconds);
    }
}

}
