#include "presentation/match_views/characters/character_view.h"

#include "engine/math/rotation.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/characters/limb.h"
#include "presentation/match_views/characters/weapon_aim.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(AimTargetViewComponent);
REGISTER_CONTENT(CharacterViewComponent);
REGISTER_CONTENT(RagdollViewComponent);

void AimTargetViewComponent::Init(CharacterRuntimeInfo& info) {
    SceneObject* bone = info.TryGetTransform(_slot);
    _aimTransform = bone ? bone : info.Transform;
}

glm::vec3 AimTargetViewComponent::TargetPosition() const {
    return (_aimTransform ? *_aimTransform : Object()).WorldMatrix() * glm::vec4(_offset, 1);
}

// ---- either body

BaseCharacterInfo& BaseBodyView::LoadView(MatchEntityStorage& entities, int skinId) {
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
    _info = {};
    _aimTarget = {};
}

glm::vec3 BaseBodyView::TargetPosition() const {
    return _aimTarget ? _aimTarget->TargetPosition() : Object().Position();
}

// ---- the hero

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
    _active.On<"ActiveAbilityNetworkIds">([this](const std::optional<std::vector<int>>& abilities) {
        if (abilities) SetActiveAbilities(*abilities);
    });
}

void CharacterViewComponent::SetWeapon(int networkId) {
    if (_allViewComponents.contains(_activeWeaponId)) _allViewComponents[_activeWeaponId]->Deactivate();
    if (_allViewComponents.contains(networkId)) _allViewComponents[networkId]->Activate();
    _activeWeaponId = networkId;
}

void CharacterViewComponent::SetActiveAbilities(const std::vector<int>& networkIds) {
    for (const auto& [id, view] : _allViewComponents) {
        bool is = std::ranges::count(networkIds, id), was = std::ranges::count(_activeAbilityNetworkIds, id);
        if (is != was) is ? view->Activate() : view->Deactivate();
    }
    _activeAbilityNetworkIds = networkIds;
}

// ---- his ragdoll

/// What is drawn of a limb is thicker than what collides. Across the body it would run through the other one.
static void KeepAside(SceneObject& limb, float side) {
    constexpr float least = 0.12f;
    const glm::vec3 way = limb.LocalRotation * -Math::Up;
    if (side * way.x >= least) return;
    const float rest = std::sqrt(1 - least * least) / std::max(std::hypot(way.y, way.z), 1e-3f);
    const glm::vec3 aside(side * least, rest * way.y, rest * way.z);
    limb.LocalRotation = Math::FromToRotation(way, aside) * limb.LocalRotation;
}

/// Nothing collides there. Below a shin that stands it is level, and behind one that lies it is stretched.
static void PutFoot(SceneObject& foot) {
    const float leans =
        glm::degrees(std::asin(glm::clamp(-(foot.Parent()->Rotation() * Math::Forward).y, -1.f, 1.f)));
    const float stretched = glm::smoothstep(35.f, 70.f, leans);
    foot.LocalRotation = Math::FromEuler({glm::mix(glm::clamp(-leans, -35.f, 25.f), 75.f, stretched), 0, 0});
}

RagdollViewComponent::RagdollViewComponent() {
    _pose.On<"Bones">([this](int index, const glm::quat& rotation) { _rotations.at(index) = rotation; });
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
    for (SceneObject* object : Object().Tree(Inactive::Include)) {
        if (object == info.MainBone.Get()) continue; // it is where the body is
        for (auto [index, id] : boneIds) {
            if (info.TryGetTransform(id) != object) continue;
            _bones.push_back(
                {index, object,
                 adjustments.contains(id) ? _mainBoneAdjustment * adjustments[id] : _mainBoneAdjustment});
        }
    }
    _luggage = FindParts({"Jetpack", "BackPlate"});
    _head = FindParts({"Head", "Hair"});
    Join(UpdateGroup::Animation, [this] { Pose(); });
}

std::vector<RagdollViewComponent::Part>
RagdollViewComponent::FindParts(std::initializer_list<std::string_view> bones) const {
    std::vector<Part> parts;
    const auto* body = dynamic_cast<const MeshRenderer*>(_info->RuntimeInfo()->MainRenderers().at(0).Get());
    if (!body || !body->Model) return parts;
    for (const Model::Bone& bone : body->Model->Bones())
        if (std::ranges::count(bones, bone.Name))
            for (SceneObject* object : Object().Tree(Inactive::Include))
                if (object->Name == bone.Name) parts.push_back({object, bone.Bounds});
    return parts;
}

void RagdollViewComponent::OnEnable() {
    _level = Object().Scene()->Top.FindInTree<LevelDressing>();
    Pose();
}

void RagdollViewComponent::Pose() {
    if (!IsStarted() || !IsRunning()) return;
    // The root goes along, for whoever follows it.
    Object().SetPosition(_place.Last<"Position">());
    if (SceneObject* main = _info->MainBone()) {
        main->SetPosition(_place.Last<"Position">());
        main->SetRotation(_place.Last<"Rotation">() * _mainBoneAdjustment);
    }
    for (const Bone& bone : _bones) {
        if (const auto& rotation = _rotations.at(bone.SyncIndex))
            bone.Transform->SetRotation(*rotation * bone.Adjustment);
    }
    for (const auto& [left, right] : {std::pair(SkeletonSlot::ThighLeft, SkeletonSlot::ThighRight),
                                      std::pair(SkeletonSlot::ShoulderLeft, SkeletonSlot::ShoulderRight)}) {
        KeepAside(*_info->RuntimeInfo()->TryGetTransform(left), -1);
        KeepAside(*_info->RuntimeInfo()->TryGetTransform(right), 1);
    }
    for (SkeletonSlot foot : {SkeletonSlot::FootLeft, SkeletonSlot::FootRight})
        PutFoot(*_info->RuntimeInfo()->TryGetTransform(foot));
    KeepAboveFloor();
    LayWeaponFlat(*_info->RuntimeInfo());
    if (_level) KeepWeaponAboveFloor(*_info->RuntimeInfo(), *_level);
}

float RagdollViewComponent::Sunk(const glm::vec3& middle, float lowest) const {
    constexpr float step = 0.3f; // what is higher is beside him
    const auto floor = _level ? _level->FloorBelow(middle + step * Math::Up) : std::nullopt;
    return floor ? std::max(*floor - lowest, 0.f) : 0;
}

float RagdollViewComponent::Sunk(const Part& part) const {
    const glm::mat4 place = part.Bone->WorldMatrix();
    const glm::vec3 middle = place * glm::vec4(part.Size.Center(), 1);
    const glm::vec3 rises(place[0].y, place[1].y, place[2].y);
    return Sunk(middle, middle.y - glm::length(0.5f * part.Size.Size() * rises)); // it is round
}

void RagdollViewComponent::KeepAboveFloor() const {
    using enum SkeletonSlot;
    const CharacterRuntimeInfo& body = *_info->RuntimeInfo();
    auto sunk = [&](const SceneObject& bone, float thick) {
        return Sunk(bone.Position(), bone.Position().y - thick);
    };
    float lift = 0;
    for (const auto& [slot, thick] :
         {std::pair(Pelvis, 0.2f), std::pair(Chest, 0.2f), std::pair(ShinLeft, 0.12f),
          std::pair(ShinRight, 0.12f), std::pair(FootLeft, 0.11f), std::pair(FootRight, 0.11f)})
        lift = std::max(lift, sunk(*body.TryGetTransform(slot), thick));
    body.MainBone->SetPosition(body.MainBone->Position() + lift * Math::Up);

    // He lies on what he carries on his back. His feet stay down.
    constexpr float most = 0.35f;
    float high = 0;
    for (const Part& part : _luggage)
        high = std::max(high, std::min(Sunk(part), most));
    SceneObject& hips = *body.TryGetTransform(Pelvis);
    for (const Limb& leg : Legs(body)) {
        if (high == 0) break;
        const BonePose foot{leg.End.Position(), leg.End.Rotation()};
        leg.Reach({hips.Position() + high * Math::Up, hips.Rotation()}, foot);
    }
    body.MainBone->SetPosition(body.MainBone->Position() + high * Math::Up);

    SceneObject& head = *body.TryGetTransform(Head);
    float up = 0; // in radians
    glm::vec3 way{0};
    for (const Part& part : _head) {
        const glm::vec3 middle = part.Bone->WorldMatrix() * glm::vec4(part.Size.Center(), 1);
        way = (middle - head.Position()) * glm::vec3(1, 0, 1);
        up = std::max(up, std::min(Sunk(part) / std::max(glm::length(way), 0.2f), 0.8f));
    }
    if (up > 0 && glm::length(way) > 0.01f)
        head.SetRotation(glm::angleAxis(up, glm::cross(glm::normalize(way), Math::Up)) * head.Rotation());

    for (const Limb& arm :
         {Arm(body, ShoulderLeft, ElbowLeft, HandLeft), Arm(body, ShoulderRight, ElbowRight, HandRight)}) {
        const SceneObject& shoulder = *arm.Upper.Parent();
        if (const float deep = sunk(arm.End, 0.08f); deep > 0)
            arm.Reach({shoulder.Position(), shoulder.Rotation()},
                      {arm.End.Position() + deep * Math::Up, arm.End.Rotation()});
    }
}

} // namespace Quarvel
