#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "engine/core/file.h"
#include "engine/core/log.h"
#include "engine/core/text.h"
#include "framework/device.h"
#include "framework/local_user_service.h"
#include "model/properties.h"

using namespace Engine;
using namespace Tavren::Models;
using Lumo::LocalUser;
using Lumo::LocalUserService;
using testing::HasSubstr;
using testing::Not;

namespace {

// A game that was saved with every stored member set. Whatever changes in the records, it must go on loading.
std::string StoredPlayer() {
    return nlohmann::ordered_json::parse(ReadFile("tests/framework/stored_player.json")).dump();
}

Shared<Properties> PlayerIn(Device& device) {
    const auto user = device.Store->GetOneAsync<LocalUser>(LocalUserService::LocalUserKey).Result();
    return user ? user->Properties<Properties>() : nullptr;
}

TEST(Storage, KeepsTheWholePlayerThroughRestarts) {
    Device device;
    device.SetDocument(StoredPlayer());
    for (int run = 0; run < 2; ++run) {
        device.Restart();
        ASSERT_TRUE(PlayerIn(device));
        EXPECT_EQ(PlayerIn(device)->Cars.at(0)->Count, 14);
        device.SetDocument("");
        device.World.World().Pause(true);
        device.World.World().Pause(false);
        EXPECT_EQ(device.Document(), StoredPlayer());
    }
}

// So that a new member can't be forgotten there.
TEST(Storage, TheStoredPlayerHasEveryMember) {
    std::map<std::string, std::set<std::string>> members;
    const auto visit = [&](const auto& self, const nlohmann::ordered_json& json) -> void {
        if (json.is_object() && json.contains("$type"))
            for (const auto& [name, value] : json.items())
                members[json["$type"].get<std::string>()].insert(name);
        for (const auto& value : json)
            if (value.is_structured()) self(self, value);
    };
    visit(visit, nlohmann::ordered_json::parse(StoredPlayer()));
    for (const auto& [tag, names] : members)
        if (const RecordType* type = FindRecordType(tag))
            for (const RecordField& field : type->Fields)
                EXPECT_TRUE(names.contains(std::string(field.Name)) || tag.find("Unlockable") != std::string::npos)
                    << tag << ": " << field.Name;
}

TEST(Storage, SavesWhatItCanOfADamagedDocument) {
    const std::string good = StoredPlayer();
    const auto with = [&](std::string_view what, std::string_view by) {
        EXPECT_NE(good.find(what), std::string::npos) << what;
        return Replace(good, what, by);
    };
    struct Case {
        std::string Document;
        bool HasUnlockables, HasPilot, HasCars;
    };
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
        SCOPED_TRACE(one.Document.substr(one.Document.size() - 60));
        Device device;
        device.SetDocument(one.Document);
        device.Restart();
        const Shared<Properties> player = PlayerIn(device);
        ASSERT_TRUE(player);
        EXPECT_EQ(player->Collectables.Safe(CollectableType::Soft), 2500);
        EXPECT_EQ(player->Unlockables.size() >= 4, one.HasUnlockables);
        EXPECT_EQ(player->Pilot != nullptr, one.HasPilot);
        EXPECT_EQ(player->Cars.size() == 2, one.HasCars);
        EXPECT_FALSE(device.Store->GetAsync("lumo.settings.sounds", true).Result());

        // The damaged document stays beside the new one, which is whole.
        device.Store->Persist();
        EXPECT_EQ(Platform::DevicePreferences().GetText(Device::Storage::DamagedKey), one.Document);
        device.Restart();
        device.Store->Persist();
        EXPECT_EQ(Platform::DevicePreferences().GetText(Device::Storage::DamagedKey), one.Document);
    }
}

TEST(Storage, DoesntLogWhatIsCutInTwo) {
    Device device;
    const std::string good = StoredPlayer();
    device.SetDocument(good.substr(0, good.find("proof-of-purchase") + 10));
    std::string log;
    const auto stop = Log::Listen([&](const LogMessage& message) { log += message.Text; });
    device.Restart();
    stop();
    EXPECT_THAT(log, HasSubstr("Failed to inflate storage."));
    EXPECT_THAT(log, Not(HasSubstr("proof")));
}

TEST(Storage, StartsEmptyWhenNothingCanBeRead) {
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
    store.DeleteAsync("never").Result();
    EXPECT_EQ(store.GetOneAsync<Car>("car").Result(), record);
    EXPECT_EQ(store.GetAsync("gone", 7).Result(), 7);
    EXPECT_THROW(store.GetAsync("locale", true).Result(), InvalidCastException);
    EXPECT_THROW(store.GetOneAsync<Pilot>("car").Result(), InvalidCastException);
}

TEST(Storage, IsWrittenWhenThePlayerTurnsAway) {
    Device device;
    World& world = device.World.World();
    int value = 0;
    const auto writes = [&](auto turn) {
        device.Store->SetAsync("a", ++value).Result();
        turn();
        return device.Document().find("\"a\":" + std::to_string(value)) != std::string::npos;
    };
    EXPECT_TRUE(writes([&] { world.Focus(false); }));
    EXPECT_FALSE(writes([&] { world.Focus(true); }));
    EXPECT_TRUE(writes([&] { world.Pause(true); }));
    EXPECT_FALSE(writes([&] { world.Pause(false); }));
    EXPECT_TRUE(writes([&] { world.Quit(); }));
}

TEST(Storage, IsWrittenWholeOrNotAtAll) {
    Device device;
    device.Store->SetAsync("a", 1).Result();
    EXPECT_EQ(device.Document(), "");
    device.World.World().Quit();
    const std::string written = device.Document();
    EXPECT_THAT(written, HasSubstr("\"a\":1"));

    std::vector<std::string> warnings;
    const auto stop = Log::Listen([&](const LogMessage& message) { warnings.push_back(message.Text); });
    device.Store->SetAsync("b", std::nan("")).Result();
    device.Store->Persist();
    stop();
    EXPECT_EQ(device.Document(), written);
    ASSERT_FALSE(warnings.empty());
    EXPECT_THAT(warnings[0], HasSubstr("[BufferedStorageService]: Failed to persist storage. "));
}

TEST(Storage, ThereIsOnlyOne) {
    Device device;
    device.Store->SetAsync("a", 1).Result();
    const Ref<Device::Storage> second = Device::MakeStore();
    device.World.Frames();
    EXPECT_FALSE(second);
    EXPECT_EQ(Device::Storage::Instance(), &*device.Store);
    EXPECT_EQ(device.Store->GetAsync("a", 0).Result(), 1);
}

}
