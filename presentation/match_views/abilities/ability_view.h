// What the views of all weapons, and of all other abilities, have in common.
#pragma once

#include "presentation/match/effects_system.h"
#include "presentation/match_views/characters/character_view.h"
#include "presentation/match_views/characters/weapon_view_settings.h"

namespace Quarvel {

/// While it is seen, its renderers count as the hero's, and hide and fade with him.
class BaseWeaponViewComponent : public BaseAbilitySlotView {
public:
    SkeletonSlot Slot() const override { return WeaponSettings().SkeletonSlot; }
    void Activate() override;
    void Deactivate() override;

protected:
    // Who overrides one of these calls it first.
    void Init() override;
    void OnDisposing() override { Show(false); }

    const WeaponViewSettings& WeaponSettings() const;

private:
    void Show(bool isShown);

    CharacterRuntimeInfo::Renderers _renderers;
    bool _isShown = false;
};

class BaseAbilityViewComponent : public BaseAbilitySlotView {
public:
    BaseAbilityViewComponent();
    SkeletonSlot Slot() const override { return _slotSettings.SkeletonSlot; }
    /// What hangs below this view, and which each skin of the hero has in its own look.
    EffectPrefix SkinPart() const { return _prefixSettings; }

protected:
    // Who overrides one of these calls it first.
    void Init() override;
    void OnDisposing() override;

    virtual void ProcessUsageTriggerInternal(EAbilityUsageTrigger /*trigger*/) {}
    /// One of the ability's own, hung below the view unless it is a world object.
    const LoadedEffect& GetEffect(ContentPrefixSettings prefix) {
        return _fxAssistant->GetEffect(_abilityId, prefix);
    }
    /// What of it belongs to the world stays where the hero is now.
    void PlayHere(ContentPrefixSettings prefix);

    Watch<IAbilityUsageStateOutputComponent> _usage{*this};

private:
    struct SlotSettings {
        Quarvel::SkeletonSlot SkeletonSlot = Quarvel::SkeletonSlot::None;
        glm::vec3 LocalPosition{0};
        glm::vec3 LocalRotation{0}; ///< degrees
        FIELDS(SlotSettings, SkeletonSlot, LocalPosition, LocalRotation);
    };

    SlotSettings _slotSettings;
    EffectPrefix _prefixSettings;
    std::optional<LoadableEffectsAssistant> _fxAssistant;
    FIELDS(BaseAbilityViewComponent, _slotSettings, _prefixSettings);
};

} // namespace Quarvel
