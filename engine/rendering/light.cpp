#include "engine/rendering/light.h"

#include "engine/rendering/stage.h"

namespace Engine {

REGISTER_CONTENT(Atmosphere);
REGISTER_CONTENT(Sky);
REGISTER_CONTENT(Room);

void Sky::OnEnable() {
    MainStage().Skies.Enter(*this);
}

void Room::OnEnable() {
    MainStage().Rooms.Enter(*this);
}

Color CurrentFogColor() {
    const std::vector<Sky*> skies = MainStage().Skies.All();
    return skies.empty() || !skies.back()->Atmosphere ? Color::White
                                                      : skies.back()->Atmosphere->FogColor.WithAlpha(1);
}

} // namespace Engine
