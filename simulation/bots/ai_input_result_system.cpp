#include "simulation/abilities/ability_utils.h"
#include "simulation/basics/controls.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/bots/agent_data.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Makes of a bot's decisions what a human's hands would make: a player's input, for the next step.
class AIInputResultSystem : public QuarvelAISystemBase {
    /// Nearer than this to its waypoint, a bot doesn't go on.
    static constexpr float ArrivalDistance = 0.1f;
    /// How much of a new direction is taken up in one step.
    static constexpr float MovementSmoothing = 0.5f;

    void OnUpdate() override {
        CommandBuffer& commands = CreateCommandBuffer();
        for (auto [agent, owner, result] :
             Entities().Each<const OwnerPlayerEntityData, AIResultInputData>()) {
            if (auto* block = Entities().Find<AIBlockInputData>(agent)) {
                if (World().Time.ElapsedTime <= block->EndTime) continue;
                commands.Remove<AIBlockInputData>(agent);
            }
            auto* input = Entities().Find<PlayerInputData>(owner.Entity);
            auto* player = Entities().Find<PlayerData>(owner.Entity);
            if (!input || !player || !player->Active) continue;

            if (result.Ability)
                AbilityUtils::AddUseRequest(commands, std::exchange(result.Ability, {}), true);
            float heading =
                Math::MoveTowardsAngle(input->Rotation, result.LookRotation, result.RotationSpeed);
            commands.Add(owner.Entity,
                         PlayerInputData{GetMovement(result, input->Movement, heading), heading, true});
        }
    }

    static glm::vec2 GetMovement(const AIResultInputData& result, glm::vec2 current, float heading) {
        if (result.Stop) return {};
        glm::vec2 way = MathUtils::OnGround(result.PathWaypoint - result.Position);
        float distance = glm::length(way);
        glm::vec2 direction = distance < ArrivalDistance ? glm::vec2(0) : way / distance;

        // The player's stick goes by where his hero faces.
        double half = heading * Math::DegreesToRadians * 0.5f;
        auto sine = static_cast<float>(std::sin(half));
        auto cosine = static_cast<float>(std::cos(half));
        float ahead = 1 - 2 * sine * sine;
        float aside = 2 * sine * cosine;
        glm::vec2 wanted(direction.x * ahead - direction.y * aside,
                         direction.x * aside + direction.y * ahead);
        return current + (wanted - current) * MovementSmoothing;
    }
};
REGISTER_SYSTEM(AIInputResultSystem);

} // namespace Quarvel::Gameplay::Core::Logic
