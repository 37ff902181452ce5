/*
 * Dims its own rectangle except for holes, which are worked out anew in screen space for each
 * drawing and each pointer test, so spotlights can move without telling it.
 */
#include "engine/ui/spotlight.h"

namespace Engine::Ui {

REGISTER_CONTENT(Dimmer);
REGISTER_CONTENT(Spotlight);

std::vector<Spotlight*> Dimmer::Spotlights() const {
    std::vector<Spotlight*> all =
        (Object().Parent() ? *Object().Parent() : Object()).FindAllInTree<Spotlight>();
    std::erase_if(all, [](const Spotlight* spotlight) { return !spotlight->IsRunning(); });
    return all;
}

void Dimmer::Draw(Painter& painter) {
    std::vector<RoundBox> holes;
    for (const Spotlight* spotlight : Spotlights())
        holes.push_back(spotlight->Hole());
    painter.DrawWithHoles(GetRect().LocalBox(), Color, std::move(holes));
}

bool Dimmer::Covers(glm::vec2 point) const {
    glm::vec2 onScreen = GetRect().ToScreen()(point);
    for (const Spotlight* spotlight : Spotlights()) {
        RoundBox hole = spotlight->Hole();
        // A rounded box is all that lies no further than the radius from its core: with radius 20,
        // the very corner is 28 away and stays covered.
        Box core = hole.Box.Grown(-hole.Radii.x);
        glm::vec2 nearest = glm::max(glm::min(onScreen, core.Max), core.Min);
        if (!spotlight->BlocksPointers && glm::distance(onScreen, nearest) <= hole.Radii.x) return false;
    }
    return Graphic::Covers(point);
}

RoundBox Spotlight::Hole() const {
    Affine toScreen = GetRect().ToScreen();
    Box box = toScreen.Bounds(GetRect().LocalBox().Grown(Margin));
    glm::vec2 size = box.Size();
    // The radius is at most half the shorter side: Round 50 at scale 2 on 300 by 80 gives 40.
    if (!IsCircle) return {box, glm::vec4(std::min({Round * toScreen.Scale(), size.x / 2, size.y / 2}))};
    float diameter = std::max(size.x, size.y);
    return {Box::Around(box.Center(), glm::vec2(diameter)), glm::vec4(diameter / 2)};
}

} // namespace Engine::Ui
