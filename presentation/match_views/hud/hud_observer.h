// The base of what keeps a part of the interface over a thing of the match.
#pragma once

#include "client/view_components/states/state_component.h"
#include "engine/math/curve.h"
#include "engine/ui/canvas.h"
#include "foundation/characters/bone_data.h"
#include "presentation/match/canvas_system.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

/// The bone of that slot where the view has one; otherwise the view itself.
Engine::SceneObject& FollowedPart(const BaseEntityView& view, SkeletonSlot slot, SkeletonSlot ragdollSlot);

/// One state is "Visible" or "Invisible"; the other "OnScreen" or "OffScreen", and "Active" or "Inactive".
/// That of one that keeps apart is also "Named", "Struck" while a number shows, or "Plain" for who is far or
/// crowded. One that _yields is "Free", or "Covering" somebody who matters more, or his bar, or below a key.
class BaseEntityHudObserverComponent : public MatchView, public ICanvasStateObject {
public:
    BaseEntityHudObserverComponent() : MatchView(Target::Hero) {}

    Engine::Ui::Rect& ElementRect() const override { return Engine::Ui::Rect::Of(Object()); }
    /// A place that needs no mark while it is in view goes by what lies there, not by the point above it.
    glm::vec3 TargetPosition() const override {
        return !_followed ? glm::vec3() : _followed->Position() + (_isNear ? glm::vec3(0) : _worldOffset);
    }
    glm::vec2 TargetCanvasOffsetPosition() const override { return _canvasPositionOffset; }
    DisplayOptions Options() const override { return _displayOptions; }
    bool KeepsApart() const override;
    bool IsInPicture() const override {
        return KeepsApart() || (_isVisible && _isInPicture && _apart && _apart->Alpha > 0);
    }
    bool IsOfPlace() const override { return _yields && !_apart; }
    float Headroom() const override { return IsCalled() && !IsOwn() ? _callHeight : 0; }
    bool IsNamed() const override { return _isNameWanted; }
    glm::vec2 NameSize() const override { return _name ? Engine::Ui::Rect::Of(*_name).Size() : glm::vec2(0); }
    std::vector<CanvasExtra> Extras() const override;
    float Overhang() const override {
        return _sign && _sign->IsActiveSelf() ? -Engine::Ui::Rect::Of(*_sign).OffsetMin().x : 0;
    }
    int Owner() const override { return PlayerNetworkId; }
    bool IsOwn() const override { return _apart && IsLocal(); }
    bool IsActive() const override;

    void SetOutOfView(bool isOutOfView) override {
        _isOutOfView = isOutOfView;
        TrySet(_stateOutOfViewComponent, isOutOfView ? "OffScreen" : "OnScreen");
    }
    /// The other listeners of its object hear of each change too.
    void SetVisible(bool isVisible) override;
    void SetAngle(float degrees) override;
    void SetDistanceFromCameraTarget(float metres) override;
    /// Names make way at once, and return only after a while, or they would flicker as heroes pass each
    /// other.
    void SetCrowded(int others) override;
    void SetRoomForName(bool hasRoom) override { _hasRoomForName = hasRoom; }
    void SetOverOther(bool isOverOther) override { _isOverOther = isOverOther; }
    void SetCovering(bool isCovering) override;

protected:
    /// Also in a crowd and from afar, where the others have no name.
    virtual bool IsNeeded() const { return false; }
    /// How clearly its owner stands out from behind the level's walls.
    virtual float ShareInSight() const { return 1; }
    bool IsOverOther() const { return _isOverOther; }
    bool IsCalled() const { return _call && _call->IsActiveSelf(); }

    void Init() override;
    void OnDisposing() override { _following.Dispose(); }
    void LetGo() {
        _following.Dispose();
        _followed = {};
    }
    void Follow(Engine::SceneObject& object);
    /// 0 only lets go.
    void Follow(int networkId, std::function<Engine::SceneObject&(BaseEntityView&)> part);

    Engine::Ref<Engine::SceneObject> _followed;
    Engine::Ref<StateComponent> _stateComponent, _stateOutOfViewComponent;

private:
    /// It comes and goes at once: a faint one would look like a fault.
    bool IsPlain(float share) { return _isPlain = share > (_isPlain ? 0.3f : 0.7f); }
    bool IsStruck() const { return _number && _number->IsActiveSelf(); }

    glm::vec2 _canvasPositionOffset{0};
    glm::vec3 _worldOffset{0};
    bool _isInSafeArea = false;
    Engine::Ref<Engine::Ui::CanvasGroup> _alphaGroup;
    Engine::Ref<Engine::Ui::CanvasGroup> _apart; ///< while it is seen, those of others are kept off it
    DisplayOptions _displayOptions = DisplayOptions::ShowOnScreen;
    float _minDistance = 3, _maxDistance = 6;
    float _inViewFrom = -2; ///< a place that is in view and nearer is seen itself
    float _farDistance = 0; ///< from there on who isn't needed has no name
    float _callHeight = 0;
    Engine::Ref<Engine::SceneObject> _name;
    Engine::Ref<Engine::SceneObject> _number; ///< what may show in place of the name, or near it
    Engine::Ref<Engine::SceneObject> _taunt;  ///< what may show above that
    Engine::Ref<Engine::SceneObject> _sign;   ///< what may show at the left end of a bar
    Engine::Ref<Engine::SceneObject> _call;   ///< what must show in place of the name
    bool _yields = false;
    Engine::Curve _visibilityCurve{{{0, 0}, {1, 1}}};
    Engine::Ref<Engine::SceneObject> _rotationRoot;
    Engine::DisposableList _following;
    bool _isVisible = false, _isFar = false, _isNameWanted = false, _isNamed = false, _isCovering = false,
         _isOutOfView = false, _isNear = false, _isPlain = false, _isInPicture = false, _isOverOther = false;
    bool _hasRoomForName = true;
    double _namedFrom = 0, _aloneFrom = 0;
    FIELDS(BaseEntityHudObserverComponent, _canvasPositionOffset, _worldOffset, _isInSafeArea, _alphaGroup,
           _apart, _displayOptions, _minDistance, _maxDistance, _inViewFrom, _farDistance, _callHeight, _name,
           _number, _taunt, _sign, _call, _yields, _visibilityCurve, _rotationRoot, _stateComponent,
           _stateOutOfViewComponent);
};

} // namespace Quarvel
