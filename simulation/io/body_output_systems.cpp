// Where bodies are and in which state. What is switched off keeps what was last shown of it.
#include "engine/ecs/transform.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health_data.h"
#include "simulation/combat/soaring.h"
#include "simulation/combat/weapon_modifiers.h"
#include "simulation/framework/output_system.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Everybody's team once, and that of those who may change it in every step.
class TeamReadBufferOutputSystem : public OutputSystem {
    void InitializeInternal() override { Show<>(); }
    void OnUpdate() override { Show<With<SyncTeamTag>, IncludeDisabled>(); }

    template<class... Terms>
    void Show() {
        for (auto [entity, team] : Entities().Each<const TeamData, With<NetworkData>, Terms...>())
            Output<ITeamOutputComponent>(entity).template Set<"CurrentTeam">(team.Team);
    }
};
REGISTER_SYSTEM(TeamReadBufferOutputSystem);

/// Everything has a place from the start, switched off or not.
class TransformReadBufferOutputSystem : public OutputSystem {
    void InitializeInternal() override { Show<>(); }
    void OnUpdate() override { Show<With<EnabledStateTag>>(); }

    template<class... Terms>
    void Show() {
        for (auto [entity] : Entities().Each<With<LocalToWorld, NetworkData>, Terms..., IncludeDisabled>()) {
            if (Entities().Has<SyncPositionTag>(entity) || Entities().Has<SyncRotationTag>(entity))
                ShowPlace(entity);
        }
    }
    /// As of this step; the matrices of entities with parents are older.
    void ShowPlace(Entity entity) {
        glm::mat4 matrix = Transforms::ComputeWorldMatrix(Entities(), entity);
        auto& output = Output<ITransformOutputComponent>(entity);
        output.Set<"Position">(matrix[3]);
        output.Set<"Rotation">(Math::LookRotation(matrix[2], matrix[1]));
    }
};
REGISTER_SYSTEM(TransformReadBufferOutputSystem);

/// A hero who is in the game counts as enabled only while his own body can be touched.
class EnabledStateReadBufferOutputSystem : public OutputSystem {
    void InitializeInternal() override {
        ShowAll<SyncEnabledStateTag>();
        ShowAll<BodyStateData>();
    }
    template<class Marker>
    void ShowAll() {
        for (auto [entity] : Entities().Each<With<Marker, NetworkData>, IncludeDisabled>()) {
            bool isEnabled = !Entities().IsDisabled(entity) && Entities().IsEnabled<EnabledStateTag>(entity);
            Output<IEnabledStateOutputComponent>(entity).template Set<"IsEnabled">(isEnabled);
        }
    }

    void OnUpdate() override {
        auto& changes = Entities().GetSingleton<Buffer<SyncEnabledStateOutput>>();
        for (const SyncEnabledStateOutput& change : changes)
            Output<IEnabledStateOutputComponent>(change.NetworkId).Set<"IsEnabled">(change.Data);
        changes.clear();
        for (auto [hero, body] :
             Entities().Each<const BodyStateData, With<NetworkData, EnabledStateTag>, IncludeDisabled>())
            Output<IEnabledStateOutputComponent>(hero).Set<"IsEnabled">(body.IsCapsuleEnabled);
    }
};
REGISTER_SYSTEM(EnabledStateReadBufferOutputSystem);

class HpReadBufferOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [entity, hp] :
             Entities().Each<const HpData, With<NetworkData, EnabledStateTag>, IncludeDisabled>()) {
            auto& output = Output<IHpOutputComponent>(entity);
            output.Set<"Hp">(hp.Hp);
            output.Set<"MaxHp">(hp.MaxHp);
        }
    }
};
REGISTER_SYSTEM(HpReadBufferOutputSystem);

class GroundedReadBufferOutputSystem : public OutputSystem {
    // Ground that is so far below is none. Its shadow lies high above the picture then: no height below the
    // level can travel.
    static constexpr float NoGround = -500, OutOfSight = 63;

    void OnUpdate() override {
        for (auto [entity, ground] :
             Entities().Each<const GroundedSyncData, With<NetworkData, EnabledStateTag>, IncludeDisabled>()) {
            auto& output = Output<IGroundedOutputComponent>(entity);
            output.Set<"IsGrounded">(ground.IsGrounded);
            output.Set<"UnderlyingGroundY">(ground.UnderlyingGroundY < NoGround ? OutOfSight
                                                                                : ground.UnderlyingGroundY);
            output.Set<"UnderlyingSurfaceNormal">(ground.UnderlyingSurfaceNormal);
        }
    }
};
REGISTER_SYSTEM(GroundedReadBufferOutputSystem);

class BodyStateReadBufferOutputSystem : public OutputSystem {
    void InitializeInternal() override { Show<IncludeDisabled>(); }
    void OnUpdate() override { Show<>(); }

    template<class... Terms>
    void Show() {
        for (auto [hero, body] :
             Entities().Each<const BodyStateData, With<NetworkData, CharacterTag>, Terms...>()) {
            Output<IBodyStateOutputComponent>(hero).template Set<"CurrentBodyState">(
                {body.CurrentState, body.AutomaticSwitchSettings.Timer});
        }
    }
};
REGISTER_SYSTEM(BodyStateReadBufferOutputSystem);

/// Where the hero's weapon reaches, and how much it has changed by firing.
class AimReadBufferOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [weapon, cone, modifiers, owner] :
             Entities()
                 .Each<const AimConeData, const WeaponModifiersData, const OwnerCharacterImmutableData,
                       With<ActiveAbilityData>>()) {
            AimConeParameters aim =
                WeaponModifierUtils::GetAimData(cone.AimParameters, modifiers, cone.AimDistanceBuff);
            auto& output = Output<IAimDataChangedOutputComponent>(owner.Entity);
            output.Set<"Height">(aim.Height);
            output.Set<"TruncationRate">(aim.TruncationRate);
            output.Set<"HorizontalAngle">(aim.HorizontalAngle);
            output.Set<"VerticalAngle">(aim.VerticalAngle);
            // It travels in sixteenths. Less would arrive as nothing, and a beam be seen long after it hurts.
            const float percent = WeaponModifierUtils::GetApplyPercent(modifiers);
            Output<IWeaponModifierEnablePercentOutputComponent>(owner.Entity)
                .Set<"WeaponModifierEnablePercent">(modifiers.IsActive ? std::max(percent, 1 / 16.f)
                                                                       : percent);
        }
    }
};
REGISTER_SYSTEM(AimReadBufferOutputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
