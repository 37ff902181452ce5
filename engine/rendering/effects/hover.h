// Lets its object turn and float in place, as things do that can be picked up.
#pragma once

#include "engine/scenes/scene_object.h"

namespace Engine {

class Hover : public SceneComponent {
public:
    float Turn = 0;      ///< degrees a second, about the parent's y axis
    float Bob = 0;       ///< metres up and down
    float Period = 2.4f; ///< of that, in seconds
    FIELDS(Hover, Turn, Bob, Period);

private:
    void OnUpdate() override;

    float _phase = 0;
};

} // namespace Engine
