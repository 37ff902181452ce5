// A flat picture in the scene, across its object's z axis and seen from -z.
#pragma once

#include "engine/graphics/texture.h"
#include "engine/rendering/renderer.h"

namespace Engine {

class SpriteRenderer : public Renderer {
public:
    Ref<Engine::Texture> Texture; ///< without one it is a plain rectangle, for its material to fill
    Engine::Color Color;
    glm::vec2 Size{1};
    Engine::Masking Masking = Masking::Off;
    FIELDS_OF(SpriteRenderer, Renderer, Texture, Color, Size, Masking);

    Bounds WorldBounds() const override {
        return Bounds::Around({}, {Size, 0}).Moved(Object().WorldMatrix());
    }
    Engine::Masking IsMasked() const override { return Masking; }
    PlacedMesh Place(const View& view) override;

private:
    std::string_view UsualMaterial() const override { return "Materials/Sprite"; }

    Mesh _mesh;
};

} // namespace Engine
