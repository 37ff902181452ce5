// Coloured lanterns and blasts, and the heroes in their light.
#include "engine/time/frame_loop.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/characters/character_view.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

/// On the light that a lantern throws onto the floor. It is white where nothing shows it.
class Lantern final : public SceneComponent {
public:
    float Reach = 6.5f; ///< metres around its object
    float Power = 0.42f;
    FIELDS(Lantern, Reach, Power);

    glm::vec3 On(const glm::vec3& place) const {
        const glm::vec3 way = place - Object().Position();
        const float share = 1 - glm::smoothstep(0.4f, 1.f, glm::length(glm::vec2(way.x, way.z)) / Reach);
        const auto* floor = Object().Find<MeshRenderer>();
        return Power * share * (floor ? floor->Overrides.GetColor("_Color").Rgb() : glm::vec3(1));
    }
};
REGISTER_CONTENT(Lantern);

/// On the light that a blast throws onto the floor.
class Glare final : public SceneComponent {
public:
    Color Light;
    float Reach = 8;    ///< metres
    float Lasts = 0.5f; ///< seconds
    FIELDS(Glare, Light, Reach, Lasts);
};
REGISTER_CONTENT(Glare);

/// Where the lamps of an evening are, as seen from there: the closer and brighter, the longer. Above 1 they
/// outshine what is left of the day.
glm::vec3 TowardsLamps(const LevelStyle& level, const glm::vec3& place) {
    constexpr float beyondPool = 1.8f; // of the reach that they have on the floor
    constexpr float above = 0.5f;      // his middle
    glm::vec3 sum(0);
    for (const FloorLamp& lamp : level.Lamplight) {
        const glm::vec2 way = lamp.Place - glm::vec2(place.x, place.z);
        const float power = glm::dot(lamp.Light, glm::vec3(0.3f, 0.59f, 0.11f)),
                    left = 1 - glm::length(way) / (beyondPool * lamp.Reach);
        if (power > 0 && left > 0)
            sum += 3 * power * left * left * glm::normalize(glm::vec3(way.x, above, way.y));
    }
    return sum;
}

/// A hero has the colour of the lanterns above him, and for a moment that of a blast. In the evening he is
/// lit from the side of the nearest lamps.
class LamplitView final : public MatchView {
    void Init() override {
        _lanterns.clear();
        _level = Facade().Environment.Object().FindInTree<LevelDressing>(Inactive::Include);
        for (Lantern* lantern : Facade().Environment.Object().FindAllInTree<Lantern>())
            _lanterns.emplace_back(lantern);
        Disposables += Facade().Events.ExplosionEvent.Subscribe(
            [this](int networkId, const glm::vec3& place) { Flare(networkId, place); });
        Join(UpdateGroup::Renderers, [this] { Update(); });
    }

    void Flare(int networkId, const glm::vec3& place) {
        const BaseEntityView* blast = Facade().CurrentTarget.GetTarget(networkId);
        const Glare* glare = blast ? blast->Object().FindInTree<Glare>(Inactive::Include) : nullptr;
        if (!glare) return;
        const float away = glm::distance(place, Object().Position()) / glare->Reach;
        _glare = (1 - glm::smoothstep(0.3f, 1.f, away)) * (glare->Light.Rgb() - 0.5f);
        _glareLasts = glare->Lasts;
        _glareEnd = MainLoop().Clock.Time + _glareLasts;
    }

    void Update() {
        const double left = std::max(_glareEnd - MainLoop().Clock.Time, 0.0);
        glm::vec3 light = float(left) / _glareLasts * _glare;
        for (const Ref<Lantern>& lantern : _lanterns)
            light += lantern->On(Object().Position());
        const bool isEvening = _level && _level->LightsWalls;
        const glm::vec4 lamps =
            isEvening ? glm::vec4(TowardsLamps(*_level, Object().Position()), 1) : glm::vec4(0);
        for (const auto& renderer : Ref(Object().Find<BaseBodyView>())->RuntimeInfo()->MainRenderers()) {
            renderer->Overrides.SetVector("_Lamplight", glm::vec4(light, 0));
            renderer->Overrides.SetVector("_Lamps", lamps);
        }
    }

    Ref<LevelDressing> _level;
    std::vector<Ref<Lantern>> _lanterns;
    glm::vec3 _glare{0};
    float _glareLasts = 1;
    double _glareEnd = 0;
};
REGISTER_CONTENT(LamplitView);

} // namespace Quarvel
