/*
 * Gathers what a bot about to decide knows about everyone else: bases, nearest characters, living
 * heroes on each side and the objective. The selected enemy is carried over from one decision to
 * the next, while the potential one is sought anew as the nearest other enemy. ScanCharacters must
 * come before the sight checks, since it saves the positions they cast to, and ChooseEnemy comes
 * last, when both candidates are up to date.
 */
#include "foundation/contracts/team_helper.h"
#include "simulation/basics/teams.h"
#include "simulation/bots/agent_data.h"
#include "simulation/bots/objective_knowledge.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/health.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

/// What a bot that has to decide knows of the others.
class AIUpdateExtendendKnowledgeSystem : public QuarvelAISystemBase {
    static constexpr float MaxSightDistance = 25;

    void OnUpdate() override {
        for (auto [agent, own, settings, knowledge] :
             Entities().Each<const AIBaseKnowledgeData, const AIImmutableData, AIExtendedKnowledgeData>()) {
            UpdateBases(own, settings.Team, knowledge);
            ForgetLost(knowledge.SelectedTarget);
            ForgetLost(knowledge.PotentialTarget);
            ScanCharacters(own, settings.Team, knowledge);
            // Moves the runner-up up before sight and objective are worked out, and empties its
            // slot so that one enemy doesn't fill both.
            if (!knowledge.SelectedTarget.Entity)
                knowledge.SelectedTarget = std::exchange(knowledge.PotentialTarget, {});
            for (AICharacterData* target : {&knowledge.SelectedTarget, &knowledge.PotentialTarget}) {
                if (target->Entity) target->IsVisible = IsVisible(own, settings, *target);
            }
            ObjectiveKnowledge::Update(Entities(), own, settings.Team, knowledge);
            ChooseEnemy(knowledge);
        }
    }

    void UpdateBases(const AIBaseKnowledgeData& own, Team team, AIExtendedKnowledgeData& knowledge) {
        // FLT_MAX stands for no base found and becomes 1 when the distance is normalized.
        knowledge.DistanceToAllyBase = knowledge.DistanceToEnemyBase = FLT_MAX;
        for (auto [base, baseTeam] : Entities().Each<const TeamData, With<SpawnPointData, LocalToWorld>>()) {
            // Unknown differs from the bot's own team and would otherwise pass for the enemy's.
            if (baseTeam.Team == Team::Unknown) continue;
            bool isOwn = baseTeam.Team == team;
            float& nearest = isOwn ? knowledge.DistanceToAllyBase : knowledge.DistanceToEnemyBase;
            glm::vec3 position = PositionOf(base);
            if (!isOwn) knowledge.EnemyBase = position;
            nearest = std::min(nearest, glm::distance(own.Position, position));
        }
    }

    // Needed besides the scan, because a disabled entity isn't visited there and would stay
    // selected.
    void ForgetLost(AICharacterData& target) {
        if (HpDataUtils::IsDead(Entities(), target.Entity) || !IsEntityEnabled(target.Entity)) target = {};
    }

    /// Finds the nearest of each kind, counts the heroes and keeps the selected enemy up to date.
    void ScanCharacters(const AIBaseKnowledgeData& own, Team team, AIExtendedKnowledgeData& knowledge) {
        AICharacterData enemy, ally, gemCarrier;
        knowledge.AllyTeamCount = knowledge.EnemyTeamCount = 0;
        for (auto [other, hp] : Entities().Each<const HpData, With<AimTargetData, WeaponTargetTag>>()) {
            bool hasTeam = Entities().Has<TeamData>(other);
            bool isEnemy = !hasTeam || TeamUtils::GetTeam(Entities(), other) != team;
            bool isHero = Entities().Has<HeroImmutableData>(other);
            bool isAlive = HpDataUtils::IsAlive(hp);
            // Counting comes before the filters below, so the bot's own hero and invisible heroes
            // are included: with two living teammates and itself alive, AllyTeamCount is 3. A hero
            // without a team is treated as an enemy but not counted.
            if (isAlive && isHero) {
                if (!isEnemy) knowledge.AllyTeamCount++;
                if (isEnemy && hasTeam) knowledge.EnemyTeamCount++;
            }
            if (other == own.CharacterEntity) continue;
            if (isHero && Entities().Has<HeroControllableEntityTag>(other)) continue;

            AICharacterData& selected = knowledge.SelectedTarget;
            if (!isAlive || Entities().Has<InvisibleTag>(other)) {
                if (selected.Entity == other) selected = {};
                continue;
            }
            // Here a selected enemy isn't dropped but keeps its last saved position and distance.
            if (Entities().Has<AimIgnoreTag>(other)) continue;
            glm::vec3 position = PositionOf(other);
            float distance = glm::distance(own.Position, position);
            auto save = [&](AICharacterData& character) {
                character.Save(other, position, distance, HpDataUtils::GetShare(hp));
            };
            auto saveIfNearer = [&](AICharacterData& character) {
                // Needs a fresh AICharacterData to start with a Distance above any real one. At
                // equal distance the first one found stays.
                if (distance < character.Distance) save(character);
            };
            if (!isEnemy) {
                saveIfNearer(ally);
                continue;
            }
            // A carrier can be the selected or the potential enemy as well, so the search goes on
            // below.
            if (ObjectiveKnowledge::CarriesManyGems(Entities(), other)) saveIfNearer(gemCarrier);
            // The selected enemy is refreshed however far away it is and kept out of the search,
            // so PotentialTarget is someone else.
            if (selected.Entity == other) {
                save(selected);
            } else {
                saveIfNearer(enemy);
            }
        }
        knowledge.PotentialTarget = enemy;
        knowledge.ClosestAlly = ally;
        knowledge.ClosestEnemyWithRequiredGems = gemCarrier;
    }

    /// Allies don't hide anybody.
    bool IsVisible(const AIBaseKnowledgeData& own, const AIImmutableData& settings,
                   const AICharacterData& target) {
        if (target.Distance > MaxSightDistance) return false;
        auto hits = Physics().CastAll(
            {.From = own.Position, .To = target.Position, .Filter = settings.AimCollisionFilter});
        // all_of is true for an empty list, so a cast that hits nothing, not even the target,
        // would otherwise count as sight.
        return !hits.empty() && std::all_of(hits.begin(), hits.end(), [&](const CastHit& hit) {
            return hit.Entity == target.Entity || hit.Entity == own.CharacterEntity ||
                   TeamUtils::GetTeam(Entities(), hit.Entity) == settings.Team;
        });
    }

    static void ChooseEnemy(AIExtendedKnowledgeData& knowledge) {
        AICharacterData& selected = knowledge.SelectedTarget;
        AICharacterData& potential = knowledge.PotentialTarget;
        if (!selected.Entity) {
            selected = std::exchange(potential, {});
        } else if (potential.Entity && potential.IsBetter(selected)) {
            // The former choice stays as the potential enemy until the next scan, which fills that
            // slot anew.
            std::swap(selected, potential);
        }
    }
};
REGISTER_SYSTEM(AIUpdateExtendendKnowledgeSystem);

} // namespace Quarvel::Gameplay::Core::Logic
