// The base of authoring components that say what their entity has from the start:
//
//     void SoaringAuthoring::AddComponents(Baker& baker) { baker.Add(SoaringDynamicData{}); }
//
// Switched off, they say nothing. What an entity gets when a match makes it comes from BaseLogicAuthoring.
#pragma once

#include "engine/scenes/baker.h"
#include "foundation/settings/authored.h"

namespace Quarvel::Gameplay::Core::Logic {

template<Engine::Placement Place>
class PlacedAuthoring : public Engine::SceneComponent {
public:
    void Bake(Engine::Baker& baker) final {
        if (!IsEnabled()) return;
        baker.Use(Place);
        AddComponents(baker);
    }

protected:
    virtual void AddComponents(Engine::Baker& baker) = 0;

    /// Another component that this one can't do without, on the same object.
    template<class T>
    T& Require() const {
        if (T* component = Object().template Find<T>()) return *component;
        throw std::logic_error("there is no " + Engine::TypeName<T>());
    }
};

/// For what moves about.
using BakedAuthoring = PlacedAuthoring<Engine::Placement::Dynamic>;
/// For abilities, which are nowhere in the world.
using AbilityAuthoring = PlacedAuthoring<Engine::Placement::None>;

} // namespace Quarvel::Gameplay::Core::Logic
