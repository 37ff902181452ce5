#include "presentation/match/environment_pivot.h"

#include "presentation/match/match_facade.h"

namespace Quarvel {

REGISTER_CONTENT(EnvironmentPivot);

EnvironmentPivot::EnvironmentPivot() = default;
EnvironmentPivot::~EnvironmentPivot() = default;

Engine::SceneObject* EnvironmentPivot::GetCameraTarget(Team team) const {
    auto found = std::ranges::find(Datas, team, &Data::Team);
    return found == Datas.end() ? nullptr : found->Pivot.Get();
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
