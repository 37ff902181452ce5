// Throws its material along its object's +z onto all that is solid, as a slide projector with parallel rays.
#pragma once

#include "engine/rendering/material.h"
#include "engine/rendering/view.h"

namespace Engine {

class Projector : public SceneComponent {
public:
    Ref<Engine::Material> Material; ///< of the shader Projected, which shows its _ShadowTex
    float OrthographicSize = 1;     ///< half the side of the square
    float Far = 10;
    FIELDS(Projector, Material, OrthographicSize, Far);

    Engine::View View() const;

private:
    void OnEnable() override;
};

} // namespace Engine
