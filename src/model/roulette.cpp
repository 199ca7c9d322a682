/*
 * Describes the roulette's records and turns their compact texts into values. Pools and spins
 * carry their contents as text, which the parsers split into pieces and read into typed lists when
 * the record is finished. AsValue then draws one value from a pool's parsed list by weight, so it
 * depends on that step having run. A malformed piece ends the parsing with an error instead of
 * being left out.
 */
#include "model/roulette.h"

#include "engine/core/format.h"
#include "engine/core/random.h"
#include "model/compact_text.h"

namespace Tavren::Models {

// Available has no entry here, as it is not stored.
RECORD(RouletteIndex, "Tavren.Models.Meta.RouletteIndex, Tavren.Models") {
    type.Field("spinCount", &RouletteIndex::SpinCount).Field("freeSpinCount", &RouletteIndex::FreeSpinCount);
    type.Field("skipTimerCount", &RouletteIndex::SkipTimerCount);
    // Spelled with a capital, unlike the names around it; bringing it in line would change the
    // name in the record.
    type.Field("NextSpinAvailableAt", &RouletteIndex::NextSpinAvailableAt);
    type.Field("lastFreeSpinRefreshAt", &RouletteIndex::LastFreeSpinRefreshAt);
    type.Field("lastSkipTimerRefreshAt", &RouletteIndex::LastSkipTimerRefreshAt);
}

RECORD(RouletteValue, "Tavren.Models.Meta.RouletteValue, Tavren.Models") {
    type.Field("type", &RouletteValue::Surface).Field("count", &RouletteValue::Count);
    type.Field("rate", &RouletteValue::Rate);
}

RECORD(RouletteValuePool, "Tavren.Models.Meta.RouletteValuePool, Tavren.Models") {
    type.Field("index", &RouletteValuePool::Index).Field("winRate", &RouletteValuePool::WinRate);
    type.Field("values", &RouletteValuePool::ValuesText);
    // AsValue reads Values and not the text, so a pool put together by hand has to fill Values
    // itself.
    type.Finish([](RouletteValuePool& pool) { pool.Values = RouletteValuesExtensions::ParseValues(pool.ValuesText); });
}

RECORD(RouletteLevel, "Tavren.Models.Meta.RouletteLevel, Tavren.Models") {
    type.Field("requiredCups", &RouletteLevel::RequiredCups);
    type.Field("timeToRefreshSeconds", &RouletteLevel::TimeToRefreshSeconds);
    type.Field("baseDumbbellsPrice", &RouletteLevel::BaseDumbbellsPrice);
    type.Field("doubleDumbbellsPrice", &RouletteLevel::DoubleDumbbellsPrice);
    type.Field("tripleDumbbellsPrice", &RouletteLevel::TripleDumbbellsPrice);
}

RECORD(RouletteResult, "Tavren.Models.Meta.RouletteResult, Tavren.Models") {
    type.Field("type", &RouletteResult::Surface).Field("count", &RouletteResult::Count);
}

RECORD(RouletteSpin, "Tavren.Models.Meta.RouletteSpin, Tavren.Models") {
    type.Field("index", &RouletteSpin::Index).Field("result", &RouletteSpin::ResultText);
    // Results follows from the text, so only the text is described as a field.
    type.Finish([](RouletteSpin& spin) { spin.Results = RouletteValuesExtensions::ParseResults(spin.ResultText); });
}

RECORD(RouletteSettings, "Tavren.Models.Meta.RouletteSettings, Tavren.Models") {
    type.Field("ResultsCount", &RouletteSettings::ResultsCount);
    type.Field("SkipTimerPerTime", &RouletteSettings::SkipTimerPerTime);
    type.Field("SkipTimerMaxCount", &RouletteSettings::SkipTimerMaxCount);
    type.Field("SkipTimerDefaultCount", &RouletteSettings::SkipTimerDefaultCount);
    type.Field("SkipTimerRefreshSeconds", &RouletteSettings::SkipTimerRefreshSeconds);
    type.Field("FreeSpinPerTime", &RouletteSettings::FreeSpinPerTime);
    type.Field("FreeSpinDefaultCount", &RouletteSettings::FreeSpinDefaultCount);
    type.Field("FreeSpinMaxCount", &RouletteSettings::FreeSpinMaxCount);
    type.Field("FreeSpinRefreshSeconds", &RouletteSettings::FreeSpinRefreshSeconds);
}

RECORD(RouletteWrapper, "Tavren.Models.Params.RouletteWrapper, Tavren.Models") {
    type.Field("values", &RouletteWrapper::Values).Field("levels", &RouletteWrapper::Levels);
    type.Field("spins", &RouletteWrapper::Spins).Field("settings", &RouletteWrapper::Settings);
}

namespace RouletteValuesExtensions {

namespace {

SurfaceType ParseSurface(std::string_view name) {
    // Drawn while the text is read, so a parsed pool or spin keeps its surface until it is parsed
    // again. The numbers 0 to 2 have to remain plain, off-road and icy in SurfaceType, or the draw
    // would yield other surfaces.
    if (name == "any") return SurfaceType(Engine::SharedRandom::Between(0, 3));
    return CompactText::ParseEnum<SurfaceType>(name);
}

}

std::vector<RouletteValue> ParseValues(std::string_view text) {
    std::vector<RouletteValue> values;
    for (const std::string& piece : CompactText::Pieces(text)) {
        // For "plain:3:0.5" the name is plain, the digits 3 and the decimal 0.5. Returning false
        // turns a name down, and the value is added only after both numbers were found, so a name
        // turned down leaves nothing in the list.
        const bool isFound = CompactText::FindName(piece, CompactText::Letters::Lower, [&](CompactText::Name name) {
            const std::string_view count = name.Behind.Digits();
            if (count.empty() || !name.Behind.Take(':')) return false;
            const std::string_view rate = name.Behind.Decimal();
            if (rate.empty()) return false;
            values.push_back(
                {ParseSurface(name.Text), CompactText::ParseInt(count), float(Engine::ParseNumber(rate).value())});
            return true;
        });
        if (!isFound) throw Engine::FormatException("'" + piece + "' is not a surface with its points and rate.");
    }
    return values;
}

std::vector<RouletteResult> ParseResults(std::string_view text) {
    std::vector<RouletteResult> results;
    for (const std::string& piece : CompactText::Pieces(text)) {
        // The same reading as in ParseValues without the rate: "icy:2" gives two points for icy.
        const bool isFound = CompactText::FindName(piece, CompactText::Letters::Lower, [&](CompactText::Name name) {
            const std::string_view count = name.Behind.Digits();
            if (count.empty()) return false;
            results.push_back({ParseSurface(name.Text), CompactText::ParseInt(count)});
            return true;
        });
        if (!isFound) throw Engine::FormatException("'" + piece + "' is not a surface with its points.");
    }
    return results;
}

RouletteValue AsValue(const RouletteValuePool& pool, Engine::Random* seed) {
    float total = 0.0f;
    for (const RouletteValue& value : pool.Values)
        total += value.Rate;
    // A generator passed in is advanced by one draw, so the same state gives the same value again.
    const float threshold = total * float(seed ? seed->Unit() : Engine::Random().Unit());
    float sum = 0.0f;
    for (const RouletteValue& value : pool.Values) {
        sum += value.Rate;
        // Both loops add the rates in the same order, so the last sum equals the total and
        // rounding cannot leave the threshold above it. If all rates are 0, the first value is
        // taken.
        if (threshold <= sum) return value;
    }
    throw Engine::InvalidOperationException(Engine::Format("failed to generate value for pool: {0}", pool.Index));
}

}

}
