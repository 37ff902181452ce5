#include "engine/rendering/effects/sprite_renderer.h"

namespace Engine {

REGISTER_CONTENT(SpriteRenderer);

PlacedMesh SpriteRenderer::Place(const View&) {
    const float x = Size.x / 2, y = Size.y / 2;
    MeshData data;
    data.AddQuad({.Normal = {0, 0, -1}, .Color = Color.Packed()},
                 {{{-x, -y, 0}, {-x, y, 0}, {x, y, 0}, {x, -y, 0}}});
    _mesh.Set(data);
    Overrides.SetTexture("_MainTex", Texture.Get());
    Overrides.SetFloat("_IsPremultiplied", Texture && Texture->IsPremultiplied());
    return {&_mesh, Object().WorldMatrix()};
}

} // namespace Engine
