/*
 * Puts whole and damaged documents into a simulated device's preferences, restarts it and checks
 * what its store holds afterwards. StoredPlayer supplies a fully populated document, and PlayerIn
 * reads the player back out of the store. A restart is what makes the store read again; changing
 * the document under a running store leaves its values in memory as they were. DamagedFile works
 * one level lower, on preferences.json and its copy, and drains the workers before it touches
 * either, since a write may still be under way. Two tests stand apart: one for a store with an
 * entry per value, one for the equality of UniqueIndex.
 */
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "base/local_user_service.h"
#include "engine/core/file.h"
#include "engine/core/log.h"
#include "engine/core/text.h"
#include "engine/core/worker.h"
#include "framework/shared_prefs_storage_service.h"
#include "framework/unique_index.h"
#include "model/car.h"
#include "model/pilot.h"
#include "model/properties.h"
#include "support/device.h"

using namespace Engine;
using namespace Tavren::Models;
using Lumo::LocalUser;
using Lumo::LocalUserService;
using testing::HasSubstr;
using testing::Not;

namespace {

// A game that was saved with every stored member set. Whatever changes in the records, it must go on loading.
std::string StoredPlayer() {
    // Parsing and dumping strips the file's whitespace, and ordered_json keeps the members in file
    // order, so the result can be compared byte for byte with a document the game has written.
    return nlohmann::ordered_json::parse(ReadFile("tests/base/stored_player.json")).dump();
}

// Null means that the store has no user under the key. Callers that expect a player must check
// this before they dereference the result.
Shared<Properties> PlayerIn(Device& device) {
    const auto user = device.Store->GetOneAsync<LocalUser>(LocalUserService::LocalUserKey).Result();
    return user ? user->Properties<Properties>() : nullptr;
}

TEST(Storage, KeepsTheWholePlayerThroughRestarts) {
    Device device;
    device.SetDocument(StoredPlayer());
    // The second run starts from what the first one wrote, so a loss that shows only when the game
    // reads its own output is found too.
    for (int run = 0; run < 2; ++run) {
        device.Restart();
        ASSERT_TRUE(PlayerIn(device));
        EXPECT_EQ(PlayerIn(device)->Cars.at(0)->Count, 14);
        // The stored text is overwritten while the store keeps its values in memory. The
        // comparison below can then succeed only if the pause has really written the document
        // again.
        device.SetDocument("");
        device.World.World().Pause(true);
        device.World.World().Pause(false);
        EXPECT_EQ(device.Document(), StoredPlayer());
    }
}

// So that a new member can't be forgotten there.
TEST(Storage, TheStoredPlayerHasEveryMember) {
    // Names are gathered per type tag over all records with that tag, so a member has to occur in
    // just one of them. A type that never occurs in the stored player isn't checked at all.
    std::map<std::string, std::set<std::string>> members;
    // A generic lambda can't name itself, so it is handed to itself as the first argument in order
    // to recurse.
    const auto visit = [&](const auto& self, const nlohmann::ordered_json& json) -> void {
        if (json.is_object() && json.contains("$type"))
            for (const auto& [name, value] : json.items())
                members[json["$type"].get<std::string>()].insert(name);
        // Iterating over a scalar in this JSON library yields the scalar itself. Without the
        // is_structured check the recursion would never end.
        for (const auto& value : json)
            if (value.is_structured()) self(self, value);
    };
    visit(visit, nlohmann::ordered_json::parse(StoredPlayer()));
    // Tags without a known record type are skipped. Records with "Unlockable" in their tag may
    // lack members.
    for (const auto& [tag, names] : members)
        if (const RecordType* type = FindRecordType(tag))
            for (const RecordField& field : type->Fields)
                EXPECT_TRUE(names.contains(std::string(field.Name)) || tag.find("Unlockable") != std::string::npos)
                    << tag << ": " << field.Name;
}

TEST(Storage, SavesWhatItCanOfADamagedDocument) {
    const std::string good = StoredPlayer();
    // Replacing a text that doesn't occur would leave the document undamaged and the case without
    // meaning, so the search is checked first.
    const auto with = [&](std::string_view what, std::string_view by) {
        EXPECT_NE(good.find(what), std::string::npos) << what;
        return Replace(good, what, by);
    };
    // The flags say what must survive: at least four unlockables, a pilot, and exactly two cars.
    struct Case {
        std::string Document;
        bool HasUnlockables, HasPilot, HasCars;
    };
    // Two sorts of damage are mixed here. Some cases remain well-formed JSON with a wrong value:
    // turning "cars" into 7 moves the list to the unknown name "c", so only the cars are lost.
    // Others break the text itself, by cutting it or by a raw control character, and what comes
    // after the break is gone. A cut just before "selectedCarId" still leaves cars, pilot and
    // unlockables, while one 30 characters after the start of "adsIndices" loses the pilot.
    const Case cases[] = {
        {with("Meta.UnlockableBox", "Meta.UnlockablePlane"), true, true, true},  // of a newer version
        {with(R"("icy":0.1)", R"("icy":"cold")"), true, true, true},
        {with(R"("base":57)", R"("base":[])"), true, true, true},
        {with(R"("cars":[)", R"("cars":7,"c":[)"), true, true, false},
        {good.substr(0, good.find(R"("selectedCarId")")), true, true, true},
        {good.substr(0, good.find(R"("adsIndices")") + 30), true, false, true},
        {with(R"("boxRewards")", "\x01"), true, false, true},
    };
    for (const Case& one : cases) {
        // The end of the document tells the cut cases apart in a failure message. Documents must
        // have at least 60 characters, or the subtraction wraps around and substr throws.
        SCOPED_TRACE(one.Document.substr(one.Document.size() - 60));
        Device device;
        device.SetDocument(one.Document);
        device.Restart();
        const Shared<Properties> player = PlayerIn(device);
        ASSERT_TRUE(player);
        // The soft currency has to survive in every case, whatever else is lost.
        EXPECT_EQ(player->Collectables.Safe(CollectableType::Soft), 2500);
        EXPECT_EQ(player->Unlockables.size() >= 4, one.HasUnlockables);
        EXPECT_EQ(player->Pilot != nullptr, one.HasPilot);
        EXPECT_EQ(player->Cars.size() == 2, one.HasCars);
        // The fallback is true, so false proves that the setting was read from the damaged
        // document and not made up.
        EXPECT_FALSE(device.Store->GetAsync("lumo.settings.sounds", true).Result());

        // The damaged document stays beside the new one, which is whole.
        device.Store->Persist();
        EXPECT_EQ(Platform::DevicePreferences().GetText(Device::Storage::DamagedKey), one.Document);
        // This time the store reads the document it has just written. Saving again must not
        // replace or remove the damaged text kept from the first start.
        device.Restart();
        device.Store->Persist();
        EXPECT_EQ(Platform::DevicePreferences().GetText(Device::Storage::DamagedKey), one.Document);
    }
}

TEST(Storage, OneBadMemberCostsNoMore) {
    Device device;
    const std::string good = StoredPlayer();
    // Each call starts from the undamaged text, so damage doesn't add up from one call to the
    // next.
    const auto player = [&](std::string_view what, std::string_view by) {
        EXPECT_NE(good.find(what), std::string::npos) << what;
        device.SetDocument(Replace(good, what, by));
        device.Restart();
        return PlayerIn(device);
    };
    // An unknown colour costs only the colour: both cars stay, and the first keeps its count of
    // 14.
    EXPECT_EQ(player(R"("colorType":"blue")", R"("colorType":"ultraviolet")")->Cars.size(), 2u);
    EXPECT_EQ(PlayerIn(device)->Cars[0]->Count, 14);
    // Without its level it is no car, and what is owed must be known.
    EXPECT_EQ(player(R"("count":14)", R"("count":"many")")->Cars.size(), 1u);
    // The exponent is far beyond the range of a double. It must cost the one car, just as the text
    // above does, and not the rest of the document.
    EXPECT_EQ(player(R"("count":14)", R"("count":10e833333)")->Cars.size(), 1u);
    // Replacing a brace by itself gives the undamaged player to compare with. The purchase whose
    // "owed" can't be read is dropped as a whole, hence one fewer.
    EXPECT_EQ(player(R"("owed":true)", R"("owed":"yes")")->Purchases.size() + 1, player("{", "{")->Purchases.size());
}

TEST(Storage, KeepsTheFirstDamagedDocument) {
    Device device;
    // The two cuts differ in length, so the kept text shows which of them it came from.
    const std::string first = StoredPlayer().substr(0, 2000), second = StoredPlayer().substr(0, 1000);
    for (const std::string& damaged : {first, second}) {
        device.SetDocument(damaged);
        device.Restart();
    }
    EXPECT_EQ(Platform::DevicePreferences().GetText(Device::Storage::DamagedKey), first);
}

// A player of thirty days after his second sitting, at whose beginning the game has made its copy.
class DamagedFile : public testing::Test {
protected:
    // Must be declared before the two paths, because their initializers ask it for the data
    // directory and members are initialized in order of declaration.
    Device Player;
    const std::filesystem::path File = Player.World.PersistentData() / "preferences.json";
    const std::filesystem::path Copy = Player.World.PersistentData() / "preferences.json.good";
    std::string First, Second;  // how the sittings have ended
    // The bytes of both files after the second sitting. The tests damage these strings and write
    // them back, so one SetUp serves many damaged starts.
    std::string Good, GoodCopy;

    // The restart between the sittings matters: the copy then holds the first sitting while the
    // file holds the second, and a test can tell from the result which one was loaded. The workers
    // are drained before reading, so that both files are complete.
    void SetUp() override {
        Player.SetDocument(ReadFile("tests/support/thirty_days.json"));
        Player.Restart();
        First = Play(1);
        Player.Restart();
        Second = Play(2);
        Workers::Drain();
        Good = ReadFile(File);
        GoodCopy = ReadFile(Copy);
    }
    // Marks the sitting in two places, once in the store and once as a plain preference. If the
    // two came back from different sittings, the result would equal neither First nor Second.
    std::string Play(int sitting) {
        Player.Store->SetAsync("sitting", sitting).Result();
        Platform::DevicePreferences().SetInteger("paid", sitting);
        return Leave();
    }
    // What is stored of the game, and with it what the shop knows.
    std::string Leave() {
        Player.Store->Persist();
        return std::to_string(Platform::DevicePreferences().GetInteger("paid")) + Device::Document();
    }
    // Starts the game on the given files and returns its state in the form of First and Second. An
    // empty copy means that there is no copy file. Draining comes first, because a write still
    // pending could land on top of the files placed here.
    std::string Begin(const std::string& file, const std::string& copy) {
        Workers::Drain();
        std::filesystem::remove(Copy);
        if (!copy.empty()) ReplaceFile(Copy, copy);
        ReplaceFile(File, file);
        Player.Restart();
        return Leave();
    }
    // Zero stands for a missing player as well as for one without cars.
    std::size_t CarsAfter(const std::string& file, const std::string& copy) {
        Begin(file, copy);
        const Shared<Properties> player = PlayerIn(Player);
        return player ? player->Cars.size() : 0;
    }
    // Calls it with the file after one flipped bit, cut off, and with a block of zeros, each at several places.
    static void Damage(const std::string& whole, const std::function<void(const std::string&)>& use) {
        constexpr std::size_t places = 12;
        // The places are spread evenly from the start: for 12000 bytes they are 0, 1000 and so on
        // up to 11000. The cut at the first place gives an empty file. A different bit is flipped
        // each time, bit 0 at the first place, bit 7 at the eighth, then bit 0 again. That makes
        // three calls per place and 36 in all.
        for (std::size_t i = 0; i < places; ++i) {
            const std::size_t at = i * whole.size() / places;
            SCOPED_TRACE(std::to_string(at) + ": " + whole.substr(at, 20));
            std::string damaged = whole;
            damaged[at] = char(damaged[at] ^ (1 << i % 8));
            use(damaged);
            use(whole.substr(0, at));
            damaged = whole;
            // The block is shortened near the end of the file, so the length stays the same and
            // only the content is wrong.
            std::fill_n(damaged.begin() + std::ptrdiff_t(at), std::min<std::size_t>(512, whole.size() - at), '\0');
            use(damaged);
        }
    }
};

TEST_F(DamagedFile, CostsTheLastSittingAtMost) {
    // A sound file wins over the older copy. EXPECT_TRUE around the comparison also keeps a
    // failure from printing both documents in full.
    EXPECT_TRUE(Begin(Good, GoodCopy) == Second);
    Damage(Good, [&](const std::string& damaged) { EXPECT_TRUE(Begin(damaged, GoodCopy) == First); });
    // Nobody needs the copy.
    Damage(GoodCopy, [&](const std::string& damaged) { EXPECT_TRUE(Begin(Good, damaged) == Second); });
}

TEST_F(DamagedFile, LeavesWhatCanBeReadWhenTheCopyIsOfNoUse) {
    const std::string half = Good.substr(0, Good.size() / 2);
    const std::size_t all = CarsAfter(Good, "");
    EXPECT_GT(all, 10u);
    // Half a file is enough for every car, whether the copy is absent or itself cut in half. In
    // the last case the file is empty and the half copy alone must supply them.
    EXPECT_EQ(CarsAfter(half, ""), all);
    EXPECT_EQ(CarsAfter(half, GoodCopy.substr(0, GoodCopy.size() / 2)), all);
    EXPECT_EQ(CarsAfter("", GoodCopy.substr(0, GoodCopy.size() / 2)), all);
}

// A sound file can hold what is no player, and one of an older version has no checksum.
TEST_F(DamagedFile, IsAlsoOneWithoutAPlayerInHisPlace) {
    // The checksum is the first line, and the JSON follows it. Were there no line break, npos + 1
    // would be 0 and the whole text would stay.
    const std::string json = Good.substr(Good.find('\n') + 1);
    EXPECT_TRUE(Begin(json, GoodCopy) == Second);
    // The first tag leaves the user's record without a type, the second makes it a record of
    // another type. Both are well-formed JSON, so only looking for the player can reveal that he
    // is missing.
    for (const char* tag : {"$dype", "$type"}) {
        // The document is stored as a string inside the JSON of the file, so its quotes appear
        // there with a backslash before them.
        const std::string type = R"(\"$type\":\"Lumo.User.LocalUser, Lumo.User\")";
        const std::string other = std::string("\\\"") + tag + R"(\":\"Tavren.Models.Engine.Car, Tavren.Models\")";
        ASSERT_NE(json.find(type), std::string::npos);
        // With the copy the player of the first sitting comes back; without it there is none, and
        // so no cars.
        EXPECT_TRUE(Begin(Replace(json, type, other), GoodCopy) == First);
        EXPECT_EQ(CarsAfter(Replace(json, type, other), ""), 0u);
    }
}

// A later version knew more kinds of records. What was paid for since the copy was made must not be gone.
TEST_F(DamagedFile, IsntASoundOneThatNamesWhatThisVersionLacks) {
    // The first line goes as well, since its checksum belongs to the text before the change.
    const auto ofLaterVersion = [](const std::string& file) {
        return Replace(file.substr(file.find('\n') + 1), "Meta.UnlockableTrack", "Meta.UnlockablePlane");
    };
    // The copy lacks the same kind of record and is padded with 9000 characters, so neither its
    // soundness nor its length may make it preferable to the newer file.
    const std::string copy = Replace(ofLaterVersion(GoodCopy), R"(\"sitting\":1)",
                                     R"(\"more\":\")" + std::string(9000, '.') + R"(\",\"sitting\":1)");
    // Shows that the padding was really inserted; otherwise the next line would test less than it
    // seems to.
    EXPECT_THAT(copy, HasSubstr("......"));
    EXPECT_THAT(Begin(ofLaterVersion(Good), copy), HasSubstr("\"sitting\":2"));
}

TEST(Storage, IsWrittenSoonAfterAChange) {
    Device device;
    // Opens the file with preferences of its own and so sees what is on the disk, not what the
    // device holds in memory. Workers are drained on both sides of the frame to let writes begun
    // before or during it finish.
    const auto written = [&] {
        Workers::Drain();
        device.World.Frames();
        Workers::Drain();
        return Platform::Preferences(device.World.PersistentData() / "preferences.json")
            .GetText(Device::Storage::ContentKey);
    };
    device.Store->SetAsync("a", 1).Result();
    // The delay counts from the first unsaved change. The second comes 0.1 seconds before it ends
    // and doesn't start it anew: 0.2 seconds later both values are in the file.
    device.World.Seconds(Device::Storage::WriteDelay - 0.1);
    device.Store->SetAsync("b", 2).Result();
    EXPECT_EQ(written(), "");
    device.World.Seconds(0.2);
    EXPECT_THAT(written(), HasSubstr("\"a\":1,\"b\":2"));
    // A deletion has to start a delayed write as well, or the value would return at the next
    // start.
    device.Store->DeleteAsync("a").Result();
    device.World.Seconds(Device::Storage::WriteDelay + 0.1);
    EXPECT_THAT(written(), Not(HasSubstr("\"a\":1")));
}

// A worker may still be writing what was true a moment ago.
TEST(Storage, KeepsTheLatestValueWhicheverWriteEndsLast) {
    Device device;
    for (int value = 0; value < 200; ++value) {
        device.Store->SetAsync("a", value).Result();
        device.Store->Persist();
        Workers::Drain();
        // The closing brace is part of the search, so that a value of 1 isn't found in 19.
        ASSERT_THAT(device.Document(), HasSubstr("\"a\":" + std::to_string(value) + "}"));
        device.World.Frames();
    }
}

TEST(Storage, DoesntLogWhatIsCutInTwo) {
    Device device;
    const std::string good = StoredPlayer();
    // The cut leaves "proof-of-p" at the end of the text, so a message that quoted the place of
    // the error would contain the word searched for below.
    device.SetDocument(good.substr(0, good.find("proof-of-purchase") + 10));
    std::string log;
    const auto stop = Log::Listen([&](const LogMessage& message) { log += message.Text; });
    device.Restart();
    stop();
    EXPECT_THAT(log, HasSubstr("Failed to inflate storage."));
    EXPECT_THAT(log, Not(HasSubstr("proof")));
}

TEST(Storage, StartsEmptyWhenNothingCanBeRead) {
    // The last document is well-formed but names a type that isn't one of the game's records. Its
    // key must then count as absent, which the fallback for "a" shows.
    for (const char* document : {"", "nonsense", "[1,2]", "{\"a\":{\"$type\":\"System.Process, System\"}}"}) {
        Device device;
        device.SetDocument(document);
        device.Restart();
        EXPECT_FALSE(PlayerIn(device));
        EXPECT_TRUE(device.Store->GetAsync("a", true).Result());
    }
}

TEST(Storage, HoldsValuesByKeyAndKind) {
    Device device;
    auto& store = *device.Store;
    const auto record = std::make_shared<const Car>(Car{.Id = "fox"});
    store.SetOneAsync("car", record).Result();
    store.SetAsync("locale", std::string("En")).Result();
    store.SetAsync("gone", 5).Result();
    store.DeleteAsync("gone").Result();
    // Deleting a key that was never set is no error; a failure would come out of Result().
    store.DeleteAsync("never").Result();
    // Shared pointers compare by address: the store hands back the very record it was given, not
    // an equal one.
    EXPECT_EQ(store.GetOneAsync<Car>("car").Result(), record);
    EXPECT_EQ(store.GetAsync("gone", 7).Result(), 7);
    // A value of another kind throws and doesn't give the fallback, which is only for missing
    // keys.
    EXPECT_THROW(store.GetAsync("locale", true).Result(), InvalidCastException);
    EXPECT_THROW(store.GetOneAsync<Pilot>("car").Result(), InvalidCastException);
}

TEST(Storage, CanKeepAnEntryForEachValue) {
    Device device;
    const auto record = std::make_shared<const Car>(Car{.Id = "fox", .Level = 3});
    {
        Lumo::SharedPrefsStorageService store(Platform::DevicePreferences());
        store.SetOneAsync("car", record).Result();
        store.SetAsync("sounds", false).Result();
        store.SetAsync("races", 7).Result();
        // Needs more than 32 bits, so a store that narrowed it to an int would fail the check
        // below.
        store.SetAsync("moment", std::int64_t(1) << 40).Result();
        store.SetAsync("volume", 0.5f).Result();
        store.SetAsync("locale", std::string("En")).Result();
        store.SetAsync("gone", 5).Result();
        store.DeleteAsync("gone").Result();
        store.SetOneAsync("car2", record).Result();
        // Storing a null record over an existing one must make the key read as null later.
        store.SetOneAsync("car2", std::shared_ptr<const Car>()).Result();
        // A float is accepted but a double is refused, and the refusal is an exception instead of
        // a silent loss of precision.
        EXPECT_THROW(store.SetAsync("exact", 0.1).Result(), NotSupportedException);
    }
    // Saving and reopening make the second store depend on the file alone. The first one has gone
    // out of scope by then.
    Platform::DevicePreferences().Save();
    Platform::ReopenDevicePreferences();
    Lumo::SharedPrefsStorageService store(Platform::DevicePreferences());
    EXPECT_EQ(store.GetOneAsync<Car>("car").Result()->Level, 3);
    EXPECT_FALSE(store.GetOneAsync<Car>("car2").Result());
    // Stored false against a fallback of true; the next line asks for a key that was never set and
    // must get the fallback.
    EXPECT_FALSE(store.GetAsync("sounds", true).Result());
    EXPECT_TRUE(store.GetAsync("music", true).Result());
    EXPECT_EQ(store.GetAsync("races", 0).Result(), 7);
    EXPECT_EQ(store.GetAsync("moment", std::int64_t(0)).Result(), std::int64_t(1) << 40);
    EXPECT_EQ(store.GetAsync("volume", 1.0f).Result(), 0.5f);
    EXPECT_EQ(store.GetAsync("locale", std::string()).Result(), "En");
    EXPECT_EQ(store.GetAsync("gone", 7).Result(), 7);
}

TEST(UniqueIndex, IsEqualToWhateverHasItsId) {
    const Lumo::UniqueIndex index, copy(index.Id());
    EXPECT_EQ(index.Id().size(), 36u);
    EXPECT_EQ(index, copy);
    EXPECT_NE(index, Lumo::UniqueIndex());
    // Equal indexes need equal hashes, or an unordered container wouldn't find one by its copy.
    EXPECT_EQ(std::hash<Lumo::UniqueIndex>()(index), std::hash<Lumo::UniqueIndex>()(copy));
    EXPECT_NE(std::optional(index), std::nullopt);
}

TEST(Storage, IsWrittenWhenThePlayerTurnsAway) {
    Device device;
    World& world = device.World.World();
    int value = 0;
    // Each call stores a new number, so a document left by an earlier turn can't pass for a new
    // write.
    const auto writes = [&](auto turn) {
        device.Store->SetAsync("a", ++value).Result();
        turn();
        return device.Document().find("\"a\":" + std::to_string(value)) != std::string::npos;
    };
    // Leaving writes and coming back doesn't. The order matters: each return follows its
    // departure, and quitting comes last.
    EXPECT_TRUE(writes([&] { world.Focus(false); }));
    EXPECT_FALSE(writes([&] { world.Focus(true); }));
    EXPECT_TRUE(writes([&] { world.Pause(true); }));
    EXPECT_FALSE(writes([&] { world.Pause(false); }));
    EXPECT_TRUE(writes([&] { world.Quit(); }));
}

TEST(Storage, IsWrittenWholeOrNotAtAll) {
    Device device;
    device.Store->SetAsync("a", 1).Result();
    // Setting a value writes nothing by itself. Quitting then writes without waiting for the
    // delay.
    EXPECT_EQ(device.Document(), "");
    device.World.World().Quit();
    const std::string written = device.Document();
    EXPECT_THAT(written, HasSubstr("\"a\":1"));

    // A directory with the name of the new file makes writing fail. The entry inside it keeps a
    // plain remove from clearing it away.
    const std::filesystem::path inTheWay = device.World.PersistentData() / "preferences.json.new";
    std::filesystem::create_directories(inTheWay / "x");
    std::vector<std::string> warnings;
    const auto stop = Log::Listen([&](const LogMessage& message) { warnings.push_back(message.Text); });
    device.Store->SetAsync("b", std::nan("")).Result();
    EXPECT_FALSE(device.Store->Persist());
    stop();
    // Reopening drops what is held in memory, so the comparison shows that the failed attempt left
    // the old file untouched.
    Platform::ReopenDevicePreferences();
    EXPECT_EQ(device.Document(), written);
    // No number keeps the rest from being saved.
    std::filesystem::remove_all(inTheWay);
    // The values are still in the store after the failure, and the same call succeeds once the way
    // is free. JSON has no NaN, so it is saved as 0.0.
    EXPECT_TRUE(device.Store->Persist());
    EXPECT_THAT(device.Document(), HasSubstr("\"b\":0.0"));
    ASSERT_FALSE(warnings.empty());
    EXPECT_THAT(warnings[0], HasSubstr("[BufferedStorageService]: Failed to persist storage. "));
}

TEST(Storage, ThereIsOnlyOne) {
    Device device;
    device.Store->SetAsync("a", 1).Result();
    const Ref<Device::Storage> second = Device::MakeStore();
    // The second store is gone after a frame, so its reference tests false, while the first stays
    // the instance and keeps its values.
    device.World.Frames();
    EXPECT_FALSE(second);
    EXPECT_EQ(Device::Storage::Instance(), &*device.Store);
    EXPECT_EQ(device.Store->GetAsync("a", 0).Result(), 1);
}

}
