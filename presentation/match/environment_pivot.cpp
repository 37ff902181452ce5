#include "presentation/match/environment_pivot.h"

#include "engine/rendering/light.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

REGISTER_CONTENT(EnvironmentPivot);

EnvironmentPivot::EnvironmentPivot() = default;
EnvironmentPivot::~EnvironmentPivot() = default;

Engine::SceneObject* EnvironmentPivot::GetCameraTarget(Team team) const {
    auto found = std::ranges::find(Datas, team, &Data::Team);
    return found == Datas.end() ? nullptr : found->Pivot.Get();
}

void EnvironmentPivot::PutSunBehind(Team team) {
    const Engine::SceneObject* target = GetCameraTarget(team);
    auto* sky = Object().FindInTree<Engine::Sky>();
    if (!target || !sky || !sky->Atmosphere) return;
    const glm::vec3 ahead = target->Rotation() * glm::vec3(0, 0, 1);
    sky->IsMirrored = ahead.x * sky->Atmosphere->ToSun.x > 0;
}

void EnvironmentPivot::OnUpdate() {
    if (_facade) _facade->Update();
}

void EnvironmentPivot::OnLateUpdate() {
    if (_facade) _facade->LateUpdate();
}

void EnvironmentPivot::OnFixedUpdate() {
    if (_facade) _facade->FixedUpdate();
}

void EnvironmentPivot::OnDestroy() {
    if (_facade) _facade->Dispose();
}

} // namespace Quarvel
