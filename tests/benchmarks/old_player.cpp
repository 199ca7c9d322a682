/*
 * Measures processor time, and brings the game of a long-time player to its hub for the
 * benchmarks. Work::Done reads the clocks of this thread and of the whole process, and subtracting
 * two readings gives the cost of what lay between them. OldPlayer has to go through ReachTheHub
 * before its tabs are of use; Wait then steps the game until a condition holds.
 */
#include "benchmarks/old_player.h"

#include <chrono>
#include <ctime>
#include <thread>

#include "engine/draw/frame_output.h"
#include "framework/user_service.h"
#include "services/progress/progress_service.h"

using namespace Engine;
using namespace Tavren::Models;

static double Milliseconds(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
}

Work Work::Done() {
    return {Milliseconds(CLOCK_THREAD_CPUTIME_ID), Milliseconds(CLOCK_PROCESS_CPUTIME_ID)};
}

// Declared before Game in OldPlayer, so the output is set before the game is built and taken away
// only after the game is gone.
OldPlayer::Picture::Picture() {
    auto output = std::make_shared<FrameOutput>(FrameOutput::Fit(563, 1218, {1125.0f, 2436.0f}));
    output->Target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = 563, .Height = 1218});
    FrameOutput::SetCurrent(output);
}

OldPlayer::Picture::~Picture() {
    FrameOutput::SetCurrent(nullptr);
}

// The driver that draws nothing has a fault: with a thread of its own it writes past its memory, and the game ends in
// the next upload.
static const int hasNoDriverThread = setenv("GALLIUM_THREAD", "0", 0);

OldPlayer::OldPlayer() : Game(GameRun::ThirtyDays()) {}

void OldPlayer::ReachTheHub() {
    Game.ReachScene("Main");
    Properties player = *Game.Me();
    player.Collectables = player.Collectables.Increase(CollectableType::Cups, 3000);
    player.MaxCups = player.Collectables.Safe(CollectableType::Cups);
    const List<Rank> ranks = Game.Get<Tavren::Services::IProgressService>().ListRanksAsync(false).Result();
    // The unlocked road is rebuilt to agree with the raised cups: the research of a rank is added
    // when its Cups are at most MaxCups.
    player.Unlockables.clear();
    for (const Shared<Rank>& rank : ranks)
        for (const Shared<Research>& research : rank->Researches)
            if (rank->Cups <= player.MaxCups)
                player.Unlockables.push_back(ProgressExtensions::AsDefaultUnlockable(*research));
    Game.World.Until(Game.Get<Lumo::IUserService>().UpdateAsync(Share(std::move(player))));
}

// A frame counts for its work, but for no less than 16.7 milliseconds: 5 of work add 16.7, and 40
// add 40. If the condition never holds, the wait ends at about 60 seconds.
double OldPlayer::Wait(const std::function<bool()>& until) {
    constexpr double shown = 1000.0 / 60.0;
    double milliseconds = 0.0;
    while (!until() && milliseconds < 60'000.0) {
        const double before = Work::Done().Main;
        const auto next = std::chrono::steady_clock::now() + std::chrono::duration<double, std::milli>(shown);
        Game.World.Frames();
        milliseconds += std::max(shown, Work::Done().Main - before);
        // For what others do meanwhile.
        std::this_thread::sleep_until(next);
    }
    return milliseconds * 1e-3;
}
