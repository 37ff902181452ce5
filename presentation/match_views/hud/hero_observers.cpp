// What keeps bars, markers and other marks on heroes.
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/math/steering.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/closeness.h"
#include "engine/time/frame_loop.h"
#include "foundation/characters/character.h"
#include "presentation/match_views/characters/character_view.h"
#include "presentation/match_views/effects/behind_local_hero.h"
#include "presentation/match_views/hud/hud_observer.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr std::array Arms{SkeletonSlot::ShoulderLeft,  SkeletonSlot::ElbowLeft,  SkeletonSlot::HandLeft,
                          SkeletonSlot::ShoulderRight, SkeletonSlot::ElbowRight, SkeletonSlot::HandRight};

} // namespace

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
            const float close = _isCloseFoe ? 5.5f : 5; // metres
            const std::optional<glm::vec3> player = FollowedPlace();
            const bool isInSight = IsInSight();
            _isCloseFoe = body && player && !IsAllied() &&
                          glm::distance(*player, _followed->Position()) < close &&
                          (isInSight || body->IsInSightOf(*player));
            const float left = _followed ? VisibilityOfFigure(_followed->Position(), IsAllied()) : 1;
            _hasFaded = left < (_hasFaded ? 0.6f : 0.4f);
            constexpr float toFade = 0.25f; // seconds
            _inSight = Math::MoveTowards(_inSight, IsAimedAt() || isInSight, FrameTime() / toFade);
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
                        up = eye.Object().Rotation() * Math::Up, place = _followed->Position();
        constexpr float far = 1000;
        Ui::Box seen{glm::vec2(far), glm::vec2(-far)};
        for (const std::size_t part : _trunk) {
            const glm::mat4 bone = _skin->BoneMatrix(part);
            const glm::vec3 across = right * glm::mat3(bone), along = up * glm::mat3(bone);
            for (const glm::mat4& ball : _skin->Model->Bones()[part].Solids) {
                const glm::vec3 way = glm::vec3(bone * ball[3]) - place;
                const glm::vec2 middle(glm::dot(way, right), glm::dot(way, up)),
                    reach(glm::length(across * glm::mat3(ball)), glm::length(along * glm::mat3(ball)));
                seen = {glm::min(seen.Min, middle - reach), glm::max(seen.Max, middle + reach)};
            }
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
        _isBare = IsAllied() && !IsNeeded() && !IsCalled() && isWhole && Overhang() == 0 &&
                  others > (_isBare ? 0 : 1);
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
    bool _isBare = false; ///< in a crowd a mate who has lost no health has no bar
    Ref<LevelDressing> _level;
    float _hurtShare = 0.35f;
    Watch<IHpOutputComponent> _health{*this};
    Subscription _aiming;
    std::optional<double> _aimedAt;
    FIELDS_OF(CurrentHeroHudObserverComponent, BaseEntityHudObserverComponent, _slot, _ragdollSlot,
              _ownOffset, _toFoot, _girth, _halfWidth, _reach, _gap, _hurtShare);
};
REGISTER_CONTENT(CurrentHeroHudObserverComponent);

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

} // namespace Quarvel
