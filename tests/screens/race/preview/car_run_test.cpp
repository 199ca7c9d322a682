/*
 * Checks how a car's boost is laid over the stretches of a road for the preview. Plan cuts the icy
 * spans into boosted and plain parts according to the car's mechanics, ArrowsOf rates each boosted
 * part, and PlanText writes both as one short line to compare.
 */
#include "screens/race/preview/car_run.h"

#include <gmock/gmock.h>

#include "engine/core/error.h"

using namespace Tavren::Models;
using namespace Tavren::Ui;

namespace {

constexpr CarRunSettings Settings{.DefaultSpeed = 1.0f,
                                  .BuffedSpeed = 2.0f,
                                  .AccumulatorStartBuff = 0.3f,
                                  .AccumulatorStepBuff = 0.3f,
                                  .DoubleBuffThresholdFactor = 0.2f,
                                  .TripleBuffThresholdFactor = 0.4f};

// The steps lie at 5 and 10 percent of the road, and distance says how far one use reaches.
Shared<CarLevel> IcyCar(MechanicsType mechanics, float distance = 1.0f) {
    return CarLevel::Builder()
        .MechanicsType(mechanics)
        .UseCount(1)
        .UseDistanceFactor(distance)
        .AccumulateSteps({{0.05f, 1.2f}, {0.1f, 1.4f}})
        .IcyFactor(0.5f)
        .Build();
}

SequencePart Span(SurfaceType surface, float from, float to) {
    return {.RoadType = surface, .RoadStartPercent = from, .RoadEndPercent = to};
}

// "0-0.1*2" is boosted, with two arrows; "0.1-0.3" isn't.
std::string PlanText(const Shared<CarLevel>& level, std::vector<SequencePart> parts) {
    std::string text;
    for (const SequencePart& part : CarRun::Plan(std::move(parts), *level, SurfaceType::Icy, Settings)) {
        // Rounded, not cut off, as a float share such as 0.14 times 100 may come out just below
        // 14.
        const auto percent = [](float share) { return std::to_string(std::lround(share * 100.0f)); };
        text += (text.empty() ? "" : " ") + percent(part.RoadStartPercent) + "-" + percent(part.RoadEndPercent);
        if (part.Buffed) text += "*" + std::to_string(CarRun::ArrowsOf(part, *level, Settings));
    }
    return text;
}

TEST(CarRun, ShowsTheBoostWhereTheCarHasIt) {
    using enum MechanicsType;
    const SequencePart ice = Span(SurfaceType::Icy, 0.0f, 0.3f);
    const SequencePart tar = Span(SurfaceType::Plain, 0.3f, 0.7f);
    const SequencePart lastIce = Span(SurfaceType::Icy, 0.7f, 1.0f);
    // As far as one use goes; the second span comes too late.
    EXPECT_EQ(PlanText(IcyCar(Simple, 0.1f), {ice, tar, lastIce}), "0-10*0 10-30 30-70 70-100");
    // Nobody changes back for the last few metres.
    EXPECT_EQ(PlanText(IcyCar(Simple, 0.1f), {Span(SurfaceType::Icy, 0.0f, 0.14f)}), "0-14*0");
    EXPECT_EQ(PlanText(IcyCar(Infinity), {ice, tar, lastIce}), "0-30*0 30-70 70-100*0");
    // The arrows grow at each step: one up to 5, two up to 10, three up to 20, where the use ends.
    EXPECT_EQ(PlanText(IcyCar(Accumulator, 0.2f), {ice, tar}), "0-5*1 5-10*2 10-20*3 20-30 30-70");
    // The ice ends at 8, within the second step, so the third arrow is never reached.
    EXPECT_EQ(PlanText(IcyCar(Accumulator, 0.2f), {Span(SurfaceType::Icy, 0.0f, 0.08f)}), "0-5*1 5-8*2");
    EXPECT_THROW(PlanText(IcyCar(Charger), {ice}), Engine::ArgumentOutOfRangeException);
}

}
