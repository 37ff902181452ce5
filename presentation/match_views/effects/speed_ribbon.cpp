// Whoever dashes, flies or is thrown leaves a ribbon in his team's colour.
#include "engine/math/numbers.h"
#include "engine/math/steering.h"
#include "engine/rendering/effects/ribbons.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/characters/character_view.h"
#include "presentation/match_views/characters/footing.h"
#include "presentation/match_views/characters/limb.h"

namespace Quarvel {

using namespace Engine;

/// Beside a trail, below a hero or his ragdoll.
class SpeedRibbon final : public MatchView {
public:
    SpeedRibbon() : MatchView(Target::Character) {}

private:
    void Init() override {
        _body = Object().FindInParents<BaseBodyView>();
        _footing = Object().FindInParents<Footing>();
        _trail = Object().Find<TrailRenderer>();
        _trail->Materials = {Facade().IsAllied(_body->PlayerNetworkId) ? _allyMaterial : _enemyMaterial};
        _trail->IsEmitting = false;
        Join(UpdateGroup::LateOtherLogic, [this] { Follow(); });
    }

    void OnDisable() override {
        _place.reset();
        _speed = glm::vec3(0);
    }

    void Follow() {
        constexpr float dashing = 11, flying = 6, following = 30; // metres a second; who runs is slower
        const CharacterRuntimeInfo* info = _body ? _body->RuntimeInfo() : nullptr;
        const float seconds = FrameTime();
        if (!Object().IsActive() || !info || !info->MainBone || seconds <= 0) return;
        const glm::vec3 place = info->MainBone->Position(), moved = place - _place.value_or(place);
        const bool wasPut = Facade().IsBack() || glm::length(moved) > FarthestStep;
        _place = place;
        Object().SetPosition(place);
        _speed = wasPut ? glm::vec3(0) : Math::Approach(_speed, moved / seconds, following, seconds);
        // Of a hero who only runs off an edge it would lie across his back.
        const bool isThrown = !_footing || (!_footing->IsOnFeet() && _speed.y > 0);
        const float fast = isThrown ? glm::length(_speed) : std::hypot(_speed.x, _speed.z);
        const bool isGone = info->IsKnockedOut && !info->IsSeen(); // the match still moves his body
        _trail->IsEmitting =
            fast > (isThrown ? flying : dashing) && !isGone && !_invisible.Last<"InvisibleEnabled">();
    }

    Ref<Material> _allyMaterial, _enemyMaterial;
    FIELDS(SpeedRibbon, _allyMaterial, _enemyMaterial);

    Watch<IEnableInvisibleOutputComponent> _invisible{*this};
    Ref<BaseBodyView> _body;
    Ref<TrailRenderer> _trail;
    Ref<Footing> _footing;           // a ragdoll has none
    std::optional<glm::vec3> _place; // in the last frame
    glm::vec3 _speed{0};
};
REGISTER_CONTENT(SpeedRibbon);

} // namespace Quarvel
