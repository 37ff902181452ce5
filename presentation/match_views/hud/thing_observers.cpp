// What keeps a bar or a marker over a thing of the match, or over what a hero aims at.
#include "engine/math/steering.h"
#include "engine/time/frame_loop.h"
#include "presentation/match_views/abilities/kinetic_views.h"
#include "presentation/match_views/hud/hud_observer.h"
#include "presentation/match_views/level/breakable_view.h"

namespace Quarvel {

using namespace Engine;

enum class ObservedEntity { Own, CapturePoint, GemSpawner };
ENUM_NAMES(ObservedEntity, Own, CapturePoint, GemSpawner);

/// Over the entity that it was loaded for, or over an objective. In a level without that one it is switched
/// off.
class EntityHudObserverComponent final : public BaseEntityHudObserverComponent {
    glm::vec3 TargetPosition() const override {
        return _breakable ? _breakable->TargetWorldPosition()
                          : BaseEntityHudObserverComponent::TargetPosition();
    }
    bool IsOwn() const override { return false; } // nor is a wall that he has raised

    void OnChangeEntityId(int, int entity) override {
        if (_entity == ObservedEntity::CapturePoint) entity = Facade().Helper.CapturePointNetworkId;
        if (_entity == ObservedEntity::GemSpawner) entity = Facade().Helper.GemGrabSpawnerNetworkId;
        Follow(entity, [](BaseEntityView& view) -> SceneObject& { return view.Object(); });
        _breakable =
            _followed ? _followed->FindInTree<BreakableViewOutputComponent>(Inactive::Include) : nullptr;
        if (_entity != ObservedEntity::Own) Object().SetActive(static_cast<bool>(_followed));
    }

    ObservedEntity _entity = ObservedEntity::Own;
    Ref<BreakableViewOutputComponent> _breakable;
    FIELDS_OF(EntityHudObserverComponent, BaseEntityHudObserverComponent, _entity);
};
REGISTER_CONTENT(EntityHudObserverComponent);

/// Authored as a child of an object of the world, and over that while the match has it enabled. To who is out
/// it is far away: he needs no warning.
class ParentHudObserverComponent final : public BaseEntityHudObserverComponent {
public:
    ParentHudObserverComponent() {
        _state.On<"IsEnabled">([this](bool isEnabled) {
            if (isEnabled) return Follow(*_parent);
            LetGo();
            SetVisible(false);
        });
    }

private:
    void Init() override {
        BaseEntityHudObserverComponent::Init();
        if (!_parent) _parent = Object().Parent(); // the canvas adopts it later
        Disposables += BindTo(Facade().PlayerNetworkId(), _player);
    }
    void SetDistanceFromCameraTarget(float metres) override {
        const bool isOut = _player.Last<"State">() != PlayerState::Live;
        BaseEntityHudObserverComponent::SetDistanceFromCameraTarget(isOut ? 1000 : metres);
    }

    Ref<SceneObject> _parent;
    Watch<IEnabledStateOutputComponent> _state{*this};
    Watch<IPlayerOutputComponent> _player;
};
REGISTER_CONTENT(ParentHudObserverComponent);

/// Over what its owner aims at; it glides over to the next. Its state is also "Enabled" or "Disabled".
class AimMarkerHUDComponent final : public BaseEntityHudObserverComponent, public IAimMarker {
public:
    void SetTarget(int networkId) override {
        constexpr double patience = 0.1; // seconds: who turns may find the next one a moment later
        _leaveAt = MainLoop().Clock.Time + patience;
        _isAiming = networkId != 0;
        if (_isAiming) GoTo(networkId);
    }
    glm::vec3 TargetPosition() const override {
        return BaseEntityHudObserverComponent::TargetPosition() + _behind;
    }

private:
    void Init() override {
        BaseEntityHudObserverComponent::Init();
        GoTo(0);
        Join(UpdateGroup::Hud, [this] {
            _behind = Math::Approach(_behind, glm::vec3(0), AimGlides, FrameTime());
            if (!_isAiming && _followed && MainLoop().Clock.Time >= _leaveAt) GoTo(0);
        });
    }
    void GoTo(int networkId) {
        const glm::vec3 last = TargetPosition();
        const bool wasShown(_followed);
        Follow(networkId, [](BaseEntityView& view) -> SceneObject& { return view.FollowTransform(); });
        _behind = {};
        if (wasShown && _followed) _behind = last - TargetPosition();
        _stateComponent->SetValue(_followed ? "Enabled" : "Disabled");
    }

    glm::vec3 _behind{0}; ///< on its way
    bool _isAiming = false;
    double _leaveAt = 0;
};
REGISTER_CONTENT(AimMarkerHUDComponent);

/// Tells its neighbours which object stands for its entity.
class EntityObserverComponent final : public MatchView {
public:
    Ref<SceneObject> FollowTransform;

private:
    void Init() override {
        Disposables += Facade().CurrentTarget.OnTarget(
            EntityNetworkId(), [this](BaseEntityView& view) { FollowTransform = &view.Object(); });
    }
};
REGISTER_CONTENT(EntityObserverComponent);

} // namespace Quarvel
