/*
 * Works out how a HUD element that follows an object or entity appears: its alpha, its name, its
 * visibility states and the extra room it takes. Follow drops the earlier target and binds to the
 * canvas, and the setters then turn distance, crowding and covering into alpha and named states.
 * They share flags: the distance sets _isFar and covering sets _isCovering, and SetCrowded reads
 * both before it lets a name appear.
 */
#include "presentation/match_views/hud/hud_observer.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/closeness.h"
#include "engine/time/frame_loop.h"
#include "foundation/characters/character.h"

namespace Quarvel {

using namespace Engine;

// A ragdoll is followed by a slot of its own. Without runtime info or such a bone, the view's
// follow transform stands in, so there is always a part to return.
SceneObject& FollowedPart(const BaseEntityView& view, SkeletonSlot slot, SkeletonSlot ragdollSlot) {
    const CharacterRuntimeInfo* info = view.RuntimeInfo();
    SceneObject* bone = info ? info->TryGetTransform(info->IsRagdoll ? ragdollSlot : slot) : nullptr;
    return bone ? *bone : view.FollowTransform();
}

bool BaseEntityHudObserverComponent::KeepsApart() const {
    return _isVisible && _apart && (_apart->Alpha > 0 || IsStruck()) &&
           (!_alphaGroup || _alphaGroup->Alpha > 0);
}

std::vector<CanvasExtra> BaseEntityHudObserverComponent::Extras() const {
    std::vector<CanvasExtra> extras;
    if (IsOwn()) return extras;
    if (IsStruck()) {
        constexpr float drift = 10, pop = 1.4f; // it grows upwards
        Ui::Rect& number = Ui::Rect::Of(*_number);
        const glm::vec2 size(*number.Measure(Ui::X), *number.Measure(Ui::Y));
        // The size leaves room for the number at its largest: a text of 50 by 20 asks for 70 by
        // 38.
        extras.push_back({&number, pop * size + glm::vec2(0, drift), true});
    }
    if (_taunt && _taunt->IsActive()) {
        constexpr float tip = 6; // below it
        Ui::Rect& taunt = *Ui::Rect::Of(*_taunt).Parent();
        extras.push_back({&taunt, taunt.Size() * taunt.Object().LocalScale.x + glm::vec2(0, tip)});
    }
    return extras;
}

bool BaseEntityHudObserverComponent::IsActive() const {
    // What has faded with the distance must be able to come back.
    bool isActive = HasAll(_displayOptions, DisplayOptions::ShowDistanceFromCameraTarget) || !_alphaGroup ||
                    _alphaGroup->Alpha > 0;
    // Asking also updates the out-of-view state, so this const query has a visible effect.
    TrySet(_stateOutOfViewComponent, isActive ? "Active" : "Inactive");
    return isActive;
}

void BaseEntityHudObserverComponent::SetVisible(bool isVisible) {
    // Listeners hear only of changes; a repeated value ends here.
    if (std::exchange(_isVisible, isVisible) == isVisible) return;
    TrySet(_stateComponent, isVisible ? "Visible" : "Invisible");
    for (ICanvasVisibleListener* listener : Object().FindAll<ICanvasVisibleListener>())
        listener->SetVisible(isVisible);
}

void BaseEntityHudObserverComponent::SetAngle(float degrees) {
    if (_rotationRoot && IsActive()) _rotationRoot->LocalRotation = Math::FromEuler({0, 0, degrees});
}

void BaseEntityHudObserverComponent::SetDistanceFromCameraTarget(float metres) {
    float alpha =
        _visibilityCurve.Evaluate(Math::Clamp01((metres - _minDistance) / (_maxDistance - _minDistance)));
    if (IsOfPlace()) { // one that is close, but out of sight, must be found
        _isNear = metres < _inViewFrom;
        // Fades in over the 2 metres beyond _inViewFrom: if that is 5, a place 6 metres away gets
        // at most 0.5.
        const float inView = std::min(alpha, Math::Clamp01((metres - _inViewFrom) / 2));
        alpha = IsPlain(_isOutOfView && alpha > 0 ? 1 : inView);
    }
    if (_apart && _followed && !IsOwn()) { // or it would seem to be that of whoever stands behind him
        // An inactive target counts as unseen, and a close foe as fully seen without a sight
        // check.
        const float seen = !_followed->IsActive() ? 0
                           : IsCloseFoe()
                               ? 1
                               : ShareInSight() * VisibilityOfFigure(_followed->Position(), IsAllied());
        constexpr float far = 36; // metres: from there on a mark is larger than he
        _isInPicture = seen > 0.5f && metres < far;
        alpha = IsPlain(alpha * seen);
    }
    _alphaGroup->Alpha = alpha;
    constexpr float clearly = 1.5f; // metres
    // The limit drops by 1.5 metres once far, so the flag doesn't flicker at the border: with 30,
    // it sets beyond 30 and clears at 28.5.
    _isFar = metres > _farDistance - (_isFar ? clearly : 0);
}

void BaseEntityHudObserverComponent::SetCrowded(int others) {
    constexpr double patience = 0.4, calm = 1.2; ///< seconds
    const double now = MainLoop().Clock.Time;
    // Each crowded or far call pushes the moment back, so 1.2 s must pass without one unless
    // IsNeeded holds.
    if (others > 0 || _isFar) _aloneFrom = now + calm;
    const bool isShown = IsNeeded() || now >= _aloneFrom;
    _isNameWanted = isShown && !_isCovering && _hasRoomForName && !_isOverOther && !IsCalled();
    // The name must then be wanted for 0.4 s without a break. If the last crowded call came at 10
    // s, it shows from about 11.6 s. A strike hides it at once and starts this wait again.
    if (!_isNameWanted || IsStruck()) _namedFrom = now + patience;
    _isNamed = now >= _namedFrom;
    TrySet(_stateComponent, IsStruck() ? "Struck" : _isNamed ? "Named" : "Plain");
}

void BaseEntityHudObserverComponent::SetCovering(bool isCovering) {
    _isCovering = _yields && isCovering;
    if (_yields) TrySet(_stateComponent, isCovering ? "Covering" : "Free");
    // The name is dropped here rather than at the next SetCrowded.
    if (_isCovering && std::exchange(_isNamed, false)) // or it would hang there without its bar
        TrySet(_stateComponent, "Plain");
}

void BaseEntityHudObserverComponent::Init() {
    // Set directly, since SetVisible would return early on an unchanged false and leave the state
    // untouched.
    _isVisible = _isNamed = false;
    TrySet(_stateComponent, "Invisible");
    SetOutOfView(true);
    TrySet(_stateOutOfViewComponent, "Inactive");
}

void BaseEntityHudObserverComponent::Follow(SceneObject& object) {
    LetGo();
    _followed = &object;
    _following += Facade().Canvas.Bind(*this, _isInSafeArea);
}

void BaseEntityHudObserverComponent::Follow(int networkId,
                                            std::function<SceneObject&(BaseEntityView&)> part) {
    LetGo();
    // An id of 0 only lets go of the old target.
    if (networkId == 0) return;
    // The function is captured by value because the subscription outlasts this call.
    _following += Facade().CurrentTarget.OnTarget(
        networkId, [this, part](BaseEntityView& view) { _followed = &part(view); });
    _following += Facade().Canvas.Bind(*this, _isInSafeArea);
}

} // namespace Quarvel
