#include "foundation/extensions/math_extensions.h"
#include "simulation/basics/math_utils.h"
#include "simulation/bots/agent_data.h"
#include "simulation/bots/knowledge_data.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A bot looks along its way, or at where its enemy was a moment ago.
class AILookDirectionSystem : public QuarvelAISystemBase {
    /// A target as near as this is looked at, whatever the weapon.
    static constexpr float MinLookDistance = 10;
    static constexpr float LookRoundAngle = 50; ///< to each side
    static constexpr double LookRoundTime = 6;  ///< seconds to both

    void OnUpdate() override {
        for (auto [agent, data, settings, own, actions, result] :
             Entities()
                 .Each<const AIAgentData, const AIImmutableData, const AIBaseKnowledgeData,
                       const Buffer<AIActionImmutableData>, AIResultInputData>()) {
            if (own.HealthPercent <= 0) continue;
            std::optional<ActionType> action;
            if (data.CurrentActionId < actions.size()) action = actions[data.CurrentActionId].Type;
            result.LookRotation = ToHeading(GetLookVector(own, action));
            result.RotationSpeed = settings.Skill.LookRotationSpeed * DeltaTime();
            bool waits = result.Stop && action != ActionType::StopAndAttackEnemy;
            if (waits || action == ActionType::StandIdle) result.LookRotation = LookOut(agent, own);
            result.Position = own.Position;
            result.PathWaypoint = own.PathWaypoint;
        }
    }

    /// For enemies: now to the left of where they come from and now to the right, each bot in its own time.
    float LookOut(Entity agent, const AIBaseKnowledgeData& own) const {
        auto* knowledge = Entities().Find<AIExtendedKnowledgeData>(agent);
        glm::vec3 way =
            knowledge && knowledge->EnemyBase ? *knowledge->EnemyBase - own.Position : own.Forward;
        double turn = 2 * std::numbers::pi * (World().Time.ElapsedTime / LookRoundTime + 0.3 * agent.Index);
        return MathExtensions::Normalize360(ToHeading(MathUtils::OnGround(way)) +
                                            LookRoundAngle * static_cast<float>(std::sin(turn)));
    }

    glm::vec2 GetLookVector(const AIBaseKnowledgeData& own, std::optional<ActionType> action) const {
        glm::vec2 path(own.PathWaypoint.x - own.Position.x, own.PathWaypoint.z - own.Position.z);
        glm::vec2 aim = GetAim(own);
        if (action == ActionType::StopAndAttackEnemy || action == ActionType::AttackSelectedEnemyWithMove)
            return aim;
        float range = std::max(own.CurrentWeapon.WeaponRange, MinLookDistance);
        return own.TargetEntity && glm::length(aim) < range ? aim : path;
    }

    /// Who reacts at once has no history: he aims at where his enemy is.
    glm::vec2 GetAim(const AIBaseKnowledgeData& own) const {
        if (!own.AimPositions.empty()) return own.AimPositions.front();
        auto* target = Entities().Find<LocalToWorld>(own.TargetEntity);
        glm::vec3 aim = target ? glm::vec3(target->Value[3]) - own.Position : own.Forward;
        return MathUtils::OnGround(aim);
    }

    static float ToHeading(glm::vec2 direction) {
        direction = MathUtils::Normalize(direction);
        auto angle = static_cast<float>(std::atan2(double{direction.x}, double{direction.y}));
        return MathExtensions::Normalize360(angle * Math::RadiansToDegrees);
    }
};
REGISTER_SYSTEM(AILookDirectionSystem);

} // namespace Quarvel::Gameplay::Core::Logic
