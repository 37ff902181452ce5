// A component that is authored field by field as it is, and left out when that is switched off:
//
//     class HeroSpeedBuffAuthoring : public ComponentAuthoring<HeroSpeedBuffImmutableData> {};
//     REGISTER_CONTENT(HeroSpeedBuffAuthoring);
#pragma once

#include "engine/scenes/baker.h"

namespace Quarvel::Gameplay::Core::Logic {

template<class T>
class ComponentAuthoring : public Engine::SceneComponent, public T {
public:
    void Bake(Engine::Baker& baker) override {
        if (IsEnabled()) baker.Add(static_cast<const T&>(*this));
    }
};

} // namespace Quarvel::Gameplay::Core::Logic
