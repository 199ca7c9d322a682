#include <gmock/gmock.h>

#include <cstdio>
#include <cstdlib>
#include <sstream>

#include "engine/core/worker.h"
#include "support/picture.h"
#include "support/temporary_folder.h"
#include "taps/tap_player.h"

using namespace Engine;
using namespace Tavren::Models;
using ::testing::IsEmpty;

namespace {

enum class Ending { Quit, Crash };

// One player's life: many runs of the game, with hours between them.
class Life {
public:
    Life(int seed, GameRun::Options first) : Player(seed), _seed(seed), _next(std::move(first)) {}

    // False when something was wrong.
    bool Sit(double seconds, Ending ending) {
        GameRun game(_next);
        Player.Play(game, seconds);
        if (!Player.Fault().empty()) {
            if (_next.HasPicture) SavePicture(game.World.World(), "taps_" + std::to_string(_seed));
            ADD_FAILURE() << "Player " << _seed << ": " << Player.Fault();
            return false;
        }
        Player.Leave(ending == Ending::Quit);
        if (ending == Ending::Quit) {
            game.World.World().Quit();
            game.World.Frames();
        }
        Keep(game);
        _next.UtcStart = Clock::UtcNow() + Duration::FromHours(0.01);
        return true;
    }

    DateTime Next() const { return _next.UtcStart; }
    void ComeBackAt(DateTime time) { _next.UtcStart = std::max(time, _next.UtcStart); }

    TapPlayer Player;

private:
    // As it is on the disk at this moment.
    void Keep(GameRun& game) {
        _folder.emplace();
        std::filesystem::copy(
            game.World.PersistentData(), _folder->Path,
            std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
        _next.Folder = _folder->Path;
        _next.Stored.clear();
    }

    int _seed;
    GameRun::Options _next;
    std::optional<::Testing::TemporaryFolder> _folder;
};

void Print(const TapPlayer& player) {
    std::map<int, std::vector<std::string>, std::greater<>> screens;
    for (const auto& [name, count] : player.Screens())
        screens[count].push_back(name);
    for (const auto& [count, names] : screens) {
        std::printf("%6d", count);
        for (const std::string& name : names)
            std::printf(" %s", name.c_str());
        std::puts("");
    }
    std::printf("objects in the hub:");
    const std::vector<int>& objects = player.ObjectsInHub();
    for (std::size_t i = 0; i < objects.size(); i += 1 + objects.size() / 20)
        std::printf(" %d", objects[i]);
    std::puts("");
}

TEST(Taps, LeadNowhereAndLoseNothing) {
    int first = 1, last = 3, sittings = 2;  // the third is a new player
    double seconds = 40;
    if (const char* plan = std::getenv("TAPS")) std::istringstream(plan) >> first >> last >> sittings >> seconds;
    for (int seed = first; seed <= last; ++seed) {
        Life life(seed, seed % 3 == 0 ? GameRun::Options() : GameRun::ThirtyDays());
        for (int sitting = 0; sitting < sittings; ++sitting)
            if (!life.Sit(seconds * (0.5 + life.Player.Dice().Unit()),
                          life.Player.Dice().Below(2) ? Ending::Quit : Ending::Crash))
                break;
            else
                life.ComeBackAt(life.Next() + Duration::FromHours(life.Player.Dice().Unit() * 12.0));
        if (std::getenv("TAPS")) Print(life.Player);
        if (HasFailure()) break;
    }
}

// A month of somebody who pays nothing, from the first start on: shortly each morning and evening, and longer once a
// week. Takes a minute and a half and says when each screen was seen first. Of those that tell that something has
// run out, a lucky player may miss one:
//
//   build/play/test_taps --gtest_also_run_disabled_tests --gtest_filter=*Month
TEST(Taps, DISABLED_ShowEveryScreenWithinAMonth) {
    std::set<std::string> missing;
    for (const auto& file : std::filesystem::directory_iterator("assets/templates/Overlays"))
        missing.insert(file.path().stem());
    // The hunts are those for idols, and the screen of the magic dice says itself when there are none.
    missing.erase("HuntOverlay");
    missing.erase("NotEnoughMagicDiceOverlay");

    Life life(1, {.HasPicture = false, .FrameSeconds = 1.0 / 30.0});
    life.Player.Favourites = {
        {"_playButton", 12.0},      {"_actionButton", 12.0},   {"EventItemView", 8.0},   {"_levelUpView", 8.0},
        {"_levelUpButton", 30.0},   {"CarViewBehaviour", 4.0}, {"_training1View", 4.0},  {"_training2View", 4.0},
        {"_simpleDiceButton", 8.0}, {"_pauseButton", 0.001},   {"_quitButton", 0.02},    {"_leaveButton", 0.1},
        {"_acceptButton", 0.0},     {"_headerButton", 0.0},    {"ShopSectionCell", 0.1}, {"OffersDefaultCell", 0.1}};
    for (int day = 0; day < 30; ++day) {
        for (const double hour : {8.0, 21.0}) {
            life.ComeBackAt(DateTime::Of(2026, 3, 2) + Duration::FromHours(day * 24.0 + hour));
            ASSERT_TRUE(life.Sit(day % 7 == 0 ? 900 : 240, Ending::Quit));
        }
        std::printf("day %d: %s\n", day + 1, life.Player.Wealth().c_str());
        for (const auto& [name, count] : life.Player.Screens())
            if (missing.erase(name)) std::printf("  %s\n", name.c_str());
        std::fflush(stdout);
    }
    EXPECT_THAT(missing, IsEmpty());
}

}
