/*
 * Turns a share of time into a share of the way. Only the "in" form of each family is computed
 * directly; the out and in-out forms mirror it, and the flashes fold the time and call Evaluate
 * again. An ease outside the known ranges falls back to OutQuad.
 */
#include "engine/motion/ease.h"

#include <glm/gtx/easing.hpp>

#include "engine/math/numbers.h"

namespace Engine {
namespace {

using Shaper = float (*)(const float&);

/// The "in" form of each family, in the order of the enum. The other two forms are its mirror images.
constexpr Shaper Families[] = {
    glm::sineEaseIn,     glm::quadraticEaseIn, glm::cubicEaseIn,
    glm::quarticEaseIn,  glm::quinticEaseIn,   glm::exponentialEaseIn,
    glm::circularEaseIn, glm::elasticEaseIn,   [](const float& t) { return glm::backEaseIn(t); },
    glm::bounceEaseIn};

int Offset(Ease first, Ease ease) {
    return static_cast<int>(ease) - static_cast<int>(first);
}

} // namespace

float Evaluate(Ease ease, float time, const Curve& custom) {
    time = Math::Clamp01(time);
    if (ease == Ease::Custom)
        return custom.Keys.empty() ? time : custom.Evaluate(time * custom.Keys.back().Time);
    if (ease == Ease::Zero || time == 1) return 1;
    if (ease == Ease::Linear || time == 0) return time;
    if (ease >= Ease::Flash && ease <= Ease::InOutFlash) {
        constexpr Ease ways[] = {Ease::Linear, Ease::InQuad, Ease::OutQuad, Ease::InOutQuad};
        // The folded time is 0 at 0, 1 at a third, 0 at two thirds, and climbs towards 1 again.
        return Evaluate(ways[Offset(Ease::Flash, ease)], 1 - std::abs(std::fmod(time * 3, 2.f) - 1));
    }
    if (ease < Ease::InSine || ease > Ease::InOutBounce) ease = Ease::OutQuad;

    // InOutCubic has index 8: 8 / 3 picks the cubic family, 8 % 3 the in-out form. At 0.25 it
    // gives 0.5 cubed, halved: 0.0625.
    int index = Offset(Ease::InSine, ease);
    Shaper in = Families[index / 3];
    if (index % 3 == 0) return in(time);
    if (index % 3 == 1) return 1 - in(1 - time);
    return time < 0.5f ? in(2 * time) / 2 : 1 - in(2 - 2 * time) / 2;
}

} // namespace Engine
