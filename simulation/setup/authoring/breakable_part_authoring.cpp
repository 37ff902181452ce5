/*
 * Bakes a breakable object with its health, its tags and the pieces directly below it. Each piece
 * is listed twice: with its pose for breaking, and as a follower for velocity changes.
 */
#include "simulation/setup/authoring/breakable_part_authoring.h"

#include "engine/scenes/baker.h"
#include "simulation/combat/health_data.h"
#include "simulation/hazards/breakable_object_data.h"
#include "simulation/physics/velocity_change.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(BreakablePartAuthoring);

void BreakablePartAuthoring::Bake(Baker& baker) {
    baker.Use(Placement::Dynamic);
    // Without HpData when indestructible or when the maximum isn't above 0; otherwise it starts at
    // full health.
    if (!IsIndestructible && _maxHp > 0) baker.Add(HpData{.Hp = _maxHp, .MaxHp = _maxHp});
    baker.Add<BreakableObjectTag>();
    baker.Add<BaseDamageOnlyTag>();
    baker.Add<EnabledStateTag>();
    baker.Add<SyncEnabledStateTag>();
    // AddTransfer drops changes for bodies without this buffer.
    baker.AddBuffer<VelocityChangeData>();
    auto& pieces = baker.AddBuffer<BreakableObjectBrokenPart>();
    auto& followers = baker.AddBuffer<VelocityDependentEntity>();

    glm::mat4 toLocal = glm::inverse(Object().WorldMatrix());
    glm::vec3 ownAngles = Math::ToEuler(Object().Rotation());
    for (const auto& child : Object().Children()) {
        auto* piece = child->Find<BreakablePartAuthoring>();
        if (!piece) continue;
        Entity entity = baker.GetEntity(child.get());
        // Relative to this object: a piece turned by 90 about y below an object turned by 30 gets
        // 60.
        pieces.push_back({entity, piece->IsStatic, toLocal * glm::vec4(child->Position(), 1),
                          Math::ToEuler(child->Rotation()) - ownAngles});
        followers.push_back({entity});
    }
}

} // namespace Quarvel::Gameplay::Core::Logic
