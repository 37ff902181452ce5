// How a body takes and deals impacts, as authored for many bodies at once or for a single one.
#pragma once

#include "engine/math/curve.h"
#include "engine/scenes/assets.h"
#include "simulation/physics/impact_reaction.h"

namespace Quarvel::Gameplay::Core::Logic {

/// See IncomingCollisionReactionMaterialData.
struct CollisionIncomingImpactSettings {
    static Curve Line() { return {{{0, 0, 1, 1}, {1, 1, 1, 1}}}; }

    double DamageWindowDuration = 0.5;
    int MinCollisionDamage = 1;
    Curve MassDamageCurve = Line();
    Curve VelocityMultCurve = Line();
    Curve ImpulseMultCurve = Line();
    FIELDS(CollisionIncomingImpactSettings, DamageWindowDuration, MinCollisionDamage, MassDamageCurve,
           VelocityMultCurve, ImpulseMultCurve);
};
/// The least and the greatest key above 0, as the lobby shows them; both are 0 when there is none.
inline std::pair<float, float> GetPositiveKeyRange(const Curve& curve) {
    std::pair<float, float> range(0, 0);
    for (const CurveKey& key : curve.Keys) {
        if (key.Value <= 0) continue;
        range = {range.first > 0 ? std::min(range.first, key.Value) : key.Value,
                 std::max(range.second, key.Value)};
    }
    return range;
}
class CollisionDamagePreset : public Asset {
public:
    CollisionIncomingImpactSettings Settings;
    FIELDS(CollisionDamagePreset, Settings);
};

struct CustomPhysicsMaterialSettings {
    struct CollisionOutgoingImpactSettings {
        float DamageMultiplier = 1;
        FIELDS(CollisionOutgoingImpactSettings, DamageMultiplier);
    };

    std::vector<ImpactReactionMaterialData> ImpactSettingsArray;
    bool CanReceiveCollisionDamage = false;
    Ref<CollisionDamagePreset> IncomingCollisionDamagePreset;
    bool UseOutgoingCollisionDamageModifiers = false;
    CollisionOutgoingImpactSettings OutgoingCollisionSettings;
    FIELDS(CustomPhysicsMaterialSettings, ImpactSettingsArray, CanReceiveCollisionDamage,
           IncomingCollisionDamagePreset, UseOutgoingCollisionDamageModifiers, OutgoingCollisionSettings);
};
class CustomPhysicsMaterialPreset : public Asset {
public:
    CustomPhysicsMaterialSettings Settings;
    FIELDS(CustomPhysicsMaterialPreset, Settings);
};

} // namespace Quarvel::Gameplay::Core::Logic
