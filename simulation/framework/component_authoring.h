// Authoring components that need no code of their own.
#pragma once

#include "engine/scenes/baker.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A component that is authored field by field as it is, and left out when that is switched off:
///     class HeroSpeedBuffAuthoring : public ComponentAuthoring<HeroSpeedBuffImmutableData> {};
///     REGISTER_CONTENT(HeroSpeedBuffAuthoring);
template<class T>
class ComponentAuthoring : public Engine::SceneComponent, public T {
public:
    void Bake(Engine::Baker& baker) override {
        if (IsEnabled()) baker.Add(static_cast<const T&>(*this));
    }
};

/// Nothing to author: its presence gives the entity these components, as they are by default.
template<Engine::Placement Place, class... Ts>
class MarkerAuthoring : public Engine::SceneComponent {
public:
    void Bake(Engine::Baker& baker) override {
        baker.Use(Place);
        (baker.Add<Ts>(), ...);
    }
};

} // namespace Quarvel::Gameplay::Core::Logic
