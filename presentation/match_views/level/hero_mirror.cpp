// A mirror in the level's scenery that shows the level, and who and what comes near it.
#include <glm/gtc/matrix_transform.hpp>

#include "engine/rendering/camera.h"
#include "engine/rendering/renderer.h"
#include "engine/rendering/stage.h"
#include "presentation/match/canvas_system.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

namespace {

/// The same body, mirrored.
class ImageRenderer final : public Renderer {
public:
    Ref<Renderer> Body;
    glm::mat4 ToImage{1};
    std::unique_ptr<Material> Skin; ///< the body's, which now has its outside where others have their inside

    Bounds WorldBounds() const override {
        return Body && Body->IsRunning() ? Body->WorldBounds().Moved(ToImage) : Bounds();
    }
    PlacedMesh Place(const View& view) override {
        PlacedMesh placed = Body->Place(view);
        placed.ToWorld = ToImage * placed.ToWorld;
        for (glm::mat4& bone : placed.Bones)
            bone = ToImage * bone;
        return placed;
    }
};

} // namespace

/// It stands along x, and the level is on the side of -z.
class HeroMirrorViewComponent final : public MatchView {
public:
    HeroMirrorViewComponent() : MatchView(Target::Environment) {}

    Ref<Renderer> _room; ///< holds the glass; images take their stencil and order from its material
    Ref<Renderer> _glass;
    FIELDS(HeroMirrorViewComponent, _room, _glass);

private:
    static constexpr float Reach = 17; // metres

    void Init() override {
        Join(UpdateGroup::LateRenderers, [this] { Update(); });
    }

    void Update() {
        const float z = Object().Position().z;
        const Camera* camera = Facade().Canvas.Camera();
        _room->Object().SetActive(camera && camera->Object().Position().z < z);
        std::size_t count = 0;
        for (Renderer* body : _glass->IsVisible() ? MainStage().Renderers.All() : std::vector<Renderer*>())
            if (HasLayer(camera->SeenLayers(), body->Object().Layer) && StandsBefore(z, *body))
                ShowImage(count++, *body, z);
        for (std::size_t i = count; i < _images.size(); i++)
            _images[i]->Body = nullptr;
    }

    /// All of the level does, and whoever is near.
    static bool StandsBefore(float z, const Renderer& body) {
        const Material* material = body.SharedMaterial();
        if (!material || !material->Shader || !material->Shader->IsLit ||
            material->Order >= Material::FirstTranslucentOrder || body.IsEffect() ||
            dynamic_cast<const ImageRenderer*>(&body))
            return false;
        const float distance = z - body.Object().Position().z;
        return body.Overrides.Has("_Arena") || (distance > 0 && distance < Reach);
    }

    void ShowImage(std::size_t index, Renderer& body, float z) {
        if (index == _images.size()) _images.push_back(&Object().AddChild("Image").Add<ImageRenderer>());
        ImageRenderer& image = *_images[index];
        image.Body = &body;
        image.ToImage = glm::scale(glm::translate(glm::mat4(1), glm::vec3(0, 0, 2 * z)), glm::vec3(1, 1, -1));
        image.Skin = body.SharedMaterial()->Copy();
        image.Skin->Cull = Cull::Front;
        image.Skin->Stencil = _room->SharedMaterial()->Stencil;
        // Once the glass is there, and what hides much first, as before it.
        image.Skin->Order =
            _room->SharedMaterial()->Order + glm::clamp((body.SharedMaterial()->Order - 1960) / 3, -4, 0);
        const Color color = image.Skin->MainColor(); // glass takes some of the light
        image.Skin->SetMainColor({0.88f * color.R, 0.88f * color.G, 0.94f * color.B, color.A});
        image.Materials = {image.Skin.get()};
        image.Overrides = body.Overrides;
        if (!body.Overrides.Has("_Paint")) return;
        // It is looked up by the place in the world.
        const glm::vec2 scale = body.Overrides.GetTextureScale("_Paint"),
                        offset = body.Overrides.GetTextureOffset("_Paint");
        image.Overrides.SetTextureScale("_Paint", {scale.x, -scale.y});
        image.Overrides.SetTextureOffset("_Paint", {offset.x, offset.y + 2 * z * scale.y});
    }

    std::vector<ImageRenderer*> _images;
};
REGISTER_CONTENT(HeroMirrorViewComponent);

} // namespace Quarvel
