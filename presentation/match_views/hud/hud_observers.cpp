// What keeps a bar or a marker over a thing of the match, and other objects on a hero.
#include "client/view_components/states/state_component.h"
#include "engine/math/curve.h"
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/math/steering.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/closeness.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/canvas.h"
#include "foundation/characters/character.h"
#include "presentation/match/canvas_system.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/abilities/kinetic_views.h"
#include "presentation/match_views/characters/character_view.h"
#include "presentation/match_views/effects/behind_local_hero.h"
#include "presentation/match_views/level/breakable_view.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

namespace {

/// The bone of that slot where the view has one; otherwise the view itself.
SceneObject& FollowedPart(const BaseEntityView& view, SkeletonSlot slot, SkeletonSlot ragdollSlot) {
    const CharacterRuntimeInfo* info = view.RuntimeInfo();
    SceneObject* bone = info ? info->TryGetTransform(info->IsRagdoll ? ragdollSlot : slot) : nullptr;
    return bone ? *bone : view.FollowTransform();
}

constexpr std::array Arms{SkeletonSlot::ShoulderLeft,  SkeletonSlot::ElbowLeft,  SkeletonSlot::HandLeft,
                          SkeletonSlot::ShoulderRight, SkeletonSlot::ElbowRight, SkeletonSlot::HandRight};

} // namespace

/// One state is "Visible" or "Invisible"; the other "OnScreen" or "OffScreen", and "Active" or "Inactive".
/// That of one that keeps apart is also "Named", "Struck" while a number shows, or "Plain" for who is far or
/// crowded; its number is "Above" or "Beside" it. One that _yields is "Free", or "Covering" somebody who
/// matters more, or his bar, or below a key.
class BaseEntityHudObserverComponent : public MatchView, public ICanvasStateObject {
public:
    BaseEntityHudObserverComponent() : MatchView(Target::Hero) {}

    Ui::Rect& ElementRect() const override { return Ui::Rect::Of(Object()); }
    glm::vec3 TargetPosition() const override {
        return _followed ? _followed->Position() + _worldOffset : glm::vec3();
    }
    glm::vec2 TargetCanvasOffsetPosition() const override { return _canvasPositionOffset; }
    DisplayOptions Options() const override { return _displayOptions; }
    bool KeepsApart() const override {
        return _isVisible && _apart && (_apart->Alpha > 0 || IsStruck()) &&
               (!_alphaGroup || _alphaGroup->Alpha > 0);
    }
    bool IsInPicture() const override {
        return KeepsApart() || (_isVisible && _isInPicture && _apart && _apart->Alpha > 0);
    }
    bool IsOfPlace() const override { return _yields && !_apart; }
    float Headroom() const override {
        if (IsOwn()) return 0;
        if (IsStruck() && !IsNumberBeside()) {
            constexpr float drift = 10;
            const Ui::Rect& number = Ui::Rect::Of(*_number);
            const float middle = (number.OffsetMin().y + number.OffsetMax().y) / 2;
            return middle + drift + (*number.Measure(Ui::Y) - ElementRect().Size().y) / 2;
        }
        return _isNamed || IsCalled() ? _headroom : 0;
    }
    float Overhang() const override {
        return _sign && _sign->IsActiveSelf() ? -Ui::Rect::Of(*_sign).OffsetMin().x : 0;
    }
    int Owner() const override { return PlayerNetworkId; }
    bool IsOwn() const override { return _apart && IsLocal(); }
    bool IsActive() const override {
        // What has faded with the distance must be able to come back.
        bool isActive = HasAll(_displayOptions, DisplayOptions::ShowDistanceFromCameraTarget) ||
                        !_alphaGroup || _alphaGroup->Alpha > 0;
        TrySet(_stateOutOfViewComponent, isActive ? "Active" : "Inactive");
        return isActive;
    }

    void SetOutOfView(bool isOutOfView) override {
        _isOutOfView = isOutOfView;
        TrySet(_stateOutOfViewComponent, isOutOfView ? "OffScreen" : "OnScreen");
    }
    /// The other listeners of its object hear of each change too.
    void SetVisible(bool isVisible) override {
        if (std::exchange(_isVisible, isVisible) == isVisible) return;
        TrySet(_stateComponent, isVisible ? "Visible" : "Invisible");
        for (ICanvasVisibleListener* listener : Object().FindAll<ICanvasVisibleListener>())
            listener->SetVisible(isVisible);
    }
    void SetAngle(float degrees) override {
        if (_rotationRoot && IsActive()) _rotationRoot->LocalRotation = Math::FromEuler({0, 0, degrees});
    }
    void SetDistanceFromCameraTarget(float metres) override {
        float alpha =
            _visibilityCurve.Evaluate(Math::Clamp01((metres - _minDistance) / (_maxDistance - _minDistance)));
        if (IsOfPlace()) { // one that is close, but out of sight, must be found
            const float inView = std::min(alpha, Math::Clamp01((metres - _inViewFrom) / 2));
            alpha = IsPlain(_isOutOfView && alpha > 0 ? 1 : inView);
        }
        if (_apart && _followed && !IsOwn()) { // or it would seem to be that of whoever stands behind him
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
        _isFar = metres > _farDistance - (_isFar ? clearly : 0);
    }
    /// Names make way at once, and return only after a while, or they would flicker as heroes pass each
    /// other.
    void SetCrowded(int others) override {
        constexpr double patience = 0.4, calm = 1.2; ///< seconds
        const double now = MainLoop().Clock.Time;
        if (others > 0 || _isFar) _aloneFrom = now + calm;
        const bool isShown = IsNeeded() || now >= _aloneFrom;
        const bool isNameWanted =
            isShown && !_isCovering && !_isLow && !_isOverOther && !IsCalled() && !IsStruck();
        if (!isNameWanted) _namedFrom = now + patience;
        _isNamed = isNameWanted && now >= _namedFrom;
        TrySet(_stateComponent, IsStruck() ? "Struck" : _isNamed ? "Named" : "Plain");
        if (_number && !IsOwn()) TrySet(_stateComponent, IsNumberBeside() ? "Beside" : "Above");
    }
    void SetLow(bool isLow) override { _isLow = isLow; }
    void SetOverOther(bool isOverOther) override { _isOverOther = isOverOther; }
    void SetCovering(bool isCovering) override {
        _isCovering = _yields && isCovering;
        if (_yields) TrySet(_stateComponent, isCovering ? "Covering" : "Free");
        if (_isCovering && std::exchange(_isNamed, false)) // or it would hang there without its bar
            TrySet(_stateComponent, "Plain");
    }

protected:
    /// Also in a crowd and from afar, where the others have no name.
    virtual bool IsNeeded() const { return false; }
    /// How clearly its owner stands out from behind the level's walls.
    virtual float ShareInSight() const { return 1; }
    bool IsOverOther() const { return _isOverOther; }
    bool IsCalled() const { return _call && _call->IsActiveSelf(); }

    void Init() override {
        _isVisible = _isNamed = false;
        TrySet(_stateComponent, "Invisible");
        SetOutOfView(true);
        TrySet(_stateOutOfViewComponent, "Inactive");
    }
    void OnDisposing() override { _following.Dispose(); }
    void LetGo() {
        _following.Dispose();
        _followed = {};
    }
    void Follow(SceneObject& object) {
        LetGo();
        _followed = &object;
        _following += Facade().Canvas.Bind(*this, _isInSafeArea);
    }
    /// 0 only lets go.
    void Follow(int networkId, std::function<SceneObject&(BaseEntityView&)> part) {
        LetGo();
        if (networkId == 0) return;
        _following += Facade().CurrentTarget.OnTarget(
            networkId, [this, part](BaseEntityView& view) { _followed = &part(view); });
        _following += Facade().Canvas.Bind(*this, _isInSafeArea);
    }

    Ref<SceneObject> _followed;
    Ref<StateComponent> _stateComponent, _stateOutOfViewComponent;

private:
    /// It comes and goes at once: a faint one would look like a fault.
    bool IsPlain(float share) { return _isPlain = share > (_isPlain ? 0.3f : 0.7f); }
    bool IsStruck() const { return _number && _number->IsActiveSelf(); }
    /// Instead of in the place of the name: where that is taken, or close below the score.
    bool IsNumberBeside() const { return _isLow || IsCalled(); }

    glm::vec2 _canvasPositionOffset{0};
    glm::vec3 _worldOffset{0};
    bool _isInSafeArea = false;
    Ref<Ui::CanvasGroup> _alphaGroup;
    Ref<Ui::CanvasGroup> _apart; ///< while it is seen, those of others are kept off it
    DisplayOptions _displayOptions = DisplayOptions::ShowOnScreen;
    float _minDistance = 3, _maxDistance = 6;
    float _inViewFrom = -2;   ///< a place that is in view and nearer is seen itself
    float _farDistance = 0;   ///< from there on who isn't needed has no name
    float _headroom = 0;      ///< of a name
    Ref<SceneObject> _number; ///< what may show in place of the name, or beside the bar
    Ref<SceneObject> _sign;   ///< what may show at the left end of a bar
    Ref<SceneObject> _call;   ///< what must show in place of the name
    bool _yields = false;
    Curve _visibilityCurve{{{0, 0}, {1, 1}}};
    Ref<SceneObject> _rotationRoot;
    DisposableList _following;
    bool _isVisible = false, _isFar = false, _isNamed = false, _isCovering = false, _isOutOfView = false,
         _isPlain = false, _isLow = false, _isInPicture = false, _isOverOther = false;
    double _namedFrom = 0, _aloneFrom = 0;
    FIELDS(BaseEntityHudObserverComponent, _canvasPositionOffset, _worldOffset, _isInSafeArea, _alphaGroup,
           _apart, _displayOptions, _minDistance, _maxDistance, _inViewFrom, _farDistance, _headroom, _number,
           _sign, _call, _yields, _visibilityCurve, _rotationRoot, _stateComponent, _stateOutOfViewComponent);
};

/// Over the hero that a player has in play, and down with him when he falls. The local player's own bar is
/// below the lowest point of his hero on the screen, where it hides neither him nor whom he fights. It goes
/// by the room that a body needs, so that his steps don't shake it. Its state is also "Hurt", badly, or
/// "Well".
class CurrentHeroHudObserverComponent final : public BaseEntityHudObserverComponent {
    void Init() override {
        BaseEntityHudObserverComponent::Init();
        _lying = 0;
        Join(UpdateGroup::Hud, [this] {
            _lying = Math::Approach(_lying, ShareOfFall(), 14, FrameTime());
            if (const Camera* eye = Facade().Canvas.Camera(); eye && _skin && _followed) FollowBody(*eye);
            auto* body = _followed ? _body->Object().Find<BehindLocalHeroView>() : nullptr;
            const bool isHidden = body && _hasFallen && body->IsHidden();
            _behindHero = Math::Approach(_behindHero, isHidden ? 1.0f : 0.0f, 14, FrameTime());
            const float close = _isCloseFoe ? 5 : 4.5f; // metres
            const std::optional<glm::vec3> player = FollowedPlace();
            _isCloseFoe = body && player && glm::distance(*player, _followed->Position()) < close &&
                          body->IsInSightOf(*player);
            const float left = _followed ? VisibilityOfFigure(_followed->Position(), IsAllied()) : 1;
            _hasFaded = left < (_hasFaded ? 0.6f : 0.4f);
            constexpr float toFade = 0.25f; // seconds
            _inSight = Math::MoveTowards(_inSight, IsAimedAt() || IsInSight(), FrameTime() / toFade);
            if (IsOwn()) TrySet(_stateComponent, IsHurt() ? "Hurt" : "Well");
        });
    }
    glm::vec3 TargetPosition() const override {
        const glm::vec3 behind = ShownBehind(_body.Get()),
                        standing = BaseEntityHudObserverComponent::TargetPosition() + behind;
        const Camera* eye = Facade().Canvas.Camera();
        if (_followed && eye && _halfWidth > 0) return standing + ToMiddleOfPicture(standing, *eye);
        if (!_followed || !eye || (_outline.IsEmpty() && !IsOwn())) return standing; // a ball
        const glm::vec3 up = eye->Object().Rotation() * Math::Up;
        if (!IsOwn()) {
            const glm::vec3 right = eye->Object().Rotation() * Math::Right;
            const float aside = glm::mix(glm::dot(behind, right), _outline.Center().x, _lying);
            return OverHero(_followed->Position() + aside * right + (_outline.Max.y + _gap) * up,
                            eye->Object().Position());
        }
        const glm::vec3 middle = _followed->Position() + behind, way = eye->Object().Position() - middle;
        const glm::vec3 hips = _hips ? _hips->Position() : middle, head = _head ? _head->Position() : hips;
        const glm::vec3 nearer = glm::vec3(way.x, 0, way.z) / std::max(std::hypot(way.x, way.z), 0.01f);
        // Who lies reaches as far to the one side of his hips with his legs as to the other with his head.
        const float reach = std::abs(glm::dot(head - hips, up));
        const glm::vec3 heels = middle - glm::vec3(0, _toFoot, 0) + nearer * _girth;
        return glm::mix(heels, hips - up * (_reach + reach), _lying);
    }
    glm::vec2 TargetCanvasOffsetPosition() const override {
        return IsOwn() ? _ownOffset : BaseEntityHudObserverComponent::TargetCanvasOffsetPosition();
    }
    /// To the last part of him that leaves the picture. Who is so close to the eye that he has faded has left
    /// it below.
    glm::vec3 ToMiddleOfPicture(const glm::vec3& head, const Camera& eye) const {
        const glm::quat turn = eye.Object().Rotation();
        const glm::vec3 seen = glm::inverse(turn) * (head - eye.Object().Position());
        const float edge = -seen.z * std::tan(eye.FieldOfView / 2 * Math::DegreesToRadians);
        constexpr float aboveHead = 0.4f, beyond = 1.05f;
        return turn * glm::vec3(std::clamp(-seen.x, -_halfWidth, _halfWidth),
                                _hasFaded ? std::min(beyond * edge - seen.y, 0.f)
                                          : std::clamp(-seen.y, -_halfWidth, aboveHead),
                                0);
    }
    /// Of who lies behind the player's hero: the bar stands over both.
    glm::vec3 OverHero(const glm::vec3& place, const glm::vec3& eye) const {
        const std::optional<glm::vec3> hero = FollowedPlace();
        if (!hero || _behindHero == 0) return place;
        const glm::vec3 crown = *hero + 1.5f * Math::Up - eye, way = place - eye;
        const float above =
            eye.y + crown.y * std::hypot(way.x, way.z) / std::max(std::hypot(crown.x, crown.z), 0.1f);
        return {place.x, glm::mix(place.y, std::max(place.y, above), _behindHero), place.z};
    }
    /// What is nearer than the player's hero makes way for him.
    bool IsInSight() {
        const Camera* eye = Facade().Canvas.Camera();
        const std::optional<glm::vec3> player = FollowedPlace();
        if (!_followed || !eye || !player) return true;
        if (!_level) _level = _followed->Scene()->Top.FindInTree<LevelDressing>();
        constexpr float toSide = 0.8f, toCrown = 0.3f; // metres: half of him may stand out
        const glm::vec3 from = eye->Object().Position(), aside = eye->Object().Rotation() * Math::Right;
        return !_level || std::ranges::any_of(std::array{0.0f, toSide, -toSide}, [&](float side) {
            const glm::vec3 part = _followed->Position() + side * aside + toCrown * Math::Up;
            const float share = glm::distance(from, *player) / std::max(glm::distance(from, part), 0.01f);
            return share >= 1 || _level->AreInSight(glm::mix(from, part, share), part);
        });
    }
    /// From 0 for who stands, or crouches, to 1 for who lies: who gets up is between them. Who lands from a
    /// jump is as low, and the others' bars follow his head, but the own one stays at his feet.
    float ShareOfFall() const {
        constexpr float crouching = -0.35f, lying = -0.65f; // the hips, from the middle of who stands
        if (_hasFallen || !_hips || !_followed) return _hasFallen ? 1 : 0;
        const float hips = _hips->Position().y - _followed->Position().y;
        const float share = Math::Clamp01((hips - crouching) / (lying - crouching));
        return IsOwn() ? std::min(share, _lying) : share;
    }
    /// Over him there is room for whatever he does. His arms don't count, or each swing would shake his bar,
    /// and so would his steps if it came down at once.
    void FollowBody(const Camera& eye) {
        const glm::vec3 right = eye.Object().Rotation() * Math::Right,
                        up = eye.Object().Rotation() * Math::Up;
        constexpr float far = 1000;
        Ui::Box seen{glm::vec2(far), glm::vec2(-far)};
        for (const std::size_t part : _trunk)
            for (const glm::mat4& solid : _skin->Model->Bones()[part].Solids) {
                const glm::mat4 ball = _skin->BoneMatrix(part) * solid;
                const glm::vec3 way = glm::vec3(ball[3]) - _followed->Position();
                const glm::vec2 middle(glm::dot(way, right), glm::dot(way, up)),
                    reach(glm::length(right * glm::mat3(ball)), glm::length(up * glm::mat3(ball)));
                seen = {glm::min(seen.Min, middle - reach), glm::max(seen.Max, middle + reach)};
            }
        if (seen.Min.x == far) return;
        if (_outline.IsEmpty()) _outline = seen;
        const float grows = 14, shrinks = glm::mix(2.0f, 8.0f, _lying);
        auto follow = [&](float& edge, float goal, bool isOut) {
            edge = Math::Approach(edge, goal, isOut ? grows : shrinks, FrameTime());
        };
        for (const int axis : {Ui::X, Ui::Y}) {
            follow(_outline.Min[axis], seen.Min[axis], seen.Min[axis] < _outline.Min[axis]);
            follow(_outline.Max[axis], seen.Max[axis], seen.Max[axis] > _outline.Max[axis]);
        }
    }
    /// All but his arms.
    std::vector<std::size_t> FindTrunk(const CharacterRuntimeInfo& body) const {
        std::vector<std::size_t> trunk;
        for (std::size_t i = 0; _skin && _skin->Model && i < _skin->Model->Bones().size(); i++)
            if (std::ranges::none_of(Arms, [&](SkeletonSlot slot) {
                    const SceneObject* part = body.TryGetTransform(slot);
                    return part && part->Name == _skin->Model->Bones()[i].Name;
                }))
                trunk.push_back(i);
        return trunk;
    }
    void OnChangeEntityId(int, int hero) override {
        Follow(hero, [this](BaseEntityView& view) -> SceneObject& {
            const CharacterRuntimeInfo* body = view.RuntimeInfo();
            _body = &view;
            _hasFallen = body && body->IsRagdoll;
            _hips = body && _gap > 0 ? body->TryGetTransform(SkeletonSlot::Pelvis) : nullptr;
            _head = body ? body->TryGetTransform(SkeletonSlot::Head) : nullptr;
            _skin =
                body && _gap > 0 ? dynamic_cast<MeshRenderer*>(body->MainRenderers().at(0).Get()) : nullptr;
            if (_skin)
                _trunk = FindTrunk(*body);
            else
                _outline = {};
            return FollowedPart(view, IsOwn() ? SkeletonSlot::None : _slot, _ragdollSlot);
        });
        _aiming = Facade().AimTarget.OnWeaponTarget(hero, [this] { _aimedAt = MainLoop().Clock.Time; });
    }
    void OnDisposing() override {
        BaseEntityHudObserverComponent::OnDisposing();
        _aiming = {};
    }
    float BodyHeight() const override {
        const Camera* eye = Facade().Canvas.Camera();
        if (_gap == 0 || !_followed || !eye) return 0;
        constexpr float ball = 2;
        if (_outline.IsEmpty()) return IsOwn() ? -ball : ball;
        const float from =
            glm::dot(TargetPosition() - _followed->Position(), eye->Object().Rotation() * Math::Up);
        return from - (IsOwn() ? _outline.Max.y : _outline.Min.y);
    }
    float BodyWidth() const override {
        return _outline.IsEmpty() ? BaseEntityHudObserverComponent::BodyWidth() : _outline.Size().x;
    }
    bool IsNeeded() const override { return IsOwn() || IsAimedAt() || (IsAllied() && IsHurt()); }
    void SetCrowded(int others) override {
        BaseEntityHudObserverComponent::SetCrowded(others);
        const bool isWhole = _health.Last<"Hp">() >= _health.Last<"MaxHp">();
        _isBare = !IsNeeded() && !IsCalled() && isWhole && Overhang() == 0 && others > (_isBare ? 0 : 1) &&
                  !_isCloseFoe;
    }
    void SetCovering(bool isCovering) override {
        const bool isIdle = IsAllied() && !IsNeeded() && !IsCalled() && Overhang() == 0;
        BaseEntityHudObserverComponent::SetCovering(isCovering || _isBare || (isIdle && IsOverOther()));
    }
    bool IsBare() const override { return _isBare; }
    bool IsCloseFoe() const override { return _isCloseFoe; }
    float ShareInSight() const override { return _hasFaded ? 0 : _inSight; } // an arrow points to him then
    bool IsHurt() const override {
        const int hp = _health.Last<"Hp">();
        return hp > 0 && static_cast<float>(hp) < _hurtShare * static_cast<float>(_health.Last<"MaxHp">());
    }
    bool IsAimedAt() const override {
        constexpr double memory = 0.5; ///< seconds: who is lost for a moment stays the target
        return _aimedAt && MainLoop().Clock.Time - *_aimedAt < memory;
    }

    SkeletonSlot _slot{}, _ragdollSlot{};
    glm::vec2 _ownOffset{0};          ///< of the own bar, on the canvas
    float _toFoot = 1, _girth = 0.5f; ///< of who stands, from his middle
    float _reach = 0.85f;             ///< of who lies, beyond the middle of his head
    float _gap = 0;                   ///< of a bar, above all of him; 0 for what doesn't go by his body
    float _halfWidth = 0; ///< of whom a marker stands for only when nothing of him is in the picture
    Ref<BaseEntityView> _body;
    Ref<SceneObject> _hips, _head;
    Ref<MeshRenderer> _skin;
    bool _hasFallen = false, _hasFaded = false;
    float _lying = 0;                ///< follows ShareOfFall
    std::vector<std::size_t> _trunk; ///< of the skin's bones
    Ui::Box _outline; ///< of the trunk as the eye sees it, in metres from his middle; empty for a ball
    float _inSight = 1, _behindHero = 0;
    bool _isCloseFoe = false;
    bool _isBare = false; ///< in a crowd only who has lost health has a bar
    Ref<LevelDressing> _level;
    float _hurtShare = 0.35f;
    Watch<IHpOutputComponent> _health{*this};
    Subscription _aiming;
    std::optional<double> _aimedAt;
    FIELDS_OF(CurrentHeroHudObserverComponent, BaseEntityHudObserverComponent, _slot, _ragdollSlot,
              _ownOffset, _toFoot, _girth, _halfWidth, _reach, _gap, _hurtShare);
};
REGISTER_CONTENT(CurrentHeroHudObserverComponent);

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

/// Over what its owner aims at. Its state is also "Enabled" or "Disabled".
class AimMarkerHUDComponent final : public BaseEntityHudObserverComponent, public IAimMarker {
public:
    void SetTarget(int networkId) override {
        Follow(networkId, [](BaseEntityView& view) -> SceneObject& { return view.FollowTransform(); });
        _stateComponent->SetValue(_followed ? "Enabled" : "Disabled");
    }
};
REGISTER_CONTENT(AimMarkerHUDComponent);

/// Keeps its own object, a mark, on the hero that a player has in play.
class CurrentHeroObserverComponent final : public MatchView {
public:
    CurrentHeroObserverComponent() : MatchView(Target::Hero) {}

private:
    void Init() override {
        Join(_slot == SkeletonSlot::None ? UpdateGroup::NoTransformDependency
                                         : UpdateGroup::TransformDependency,
             [this] {
                 if (!_followTransform) return;
                 Object().SetPosition(_followTransform->Position());
                 if (!_noObserveRotation) Object().SetRotation(_followTransform->Rotation());
             });
    }
    void OnChangeEntityId(int, int hero) override {
        _followTransform = {};
        _following = Facade().CurrentTarget.OnTarget(hero, [this](BaseEntityView& view) {
            _followTransform = &FollowedPart(view, _slot, _ragdollSlot);
        });
    }
    void OnDisposing() override { _following.reset(); }

    SkeletonSlot _slot{}, _ragdollSlot{};
    bool _noObserveRotation = false;
    Ref<SceneObject> _followTransform;
    Subscription _following;
    FIELDS(CurrentHeroObserverComponent, _slot, _ragdollSlot, _noObserveRotation);
};
REGISTER_CONTENT(CurrentHeroObserverComponent);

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
