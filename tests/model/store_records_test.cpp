/*
 * Checks how shop products and daily deals, which arrive as JSON with values kept as text, turn
 * into typed amounts, grants, prices and times. Most tests read a product with Read and pass it to
 * the extension functions. The time test also moves the process-wide clock and time zone, and has
 * to put both back for the tests after it.
 */
#include <gtest/gtest.h>

#include "engine/core/json.h"
#include "model/daily.h"
#include "platform/purchases.h"
#include "support/test_services.h"

namespace Tavren::Models {
namespace {

using Lumo::ValuesExtensions::As;

Product Read(const std::string& json) {
    return Engine::FromJson<Product>(json);
}

TEST(StoreRecords, ValuesAreReadAsWhatIsAskedFor) {
    // A requirement without a value reads as zero, while a text that doesn't fit the type throws,
    // as "1.5" does for an int.
    EXPECT_EQ(As<int>(Requirement{}), 0);
    EXPECT_EQ(As<int>(Requirement{.Value = " 12 "}), 12);
    EXPECT_EQ(As<float>(Feature{.Value = "0.25"}), 0.25f);
    EXPECT_TRUE(As<bool>(Feature{.Value = "True"}));
    EXPECT_EQ(As<Engine::DateTime>(Requirement{.Value = "2030-05-01"}), Engine::DateTime::Of(2030, 5, 1));
    EXPECT_THROW(As<int>(Requirement{.Value = "1.5"}), Engine::FormatException);
    EXPECT_THROW(As<bool>(Requirement{.Value = "yes"}), Engine::FormatException);
    EXPECT_THROW(As<std::int64_t>(Requirement{.Value = "x"}), Engine::FormatException);
    EXPECT_THROW(As<Engine::DateTime>(Requirement{.Value = "soon"}), Engine::FormatException);
}

TEST(StoreRecords, FirstRequirementOfAFamilyDecides) {
    const Product product = Read(R"({"requirements":[{"type":"rollback","value":"9"},{"type":"rollback_days",)"
                                 R"("value":"1"},{"type":"rollback_minutes","value":"30"},{"type":"consumable"}]})");
    // The plain "rollback" has no unit and is passed over. The first one with a unit decides, so
    // the result is one day and the 30 minutes after it don't count.
    EXPECT_EQ(Lumo::ProductExtensions::Rollback(product), Engine::Duration::FromDays(1));
    EXPECT_EQ(Lumo::ProductExtensions::Duration(product), Engine::Duration());
    EXPECT_TRUE(Lumo::ProductExtensions::AnyNativeType(product));
    EXPECT_EQ(Lumo::ProductExtensions::NativePriceText(product), "");
    const auto native = std::make_shared<const Platform::PlatformProduct>(
        Platform::PlatformProduct{.PriceText = "$4.99", .Price = 4.99, .Currency = "USD"});
    // WithNative returns another product that carries the store's data. The one passed in is const
    // and had an empty price text just before.
    EXPECT_EQ(Lumo::ProductExtensions::NativePriceText(*Lumo::ProductExtensions::WithNative(product, native)), "$4.99");
}

// Writes each pocket as type:content:value. A pocket fills just the content fields that suit its
// type, so the others add nothing to the text.
std::string Shown(const std::vector<Pocket>& pockets) {
    std::string text;
    for (const Pocket& pocket : pockets)
        text += Engine::EnumText(pocket.Type) + ":" + pocket.BoxId.value_or("") + pocket.CarId.value_or("") +
                (pocket.Collectable ? ToText(*pocket.Collectable) : "") +
                (pocket.SpecialType ? Engine::EnumText(*pocket.SpecialType) : "") + ":" + std::to_string(pocket.Value) +
                " ";
    return text;
}

TEST(StoreRecords, ContentsBecomeAGrant) {
    const auto granted = [](const std::string& contents) {
        return Shown(
            ProductExtensions::AsPockets(ProductExtensions::AsSatchel(Read(R"({"contents":[)" + contents + "]}"))));
    };
    // Cars of one id add up (2 + 1 = 3), but a repeated currency takes the later amount, 50 and
    // not 150. The unknown "cake" and the car without a count are left out. Boxes come before cars
    // in the result although a car was listed first.
    EXPECT_EQ(granted(R"({"type":"car","value":"fox:2"},{"type":"box","value":"b1"},{"type":"car","value":"fox:1"},)"
                      R"({"type":"soft","value":"100"},{"type":"Soft","value":"50"},{"type":"noAds"},{"type":"cake"},)"
                      R"({"type":"car","value":"owl"})"),
              "Box:b1:1 Car:fox:3 Collectable:Soft=50:0 Special:NoAds:0 ");
    EXPECT_EQ(granted(R"({"type":"dynamicCar","value":"2"})"), "Special:DynamicCar:2 ");
    EXPECT_EQ(granted(R"({"type":"dynamicCar","value":"0"})"), "Special:DynamicCar:0 ");
    EXPECT_EQ(granted(""), "");
    // A count that is there but is no number throws, unlike the missing count of "owl" above,
    // which is skipped.
    EXPECT_THROW(granted(R"({"type":"car","value":"fox:many"})"), Engine::FormatException);
    EXPECT_THROW(granted(R"({"type":"hard","value":"much"})"), Engine::FormatException);

    const Product offer = Read(R"({"contents":[{"type":"dynamicCar","value":"1"}]})");
    // ApplyDynamics puts the chosen car in the place of the dynamicCar entry, so the grant holds a
    // real car and no special is left to resolve.
    const Satchel chosen = ProductExtensions::AsSatchel(*ProductExtensions::ApplyDynamics(offer, "fox"));
    EXPECT_EQ(chosen.Cars, std::vector<std::string>{"fox"});
    EXPECT_TRUE(chosen.Specials.empty());
}

TEST(StoreRecords, PriceTagsAndFeatures) {
    const Product product =
        Read(R"({"tags":["shop","cake","OFFER"],"features":[{"type":"custom_value","value":"iconIndex:3"},)"
             R"({"type":"custom_value","value":"offerType:legendary1"}],"requirements":[{"type":"hard_value",)"
             R"("value":"10"},{"type":"hard_value","value":"20"}]})");
    // Of two hard prices the later one counts, so the result is 20, neither 10 nor 30.
    EXPECT_EQ(SubtractExtensions::AsPrimary(ProductExtensions::AsSubtract(product)),
              (Collectable{CollectableType::Hard, 20}));
    EXPECT_EQ(SubtractExtensions::AsPrimary({}), Collectable());
    // Tags are matched whatever their case ("OFFER" is found), and the unknown "cake" doesn't
    // spoil the others.
    EXPECT_TRUE(ProductExtensions::Has(product, {TagType::Shop, TagType::Offer}));
    EXPECT_FALSE(ProductExtensions::Has(product, {TagType::Hard}));
    EXPECT_EQ(ProductExtensions::OfferType(product), OfferType::Legendary1);
    // The grade follows from the offer type: Legendary1 gives Legendary.
    EXPECT_EQ(ProductExtensions::AsGradeType(product), GradeType::Legendary);
    EXPECT_EQ(ProductExtensions::IconIndex(product), 3);
    EXPECT_EQ(ProductExtensions::OfferType({}), OfferType::Unknown);
}

TEST(StoreRecords, WindowsAndWaitingTimes) {
    // Far from where the clock's own time is made.
    setenv("TZ", "Pacific/Auckland", 1);
    tzset();
    Engine::Clock::SetSource({});
    TestUserService user;
    const Engine::DateTime createdAt = Engine::DateTime::FromUnixSeconds(user.Latest()->CreatedAt).ToLocal();
    // Takes minutes since the account was created. The sum is made in local time and then turned
    // to UTC, which is what the clock's source has to return.
    const auto setMinutes = [createdAt](int minutes) {
        const Engine::DateTime utc = (createdAt + Engine::Duration::FromMinutes(minutes)).ToUtc();
        Engine::Clock::SetSource([utc] { return utc; });
    };
    const Product once = Read(R"({"requirements":[{"type":"duration_hours","value":"1"}]})");
    const Product again =
        Read(R"({"requirements":[{"type":"duration_hours","value":"1"},{"type":"recurring_minutes","value":"60"}]})");
    // Both windows last 60 minutes from the account's creation. Without a recurring entry the next
    // window follows at once: at 90 minutes, 30 of the second hour are left. With a pause of 60
    // the cycle is 120 minutes long: 90 lies halfway through the pause and gives -30, and 150 is
    // 30 minutes into the second cycle.
    for (const auto& [minutes, onceLeft, againLeft] : {std::tuple(20, 40, 40), {90, 30, -30}, {150, 30, 30}}) {
        setMinutes(minutes);
        EXPECT_EQ(ProductExtensions::TimeLeft(once, user), Engine::Duration::FromMinutes(onceLeft)) << minutes;
        EXPECT_EQ(ProductExtensions::TimeLeft(again, user), Engine::Duration::FromMinutes(againLeft)) << minutes;
    }

    const Product rare = Read(R"({"productId":"rare","requirements":[{"type":"rollback_hours","value":"2"}]})");
    const auto bought = [createdAt](const char* id, int minutes) {
        return Share(Purchase{id, createdAt + Engine::Duration::FromMinutes(minutes), nullptr});
    };
    setMinutes(60);
    const List<Purchase> purchases{bought("rare", 30), bought("rare", 0), bought("gems", 59)};
    // The latest purchase of the same product counts: 30 + 120 - 60 = 90 minutes. The list isn't
    // in order of time, and the purchase at 0 would give 60. The gems bought at 59 belong to
    // another product.
    EXPECT_EQ(ProductExtensions::NextAvailableIn(rare, purchases), Engine::Duration::FromMinutes(90));
    EXPECT_EQ(ProductExtensions::NextAvailableIn(rare, {}), Engine::Duration());
    EXPECT_EQ(ProductExtensions::NextAvailableIn(once, purchases), Engine::Duration());
    setMinutes(600);
    // The wait ended at minute 150, and the result stays at zero instead of turning negative.
    EXPECT_EQ(ProductExtensions::NextAvailableIn(rare, purchases), Engine::Duration());
    unsetenv("TZ");
    // The C library keeps the zone it has read, so the change of TZ takes effect through this
    // call.
    tzset();
    Engine::Clock::SetSource({});
}

TEST(StoreRecords, DealsReadTheirRewards) {
    const auto read = [](const std::string& text) {
        const Shared<DailyReward> reward = DailyPoolValue::TryParseReward(text);
        // A null reward means that the text names no known reward. It becomes "none" so that it
        // can be compared like the others.
        return reward ? Engine::ToJson(*reward) : "none";
    };
    EXPECT_EQ(read("box: silver "), R"({"type":"box","boxId":"silver"})");
    EXPECT_EQ(read("keys:3"), R"({"type":"collectable","collectables":{"type":"keys","amount":3}})");
    // The leading plus sets nonExistent, and the grade is read whatever its case.
    EXPECT_EQ(read("+Legendary:5"),
              R"({"type":"car","carPoolValue":{"nonExistent":true,"gradeType":"legendary","value":5}})");
    // These give no reward instead of an error. A number too large is among them when it follows a
    // grade, but throws when it follows a currency, as below.
    for (const char* unknown : {"", "Box:silver", "rare:", "golden:2", "rare:99999999999"})
        EXPECT_EQ(read(unknown), "none") << unknown;
    for (const char* broken : {"silver", "soft:many", "soft:", "soft:99999999999"})
        EXPECT_THROW(read(broken), Engine::Error) << broken;
    // One unreadable reward makes the whole wrapper fail to load.
    EXPECT_THROW(Engine::FromJson<DailyWrapper>(R"({"socket1":[{"value":"silver"}]})"), Engine::FormatException);

    DailySocket socket{.PriceType = PriceType::Hard, .PriceValue = 7};
    EXPECT_EQ(SubtractExtensions::AsPrimary(DailyExtensions::AsSubtractCollectableOrDefault(socket)),
              (Collectable{CollectableType::Hard, 7}));
    socket.PriceType = PriceType::Reward;
    // A socket paid for with a reward has no price in currency, even though PriceValue is still 7.
    EXPECT_FALSE(DailyExtensions::AsPriceCollectableOrDefault(socket));
}

}
}
