#include "engine/physics/body.h"
#include "simulation/abilities/telekinesis_data.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/health.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/collision_damage.h"
#include "simulation/hazards/stray_object_data.h"
#include "simulation/physics/effects.h"
#include "simulation/shared/hero_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Loose things are knocked out of the fight sooner or later. Those that lie somewhere else for a while come
/// back to their places, when nobody stands at either end.
class StrayObjectSystem : public QuarvelSystemBase {
    static constexpr float StrayDistance = 3; ///< metres; nearer than this it is still at its place
    static constexpr float NearDistance = 2.5f;
    static constexpr float RestSpeed = 0.5f;
    static constexpr float DropHeight = 1.5f; ///< above its place

    void InitializeInternal() override {
        for (auto [object, stray] : Entities().Each<StrayObjectData, IncludeDisabled>())
            stray.Place = QuarTransformAspect(Entities(), object).WorldTransform();
    }

    void OnUpdate() override {
        for (auto [object, velocity, stray] : Entities().Each<PhysicsVelocity, StrayObjectData>()) {
            glm::vec3 position = PositionOf(object);
            bool isLost = glm::distance(position, stray.Place.Position) > StrayDistance &&
                          glm::length(velocity.Linear) < RestSpeed && !IsInUse(object);
            stray.LostTime = isLost ? stray.LostTime + DeltaTime() : 0;
            if (stray.LostTime < stray.Timeout || IsAnybodyAt(position) || IsAnybodyAt(stray.Place.Position))
                continue;
            ShowLeaving(object, position);
            LocalTransform place = stray.Place;
            place.Position += DropHeight * Math::Up;
            QuarTransformAspect(Entities(), object).SetWorldTransform(place);
            velocity = {};
            MarkTeleporting(object);
        }
    }

    /// As when it hits something, which it will do by itself where it arrives.
    void ShowLeaving(Entity object, const glm::vec3& position) {
        if (auto* effect = Entities().Find<CollisionEffectData>(object))
            EffectDataUtils::PlayWorldEffect(CreateCommandBuffer(), object,
                                             {{effect->EffectId, 0}, position, Math::Identity});
    }

    bool IsInUse(Entity object) const {
        return Entities().Has<ControlledByTelekinesisTag>(object) ||
               Entities().Has<KineticSaturationIgnoreTag>(object);
    }

    bool IsAnybodyAt(const glm::vec3& position) const {
        for (auto [hero, hp] : Entities().Each<const HpData, With<HeroImmutableData>>()) {
            if (HpDataUtils::IsAlive(hp) && glm::distance(PositionOf(hero), position) < NearDistance)
                return true;
        }
        return false;
    }
};
REGISTER_SYSTEM(StrayObjectSystem);

} // namespace Quarvel::Gameplay::Core::Logic
