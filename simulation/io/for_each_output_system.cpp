/*
 * Copies many small pieces of state into output components, each by a method with its own query.
 * Lasting state, such as durations, targets or invincibility, is set again in every update.
 * Events, such as explosions, hits and shots, are used up when sent: a buffer is emptied, a
 * component switched off or a flag lowered. The methods hand nothing to each other.
 */
#include "simulation/basics/controls.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/aim_data.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/combat/invincibility.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/combat/weapon_data.h"
#include "simulation/framework/output_system.h"
#include "simulation/io/team_heroes.h"
#include "simulation/movement/kinetic_attractor.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/consumable_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/weapons/melee_weapon_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// What doesn't fill a system of its own.
class ForEachOutputSystem : public OutputSystem {
    void OnUpdate() override {
        ShowExplosions();
        ShowDurations();
        ShowConsumables();
        ShowControlledHeroes();
        ShowRagdolls();
        ShowTakenHeroes();
        ShowWeaponTargets();
        ShowAttractedBodies();
        ShowMeleeWeapons();
        ShowShots();
        ShowInvincibility();
    }

    void ShowExplosions() {
        for (auto [explosion, trigger] :
             Entities().Each<const ExplosionNetworkTrigger, With<NetworkData>, IncludeDisabled>()) {
            Output<IExplosionOutputComponent>(explosion).Set<"ExplosionPosition">(trigger.Position);
            // Switched off rather than removed, so it stays on the entity and can be switched on
            // for the next explosion. Left on, it would send the same position in every update.
            Entities().SetEnabled<ExplosionNetworkTrigger>(explosion, false);
        }
    }

    void ShowDurations() {
        for (auto [entity, duration] : Entities().Each<const DurationData, With<NetworkData>>()) {
            auto& output = Output<IDurationOutputComponent>(entity);
            output.Set<"TotalDuration">(duration.TotalDuration);
            output.Set<"RemainingDuration">(duration.RemainingDuration);
        }
    }

    void ShowConsumables() {
        for (auto [consumable, data, triggers] :
             Entities()
                 .Each<const ConsumableDynamicData, Buffer<ConsumableStateTrigger>, With<NetworkData>>()) {
            // The state travels only together with a trigger. If it changes without one, nothing
            // is sent until the next trigger arrives.
            if (triggers.empty()) continue;
            auto& output = Output<IConsumableStateOutputComponent>(consumable);
            output.Set<"State">(data.CurrentState);
            for (const ConsumableStateTrigger& trigger : triggers)
                output.Set<"StateTrigger">(trigger.Value);
            triggers.clear();
        }
    }

    void ShowControlledHeroes() {
        for (auto [player, controls] : Entities().Each<ControllableEntityData, With<NetworkData>>()) {
            // Reads the flag and lowers it in one go, so a change of hero is sent once and not
            // again until the flag is raised. This is why the component isn't fetched as const.
            if (!std::exchange(controls.SynchronizationFlag, false)) continue;
            int hero = NetworkDataUtils::TryGetNetworkId(Entities(), controls.Entity);
            Output<ICurrentHeroOutputComponent>(player).Set<"HeroNetworkId">(hero);
        }
        for (auto [hero, controls] : Entities().Each<const ControlledHeroData, With<HeroImmutableData>>()) {
            // The player's id itself addresses the output here, so ids of 0 and below are left
            // out.
            if (controls.PlayerNetworkId > 0)
                Output<ICameraHeightOutputComponent>(controls.PlayerNetworkId).Set<"HeightMultiplier">(1);
        }
    }

    /// The main part lies where the hero is shown anyway.
    void ShowRagdolls() {
        for (auto [ragdoll, parts] :
             Entities()
                 .Each<const RagdollChildEntityData,
                       With<RagdollImmutableData, NetworkData, SyncEnabledStateTag>>()) {
            auto& bones = Output<IRagdollOutputComponent>(ragdoll).Get<"Bones">();
            for (const BodyPartData& part : parts) {
                // The slot of the main part is not written here. The other parts are placed by
                // their SyncId, not by their position in the list, so skipping one doesn't shift
                // the rest.
                if (part.IsMainPart) continue;
                bones.SetValue(part.SyncId, QuarTransformAspect(Entities(), part.Entity).WorldRotation());
            }
        }
    }

    /// To those who are choosing a hero.
    void ShowTakenHeroes() {
        // Collected once for all teams, before the loop, and then looked up by the team of each
        // player.
        auto taken = GetTakenHeroes(Entities());
        for (auto [player, team] :
             Entities().Each<const TeamData, With<NetworkData, PlayerData, RespawnData>>()) {
            std::vector<int> ids;
            for (Entity hero : taken[team.Team])
                ids.push_back(Entities().Get<NetworkData>(hero).Id);
            // The whole list is set every time, even when it is empty, so heroes that have become
            // free drop out of it.
            Output<IAvailableHeroOutputComponent>(player).Set<"UsedHeroNetworkIds">(ids);
        }
    }

    /// Only blows hit several at once.
    void ShowWeaponTargets() {
        for (auto [weapon, aim, owner] : Entities()
                                             .Each<const AimLogicData, const OwnerCharacterImmutableData,
                                                   With<ActiveAbilityData>, IncludeDisabled>()) {
            // With three targets, a melee weapon has a limit of 3, another weapon one of 1, and a
            // disabled weapon one of 0.
            std::size_t limit = Entities().Has<MeleeWeaponDynamicData>(weapon) ? aim.Targets.size() : 1;
            // Disabled weapons are kept in the query for this: their owner gets a list cut to
            // nothing instead of keeping the targets he was last shown.
            if (Entities().IsDisabled(weapon)) limit = 0;
            Output<ICurrentTargetsOutputComponent>(owner.Entity)
                .Set<"TargetNetworkIds">(TargetNetworkIds(aim.Targets, limit));
        }
    }

    void ShowAttractedBodies() {
        for (auto [ability, data] :
             Entities()
                 .Each<const KineticAttractorAbilityDynamicData, With<NetworkData>, IncludeDisabled>()) {
            auto& output = Output<IKineticAttractorOutputComponent>(ability);
            output.Set<"HasHero">(data.HasHero);
            // As with weapons, a disabled ability is still visited so that its targets vanish from
            // the output. HasHero is passed on as it stands in either case.
            std::size_t limit = Entities().IsDisabled(ability) ? 0 : data.Targets.size();
            output.Set<"TargetNetworkIds">(TargetNetworkIds(data.Targets, limit));
        }
    }

    void ShowMeleeWeapons() {
        // Every buffered state is set in its order, not just the last one.
        for (auto [weapon, states] : Entities().Each<Buffer<MeleeStateData>, With<NetworkData>>()) {
            for (const MeleeStateData& state : states)
                Output<IMeleeWeaponOutputComponent>(weapon).Set<"CurrentState">(
                    static_cast<int>(state.State));
            states.clear();
        }
        // A loop of its own, since a weapon may have one of the two buffers without the other.
        for (auto [weapon, hits] : Entities().Each<Buffer<MeleeHitBufferOutput>, With<NetworkData>>()) {
            for (const MeleeHitBufferOutput& hit : hits)
                Output<IHitOutputComponent>(weapon).Set<"Position">(hit.HitPosition);
            hits.clear();
        }
    }

    /// Shots of nobody wait until the weapon has an owner.
    void ShowShots() {
        for (auto [weapon, aim, shots] :
             Entities()
                 .Each<const AimLogicData, Buffer<BulletsBufferOutput>,
                       With<WeaponOutputData, ActiveAbilityData, SyncBulletShotsTag>>()) {
            // Leaving before the buffer is cleared is what keeps the shots. Once there is an
            // attacker, they all go out together, on his output and not on that of the weapon.
            if (!aim.AttackerCharacter) continue;
            for (const BulletsBufferOutput& bullet : shots)
                Output<IWeaponFireOutputComponent>(aim.AttackerCharacter).Set<"Shot">(bullet.Shot);
            shots.clear();
        }
    }

    void ShowInvincibility() {
        // Set for protected and unprotected heroes alike, so the end of the protection is shown as
        // well as its start.
        for (auto [hero] : Entities().Each<With<HeroImmutableData, NetworkData>>()) {
            Output<IInvincibleOutputComponent>(hero).Set<"NoDamage">(
                InvincibilityDataUtils::IsDamageInvincible(Entities(), hero));
        }
    }
};
REGISTER_SYSTEM(ForEachOutputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
