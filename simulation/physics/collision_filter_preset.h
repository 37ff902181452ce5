// Collision filters that content gives names to: what a ray may hit, what an explosion reaches.
#pragma once

#include "engine/physics/physics_authoring.h"

namespace Quarvel::Gameplay::Core::Logic {

using namespace Engine;

class CollisionFilterPreset : public Asset {
public:
    struct CollisionFilterSettings {
        PhysicsCategories BelongsTo = PhysicsCategories::Nothing;
        PhysicsCategories CollidesWith = PhysicsCategories::Nothing;
        int GroupIndex = 0;
        FIELDS(CollisionFilterSettings, BelongsTo, CollidesWith, GroupIndex);

        CollisionFilter ToCollisionFilter() const;
    };

    CollisionFilterSettings Settings;
    FIELDS(CollisionFilterPreset, FIELD_AS(Settings, "_settings"));
};

/// A body that gets another filter in the first step.
struct CollisionFilterInitializationData {
    CollisionFilter Filter;
};

// What no preset means depends on who asks.
namespace CollisionFilterUtils {

/// Everything.
CollisionFilter ToCollisionFilterOrDefault(const Ref<CollisionFilterPreset>& preset);
/// Nothing.
CollisionFilter ToCollisionFilterOrZero(const Ref<CollisionFilterPreset>& preset);

} // namespace CollisionFilterUtils

} // namespace Quarvel::Gameplay::Core::Logic
