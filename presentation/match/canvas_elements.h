// What follows places in the world on the canvas of a match, and how it makes way for each other.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "presentation/match/free_place.h"

namespace Engine::Ui {
class Rect;
}

namespace Quarvel {

class ICanvasTargetObject;
class ICanvasStateObject;

/// Of what a bar shows for a moment.
struct ExtraPlace {
    Engine::Ui::Rect* Part;
    Quarvel::Stand Stand;
    glm::vec2 Shift{0}; ///< from the middle of the bar
};

struct CanvasElement {
    ICanvasTargetObject* Target; ///< null once it is unbound
    ICanvasStateObject* State;
    bool IsInSafeArea;
    bool IsPlaced = false;
    bool IsMarker = false; ///< seen, and kept on the screen
    bool IsAtEdge = false; ///< instead of its place
    glm::vec2 Origin{0};   ///< of its place, on the canvas
    glm::vec2 Shift{0};    ///< off what it keeps apart from
    Quarvel::Stand Stand;  ///< where that leads a bar or the mark of a place
    glm::vec2 Detour{0};   ///< of a marker, around what would cover it
    glm::vec2 Behind{0};   ///< how far a marker still has to glide
    float Room = 1;        ///< from 0 for who has had none for a while
    float Distance = 0;    ///< from what the camera follows, in metres
    Engine::Ui::Box Body;  ///< of its owner, on the canvas
    std::vector<ExtraPlace> Extras;
    bool IsCrowded = false;
    bool IsOverOther = false;    ///< a bar over the body of another
    float OffOtherFor = 0;       ///< seconds
    bool IsOut = false;          ///< of the picture, though he is a close foe
    bool IsAtFoot = false;       ///< of the picture: a bar that would lie over the player's hero
    bool IsNew = true;           ///< a bar that wasn't there in the last frame
    bool IsBack = false;         ///< hidden for want of room
    std::size_t Rank = SIZE_MAX; ///< in the last frame, among those like it
    /// Where a marker was in the last frame; none if it wasn't seen.
    std::optional<glm::vec2> Before;
};
using CanvasElements = std::vector<std::shared_ptr<CanvasElement>>;

/// Each bar goes to the nearest free place at its hero's head, and below what hangs from the top of the
/// screen, those that matter more first. One that has none steps back. Marks of places rise above them.
void KeepBarsApart(const CanvasElements& elements, const Boxes& ceilings, const Boxes& keys);

/// They make way for heroes and for each other along the edges, but not into what would cover them.
void SpreadMarkers(const CanvasElements& elements, const Boxes& covers, glm::vec2 canvasSize);

} // namespace Quarvel
