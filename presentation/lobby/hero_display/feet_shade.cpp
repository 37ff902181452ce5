#include "engine/math/numbers.h"
#include "engine/rendering/renderer.h"
#include "foundation/characters/character.h"

namespace Quarvel {

using namespace Engine;

/// The dark below the feet of the hero who is shown below its object, at the height of that. It fades while
/// he jumps.
class FeetShade final : public SceneComponent {
    void OnLateUpdate() override {
        constexpr std::array feet{SkeletonSlot::FootLeft, SkeletonSlot::FootRight};
        constexpr float ankle = 0.14f, reach = 0.6f, toMiddle = 0.08f; // metres
        constexpr glm::vec3 breadth{0.66f, 1, 0.8f};
        // He can be exchanged at any time.
        auto* hero = Object().FindInTree<BaseCharacterInfo>();
        const CharacterRuntimeInfo* body = hero ? hero->RuntimeInfo() : nullptr;
        for (std::size_t i = 0; i < _shades.size(); i++) {
            MeshRenderer& shade = *_shades[i];
            const SceneObject* foot = body ? body->TryGetTransform(feet.at(i)) : nullptr;
            shade.SetEnabled(foot);
            if (!foot) continue;
            const glm::mat4 placed = foot->WorldMatrix();
            const float size = glm::length(placed[0]), floor = Object().Position().y;
            const glm::vec3 middle = placed * glm::vec4(0, 0, toMiddle, 1);
            const float lift = (placed[3].y - floor) / size - ankle;
            shade.Object().SetPosition({middle.x, floor, middle.z});
            shade.Object().SetRotation(hero->Object().Rotation());
            shade.Object().LocalScale = breadth * size / Object().Scale().x;
            shade.Overrides.SetFloat("_Power", Math::Clamp01(1 - lift / reach));
        }
    }

    std::vector<Ref<MeshRenderer>> _shades; ///< of the left and the right foot
    FIELDS(FeetShade, _shades);
};
REGISTER_CONTENT(FeetShade);

} // namespace Quarvel
