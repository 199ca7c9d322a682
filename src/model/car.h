#pragma once

#include <utility>

#include "model/car_tuning.h"
#include "model/collectable.h"

namespace Tavren::Models {

enum class GradeType { Common, Rare, Epic, Legendary };
ENUM_NAMES(GradeType, Common, Rare, Epic, Legendary)

// How a car's boost works in a race.
enum class MechanicsType { Simple, Accumulator, Infinity, Charger };
ENUM_NAMES(MechanicsType, Simple, Accumulator, Infinity, Charger)

// A class of cars; its values have no names.
enum class CarType {};
inline std::span<const Engine::EnumName> EnumNamesOf(CarType) {
    return {};
}

enum class DistanceType { None, VeryShort, Short, Medium, Long, VeryLong };
ENUM_NAMES(DistanceType, None, VeryShort, Short, Medium, Long, VeryLong)

enum class ColorType {
    None = -1,
    Black,
    Blue,
    Carmine,
    DarkBlue,
    Gold,
    Green,
    LightBlue,
    Magenta,
    Orange,
    Pink,
    Purple,
    Red,
    Rose,
    Turquoise,
    White,
    Yellow
};
ENUM_NAMES(ColorType, None, Black, Blue, Carmine, DarkBlue, Gold, Green, LightBlue, Magenta, Orange, Pink, Purple, Red,
           Rose, Turquoise, White, Yellow)

namespace ColorTypes {
// What rivals are painted with: all but the player's first colour, blue.
inline constexpr ColorType All[] = {ColorType::Black,     ColorType::Carmine,   ColorType::DarkBlue, ColorType::Gold,
                                    ColorType::Green,     ColorType::LightBlue, ColorType::Magenta,  ColorType::Orange,
                                    ColorType::Pink,      ColorType::Purple,    ColorType::Red,      ColorType::Rose,
                                    ColorType::Turquoise, ColorType::White,     ColorType::Yellow};
}

// An owned car: one for each id, as a number of copies.
struct Car {
    std::string Id;  // of its catalogue rows
    int Level = 0;
    std::string SkinId;
    ColorType Color = ColorType::Black;
    int Count = 0;          // copies held
    std::string DisplayId;  // shown in place of the id, when there is one; not stored

    class Builder;
    static void Describe(Engine::Description<Car>& type);
};
BUILDER(Car, Id, Level, SkinId, Color, Count, DisplayId)

// One row of the catalogue: a car at one level.
struct CarLevel {
    std::string Id;
    int Level = 0;
    Models::GradeType GradeType = GradeType::Common;
    Models::MechanicsType MechanicsType = MechanicsType::Simple;
    Models::CarType CarType = Models::CarType(0);
    int RequiresCount = 0;    // copies to level up to this level
    int LevelUpSoftCost = 0;  // price of that
    // The boost: how often a race uses it, and how long one use lasts and takes to charge, as shares of the track.
    int UseCount = 0;
    float UseDistanceFactor = 0.0f;
    float ChargeDistanceFactor = 0.0f;
    std::vector<Accumulate> AccumulateSteps;
    float PlainFactor = 0.0f;
    float OffRoadFactor = 0.0f;
    float IcyFactor = 0.0f;
    float RainyFactor = 0.0f;

    class Builder;
    static void Describe(Engine::Description<CarLevel>& type);
};
class CarLevel::Builder : public RecordBuilder<CarLevel> {
public:
    using RecordBuilder::RecordBuilder;
    Builder& CarId(std::string value) {
        _record.Id = std::move(value);
        return *this;
    }
    SETTERS(Level, GradeType, MechanicsType, CarType, RequiresCount, LevelUpSoftCost, UseCount, UseDistanceFactor,
            ChargeDistanceFactor, AccumulateSteps, PlainFactor, OffRoadFactor, IcyFactor, RainyFactor)
};

struct CarSkin {
    std::string SkinId;
    Models::GradeType GradeType = GradeType::Common;
    bool Colors = false;  // takes a paint colour

    static Shared<CarSkin> Default();  // where a car's skin isn't listed
    static void Describe(Engine::Description<CarSkin>& type);
};

// What came of granting copies of a car.
struct CarRewardResult {
    Shared<Models::Car> Car;
    bool Exists = false;  // the player had it before
    int PreviousCount = 0;
    int UpdatedCount = 0;

    static void Describe(Engine::Description<CarRewardResult>& type);
};

struct CarDetails {
    Shared<Models::Car> Car;
    Models::SurfaceType SurfaceType = SurfaceType::Plain;  // its main one
    Models::GradeType GradeType = GradeType::Common;

    static void Describe(Engine::Description<CarDetails>& type);
};

// How a car would do on a track.
struct CarChance {
    Shared<Models::Car> Car;
    float ResultMetaScore = 0.0f;
    float HomeRoad = 0.0f;    // share of the track that is of its surface
    int Place = 0;            // in which the race would be planned to end, from 1
    bool IsGoodPick = false;  // at home there, and less than two places behind the best one
};

struct CarLevelDetails {
    Shared<CarLevel> Current;
    Shared<CarLevel> Next;  // null at the top level

    static void Describe(Engine::Description<CarLevelDetails>& type);
};

struct CarLevelUpResult {
    std::string Id;
    int Level = 0;  // reached

    static void Describe(Engine::Description<CarLevelUpResult>& type);
};

// Subject of a timed level-up.
struct CarLevelUpRequest {
    std::string Id;

    static void Describe(Engine::Description<CarLevelUpRequest>& type);
};

namespace CarExtensions {
// Raises an argument error for a surface that isn't one of the four.
float AsSurfaceFactor(const CarLevel& level, SurfaceType type);
// Best first; equal ones in the order Plain, OffRoad, Rainy, Icy.
std::vector<Surface> AsSurfaces(const CarLevel& level);
// The best one; equal ones in the order Plain, OffRoad, Icy, Rainy.
SurfaceType AsMainSurface(const CarLevel& level);
CompositeCollectable Cost(const CarLevel& level);
DistanceType AsDistanceType(const CarLevel& level, const Base& base);
std::string AsGradeStr(const CarLevel& level);  // rich text
std::string AsMechanicStr(const CarLevel& level);
bool IsAccumulator(const CarLevel& level);
// How many steps of the accumulator are reached, and the factor that holds there.
std::pair<int, float> AccumulateInfo(const CarLevel& level, float progressValue, float baseBuffFactor,
                                     float defaultFactor);

bool HasLevel(const List<CarLevel>& levels, std::string_view carId, int level);
Shared<CarLevel> FindLevel(const List<CarLevel>& levels, std::string_view carId, int level);  // null: none
Shared<CarLevel> FindAnyLevel(const List<CarLevel>& levels, std::string_view carId);          // null: none
// One row for each car, its lowest level, in the order of first appearance.
List<CarLevel> LowestLevels(const List<CarLevel>& levels);
// What a car wears that was bought. Raises an invalid operation when there is none.
std::string CommonSkin(const List<CarSkin>& skins);
// The player's car with so many copies more, or a new one with as many at its lowest level.
struct GrantedCar {
    Shared<Models::Car> Car;
    bool IsNew = false;
};
GrantedCar AddCopies(const List<Car>& owned, const List<CarLevel>& levels, std::string_view carId, int count);
// Raise an invalid operation for a car without rows.
int Max(const List<CarLevel>& levels, std::string_view carId);
int Min(const List<CarLevel>& levels, std::string_view carId);
}

}
