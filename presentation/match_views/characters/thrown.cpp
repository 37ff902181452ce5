/*
 * Works out how a thrown body is turned and spreads its limbs, partly from where the main camera
 * looks. The free functions only calculate turns and shares, while Sprawl::Apply writes local
 * turns of bones and leaves the hips alone. It reads those to tell back from face and to find the
 * wind, so they must have their turn for this frame before it runs.
 */
#include "presentation/match_views/characters/thrown.h"

#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"

namespace Quarvel {

using namespace Engine;

static glm::quat Eye() {
    const Camera* eye = Camera::Main();
    return eye ? eye->Object().Rotation() : Math::Identity;
}

bool FacesEye(const glm::quat& hips) {
    return glm::dot(hips * Math::Forward, Eye() * Math::Forward) < 0;
}

glm::quat Thrown(bool facesEye, float tilt) {
    // He is turned to or from the eye first and tilted in the picture after that; the other way
    // round, the same tilt would go left for one who faces the eye.
    return Eye() * Math::FromEuler({0, 0, -tilt}) * Math::FromEuler({0, facesEye ? 180.f : 0, 0});
}

glm::quat Flat(const glm::quat& hips) {
    const glm::vec3 front = hips * Math::Forward, up = hips * Math::Up;
    const float side = front.y < 0 ? -1.f : 1.f;
    // The part with the front gives upright hips a direction too: there the level part of up is 0,
    // and he is laid on his back with his head where his back was.
    const glm::vec3 level = glm::vec3(1, 0, 1) * (up - side * up.y * front);
    return glm::length(level) > 0.01f ? Math::LookRotation(side * Math::Up, level) : hips;
}

float LiesAt(float height) {
    // Fully at 0.25 m or less, by half at 0.55 m, not at all from 0.85 m.
    return 1 - glm::smoothstep(0.25f, 0.85f, height);
}

float AcrossPicture(const glm::quat& lying) {
    constexpr float aslant = 30; // that much is left
    const glm::vec3 head = glm::inverse(Eye()) * (lying * Math::Up);
    // The angle to the picture's horizontal, the same whether his head is left or right. The
    // smallest x keeps it finite when he points straight along the view.
    const float away =
        glm::degrees(std::atan(head.z / std::copysign(std::max(std::abs(head.x), 1e-3f), head.x)));
    // At 70 degrees he turns by 40, and at 20 he stays as he is.
    return std::abs(away) < aslant ? 0 : away - std::copysign(aslant, away);
}

void Sprawl::Apply(const CharacterRuntimeInfo& body, float share) const {
    using enum SkeletonSlot;
    constexpr float fast = 6; // metres a second
    const glm::quat hips = body.MainBone->Rotation();
    const bool isFaceUp = (hips * Math::Forward).y > 0;
    const float flies = 1 - Lies, slow = std::sin(5 * Seconds), quick = std::sin(17 * Seconds);
    // Dropping feet first at 6 metres a second gives 0.76, which raises his arms by about 14
    // degrees and spreads his legs; head first it is negative.
    const float wind = -flies * std::tanh(glm::dot(hips * Math::Up, Speed) / fast); // from below him
    // It is 1 as he hits the floor on his back and 0.37 after 0.2 s: arms and legs are still up
    // then, and sink.
    const float falls = isFaceUp ? Lies * std::exp(-5 * Landed) : 0,
                rolls = 24 * Lies * std::sin(7 * Seconds); // he is dizzy
    auto turn = [&](SkeletonSlot slot, glm::vec3 degrees, float twist = 0) {
        SceneObject& bone = *body.TryGetTransform(slot);
        // The twist is applied first, about the bone's own axis, so it doesn't change where the
        // limb points.
        const glm::quat turned = Math::FromEuler(degrees) * Math::FromEuler({0, twist, 0});
        bone.LocalRotation = Math::Slerp(bone.LocalRotation, turned, share);
    };
    // On his face the breath stays between -10 and -2 degrees, and on his back it goes 4 either
    // way.
    const float bends = 9 * flies * quick, breath = 4 * Lies * (isFaceUp ? slow : slow - 1.5f);
    turn(Spine, {-4 + breath, 0, bends});
    turn(Chest, {-6 + breath, 0, bends});
    turn(Neck, {0, 0, 0});
    turn(Head, {isFaceUp ? 20 * falls : -12 * Lies, rolls, rolls - 1.5f * bends});
    for (const auto& [shoulder, elbow, thigh, shin, side] :
         {std::tuple(ShoulderLeft, ElbowLeft, ThighLeft, ShinLeft, -1.f),
          std::tuple(ShoulderRight, ElbowRight, ThighRight, ShinRight, 1.f)}) {
        const bool isUpper = side == Side; // the lower arm is clear of his head
        // Left and right take turns: while one side is at 1, the other is at 0.
        const float kicks = 0.5f + 0.5f * side * quick,
                    lies = isUpper ? 0.25f + 0.2f * slow : 0.85f - 0.1f * slow,
                    drawn = glm::mix(kicks, lies, Lies);
        turn(shoulder,
             {-60 * falls, 0, side * ((isUpper ? 116 : 76) + 18 * wind + 34 * flies * (0.5f - kicks))});
        turn(elbow, {-5, 0, side * (6 + 24 * drawn + Lies * (isUpper ? 42 : 22))});
        // In the air his knees point aside, and on the floor up: so the eye sees them bend.
        const float knee = isFaceUp ? Lies * (62 * drawn * (1 - falls) + 85 * falls) : 0;
        turn(thigh,
             {-knee, 0, side * (24 + flies * (32 + 10 * wind - 12 * kicks) + Lies * (isUpper ? 20 : 40))},
             75 * flies * side);
        turn(shin, {10 + (65 + 35 * Lies) * drawn * (1 - falls), 0, 0});
    }
}

} // namespace Quarvel
