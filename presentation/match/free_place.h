// Finds each sign on the canvas of a match a free place near its own: first come, first served.
#pragma once

#include <vector>

#include "engine/ui/box.h"

namespace Quarvel {

using Boxes = std::vector<Engine::Ui::Box>;

inline void Append(Boxes& boxes, const Boxes& more) {
    boxes.insert(boxes.end(), more.begin(), more.end());
}

bool IsOver(const Engine::Ui::Box& box, const Boxes& others);

/// What is there when a sign comes.
struct Neighbours {
    Boxes Taken;
    Boxes Unwanted; ///< each is worth a little way
};

/// Where a sign stands, off its place.
struct Stand {
    glm::vec2 Way{0};
    float BetterFor = 0; ///< seconds for which there has been a better one
    glm::vec2 Home{0};   ///< where its place was in the last frame
};

/// It stays where it is until that is taken, or until another place has been better for a while: signs
/// neither bob nor swap while heroes fight. Who is thrown far takes his along at once. `reach` has the ways
/// that it may go from home. False if nothing there is free.
bool FindPlace(Stand& stand, const Engine::Ui::Box& home, const Neighbours& around,
               const Engine::Ui::Box& reach);

} // namespace Quarvel
