// The places that dress a hero by hand. They differ in what they complete from the equipped items, and in
// what he does then.
#include "client/view_components/states/state_component.h"
#include "design_data/records/cosmetics.h"
#include "engine/random/random.h"
#include "engine/time/frame_loop.h"
#include "presentation/lobby/hero_display/hero_component.h"

namespace Quarvel {

using namespace Engine;

/// The fitting room: the first items are simply there, later ones come with a flourish.
class CustomizationScreenHeroContainer final : public ManualSetupHeroComponent {
public:
    void Init(int itemId) override {
        // The weapon may finish loading after this call, and OnLoad asks for the flag then. Left
        // true by an earlier change of weapon, it would give the first weapon its effect.
        _doPlayWeaponVfx = false;
        ManualSetupHeroComponent::Init(itemId);
    }

private:
    bool DoPlayWeaponVfx() const override { return _doPlayWeaponVfx; }

    // The weapon is completed from what the skin's hero has equipped. ForceIdle ends a pose that
    // was on show before.
    void SetSkin(const Item& skin, bool isInit) override {
        ContentView->SetValue(skin.Id);
        ShowEquippedWeapon(skin);
        ForceIdle();
        if (!isInit) PlayChange();
    }
    void SetVictoryPose(const Item& pose, bool isInit) override {
        ShowEquippedSkin(pose);
        ShowEquippedWeapon(pose);
        ForcePose(pose);
        if (!isInit) PlayChange();
    }
    // The first weapon needs a skin to go with it; a later one is put into the hand of whoever
    // stands there, in the skin he is trying on.
    void SetWeaponSkin(const Item& weaponSkin, bool isInit) override {
        if (isInit) {
            ShowEquippedSkin(weaponSkin);
            ForceIdle();
        }
        // Must be set before WeaponView is, because loading the weapon leads to OnLoad, which
        // reads it. The weapon's own effect takes the place of PlayChange here.
        _doPlayWeaponVfx = !isInit;
        WeaponView->SetValue(weaponSkin.Id);
    }
    void PlayChange() {
        _state->PlayState("RefreshVfx");
        _state->PlayState("ChangeSkin");
    }

    Ref<StateComponent> _state;
    bool _doPlayWeaponVfx = false;
    // Names BaseHeroComponent as the parent because ManualSetupHeroComponent declares no fields of
    // its own.
    FIELDS_OF(CustomizationScreenHeroContainer, BaseHeroComponent, _state);
};
REGISTER_CONTENT(CustomizationScreenHeroContainer);

/// Somebody else's hero: nothing is taken from the player's own wardrobe.
class SquadPanelHeroContainer : public ManualSetupHeroComponent {
    // The weapon he was last told is set again after the skin. Before the first weapon the view is
    // left alone, and nothing equipped by the player is filled in.
    void SetSkin(const Item& skin, bool isInit) override {
        ContentView->SetValue(skin.Id);
        if (_lastSetWeaponId) WeaponView->SetValue(*_lastSetWeaponId);
        if (!isInit) Rest();
    }
    // Wear comes here for a victory pose, so callers may pass skins and weapon skins.
    // SquadHeroesWidget passes just these two.
    void SetVictoryPose(const Item&, bool) override {
        throw std::logic_error("a victory pose is not implemented for a squad's member");
    }
    void SetWeaponSkin(const Item& weaponSkin, bool isInit) override {
        WeaponView->SetValue(weaponSkin.Id);
        _lastSetWeaponId = weaponSkin.Id;
        if (!isInit) Rest();
    }
    // The character is missing until a skin has loaded.
    void Rest() {
        if (Character) Character->SetState(AnimationState::Idle);
    }

    std::optional<int> _lastSetWeaponId;
};
REGISTER_CONTENT(SquadPanelHeroContainer);

/// The same in the friends' room.
class LobbySquadHeroContainer final : public SquadPanelHeroContainer {
    // Puts him back to idle whenever the object is enabled again; before a character is loaded it
    // does nothing.
    void OnEnabled() override { ForceIdle(); }
};
REGISTER_CONTENT(LobbySquadHeroContainer);

// Fills in nothing from the equipped items: skin, weapon and pose must be told one by one. First
// and later items are treated alike.
class MatchResultHeroContainer final : public ManualSetupHeroComponent {
    void SetSkin(const Item& skin, bool) override { ContentView->SetValue(skin.Id); }
    void SetVictoryPose(const Item& pose, bool) override { Tasks.Start(Celebrate(pose)); }
    void SetWeaponSkin(const Item& weaponSkin, bool) override { WeaponView->SetValue(weaponSkin.Id); }

    /// Each in his own time.
    Task<> Celebrate(const Item& pose) {
        ForcePose(pose);
        // A beaten hero gets his defeat from the first ForcePose and the task ends. If IsBeaten is
        // set during a wait, the next ForcePose shows the defeat and the loop stops after it. The
        // pose is held by reference across the waits, so the item must outlive the task.
        while (!IsBeaten) {
            co_await MainLoop().After(Random::Range(4.0f, 7.0f));
            ForcePose(pose);
        }
    }
};
REGISTER_CONTENT(MatchResultHeroContainer);

/// Shows off one item that was won.
class RewardSequenceHeroContainer final : public ManualSetupHeroComponent {
    void SetSkin(const Item& skin, bool) override {
        ContentView->SetValue(skin.Id);
        ShowEquippedWeapon(skin);
        ForceIdle();
        _state->PlayState("RewardSequence_Skin");
    }
    // The pose needs a whole figure, so both skin and weapon come from what its hero has equipped.
    void SetVictoryPose(const Item& pose, bool) override {
        ShowEquippedSkin(pose);
        ShowEquippedWeapon(pose);
        ForcePose(pose);
        _state->PlayState("RewardSequence_VictoryPose");
    }
    void SetWeaponSkin(const Item& weaponSkin, bool) override {
        ShowEquippedSkin(weaponSkin);
        WeaponView->SetValue(weaponSkin.Id);
        ForceIdle();
    }

    Ref<StateComponent> _state;
    FIELDS_OF(RewardSequenceHeroContainer, BaseHeroComponent, _state);
};
REGISTER_CONTENT(RewardSequenceHeroContainer);

} // namespace Quarvel
