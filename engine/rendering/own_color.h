// A figure's clothes where there are no teams.
#pragma once

#include "engine/rendering/renderer.h"

namespace Engine {

/// What its model calls "own" takes the place of a team's colour.
inline void WearOwnColor(MeshRenderer& figure) {
    if (!figure.Model) return;
    const Palette& colors = figure.Model->Colors;
    if (const auto own = colors.find("own"); own != colors.end())
        figure.Overrides.SetColor("_TeamColor", own->second);
}

} // namespace Engine
