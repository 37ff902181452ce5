#include "engine/rendering/closeness.h"

#include "engine/rendering/camera.h"
#include "engine/rendering/stage.h"

namespace Engine {

float ShareLeft(const Bounds& body, const glm::vec3& eye, float clearTo) {
    if (clearTo <= 0) return 1;
    constexpr float largeSize = 1.8f; // metres; what is smaller may come closer
    const glm::vec3 size = body.Size();
    clearTo *= std::min(std::max({size.x, size.y, size.z}) / largeSize, 1.f);
    const float distance = glm::distance(eye, glm::clamp(eye, body.Min, body.Max));
    return glm::clamp(8 * distance / clearTo - 3, 0.f, 1.f);
}

float Visibility(const Bounds& body) {
    const Camera* camera = Camera::Main();
    if (!camera) return 1;
    const float left = ShareLeft(body, camera->Object().Position(), MainStage().Globals.GetFloat("ClearTo"));
    return left * left;
}

} // namespace Engine
