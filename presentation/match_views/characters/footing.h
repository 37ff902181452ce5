// Whether a hero stands or falls, for all that is drawn of it: his legs, the ring below him, dust and steps.
#pragma once

#include "presentation/match/match_view.h"

namespace Quarvel {

class LevelDressing;

/// On a hero, before the views that ask it.
class Footing final : public MatchView {
public:
    Footing() : MatchView(Target::Character) {}

    /// Who runs downhill or down steps hops from one bit of the floor to the next, and runs on. He falls once
    /// it is far below, and until he is back on it.
    bool IsOnFeet() const { return !_falls; }
    /// How far above his feet the floor is on which he is to be drawn. In the match his legs are springs: who
    /// lands hard or runs uphill dips into it, and downhill he floats.
    float ToFloor() const { return _toFloor; }
    /// He is shown to hit the floor, though the match has him stand above it already.
    void Hit() { _hits = true; }
    bool TakeHit() { return std::exchange(_hits, false); }

private:
    void Init() override;
    void OnEnable() override;
    void Update();

    Watch<IGroundedOutputComponent> _ground{*this};
    Engine::Ref<LevelDressing> _level;
    bool _falls = false, _hits = false;
    float _toFloor = 0;
};

} // namespace Quarvel
