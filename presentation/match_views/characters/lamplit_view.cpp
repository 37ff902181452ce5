// Coloured lanterns, and the heroes below them.
#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/characters/character_view.h"

namespace Quarvel {

using namespace Engine;

/// On the light that a lantern throws onto the floor.
class Lantern final : public SceneComponent {
public:
    float Reach = 6.5f; ///< metres around its object
    float Power = 0.42f;
    FIELDS(Lantern, Reach, Power);

    glm::vec3 On(const glm::vec3& place) const {
        const glm::vec3 way = place - Object().Position();
        const float share = 1 - glm::smoothstep(0.4f, 1.f, glm::length(glm::vec2(way.x, way.z)) / Reach);
        return Power * share * Ref(Object().Find<MeshRenderer>())->Overrides.GetColor("_Color").Rgb();
    }
};
REGISTER_CONTENT(Lantern);

/// A hero has the colour of the lanterns above him.
class LamplitView final : public MatchView {
    void Init() override {
        _lanterns.clear();
        for (Lantern* lantern : Facade().Environment.Object().FindAllInTree<Lantern>())
            _lanterns.emplace_back(lantern);
        if (!_lanterns.empty()) Join(UpdateGroup::Renderers, [this] { Update(); });
    }

    void Update() {
        glm::vec3 light(0);
        for (const Ref<Lantern>& lantern : _lanterns)
            light += lantern->On(Object().Position());
        for (const auto& renderer : Ref(Object().Find<BaseBodyView>())->RuntimeInfo()->MainRenderers())
            renderer->Overrides.SetVector("_Lamplight", glm::vec4(light, 0));
    }

    std::vector<Ref<Lantern>> _lanterns;
};
REGISTER_CONTENT(LamplitView);

} // namespace Quarvel
