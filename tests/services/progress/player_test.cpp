/*
 * Tests what becomes of a saved player when the game starts. SetupTest covers the bootstrap of
 * new, returning and damaged players, ContentTest the mending of records that name things the
 * parameters don't have, and MigrateTest the two actions that bring old records into the present
 * form. All three rest on PlayerWorld, whose services share one User and one Params: a test puts a
 * player into the first and, where needed, other parameters into the second, runs a start, and
 * reads the player back. The service under test is built anew for each run, so it can know earlier
 * runs only by the player.
 */
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "base/nop_services.h"
#include "base/url_params_service.h"
#include "engine/core/file.h"
#include "framework/ephemeral_settings_service.h"
#include "framework/ephemeral_storage_service.h"
#include "model/daily.h"
#include "model/hunt.h"
#include "model/offers.h"
#include "model/race.h"
#include "model/roulette.h"
#include "platform/crash_reporter.h"
#include "services/boxes/default_boxes_service.h"
#include "services/garage/default_car_service.h"
#include "services/garage/pilot_service.h"
#include "services/hunts/hunt_service.h"
#include "services/progress/content_mending_service.h"
#include "services/progress/default_user_bootstrap_service.h"
#include "services/progress/local_activity_service.h"
#include "services/progress/local_virtual_time_service.h"
#include "services/progress/migrate_actions.h"
#include "services/tracks/default_tracks_service.h"
#include "support/progress_world.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Services;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

struct TestReporter final : Platform::ICrashReporter {
    std::string User;
    void Start(const std::string&, const std::string&) override {}
    void SetUser(const std::string& id, const std::string& email, const std::string& name) override {
        // Joined so that one comparison covers all three arguments.
        User = id + email + name;
    }
    void SetFeatureFlag(const std::string&, const std::string&) override {}
};

// Hires a pilot who can nothing yet.
struct TestPilots final : IPilotService {
    explicit TestPilots(TestUserService& user) : User(user) {}
    TestUserService& User;
    bool Fails = false;

    // Saves the pilot into User itself, so the bootstrap has to go on with a player that changed
    // under it. With Fails set it throws before saving anything, as if the game had ended at this
    // step; whatever was saved earlier stays.
    Ready<PilotPtr> CurrentAsync() override {
        if (Fails) throw InvalidOperationException("The power went off.");
        if (!User.Player()->Pilot)
            User.Set(Properties::Builder(User.Player()).Pilot(Pilot::Builder().Name("Ayla").Build()).Build());
        co_return User.Player()->Pilot;
    }
    Ready<int> LevelUpAvailableCountAsync() override { return 0; }
    Ready<PilotPtr> UpgradeAsync(List<RouletteItemContext>) override { return PilotPtr(); }
    Ready<PilotPtr> ApplySurfaceAsync(PilotPtr pilot, Shared<BoxSurfaceRewardResult>) override { return pilot; }
    Ready<PilotPtr> ApplyUltraNitroAsync(PilotPtr pilot) override { return pilot; }
};

// The meta score is the number of a track.
struct TestTracks final : ITracksService {
    explicit TestTracks(TestParamsService& params) : Params(params) {}
    TestParamsService& Params;

    // With n tracks the scores 0 to n - 1 each find one, and from n on the answer is null. The
    // migration test with a speed of 99999 relies on that null.
    Ready<Shared<Track>> TrackByMetaScoreAsync(int metaScore) override {
        const List<Track>& tracks = Params.Params->Races->Tracks;
        return metaScore < int(tracks.size()) ? tracks[std::size_t(metaScore)] : Shared<Track>();
    }
    Ready<List<Track>> ListAsync(bool) override { return Params.Params->Races->Tracks; }
    Ready<Shared<Track>> CurrentTrackAsync() override { return Shared<Track>(); }
    Ready<Shared<TrackPool>> CurrentPoolAsync(Shared<Track>, Shared<Chain>) override { return Shared<TrackPool>(); }
    Ready<int> TrackIndexAsync(int) override { return 0; }
    Ready<float> RequiredMetaScoreAsync(Shared<Track>, Shared<TrackPool>) override { return 0.0f; }
    Ready<Shared<Track>> ApplyDynamicSurfacesAsync(Shared<Track> track, Random*) override { return track; }
};

struct TestHunts final : IHuntService {
    // The prefix tells a socket that was made here from one taken over from an old record: "new
    // idolBox" against "a".
    Ready<Shared<HuntSocket>> CreateSocket(Shared<Box> box) override {
        return Share(HuntSocket{.Id = "new " + box->Id});
    }
    Ready<> StartKeysAsync() override { return {}; }
    Ready<> StartIdolsAsync() override { return {}; }
    Ready<> StepCompleteAsync() override { return {}; }
    Ready<> CompleteAsync() override { return {}; }
    Ready<> ResetAsync() override { return {}; }
    Task<> OpenBoxAsync(std::string, Vector3) override { return {}; }
    Ready<> PayAsync(std::string, Shared<BoxResult>) override { return {}; }
    Ready<> ResumeAsync() override { return {}; }
    Ready<bool> HasEnoughAsync() override { return false; }
    Ready<Shared<Box>> IdolBoxAsync() override { return Shared<Box>(); }
    Ready<Shared<Box>> SpecialBoxAsync() override { return Shared<Box>(); }
    Ready<Duration> TimeLeftAsync() override { return Duration(); }
};

// User, Params, Progress and Analytics come from the base and so exist before the members here.
// These take each other by reference in order of declaration: Time needs Localization, and Cars
// needs Localization and Tracks.
struct PlayerWorld : ProgressWorld {
    using ProgressWorld::ProgressWorld;

    TestWorld World;
    TestLogger Logger;
    TestSerializeService Serializer;
    Lumo::NopLocalizationService Localization;
    LocalVirtualTimeService Time{Localization};
    DefaultTracksService Tracks{User, Params, Progress};
    DefaultCarService Cars{User, Params, Localization, Analytics, Progress, Tracks};
    TestPilots Pilots{User};
};

struct SetupTest : ::testing::Test, PlayerWorld {
    Lumo::NopAudioService Audio;
    Lumo::EphemeralSettingsService Settings;
    TestReporter Reporter;

    // Each call is one run of the game over the same User, Settings and Analytics, so a second
    // Start in a test is a restart for the same player.
    Shared<Properties> Start() {
        DefaultUserBootstrapService service(Logger, Audio, Settings, User, Params, Cars, Pilots, Progress, Serializer,
                                            Analytics, Time, &Reporter);
        service.InitializeAsync().Result();
        EXPECT_TRUE(service.Initialized());
        return User.Player();
    }
};

TEST_F(SetupTest, GivesANewPlayerWhatEverybodyStartsWith) {
    const Shared<Properties> player = Start();
    std::vector<std::string> holdings;
    for (const Collectable& item : player->Collectables)
        holdings.push_back(ToText(item));
    // The order is checked as well, and a kind that is held at 0, like SimpleDice, is listed too.
    EXPECT_THAT(holdings, ElementsAre("Soft=500", "Hard=50", "Tickets=5", "SimpleDice=0", "MagicDice=1", "Keys=2"));
    ASSERT_EQ(player->BoxSockets.size(), 4u);
    EXPECT_EQ(player->BoxSockets[0]->Id, "socket0");
    EXPECT_EQ(player->BoxSockets[3]->Id, "socket3");
    EXPECT_TRUE(player->BoxSockets[3]->Empty());
    EXPECT_EQ(player->Unlockables.size(), 2u);  // of the first rank
    EXPECT_EQ(player->Pilot->Name, "Ayla");
    ASSERT_EQ(player->Cars.size(), 1u);
    EXPECT_EQ(player->Cars[0]->Id, "fox");
    EXPECT_EQ(player->SelectedCarId, "fox");
    EXPECT_EQ(player->SessionStartedAt, Time.Current());
    EXPECT_EQ(player->RouletteIndex->LastFreeSpinRefreshAt, Time.Current());
    EXPECT_EQ(player->RouletteIndex->NextSpinAvailableAt, DateTime());
    EXPECT_EQ(Analytics.Events.at(0), "dm_s_Base_firstLaunch");
    EXPECT_EQ(Audio.Volume(), 1.0f);
    EXPECT_EQ(Reporter.User, "test-player");
}

TEST_F(SetupTest, LeavesAPlayerAlone) {
    Start();
    Analytics.Events.clear();
    const auto offers = Share(OffersIndex{Time.Current(), {Share(DynamicCar{"lynx", {}})}});
    // Collectables are emptied on purpose: if the second start gave the first gifts again, they
    // could not stay empty.
    User.Set(Properties::Builder(User.Player()).Collectables({}).OffersIndex(offers).Build());
    Settings.SetSoundsEnabled(false);

    // Offers that were shown yesterday are due again; those of an earlier day are due anyway.
    World.MoveClock(Duration::FromHours(3));
    EXPECT_EQ(Start()->OffersIndex->LastEntryAt, offers->LastEntryAt);
    // 23 hours after the offers were shown it is another day, though not yet 24 hours later. The
    // entry time is then set back to second 0 of Unix time, which makes the offers due, while the
    // offers themselves are kept.
    World.MoveClock(Duration::FromHours(20));
    const Shared<Properties> player = Start();
    EXPECT_EQ(player->OffersIndex->LastEntryAt, DateTime::FromUnixSeconds(0));
    EXPECT_EQ(player->OffersIndex->Dynamics, offers->Dynamics);
    EXPECT_EQ(player->SessionStartedAt, Time.Current());
    EXPECT_TRUE(player->Collectables.Empty());
    EXPECT_THAT(Analytics.Events, IsEmpty());
    EXPECT_EQ(Audio.Volume(), 0.0f);
}

TEST_F(SetupTest, GoesOnWhereAFirstStartEnded) {
    // Everybody's first rank gives 500 more.
    ProgressWrapper progress = *Params.Params->Progress;
    progress.Ranks[0] = Share(RankLevel::Create(1, 0, RankRenderType::Empty, {"fox", "soft"}, {}));
    Params.Params = ParamsWrapper::Builder(Params.Params).Progress(Share(std::move(progress))).Build();
    Pilots.Fails = true;
    // The first start breaks off at the pilot and the second goes through. 1000 is the 500 of
    // every new player plus the 500 of the rank; a gift made twice would show as 1500 or more.
    EXPECT_THROW(Start(), InvalidOperationException);
    Pilots.Fails = false;
    EXPECT_EQ(Start()->Collectables.Safe(CollectableType::Soft), 1000);

    // It ended between the pilot and the car.
    User.Set(Properties::Builder(User.Player()).Cars({}).SelectedCarId("").Collectables({}).Build());
    const Shared<Properties> player = Start();
    EXPECT_EQ(player->Cars.size(), 1u);
    EXPECT_EQ(player->SelectedCarId, "fox");
    EXPECT_TRUE(player->Collectables.Empty());
}

TEST_F(SetupTest, KeepsWhatWasSavedOfADamagedPlayer) {
    Start();
    // Built from nothing, so there is no pilot, rank or index. Of the five slots four are left,
    // and the last one gives up "socket0". The second "socket2" takes that id and the slot without
    // one takes "socket1". Their serial numbers 7 and 8 stay with them, as the streak does with
    // the first.
    User.Set(Properties::Builder()
                 .Collectables({{CollectableType::Soft, 90000}})
                 .Cars({Car::Builder().Id("lynx").Level(7).Build()})
                 .SelectedCarId("lynx")
                 .BoxSockets({BoxSocket::Builder().Id("socket2").StreakIndex(2).Build(),
                              BoxSocket::Builder().Id("socket2").SerialNumber(7).Build(),
                              BoxSocket::Builder().SerialNumber(8).Build(), BoxSocket::Builder().Id("socket3").Build(),
                              BoxSocket::Builder().Id("socket0").Build()})
                 .Build());
    const Shared<Properties> player = Start();
    EXPECT_EQ(player->Collectables.Safe(CollectableType::Soft), 90000);
    EXPECT_EQ(player->Cars.size(), 1u);
    EXPECT_EQ(player->SelectedCarId, "lynx");
    EXPECT_TRUE(player->Pilot);
    ASSERT_EQ(player->BoxSockets.size(), 4u);
    EXPECT_EQ(player->BoxSockets[0]->StreakIndex, 2);
    EXPECT_EQ(player->BoxSockets[1]->Id, "socket0");
    EXPECT_EQ(player->BoxSockets[1]->SerialNumber, 7);
    EXPECT_EQ(player->BoxSockets[2]->Id, "socket1");
    EXPECT_EQ(player->BoxSockets[2]->SerialNumber, 8);
}

TEST_F(SetupTest, TakesNobodyForNewWhoHasDoneAnything) {
    const CompositeCollectable rich{{CollectableType::Soft, 90000}, {CollectableType::Hard, 7}};
    // Returns true if the start did not report a first launch, that is, if it took the player for
    // a known one. The rich amounts are added to what the builder already holds, so the case with
    // 20 cups keeps its cups. In each case Soft and Hard must come out exactly as they went in,
    // without the 500 and 50 for new players on top.
    const auto startsWith = [&](Properties::Builder player) {
        User.Set(player.Collectables(rich.Increase(player.Build()->Collectables)).Build());
        Analytics.Events.clear();
        const Shared<Properties> started = Start();
        EXPECT_EQ(started->Cars.size(), 1u);
        EXPECT_TRUE(started->Pilot);
        EXPECT_EQ(started->Collectables.Safe(CollectableType::Soft), 90000);
        EXPECT_EQ(started->Collectables.Safe(CollectableType::Hard), 7);
        return std::ranges::count(Analytics.Events, "dm_s_Base_firstLaunch") == 0;
    };
    // Each of these four cases leaves a single trace of an earlier game: races, a purchase, the
    // most cups reached, or cups in hand.
    EXPECT_TRUE(startsWith(Properties::Builder().RaceIndex(Share(RaceIndex{.Base = 3}))));
    EXPECT_TRUE(startsWith(Properties::Builder().Purchase(Share(Purchase{.ProductId = "gems"}))));
    EXPECT_TRUE(startsWith(Properties::Builder().MaxCups(20)));
    EXPECT_TRUE(startsWith(Properties::Builder().Collectables({{CollectableType::Cups, 20}})));
    // Even who seems new keeps what they have, and gets the rest.
    EXPECT_FALSE(startsWith(Properties::Builder()));
    // The tickets were missing and are given in full, while Soft and Hard were there already and
    // stay as they are.
    EXPECT_EQ(User.Player()->Collectables.Safe(CollectableType::Tickets), 5);
}

// Boxes whose pools give cards of a fox or a badger.
Shared<ParamsWrapper> ContentParams(std::string boxes) {
    // The argument is the inside of a JSON array, so the caller writes the commas between boxes.
    // Each pool gives a single car, so the car that comes out of a box tells which pool it was
    // drawn from.
    return ParamsWrapper::Builder(TestParams())
        .Boxes(Share(FromJson<BoxesWrapper>(
            R"({"pools":[{"id":"foxes","values":"fox:1:1:1"},{"id":"badgers","values":"badger:1:1:1"}],"boxes":[)" +
            boxes + "]}")))
        .Hunts(Share(FromJson<HuntsWrapper>(R"({"settings":{},"values":[{"id":"wood","type":"base"},
            {"id":"idol","type":"idol"},{"id":"last","type":"special"}]})")))
        .Build();
}

struct ContentTest : ::testing::Test, PlayerWorld {
    LocalActivityService Activities{User, Time, Logger};
    DefaultBoxesService Boxes{User, Params, Progress, Cars, Logger, Serializer, Activities, Analytics};

    // Tests take iron by its place, Boxes[2], so a further box belongs at the end of this list.
    ContentTest()
        : PlayerWorld(ContentParams(R"({"id":"first","type":"wooden","stepsPool":"foxes"},
              {"id":"wood","type":"wooden","openTimeSeconds":900,"stepsPool":"foxes"},
              {"id":"iron","type":"silver","openTimeSeconds":900,"stepsPool":"badgers"},
              {"id":"idol","type":"hunt","stepsPool":"badgers"},{"id":"last","type":"hunt","stepsPool":"foxes"})")) {}

    Shared<Properties> Start() {
        ContentMendingService service(User, Params, Boxes, Logger);
        service.InitializeAsync().Result();
        return User.Player();
    }
    // The serial number 7 is a mark: if it is still there after a start, the slot was kept and
    // just its box was changed.
    static Shared<BoxSocket> Slot(const char* id, Shared<Box> box) {
        return BoxSocket::Builder().Id(id).SerialNumber(7).Box(std::move(box)).Build();
    }
    static Shared<DailySocket> Deal(Shared<DailyReward> reward) {
        return DailySocket::Builder().Reward(std::move(reward)).Build();
    }
    // Level 0 makes a deal that can't stand, even for a car that exists; one of the cases below
    // uses it.
    static Shared<DailyReward> Cards(const char* carId, int level = 1) {
        const auto car = Share(CarRewardResult{Car::Builder().Id(carId).Level(level).Build()});
        return DailyReward::Builder()
            .Type(DailyRewardType::Car)
            .CarPoolValue(Share(DailyCarPoolValue()))
            .CarReward(car)
            .Build();
    }
    // A socket whose result is one step with one car. boxId and carId decide whether it can stay
    // as it is: the box must be among the parameters, and so must the car. It is marked unpaid, so
    // its content is still owed to the player and mending must not drop that mark.
    static Shared<HuntSocket> Hidden(const char* id, const char* boxId, const char* carId) {
        const auto car = Share(CarRewardResult{Car::Builder().Id(carId).Level(1).Build()});
        const auto reward = Share(BoxRewardResult{BoxRewardType::Car, car, nullptr});
        const auto step = Share(BoxRewardStepResult{"step", Share(BoxStepsPool()), reward, {}});
        const auto result = Share(BoxResult{.Box = Box::Create(boxId, BoxType::Hunt, 0, "", ""), .Steps = {step}});
        return Share(HuntSocket{.Id = id, .Result = result, .IsUnpaid = true});
    }
    // at throws if there are no steps, so a socket that was drawn anew but came out empty fails
    // the test.
    static std::string CarIn(const HuntSocket& socket) { return socket.Result->Steps.at(0)->Reward->Car->Car->Id; }
};

TEST_F(ContentTest, BoxesInSlotsThatAreGoneBecomeTheNearestThereIs) {
    const Shared<Box> iron = Params.Params->Boxes->Boxes[2];
    User.Set(Properties::Builder()
                 .BoxSockets({Slot("renamed", Box::Create("tree", BoxType::Wooden, 1000, "", "foxes")),
                              Slot("pool gone", Box::Create("iron", BoxType::Silver, 900, "", "wolves")),
                              Slot("no such type", Box::Create("gold", BoxType::Legendary, 0, "", "wolves")),
                              Slot("sound", iron), BoxSocket::Builder().Id("empty").StreakIndex(2).Build()})
                 .PendingBoxIndex(Share(PendingBoxIndex{"copper"}))
                 .CoveredBoxes(
                     {Share(PendingBoxIndex{"iron"}), Share(PendingBoxIndex{"tree", BoxSourceType::Socket, "renamed"})})
                 .Build());
    const Shared<Properties> player = Start();
    const List<BoxSocket>& slots = player->BoxSockets;
    // tree is gone and was a wooden box of 1000 seconds. Of the wooden boxes there are, wood with
    // 900 is nearer to it than first, which gives no opening time.
    EXPECT_EQ(slots[0]->Box->Id, "wood");
    EXPECT_EQ(slots[0]->SerialNumber, 7);
    // The id iron still exists but its copy in the slot names a pool that does not, so the slot
    // gets the iron of the parameters.
    EXPECT_EQ(slots[1]->Box, iron);
    // No box has the type of gold. Its opening time is 0, and it becomes first.
    EXPECT_EQ(slots[2]->Box->Id, "first");
    EXPECT_EQ(slots[3]->Box, iron);
    EXPECT_TRUE(slots[4]->Empty());
    // A right id is not enough: each box is also opened, since one without its pool would have
    // nothing to give.
    for (const Shared<BoxSocket>& slot : slots)
        if (slot->Box) EXPECT_EQ(Boxes.CompleteOpenAsync(slot).Result()->Steps.size(), 1u) << slot->Id;
    // It may have been paid for.
    EXPECT_EQ(player->PendingBoxIndex->Id, "wood");
    EXPECT_EQ(player->PendingBoxIndex->SocketId, "renamed");
    ASSERT_EQ(player->CoveredBoxes.size(), 1u);
    EXPECT_EQ(player->CoveredBoxes[0]->Id, "iron");
}

TEST_F(ContentTest, WhatWasDrawnOfThingsThatAreGoneIsDrawnAnew) {
    // The template exists in the parameters set below, so the car alone decides whether an event
    // stays. It also serves as the id, by which the survivor is recognized.
    const auto event = [](const char* carId) {
        const auto race = Share(Chain{.TrackId = TestParams()->Races->Tracks[0]->TrackId(),
                                      .Reward = EventReward::Builder().CarId(carId).Build()});
        return EventSocket::Builder().Id(carId).TemplateId("cup").DynamicChain(List<Chain>{race}).Build();
    };
    Params.Params = ParamsWrapper::Builder(Params.Params)
                        .Events(Share(FromJson<EventsWrapper>(R"({"events":[{"templateId":"cup"}]})")))
                        .Build();
    const auto offers = Share(OffersIndex{{}, {Share(DynamicCar{"wolf", {}}), Share(DynamicCar{"fox", {}})}});
    // "sound" can stay as it is. "car gone" lies in wood, which exists, so its car is drawn anew
    // from the pool foxes. "renamed" lies in owl, the old idol box: both it and the key turn to
    // idol, whose pool gives a badger. As "renamed" was opened, the idol must still count as found
    // afterwards.
    const Shared<HuntIndex> hunt = HuntIndex::Builder()
                                       .IdolBoxKey("owl")
                                       .SpecialBoxKey("end")
                                       .Sockets({Hidden("sound", "wood", "lynx"), Hidden("car gone", "wood", "wolf"),
                                                 Hidden("renamed", "owl", "lynx")})
                                       .OpenedBoxKey("renamed")
                                       .Build();
    // Returns whether the daily deals came through untouched. The first deal is sound in each
    // case, so the second one decides, and a single bad deal is enough to have the index replaced.
    const auto startsWith = [&](Shared<DailyReward> deal) {
        const auto deals = Share(DailyIndex{{}, {Deal(Cards("fox")), Deal(std::move(deal))}});
        User.Set(Properties::Builder()
                     .Cars({Car::Builder().Id("wolf").Level(3).Build(), Car::Builder().Id("fox").Build()})
                     .EventsSockets({event("wolf"), event("fox")})
                     .DailyIndex(deals)
                     .OffersIndex(offers)
                     .HuntIndex(hunt)
                     .Build());
        return Start()->DailyIndex == deals;
    };
    EXPECT_FALSE(startsWith(Cards("wolf")));
    EXPECT_FALSE(startsWith(Cards("lynx", 0)));
    EXPECT_FALSE(startsWith(DailyReward::Builder().BoxId("tree").Build()));
    EXPECT_TRUE(startsWith(DailyReward::Builder().BoxId("wood").Build()));

    const Shared<Properties> player = User.Player();
    // What the player owns is not taken away, not even the wolf. The event and the offer that
    // named it are dropped, as neither had been won yet.
    EXPECT_EQ(player->Cars.at(0)->Id, "wolf");
    ASSERT_EQ(player->EventsSockets.size(), 1u);
    EXPECT_EQ(player->EventsSockets[0]->Id, "fox");
    ASSERT_EQ(player->OffersIndex->Dynamics.size(), 1u);
    EXPECT_EQ(player->OffersIndex->Dynamics[0]->Id, "fox");
    const List<HuntSocket>& hidden = player->HuntIndex->Sockets;
    EXPECT_EQ(hidden[0], hunt->Sockets[0]);
    EXPECT_EQ(CarIn(*hidden[1]), "fox");
    EXPECT_TRUE(hidden[1]->IsUnpaid);
    EXPECT_EQ(CarIn(*hidden[2]), "badger");
    EXPECT_TRUE(HuntExtensions::IsIdolFound(*player->HuntIndex));
    EXPECT_EQ(player->HuntIndex->SpecialBoxKey, "last");
    EXPECT_EQ(Start(), player);  // once is enough
}

TEST_F(ContentTest, WhatIsMissingCostsNoMore) {
    Params.Params =
        ParamsWrapper::Builder(Params.Params)
            .Hunts(Share(HuntsWrapper{Params.Params->Hunts->Values, Share(HuntSettings{.Type = HuntType::Idols})}))
            .Events(Share(FromJson<EventsWrapper>(R"({"events":[{"templateId":"cup"}]})")))
            .Build();
    const std::string track = Params.Params->Races->Tracks[0]->TrackId();
    const auto timer = [](ActivityState state) { return Activity<BoxOpenRequest>::Builder().State(state).Build(); };
    const Shared<Box> iron = Params.Params->Boxes->Boxes[2];
    // The part that all cases share. It has no idol box key, which the first case needs, and each
    // case copies it into a builder of its own, so sockets set for one don't reach the next.
    const auto hunt = HuntIndex::Builder().IdolsCount(2).SpecialBoxKey("last");
    // Leaves something out of each record: the level of the fox, the most cups and the race index,
    // the state of a timer, the box of a slot, the id of the pending box. The checks at the end of
    // the test tell what each gap is filled with. Every case saves this same player and differs in
    // the hunt alone.
    const auto startsWith = [&](Shared<HuntIndex> left) {
        User.Set(
            Properties::Builder()
                .Collectables({{CollectableType::Cups, 8000}})
                .Cars({Car::Builder().Id("fox").Count(7).Build(), Car::Builder().Id("lynx").Level(3).Build()})
                .NewCars({"lynx", "wolf", "heron"})
                .BoxSockets({BoxSocket::Builder(Slot("no state", iron)).Activity(timer(ActivityState::None)).Build(),
                             BoxSocket::Builder().Id("no box").Activity(timer(ActivityState::Active)).Build()})
                .PendingBoxIndex(Share(PendingBoxIndex{"", BoxSourceType::Socket, "no state"}))
                .EventsSocket(EventSocket::Builder()
                                  .TemplateId("cup")
                                  .CurrentIndex(1)
                                  .DynamicChain(List<Chain>{Share(Chain{.TrackId = track})})
                                  .Build())
                .HuntIndex(left)
                .Build());
        return Start()->HuntIndex;
    };
    const List<HuntSocket> sockets{Hidden("a", "wood", "fox"), Hidden("b", "idol", "fox")};
    // One of the sockets holds the box idol, so the step can still be won: the missing key is
    // filled in and the sockets stay.
    const auto mended = startsWith(HuntIndex::Builder(hunt.Build()).Sockets(sockets).Build());
    EXPECT_EQ(mended->IdolBoxKey, "idol");
    EXPECT_EQ(mended->Sockets, sockets);
    // Nobody could win a step without its idol. What was paid for comes before it begins anew.
    HuntSocket box = *sockets[0];
    // Takes box by reference and copies it at the call, so clearing IsUnpaid between the two calls
    // is what makes them differ.
    const auto withoutIdol = [&] {
        return startsWith(HuntIndex::Builder(hunt.Build()).IdolBoxKey("idol").Sockets({Share(box)}).Build());
    };
    // The single socket holds wood, so the idol can't be found here. While its content is unpaid
    // it has to stay; once that is settled the sockets are emptied, and the two idols found before
    // still count.
    EXPECT_EQ(withoutIdol()->Sockets.size(), 1u);
    box.IsUnpaid = false;
    const auto lost = withoutIdol();
    EXPECT_TRUE(lost->Sockets.empty());
    EXPECT_EQ(lost->IdolsCount, 2);

    const Shared<Properties> player = User.Player();
    // The cups in hand fill the missing record of the most cups, and the missing race index begins
    // at 1.
    EXPECT_EQ(player->MaxCups, 8000);
    EXPECT_EQ(player->RaceIndex->Base, 1);
    EXPECT_EQ(player->Cars[0]->Level, 1);
    EXPECT_EQ(player->Cars[0]->Count, 7);
    EXPECT_EQ(player->Cars[1]->Level, 3);
    // wolf and heron are not among the player's cars, so they can't be new ones.
    EXPECT_THAT(player->NewCars, ElementsAre("lynx"));
    EXPECT_EQ(player->BoxSockets[0]->Box, iron);
    // A timer without a state goes and its box stays. In the other slot there is no box, so there
    // the timer goes although it was active.
    EXPECT_FALSE(player->BoxSockets[0]->Activity);
    EXPECT_TRUE(player->BoxSockets[1]->Empty());
    // The pending box had no id but named its slot, and iron lies in that slot.
    EXPECT_EQ(player->PendingBoxIndex->Id, "iron");
    // The chain has one race, at index 0, so a current index of 1 means that the event has been
    // finished.
    EXPECT_TRUE(player->EventsSockets.at(0)->Completed);
}

// The game may have ended before the hub showed the road.
TEST_F(ContentTest, ThePlayersFirstCupsStayNewToTheRoad) {
    // Cups without a record of the most cups, as in the test above, but here there is a race
    // index, and the record must stay at 0. Filling it from the cups whenever it is missing would
    // break this.
    User.Set(Properties::Builder()
                 .Collectables({{CollectableType::Cups, 25}})
                 .RaceIndex(Share(RaceIndex{.Base = 2}))
                 .Build());
    EXPECT_EQ(Start()->MaxCups, 0);
}

// A saved game with every member set, and each of them cut out once.
TEST_F(ContentTest, TheGameStartsWhateverIsMissing) {
    Params.Params = ContentParams(R"({"id":"silver","type":"silver","stepsPool":"foxes"},
        {"id":"wood","type":"wooden","stepsPool":"foxes"},{"id":"idol","type":"hunt","stepsPool":"badgers"})");
    // The path is relative, so the tests have to run from the directory that holds "tests".
    nlohmann::ordered_json stored =
        nlohmann::ordered_json::parse(ReadFile("tests/base/stored_player.json"))["lumo.user.local"]["properties"];
    int count = 0;
    // Goes depth first: the members inside a member are cut one after another before the member
    // itself goes. Elements of arrays are walked into but not removed. A lambda can't call itself
    // by name, so it gets itself as the first argument.
    const auto cut = [&](const auto& self, nlohmann::ordered_json& record) -> void {
        for (std::size_t i = 0; i < record.size(); ++i) {
            auto member = std::next(record.begin(), std::ptrdiff_t(i));
            if (member->is_structured()) self(self, *member);
            if (!record.is_object()) continue;
            // A copy of the whole record puts the member back in its place. Adding it again would
            // append it at the end of an ordered_json, and the loop by index would then skip its
            // neighbour.
            const nlohmann::ordered_json whole = record;
            SCOPED_TRACE(member.key());
            record.erase(member);
            // Begins as an empty player and not as null, so there is a player to start with
            // whatever could be read from the rest.
            Shared<Properties> left = Share(Properties());
            SalvageJson(ValueTypeOf<Shared<Properties>>(), &left, stored.dump(), JsonProfile::Document);
            User.Set(left);
            // Three things must hold after each cut: the mending gets through, the cars can be
            // listed without an exception, and a second start finds nothing more to change.
            const Shared<Properties> player = Start();
            Cars.ListDetailsAsync(false).Result();
            EXPECT_EQ(Start(), player);
            record = whole;
            ++count;
        }
    };
    cut(cut, stored);
    // Without a lower limit the test would also pass on a file with next to nothing in it, where
    // hardly a cut was made.
    EXPECT_GT(count, 400);
}

// Over the parameters for tests: track number i is unlocked at i * 100 cups.
struct MigrateTest : ::testing::Test, PlayerWorld {
    Lumo::EphemeralStorageService Storage;
    Lumo::DefaultParamsCacheProvider<ParamsWrapper> Cache{Storage};
    // Hides the Tracks of PlayerWorld for the migration, which needs a track for a plain number.
    // Cars was built with the one from the base and goes on using it.
    TestTracks Tracks{Params};
    TestHunts Hunts;
    LocalActivityService Activities{User, Time, Logger};
    DefaultBoxesService Boxes{User, Params, Progress, Cars, Logger, Serializer, Activities, Analytics};

    // The cache is filled so that Apply12 can check that the action empties it, which it must do
    // for a new player too.
    MigrateTest() : PlayerWorld(TestParams()) { Cache.WriteAsync(TestParams()).Result(); }

    void Store(const std::string& properties) {
        // properties holds the bare members without braces. They are read in the Document profile,
        // the one a stored game is in, so old names and the "$type" marks go through the real
        // reading.
        User.Set(FromJson<Shared<Properties>>(
            R"({"$type":"Tavren.Models.Meta.Properties, Tavren.Models",)" + properties + "}", JsonProfile::Document));
    }
    Shared<Properties> Apply12() {
        Version12MigrateAction(Logger, Cache, Params, User, Progress, Tracks, Activities).ApplyAsync().Result();
        EXPECT_FALSE(Cache.ReadAsync().Result());
        return User.Player();
    }
    Shared<Properties> Apply13() {
        Version13MigrateAction(Logger, Serializer, Cache, User, Params, Hunts, Boxes, Time).ApplyAsync().Result();
        return User.Player();
    }
};

TEST_F(MigrateTest, HasNothingToDoForANewPlayer) {
    const Shared<Properties> player = User.Player();
    EXPECT_EQ(Apply12(), player);
    EXPECT_EQ(Apply13(), player);
    EXPECT_EQ(Logger.Lines.back(), "Info: [Migrate]: New player or no legacy user found, skipping.");
}

TEST_F(MigrateTest, TurnsAnOldMetaScoreIntoSkillsAndCups) {
    // Traced through: speed, acceleration and handling add up to a score of 10. That is track
    // number 10, unlocked at 1000 cups, hence Cups=1000. Each skill becomes 10 / 4 in whole
    // numbers, 2. Tracks 0 to 10 are open from then on, which makes 11 unlockables.
    Store(R"("pilot":{"speed":4,"acceleration":3,"handling":3,"name":"Ayla"},"purchases":["a","b","c"],
             "collectables":{"collectables":{"Soft":{"amount":70},"Keys":{"amount":2}}},"tutorialStep":12,
             "eventsSockets":[{"id":"old"}],"eventsIndices":[{"templateId":"old"}],"activities":[
               {"$type":"Tavren.Models.Meta.Activity[BoxOpenRequest], Tavren.Models","id":"1","type":"pilot_level_up"},
               {"$type":"Tavren.Models.Meta.Activity[BoxOpenRequest], Tavren.Models","id":"2","type":"open_box"}],
             "unlockables":[{"$type":"Tavren.Models.Meta.UnlockableTrack, Tavren.Models","researchId":"track1"}])");
    const Shared<Properties> player = Apply12();
    EXPECT_EQ(player->Pilot->Plain, 2.0f);
    EXPECT_EQ(player->Pilot->Rainy, 2.0f);
    EXPECT_EQ(player->Pilot->Name, "Ayla");
    ASSERT_EQ(player->Purchases.size(), 3u);
    EXPECT_EQ(player->Purchases[2]->ProductId, "c");
    EXPECT_EQ(player->Purchases[2]->PurchasedAt, Time.Current());
    // The old list of ids stays beside the new purchases. The second Apply12 below meets it again
    // and must not turn it into purchases once more.
    EXPECT_EQ(player->LegacyPurchases.size(), 3u);
    EXPECT_EQ(player->TutorialStep, 1000);
    EXPECT_TRUE(player->EventsSockets.empty() && player->EventsIndices.empty() && player->PilotNameChanged);
    // Of the two activities the one for levelling up the pilot goes, and the one for opening a box
    // is kept.
    ASSERT_EQ(player->Activities.size(), 1u);
    EXPECT_EQ(player->Activities[0]->Id, "2");
    std::vector<std::string> holdings;
    for (const Collectable& item : player->Collectables)
        holdings.push_back(ToText(item));
    EXPECT_THAT(holdings,
                ElementsAre("Soft=70", "Keys=3", "SimpleDice=10", "MagicDice=1", "SimpleDumbbell=100", "Cups=1000"));
    EXPECT_EQ(player->MaxCups, 1000);
    ASSERT_EQ(player->Unlockables.size(), 11u);
    EXPECT_EQ(player->Unlockables[0]->Type, ResearchType::Track);
    EXPECT_EQ(Logger.Lines.back(), "Info: [Migrate]: 0.12.x migrate action applied.");
    // The note of it may be lost, and the old numbers are still there.
    EXPECT_EQ(Apply12(), player);
}

TEST_F(MigrateTest, LetsStrongPlayersStartALittleBelow) {
    // Up to a score of 11 the cups are those of the track with that number, 100 for each. From 12
    // on they are 200 lower: 12 gives 1000 and 15 gives 1300. The 5000 cups that were saved don't
    // count in either case.
    for (const auto& [metaScore, cups] : {std::pair(7, 700), {11, 1100}, {12, 1000}, {15, 1300}}) {
        Store(R"("collectables":{"collectables":{"Cups":{"amount":5000}}},"pilot":{"speed":)" +
              std::to_string(metaScore) + "}");
        const Shared<Properties> player = Apply12();
        EXPECT_EQ(player->Collectables.Safe(CollectableType::Cups), cups);
        EXPECT_EQ(player->MaxCups, cups);
        // Divided in whole numbers before it becomes a float: 7 gives 1 and 15 gives 3, without a
        // fraction.
        EXPECT_EQ(player->Pilot->Icy, float(metaScore / 4));
    }
    Store(R"("pilot":{"speed":99999})");
    // There is no track for a score of 99999, so the action throws. The player must then be the
    // same as before, which means that nothing is saved until all of it has been worked out.
    const Shared<Properties> before = User.Player();
    EXPECT_THROW(Apply12(), InvalidOperationException);
    EXPECT_EQ(User.Player(), before);
}

TEST_F(MigrateTest, GivesCountersAndHuntRecordsOfTheirOwn) {
    // Both kinds of hunt get the same boxes and differ in the type alone, which is put between the
    // quotes left open by the last raw strings.
    const auto withHunts = [&](const char* type) {
        Params.Params = ParamsWrapper::Builder(TestParams())
                            .Boxes(Share(FromJson<BoxesWrapper>(R"({"boxes":[{"id":"idolBox","type":"hunt"}]})")))
                            .Hunts(Share(FromJson<HuntsWrapper>(
                                R"({"values":[{"id":"idolBox","type":"idol"},{"id":"lastBox","type":"special"}],)"
                                R"("settings":{"HuntType":")" +
                                std::string(type) + "\"}}")))
                            .Build();
    };
    // The old form kept these counters and hunt lists directly on the player. They move into
    // RaceIndex, RouletteIndex and HuntIndex: 40 becomes Base, and 5 the spin count. The text is
    // stored again for each case, since a player who has been brought over is left alone.
    const std::string old = R"("raceIndex":40,"raceIndices":[{"trackId":"hillsDay","raceIndex":9}],"tutorialStep":12,
        "huntCompleted":true,"openedHuntBoxes":["a"],"huntSockets":[{"id":"a"}],"rouletteSpinCount":5,
        "NextSpinAvailableAt":"2026-02-01T00:00:00Z")";
    withHunts("keys");
    Store(old);
    Shared<Properties> player = Apply13();
    EXPECT_EQ(player->RaceIndex->Base, 40);
    EXPECT_THAT(player->RaceIndex->Tracks, ElementsAre(TrackRaceIndex{"hillsDay", 9}));
    EXPECT_EQ(player->RouletteIndex->SpinCount, 5);
    EXPECT_EQ(player->RouletteIndex->NextSpinAvailableAt, player->LegacyNextSpinAvailableAt);
    EXPECT_EQ(player->TutorialStep, 130);
    EXPECT_TRUE(player->HuntIndex->Completed);
    // The old record names no special box, so its key comes from the parameters.
    EXPECT_EQ(player->HuntIndex->SpecialBoxKey, "lastBox");
    EXPECT_EQ(player->HuntIndex->Sockets.size(), 1u);
    EXPECT_THAT(player->HuntIndex->OpenedBoxKeys, ElementsAre("a"));
    EXPECT_EQ(Apply13(), player);  // once is enough

    withHunts("idols");
    Store(old);
    player = Apply13();
    // The old hunt had one socket and no idol in it. With idols to be found a second socket is
    // needed, and IHuntService makes it.
    ASSERT_EQ(player->HuntIndex->Sockets.size(), 2u);
    EXPECT_EQ(player->HuntIndex->Sockets[1]->Id, "new idolBox");
    EXPECT_EQ(player->HuntIndex->IdolBoxKey, "idolBox");

    Params.Params = TestParams();  // without a special box
    Store(old);
    EXPECT_THROW(Apply13(), InvalidOperationException);
    // The old raceIndex of 40 could have been moved, but without a special box the action fails as
    // a whole and leaves nothing half done.
    EXPECT_FALSE(User.Player()->RaceIndex);
}

TEST_F(MigrateTest, NumbersTheTutorialAnew) {
    // The special box has to be here although only the tutorial is tested: without one Apply13
    // throws, as in the test above.
    Params.Params =
        ParamsWrapper::Builder(TestParams())
            .Hunts(Share(FromJson<HuntsWrapper>(R"({"settings":{},"values":[{"id":"lastBox","type":"special"}]})")))
            .Build();
    // The new numbers follow no formula, so pairs are written out. 15, 17 and 100 all lead to
    // 1000, and 57 comes through unchanged.
    const std::pair<int, int> steps[] = {{0, 0},     {1, 10},   {11, 110}, {13, 140}, {15, 1000},  {16, 170},
                                         {17, 1000}, {18, 190}, {19, 230}, {26, 300}, {100, 1000}, {57, 57}};
    for (const auto& [before, after] : steps) {
        // The race counter gives the player something of the old form beside the step, as Apply13
        // passes over a new player.
        Store(R"("raceIndex":1,"tutorialStep":)" + std::to_string(before));
        EXPECT_EQ(Apply13()->TutorialStep, after) << before;
    }
}

}
