// A layer that dims the screen, and the holes that point something out in it.
#pragma once

#include "engine/ui/graphic.h"

namespace Engine::Ui {

class Spotlight;

/// Has the holes of the active spotlights that stand anywhere below its parent, eight at most.
class Dimmer final : public Graphic {
public:
    FIELDS(Dimmer, Color, Hit);

    void Draw(Painter& painter) override;
    bool Covers(glm::vec2 point) const override;

private:
    std::vector<Spotlight*> Spotlights() const;
};

class Spotlight final : public Control {
public:
    bool IsCircle = false;
    bool BlocksPointers = false; ///< otherwise they reach what is seen through the hole
    float Round = 0;
    float Margin = 0;
    FIELDS(Spotlight, IsCircle, BlocksPointers, Round, Margin);

    RoundBox Hole() const;
};

} // namespace Engine::Ui
