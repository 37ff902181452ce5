/*
 * Turns the physics collision events of an update into damage, knockdowns, effects and a handover
 * of credit. The events are walked three times, and damage comes first, so a hit is credited to
 * whoever stood behind the hitter before this round of handovers. A pair is judged in both
 * directions, each body once as receiver and once as hitter. What a hitter has dealt is saved with
 * the receiver's material data, and later hits of the same pair are measured against those
 * records. The lasting state lives in components; the two members serve a single update.
 */
#include "foundation/contracts/team_helper.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/combat/invincibility.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/collision_damage.h"
#include "simulation/physics/effects.h"
#include "simulation/physics/velocity_change.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Bodies that hit something hurt it, show it and take their credit with them.
class CollisionDamageSystem : public QuarvelSystemBase {
    // Shared by all events and both bodies of an update. An effect that finds the budget used up
    // does not start its timeout, so it may play at the next collision.
    static constexpr int MAX_EFFECTS_IN_FRAME = 4;

    void OnCreate() override {
        RequireForUpdate<With<IncomingCollisionReactionMaterialData, PhysicsVelocity>>();
    }

    void OnUpdate() override {
        // Read once, so that records, credit and effect timeouts of one update are all compared
        // with the same moment.
        _now = World().Time.ElapsedTime;
        _effectsLeft = MAX_EFFECTS_IN_FRAME;
        for (const CollisionEvent& event : Physics().CollisionEvents())
            DealDamage(event);
        for (const CollisionEvent& event : Physics().CollisionEvents())
            ShowEffects(event);
        // Last: a body that gets its credit by a hit deals damage in that name only from the next one on.
        for (const CollisionEvent& event : Physics().CollisionEvents())
            TransferAffection(event.EntityA, event.EntityB);
    }

    // Damage

    void DealDamage(const CollisionEvent& event) {
        Entity a = event.EntityA, b = event.EntityB;
        // One disabled body voids the event for both directions.
        if (!IsEntityEnabled(a) || !IsEntityEnabled(b)) return;
        // The directions are independent. Two moving crates can hurt each other, while a wall
        // without PhysicsVelocity can be hurt by a crate but never hurts it.
        if (MayHit(b) && CanReceive(a)) TryAddCollisionDamage(a, b, event.EstimatedImpulse);
        if (MayHit(a) && CanReceive(b)) TryAddCollisionDamage(b, a, event.EstimatedImpulse);
    }

    bool IsCharacter(Entity entity) const { return Entities().Has<CharacterTag>(entity); }

    /// Characters hurt nobody by running into him.
    bool MayHit(Entity hitter) const {
        return Entities().Has<PhysicsVelocity>(hitter) && !IsCharacter(hitter);
    }

    /// Characters only while they stand.
    bool CanReceive(Entity receiver) const {
        // TryAddCollisionDamage fetches the material with Get and no further check, so this test
        // has to come first.
        if (!Entities().Has<IncomingCollisionReactionMaterialData>(receiver) ||
            !Entities().Has<HpData>(receiver))
            return false;
        if (!IsCharacter(receiver)) return true;
        auto* invincibility = Entities().Find<InvincibilityData>(receiver);
        // Only both flags together stop the hit here. With one of them it goes on, because a hit
        // can end in damage as well as in a fall.
        if (invincibility && invincibility->NoDamage && invincibility->NoFall) return false;
        auto* state = Entities().Find<BodyStateData>(receiver);
        // A character without BodyStateData counts as not standing and receives nothing.
        return state && state->CurrentState == EBodyState::Default;
    }

    /// A hit, and in whose name.
    struct CollisionHit {
        // Already changed by the affection of the hitter, so it can differ from the result of
        // CalculateDamage.
        int Value = 0;
        bool IsAlly = false;
        // Empty, like the ability, when the hitter has no valid affector.
        Entity Dealer;
        Entity Ability;
    };

    // Checks the records, prices the hit, finds its author and then applies it. Saving 0 records
    // the contact without using up any of the damage the hitter may still deal. The exits without
    // a save leave no record of this hit at all.
    void TryAddCollisionDamage(Entity receiver, Entity hitter, float impulse) {
        auto& material = Entities().Get<IncomingCollisionReactionMaterialData>(receiver);
        auto save = [&](int value) {
            CollisionDamageUtils::SaveDamageData(Entities(), material, {hitter, value, _now});
        };
        // A contact that is already on record is noted again with 0 and priced no second time.
        if (CollisionDamageUtils::HasContactWithEntity(Entities(), material, hitter, _now)) return save(0);
        auto damage = CalculateDamage(material, receiver, hitter, impulse);
        if (!damage) return;
        CollisionHit hit = Credit(receiver, hitter, *damage);
        bool isCharacter = IsCharacter(receiver);
        // Only characters are spared by allies; an object with health is still hurt by an allied
        // hitter.
        if (hit.IsAlly && isCharacter) return;

        auto* knockback = isCharacter ? Entities().Find<CollisionKnockbackData>(receiver) : nullptr;
        auto* forced = Entities().Find<ForceCollisionKnockdownData>(hitter);
        // Stands before the minimum check on purpose: with a forcing hitter a hit of 1 is enough,
        // even when MinCollisionDamage is 5. The time comes from the hitter here, not from the
        // curve of the receiver.
        if (knockback && forced && hit.Value >= 1) {
            KnockdownHero(receiver, forced->KnockdownTime);
            return AddDamage(receiver, hit);
        }
        // The minimum is a threshold and is not subtracted: with 5, a hit of 5 does nothing and a
        // hit of 6 deals 6.
        if (hit.Value <= material.MinCollisionDamage) return save(0);
        save(hit.Value);
        AddDamage(receiver, hit);
        // The curve turns damage into seconds of lying down. Damage equal to MinKnockbackDamage is
        // enough.
        if (knockback && static_cast<float>(hit.Value) >= knockback->MinKnockbackDamage)
            KnockdownHero(receiver, knockback->DamageKnockbackCurve.Evaluate(static_cast<float>(hit.Value)));
    }

    /// Nothing when the hitter has dealt already all that a body of its mass can.
    std::optional<int> CalculateDamage(const IncomingCollisionReactionMaterialData& material, Entity receiver,
                                       Entity hitter, float impulse) {
        float inverseMass = InverseMass(hitter);
        // The curve is read by mass: an inverse mass of 0.05 is looked up as 20. Bodies that
        // cannot be moved, or have no PhysicsMass, are looked up as 0.
        float cap = material.MassDamageCurve.Evaluate(inverseMass > 0 ? 1 / inverseMass : 0);
        int dealt = CollisionDamageUtils::GetTotalDamageFromEntity(Entities(), material, hitter, _now);
        float rest = cap - static_cast<float>(dealt);
        // Empty and not 0, so that the caller stops without saving. With a cap of 50 and 30 dealt,
        // 20 are left; with 50 dealt the hit ends here.
        if (rest <= 0) return {};

        // Impulse times the sum of the inverse masses is the change of relative speed: 100 * (0.05
        // + 0.02) = 7.
        float speed = impulse * (inverseMass + InverseMass(receiver));
        auto* before = Entities().Find<InitialVelocity>(hitter);
        // Against characters the full length of the hitter's InitialVelocity replaces the
        // estimate, whatever the angle of the hit.
        if (before && IsCharacter(receiver)) speed = glm::length(before->Value);
        auto* outgoing = Entities().Find<OutgoingCollisionReactionMaterialData>(hitter);
        // The cap is also the base amount. Cap 50, multiplier 1 and curve values 0.8 and 0.5 give
        // 20; a multiplier above 1 can go over the cap, which the next step cuts back.
        float damage = (outgoing ? outgoing->DamageMultiplier : 1) * cap *
                       material.VelocityMultCurve.Evaluate(speed) *
                       material.ImpulseMultCurve.Evaluate(impulse);
        // Written as a negation so that NaN is caught too: it fails every comparison and becomes
        // the rest instead of reaching ToInt.
        if (!(damage <= rest)) damage = rest;
        return Math::ToInt(Math::Max(damage, 0));
    }

    float InverseMass(Entity body) const {
        auto* mass = Entities().Find<PhysicsMass>(body);
        // Without PhysicsMass a body counts as immovable and adds nothing to the estimated speed.
        return mass ? mass->InverseMass : 0;
    }

    /// Whoever set the hitter in motion last is behind the hit; nobody, when that was too long ago.
    CollisionHit Credit(Entity receiver, Entity hitter, int damage) const {
        Team team = TeamUtils::GetTeam(Entities(), receiver);
        auto* affection = Entities().Find<AffectionData>(hitter);
        // With no valid affector the team of the hitter itself decides about allies, and the
        // damage stays unmodified.
        if (!affection || !AffectionUtils::HasValidAffector(*affection, _now))
            return {damage, TeamHelper::IsAlly(team, TeamUtils::GetTeam(Entities(), hitter)), {}, {}};
        // CanKnockdownAlllies clears the flag, so TryAddCollisionDamage does not spare allied
        // characters from this hit.
        bool isAlly = !affection->CanKnockdownAlllies &&
                      TeamHelper::IsAlly(team, TeamUtils::GetTeam(Entities(), affection->Affector));
        return {AffectionUtils::ModifyDamage(*affection, damage), isAlly, affection->Affector,
                affection->AffectorAbility};
    }

    void AddDamage(Entity receiver, const CollisionHit& hit) {
        HpDataUtils::AddDamage(Entities(), receiver, hit.Dealer, hit.Ability, Damage(hit.Value),
                               ImpactSource::PhysicsCollision);
    }

    void KnockdownHero(Entity hero, float seconds) {
        // A curve may give 0 or less for a hit; the hero then stays on his feet but keeps the
        // damage.
        if (seconds > 0) BodyStateUtils::TryFall(Entities(), hero, seconds);
    }

    // Effects

    void ShowEffects(const CollisionEvent& event) {
        auto isLiving = [&](Entity body) {
            return IsCharacter(body) || Entities().Has<RagdollPartData>(body);
        };
        // One character or ragdoll part silences the effects of both bodies.
        if (isLiving(event.EntityA) || isLiving(event.EntityB)) return;
        // One body with InitialVelocity is enough. The other is then treated as standing still and
        // gets past the speed check only if its MinVelocitySq is not above 0.
        if (!Entities().Has<InitialVelocity>(event.EntityA) &&
            !Entities().Has<InitialVelocity>(event.EntityB))
            return;
        ShowCollisionEffect(event.EntityA, event);
        ShowCollisionEffect(event.EntityB, event);
    }

    void ShowCollisionEffect(Entity body, const CollisionEvent& event) {
        auto* effect = Entities().Find<CollisionEffectData>(body);
        if (!effect || effect->NextUseTime > _now) return;
        auto* before = Entities().Find<InitialVelocity>(body);
        glm::vec3 velocity = before ? before->Value : glm::vec3(0);
        // Compared as a square to save the root: a minimum speed of 3 is stored as 9.
        float square = glm::dot(velocity, velocity);
        if (square < effect->MinVelocitySq) return;
        glm::vec3 direction = MathUtils::Normalize(velocity);
        // The sign of the normal depends on which body it points to, hence the absolute value. It
        // is 1 for a head-on hit and 0 for a grazing one; a threshold of 0.5 allows up to 60
        // degrees off the normal.
        if (effect->VelocityToNormalDotThreshold > std::abs(glm::dot(direction, event.Normal))) return;
        if (_effectsLeft < 1) return;
        // Budget and timeout are touched only after the checks, so a rejected effect costs
        // neither.
        _effectsLeft--;
        effect->NextUseTime = _now + effect->Timeout;
        EffectDataUtils::PlayWorldEffect(CreateCommandBuffer(), body,
                                         {{effect->EffectId, 0}, event.Points.front(), Math::Identity});
    }

    // Credit

    void TransferAffection(Entity a, Entity b) {
        // Credit passes only between bodies that can move; a wall neither takes it nor hands it
        // on.
        if (!Entities().Has<PhysicsVelocity>(a) || !Entities().Has<PhysicsVelocity>(b)) return;
        auto findValid = [&](Entity body) {
            auto* affection = Entities().Find<AffectionData>(body);
            return affection && AffectionUtils::HasValidAffector(*affection, _now) ? affection : nullptr;
        };
        auto *fromA = findValid(a), *fromB = findValid(b);
        // Both or neither have a valid affector: two authors keep their own bodies, and without
        // any there is nothing to pass on.
        if (!fromA == !fromB) return;
        const AffectionData& from = fromA ? *fromA : *fromB;
        // Validity is looked up anew for each event, so credit can travel along a chain of
        // touching bodies within one update if the events come in that order.
        AffectionUtils::TrySetAffector(Entities(), fromA ? b : a, from.Affector, from.AffectorAbility, _now,
                                       0, true);
    }

    double _now = 0;
    int _effectsLeft = 0;
};
REGISTER_SYSTEM(CollisionDamageSystem);

} // namespace Quarvel::Gameplay::Core::Logic
