// Puts an object where its entity is. The replication has smoothed the way already.
#pragma once

#include "presentation/match/match_facade.h"

namespace Quarvel {

class TransformViewOutputComponent final : public MatchView, public IClearedOnFinish {
public:
    TransformViewOutputComponent();

private:
    Watch<ITransformOutputComponent> _place{*this};
};

} // namespace Quarvel
