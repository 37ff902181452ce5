// Bodies are drawn wider than they collide: who touches another would stand inside him, and hide behind him.
// So they are shown a little apart, and beside the player's hero, at arm's length.
#pragma once

#include "presentation/match/entity_view.h"

namespace Quarvel {

class LevelDressing;
class MatchFacade;

/// Whether a crate, a raised wall or the like stands there.
bool IsThingBetween(const MatchFacade& match, const glm::vec3& from, const glm::vec3& to);

class ArmsLength {
public:
    /// How far from his place that player is shown. Who lies is as high there as if he stood. After a cut he
    /// is there at once.
    glm::vec3 Follow(const MatchFacade& match, int player, const glm::vec3& place, bool isCut);

private:
    glm::vec3 RoomFor(const MatchFacade& match, int player, const glm::vec3& place, bool isCut);
    /// Nothing if something solid is there, or the floor is much higher or lower.
    std::optional<glm::vec3> FreeWay(const MatchFacade& match, const glm::vec3& from, const glm::vec3& way);

    Engine::Ref<LevelDressing> _level;
    glm::vec3 _apart{0};
    float _side = -1;             ///< of the player's hero, in the picture
    float _aside = 0, _speed = 0; ///< for others
};

} // namespace Quarvel
