// Bodies are drawn wider than they collide: who touches the player's hero would stand inside him or hide
// behind him. He is shown beside him, at arm's length.
#pragma once

#include "presentation/match/entity_view.h"

namespace Quarvel {

class LevelDressing;
class MatchFacade;

class ArmsLength {
public:
    /// How far from his place that player is shown. Who lies is as high there as if he stood. After a cut he
    /// is there at once.
    glm::vec3 Follow(const MatchFacade& match, int player, const glm::vec3& place, bool isCut);

private:
    glm::vec3 RoomFor(const MatchFacade& match, int player, const glm::vec3& place);
    glm::vec3 FromHero(const glm::vec3& way);

    Engine::Ref<LevelDressing> _level;
    glm::vec3 _apart{0};
    float _side = 1; ///< of the player's hero, in the picture
};

} // namespace Quarvel
