// A mirror in the level's scenery that shows the heroes who come near it.
#include <glm/gtc/matrix_transform.hpp>

#include "engine/rendering/camera.h"
#include "engine/rendering/renderer.h"
#include "foundation/characters/character.h"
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

/// It stands along x, and the heroes are on the side of -z.
class HeroMirrorViewComponent final : public MatchView {
public:
    HeroMirrorViewComponent() : MatchView(Target::Environment) {}

    Ref<Renderer> _room; ///< what else is seen in it, and only within its glass
    FIELDS(HeroMirrorViewComponent, _room);

private:
    static constexpr float Reach = 17; // metres

    void Init() override {
        Join(UpdateGroup::LateRenderers, [this] { Update(); });
    }

    void Update() {
        const float z = Object().Position().z;
        const glm::mat4 toImage =
            glm::scale(glm::translate(glm::mat4(1), glm::vec3(0, 0, 2 * z)), glm::vec3(1, 1, -1));
        const Camera* camera = Facade().Canvas.Camera();
        const bool isSeenFromBehind = camera && camera->Object().Position().z > z;
        _room->Object().SetActive(!isSeenFromBehind);
        std::size_t count = 0;
        for (int player : Facade().Helper.PlayerIds()) {
            const int hero = Facade().Heroes.GetCurrentHeroId(player);
            const BaseEntityView* body = hero > 0 ? Facade().CurrentTarget.GetTarget(hero) : nullptr;
            if (!body || !body->Object().IsActive() || !body->RuntimeInfo()) continue;
            const float distance = z - body->Object().Position().z;
            if (distance < 0 || distance > Reach || isSeenFromBehind) continue;
            for (const Ref<Renderer>& renderer : body->RuntimeInfo()->MainRenderers())
                if (renderer) ShowImage(count++, *renderer, toImage);
        }
        for (std::size_t i = count; i < _images.size(); i++)
            _images[i]->Body = nullptr;
    }

    void ShowImage(std::size_t index, Renderer& body, const glm::mat4& toImage) {
        if (index == _images.size()) _images.push_back(&Object().AddChild("Image").Add<ImageRenderer>());
        ImageRenderer& image = *_images[index];
        image.Body = &body;
        image.ToImage = toImage;
        image.Skin = body.SharedMaterial()->Copy();
        image.Skin->Cull = Cull::Front;
        image.Skin->Stencil = _room->SharedMaterial()->Stencil;
        image.Materials = {image.Skin.get()};
        image.Overrides = body.Overrides;
    }

    std::vector<ImageRenderer*> _images;
};
REGISTER_CONTENT(HeroMirrorViewComponent);

} // namespace Quarvel
