#pragma once

#include "services/race/meta_pool.h"

namespace Tavren::Services {

// Puts every car into each place whose score it can reach. The derived pools take one car for each place from there;
// what stays empty is filled, and every place tuned to its score. A winner may be replaced by a legendary car.
class SandwichMetaPool : public MetaPoolBase {
public:
    using MetaPoolBase::MetaPoolBase;
    std::vector<MetaRival> Generate() override;

protected:
    using Sandwich = std::vector<std::vector<std::string>>;  // cars by place, in the order of the available ones
    using RawRivals = std::vector<std::string>;              // a car for each place; empty: none found

    Sandwich RivalsSpreading(const std::vector<float>& gradient);
    virtual void LogPoolType() = 0;
    virtual RawRivals Assemble(const Sandwich& sandwich) = 0;
    // The only car of a place takes it; a draw decides among several.
    const std::string& PickRandom(const std::vector<std::string>& carIds) const;

private:
    void SpreadRival(Sandwich& sandwich, const std::vector<float>& gradient, const std::string& carId);
    void FillGapsLast(RawRivals& rawRivals) const;
    std::vector<bool> FillGaps(RawRivals& rawRivals) const;  // says which places took the car of the place above
    std::vector<MetaRival> CalibrateRawRivals(const std::vector<float>& gradient, const RawRivals& rawRivals,
                                              const std::vector<bool>& brokenRivals);
    std::vector<std::string> LegendaryCars() const;
    void TryInsertLegendaryCar(const std::vector<float>& gradient, std::vector<MetaRival>& rivals);
    void ChooseFromResults(MetaRival& rival, const std::vector<MetaRivalResult>& results, float targetScore) override;

    std::vector<std::string> _lowCars;  // too weak even for the last place
};

}
