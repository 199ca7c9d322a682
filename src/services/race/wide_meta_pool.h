#pragma once

#include "services/race/meta_pool.h"

namespace Tavren::Services {

// Puts each car into the one place that suits it as it is, then moves what is left over into places nearby and fills
// the rest with copies of the closest rival.
class WideMetaPool final : public MetaPoolBase {
public:
    using MetaPoolBase::MetaPoolBase;
    std::vector<MetaRival> Generate() override;

private:
    // Rivals by the place that suits them, places in the order in which they were first used.
    struct Candidates {
        std::size_t Place = 0;
        std::vector<MetaRival> Rivals;
    };
    using RawRivals = std::vector<Candidates>;
    using FinalRivals = std::vector<std::optional<MetaRival>>;
    using Remaining = std::vector<std::pair<std::size_t, MetaRival>>;

    void SnapRivalToGradient(RawRivals& rawRivals, const std::vector<float>& gradient, const std::string& carId);
    void ChooseAmongTheCandidates(RawRivals& rawRivals, FinalRivals& finalRivals) const;
    Remaining GatherRemainingRivals(RawRivals& rawRivals, const std::vector<float>& gradient) const;
    void FillGapsWithRemaining(FinalRivals& finalRivals, const std::vector<float>& gradient, Remaining& remaining,
                               int offset);
    void FixClusters(FinalRivals& finalRivals, const std::vector<float>& gradient);
    void FillGapsWithClosest(FinalRivals& finalRivals, const std::vector<float>& gradient);

    float TopFactor(const MetaRival& rival) const;  // of the car at its highest level
    void ChooseFromResults(MetaRival& rival, const std::vector<MetaRivalResult>& results, float targetScore) override;
    bool IsBetter(const MetaRivalResult& one, const MetaRivalResult& other, float targetScore) const;
};

}
