// The two bodies of a hero, and the weapons and abilities that he switches on and off.
#pragma once

#include "foundation/characters/animation_parameters.h"
#include "foundation/characters/character.h"
#include "foundation/configs/effect_settings.h"
#include "presentation/match/entity_view.h"
#include "presentation/match_views/characters/arms_length.h"
#include "presentation/match_views/characters/exertion.h"
#include "presentation/match_views/characters/rising.h"
#include "presentation/match_views/effects/effect_prefix.h"

namespace Quarvel {

class LevelDressing;
class MatchEntityStorage;

/// On a hero's model: the point at which others aim.
class AimTargetViewComponent final : public BaseCharacterComponent {
public:
    void Init(CharacterRuntimeInfo& info) override;
    glm::vec3 TargetPosition() const;

private:
    glm::vec3 _offset{0};
    SkeletonSlot _slot = SkeletonSlot::Chest;
    Engine::Ref<Engine::SceneObject> _aimTransform;
    FIELDS(AimTargetViewComponent, _offset, _slot);
};

/// A body shows the model of its hero's skin.
class BaseBodyView : public BaseEntityView {
public:
    using BaseEntityView::BaseEntityView;

    /// Before the view starts. Throws when the skin has no such model.
    BaseCharacterInfo& LoadView(MatchEntityStorage& entities, int skinId);
    void UnloadView();

    CharacterRuntimeInfo* RuntimeInfo() const override { return _info ? _info->RuntimeInfo() : nullptr; }
    glm::vec3 TargetPosition() const override;

protected:
    Engine::Ref<BaseCharacterInfo> _info;

private:
    EffectPrefix _prefixSettings;
    int _skinId = 0;
    Engine::Ref<Engine::SceneObject> _view;
    Engine::Ref<AimTargetViewComponent> _aimTarget;
    FIELDS(BaseBodyView, _prefixSettings);
};

/// How far from his place a hero is shown: whom something tears away gathers way first. What belongs to him
/// on the screen goes with him.
glm::vec3 ShownBehind(const BaseEntityView* body);

/// The view of a weapon or an ability. It hangs on its hero, and watches nothing while it isn't active; nor
/// do the other views of its object.
class BaseAbilitySlotView : public MatchView {
public:
    BaseAbilitySlotView() : MatchView(Target::Ability) {}

    /// Before the view starts. The id is the design's, and that of its effects in the content.
    void SetData(int abilityId, BaseBodyView& character);
    virtual SkeletonSlot Slot() const = 0;
    virtual void Activate();
    virtual void Deactivate();

protected:
    int _abilityId = 0;
    Engine::Ref<BaseBodyView> Character;
};

class CharacterViewComponent final : public BaseBodyView {
public:
    CharacterViewComponent();

    void BindAbilitySlot(int abilityNetworkId, BaseAbilitySlotView& view) {
        _allViewComponents[abilityNetworkId] = &view;
    }

    Quarvel::ZoomParams ZoomParams;
    FIELDS_OF(CharacterViewComponent, BaseBodyView, ZoomParams);

private:
    void SetWeapon(int networkId);
    void SetActiveAbilities(const std::vector<int>& networkIds);

    Watch<IActiveAbilitiesOutputComponent> _active{*this};
    std::map<int, Engine::Ref<BaseAbilitySlotView>> _allViewComponents;
    std::vector<int> _activeAbilityNetworkIds;
    int _activeWeaponId = 0;
};

/// On a hero, for views that know of a motion which the match doesn't send.
class IAnimatedBody {
public:
    virtual ~IAnimatedBody() = default;
    virtual void SetTrigger(EAnimationParameter trigger) = 0;
    /// In this frame he holds on to something from afar, or it draws him.
    virtual void HoldOn(const glm::vec3& place, bool drawsHim) = 0;
    virtual void React(Reaction reaction) = 0;
    /// In this frame a jet carries him.
    virtual void Soar() = 0;
    /// In this frame he is a ball.
    virtual void RollUp() = 0;
    /// He stands from now on, but has just had this speed.
    virtual void Brake(const glm::vec3& speed) = 0;
};

/// Something on a model that its ragdoll never shows.
class IHiddenOnRagdoll {
public:
    virtual ~IHiddenOnRagdoll() = default;
};

class RagdollViewComponent final : public BaseBodyView {
public:
    RagdollViewComponent();
    /// In this frame the hero's own view poses it: he gets up.
    void LeaveToHero();
    /// How he has his limbs until then.
    const Sprawl& Limbs() const { return _sprawl; }

private:
    struct Bone {
        int SyncIndex;
        Engine::Ref<Engine::SceneObject> Transform;
        glm::quat Adjustment;
    };

    void Init() override;
    void OnEnable() override;
    /// All of it at once, since a bone's place in the world depends on its parent's, which may arrive later.
    void Pose();
    void GoAlong();
    void SpreadOut(const CharacterRuntimeInfo& body);
    void FeelFloor(Engine::SceneObject& hips);
    void Hit(float share);
    void Flash(const CharacterRuntimeInfo& body) const;
    void KeepOutOfWalls();

    Engine::Ref<LevelDressing> _level;
    ArmsLength _room;
    Watch<ITransformOutputComponent> _place{*this};
    Watch<IRagdollOutputComponent> _pose{*this};
    Watch<IHpOutputComponent> _hp;
    int _lastHp = 0;
    float _light = 0, _sinceHit = 1; ///< how bright the last hit made him, and seconds since
    std::array<std::optional<glm::quat>, IRagdollOutputComponent::MAX_POSSIBLE_BONE_SYNC_ID> _rotations;
    std::vector<Bone> _bones; ///< parents first
    bool _isLeftToHero = false, _wasLeftToHero = false;
    FormerPose _rose; ///< until he fell again
    float _sinceRising = INFINITY;
    Sprawl _sprawl;
    bool _facesEye = false;             ///< since he fell
    float _side = 1;                    ///< of the picture, to which his head falls
    glm::quat _flat{1, 0, 0, 0};        ///< how he lies in the end
    glm::vec3 _before{0};               ///< where he was in the last frame
    float _fall = 0;                    ///< his speed down before he hit the floor
    float _squeeze = 0, _squeezing = 0; ///< how much thicker he is, a share, and a second
    glm::vec3 _aside{0};                ///< out of walls
    float _turned = 0, _wantedTurn = 0; ///< for that, in degrees
    bool _isNew = true;
    glm::quat _mainBoneAdjustment{1, 0, 0, 0};
};

} // namespace Quarvel
