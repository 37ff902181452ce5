#include "presentation/match_views/effects/behind_local_hero.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/closeness.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(BehindLocalHeroView);

void BehindLocalHeroView::LayerUpdate() {
    constexpr float fading = 0.15f; // seconds
    // The eye is high up, so his head soon shows above. His legs are covered for longer.
    constexpr glm::vec2 covered{0.5f, 1}, touched{1.6f, 2};
    const std::optional<glm::vec2> beside = BesideHero();
    auto isWithin = [&](glm::vec2 reach) {
        return beside && std::abs(beside->x) < reach.x && beside->y < reach.y;
    };
    if (isWithin(covered)) _outline->SetIsHidden();
    const float share = Math::MoveTowards(_share, isWithin(touched), FrameTime() / fading);
    if (share != _share) Shine(share);
}

void BehindLocalHeroView::OnDisable() {
    BaseRendererComponent::OnDisable();
    EndShining();
}

bool BehindLocalHeroView::IsInSightOf(const glm::vec3& hero) {
    if (IsAllied() || IsVeiled()) return false;
    if (!_level) _level = Object().Scene()->Top.FindInTree<LevelDressing>();
    return !_level || _level->AreInSight(hero, Object().Position());
}

std::optional<glm::vec2> BehindLocalHeroView::BesideHero() {
    const Camera* camera = Camera::Main();
    const std::optional<glm::vec3> hero = FollowedPlace();
    if (!camera || !hero) return {};
    const glm::vec3 eye = camera->Object().Position(), enemy = Object().Position();
    const glm::vec3 toHero = *hero - eye, toEnemy = enemy - eye;
    const float along = glm::dot(toEnemy, toHero) / glm::dot(toHero, toHero);
    if (along < 1 || !IsInSightOf(*hero)) return {};
    const glm::vec3 shown = toEnemy / along - toHero;
    return glm::vec2(glm::dot(shown, camera->Object().Rotation() * Math::Right), shown.y);
}

void BehindLocalHeroView::Shine(float share) {
    _share = share;
    for (const Ref<Renderer>& renderer : _shown)
        for (const auto& own : _ownShining)
            if (renderer) std::erase(renderer->Materials, Ref(own.get()));
    _shown.clear();
    if (share == 0) return;

    const CharacterRuntimeInfo& body = *Ref(Object().Find<BaseEntityView>())->RuntimeInfo();
    const Material* skin = body.MainRenderers().at(0)->SharedMaterial();
    if (_ownShining.empty())
        for (const Ref<Material>& packaged : _shining)
            _ownShining.push_back(packaged->Copy());
    for (std::size_t i = 0; i < _ownShining.size(); i++) {
        Material& own = *_ownShining[i];
        for (const char* name : {"_Color", "_OutlineColor"})
            if (own.HasProperty(name)) {
                const Color whole = _shining[i]->GetColor(name);
                own.SetColor(name, whole.WithAlpha(share * whole.A));
            }
        if (own.HasProperty("_TeamColor")) own.SetColor("_TeamColor", skin->GetColor("_TeamColor"));
    }
    for (const auto* renderers : {&body.MainRenderers(), &body.OtherRenderers()})
        for (const Ref<Renderer>& renderer : *renderers) {
            if (!renderer || renderer->SharedMaterial() != skin) continue; // an effect
            _shown.push_back(renderer);
            for (const auto& own : _ownShining)
                renderer->Materials.emplace_back(own.get());
        }
}

} // namespace Quarvel
