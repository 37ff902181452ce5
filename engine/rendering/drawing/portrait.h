// A texture that shows a template or a model against nothing. It is drawn when it is first shown, so that
// pictures of heroes and things need no files and always match their models:
//
//     {"Portrait": {"Of": "Heroes/Kestrel/Still", "LookAt": [0, 1.8, 0], "Height": 1.2}}
#pragma once

#include "engine/graphics/texture.h"
#include "engine/rendering/renderer.h"

namespace Engine {

class Portrait : public RenderTexture {
public:
    std::string Of;                   ///< the path of a template, which is loaded only for the drawing
    Ref<Engine::Model> Model;         ///< without a template
    Renderer::MaterialList Materials; ///< of that model
    glm::ivec2 Pixels{256, 256};
    std::optional<glm::vec3> LookAt; ///< without one, all of it is fitted in
    float Height = 1;                ///< the metres that are seen there
    glm::vec3 Rotation{8, 200, 0};   ///< of the look at it; what faces +z is seen from the front
    bool IsOffDuty = false;          ///< figures wear their own colours, and not a team's
    FIELDS(Portrait, Of, Model, Materials, Pixels, LookAt, Height, Rotation, IsOffDuty);

    Portrait() : RenderTexture({}, Holds::Color) { HasMipmaps = true; }
    glm::ivec2 Size() const override { return Pixels; }

private:
    void Prepare(Gpu& gpu) const override;
    void Draw(Gpu& gpu) const;

    mutable std::weak_ptr<const void> _drawnIn;
};

} // namespace Engine
