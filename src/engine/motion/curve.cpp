/*
 * Builds curves from keys or text and evaluates them as cubic pieces between neighbouring keys.
 * Text becomes keys whose missing slopes are marked, the marks are replaced by smooth or straight
 * slopes, and the constructor puts the keys in order of time. Evaluation first brings the time
 * into the range of the keys, then finds the two keys around it and blends their values and
 * slopes.
 */
#include "engine/motion/curve.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/error.h"
#include "engine/core/math.h"
#include "engine/core/text.h"

namespace Engine {

namespace {

// Marks a slope that is not given. NaN equals nothing, itself included, so it has to be tested
// with isnan. ParseValue takes only finite numbers, so no written slope can be mistaken for it.
constexpr float Unset = std::numeric_limits<float>::quiet_NaN();

// Two keys at the same time give 0 instead of a division by zero.
float SlopeBetween(const CurveKey& a, const CurveKey& b) {
    return b.Time > a.Time ? (b.Value - a.Value) / (b.Time - a.Time) : 0.0f;
}

// Smooth, and flat where the curve turns back, so that it doesn't go beyond its keys by itself.
float SmoothSlope(const std::vector<CurveKey>& keys, std::size_t i) {
    const float before = i > 0 ? SlopeBetween(keys[i - 1], keys[i]) : Unset;
    const float after = i + 1 < keys.size() ? SlopeBetween(keys[i], keys[i + 1]) : Unset;
    if (std::isnan(before)) return std::isnan(after) ? 0.0f : after;
    if (std::isnan(after)) return before;
    // Catches a turn and a flat side alike, and keeps a sum of zero out of the division below.
    if (before * after <= 0.0f) return 0.0f;
    // The harmonic mean leans to the flatter side: slopes 1 and 3 give 2 * 3 / 4 = 1.5, not 2.
    return 2.0f * before * after / (before + after);
}

float Between(const CurveKey& a, const CurveKey& b, float time) {
    const float length = b.Time - a.Time;
    if (length <= 0.0f) return b.Value;
    // An infinite slope makes a step: the value of a holds until b is reached. The formula below
    // would yield NaN or infinity here.
    if (std::isinf(a.SlopeOut) || std::isinf(b.SlopeIn)) return a.Value;
    const float t = (time - a.Time) / length;
    const float t2 = t * t;
    const float t3 = t2 * t;
    // A cubic Hermite piece. The slopes are per unit of time while t runs from 0 to 1, hence the
    // factor length.
    return (2.0f * t3 - 3.0f * t2 + 1.0f) * a.Value + (t3 - 2.0f * t2 + t) * length * a.SlopeOut +
           (3.0f * t2 - 2.0f * t3) * b.Value + (t3 - t2) * length * b.SlopeIn;
}

}

Curve::Curve(std::vector<CurveKey> keys, CurveWrap wrap) : _wrap(wrap) {
    // Inserting behind keys of equal time keeps these in the order given, so that a jump from one
    // value to another at the same time survives the sorting.
    for (const CurveKey& key : keys)
        _keys.insert(std::upper_bound(_keys.begin(), _keys.end(), key,
                                      [](const CurveKey& a, const CurveKey& b) { return a.Time < b.Time; }),
                     key);
}

Curve Curve::Linear(float fromTime, float fromValue, float toTime, float toValue) {
    CurveKey from{fromTime, fromValue};
    CurveKey to{toTime, toValue};
    from.SlopeOut = to.SlopeIn = from.SlopeIn = to.SlopeOut = SlopeBetween(from, to);
    return Curve({from, to});
}

float Curve::Evaluate(float time) const {
    if (_keys.empty()) return 0.0f;
    const float start = _keys.front().Time;
    const float length = _keys.back().Time - start;
    // A single key, or keys all at one time, make a constant. This also keeps a length of zero
    // away from the wrapping below.
    if (length <= 0.0f) return _keys.back().Value;
    if (time < start || time > start + length) {
        switch (_wrap) {
            case CurveWrap::Clamp:
                return time < start ? _keys.front().Value : _keys.back().Value;
            case CurveWrap::Repeat:
                time = start + Repeat(time - start, length);
                break;
            case CurveWrap::Mirror: {
                const float twice = Repeat(time - start, 2.0f * length);
                // The way back: with a length of 2, a remainder of 3 gives 4 - 3 = 1 after the
                // start.
                time = start + (twice > length ? 2.0f * length - twice : twice);
                break;
            }
        }
    }
    // Finds the first key later than the time. Exactly at a key, the piece that starts there
    // counts, and of several keys at one time the last.
    const auto next = std::upper_bound(_keys.begin(), _keys.end(), time,
                                       [](float value, const CurveKey& key) { return value < key.Time; });
    if (next == _keys.begin()) return _keys.front().Value;
    if (next == _keys.end()) return _keys.back().Value;
    return Between(next[-1], *next, time);
}

std::vector<CurveKey> SmoothKeys(std::vector<CurveKey> keys) {
    // SmoothSlope looks at times and values only, so slopes already written don't affect the keys
    // that follow.
    for (std::size_t i = 0; i < keys.size(); ++i)
        keys[i].SlopeIn = keys[i].SlopeOut = SmoothSlope(keys, i);
    return keys;
}

void ParseValue(std::string_view text, Curve& curve) {
    const auto fail = [text] {
        throw FormatException("\"" + std::string(text) +
                              "\" is no curve: expected \"time value [slope [slope]], …\", then perhaps linear, repeat "
                              "or mirror.");
    };
    std::vector<CurveKey> keys;
    CurveWrap wrap = CurveWrap::Clamp;
    bool isLinear = false;
    for (const std::string& part : Split(text, ',')) {
        std::vector<float> numbers;
        for (const std::string& word : Split(Trim(part), ' ')) {
            if (word.empty()) continue;
            // Words are accepted in any part, not just the last. An infinite number falls through
            // to the words and fails there.
            if (const std::optional<double> number = ParseNumber(word); number && std::isfinite(*number))
                numbers.push_back(float(*number));
            else if (word == "linear")
                isLinear = true;
            else if (word == "repeat")
                wrap = CurveWrap::Repeat;
            else if (word == "mirror")
                wrap = CurveWrap::Mirror;
            else
                fail();
        }
        // A part that holds only words, or nothing, as after a trailing comma, adds no key.
        if (numbers.empty()) continue;
        if (numbers.size() < 2 || numbers.size() > 4) fail();
        // A third number alone serves both sides of the key; a fourth replaces it on the way out.
        const float in = numbers.size() > 2 ? numbers[2] : Unset;
        keys.push_back({numbers[0], numbers[1], in, numbers.size() > 3 ? numbers[3] : in});
    }
    if (keys.empty()) fail();
    // Equal times are allowed, since they make a jump.
    for (std::size_t i = 1; i < keys.size(); ++i)
        if (keys[i].Time < keys[i - 1].Time) fail();
    // For "0 0, 0.6 1.1, 1 1" the sides of the middle key slope by about 1.83 and -0.25, so its
    // slope is 0, and the outer keys take those two slopes.
    const std::vector<CurveKey> smooth = SmoothKeys(keys);
    for (std::size_t i = 0; i < keys.size(); ++i) {
        if (std::isnan(keys[i].SlopeIn))
            keys[i].SlopeIn = isLinear && i > 0 ? SlopeBetween(keys[i - 1], keys[i]) : smooth[i].SlopeIn;
        if (std::isnan(keys[i].SlopeOut))
            keys[i].SlopeOut =
                isLinear && i + 1 < keys.size() ? SlopeBetween(keys[i], keys[i + 1]) : smooth[i].SlopeOut;
    }
    // Assigned last, so that text that fails leaves the curve as it was.
    curve = Curve(std::move(keys), wrap);
}

}
