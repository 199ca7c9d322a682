/*
 * Starts the user service on a simulated device's store and checks who the user is after updates,
 * restarts and removal, and what of him reaches the log. Start saves the store, restarts the
 * device and builds a service on the new store, so anything a later service knows has passed
 * through the stored document. The device, logger and serializer belong to the fixture and outlive
 * the services built on them.
 */
#include <gmock/gmock.h>

#include "base/local_user_service.h"
#include "engine/core/file.h"
#include "framework/default_json_serialize_service.h"
#include "model/properties.h"
#include "support/device.h"
#include "support/test_services.h"

using namespace Engine;
using namespace Lumo;
using namespace Tavren::Models;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace {

struct UserTest : ::testing::Test {
    Device Phone;
    TestLogger Logger;
    DefaultJsonSerializeService Serializer;

    std::unique_ptr<LocalUserService> Start() {
        Phone.Store->Persist();
        Phone.Restart();
        // Must come after the restart, because the service is given the store that the device has
        // from then on.
        auto user = std::make_unique<LocalUserService>(Logger, *Phone.Store, Serializer);
        user->InitializeAsync().Result();
        return user;
    }
};

TEST_F(UserTest, IsMadeOnceAndKeepsThePlayer) {
    auto service = Start();
    const auto made = service->Latest();
    EXPECT_EQ(made->Id.size(), 36u);
    EXPECT_EQ(made->CreatedAt, Clock::UtcNow().UnixSeconds());
    EXPECT_TRUE(made->Properties<Properties>()->Cars.empty());
    // An empty player leaves no "properties" in the logged line.
    EXPECT_EQ(Logger.Lines.back(),
              "Info: [User]: {\"id\":\"" + made->Id + "\",\"createdAt\":" + std::to_string(made->CreatedAt) + "}");

    std::vector<std::string> heard;
    service->UpdateListener().Subscribe([&](const std::shared_ptr<const IReadOnlyUser>& user) {
        heard.push_back(user->Properties<Properties>()->SelectedCarId);
    });
    const auto changed = Properties::Builder().SelectedCarId("fox").Build();
    service->UpdateAsync(changed).Result();
    service->UpdateAsync(changed).Result();
    // The subscriber hears the current user at once, with no car selected, and then each update,
    // even the second one that changes nothing.
    EXPECT_THAT(heard, ElementsAre("", "fox", "fox"));

    service = Start();
    EXPECT_EQ(service->Latest()->Id, made->Id);
    EXPECT_EQ(service->Latest()->CreatedAt, made->CreatedAt);
    EXPECT_EQ(service->Latest()->Properties<Properties>()->SelectedCarId, "fox");

    service->RemoveAsync().Result();
    // Removal affects only what is stored. The running service keeps its user, and the next start
    // makes one with a new id.
    EXPECT_EQ(service->Latest()->Id, made->Id);
    EXPECT_NE(Start()->Latest()->Id, made->Id);
}

TEST_F(UserTest, IsLoggedWithoutReceipts) {
    Phone.SetDocument(ReadFile("tests/base/stored_player.json"));
    // Loads the document first. Start begins by saving the current store, which could otherwise
    // write its old content over the document.
    Phone.Restart();
    const auto service = Start();
    const std::string& line = Logger.Lines.back();
    EXPECT_THAT(line,
                StartsWith(R"(Info: [User]: {"id":"0b8f6a4e-5b0e-4f5e-9a77-2f1f5a3f7c10","createdAt":1767225600,)"
                           R"("properties":{"collectables":{"collectables":{"Soft":{"type":"soft","amount":2500})"));
    // "owed" directly after "purchasedAt" shows that nothing else was logged between the two.
    EXPECT_THAT(line, HasSubstr(R"({"productId":"hard.small","purchasedAt":"2026-03-02T09:15:00.25Z","owed")"));
    EXPECT_THAT(line, Not(HasSubstr("proof-of-purchase")));
    EXPECT_THAT(line, Not(HasSubstr("$type")));
}

}
