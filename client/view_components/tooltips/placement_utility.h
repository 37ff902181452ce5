// Where a tooltip stands beside the thing that it explains. All in the units of the root canvas, from its
// lower left corner.
#pragma once

#include "engine/core/fields.h"
#include "engine/ui/box.h"

namespace Quarvel {

/// The side of the target.
enum class Place {
    Auto,
    Top,
    Right,
    Bottom,
    Left,
    CenterBelow,
    CenterAbove,
    CenterLeft,
    CenterRight,
    TopRight
};
ENUM_NAMES(Place, Auto, Top, Right, Bottom, Left, CenterBelow, CenterAbove, CenterLeft, CenterRight,
           TopRight);

struct UpdatePlacementData {
    glm::vec2 Offset{0};
    Quarvel::Place Place = Place::Auto;
    bool Mirrored = false; ///< true keeps it from being mirrored where there is no room
    float MinRequiredVerticalSpace = 0;
    FIELDS(UpdatePlacementData, Offset, Place, Mirrored, MinRequiredVerticalSpace);
};

struct TooltipPlacement {
    Quarvel::Place Place; ///< that the tail is chosen by
    glm::vec2 Pivot, Position;
    glm::vec2 TailShift{0};
};

namespace PlacementUtility {

glm::vec2 GetPivot(Place place);
/// The plain side that a place belongs to.
Place GetTailPlace(Place place);
/// Chooses a side for Auto.
Place GetNormalizePlace(Place source, glm::vec2 tooltipSize, const Engine::Ui::Box& target, glm::vec2 canvas,
                        float offset);

TooltipPlacement SetPosition(glm::vec2 tooltipSize, const Engine::Ui::Box& target, glm::vec2 canvas,
                             const UpdatePlacementData& data);
/// Pushes it back into the canvas, while the tail keeps pointing at the target, and makes room for the tail.
void CorrectPosition(TooltipPlacement& placement, glm::vec2 tooltipSize, glm::vec2 canvas,
                     std::optional<glm::vec2> tailSize);

} // namespace PlacementUtility

} // namespace Quarvel
