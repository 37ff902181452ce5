/*
 * Swaps an object without health for its prepared pieces: the whole is disabled, then each piece
 * is placed relative to the whole's world transform and enabled.
 */
#include "foundation/extensions/math_extensions.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/health.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/breakable_object_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Puts the pieces in the place of what has no health left. From the next step on it is disabled, so it
/// breaks once.
class BreakableObjectSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [object, hp] : Entities().Each<const HpData, With<BreakableObjectTag>>()) {
            if (HpDataUtils::IsAlive(hp)) continue;
            SetEntityEnabled(object, false);
            // An object without a buffer of pieces simply disappears.
            if (auto* pieces = Entities().Find<Buffer<BreakableObjectBrokenPart>>(object))
                Place(*pieces, QuarTransformAspect(Entities(), object).WorldTransform());
        }
    }

    void Place(const Buffer<BreakableObjectBrokenPart>& pieces, const LocalTransform& whole) {
        // Offsets are added angle by angle, not composed as rotations: a whole at (0, 90, 0) and
        // an offset of (0, 45, 0) give (0, 135, 0). Both must therefore be in degrees.
        glm::vec3 angles = Math::ToEuler(whole.Rotation);
        for (const BreakableObjectBrokenPart& piece : pieces) {
            QuarTransformAspect place(Entities(), piece.Entity);
            place.SetWorldPosition(
                MathExtensions::TransformPoint(whole.Position, whole.Rotation, piece.PositionOffset));
            place.SetWorldRotation(Math::FromEuler(angles + piece.RotationOffset));
            // Enabled last, so that a piece doesn't become active at its old place.
            SetEntityEnabled(piece.Entity, true);
        }
    }
};
REGISTER_SYSTEM(BreakableObjectSystem);

} // namespace Quarvel::Gameplay::Core::Logic
