// Says what is drawn over what among translucent things, which else only the distance decides.
#pragma once

#include "engine/scenes/scene_component.h"

namespace Engine {

/// Holds for the translucent things here and below. Those below a group within are that one's alone.
class SortingGroup final : public SceneComponent {
public:
    int SortingOrder = 0; ///< higher ones are drawn later; what has no group has 0
    FIELDS(SortingGroup, SortingOrder);

private:
    void OnEnable() override;
};

/// That of the nearest running group.
int SortingOrderOf(const SceneObject& object);

} // namespace Engine
