/*
 * Keeps a hero's outline lit while the local hero covers too much of him in the camera's picture.
 * A share from 0 to 1 is worked out by carrying the enemy along the line of sight to the local
 * hero's distance and comparing heights and sideways offset there. The last result is kept, as it
 * sets the threshold for the next.
 */
#include "presentation/match_views/effects/behind_local_hero.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/closeness.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(BehindLocalHeroView);

void BehindLocalHeroView::LayerUpdate() {
    if (IsLocal()) return;
    // Two thresholds keep the outline from flickering: at a share of 0.2 a hero already hidden
    // stays so, and one not yet hidden stays as he was.
    const float enough = _isHidden ? 0.1f : 0.25f;
    const Camera* camera = Camera::Main();
    _isHidden = camera && ShareHidden(camera->Object().Position()) > enough;
    if (_isHidden) _outline->SetIsHidden();
}

void BehindLocalHeroView::OnDisable() {
    BaseRendererComponent::OnDisable();
    _isHidden = false;
}

bool BehindLocalHeroView::IsInSightOf(const glm::vec3& hero) {
    if (IsAllied() || IsVeiled()) return false;
    if (!_level) _level = Object().Scene()->Top.FindInTree<LevelDressing>();
    const CharacterRuntimeInfo* body = Ref(Object().Find<BaseEntityView>())->RuntimeInfo();
    constexpr glm::vec3 toStanding(0, 0.7f, 0); // a ragdoll's own object stays where he fell
    return !_level ||
           _level->AreInSight(hero, body && body->IsRagdoll ? body->MainBone->Position() + toStanding
                                                            : Object().Position());
}

float BehindLocalHeroView::ShareHidden(const glm::vec3& eye) {
    const CharacterRuntimeInfo* body = Ref(Object().Find<BaseEntityView>())->RuntimeInfo();
    const bool isDown = body && body->IsRagdoll;
    if (isDown && body->IsKnockedOut) return 0;
    const float halfHeight = isDown ? 0.35f : 0.95f, width = isDown ? 0.6f : 0.95f; // metres
    const std::optional<glm::vec3> hero = FollowedPlace();
    const BaseEntityView* own = Facade().BodyOf(Facade().PlayerNetworkId());
    if (!hero || !own || !body) return 0;
    const SceneObject* chest = isDown ? body->TryGetTransform(SkeletonSlot::Chest) : nullptr; // not his legs
    const glm::vec3 toHero = *hero - eye, toEnemy = (chest ? *chest : *body->MainBone).Position() - eye;
    // His distance along the line to the hero, in units of the hero's: 15 m against 10 m gives
    // 1.5. Below 1 he is nearer to the eye, so the hero can't cover him.
    const float along = glm::dot(toEnemy, toHero) / glm::dot(toHero, toHero);
    if (along < 1 || !IsInSightOf(*hero)) return 0;
    float crown = 0; // with hat and ears
    for (const auto& renderer : own->RuntimeInfo()->MainRenderers())
        crown = std::max(crown, renderer->WorldBounds().Max.y - hero->y);
    const glm::vec3 shown = toEnemy / along - toHero; // where he seems to be beside the hero
    // From above all are shorter.
    const float upright = std::hypot(toHero.x, toHero.z) / glm::length(toHero);
    const float half = halfHeight * upright / along, feet = shown.y / upright - half;
    const float aside = std::abs(glm::dot(shown, glm::normalize(glm::cross(Math::Up, toHero))));
    // The first factor is 0 with his feet level with the crown and 1 once his head is no higher;
    // the second falls to 0 over the last third of a metre before width.
    return Math::Clamp01((crown * upright - feet) / (2 * half)) * Math::Clamp01(3 * (width - aside));
}

} // namespace Quarvel
