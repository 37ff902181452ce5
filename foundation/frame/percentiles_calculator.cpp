/*
 * Counts measures in buckets and, at the first question after a new measure, walks the buckets
 * from the best to the worst to find the value at which each rank is reached.
 */
#include "foundation/frame/percentiles_calculator.h"

#include <algorithm>

namespace Quarvel {

// The step must not be 0. Both ends have a bucket: 0 to 120 in steps of 1 makes 121.
PercentilesCalculator::PercentilesCalculator(int worst, int best, int step)
    : _highIsBest(worst < best), _min(std::min(worst, best)), _max(std::max(worst, best)), _step(step),
      _valuesCount((_max - _min) / step + 1) {}

void PercentilesCalculator::AddMeasure(int value) {
    _valuesCount[(std::clamp(value, _min, _max) - _min) / _step]++;
    _totalCount++;
    _dirty = true;
}

int PercentilesCalculator::GetPercentile(float percentile) {
    // Only a new measure sets the flag, so Recompute never divides by a total of 0.
    if (_dirty) Recompute();
    auto rank = std::find(_ranks.begin(), _ranks.end(), percentile);
    return rank == _ranks.end() ? 0 : _percentiles[rank - _ranks.begin()];
}

void PercentilesCalculator::Recompute() {
    int buckets = static_cast<int>(_valuesCount.size());
    int met = 0;
    size_t rank = 0;
    for (int i = 0; i < buckets && rank < _ranks.size(); i++) {
        int bucket = _highIsBest ? buckets - 1 - i : i;
        met += _valuesCount[bucket];
        float share = static_cast<float>(met) / static_cast<float>(_totalCount);
        // One bucket can settle several ranks. With eight measures of 60, one of 50 and one of 30,
        // high being best, rank 80 gets 60, rank 90 gets 50 and the rest get 30.
        for (; rank < _ranks.size() && share >= _ranks[rank] / 100; rank++)
            _percentiles[rank] = _min + bucket * _step;
    }
    _dirty = false;
}

} // namespace Quarvel
