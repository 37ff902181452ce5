/*
 * Enters groups on the stage, and finds an object's order by going up through its parents.
 */
#include "engine/rendering/sorting_group.h"

#include "engine/rendering/stage.h"

namespace Engine {

REGISTER_CONTENT(SortingGroup);

void SortingGroup::OnEnable() {
    MainStage().SortingGroups.Enter(*this);
}

int SortingOrderOf(const SceneObject& object) {
    // Spares the way up when no group is running.
    if (MainStage().SortingGroups.All().empty()) return 0;
    for (const SceneObject* at = &object; at; at = at->Parent()) {
        if (auto* group = at->Find<SortingGroup>(); group && group->IsRunning()) return group->SortingOrder;
    }
    return 0;
}

} // namespace Engine
