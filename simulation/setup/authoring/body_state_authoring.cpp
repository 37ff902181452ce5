/*
 * Bakes what a hero needs to fall and get up: its default collision filter, its body state, and
 * the settings and running data for switching states. The filter is taken from the physics shape
 * on the same object.
 */
#include "engine/physics/physics_authoring.h"
#include "foundation/characters/character_settings.h"
#include "simulation/combat/body_state.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/physics/default_collision_filter.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

struct FallSettings {
    float VelocityTransferMultiplier = 0;
    FIELDS(FallSettings, VelocityTransferMultiplier);
};

} // namespace

/// A hero that can fall and get up. It needs a shape beside it.
class BodyStateAuthoring : public BakedAuthoring, public Authored, public IBodyStateComponent {
public:
    FallSettings FallParameters;
    StandupSettings Standup;
    // Content knows Standup as _standupParameters; changing that string would cut the field off
    // from what is already authored.
    FIELDS(BodyStateAuthoring, FallParameters, FIELD_AS(Standup, "_standupParameters"));

    const StandupSettings& StandupParameters() const override { return Standup; }

protected:
    void AddComponents(Baker& baker) override {
        auto* shape = Object().Find<PhysicsShapeAuthoring>();
        // Checked before anything is added, so a hero without a shape gets none of these
        // components.
        if (!shape) throw std::logic_error("there is no physics shape");
        baker.Add(DefaultCollisionFilterData{shape->Surface().Filter()});
        baker.Add(BodyStateData{});
        // Matched by position, fall first and standup second. Swapped neighbours of the same type
        // would still compile.
        baker.Add(BodyStateSwitchImmutableData{
            {FallParameters.VelocityTransferMultiplier},
            {Standup.LerpToAnimationPoseDuration, SampledAnimationCurve(Standup.LerpToAnimationPoseCurve),
             Standup.AnimationStartDelay, Standup.CapsuleEnableDelay, Standup.ControlsRestorationDelay,
             Standup.VelocityTransferMultiplier}});
        baker.Add(BodyStateSwitchDynamicData{});
    }
};
REGISTER_CONTENT(BodyStateAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
