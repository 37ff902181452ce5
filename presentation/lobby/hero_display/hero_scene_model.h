// What the lobby's scene follows while a screen is about one hero.
#pragma once

#include "engine/reactive/property.h"

namespace Quarvel {

struct IHeroSceneModel {
    Engine::Property<int> HeroId;
};

} // namespace Quarvel
