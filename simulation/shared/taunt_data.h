// Taunts that players show from their heroes.
#pragma once

namespace Quarvel::Gameplay::Core::Logic {

/// On a player, until the others have been told.
struct TauntRequestData {
    int Id = 0; ///< the slot of the taunt
};

} // namespace Quarvel::Gameplay::Core::Logic
