/*
 * Shows a health bar over something breakable for as long as its harm is news. A drop in health
 * subscribes the view to the HUD's updates; the first of these takes a bar from the pool, and
 * later ones fade it. Further harm refreshes the bar and restarts the fade. When that has run out,
 * or the connection status changes, the bar goes back and the subscriptions end.
 */
#include "presentation/match_views/objects/scene_view.h"

#include "engine/time/frame_loop.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match_views/objects/transform_view.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(SceneViewComponent);

BaseBreakableView::BaseBreakableView() {
    _health.On<"Hp">([this](int hp) { SetHp(hp); });
}

void BaseBreakableView::SetHp(int hp) {
    int maxHp = _health.Last<"MaxHp">();
    if (_breakableId.empty() || maxHp == 0) return;
    // The trail starts at the last health that needed no bar: from 100 down to 70 it runs from
    // 100. A second hit before the bar exists needs nothing, as the first refresh reads the latest
    // health.
    if (hp >= maxHp || IsCatchingUp())
        _extraHp = hp;
    else if (_current)
        Refresh();
    else if (_showing.IsEmpty())
        BeginToShow();
}

void BaseBreakableView::BeginToShow() {
    _showing += Facade().Groups.Bind(UpdateGroup::Hud, [this] { LayerUpdate(); });
    // It stands still while the line is down, and would then tell of old harm.
    _showing += Facade().OnConnectStatus.Subscribe([this](bool) {
        _extraHp = _health.Last<"Hp">();
        Clear();
    });
}

void BaseBreakableView::Refresh() {
    _fadeTimer = _current->FadeTime();
    _current->SetData(_extraHp, _health.Last<"Hp">(), _health.Last<"MaxHp">());
}

void BaseBreakableView::LayerUpdate() {
    if (!_inst) {
        _inst = &Facade().Entities.PopInPool(_breakableId, EntityNetworkId());
        _current = _inst->Find<IBreakableHud>();
        if (!_current) return Clear();
        Refresh();
    }
    if (_current->IsShowing()) return;
    int hp = _health.Last<"Hp">();
    if (_fadeTimer <= 0) {
        _extraHp = hp;
        return Clear();
    }
    // The timer was above 0, so the fade time that it started from is too, and the division below
    // holds.
    _fadeTimer = std::max(_fadeTimer - FrameTime(), 0.0f);
    _extraHp = std::max(_extraHp, hp);
    _current->UpdateMainAlpha(_fadeTimer / _current->FadeTime());
}

void BaseBreakableView::Clear() {
    _current = {};
    _showing.Dispose();
    Facade().Entities.PushInPool(_breakableId, std::exchange(_inst, {}).Get());
}

SceneObject& SceneViewComponent::FollowTransform() const {
    auto* moving = Object().FindInTree<TransformViewOutputComponent>(Inactive::SkipBelow);
    return moving ? moving->Object() : Object();
}

/// Gives a bar to something that isn't an object of the level, such as a wall that a hero has raised.
class BreakableShowComponent final : public BaseBreakableView {
    void Init() override {
        const EnvironmentPivot& level = Facade().Environment;
        // Until an id is set, SetHp ignores what it is told.
        SetBreakable(Facade().Entities.LoadInPool(*level.BreakableHudPrefab, level.BreakableHudMaxItems));
    }
};
REGISTER_CONTENT(BreakableShowComponent);

} // namespace Quarvel
