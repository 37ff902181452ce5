// Lets a developer's code reach into the running match by the names of its entities. By itself it does
// nothing.
//
// The systems of this namespace are not the game's, and run whatever the match says about cheats.
#pragma once

#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Development::Core::Logic::Systems {

using namespace Gameplay::Core::Logic;

class ForceSetPositionSystem final : public QuarvelSystemBase {
public:
    /// Every one whose name has that in it.
    void MoveEntityTo(std::string_view entityName, const glm::vec3& position);
    /// For every hero in play whose name has that in it. He goes over to the second team.
    void CastAbility(std::string_view playerName, int abilityId);
    /// The last of exactly that name, or none.
    Entity GetEntityByName(std::string_view entityName) const;
    /// Throws it upwards.
    static void MakePhysics(PhysicsVelocity& velocity);

private:
    void OnUpdate() override {}
    bool NameHas(Entity entity, std::string_view part) const;
};

} // namespace Quarvel::Development::Core::Logic::Systems
