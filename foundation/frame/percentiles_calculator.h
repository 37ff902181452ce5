// A histogram that tells what most measures reached: its 99th percentile is the value that 99 percent of them
// were at least as good as.
#pragma once

#include <array>
#include <vector>

namespace Quarvel {

class IPercentilesCalculator {
public:
    virtual ~IPercentilesCalculator() = default;
    /// For 80, 90, 95, 99 and 99.9; 0 for any other.
    virtual int GetPercentile(float percentile) = 0;
    virtual void AddMeasure(int value) = 0;
};

/// `worst` may be the higher end, as for a ping. Values beyond the ends count as the ends.
class PercentilesCalculator : public IPercentilesCalculator {
public:
    PercentilesCalculator(int worst, int best, int step);

    int GetPercentile(float percentile) override;
    void AddMeasure(int value) override;

private:
    void Recompute();

    static constexpr std::array<float, 5> _ranks{80, 90, 95, 99, 99.9f};

    bool _highIsBest;
    int _min, _max, _step;
    std::vector<int> _valuesCount;
    int _totalCount = 0;
    std::array<int, _ranks.size()> _percentiles{};
    bool _dirty = false;
};

} // namespace Quarvel
