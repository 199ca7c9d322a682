#pragma once

#include <string_view>
#include <vector>

#include "engine/core/enum.h"

namespace Engine {

struct CurveKey {
    float Time = 0.0f;
    float Value = 0.0f;
    // Change of the value per unit of time, arriving and leaving.
    float SlopeIn = 0.0f;
    float SlopeOut = 0.0f;
};

// What a curve gives outside its keys.
enum class CurveWrap { Clamp, Repeat, Mirror };
ENUM_NAMES(CurveWrap, Clamp, Repeat, Mirror)

// A number over time, drawn by a designer. Values are never clamped. An empty curve is 0 everywhere.
//
// In templates: VALUE(Curve, _moveEase, Curve::Linear()) and _moveEase="0 0, 0.6 1.1, 1 1", a list of times and values
// that is joined smoothly. A third number is the slope at its key, a fourth the slope on the way out. Words at the end:
// "linear" joins the keys by straight lines, "repeat" and "mirror" say how it goes on outside them.
class Curve {
public:
    Curve() = default;
    explicit Curve(std::vector<CurveKey> keys, CurveWrap wrap = CurveWrap::Clamp);
    // A straight line.
    static Curve Linear(float fromTime = 0.0f, float fromValue = 0.0f, float toTime = 1.0f, float toValue = 1.0f);

    float Evaluate(float time) const;
    float operator()(float time) const { return Evaluate(time); }
    const std::vector<CurveKey>& Keys() const { return _keys; }
    float Length() const { return _keys.empty() ? 0.0f : _keys.back().Time; }  // the time of the last key

private:
    std::vector<CurveKey> _keys;  // by time
    CurveWrap _wrap = CurveWrap::Clamp;
};
void ParseValue(std::string_view text, Curve& curve);

// Slopes that join the keys smoothly without going beyond them.
std::vector<CurveKey> SmoothKeys(std::vector<CurveKey> keys);

}
