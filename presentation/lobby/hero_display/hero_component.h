// A hero on show: on the ship, on a screen, at the end of a match. The component stands on the root of a
// display template (content/Heroes/Displays), loads a skin and a weapon skin, and puts the one into the
// other's hand.
#pragma once

#include "client/view_components/content/content_component.h"
#include "client/view_components/widgets/content_object_rotator.h"
#include "foundation/characters/character.h"

namespace Quarvel {

class CosmeticsCategoryModel;

namespace Design {
struct CosmeticsItem;
}

/// Who stands for the player himself: whom he has played last, or else his first.
int UsualHero(const DependencyManager& services);

/// Has the view show what is equipped of the category, which may be missing.
[[nodiscard]] Engine::Subscription FollowEquipped(const CosmeticsCategoryModel* category,
                                                  Engine::Ref<ContentComponent> view);

class BaseHeroComponent : public BaseElement, public IRotateObject, public ILoadObjectHandler {
public:
    // Of what is loaded from now on:
    std::optional<Engine::Color> TeamColor; ///< else his own in the lobby, and his team's in a match
    std::optional<Engine::Color> Lamplight; ///< on him alone
    bool IsBeaten = false;                  ///< whatever his pose of victory is, he doesn't feel like it

    /// The first item that a screen shows.
    virtual void Init(int /*id*/) {}
    virtual void SetCharacterCosmetics(int id) = 0;

    Engine::SceneObject& RotateTransform() override;
    void OnLoad(Engine::SceneObject& loaded) override;
    void Dispose() override;

protected:
    virtual bool DoPlayWeaponVfx() const { return false; }

    // Without a character these do nothing.
    void ForceIdle();
    void ForcePose(const Design::CosmeticsItem& pose);

    CharacterStateType _type = CharacterStateType::Meta;
    Engine::Ref<ContentComponent> ContentView, WeaponView;
    Engine::Ref<ContentComponent> StandView; ///< is told the hero, and may be missing
    FIELDS(BaseHeroComponent, _type, ContentView, WeaponView, StandView, _values);

    Engine::Ref<BaseCharacterInfo> Character;

private:
    void Colour(Engine::Renderer& renderer) const;
    void BindWeapon(bool playVfx);

    Engine::ShaderValues _values; ///< laid over those of his materials
    Engine::Ref<Engine::SceneObject> _weapon;
};

/// Wears what the player has equipped, and follows it, or else the items that it is told after its hero.
class AutoSetupHeroComponent final : public BaseHeroComponent, public IContentIdListener {
public:
    void SetContentId(int id) override;
    void SetCharacterCosmetics(int heroId) override;
    /// Strikes his victory pose at once, if he has one every now and then.
    void Cheer();

private:
    Engine::Task<> ShowOff();

    /// In seconds he returns to his victory pose, with which he begins. 0: he only stands there.
    float _poseEvery = 0;
    FIELDS_OF(AutoSetupHeroComponent, BaseHeroComponent, _poseEvery);

    int _heroId = 0;
};

/// Wears what it is told, item by item. Both throw for an item that no hero can wear.
class ManualSetupHeroComponent : public BaseHeroComponent {
public:
    void Init(int itemId) override { Wear(itemId, true); }
    void SetCharacterCosmetics(int itemId) override { Wear(itemId, false); }

protected:
    using Item = Design::CosmeticsItem;

    virtual void SetSkin(const Item& skin, bool isInit) = 0;
    virtual void SetVictoryPose(const Item& pose, bool isInit) = 0;
    virtual void SetWeaponSkin(const Item& weaponSkin, bool isInit) = 0;

    // What the item's hero has equipped.
    void ShowEquippedSkin(const Item& item);
    void ShowEquippedWeapon(const Item& item);

private:
    void Wear(int itemId, bool isInit);
};

} // namespace Quarvel
