// The order in which the views of a match do their work each frame, after the replicated values have reached
// them.
#pragma once

#include <array>

#include "engine/core/event.h"

namespace Quarvel {

enum class UpdateGroup {
    Animation,
    Taunts,
    CurrentTarget,
    AimTarget,
    Audio,
    NoTransformDependency,
    GroundArrow,
    Blobs,
    TransformDependency,
    Spring, ///< runs while the connection is down, too
    OtherLogic,
    Hud,
    Renderers,

    // Late in the frame
    Camera,
    Canvas,
    CanvasHud,
    LateSpring, ///< likewise
    Ray,
    LateOtherLogic,
    LateRenderers,
};

class UpdateGroups {
public:
    /// At the end of the group, until the subscription is dropped. Who joins during the group's pass is still
    /// called in it; who leaves in his own call makes the next one miss it.
    [[nodiscard]] Engine::Subscription Bind(UpdateGroup group, std::function<void()> update);
    /// The groups from the first to the last. What a call throws is logged.
    void Run(UpdateGroup first, UpdateGroup last) const;

private:
    using Group = std::vector<std::shared_ptr<std::function<void()>>>;
    using Groups = std::array<Group, static_cast<int>(UpdateGroup::LateRenderers) + 1>;

    std::shared_ptr<Groups> _groups = std::make_shared<Groups>();
};

} // namespace Quarvel
