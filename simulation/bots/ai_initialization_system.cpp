/*
 * Builds the agents from the level's template, one for each player outside a tutorial, and then
 * destroys the template. On the way it counts the humans; if there is exactly one, it marks the
 * match as such and fits the health of bots' heroes and the use of abilities to his side and the
 * other. The difficulty system later relies on that mark and on the team stored with it.
 */
#include "simulation/basics/entity_creation.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/teams.h"
#include "simulation/bots/ability_usage_data.h"
#include "simulation/bots/agent_data.h"
#include "simulation/bots/knowledge_data.h"
#include "simulation/combat/health_data.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/modes/tutorial_data.h"
#include "simulation/navigation/path_data.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/match_entities.h"
#include "simulation/shared/player_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Gives every player an agent, made after the one that the level has brought. A human's plays until he is
/// there, but not in a tutorial, which begins where he looks.
class AIInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        Entity original = Entities().SingletonEntity<AIAgentInitData>();
        if (!original) return;
        // With this tag no agents are made and nothing is adapted, but the template is still
        // removed below.
        if (!Entities().Has<NoUseAITag>(EnvironmentUtils::GetEnvironmentEntity(Entities()))) {
            std::vector<Entity> humans;
            for (Entity player : Entities().Each<With<PlayerData>>().ToList()) {
                if (Entities().Has<TutorialPlayerData>(player)) {
                    // Counted although he gets no agent, so that a tutorial with one player is
                    // adapted to him too.
                    humans.push_back(player);
                    continue;
                }
                Entity agent = CreateAgent(original, player);
                if (Entities().IsEnabled<BotPlayer>(player)) continue;
                humans.push_back(player);
                // Keeps AIDifficultySystem away from this agent, which therefore stays at the
                // template's skill.
                Entities().Add<AIIgnoreDifficultyTag>(agent);
            }
            // Only after the loop is it known how many humans there are.
            if (humans.size() == 1) AdaptTo(humans.front());
        }
        // Has to come last, since every agent copies its settings, actions and considerations from
        // it.
        Entities().Destroy(original);
    }

    Entity CreateAgent(Entity original, Entity player) {
        auto* scene = Entities().Find<SceneTag>(player);
        Entity agent = EntityCreationUtils::CreateEntity(scene ? scene->Scene : Entity(), Entities());
        Entities().SetName(
            agent, fmt::format("AI_AGENT_{0}:{1}", agent.Index, agent.Version & ~Entity::VersionMark));

        const auto& init = Entities().Get<AIAgentInitData>(original);
        AIImmutableData settings{.AimCollisionFilter = init.AimCollisionFilter,
                                 .Team = TeamUtils::GetTeam(Entities(), player)};
        // Goes through SetSkill rather than the initializer above, because the aim's lag in steps
        // has to be worked out along with the skill.
        settings.SetSkill(init.Skill, DeltaTime());
        Entities().Add(agent, settings);
        Entities().Add(agent, Entities().Get<Buffer<AIActionImmutableData>>(original));
        Entities().Add(agent, Entities().Get<Buffer<AIConsiderationImmutableData>>(original));
        Entities().Add(agent, OwnerPlayerEntityData{player});
        Add<Buffer<AIConsiderationInput>, AIAgentData, EnabledStateTag, PathfindingRequest,
            AIBaseKnowledgeData, AIResultInputData, AIExtendedKnowledgeData, PathFollowData>(agent);
        Entities().SetEnabled<AIExtendedKnowledgeData>(agent, false);
        return agent;
    }
    template<class... Ts>
    void Add(Entity entity) {
        (Entities().Add<Ts>(entity), ...);
    }

    /// Against a single human, a level may make bots weaker or stronger.
    void AdaptTo(Entity human) {
        Entity entity = Entities().SingletonEntity<AiGlobalMatchSettings>();
        if (!entity) return;
        auto& settings = Entities().Get<AiGlobalMatchSettings>(entity);
        settings.IsSinglePlayerMatch = true;
        // Must be set before the loops below, which tell allies from enemies by it.
        settings.LocalPlayerTeam = TeamUtils::GetTeam(Entities(), human);

        for (auto [hero, owner, hp] :
             Entities()
                 .Each<const OwnerPlayerEntityData, HpData, With<HeroImmutableData>, IncludeDisabled>()) {
            // The human's own heroes keep their health, though his team's factor applies to the
            // bots beside him.
            if (!Entities().IsEnabled<BotPlayer>(owner.Entity)) continue;
            bool isAlly = TeamUtils::GetTeam(Entities(), owner.Entity) == settings.LocalPlayerTeam;
            float factor = isAlly ? settings.AllyHealthMult : settings.EnemyHealthMult;
            // Scales the value in place, so it may run only once a match: 3000 at 0.8 becomes
            // 2400, and a second run would make it 1920.
            hp.MaxHp = Math::ToInt(static_cast<float>(hp.MaxHp) * factor);
        }
        if (auto* overrides = Entities().Find<Buffer<AIAbilityUsageOverrideData>>(entity))
            OverrideAbilities(*overrides, settings.LocalPlayerTeam);
    }

    void OverrideAbilities(const Buffer<AIAbilityUsageOverrideData>& overrides, Team allies) {
        // Takes in disabled abilities too, so heroes that aren't in play yet have their chances
        // set before a bot changes to them.
        for (auto [ability, data, usage] :
             Entities().Each<const AbilityImmutableData, AIAbilityUsageData, IncludeDisabled>()) {
            bool isAlly = TeamUtils::GetTeam(Entities(), ability) == allies;
            for (const AIAbilityUsageOverrideData& change : overrides) {
                // The search goes on after a match, so the last of several overrides for one
                // ability and side holds. Nothing but the chance is replaced.
                if (change.Id == data.AbilityId && change.IsAlly == isAlly) usage.UseChance = change.Chance;
            }
        }
    }
};
REGISTER_SYSTEM(AIInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
