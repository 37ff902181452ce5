// Where the player is. TransitionService keeps this one value, from which all derive who ask for the open
// room, for a talk, or whether something may open by itself now.
#pragma once

#include <optional>

namespace Quarvel {

struct Whereabouts {
    bool IsAboard = false;    ///< the ship is in view
    bool HasArrived = false;  ///< and no tour leads him, and he has been told how the last match went
    std::optional<int> Room;  ///< whose screen is open
    std::optional<int> WayTo; ///< the room that the camera flies to
    bool IsTalking = false;   ///< a story dialog plays

    /// He sees the whole ship.
    bool IsOnDeck() const { return !Room && !WayTo && !IsTalking; }
    bool operator==(const Whereabouts&) const = default;
};

} // namespace Quarvel
