/*
 * Turns and bobs an object by adding each frame's change, so other movements are kept.
 */
#include "engine/rendering/effects/hover.h"

#include "engine/math/rotation.h"
#include "engine/time/frame_loop.h"

namespace Engine {

REGISTER_CONTENT(Hover);

void Hover::OnUpdate() {
    const float seconds = FrameTime();
    const float before = std::exchange(
        _phase, std::fmod(_phase + glm::two_pi<float>() * seconds / Period, glm::two_pi<float>()));
    // Over the first quarter of a period this adds up to Bob.
    Object().LocalPosition.y += Bob * (std::sin(_phase) - std::sin(before));
    Object().LocalRotation = glm::normalize(Math::FromEuler({0, Turn * seconds, 0}) * Object().LocalRotation);
}

} // namespace Engine
