/*
 * Works out how much of a body is left to see, from 1 for whole to 0 for gone, as it nears the
 * eye, hides the followed place or is cut by the picture's edge. ShareLeft for a renderer combines
 * all three, with strengths from its material. VisibilityOfFigure does so for a standing box
 * without a material, leaving out the hiding.
 */
#include "engine/rendering/closeness.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/renderer.h"
#include "engine/rendering/stage.h"

namespace Engine {

/// How much a body hides of whom the view follows.
static float HidingBy(const Bounds& body, const View& view, const glm::vec3& followed) {
    const float toFollowed = glm::distance(view.Position, followed);
    const glm::vec3 look = (followed - view.Position) / toFollowed, way = body.Center() - view.Position;
    const float along = glm::dot(way, look);
    // Negated so that NaN, which comes of an eye exactly at the followed place, returns 0 too.
    if (!(along >= 1)) return 0;             // nor where the eye is in him
    // Projects the body to the followed distance: at 5 of 10 metres growth is 2, and 0.5 aside
    // counts as 1.
    const float growth = toFollowed / along; // since it is nearer
    const glm::vec3 aside = way * growth - look * toFollowed, size = body.Size() * growth,
                    right = view.Rotation * Math::Right;
    // The box of what is round or has rolled is wider than itself.
    const float width = 0.25f * std::min(size.x, size.z) + 0.45f, height = 0.5f * size.y + 0.8f;
    const float sideways = glm::dot(aside, right), upwards = glm::dot(aside, view.Rotation * Math::Up);
    const float overlap = std::min(width - std::abs(sideways), height - std::abs(upwards));
    // The depth term needs a body more than 0.4 nearer than the followed place, and allows the
    // full 1 from 0.65.
    return Math::Clamp01(2 * std::min(overlap, 2 * (toFollowed - along) - 0.8f));
}

/// How much of a large part of the picture a body takes of which the edge leaves only some.
static float CutOff(const Bounds& body, const View& view) {
    constexpr float near = 6, margin = 0.02f; // metres; a share of the picture
    const glm::vec3 middle = view.WorldToViewport(body.Center());
    const float aside = std::max(std::abs(middle.x - 0.5f), std::abs(middle.y - 0.5f));
    // Rises from 0 at 0.48 from the picture's middle to 1 at its edge, 0.5.
    const float outside = middle.z > 0 ? Math::Clamp01((aside - 0.5f) / margin + 1) : 1;
    return outside * Math::Clamp01(2 * (near - DistanceFrom(view.Position, body)));
}

std::optional<glm::vec3> FollowedPlace() {
    const ShaderValues& globals = MainStage().Globals;
    return globals.Has("LocalCharacterPos") ? std::optional(glm::vec3(globals.GetVector("LocalCharacterPos")))
                                            : std::nullopt;
}

float DistanceFrom(const glm::vec3& eye, const Bounds& body) {
    // An eye inside the box is its own nearest point, which gives 0.
    return glm::distance(eye, glm::clamp(eye, body.Min, body.Max));
}

float ShareLeft(const Bounds& body, const glm::vec3& eye, float clearTo) {
    if (clearTo <= 0) return 1;
    constexpr float largeSize = 1.8f; // metres; what is smaller may come closer
    const glm::vec3 size = body.Size();
    clearTo *= std::min(std::max({size.x, size.y, size.z}) / largeSize, 1.f);
    // Gone up to 3/8 of clearTo, whole from half of it: with 2 metres, it fades in from 0.75 to 1.
    return glm::clamp(8 * DistanceFrom(eye, body) / clearTo - 3, 0.f, 1.f);
}

float ShareLeft(const Renderer& body, const View& view, float clearTo,
                const std::optional<glm::vec3>& followed) {
    const Bounds bounds = body.WorldBounds();
    const float left = ShareLeft(bounds, view.Position, clearTo);
    const Material* material = body.SharedMaterial();
    if (!material || !followed) return left;
    const float isInTheWay = HidingBy(bounds, view, *followed);
    // The strongest reason alone counts; they don't add up.
    return std::min({left, 1 - isInTheWay * material->GetFloat("YieldsBefore"),
                     1 - CutOff(bounds, view) * material->GetFloat("YieldsAtEdge")});
}

float VisibilityOfFigure(const glm::vec3& middle, bool yieldsAtEdge) {
    const Camera* camera = Camera::Main();
    if (!camera) return 1;
    const Bounds body = Bounds::Around(middle, {1, 2, 1});
    float left = ShareLeft(body, camera->Object().Position(), MainStage().Globals.GetFloat("ClearTo"));
    if (yieldsAtEdge) left = std::min(left, 1 - CutOff(body, camera->View()));
    return left * left;
}

glm::vec3 SunkenSize(float left) {
    // The height goes down to 0 while the width keeps 85 percent: 0.5 left gives 0.925 wide and
    // 0.5 high.
    const float width = glm::mix(0.85f, 1.0f, left);
    return {width, left, width};
}

const Renderer& BodyOf(const Renderer& thing) {
    // The search starts at the parent, so a thing with no mesh above it stands for itself.
    const SceneObject* parent = thing.Object().Parent();
    const Renderer* holder = parent ? parent->FindInParents<MeshRenderer>() : nullptr;
    return holder ? *holder : thing;
}

} // namespace Engine
