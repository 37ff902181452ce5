// The base of authoring components that say what their entity has from the start:
//
//     void SoaringAuthoring::AddComponents(Baker& baker) { baker.Add(SoaringDynamicData{}); }
//
// Switched off, they say nothing. What an entity gets when a match makes it comes from BaseLogicAuthoring.
#pragma once

#include "engine/scenes/baker.h"
#include "foundation/settings/authored.h"

namespace Quarvel::Gameplay::Core::Logic {

class BakedAuthoring : public Engine::SceneComponent {
public:
    void Bake(Engine::Baker& baker) final {
        if (!IsEnabled()) return;
        baker.Use(Engine::Placement::Dynamic);
        AddComponents(baker);
    }

protected:
    virtual void AddComponents(Engine::Baker& baker) = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
