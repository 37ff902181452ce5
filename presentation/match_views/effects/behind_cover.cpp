/*
 * Outlines a close enemy whom the level's cover hides from the camera. LayerUpdate moves a share
 * between 0 and 1 towards the answer of IsBehindCover, and Draw turns it into the alpha of the
 * outline materials. Disabling and disposing both go through Hide, which drops the outline without
 * fading.
 */
#include "presentation/match_views/effects/behind_cover.h"

#include "engine/math/numbers.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/closeness.h"
#include "engine/rendering/stage.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(BehindCoverView);

// Draw changes the colour, so it needs copies; on the originals, others who use them would fade
// too.
void BehindCoverView::Init() {
    BaseRendererComponent::Init();
    _renderers = Ref(Object().Find<BaseEntityView>())->RuntimeInfo()->MainRenderers();
    _own.clear();
    for (const Ref<Material>& material : _materials)
        _own.push_back(material->Copy());
}

void BehindCoverView::Hide() {
    if (std::exchange(_shown, 0.f) > 0) Draw();
}

void BehindCoverView::LayerUpdate() {
    constexpr float fading = 0.12f; // seconds
    if (IsAllied()) return;
    // The answer counts as 0 or 1, so a full fade takes 0.12 seconds: a frame of 0.03 moves the
    // share by 0.25.
    const float shown = Math::MoveTowards(_shown, IsBehindCover(), FrameTime() / fading);
    if (shown != std::exchange(_shown, shown)) Draw();
}

void BehindCoverView::OnDisable() {
    BaseRendererComponent::OnDisable();
    Hide();
}

void BehindCoverView::OnDisposing() {
    BaseRendererComponent::OnDisposing();
    Hide();
}

bool BehindCoverView::IsBehindCover() {
    const Camera* camera = Camera::Main();
    const std::optional<glm::vec3> hero = FollowedPlace();
    const CharacterRuntimeInfo* body = Ref(Object().Find<BaseEntityView>())->RuntimeInfo();
    const bool isVeiled = Ref(Object().Find<BehindLocalHeroView>())->IsVeiled();
    if (!camera || !hero || !body || isVeiled || (body->IsRagdoll && body->IsKnockedOut)) return false;
    // A ragdoll is judged by its main bone, which can lie away from the object.
    const glm::vec3 place = body->IsRagdoll ? body->MainBone->Position() : Object().Position();
    if (!IsCloseEnemy(*hero, place)) return false;
    if (!_level) _level = Object().Scene()->Top.FindInTree<LevelDressing>();
    return _level && _level->CoverHides(camera->Object().Position(), place);
}

bool BehindCoverView::IsCloseEnemy(const glm::vec3& hero, const glm::vec3& place) const {
    constexpr float step = 1; // metres, of his since the camera chose him
    const glm::vec3 toEnemy = MainStage().Globals.GetVector("ToCloseEnemy");
    return toEnemy != glm::vec3(0) && glm::distance(hero + toEnemy, place) < step &&
           Ref(Object().Find<BehindLocalHeroView>())->IsInSightOf(hero);
}

void BehindCoverView::Draw() {
    // Alpha is taken from the original each time, or fading would compound: 0.8 at half share
    // gives 0.4.
    for (std::size_t i = 0; i < _own.size(); i++) {
        const Color whole = _materials.at(i)->GetColor("_OutlineColor");
        _own[i]->SetColor("_OutlineColor", whole.WithAlpha(_shown * whole.A));
    }
    for (const Ref<Renderer>& renderer : _renderers) {
        if (!renderer) continue;
        for (const auto& material : _own) {
            // Removed before it is added, so repeated draws never stack it.
            std::erase(renderer->Materials, Ref(material.get()));
            if (_shown > 0) renderer->Materials.emplace_back(material.get());
        }
    }
}

} // namespace Quarvel
