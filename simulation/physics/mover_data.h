// Objects that slide over the level on their own, always in one direction.
#pragma once

namespace Quarvel::Gameplay::Core::Logic {

struct SpeedData {
    float Speed = 0; ///< metres per second
};
/// Shares of the speed along the world's axes.
struct MoveData {
    float Side = 0;
    float Forward = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
