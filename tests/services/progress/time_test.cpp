/*
 * Checks what depends on time or on counted races: short texts for durations, the test for
 * yesterday, the mending of moments set by a wrong clock, and when to ask for a rating. The clock
 * tests save a player with moments ahead of now, move the test clock and let seconds pass, then
 * read what the service has saved. The rating tests change the race count and keep the rest of the
 * player, where earlier answers are stored.
 */
#include <gtest/gtest.h>

#include "engine/core/json.h"
#include "model/activity.h"
#include "model/event.h"
#include "model/race.h"
#include "model/values.h"
#include "platform/build_settings.h"
#include "services/progress/clock_mending_service.h"
#include "services/progress/local_virtual_time_service.h"
#include "services/progress/rate_us_rule.h"
#include "support/filled_player.h"
#include "support/test_params.h"
#include "support/test_services.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Services;
using namespace Tavren::Models;

namespace {

TEST(VirtualTime, WritesShortTexts) {
    Lumo::NopLocalizationService localization;
    const LocalVirtualTimeService time(localization);
    struct Case {
        double Seconds;
        const char *Default, *Extended, *NonZero, *Race;
    };
    // Fractions are cut, not rounded: 59.9 gives 59s, and just the race text shows the 900
    // milliseconds. That text has no hours and no sign, so 3661 reads 01:01:000 and -90 reads
    // 01:30:000. The default text stops after two units, and the non-zero one keeps a space at its
    // end when no seconds follow.
    const Case cases[] = {
        {0, "0s", "0m 0s", "", "00:00:000"},
        {0.5, "0s", "0m 0s", "", "00:00:500"},
        {59.9, "59s", "0m 59s", "59s", "00:59:900"},
        {75.25, "1m 15s", "1m 15s", "1m 15s", "01:15:250"},
        {300, "5m 0s", "5m 0s", "5m ", "05:00:000"},
        {3661, "1h 1m", "1h 1m 1s", "1h 1m 1s", "01:01:000"},
        {10800, "3h 0m", "3h 0m 0s", "3h ", "00:00:000"},
        {86402, "1d 0h", "1d 0m 2s", "1d 2s", "00:02:000"},
        {90000, "1d 1h", "1d 1h 0m 0s", "1d 1h ", "00:00:000"},
        {-90, "-1m -30s", "-1m -30s", "-1m -30s", "01:30:000"},
    };
    for (const Case& one : cases) {
        const Duration span = Duration::FromSeconds(one.Seconds);
        EXPECT_EQ(time.DefaultFormat(span), one.Default);
        EXPECT_EQ(time.ExtendedFormat(span), one.Extended);
        EXPECT_EQ(time.OnlyNonZeroTimeValuesFormat(span), one.NonZero);
        EXPECT_EQ(time.RaceTimeFormat(span), one.Race);
    }
}

TEST(VirtualTime, KnowsYesterday) {
    TestWorld world;
    Lumo::NopLocalizationService localization;
    const LocalVirtualTimeService time(localization);
    const DateTime today = time.Current().Date();
    const Duration minute = Duration::FromMinutes(1);
    // Yesterday runs from its midnight, included, up to today's midnight, excluded.
    EXPECT_TRUE(time.PreviousDay(today - minute));
    EXPECT_TRUE(time.PreviousDay(today - Duration::FromDays(1)));
    EXPECT_FALSE(time.PreviousDay(today));
    EXPECT_FALSE(time.PreviousDay(today - Duration::FromDays(1) - minute));
    EXPECT_FALSE(time.PreviousDay(today + Duration::FromDays(2)));
    // A moment one minute in the past gives plus one minute. The comparison is exact, so the clock
    // must stand still between the two readings.
    EXPECT_EQ(time.TimeLeft(time.Current() - minute), minute);
}

// The order of the members matters: Time is built from Localization, and Service from the four
// members above it.
struct ClockTest : ::testing::Test {
    TestWorld World;
    Lumo::NopLocalizationService Localization;
    LocalVirtualTimeService Time{Localization};
    TestLogger Logger;
    TestParamsService Params{TestParams()};
    TestUserService User;
    ClockMendingService Service{User, Params, Time, Logger};

    int Far(Duration ahead) const {
        int count = 0;
        const std::string player = ToJson(*User.Player());
        // Finds each text value whose field name ends in At. The pattern is five characters long,
        // so the date starts at + 5 and runs to the next quote.
        for (std::size_t at = player.find("At\":\""); at != std::string::npos; at = player.find("At\":\"", at + 1))
            count += ParseDateTime(player.substr(at + 5, player.find('"', at + 5) - at - 5)) > Time.Current() + ahead;
        return count;
    }
};

// A moment that is new in the player's record is found here too.
TEST_F(ClockTest, NothingWaitsForADateThatOnlyAWrongClockHasShown) {
    Properties player = *FilledPlayer();
    // Read by migrations alone.
    player.LegacyLastHuntsRefreshAt = player.LegacyNextSpinAvailableAt = {};
    player.LegacyHuntSockets.clear();
    User.Set(Share(player));
    // Makes sure that there are far dates to mend; without them the zero below would prove
    // nothing.
    EXPECT_GT(Far(Duration::FromDays(1000)), 20);
    Service.InitializeAsync().Result();
    EXPECT_EQ(Far(Duration::FromDays(2)), 0) << ToJson(*User.Player());
    EXPECT_EQ(User.Player()->Cars, player.Cars);
}

TEST_F(ClockTest, MomentsWithinTheirPeriodStay) {
    const int period = Params.Params->Values->Default->SingleTicketRefreshSeconds;
    const auto refreshedAt = [&](double periodsAhead) {
        const DateTime at = Time.Current() + Duration::FromSeconds(period * periodsAhead);
        User.Set(Properties::Builder(User.Player()).LastTicketsRefreshAt(at).Build());
        return at;
    };
    Service.InitializeAsync().Result();
    // A clock that goes back while the game runs.
    const DateTime near = refreshedAt(0.9);
    // The clock ends up 0.9 seconds before the refresh was set (1.1 - 2), and the tenth of a
    // period left over has room for that.
    World.Seconds(1.1);
    World.MoveClock(-Duration::FromSeconds(2));
    World.Seconds(1.1);
    EXPECT_EQ(User.Player()->LastTicketsRefreshAt, near);
    refreshedAt(30.0);
    World.Seconds(2.1);
    World.MoveClock(-Duration::FromSeconds(5));
    World.Seconds(1.1);
    // With the refresh set at T, the clock goes to T + 2.1, back to T - 2.9 and on to T - 1.8. The
    // two bounds therefore accept a moment mended after the step back, but not one mended before
    // it.
    EXPECT_LE(User.Player()->LastTicketsRefreshAt, Time.Current());
    EXPECT_GE(User.Player()->LastTicketsRefreshAt, Time.Current() - Duration::FromSeconds(2));
}

TEST(RateUs, AsksAtFixedRaceCountsUntilItIsAnswered) {
    BaseValuesWrapper values = *TestParams()->Values->Default;
    values.RateUsRaceIndex = 10;
    TestParamsService params(ParamsWrapper::Builder(TestParams()).Values(Share(ValuesWrapper{Share(values)})).Build());
    TestUserService user;
    RateUsService service(user, params);
    const auto asksAt = [&](int races) {
        user.Set(Properties::Builder(user.Player()).RaceIndex(Share(RaceIndex{.Base = races})).Build());
        // Starts as Native so that a call which leaves the type untouched is noticed.
        RateUsType type = RateUsType::Native;
        const bool asks = service.TryGetShowType(type);
        EXPECT_EQ(type, asks ? RateUsType::Custom : RateUsType::Undefined);
        return asks;
    };
    for (int races = 0; races < 22; ++races)
        EXPECT_EQ(asksAt(races), races == 10 || races == 15 || races == 20) << races;
    asksAt(15);
    service.SetLastShownRaceIndexAsync().Result();
    EXPECT_FALSE(asksAt(15));
    EXPECT_TRUE(asksAt(20));
    // An action that wasn't clicked clears the note of the last showing, so 15 asks again; a
    // clicked one ends the asking.
    service.SetActionClickedAsync(false).Result();
    EXPECT_TRUE(asksAt(15));
    service.SetActionClickedAsync(true).Result();
    EXPECT_FALSE(asksAt(20));

    // Who closes it twice has answered, too.
    user.Set(std::make_shared<const Properties>());
    for (const int races : {10, 15}) {
        EXPECT_TRUE(asksAt(races));
        service.SetLastShownRaceIndexAsync().Result();
        service.SetClosedAsync().Result();
    }
    EXPECT_FALSE(asksAt(20));

    user.Set(std::make_shared<const Properties>());
    values.RateUsRaceIndex = 0;
    // The service reads the parameters at each call, so it follows the new ones without being
    // rebuilt.
    params.Params = ParamsWrapper::Builder(params.Params).Values(Share(ValuesWrapper{Share(values)})).Build();
    EXPECT_FALSE(asksAt(0));
    EXPECT_TRUE(asksAt(5));

    // The settings are global and must be put back for other tests. EXPECT lets the test run on to
    // that line after a failure, where ASSERT would leave early.
    const Platform::BuildSettings before = Platform::Settings();
    Platform::BuildSettings phone = before;
    phone.Device = Platform::DeviceType::Iphone;
    Platform::SetSettings(phone);
    RateUsType type = RateUsType::Undefined;
    EXPECT_TRUE(service.TryGetShowType(type));
    EXPECT_EQ(type, RateUsType::Native);
    Platform::SetSettings(before);
}

}
