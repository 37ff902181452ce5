// These hook into the simulation of the bodies, each step anew.
#include "foundation/contracts/team_helper.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/ownership.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/physics/contact_rules.h"
#include "simulation/shared/consumable_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Lets consumables fly through the bodies that they are to ignore.
class ConsumableCollisionModificationSystem : public QuarvelSystemBase {
    void OnCreate() override { RequireForUpdate<With<ConsumableImmutableData, IgnoreCollisionData>>(); }

    void OnUpdate() override {
        // True keeps the collision of a pair, false lets the two bodies pass through each other.
        Physics().PairFilters.push_back([this](Entity a, Entity b) {
            // The tag on either body outranks the rules: the pair collides even where a rule would
            // ignore it.
            if (Entities().Has<ConsumableCollisionModificationIgnoreTag>(a) ||
                Entities().Has<ConsumableCollisionModificationIgnoreTag>(b))
                return true;
            // The rules may sit on either side of the pair, so both orders are tried. Where both
            // bodies have rules, those of a decide alone.
            if (HasRules(a)) return !IsIgnored(a, b);
            return !HasRules(b) || !IsIgnored(b, a);
        });
    }

    // IsIgnored fetches the rules without a check, so this has to be asked first. Rules on an
    // entity that is no consumable don't count.
    bool HasRules(Entity entity) const {
        return Entities().Has<IgnoreCollisionData>(entity) && Entities().Has<ConsumableImmutableData>(entity);
    }

    bool IsIgnored(Entity consumable, Entity other) const {
        auto* type = Entities().Find<EntityTypeData>(other);
        // Without a type no rule can match, and the pair collides.
        if (!type) return false;
        auto& rules = Entities().Get<IgnoreCollisionData>(consumable).Settings;
        return std::any_of(rules.begin(), rules.end(), [&](const IgnoreSettings& rule) {
            return HasAny(rule.AffectedEntities, type->Value) &&
                   IsRelated(rule.IgnoringType, consumable, other);
        });
    }

    // The flags are alternatives, tried from the one that needs least: the owner needs no team,
    // TeamUnknown only the other's team, ally and enemy both teams. With None, nothing is related.
    bool IsRelated(EEntityRelations relations, Entity consumable, Entity other) const {
        auto* owner = Entities().Find<OwnerCharacterDynamicData>(consumable);
        if (HasAny(relations, EEntityRelations::Owner) && owner && owner->Entity == other) return true;
        auto* myTeam = Entities().Find<TeamData>(consumable);
        auto* otherTeam = Entities().Find<TeamData>(other);
        if (!otherTeam) return false;
        if (HasAny(relations, EEntityRelations::TeamUnknown) && otherTeam->Team == Team::Unknown) return true;
        if (!myTeam) return false;
        return (HasAny(relations, EEntityRelations::TeamAlly) &&
                TeamHelper::IsAlly(myTeam->Team, otherTeam->Team)) ||
               (HasAny(relations, EEntityRelations::TeamEnemy) &&
                TeamHelper::IsEnemy(myTeam->Team, otherTeam->Team));
    }
};
REGISTER_SYSTEM(ConsumableCollisionModificationSystem);

/// Asks for the factors on the inertia where a body wants to change them.
class ContactFlagsSystem : public QuarvelSystemBase {
    static constexpr auto FLAGS_TO_CHECK =
        JacobianModificationOptions::ModifyInertia | JacobianModificationOptions::ModifyOtherInertia;

    void OnCreate() override { RequireForUpdate<With<JacobianModificationData>>(); }

    void OnUpdate() override {
        // One body with either option is enough for the whole contact. This only switches the
        // factors on; their values are set in ContactsSystem.
        Physics().ContactModifiers.push_back([this](SolverContact& contact) {
            for (Entity body : {contact.EntityA, contact.EntityB}) {
                auto* data = Entities().Find<JacobianModificationData>(body);
                if (data && HasAny(data->Options, FLAGS_TO_CHECK)) contact.UseInertiaFactors = true;
            }
        });
    }
};
REGISTER_SYSTEM(ContactFlagsSystem);

/// Softens the contacts of bodies that want it.
class ContactsSystem : public QuarvelSystemBase {
    void OnCreate() override { RequireForUpdate<With<JacobianModificationData>>(); }

    void OnUpdate() override {
        Physics().ContactModifiers.push_back([this](SolverContact& contact) {
            auto* a = Entities().Find<JacobianModificationData>(contact.EntityA);
            auto* b = Entities().Find<JacobianModificationData>(contact.EntityB);
            // Two modified bodies leave the contact as it is unless at least one of them has
            // Experimental_ApplyOnDoubleModified, since Combine joins the options of both. A
            // single modified body needs no such option.
            if (a && b) {
                JacobianModificationData both = Combine(*a, *b);
                if (HasAny(both.Options, JacobianModificationOptions::Experimental_ApplyOnDoubleModified))
                    Modify(contact, both);
            } else if (a || b) {
                Modify(contact, a ? *a : *b);
            }
        });
    }

    // Takes the lower value of each pair, so the order of the bodies doesn't matter: multipliers
    // of 0.5 and 0.8 give 0.5, not their product of 0.4. A field left at its default of 0
    // therefore wins over a positive one.
    static JacobianModificationData Combine(const JacobianModificationData& a,
                                            const JacobianModificationData& b) {
        return {a.Options | b.Options, Math::Min(a.EffectiveMassMultiplier, b.EffectiveMassMultiplier),
                Math::Min(a.VelocityToReachMultiplier, b.VelocityToReachMultiplier),
                Math::Min(a.InverseInertiaFactor, b.InverseInertiaFactor)};
    }

    static void Modify(SolverContact& contact, const JacobianModificationData& data) {
        using enum JacobianModificationOptions;
        for (SolverContact::Point& point : contact.Points) {
            // Only points with a negative velocity to reach are passed over; at exactly 0 the
            // effective mass is still scaled.
            if (HasAny(data.Options, ModifyOnlyDepenetration) && point.VelocityToReach < 0) continue;
            // Both multipliers default to 0, so data that sets nothing but an inertia option also
            // takes the effective mass away. A multiplier of 1 changes nothing.
            point.EffectiveMass *= data.EffectiveMassMultiplier;
            point.VelocityToReach *= data.VelocityToReachMultiplier;
        }
        // The inertia factors belong to the contact as a whole and are set even when the loop has
        // passed over its points.
        if (HasAny(data.Options, ModifyInertia)) contact.InverseInertiaFactorA = data.InverseInertiaFactor;
        if (HasAny(data.Options, ModifyOtherInertia))
            contact.InverseInertiaFactorB = data.InverseInertiaFactor;
    }
};
REGISTER_SYSTEM(ContactsSystem);

} // namespace Quarvel::Gameplay::Core::Logic
