/*
 * Shows a hero's body with the model of his skin, and as a ragdoll from the rotations that the
 * match sends. BaseBodyView loads the model, which must come before Init, as the ragdoll collects
 * its bones from it there. Afterwards Pose does the whole body at once: root, main bone and the
 * other bones, then sprawl, squeeze and feet, and at last walls and floor. Later steps read or
 * correct what earlier ones have set, so the order counts. Hits and landings only set speeds and
 * times, which the next Pose turns into movement.
 */
#include "presentation/match_views/characters/character_view.h"

#include "engine/math/rotation.h"
#include "engine/math/steering.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/characters/above_floor.h"
#include "presentation/match_views/characters/body_motion.h"
#include "presentation/match_views/characters/thrown.h"
#include "presentation/match_views/characters/weapon_aim.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(AimTargetViewComponent);
REGISTER_CONTENT(CharacterViewComponent);
REGISTER_CONTENT(RagdollViewComponent);

// A model without a bone for the slot falls back to info.Transform, and the offset is then
// measured from there.
void AimTargetViewComponent::Init(CharacterRuntimeInfo& info) {
    SceneObject* bone = info.TryGetTransform(_slot);
    _aimTransform = bone ? bone : info.Transform;
}

// The 1 makes the matrix move the offset as well as turn it. Before Init has found a bone, the
// view's own object serves.
glm::vec3 AimTargetViewComponent::TargetPosition() const {
    return (_aimTransform ? *_aimTransform : Object()).WorldMatrix() * glm::vec4(_offset, 1);
}

// ---- either body

BaseCharacterInfo& BaseBodyView::LoadView(MatchEntityStorage& entities, int skinId) {
    // Kept for UnloadView, which must hand the model back under the same skin and prefix that it
    // was loaded with.
    _skinId = skinId;
    _view = &entities.LoadEntity({skinId, _prefixSettings.Prefix});
    _view->MoveTo(Object(), Keep::Local);
    _info = _view->FindInTree<BaseCharacterInfo>(Inactive::SkipBelow);
    _aimTarget = _view->FindInTree<AimTargetViewComponent>(Inactive::SkipBelow);
    _info->Init(CharacterStateType::Core);
    return *_info;
}

void BaseBodyView::UnloadView() {
    Facade().Entities.UnloadEntity({_skinId, _prefixSettings.Prefix}, std::exchange(_view, {}).Get());
    // From here RuntimeInfo gives null and TargetPosition the object's own position, until
    // LoadView is called again.
    _info = {};
    _aimTarget = {};
}

glm::vec3 BaseBodyView::TargetPosition() const {
    return _aimTarget ? _aimTarget->TargetPosition() : Object().Position();
}

// ---- the hero

glm::vec3 ShownBehind(const BaseEntityView* body) {
    // No body, no loaded model and a ragdoll give zero. Height is left out: a model shown at {0.5,
    // 0.2, 0} from its object gives {0.5, 0, 0}.
    const CharacterRuntimeInfo* info = body ? body->RuntimeInfo() : nullptr;
    if (!info || info->IsRagdoll) return {};
    const glm::vec3 behind = info->BonesRoot->Parent()->Position() - body->Object().Position();
    return {behind.x, 0, behind.z};
}

void BaseAbilitySlotView::SetData(int abilityId, BaseBodyView& character) {
    _abilityId = abilityId;
    Character = &character;
}

void BaseAbilitySlotView::Activate() {
    for (MatchView* view : Object().FindAll<MatchView>())
        view->Bind();
}

void BaseAbilitySlotView::Deactivate() {
    for (MatchView* view : Object().FindAll<MatchView>())
        view->Unbind();
}

CharacterViewComponent::CharacterViewComponent() : BaseBodyView(Target::Character) {
    _active.On<"WeaponNetworkId">([this](int weapon) { SetWeapon(weapon); });
    // An empty optional leaves the abilities as they are, while an empty list switches them all
    // off.
    _active.On<"ActiveAbilityNetworkIds">([this](const std::optional<std::vector<int>>& abilities) {
        if (abilities) SetActiveAbilities(*abilities);
    });
}

// The old one goes first, so that the same id twice still ends with an active view. An id without
// a view is remembered but switches nothing on.
void CharacterViewComponent::SetWeapon(int networkId) {
    if (_allViewComponents.contains(_activeWeaponId)) _allViewComponents[_activeWeaponId]->Deactivate();
    if (_allViewComponents.contains(networkId)) _allViewComponents[networkId]->Activate();
    _activeWeaponId = networkId;
}

// Touches only what changes: from {3, 5} to {5, 8}, 3 is switched off, 8 on, and 5 goes on
// undisturbed. The old list must stay until the loop is through.
void CharacterViewComponent::SetActiveAbilities(const std::vector<int>& networkIds) {
    for (const auto& [id, view] : _allViewComponents) {
        bool is = std::ranges::count(networkIds, id), was = std::ranges::count(_activeAbilityNetworkIds, id);
        if (is != was) is ? view->Activate() : view->Deactivate();
    }
    _activeAbilityNetworkIds = networkIds;
}

// ---- his ragdoll

/// Nothing collides there. Below a shin that stands it is level, and behind one that lies it is stretched.
static void PutFoot(SceneObject& foot) {
    // Clamped, since rounding can push the value just past 1, where asin gives NaN. A lean of 20
    // degrees turns the foot by -20, which levels it; at 52.5 it is halfway between -35 and 75, so
    // 20; from 70 on it is 75.
    const float leans =
        glm::degrees(std::asin(glm::clamp(-(foot.Parent()->Rotation() * Math::Forward).y, -1.f, 1.f)));
    const float stretched = glm::smoothstep(35.f, 70.f, leans);
    foot.LocalRotation = Math::FromEuler({glm::mix(glm::clamp(-leans, -35.f, 25.f), 75.f, stretched), 0, 0});
}

RagdollViewComponent::RagdollViewComponent() {
    _pose.On<"Bones">([this](int index, const glm::quat& rotation) { _rotations.at(index) = rotation; });
    _hp.On<"Hp">([this](int hp) {
        // _lastHp starts at 0, so the first value counts as a gain and not as a hit. From 100 to
        // 75 of 100 calls Hit with 0.25; the blow that takes the last of them doesn't.
        const int lost = std::exchange(_lastHp, hp) - hp;
        if (lost > 0 && hp > 0 && IsRunning() && !IsCatchingUp())
            Hit(float(lost) / float(_hp.Last<"MaxHp">()));
    });
}

void RagdollViewComponent::Init() {
    CharacterRuntimeInfo& info = *_info->RuntimeInfo();
    info.IsRagdoll = true;
    info.SetMood(Mood::Hurt);
    for (IHiddenOnRagdoll* part : Object().FindAllInTree<IHiddenOnRagdoll>(Inactive::Include))
        dynamic_cast<SceneComponent&>(*part).Object().SetActive(false);

    std::map<int, glm::quat> adjustments;
    _info->TryGetBoneAdjustments(_mainBoneAdjustment, adjustments);
    std::map<int, int> boneIds = _info->RagdollSyncToBoneIdMap();
    _bones.clear();
    // Pose sets rotations in the world, so a parent must come before its children, or it would
    // turn them again after they were set.
    for (SceneObject* object : Object().Tree(Inactive::Include)) {
        if (object == info.MainBone.Get()) continue; // it is where the body is
        for (auto [index, id] : boneIds) {
            if (info.TryGetTransform(id) != object) continue;
            // The bone's own adjustment acts first, then the main one, then the rotation sent.
            // These products can't be swapped. A bone without an entry has the main one alone.
            _bones.push_back(
                {index, object,
                 adjustments.contains(id) ? _mainBoneAdjustment * adjustments[id] : _mainBoneAdjustment});
        }
    }
    Disposables += BindTo(CharacterNetworkId, _hp);
    Join(UpdateGroup::Animation, [this] { Pose(); });
    Join(UpdateGroup::LateOtherLogic, [this] {
        if (_level && IsRunning()) KeepLooseAboveFloor(*_info->RuntimeInfo(), *_level);
    });
}

// The body can be shown again for another fall, so what the last one left is cleared, and it is
// posed at once rather than first seen in its old pose.
void RagdollViewComponent::OnEnable() {
    _level = Object().Scene()->Top.FindInTree<LevelDressing>();
    _isLeftToHero = _wasLeftToHero = false;
    _isNew = true;
    // Long past, so that the blend from a former pose has no weight.
    _sinceRising = INFINITY;
    _aside = {};
    _turned = _wantedTurn = 0;
    _fall = _squeeze = _squeezing = _light = 0;
    _sprawl = {};
    // NaN fails the comparison in FeelFloor, so the first frame counts as a jump and gives no
    // speed.
    _before = glm::vec3(NAN);
    Pose();
}

// Holds for one Pose, so it has to be called again in each frame that the hero's view poses the
// body. The scale goes back to 1 because FeelFloor may have left the main bone squeezed.
void RagdollViewComponent::LeaveToHero() {
    _isLeftToHero = true;
    _info->MainBone()->LocalScale = glm::vec3(1);
    GoAlong();
}

/// The root does, for whoever follows it.
void RagdollViewComponent::GoAlong() {
    constexpr float standing = 0.7f; // metres higher
    const glm::vec3 place = _place.Last<"Position">();
    Object().SetPosition(place + _room.Follow(Facade(), PlayerNetworkId, place + standing * Math::Up,
                                              std::exchange(_isNew, false)));
}

void RagdollViewComponent::Pose() {
    if (!IsStarted() || !IsRunning()) return;
    const CharacterRuntimeInfo& body = *_info->RuntimeInfo();
    if (std::exchange(_isLeftToHero, false)) {
        _wasLeftToHero = true;
        return;
    }
    if (std::exchange(_wasLeftToHero, false)) { // he falls again
        // Taken before anything below overwrites the pose in which the hero's view left the body.
        _rose = {body, Object().Position()};
        _sinceRising = 0;
    }
    GoAlong();
    Flash(body);
    BodyMotion::EnlargeFromAfar(body);
    // It isn't among _bones, and goes before them because turning it turns all that hangs on it.
    if (SceneObject* main = _info->MainBone()) {
        main->SetPosition(Object().Position());
        main->SetRotation(_place.Last<"Rotation">() * _mainBoneAdjustment);
    }
    for (const Bone& bone : _bones) {
        // A bone for which nothing has been sent yet keeps the rotation it has.
        if (const auto& rotation = _rotations.at(bone.SyncIndex))
            bone.Transform->SetRotation(*rotation * bone.Adjustment);
    }
    if (!body.IsKnockedOut) { // the dead have their own way
        // This measures how high the hips are above the floor, so it comes before FeelFloor, which
        // may lift them.
        SpreadOut(body);
        FeelFloor(*body.MainBone);
    }
    for (SkeletonSlot foot : {SkeletonSlot::FootLeft, SkeletonSlot::FootRight})
        PutFoot(*body.TryGetTransform(foot));
    _sinceRising += FrameTime();
    _sinceHit += FrameTime();
    // Falls from 1 to 0 within 0.2 seconds: after 0.1 the former pose still has half the weight.
    const float rises = 1 - glm::smoothstep(0.f, 0.2f, _sinceRising);
    _rose.Hold(body, Object().Position(), rises, rises);
    if (!_level) return;
    // Before the floor, which then is sought where he ends up.
    if (!body.IsKnockedOut) KeepOutOfWalls();
    KeepAboveFloor(body, *_level);
    LayWeaponAside(body, *_level);
}

void RagdollViewComponent::SpreadOut(const CharacterRuntimeInfo& body) {
    constexpr float soon = 0.09f, tips = 0.05f; // seconds
    SceneObject& hips = *body.MainBone;
    const glm::quat fallen = hips.Rotation();
    // Chosen once, at the start of the fall, so that he doesn't flip over halfway.
    if (_sprawl.Seconds == 0) _facesEye = FacesEye(fallen);
    _sprawl.Seconds += FrameTime();
    // The side is settled in the first 0.05 seconds and then kept, or he would waver whenever the
    // sign changed.
    if (_sprawl.Seconds < tips)
        _side = glm::dot(fallen * Math::Up, Thrown(false, 0) * Math::Right) < 0 ? -1.f : 1.f;
    const glm::vec3 place = hips.Position();
    // Sought from half a metre higher, so that hips slightly in the floor still find it. Without a
    // floor, Lies goes back to 0.
    const auto floor = _level ? _level->FloorBelow(place + 0.5f * Math::Up) : std::nullopt;
    _sprawl.Lies = Math::Approach(_sprawl.Lies, floor ? LiesAt(place.y - *floor) : 0, 20, FrameTime());
    // Swings between 14 and 54 degrees, about once a second, and grows from nothing in the first
    // 0.15. At 0.26 seconds the sine is nearly 1 and the tilt 54.
    const float tilt =
        (34 + 20 * std::sin(6 * _sprawl.Seconds)) * glm::smoothstep(0.f, 0.15f, _sprawl.Seconds);
    if (_sprawl.Lies < 0.8f) { // then he lies, wherever the eye looks
        constexpr float aslant = 52;
        _flat = Flat(Thrown(_facesEye, _side * aslant));
    }
    const glm::quat thrown = Math::Slerp(Thrown(_facesEye, _side * tilt), _flat, _sprawl.Lies);
    const float share = glm::smoothstep(0.f, soon, _sprawl.Seconds);
    hips.SetRotation(Math::Slerp(fallen, thrown, share));
    // Facing the eye, his own sides are the mirror image of the picture's.
    _sprawl.Side = _facesEye ? -_side : _side;
    _sprawl.Apply(body, share);
}

/// He hits the floor flat, and bounces off it once.
void RagdollViewComponent::FeelFloor(SceneObject& hips) {
    constexpr float hard = 2.5f, hardest = 9; // metres a second
    const float seconds = FrameTime();
    const glm::vec3 place = Object().Position(), moved = place - std::exchange(_before, place);
    if (seconds <= 0) return;
    const bool isKnown = glm::length(moved) < FarthestStep;
    // A step of FarthestStep or more is a jump to another place, not a speed.
    _sprawl.Speed = isKnown ? Math::Approach(_sprawl.Speed, moved / seconds, 30, seconds) : glm::vec3(0);
    _sprawl.Landed += seconds;
    // Remembers the fastest fall for a moment, since the speed is already dropping when he is
    // found to lie. A fall of 6 still counts as 4 after 0.1 seconds.
    _fall = std::max(_fall - 20 * seconds, -_sprawl.Speed.y);
    if (_sprawl.Lies > 0.5f && _fall > hard && _sprawl.Landed > 0.5f) {
        _sprawl.Landed = 0;
        // Below zero flattens him. A fall of 6 gives -6.6, one of 12 is cut to 9 and gives -9.9.
        // Setting _fall to 0 keeps it from counting twice.
        _squeezing = -1.1f * std::min(std::exchange(_fall, 0.f), hardest);
    }
    Math::Swing(_squeeze, _squeezing, 0.f, 20, 0.3f, std::min(seconds, 0.02f));
    // Bends towards 0.45 either way, so that no blow can turn the scale below inside out.
    const float taller = 0.45f * std::tanh(_squeeze / 0.45f);
    // What he gains in one direction he loses in the others: 0.2 gives {0.9, 0.93, 1.2}, nearly
    // the same volume.
    hips.LocalScale = glm::vec3(1 - 0.5f * taller, 1 - 0.35f * taller, 1 + taller);
    hips.SetPosition(hips.Position() + std::max(taller, 0.f) * Math::Up);
}

/// It throws him off the floor, and makes him flash as one who stands.
void RagdollViewComponent::Hit(float share) {
    constexpr float apart = 0.15f; // seconds, or a beam would hold him up
    if (_sinceHit < apart) return;
    // A loss of 9 percent or less gives 0.6, one of 25 percent or more gives 1.
    const float power = glm::clamp(2 * std::sqrt(share), 0.6f, 1.f);
    _sinceHit = 0;
    _light = FlashOfHit(share);
    // Above zero, unlike a landing: he stretches first, and FeelFloor lifts him by as much.
    _squeezing = 19 * power;
}

void RagdollViewComponent::Flash(const CharacterRuntimeInfo& body) const {
    const float flash = _light * ShareOfFlash(_sinceHit);
    for (const Ref<Renderer>& renderer : body.MainRenderers())
        renderer->Overrides.SetFloat("_Flash", flash);
}

/// His head, with his hat, and his feet reach further than what collides: he lies beside a wall, not in it.
void RagdollViewComponent::KeepOutOfWalls() {
    using enum SkeletonSlot;
    constexpr float girth = 0.4f, hat = 0.65f, following = 14; // metres, and a second
    const CharacterRuntimeInfo& body = *_info->RuntimeInfo();
    SceneObject &hips = *body.MainBone, &head = *body.TryGetTransform(Head);
    const glm::vec3 middle = hips.Position();
    glm::vec3 free = _level->AwayFromWalls(middle, girth) - middle;
    if (glm::length(free) > girth) free = {}; // he is on top of it
    // What is in the floor gets out of it upwards.
    auto fromMiddle = [&](glm::vec3 place) {
        place -= middle;
        return glm::vec3(place.x, std::max(place.y, 0.1f), place.z);
    };
    const glm::vec3 crown = fromMiddle(head.Position() + hat * (head.Rotation() * Math::Up)),
                    soles = fromMiddle(0.5f * (body.TryGetTransform(FootLeft)->Position() +
                                               body.TryGetTransform(FootRight)->Position()));
    // Tries a turn about the vertical from the place he is being moved to: both the way to his hat
    // and the way to his feet must be clear.
    auto hasRoom = [&](float turn) {
        const glm::quat turned = Math::FromEuler({0, turn, 0});
        const glm::vec3 place = middle + free;
        return std::ranges::none_of(std::array{turned * crown, turned * soles}, [&](const glm::vec3& way) {
            return _level->StandsBetween(place, place + way) || IsThingBetween(Facade(), place, place + way);
        });
    };
    // The least that does; but he doesn't change sides.
    constexpr float step = 20, most = 100; // degrees
    if (hasRoom(0)) {
        _wantedTurn = 0;
    } else if (!hasRoom(_wantedTurn)) {
        const float side = _wantedTurn < 0 ? -1.f : 1.f;
        float turn = step;
        while (turn < most && !hasRoom(side * turn) && !hasRoom(-side * turn))
            turn += step;
        // Tries 20, -20, 40, -40 and so on up to 100, beginning with the side he is on. If only
        // -40 does, the loop stops at 40 and this picks -40. If nothing does, he isn't turned.
        _wantedTurn = hasRoom(side * turn) ? side * turn : hasRoom(-side * turn) ? -side * turn : 0;
    }
    _aside = Math::Approach(_aside, free, following, FrameTime());
    _turned = Math::Approach(_turned, _wantedTurn, following, FrameTime());
    // Pose has set the hips anew, so the whole shift and turn are applied each time, and don't add
    // up.
    hips.SetPosition(middle + _aside);
    hips.SetRotation(Math::FromEuler({0, _turned, 0}) * hips.Rotation());
}

} // namespace Quarvel
