/*
 * Counts down each player's respawn time and then puts the hero he controls on a spawn point.
 * Respawn first makes sure that there is a hero and a point, then restores the hero, places it,
 * and turns input and view to match. Much of the restoring depends on whether the player returns
 * with the hero he had before, so the previous one is passed along until the new one is recorded.
 * At the end RespawnData is disabled, which takes the player out of the loop until it is enabled
 * again.
 */
#include "engine/physics/body.h"
#include "simulation/basics/collider_utils.h"
#include "simulation/basics/controls.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/actions_block.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/combat/health.h"
#include "simulation/combat/ragdoll_utils.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/character_animation.h"
#include "simulation/physics/default_collision_filter.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Brings heroes into play, at first and after each death.
class RespawnSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [player, team, controls, respawn] :
             Entities()
                 .Each<const TeamData, const ControllableEntityData, RespawnData,
                       With<PlayerData, PlayerBattleStatsData>>()) {
            respawn.Time -= DeltaTime();
            // The time goes on below zero while the player is blocked or has no hero, so he comes
            // back at the first step that allows it. A failed Respawn leaves RespawnData enabled
            // too and is tried again.
            if (respawn.Time > 0 || Entities().Has<BlockRespawnTag>(player) || !controls.Entity) continue;
            Respawn(player, controls.Entity, team.Team, respawn);
        }
    }

    void Respawn(Entity player, Entity hero, Team team, RespawnData& respawn) {
        if (!Entities().Has<HeroImmutableData>(hero)) {
            Log::Error("Spawning error: controllable entity {0} is not a hero!", NameOf(hero));
            return;
        }
        // Taking the assigned point also clears it, so it holds for one attempt only; after that a
        // point is searched for.
        Entity point = std::exchange(respawn.SpawnPointEntity, {});
        if (!point) point = FindSpawnPoint(team);
        if (!point) {
            Log::Error("No spawn point found for {0}", NameOf(player));
            return;
        }
        SaveLastUsedHero(player, hero);
        auto* pointData = Entities().Find<SpawnPointData>(point);
        auto* timers = Entities().Find<SpawnPointTimers>(EnvironmentUtils::GetEnvironmentEntity(Entities()));
        // Marks the point as busy, so that FindSpawnPoint prefers others while this timer is above
        // zero.
        if (pointData && timers) pointData->ReadyTimer = timers->SpawnPointBusyTime;

        auto& playerData = Entities().Get<PlayerData>(player);
        // This must run before LastSpawnedEntity is overwritten below: with the new hero in its
        // place, every spawn would look like the return of the same hero.
        PrepareForSpawn(hero, player, playerData.LastSpawnedEntity);
        QuarTransformAspect place(Entities(), hero);
        QuarTransformAspect pointPlace(Entities(), point);
        place.SetWorldPosition(pointPlace.WorldPosition());
        place.SetWorldRotation(pointPlace.WorldRotation());
        MarkTeleporting(hero);

        playerData.Active = true;
        playerData.RespawnCounter++;
        playerData.LastSpawnedEntity = hero;
        // Comes after the counter has gone up and the hero has been turned, since it sends on both
        // the new count and the new angle.
        TurnPlayer(player, hero, Math::ToEuler(place.WorldRotation()).y, playerData.RespawnCounter);
        Entities().SetEnabled<RespawnData>(player, false);
    }

    void SaveLastUsedHero(Entity player, Entity hero) {
        auto& stats = Entities().Get<PlayerBattleStatsData>(player);
        stats.LastUsedHeroId = Entities().Get<HeroImmutableData>(hero).HeroId;
        auto& used = stats.UsedHeroEntities;
        // Each hero is listed once, however often the player returns with it.
        if (std::find(used.begin(), used.end(), hero) == used.end()) used.Add(hero);
    }

    /// The player's input and his view begin with the way in which the spawn point looks.
    void TurnPlayer(Entity player, Entity hero, float yaw, int respawnCounter) {
        Entities().Get<PlayerInputData>(player).Rotation = yaw;
        // Replaces the whole input, so nothing held before the spawn carries on. Were the old
        // angle left, the movement controller would turn the hero away from the spawn direction
        // again.
        if (auto* controlled = Entities().Find<ControlledHeroData>(hero))
            controlled->InputData = {.Rotation = yaw};
        Entities().Add(player, SyncRespawnData{respawnCounter, yaw});
        Entities().SetEnabled<SyncRespawnData>(player, true);
    }

    /// A free one by chance; when there is none, any of the team's.
    Entity FindSpawnPoint(Team team) {
        std::vector<Entity> points;
        for (auto [point, pointTeam] : Entities()
                                           .Each<const TeamData, With<SpawnPointData, LocalToWorld>,
                                                 Without<BlockFindSpawnPointTag>>()) {
            if (pointTeam.Team == team) points.push_back(point);
        }
        // The random order makes the first free point a random one, and the last entry a random
        // fallback.
        Random::Shuffle(points);
        for (Entity point : points) {
            if (Entities().Get<SpawnPointData>(point).ReadyTimer <= 0 && !IsSpawnPointHasPlayersNearby(point))
                return point;
        }
        // Here every point of the team is busy or has somebody near it, and one is used all the
        // same. A null entity means that the team has no points; Respawn reports that.
        return points.empty() ? Entity() : points.back();
    }

    bool IsSpawnPointHasPlayersNearby(Entity point) {
        glm::vec3 position = PositionOf(point);
        for (auto [character, hp, collider] :
             Entities().Each<const HpData, const PhysicsCollider, With<CharacterTag>>()) {
            // The dead don't keep a point occupied.
            if (!HpDataUtils::IsAlive(hp)) continue;
            float radius = ColliderUtils::GetCapsuleRadius(collider);
            if (radius == 0) Log::Error("Radius of player collider is 0!");
            glm::vec3 way = PositionOf(character) - position;
            // Two capsules of this radius would touch at twice the radius: with 0.5, anyone nearer
            // than 1 blocks the point. Height is ignored, so a character on a floor above counts
            // as well. A radius of 0 blocks nothing.
            if (glm::length(MathUtils::OnGround(way)) < 2 * radius) return true;
        }
        return false;
    }

    void PrepareForSpawn(Entity hero, Entity player, Entity previousHero) {
        CommandBuffer& commands = CreateCommandBuffer();
        // A missing component is logged but doesn't stop the spawn; the rest is still restored.
        auto missing = [&](std::string_view what) {
            Log::Error("Spawning error: no {0} found at {1}!", what, NameOf(hero));
        };
        SetEntityEnabled(hero, true);
        if (auto* velocity = Entities().Find<PhysicsVelocity>(hero))
            *velocity = {};
        else
            missing("PhysicsVelocity");
        StandUp(hero);
        if (auto* hp = Entities().Find<HpData>(hero)) {
            hp->Hp = hp->MaxHp;
            HpDataUtils::ClearBuffers(Entities(), *hp);
        } else {
            missing("HpData");
        }
        Entities().SetEnabled<ActiveHeroTag>(hero, true);
        if (auto* speed = Entities().Find<BuffableHeroSpeedData>(hero)) {
            speed->RunBuffableSpeedData.ResetBuff();
            speed->AimBuffableSpeedData.ResetBuff();
        } else {
            missing("BuffableHeroSpeedData");
        }
        ResetAbilities(commands, hero, player, previousHero);
        SwitchOnExplosions(hero);
        ResetRagdoll(commands, hero, previousHero);
        ActionUtils::UnblockActionsUsageForced(Entities(), hero);
        if (auto* animation = Entities().Find<AnimationDynamicData>(hero)) animation->IsResetRequested = true;
        ColliderUtils::TryApplyDefaultCollisionFilter(Entities(), hero);
        // Both tags go through the command buffer, unlike the direct writes above, so they aren't
        // taken off at this very line.
        commands.Remove<IncapacitatedTag>(hero);
        commands.Remove<AimIgnoreTag>(hero);
    }

    void StandUp(Entity hero) {
        auto* state = Entities().Find<BodyStateData>(hero);
        // A hero without body state has nothing to stand up from.
        if (!state) return;
        // A hero that comes back before it has fallen must not fall any more.
        if (!BodyStateUtils::TryStandUp(*state, false) && state->TargetState == EBodyState::Ragdoll)
            BodyStateUtils::SwitchState(*state, EBodyState::Default, false);
        // Set at once, without waiting for the stand-up system, which would otherwise keep moving
        // the hero to its ragdoll in a gradual stand-up.
        state->IsCapsuleEnabled = true;
    }

    void ResetAbilities(CommandBuffer& commands, Entity hero, Entity player, Entity previousHero) {
        // Disabled abilities are included because the loop itself switches off those of a hero
        // that was swapped out; they have to be found when he returns.
        for (auto [ability, data, owner, cooldown] :
             Entities()
                 .Each<const AbilityImmutableData, const OwnerCharacterImmutableData, AbilityCooldownData,
                       IncludeDisabled>()) {
            if (owner.Entity != hero) {
                // Reached only for abilities of other heroes, so a player who keeps his hero
                // doesn't have its abilities switched off here.
                if (owner.Entity == previousHero) SetEntityEnabled(ability, false);
                continue;
            }
            SetEntityEnabled(ability, true);
            if (data.IsActiveOnRespawn)
                commands.Add(ability, ActiveAbilityData{Entities().Get<NetworkData>(player).Id});
            else
                commands.Remove<ActiveAbilityData>(ability);
            cooldown.RemainTime = 0;
            // The same hero keeps its charge.
            auto* ultimate = Entities().Find<UltimateAbilityDynamicData>(ability);
            // After a change of hero the charge starts from zero.
            if (ultimate && hero != previousHero) ultimate->ChargeProgress = 0;
            auto* stacks = Entities().Find<StackImmutableData>(ability);
            auto* stacksLeft = Entities().Find<StackDynamicData>(ability);
            // Stacks are refilled to their full count, and the other fields of the record return
            // to their initial values.
            if (stacks && stacksLeft) *stacksLeft = {.CurrentStackCount = stacks->StackCount};
            commands.Add<ActualizeCharacterAbilitiesRequest>(hero);
        }
    }

    /// Those of his player's last hero stay on, since his mines still lie there.
    void SwitchOnExplosions(Entity hero) {
        for (auto [explosion, owner] :
             Entities()
                 .Each<const OwnerCharacterImmutableData, With<ExplosionImmutableData>, IncludeDisabled>()) {
            // Nothing is switched off here; explosions of other heroes are left as they are.
            if (owner.Entity == hero) SetEntityEnabled(explosion, true);
        }
    }

    void ResetRagdoll(CommandBuffer& commands, Entity hero, Entity previousHero) {
        // The ragdoll is looked up by the previous hero, as that is the one that may have fallen.
        auto* ragdoll = Entities().Find<RagdollEntityData>(previousHero);
        if (!ragdoll) return;
        auto& parts = Entities().Get<RagdollChildEntityData>(ragdoll->Entity);
        RagdollUtils::SetIncapacitated(Entities(), commands, parts, false);
        // After a change of hero the old ragdoll is put away here. If the same hero returns, that
        // is left to CharacterStandUpSystem, which disables the ragdoll as the hero gets up.
        if (hero != previousHero) SetEnabled(ragdoll->Entity, parts, false);
    }

    std::string NameOf(Entity entity) const { return EntityUtils::GetDebugName(Entities(), entity); }
};
REGISTER_SYSTEM(RespawnSystem);

} // namespace Quarvel::Gameplay::Core::Logic
