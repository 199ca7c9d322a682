// Plays a new player's first weeks by the game's own rules and prints how they go:
//
//   robot_player              60 days
//   robot_player 10           10 days
//   robot_player 10 3         with three times as many races
//   robot_player 10 0         with one sitting a day
//   robot_player 30 1 FOLDER  and the game begins as that player with XDG_DATA_HOME=FOLDER
//   robot_player 30 1 X.json  writes what the game has kept of that player, for tests
//   robot_player boxes        what each box gives on average, in the league of a new player

#include <cstdio>
#include <cstdlib>

#include "base/buffered_storage_service_behaviour.h"
#include "data_rules/game_data.h"
#include "engine/core/error.h"
#include "engine/core/file.h"
#include "engine/core/json.h"
#include "model/box_result.h"
#include "model/event.h"
#include "model/progress.h"
#include "model/tutorial.h"
#include "platform/preferences.h"
#include "robot_player/robot.h"
#include "robot_player/year.h"
#include "services/boxes/boxes_service.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"
#include "services/tracks/tracks_service.h"

using namespace Tavren;
using namespace Tavren::Models;

namespace {

// In the four sittings of a day, or in the only one: much at first, then a habit.
int RacesInSitting(int day, int sitting, int pace) {
    // Pace 0 has to be caught before the products below, which would turn it into no races at all.
    // With pace 3 the first day has 30, 18, 18 and 18 races, the next six days have 9 in each
    // sitting, and from day index 7 on there are 3 and then 6, 6 and 6.
    if (pace == 0) return day == 0 ? 10 : 4;
    if (day == 0) return std::array{10, 6, 6, 6}[std::size_t(sitting)] * pace;
    if (day < 7) return 3 * pace;
    return (sitting == 0 ? 1 : 2) * pace;
}

// The headings are aligned by hand with the widths in PrintLine, so a column changed in one has to
// be changed in the other.
void PrintHead() {
    std::puts(
        "day races  cups league    track                 skill asks  car L  | secs  gap | mean  1  2  3  4  5  6 |  "
        "coins gems "
        "dumb tick keys "
        "| cars avg L lvlups | boxes hours full | workouts throws hunt | events races won spins");
}

// Mixes two kinds of figures: races, boxes and workouts come from the diary, while cups, coins,
// cars and track are what the player has at this moment.
void PrintLine(Robot::RobotWorld& world, Robot::Robot& robot, int day, int races) {
    const Robot::Diary diary = robot.TakeDiary();
    const Shared<Properties> player = world.Player();
    const auto& bag = player->Collectables;
    const auto track = world.Wait(world.Get<Services::ITracksService>().CurrentTrackAsync());
    const auto pool = world.Wait(world.Get<Services::ITracksService>().CurrentPoolAsync(track, nullptr));
    const auto league = world.Wait(world.Get<Services::IProgressService>().CurrentLeagueAsync());
    const Shared<Car> car = robot.BestCar(track);
    // Places is indexed by the place itself, from 1 to 6. A first and a third place in two races
    // add up to 4, which makes a mean of 2.0.
    double places = 0;
    for (int place = 1; place <= 6; ++place)
        places += place * diary.Places[std::size_t(place)];
    double levels = 0;
    for (const auto& one : player->Cars)
        levels += one->Level;
    std::printf("%3d %5d %5d %-9s %-21s %5d %4d %5s%-2d |", day, races, bag.Safe(CollectableType::Cups),
                Engine::EnumText(league->Type).c_str(), track->TrackId().c_str(),
                int(PilotExtensions::BaseMetaScore(*player->Pilot) * 4.0f), pool->RequiredBaseMetaScore,
                car->Id.substr(0, 5).c_str(), car->Level);
    // At least 1, so that a diary without races prints zeros instead of dividing by zero.
    const double count = std::max(diary.Races, 1);
    std::printf(" %4.1f %4.1f | %4.1f", diary.RaceSeconds / count, diary.Spread / count, places / count);
    for (int place = 1; place <= 6; ++place)
        std::printf(" %2d", diary.Places[std::size_t(place)]);
    std::printf(" | %6d %4d %4d %4d %4d | %4d %5.1f %6d |", bag.Safe(CollectableType::Soft),
                bag.Safe(CollectableType::Hard), bag.Safe(CollectableType::SimpleDumbbell),
                bag.Safe(CollectableType::Tickets), bag.Safe(CollectableType::Keys), int(player->Cars.size()),
                levels / double(player->Cars.size()), diary.LevelUps);
    std::printf(" %5d %5.1f %4d | %8d %6d %2d/%d | %12d %3d %5d\n", diary.Boxes, diary.BoxHours,
                diary.RacesWithoutBoxRoom, diary.Workouts, diary.Throws, diary.HuntBoxes, diary.Hunts, diary.EventRaces,
                diary.EventsWon, diary.Spins);
}

// Opens each box with seeds 0 to 9999, so that two runs over the same rules can be compared. The
// results are added up but never persisted here.
void PrintBoxes(Robot::RobotWorld& world) {
    constexpr int Count = 10000;
    auto& service = world.Get<Services::IBoxesService>();
    const auto& cars = world.Params().Cars->Levels;
    for (const Shared<Box>& box : world.Params().Boxes->Boxes) {
        std::map<std::string, double> sums;
        for (int seed = 0; seed < Count; ++seed) {
            const Shared<BoxResult> result = world.Wait(service.ApplyAsync(box, {.SeedIndex = seed}));
            for (const Collectable& one : result->Collectables)
                sums[Engine::EnumText(one.Type)] += one.Amount;
            for (const Shared<BoxRewardStepResult>& step : result->Steps) {
                // A step without a settled reward offers choices, and the first one is counted.
                // Robot::Chosen picks by the skill of the pilot instead, so a played game can give
                // other averages for skills.
                const Shared<BoxRewardResult> reward = step->Reward ? step->Reward : step->Choices.front();
                const std::string bonus = step->Pool->Reward ? " (bonus)" : "";
                if (reward->Surface) sums["skill" + bonus] += reward->Surface->Value;
                // Cards are booked under the grade of their car, as the growth of the count: from
                // 12 to 15 adds 3.
                if (reward->Car)
                    sums[Engine::EnumText(CarExtensions::FindAnyLevel(cars, reward->Car->Car->Id)->GradeType) +
                         " cards" + bonus] += reward->Car->UpdatedCount - reward->Car->PreviousCount;
            }
        }
        std::printf("%-18s", box->Id.c_str());
        // The divisor is the number of openings, not of those that held the thing. If 2500 cards
        // came out of 10000 boxes, the line shows 0.25.
        for (const auto& [what, sum] : sums)
            std::printf("  %s %.2f", what.c_str(), sum / Count);
        std::puts("");
    }
}

// The robot has no name and needs no tutorial: the hub would ask for the one and begin the other.
std::string SavedGame(Shared<Properties> player) {
    player = Properties::Builder(player)
                 .Pilot(Pilot::Builder(player->Pilot).Name("Robin").Build())
                 .PilotNameChanged(true)
                 .TutorialStep(int(TutorialStep::Complete))
                 .Build();
    // The text is put together by hand around the properties, and the two braces at the end close
    // the user and the outer map.
    return R"({"$type":"Map, Core","lumo.user.local":{"$type":"Lumo.User.LocalUser, Lumo.User",)"
           R"("id":"robot","properties":)" +
           Engine::ToJson(player, Engine::JsonProfile::Document) + "}}";
}

bool IsForTests(const std::filesystem::path& target) {
    return target.extension() == ".json";
}

// A .json target is replaced by the bare saved game. Any other target is taken as a data folder,
// where the same text is stored under the content key of the storage service in
// tavren/preferences.json.
void SaveGame(const Shared<Properties>& player, const std::filesystem::path& target) {
    if (IsForTests(target)) return Engine::ReplaceFile(target, SavedGame(player) + "\n");
    const std::filesystem::path folder = target / "tavren";
    // Checked before anything is created or written, so a game that is already in the folder stays
    // as it was.
    if (std::filesystem::exists(folder / "preferences.json"))
        throw Engine::InvalidOperationException("Somebody plays in " + target.string() + " already.");
    std::filesystem::create_directories(folder);
    Platform::Preferences preferences(folder / "preferences.json");
    preferences.SetText(Services::BufferedStorageService::ContentKey, SavedGame(player));
    preferences.Save();
}

}

int main(int count, char** arguments) {
    // The word boxes becomes 0 here, which does no harm because that mode returns before any day
    // is played.
    const int days = count > 1 ? std::atoi(arguments[1]) : 60;
    const int pace = count > 2 ? std::atoi(arguments[2]) : 1;
    try {
        const std::filesystem::path target = count > 3 ? arguments[3] : "";
        // Whoever goes on playing has left a moment ago; tests have a calendar of their own.
        const bool endsNow = !target.empty() && !IsForTests(target);
        // Sittings lie 4.5 hours apart, so the fourth of the last day begins 10.5 hours before the
        // days are full. Taking off 9 hours puts it 1.5 hours before now: with 30 days the start
        // is 711 hours ago and the last sitting is due at hour 709.5.
        const Engine::DateTime start = endsNow ? Engine::Clock::UtcNow() - Engine::Duration::FromHours(days * 24.0 - 9)
                                               : Engine::DateTime::Of(2026, 3, 2, 8);
        Robot::RobotWorld world(Data::ReadGameData("assets/params").Params, nullptr, start);
        if (count > 1 && std::string_view(arguments[1]) == "boxes") {
            PrintBoxes(world);
            return 0;
        }
        Robot::Robot robot(world);
        Robot::Year year(world, robot);
        PrintHead();
        int races = 0;
        for (int day = 0; day < days; ++day) {
            // With pace 0 there is one sitting, at the start of the day; otherwise there are four,
            // at hours 0, 4.5, 9 and 13.5.
            for (int sitting = 0; sitting < (pace == 0 ? 1 : 4); ++sitting) {
                year.PassUntil(Engine::Duration::FromHours(day * 24.0 + sitting * 4.5));
                const int planned = RacesInSitting(day, sitting, pace);
                robot.Play(planned);
                // Counts planned races; those of events, which Play adds at its end, are shown in
                // columns of their own.
                races += planned;
                if (day == 0) PrintLine(world, robot, day + 1, races);
            }
            year.EndDay(day);
            // The first day has had a line after each sitting already. Days 2 to 7 get one each,
            // then every third, printed as 9, 12, 15 and so on, and the last day in any case.
            if (day > 0 && (day < 7 || day % 3 == 2 || day == days - 1)) PrintLine(world, robot, day + 1, races);
        }
        std::puts("\neach day, less what it cost");
        for (const auto& [source, gains] : robot.GainsBySource()) {
            std::printf("%-14s", source.c_str());
            // Hides what comes to less than 0.05 a day in either direction. Over 60 days that is a
            // total below 3.
            for (const auto& [what, amount] : gains)
                if (std::abs(amount) >= 0.05 * days) std::printf("  %s %.1f", what.c_str(), amount / days);
            std::puts("");
        }
        std::puts("\nwhat             times first longest pause, in days  pauses of more than 30 hours");
        // The time since the last occurrence counts as a pause too: something last done on day 5
        // of 60 shows 55 days. The count of long pauses, kept by Did, has just those that have
        // ended.
        for (const auto& [what, pace] : robot.Paces())
            std::printf("%-16s %5d %5.1f %13.1f %18d\n", what.c_str(), pace.Count, pace.First.TotalDays(),
                        std::max(pace.LongestPause, world.Age() - pace.Last).TotalDays(), pace.LongPauses);
        std::puts("\nevent            starts races  won");
        for (const auto& [id, record] : robot.Events())
            std::printf("%-16s %6d %5d %4d\n", id.c_str(), record.Starts, record.Races, record.Wins);
        const Robot::Fields& rivals = robot.Rivals();
        std::printf("\nrivals in one kind of car, at most:");
        // The index is the size of the largest group of rivals in the same car, so it begins at 1,
        // where all cars differ.
        for (std::size_t alike = 1; alike < rivals.MostAlike.size(); ++alike)
            std::printf("  %zu in %.1f %%", alike, 100.0 * rivals.MostAlike[alike] / rivals.Races);
        std::printf("; two of one name in %.1f %%\n", 100.0 * rivals.Namesakes / rivals.Races);
        year.Print();
        if (!target.empty()) SaveGame(world.Player(), target);
        return 0;
    } catch (const Engine::Error& error) {
        std::fprintf(stderr, "%s\n", error.what());
    }
    return 1;
}
