// Puts an object where its entity is. The replication has smoothed the way already.
#pragma once

#include "presentation/match/match_facade.h"

namespace Quarvel {

class TransformViewOutputComponent final : public MatchView, public IClearedOnFinish {
public:
    TransformViewOutputComponent();

private:
    /// The match has a hero's body tremble on its springs, above all where he runs along a wall.
    bool _staysUpright = false;
    FIELDS(TransformViewOutputComponent, _staysUpright);

    Watch<ITransformOutputComponent> _place{*this};
};

} // namespace Quarvel
