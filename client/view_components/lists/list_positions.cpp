#include "client/view_components/lists/list_positions.h"

#include <algorithm>
#include <stdexcept>

#include "engine/math/numbers.h"

namespace Quarvel {

using namespace Engine;

float ListMeasures::PositionAt(float offset) const {
    float hidden = TotalSize() - Viewport;
    return hidden > 0 ? Math::Clamp01(offset / hidden) : 0;
}

float ListMeasures::PositionOf(int index) const {
    if (Count == 0) return 0;
    return PositionAt(Step() * std::clamp(index, 0, Count - 1) + PaddingStart - (Viewport - ItemSize) / 2);
}

int ListMeasures::ItemAt(float position) const {
    if (Count == 0) return -1;
    if (position <= 0) return 0;
    if (position >= 1) return Count - 1;
    float place = (Viewport - ItemSize) / 2 + position * (TotalSize() - Viewport) - PaddingStart;
    return std::clamp(Math::RoundToInt(place / Step()), 0, Count - 1);
}

int ListMeasures::ViewCount() const {
    if (!(Step() > 0)) throw std::logic_error("the items of an optimized list need a size of their own");
    return Math::ToInt(Viewport / Step()) + 3;
}

int ListMeasures::FirstShown(float position) const {
    return std::max(0, Math::ToInt(std::max(TotalSize() - Viewport, 0.f) * position / Step()) - 1);
}

float ListMeasures::PositionNear(int index) const {
    if (Count == 0) return 0;
    return PositionAt(Step() * std::clamp(index, 0, Count - 1) - (Viewport + ItemSize) / 2);
}

} // namespace Quarvel
