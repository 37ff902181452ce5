// What heroes do by their abilities of moving themselves and other things. The views ask the hero, not the
// ability.
#include "engine/physics/body.h"
#include "simulation/abilities/telekinesis_data.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/body_state.h"
#include "simulation/io/output_system.h"
#include "simulation/movement/blink_data.h"
#include "simulation/movement/invisible_ability_data.h"
#include "simulation/movement/kinetic_pull_data.h"
#include "simulation/movement/kinetic_saturation_data.h"
#include "simulation/movement/turn_to_ball_data.h"
#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic {

// Fills two outputs of the hero: whether the ability is on, which is set in every step, and how
// the ball moves, which is set only while there is a ball with a velocity.
class BallAbilityOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [ability, data, owner] :
             Entities()
                 .Each<const TurnToBallAbilityDynamicData, const OwnerCharacterImmutableData,
                       With<NetworkData>>()) {
            Output<IBallAbilityOutputComponent>(owner.Entity)
                .Set<"IsActivated">(Entities().Has<AbilityActivatedTag>(ability));
            // Without a ball that has a velocity the second output isn't written, so IsActivated
            // has to be set before this point.
            auto* velocity = Entities().Find<PhysicsVelocity>(data.BallEntity);
            if (!velocity) continue;
            glm::vec2 ground = MathUtils::OnGround(velocity->Linear);
            auto& output = Output<IBallAbilityParamsOutputComponent>(owner.Entity);
            // Only the length is capped, and the direction below is taken from the uncapped
            // velocity: a ball at 26 over the ground shows 20 and its true direction.
            output.Set<"Value">(std::min(glm::length(ground), 20.0f)); // the fastest that travels
            output.Set<"Direction">(MathUtils::Normalize(ground));
            output.Set<"IsGrounded">(data.IsGrounded);
        }
    }
};
REGISTER_SYSTEM(BallAbilityOutputSystem);

// Here the ability's own IsActive decides, not AbilityActivatedTag as with the ball. The query
// doesn't ask for NetworkData on the ability either, as what is written belongs to the hero.
class BlinkAbilityOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [ability, data, owner] :
             Entities().Each<const BlinkAbilityDynamicData, const OwnerCharacterImmutableData>())
            Output<IBlinkAbilityOutputComponent>(owner.Entity).Set<"IsActivated">(data.IsActive);
    }
};
REGISTER_SYSTEM(BlinkAbilityOutputSystem);

// InvisibleAbilityDynamicData serves only to pick the right abilities and is never read. Whether
// the hero is shown as invisible hangs on AbilityActivatedTag alone.
class InvisibleAbilityOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [ability, owner] : Entities()
                                         .Each<const OwnerCharacterImmutableData,
                                               With<TeamData, NetworkData, InvisibleAbilityDynamicData>>()) {
            Output<IEnableInvisibleOutputComponent>(owner.Entity)
                .Set<"InvisibleEnabled">(Entities().Has<AbilityActivatedTag>(ability));
        }
    }
};
REGISTER_SYSTEM(InvisibleAbilityOutputSystem);

// Writes to the same ITelekinesisOutputComponent of the hero as
// KineticSaturationTargetOutputSystem. Whoever changes one of the two must look at the other,
// since a hero may have both abilities.
class TelekinesisAbilityOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [ability, data, owner] :
             Entities()
                 .Each<const TelekinesisDynamicData, const OwnerCharacterImmutableData,
                       With<TelekinesisImmutableData, NetworkData>>()) {
            auto& output = Output<ITelekinesisOutputComponent>(owner.Entity);
            output.Set<"IsActivated">(Entities().Has<AbilityActivatedTag>(ability));
            output.Set<"TargetNetworkId">(TargetNetworkId(data.TargetEntity));
        }
    }
};
REGISTER_SYSTEM(TelekinesisAbilityOutputSystem);

/// The object that the hero is pulled to, or could be.
class KineticSaturationTargetOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [ability, aim, pull, owner] :
             Entities()
                 .Each<const KineticSaturationDynamicData, const KineticPullDynamicData,
                       const OwnerCharacterImmutableData, With<NetworkData, ActiveAbilityData>>()) {
            // A hero who lifts something by telekinesis already shows that target, and a mere aim
            // must not write over it. A pull that is under way goes first and is shown even then,
            // which also spares the search in IsLifting.
            if (!pull.IsActive && IsLifting(owner.Entity)) continue; // which shows in the same output
            // During a pull the target is the one that it began with, not what the hero happens to
            // aim at meanwhile. Without a pull the aimed object shows as a possible target.
            Entity target = pull.IsActive ? pull.TargetEntity : aim.TargetEntity;
            // Who can't act is shown without a target, even in the middle of a pull. IsActivated
            // below still follows the pull, so the two values can disagree.
            if (!BodyStateUtils::CanAct(Entities(), owner.Entity)) target = {};
            auto& output = Output<ITelekinesisOutputComponent>(owner.Entity);
            output.Set<"IsActivated">(pull.IsActive);
            output.Set<"TargetNetworkId">(NetworkDataUtils::TryGetNetworkId(Entities(), target));
        }
    }

    // Goes through all activated telekinesis abilities, as the link leads from the ability to its
    // owner and not back.
    bool IsLifting(Entity hero) {
        for (auto [ability, owner] : Entities()
                                         .Each<const OwnerCharacterImmutableData,
                                               With<TelekinesisDynamicData, AbilityActivatedTag>>()) {
            if (owner.Entity == hero) return true;
        }
        return false;
    }
};
REGISTER_SYSTEM(KineticSaturationTargetOutputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
