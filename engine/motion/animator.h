// Plays the motions of an authored controller on a model.
#pragma once

#include "engine/scenes/scene_component.h"

namespace Engine {

class Animator : public SceneComponent {
public:
    std::string Controller;
    FIELDS(Animator, Controller);

    std::map<std::string, int> Integers;
    std::vector<std::string> Triggers; ///< set, and not yet taken by a motion
};

} // namespace Engine
