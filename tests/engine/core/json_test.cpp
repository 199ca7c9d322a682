#include "engine/core/json.h"

#include <gmock/gmock.h>

#include "engine/core/error.h"

using namespace Engine;

namespace Garage {

enum class Surface { Any = -1, Plain, OffRoad };
ENUM_NAMES(Surface, Any, Plain, OffRoad)

struct IPart : PolymorphicRecord {
    std::string Id;
};
struct Wheel final : IPart {
    int Size = 3;
    static void Describe(Description<Wheel>& type);
};
struct Car {
    std::string Name = "none";
    int Level = 1;
    float Speed = 0.0f;
    bool IsNew = true;
    std::optional<bool> IsSeen;
    std::optional<std::string> Note;
    Surface Home = Surface::Plain;
    std::vector<std::shared_ptr<const IPart>> Parts;
    std::map<Surface, int> Skills;
    std::shared_ptr<const Car> Twin;
    DateTime BoughtAt;
    Duration Rest;
    Any Extra;
    std::vector<int> Laps;
    static void Describe(Description<Car>& type);
};

struct Plan {
    std::vector<int> Laps;
    int Place = 0;
    std::string Code;
    static void Describe(Description<Plan>& type);
};

RECORD(Plan, "Garage.Plan, Garage") {
    type.Field("laps", &Plan::Laps).Field("place", &Plan::Place).Field("code", &Plan::Code).Secret().AllOrNothing();
}
RECORD(Wheel, "Garage.Wheel, Garage") {
    type.Field("id", &Wheel::Id).Field("size", &Wheel::Size);
}
RECORD(Car, "Garage.Car, Garage") {
    type.Field("name", &Car::Name).Field("level", &Car::Level).Field("speed", &Car::Speed).Field("isNew", &Car::IsNew);
    type.Field("isSeen", &Car::IsSeen).Field("note", &Car::Note).Field("home", &Car::Home).Field("parts", &Car::Parts);
    type.Field("skills", &Car::Skills)
        .Field("twin", &Car::Twin)
        .Field("boughtAt", &Car::BoughtAt)
        .Field("rest", &Car::Rest);
    type.Field("extra", &Car::Extra);
    type.Field("laps", &Car::Laps, std::function([](const std::vector<int>& laps) {
                   std::string text;
                   for (const int lap : laps)
                       text += std::to_string(lap) + ";";
                   return text.empty() ? Any() : Any(text);
               }),
               std::function([](const Any& value) { return std::vector<int>(value.AsText().size() / 2, 7); }));
}

}

namespace {

using Garage::Car;
using Garage::Surface;
using Garage::Wheel;

std::shared_ptr<const Car> Filled() {
    auto car = std::make_shared<Car>();
    car->Name = "a\"b\n";
    car->Level = 0;
    car->Speed = 0.1f;
    car->IsNew = false;
    car->IsSeen = false;
    car->Home = Surface::OffRoad;
    auto wheel = std::make_shared<Wheel>();
    wheel->Id = "w1";
    car->Parts = {wheel};
    car->Skills = {{Surface::OffRoad, 2}};
    car->Twin = std::make_shared<Car>();
    car->Rest = Duration::FromSeconds(90);
    car->Extra = AnyList{1, "x", AnyMap{{"deep", true}}};
    car->Laps = {7, 7};
    return car;
}

TEST(Json, ServiceWritesZerosAndNoTags) {
    Car car;
    car.Home = Surface::OffRoad;
    car.Speed = 2.0f;
    car.Skills = {{Surface::OffRoad, 0}};
    EXPECT_EQ(
        ToJson(car),
        R"({"name":"none","level":1,"speed":2.0,"isNew":true,"home":"off_road","parts":[],"skills":{"OffRoad":0},)"
        R"("boughtAt":"0001-01-01T00:00:00Z","rest":"00:00:00"})");
}

TEST(Json, DocumentTagsObjectsLeavesZerosOutAndLoadsBack) {
    const auto car = Filled();
    const std::string text = ToJson(car, JsonProfile::Document);
    EXPECT_TRUE(text.starts_with(R"({"$type":"Garage.Car, Garage","name":"a\"b\n","speed":0.1,"isSeen":false,)"))
        << text;
    EXPECT_NE(text.find(R"({"$type":"Garage.Wheel, Garage","id":"w1","size":3})"), std::string::npos);
    const auto back = FromJson<std::shared_ptr<const Car>>(text, JsonProfile::Document);
    EXPECT_EQ(ToJson(back, JsonProfile::Document), [&] {
        auto expected = std::make_shared<Car>(*car);
        expected->Level = 1;  // zeros come back as what construction gives
        expected->IsNew = true;
        return ToJson(std::shared_ptr<const Car>(expected), JsonProfile::Document);
    }());
    EXPECT_EQ(dynamic_cast<const Wheel&>(*back->Parts.at(0)).Id, "w1");
    EXPECT_EQ(back->IsSeen, false);
}

TEST(Json, ReadsNamesAndEnumerationsTolerantly) {
    const Car car = FromJson<Car>(
        R"({"NAME":"x","unknown":{"a":[1]},"home":"Off_Road","skills":{"1":5},"level":0,"note":null,"speed":3,"isSeen":true})");
    EXPECT_EQ(car.Name, "x");
    EXPECT_EQ(car.Home, Surface::OffRoad);
    EXPECT_EQ(car.Skills.at(Surface::OffRoad), 5);
    EXPECT_EQ(car.Level, 0);
    EXPECT_FALSE(car.Note);
    EXPECT_EQ(FromJson<Car>(R"({"home":-1})").Home, Surface::Any);
    EXPECT_EQ(FromJson<Car>(R"({"level":0,"isNew":false})", JsonProfile::Document).Level, 1);
    EXPECT_EQ(FromJson<std::vector<std::shared_ptr<const Car>>>(R"([null,{"level":5},null])").size(), 1);
}

TEST(Json, BrokenTextsSayWhereAndWhy) {
    const std::pair<std::string, const char*> cases[] = {
        {R"({"level":"high"})", "level: \"high\" is not a whole number."},
        {R"({"level":5000000000})", "level: 5000000000 is not a number of 32 bits."},
        {R"({"home":"moon"})", "home: \"moon\" is not one of any, plain, off_road."},
        {R"({"parts":[{"id":"w"}]})", "parts[0]: an object without a type tag can't be built."},
        {R"({"skills":{"Moon":1}})", "skills.Moon: 'Moon' is not a known key."},
        {R"({"twin":{"boughtAt":"soon"}})", "twin.boughtAt: 'soon' is not a date and time."},
        {R"({"laps":5})", "laps: The value is a whole number, not a text."},
        {R"({"level":1)", "The text is not JSON"},
        {"", "The text is not JSON"},
        {std::string(100000, '['), "The text is nested too deeply."},
    };
    for (const auto& [text, message] : cases) {
        try {
            FromJson<Car>(text);
            ADD_FAILURE() << text.substr(0, 80);
        } catch (const FormatException& error) {
            EXPECT_TRUE(error.Message().starts_with(message)) << error.Message();
        }
    }
    EXPECT_THROW(FromJson<Any>(R"({"$type":"System.Process, System","x":1})", JsonProfile::Document), FormatException);
    EXPECT_THROW(FromJson<Car>(R"({"parts":[{"$type":"Garage.Car, Garage"}]})", JsonProfile::Document),
                 FormatException);
}

TEST(Json, AMapOfAnythingKeepsRecords) {
    std::map<std::string, Any> map{{"car", Filled()}, {"flag", true}, {"none", Any()}};
    const std::string text = ToJson(map, JsonProfile::Document);
    const auto back = FromJson<std::map<std::string, Any>>(text, JsonProfile::Document);
    EXPECT_EQ(back.at("car").AsRecord<Car>()->Name, "a\"b\n");
    EXPECT_TRUE(back.at("none").IsNothing());
    EXPECT_THROW(back.at("flag").AsText(), InvalidCastException);
    EXPECT_THROW(back.at("car").AsRecord<Wheel>(), InvalidCastException);
}

struct Salvaged {
    std::map<std::string, Any> Values;
    std::vector<std::string> Losses;
};
Salvaged Salvage(std::string_view text) {
    Salvaged result;
    result.Losses = SalvageJson(ValueTypeOf<std::map<std::string, Any>>(), &result.Values, text, JsonProfile::Document);
    return result;
}
std::string TextOf(const Salvaged& salvaged, const char* key) {
    const auto found = salvaged.Values.find(key);
    return found == salvaged.Values.end() ? "gone" : ToJson(found->second, JsonProfile::Document);
}

TEST(Json, SavesWhatIsReadableInADamagedText) {
    const Salvaged damaged = Salvage(
        R"({"$type":"Map, Core","car":{"$type":"Garage.Car, Garage","name":"a","level":"high","speed":2.0,"isSeen":1,)"
        R"("parts":[{"$type":"Garage.Wheel, Garage","id":"w1"},{"$type":"Garage.Wing, Garage"},{"id":"w2"},)"
        R"({"$type":"Garage.Wheel, Garage","id":3},{"$type":"Garage.Wheel, Garage","id":"w3"}],)"
        R"("skills":{"OffRoad":2,"Plain":"x","Moon":1},"twin":{"name":"b","home":"moon"}},)"
        R"("boat":{"$type":"Garage.Boat, Garage"},"sounds":true})");
    EXPECT_EQ(
        TextOf(damaged, "car"),
        R"({"$type":"Garage.Car, Garage","name":"a","level":1,"speed":2.0,"isNew":true,)"
        R"("parts":[{"$type":"Garage.Wheel, Garage","id":"w1","size":3},{"$type":"Garage.Wheel, Garage","id":"w3",)"
        R"("size":3}],"skills":{"$type":"Map, Core","OffRoad":2},"twin":{"$type":"Garage.Car, Garage","name":"b",)"
        R"("level":1,"isNew":true,"parts":[],"skills":{"$type":"Map, Core"}}})");
    EXPECT_EQ(TextOf(damaged, "boat"), "gone");
    EXPECT_EQ(TextOf(damaged, "sounds"), "true");
    EXPECT_EQ(damaged.Losses.size(), 9u);
    EXPECT_EQ(damaged.Losses.at(0), R"(car.level: "high" is not a whole number.)");
}

TEST(Json, ANumberBeyondAllMeasureCostsItselfAlone) {
    const std::string text = R"({"car":{"$type":"Garage.Car, Garage","name":"a","level":10e833333,"speed":-2e999,)"
                             R"("home":"\"1e999"},"sounds":true,"races":7e0})";
    for (const std::string& damaged : {text, text.substr(0, text.size() - 8)}) {
        const Salvaged salvaged = Salvage(damaged);
        EXPECT_THAT(TextOf(salvaged, "car"),
                    testing::StartsWith(R"({"$type":"Garage.Car, Garage","name":"a","level":1)"));
        EXPECT_EQ(TextOf(salvaged, "sounds"), "true");
    }
}

// However short the rest is, what is whole in it comes back, and nothing else.
TEST(Json, SavesTheBeginningOfATextThatBreaksOff) {
    const std::string text =
        R"({"a":true,"car":{"$type":"Garage.Car, Garage","name":"x,\"}","parts":[{"$type":"Garage.Wheel, Garage","id":)"
        R"("w1"},{"$type":"Garage.Wheel, Garage","id":"w2"}],"speed":2.5},"strict":{"$type":"Garage.Plan, Garage",)"
        R"("laps":[1,2],"place":3},"z":7})";
    for (std::size_t length = 0; length < text.size(); ++length) {
        const Salvaged cut = Salvage(text.substr(0, length));
        const auto isWhole = [&](std::string_view part) { return length >= text.find(part) + part.size(); };
        EXPECT_FALSE(cut.Losses.empty());
        EXPECT_EQ(TextOf(cut, "a"), isWhole(R"("a":true,)") ? "true" : "gone");
        const std::string car = TextOf(cut, "car");
        EXPECT_EQ(car.find("x,") != std::string::npos, isWhole(R"(}",)")) << length << car;
        EXPECT_EQ(car.find("w1") != std::string::npos, isWhole(R"("w1"})")) << length << car;
        EXPECT_EQ(car.find("w2") != std::string::npos, isWhole(R"("w2"})")) << length << car;
        EXPECT_EQ(TextOf(cut, "strict") != "gone", isWhole(R"("place":3})")) << length;
    }
    EXPECT_TRUE(Salvage(text).Losses.empty());
    EXPECT_TRUE(Salvage("nonsense").Values.empty());
    EXPECT_TRUE(Salvage(std::string(100000, '{')).Values.empty());
    EXPECT_EQ(TextOf(Salvage("{\"a\":true,\"b\":\"\xff\",\"c\":1}"), "a"), "true");
}

TEST(Json, ABrokenLetterSpoilsNothingElse) {
    const std::map<std::string, Any> map{{"a\xff", "\xc3\xa4 \xe2\x82 \x80"}, {"b", 1}};
    const auto back = FromJson<std::map<std::string, Any>>(ToJson(map, JsonProfile::Document), JsonProfile::Document);
    EXPECT_EQ(back.at("a\uFFFD").AsText(), "\u00e4 \uFFFD\uFFFD \uFFFD");
    EXPECT_EQ(back.at("b").AsInteger(), 1);
}

TEST(Json, SecretsStayOutOfLogLines) {
    const Garage::Plan plan{.Place = 3, .Code = "1234"};
    EXPECT_EQ(ToJson(plan), R"({"laps":[],"place":3,"code":"1234"})");
    EXPECT_EQ(ToJson(Any(std::make_shared<const Garage::Plan>(plan)), JsonProfile::Log), R"({"laps":[],"place":3})");
}

}
