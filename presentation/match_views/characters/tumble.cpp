// How the dead fall: a moment's stop, off the blow like a star, flat on the back, and gone with a pop, long
// before the match takes the body away. That says where it lies; this shapes what is drawn. Who is only
// knocked down hits the floor, too.
#include "client/services/audio/audio_component.h"
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/math/steering.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/closeness.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/characters/character_view.h"
#include "presentation/match_views/characters/limb.h"
#include "presentation/match_views/characters/thrown.h"
#include "presentation/match_views/characters/weapon_aim.h"
#include "presentation/match_views/effects/renderer_effects.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

/// On a ragdoll, after the view that poses it.
class TumbleView final : public MatchView {
    // Seconds since his last blow
    static constexpr float Hit = 0.1f, Landed = 0.66f, Gone = 1.15f;

    void Init() override {
        _body = Object().Find<BaseBodyView>();
        _level = Object().Scene()->Top.FindInTree<LevelDressing>();
        Disposables += BindTo(CharacterNetworkId, _hp);
        Disposables += Facade().Events.Of(PlayerNetworkId).FinalHit.Subscribe([this](const glm::vec3& way) {
            _blow = way;
        });
        for (ParticleSystem* system : _stars->Object().FindAllInTree<ParticleSystem>(Inactive::Include))
            system->StartColor = IsAllied() ? _allyColor : _enemyColor;
        Join(UpdateGroup::Animation, [this] {
            Update();
            if (_level && Object().IsActive() && !_isGone) DarkenFloor();
        });
    }

    void OnDisable() override {
        _place.reset();
        _fall = 0;
        if (!_body || _seconds == 0) return;
        _seconds = 0;
        _isGone = false;
        _blow = {};
        SetGlow(*_body->RuntimeInfo(), Color::White, 0);
        ShowOut(false);
        _body->RuntimeInfo()->MainBone->LocalScale = glm::vec3(1);
        _body->RuntimeInfo()->SetRenderersEnabled(true);
    }

    void Update() {
        const bool wasMissed = Facade().IsBack();
        if (!Object().IsActive() || _isGone) return;
        SceneObject& hips = *_body->RuntimeInfo()->MainBone;
        if (_hp.Last<"Hp">() > 0) return FeelFloor(hips.Position(), wasMissed);
        if (_seconds == 0) {
            _start = hips.Position();
            _startTurn = hips.Rotation();
            _faced = Math::LookRotation(Level(_startTurn * Math::Forward, Math::Forward));
            _way = {};
            _end = {};
            _facesEye = FacesEye(_startTurn);
            ShowOut(true);
        }
        const float before = _seconds;
        _seconds = wasMissed ? std::max(_seconds, Gone) : _seconds + FrameTime();
        auto passes = [&](float moment) { return before < moment && _seconds >= moment; };
        if (passes(Hit) && !wasMissed) Throw();
        SetGlow(*_body->RuntimeInfo(), Color::White, 0.5f * std::max(1 - _seconds / Hit, 0.f));
        Place(hips);
        if (passes(Landed)) _weaponWay = RoomForWeapon();
        Pose();
        if (passes(Landed) && !wasMissed) RaiseDust(hips.Position());
        // One who explodes is seen until then.
        if (_seconds >= Gone && Facade().Helper.MatchModifier != MatchModifierType::ExplosionOnDeath)
            Vanish(hips.Position(), !wasMissed);
    }

    /// Who is out has no line.
    void ShowOut(bool isOut) const {
        CharacterRuntimeInfo& body = *_body->RuntimeInfo();
        body.IsKnockedOut = isOut;
        body.EachRenderer([&](Renderer& renderer) { renderer.Overrides.SetFloat("_Silhouette", !isOut); });
    }

    /// Below him, the more the nearer he is.
    void DarkenFloor() const {
        constexpr float highest = 1.5f, reach = 1.1f; // metres
        for (SkeletonSlot slot : {SkeletonSlot::Pelvis, SkeletonSlot::Head}) {
            const glm::vec3 place = Bone(slot).Position();
            const auto floor = _level->FloorBelow(place + 0.3f * Math::Up);
            if (!floor) continue;
            const float nearness = Math::Clamp01(1.2f - (place.y - *floor) / highest);
            _level->Shade({place.x, *floor, place.z}, reach, nearness * VisibilityOfFigure(place));
        }
    }

    void RaiseDust(const glm::vec3& place) const {
        _dust->Object().SetPosition(place);
        if (!Facade().Splash(place, 1)) _dust->Play();
    }

    /// Of who lives.
    void FeelFloor(const glm::vec3& place, bool wasMissed) {
        constexpr float hard = 2, near = 0.6f; // metres a second, and metres
        const float seconds = FrameTime();
        if (seconds <= 0) return;
        const glm::vec3 moved = place - _place.value_or(place);
        _place = place;
        _fall = wasMissed || glm::length(moved) > FarthestStep ? 0 : std::max(_fall, -moved.y / seconds);
        const auto floor = _level ? _level->FloorBelow(place + near * Math::Up) : std::nullopt;
        if (floor && place.y - *floor < near && std::exchange(_fall, 0.f) > hard) RaiseDust(place);
    }

    SceneObject& Bone(SkeletonSlot slot) const { return *_body->RuntimeInfo()->TryGetTransform(slot); }

    /// On his back.
    glm::quat Lying() const { return _faced * Math::FromEuler({-90, 0, 0}); }

    /// Off the blow, with his head ahead if he saw it come.
    void Throw() {
        const glm::vec3 ahead = Level(_startTurn * Math::Forward, Math::Forward);
        _way = Level(_blow.value_or(-ahead), -ahead);
        const bool isBackwards = glm::dot(_way, ahead) < 0.2f;
        _faced = Math::LookRotation(isBackwards ? -_way : _way);
        _faced = Math::FromEuler({0, AcrossPicture(Lying()), 0}) * _faced;
        _side = glm::dot(Lying() * Math::Up, Thrown(false, 0) * Math::Right) < 0 ? -1.f : 1.f;
    }

    /// The match knows him by his middle, but he is as wide as he is long, and his head reaches further.
    glm::vec3 AwayFromWalls(glm::vec3 middle, float share) const {
        constexpr float halfLength = 1.1f, face = 1.15f, hat = 0.4f; // metres
        if (!_level) return middle;
        middle = _level->AwayFromWalls(middle, share * halfLength);
        const glm::vec3 head = middle - share * face * (_faced * Math::Forward);
        return middle + _level->AwayFromWalls(head, share * hat) - head;
    }

    /// So high above the floor there, or above the lower one beyond its edge.
    glm::vec3 OnFloor(glm::vec3 place) const {
        constexpr float thick = 0.3f, step = 0.3f; // metres
        const auto floor = _level ? _level->FloorBelow(place + step * Math::Up) : std::nullopt;
        if (floor) place.y = *floor + thick;
        return place;
    }

    /// His body may hang over a wall. He lies beside it, and what he lies on there may have an edge, too.
    glm::vec3 FindRest(glm::vec3 place) const {
        for (int tries = 0; tries < 3; tries++)
            place = AwayFromWalls(OnFloor(place), 1);
        constexpr float highest = 10;
        const bool hasNoRoom = _level && _level->StandsBetween(place, place);
        return OnFloor(hasNoRoom ? place + highest * Math::Up : place);
    }

    /// What is steeper is an edge.
    glm::quat SlopeAt(const glm::vec3& place) const {
        constexpr float reach = 0.3f, steepest = 0.7f;
        auto rise = [&](const glm::vec3& way) {
            return (OnFloor(place + reach * way).y - OnFloor(place - reach * way).y) / (2 * reach);
        };
        const glm::vec3 normal(-rise(Math::Right), 1, -rise(Math::Forward));
        return std::hypot(normal.x, normal.z) < steepest
                   ? Math::FromToRotation(Math::Up, glm::normalize(normal))
                   : Math::Identity;
    }

    void Place(SceneObject& hips) {
        constexpr float high = 1.1f, ahead = 0.35f; // metres; he slides on
        const float share = Math::Clamp01((_seconds - Hit) / (Landed - Hit));
        const glm::vec3 lies = hips.Position(), moved = lies - std::exchange(_lay, lies);
        // While he comes down, no wall lets him through, wherever his body goes.
        const bool comesDown = _end && share > 0.5f;
        _rest = FindRest(comesDown ? _rest + glm::vec3(moved.x, 0, moved.z) : lies + ahead * _way);
        // His body may slide off an edge after he has landed.
        _end = _end ? glm::mix(_rest, *_end, std::exp(-12 * FrameTime())) : _rest;
        const glm::vec3 flies = glm::mix(_start, *_end, share) + 4 * high * share * (1 - share) * Math::Up;
        _speed = (*_end - _start + 4 * high * (1 - 2 * share) * Math::Up) / (Landed - Hit);
        hips.SetPosition(AwayFromWalls(flies, Math::Clamp01(3 * share)));
        const glm::quat flying = Thrown(_facesEye, _side * (60 * std::sqrt(share) +
                                                            360 * glm::smoothstep(0.f, 0.8f, share))),
                        turned =
                            Math::Slerp(flying, SlopeAt(*_end) * Lying(), glm::smoothstep(0.7f, 1.f, share));
        hips.SetRotation(Math::Slerp(_startTurn, turned, Math::Clamp01(5 * share)));

        const float since = _seconds - Landed;
        const float flat = since < 0 ? 0 : std::exp(-7 * since) * std::cos(19 * since);
        hips.SetPosition(hips.Position() + std::max(-flat, 0.f) * Math::Up); // he bounces
        const float swells = glm::smoothstep(Gone - 0.1f, Gone, _seconds);
        hips.LocalScale =
            (1 + 0.25f * swells) * glm::vec3(1 + 0.3f * flat, 1 + 0.2f * flat, 1 - 0.55f * flat);
    }

    static glm::vec3 Level(glm::vec3 way, const glm::vec3& otherwise) {
        way.y = 0;
        return glm::length(way) > 0.01f ? glm::normalize(way) : otherwise;
    }

    /// -1 is his left side.
    float TipsTo() const { return _facesEye ? -_side : _side; }

    void Pose() const {
        using enum SkeletonSlot;
        const CharacterRuntimeInfo& body = *_body->RuntimeInfo();
        const float since = std::max(_seconds - Landed, 0.f), lies = Math::Clamp01(8 * since);
        Sprawl{TipsTo(), lies, _seconds, since, _speed}.Apply(body, Math::Clamp01((_seconds - Hit) / 0.1f));
        for (SkeletonSlot foot : {FootLeft, FootRight})
            Bone(foot).LocalRotation = Math::FromEuler({40, 0, 0});
        if (_level && lies > 0) LayLimbs(lies);
        if (since > 0) {
            TurnWeapon(body, _weaponWay, lies);
            RollWeapon(body, lies);
        }
        if (_level) KeepWeaponAboveFloor(body, *_level, lies);
    }

    /// By a share, on whatever is below each of them: they follow a slope, and may hang over an edge.
    void LayLimbs(float share) const {
        using enum SkeletonSlot;
        constexpr float drawn = 0.32f,
                        loose = 0.1f; // metres, by which his feet are nearer than they could be
        const CharacterRuntimeInfo& body = *_body->RuntimeInfo();
        const std::array<Limb, 2> legs = Legs(body);
        const int bent = TipsTo() < 0;
        const glm::vec3 aside = (bent ? 1.f : -1.f) * Level(Bone(Pelvis).Rotation() * Math::Right, _way);
        Lay(legs[bent], drawn, glm::normalize(aside + 0.4f * Math::Up), share);
        Lay(legs[1 - bent], loose, glm::normalize(Math::Up - 0.5f * aside), share);
        Lay(Arm(body, ShoulderLeft, ElbowLeft, HandLeft), 0, Math::Up, share);
        Lay(Arm(body, ShoulderRight, ElbowRight, HandRight), 0, Math::Up, share);
    }

    void Lay(const Limb& limb, float nearer, const glm::vec3& knee, float share) const {
        constexpr float step = 0.3f, thick = 0.12f, deepest = 0.6f; // metres
        const glm::vec3 end = limb.End.Position(), out = Level(end - limb.Upper.Position(), _way);
        const auto floor = _level->FloorBelow(end + step * Math::Up);
        if (!floor) return;
        const float down = glm::clamp(end.y - thick - *floor, 0.f, deepest);
        const std::array before{limb.Upper.LocalRotation, limb.Lower.LocalRotation, limb.End.LocalRotation};
        const SceneObject& root = *limb.Upper.Parent();
        limb.Reach({root.Position(), root.Rotation()},
                   {end - nearer * out - down * Math::Up, Math::LookRotation(out, knee)});
        limb.Upper.LocalRotation = Math::Slerp(before[0], limb.Upper.LocalRotation, share);
        limb.Lower.LocalRotation = Math::Slerp(before[1], limb.Lower.LocalRotation, share);
        limb.End.LocalRotation = Math::Slerp(before[2], limb.End.LocalRotation, nearer > 0 ? share : 0);
    }

    /// Beside him, or where no wall is in its way.
    glm::vec3 RoomForWeapon() const {
        constexpr float high = 0.3f, length = 1.6f; // metres, of the longest
        const glm::vec3 hand = Bone(SkeletonSlot::HandRight).Position();
        const glm::vec3 beside = Level(hand - _body->RuntimeInfo()->MainBone->Position(), _way);
        for (float turn : {0, 30, -30, 60, -60, 90, -90}) {
            const glm::vec3 way = Math::FromEuler({0, turn, 0}) * beside, from = hand + high * Math::Up;
            if (!_level || !_level->StandsBetween(from, from + length * way)) return way;
        }
        return beside;
    }

    void Vanish(const glm::vec3& place, bool bursts) {
        _isGone = true;
        _body->RuntimeInfo()->SetRenderersEnabled(false);
        if (!bursts) return;
        _burst->Object().SetPosition(place + 0.5f * Math::Up); // clear of the floor
        if (const Camera* eye = Camera::Main())                // or most stars would be seen from the side
            _burst->Object().SetRotation(
                Math::LookRotation(Level(eye->Object().Rotation() * Math::Forward, Math::Forward)));
        _burst->Play();
        _pop->Play();
    }

    Ref<ParticleSystem> _dust, _burst, _stars;
    Ref<AudioComponent> _pop;
    Color _allyColor, _enemyColor; ///< of the stars
    FIELDS(TumbleView, _dust, _burst, _stars, _pop, _allyColor, _enemyColor);

    Watch<IHpOutputComponent> _hp;
    Ref<BaseBodyView> _body;
    Ref<LevelDressing> _level;
    std::optional<glm::vec3> _blow; // from his killer to him
    float _seconds = 0;             // since he fell dead
    glm::vec3 _start{0}, _way{0};   // the way he is thrown
    glm::vec3 _speed{0};            // of his flight
    glm::vec3 _weaponWay{0};        // from his hand, as it lies
    glm::vec3 _lay{0}, _rest{0};    // where his body was, and where he is going to lie
    std::optional<glm::vec3> _end;  // what is shown of that
    glm::quat _startTurn = Math::Identity, _faced = Math::Identity;
    bool _facesEye = false;
    float _side = 1; // of the picture, to which his head falls
    bool _isGone = false;
    // Of who lives: where he was in the last frame, and the greatest speed of his fall
    std::optional<glm::vec3> _place;
    float _fall = 0;
};
REGISTER_CONTENT(TumbleView);

} // namespace Quarvel
