/*
 * Reads the short texts that describe boxes and draws rewards from them. A Box is parsed as soon
 * as its fields are filled, whether it was loaded or built by Create, so its lists agree with its
 * texts from then on. A BoxStepsPool keeps its text, and GetGrades, GetMetascoreGrades and AsValue
 * each parse it through Values. The two sides treat bad input differently: a box with an
 * unreadable currency raises an error, while a pool drops pieces of the wrong form. The remaining
 * functions translate between the enumerations for rewards, surfaces and grades.
 */
#include "model/box.h"

#include <algorithm>

#include "model/compact_text.h"
#include "model/find_by.h"
#include "model/weighted_pick.h"

namespace Tavren::Models {

// Each key is bound to its member by pointer, so a member can be renamed in C++ without touching
// the key that documents use.
RECORD(BoxCollectable, "Tavren.Models.Meta.BoxCollectable, Tavren.Models") {
    type.Field("type", &BoxCollectable::Type).Field("min", &BoxCollectable::Min).Field("max", &BoxCollectable::Max);
}

RECORD(Box, "Tavren.Models.Meta.Box, Tavren.Models") {
    type.Field("id", &Box::Id).Field("type", &Box::Type).Field("openTimeSeconds", &Box::OpenTimeSeconds);
    // These two keys fill the raw texts, not the lists of the same meaning.
    type.Field("collectables", &Box::CollectablesText).Field("stepsPool", &Box::StepsText);
    // Derives the lists once the fields are in place; without it a loaded box would have texts but
    // no currencies or steps.
    type.Finish([](Box& box) { box.Parse(); });
}

RECORD(CarPoolValue, "Tavren.Models.Meta.CarPoolValue, Tavren.Models") {
    type.Field("nonExistent", &CarPoolValue::NonExistent).Field("gradeType", &CarPoolValue::GradeType);
    type.Field("carId", &CarPoolValue::CarId);
}

RECORD(BoxPoolValue, "Tavren.Models.Meta.BoxPoolValue, Tavren.Models") {
    type.Field("type", &BoxPoolValue::Type).Field("min", &BoxPoolValue::Min).Field("max", &BoxPoolValue::Max);
    type.Field("rate", &BoxPoolValue::Rate).Field("choice", &BoxPoolValue::Choice);
    type.Field("carValue", &BoxPoolValue::CarValue);
}

RECORD(BoxStepsPool, "Tavren.Models.Meta.BoxStepsPool, Tavren.Models") {
    type.Field("id", &BoxStepsPool::Id).Field("isReward", &BoxStepsPool::Reward);
    // There is no Finish step here, so an amount that overflows shows up when Values is called.
    type.Field("values", &BoxStepsPool::ValuesText);
}

RECORD(BoxDynamicReward, "Tavren.Models.Meta.BoxDynamicReward, Tavren.Models") {
    type.Field("boxId", &BoxDynamicReward::BoxId).Field("count", &BoxDynamicReward::Count);
}

RECORD(BoxStaticReward, "Tavren.Models.Meta.BoxStaticReward, Tavren.Models") {
    type.Field("boxId", &BoxStaticReward::BoxId).Field("raceIndex", &BoxStaticReward::RaceIndex);
}

RECORD(BoxConvertValue, "Tavren.Models.Meta.BoxConvertValue, Tavren.Models") {
    type.Field("convertType", &BoxConvertValue::ConvertType).Field("hardValue", &BoxConvertValue::HardValue);
    type.Field("nonExistentHardValue", &BoxConvertValue::NonExistentHardValue);
    type.Field("maxAdConvertValue", &BoxConvertValue::MaxAdConvertValue);
}

RECORD(BoxesWrapper, "Tavren.Models.Params.BoxesWrapper, Tavren.Models") {
    type.Field("boxes", &BoxesWrapper::Boxes).Field("pools", &BoxesWrapper::Pools);
    type.Field("dynamics", &BoxesWrapper::Dynamics).Field("statics", &BoxesWrapper::Statics);
    type.Field("converts", &BoxesWrapper::Converts);
}

// Parses before sharing, so an error in either text leaves the caller with an exception and never
// with a half-read box.
Shared<Box> Box::Create(std::string id, BoxType type, int openTimeSeconds, std::string collectables,
                        std::string steps) {
    Box box;
    box.Id = std::move(id);
    box.Type = type;
    box.OpenTimeSeconds = openTimeSeconds;
    box.CollectablesText = std::move(collectables);
    box.StepsText = std::move(steps);
    box.Parse();
    return Share(std::move(box));
}

void Box::Parse() {
    // Currencies are appended below, so a second run would double them without this. Steps is
    // assigned as a whole and needs no clearing.
    Collectables.clear();
    for (const std::string& piece : CompactText::Pieces(CollectablesText)) {
        const bool isFound = CompactText::FindName(piece, CompactText::Letters::Any, [&](CompactText::Name name) {
            // Returning false turns the candidate down; when none is accepted, the whole piece is
            // reported below.
            const std::string_view min = name.Behind.Digits();
            if (min.empty()) return false;
            // The colon and the upper amount are optional. "soft:100:150" gives 100 to 150, while
            // "hard:2" has nothing after the 2 and so gives 2 to 2.
            name.Behind.Take(':');
            const std::string_view max = name.Behind.Digits();
            BoxCollectable range{CompactText::ParseEnum<CollectableType>(name.Text), CompactText::ParseInt(min)};
            range.Max = max.empty() ? range.Min : CompactText::ParseInt(max);
            Collectables.push_back(range);
            return true;
        });
        if (!isFound) throw Engine::ArgumentException("'" + piece + "' is no currency with its amount.");
    }
    // The ids are kept as written and not looked up here, so a step that names an unknown pool
    // passes.
    Steps = CompactText::Pieces(StepsText);
}

// Traced for "+rare:2:4:0.25": the amounts are 2 and 4, the rate is 0.25, Choice stays false, and
// the plus and the grade end up in CarValue as NonExistent and Rare.
std::optional<BoxPoolValue> BoxPoolValue::TryParse(std::string_view text) {
    std::optional<BoxPoolValue> value;
    CompactText::FindName(text, CompactText::Letters::Any, [&](CompactText::Name name) {
        CompactText::Cursor& rest = name.Behind;
        const std::string_view min = rest.Digits();
        // Stricter than the currencies of a box: both amounts and the rate are required, so
        // "rare:2" yields nothing.
        if (min.empty() || !rest.Take(':')) return false;
        const std::string_view max = rest.Digits();
        if (max.empty() || !rest.Take(':')) return false;
        const std::string_view rate = rest.Decimal();
        if (rate.empty()) return false;
        rest.Take(':');

        // Created after the required parts have been found, so every earlier return leaves the
        // result empty, which is how the caller recognises an unreadable text.
        value.emplace();
        value->Min = CompactText::ParseInt(min);
        value->Max = CompactText::ParseInt(max);
        value->Rate = float(Engine::ParseNumber(rate).value_or(0.0));
        // Compared exactly, whereas the names below are matched without regard to case.
        value->Choice = rest.Word() == "choice";
        const auto isNamed = [&](std::string_view word) { return Engine::EqualsIgnoreCase(name.Text, word); };
        // The reserved words have to be tested before the last branch, which takes whatever is
        // left for a car.
        if (isNamed("none")) {
            value->Type = BoxRewardType::None;
        } else if (isNamed("surface")) {
            value->Type = BoxRewardType::AnySurface;
        } else if (const auto surface = CompactText::FindEnum<SurfaceType>(name.Text)) {
            value->Type = BoxRewardTypeExtensions::AsRewardType(*surface);
        } else {
            value->Type = BoxRewardType::Car;
            CarPoolValue car{.NonExistent = name.HasPlus, .GradeType = CompactText::FindEnum<GradeType>(name.Text)};
            // A name that is no grade is taken for a car's id, so exactly one of GradeType and
            // CarId is set.
            if (!car.GradeType) car.CarId = std::string(name.Text);
            value->CarValue = Share(std::move(car));
        }
        return true;
    });
    return value;
}

// Positions in the result needn't match those in the text, since dropped pieces leave no gap.
// Every call parses again, so keep the result when it is needed more than once.
std::vector<BoxPoolValue> BoxStepsPool::Values() const {
    std::vector<BoxPoolValue> values;
    for (const std::string& piece : CompactText::Pieces(ValuesText))
        if (std::optional<BoxPoolValue> value = BoxPoolValue::TryParse(piece)) values.push_back(std::move(*value));
    return values;
}

// The first entry of the type counts, should there be several.
float BoxesWrapper::MaxAdConvertValue(BoxConvertType type) const {
    for (const Shared<BoxConvertValue>& convert : Converts)
        if (convert->ConvertType == type) return convert->MaxAdConvertValue;
    throw Engine::InvalidOperationException("There is no value for rewards of the type " + Engine::EnumText(type) +
                                            ".");
}

bool BoxTypeExtensions::AnySurface(BoxType type) {
    return type == BoxType::SurfaceRare || type == BoxType::SurfaceEpic || type == BoxType::SurfaceLegendary;
}

bool BoxTypeExtensions::AnyHunt(BoxType type) {
    return type == BoxType::Hunt || type == BoxType::HuntRegular || type == BoxType::HuntIdol ||
           type == BoxType::HuntSpecial;
}

namespace BoxRewardTypeExtensions {

// Relies on the order of the enumeration: None and Car come before Plain, and AnySurface is last.
// A new kind placed between those two would count as a surface.
bool IsSurfaceType(BoxRewardType type) {
    return type >= BoxRewardType::Plain && type <= BoxRewardType::AnySurface;
}

// AnySurface is accepted and becomes Any, which names no particular road; None and Car raise the
// error.
SurfaceType AsSurfaceType(BoxRewardType type) {
    switch (type) {
        case BoxRewardType::Plain:
            return SurfaceType::Plain;
        case BoxRewardType::OffRoad:
            return SurfaceType::OffRoad;
        case BoxRewardType::Icy:
            return SurfaceType::Icy;
        case BoxRewardType::Rainy:
            return SurfaceType::Rainy;
        case BoxRewardType::AnySurface:
            return SurfaceType::Any;
        default:
            throw Engine::ArgumentOutOfRangeException("type", Engine::EnumText(type) + " is no surface.");
    }
}

// Not a full inverse of AsSurfaceType: AnySurface becomes Any there, but Any becomes None here.
// The four particular surfaces survive the round trip.
BoxRewardType AsRewardType(SurfaceType type) {
    switch (type) {
        case SurfaceType::Plain:
            return BoxRewardType::Plain;
        case SurfaceType::OffRoad:
            return BoxRewardType::OffRoad;
        case SurfaceType::Icy:
            return BoxRewardType::Icy;
        case SurfaceType::Rainy:
            return BoxRewardType::Rainy;
        default:
            return BoxRewardType::None;
    }
}

}

// Surface and Experience have no grade and come out as Common, so a caller that must tell them
// apart has to test the type first.
GradeType BoxConvertTypeExtensions::AsGradeType(BoxConvertType type) {
    switch (type) {
        case BoxConvertType::Rare:
            return GradeType::Rare;
        case BoxConvertType::Epic:
            return GradeType::Epic;
        case BoxConvertType::Legendary:
            return GradeType::Legendary;
        default:
            return GradeType::Common;
    }
}

namespace BoxStepsPoolExtensions {

// For "rare:1:2:1, epic:1:1:1, +rare:2:4:1" this gives Rare with 4 and Epic with 1: upper amounts
// are compared, and grades keep the order in which they first appear.
std::vector<std::pair<GradeType, int>> GetGrades(const BoxStepsPool& pool) {
    std::vector<std::pair<GradeType, int>> grades;
    for (const BoxPoolValue& value : pool.Values()) {
        // Skill points and empty rewards have no CarValue, and a car named by id has no grade.
        if (!value.CarValue || !value.CarValue->GradeType) continue;
        const auto known = FindBy(grades, &std::pair<GradeType, int>::first, *value.CarValue->GradeType);
        if (!known)
            grades.emplace_back(*value.CarValue->GradeType, value.Max);
        else
            known->second = std::max(known->second, value.Max);
    }
    return grades;
}

// Filters for skill points, AnySurface included, in the order of the text.
std::vector<BoxPoolValue> GetMetascoreGrades(const BoxStepsPool& pool) {
    std::vector<BoxPoolValue> values = pool.Values();
    std::erase_if(values, [](const BoxPoolValue& v) { return !BoxRewardTypeExtensions::IsSurfaceType(v.Type); });
    return values;
}

BoxPoolValue AsValue(const BoxStepsPool& pool, Engine::Random& generator) {
    // Parsed once, so the total and the draw see the same list.
    const std::vector<BoxPoolValue> values = pool.Values();
    // Added up in double and rounded to float once at the end, not after each addition. Rates
    // needn't sum to 1: with 1 and 3 the total is 4.
    double total = 0.0;
    for (const BoxPoolValue& value : values)
        total += double(value.Rate);
    const BoxPoolValue* picked = PickByRate(values, float(total), generator);
    if (!picked) throw Engine::InvalidOperationException("failed to generate value for pool: " + pool.Id);
    // Returned as a copy, because picked points into the local list.
    return *picked;
}

}

}
