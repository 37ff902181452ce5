// The views of a player: his heroes, their ragdolls and abilities, and what these throw and blow up.
#include "engine/core/log.h"
#include "foundation/characters/animation_controller.h"
#include "foundation/configs/player_configs.h"
#include "foundation/contracts/presentation_handler.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match_views/abilities/ability_view.h"
#include "presentation/match_views/configs/presentation_config.h"

namespace Quarvel {

using namespace Engine;
using ContentIdUtility::ToBattle;

namespace {

/// Where a start record names no skin, the content has the hero's usual one under his own id.
int ChosenOrDefault(int skinId, const StartHeroData& hero) {
    // Hero 12 with skin 0 gives 12, with skin 340 gives 340. Weapon skins go through here too, so
    // the same 12 must also exist as weapon content.
    return skinId != 0 ? skinId : hero.Id;
}

} // namespace

// The player's id is overwritten whatever it was. PlayerPresentationConfig passes 0 for the hero,
// so its views keep the CharacterNetworkId they had.
void SetIds(SceneObject& object, int playerNetworkId, int heroNetworkId) {
    for (MatchView* view : object.FindAll<MatchView>()) {
        view->PlayerNetworkId = playerNetworkId;
        if (heroNetworkId != 0) view->CharacterNetworkId = heroNetworkId;
    }
}

// Loads no view in Make: what a player shows comes from the level's PlayerViews and the config's
// own additional prefabs, which Init adds afterwards and passes to SetOwner.
class PlayerPresentationConfig final : public BasePresentationConfig<PlayerConfig::InitData> {
    bool Make(IPresentationComponentStorage& storage, const PlayerConfig::InitData& data) override {
        // Asked for every player, but only the one for whom the storage answers true is announced
        // as the player's own.
        if (storage.TrySetPlayerId(data.Player.PlayerMatchId, data.NetworkId))
            Facade().Events.SetMyPlayer(data.NetworkId);
        NetworkIdHelper& helper = Facade().Helper;
        helper.BindPlayerData(data.NetworkId, data.Player, data.PlayerLogNetworkId);
        helper.BindTeam(data.NetworkId, data.Player.Team);
        helper.TauntSlots = data.TauntSlots;
        return true;
    }
    Prefabs AdditionalPrefabsOfLevel() const override { return Facade().Environment.PlayerViews; }
    void SetOwner(SceneObject& view, const PlayerConfig::InitData& data) override {
        SetIds(view, data.NetworkId, 0);
    }
};
REGISTER_CONTENT(PlayerPresentationConfig);

// Must run before the configs of the hero's abilities, which look him up in CurrentTarget.
class HeroPresentationConfig final : public BasePresentationConfig<HeroConfig::InitData> {
    bool Make(IPresentationComponentStorage&, const HeroConfig::InitData& data) override {
        NetworkIdHelper& helper = Facade().Helper;
        helper.BindPlayerOwnership(data.PlayerNetworkId, data.NetworkId);
        helper.BindHero(data.PlayerNetworkId, data.StartData, data.NetworkId);
        helper.BindTeam(data.NetworkId, data.Team);
        // A hero without a body state has no time for standing up, and none is bound.
        if (auto* body = Object().Find<IBodyStateComponent>())
            helper.BindHeroBodyStateSettings(data.NetworkId, body->StandupParameters().TotalStandupTime());

        // The view comes from the hero's id, whatever he wears; LoadView below then brings the
        // model of his skin into it.
        SceneObject& view = Facade().Entities.LoadEntity(data.NetworkId, ToBattle(data.StartData.Id));
        view.Name = Object().Name + "_" + data.Postfix();
        // Init calls SetOwner only for the additional templates, so the main view has to be passed
        // to it here.
        SetOwner(view, data);
        auto& character = NeededView<CharacterViewComponent>(view);
        // The offset is added to the height that the skin's content already has, so a skin may
        // stand higher or lower by itself.
        character.LoadView(Facade().Entities, ChosenOrDefault(data.StartData.SkinId, data.StartData))
            .Object()
            .LocalPosition.y += data.SkeletonVerticalOffset;
        Facade().CurrentTarget.SetCharacter(data.NetworkId, character, character.ZoomParams);
        CountAnimationParameters(data.NetworkId);
        return true;
    }
    void SetOwner(SceneObject& view, const HeroConfig::InitData& data) override {
        SetIds(view, data.PlayerNetworkId, data.NetworkId);
    }

    /// The datagrams can't be read without, whether a view wants them or not.
    void CountAnimationParameters(int hero) {
        // Heroes without an animated character or a controller have no parameters, so no counts
        // are set for them.
        auto* character = Object().Find<IAnimatedCharacter>();
        if (!character || !character->Controller()) return;
        using enum EAnimationParameterType;
        using Component = IAnimationParametersOutputComponent;
        // This controller is created only to be asked for its GetMax of each type; it isn't handed
        // to the character.
        auto controller = character->Controller()->Create();
        IPresentationOutput& output = Facade().Output();
        output.SetCount<Component, "TriggerParameters">(hero, controller->GetMax(Trigger));
        output.SetCount<Component, "BoolParameters">(hero, controller->GetMax(Boolean));
        output.SetCount<Component, "IntParameters">(hero, controller->GetMax(Integer));
        output.SetCount<Component, "FloatParameters">(hero, controller->GetMax(Float));
    }
};
REGISTER_CONTENT(HeroPresentationConfig);

// Decides first whether the ability is a weapon, since that chooses the content to load, and then
// ties the view to the character of its hero.
class AbilityPresentationConfig final : public BasePresentationConfig<AbilityConfig::InitData> {
    bool Make(IPresentationComponentStorage&, const AbilityConfig::InitData& data) override {
        NetworkIdHelper& helper = Facade().Helper;
        helper.BindPlayerOwnership(data.PlayerNetworkId, data.NetworkId);
        helper.BindAbility(data.AbilityId, data.NetworkId, data.HeroNetworkId);
        // An ability without IWeaponAuthoring keeps WeaponType::None and is loaded by its own id.
        AbilityPresentationData looks{WeaponType::None, data.SlotId, data.IsUltimate, data.IsToggleable,
                                      Object().Find<ITargetedAbility>() != nullptr};
        if (auto* weapon = Object().Find<IWeaponAuthoring>()) {
            looks.Type = weapon->WeaponType();
            if (looks.Type == WeaponType::LaserWeapon) looks.Laser = weapon->LaserPresentation();
            // The exchange logs the unknown value and leaves None behind, so the ability goes on
            // as one that is no weapon. The check goes by the order of the enum: a new type must
            // lie between None and MeleeWeapon to pass.
            if (looks.Type < WeaponType::None || looks.Type > WeaponType::MeleeWeapon)
                Log::Error("Unknown weapon type: {0}", EnumText(std::exchange(looks.Type, WeaponType::None)));
        }
        helper.AddAbilityData(data.AbilityId, looks);

        SceneObject& view = LoadView(data, looks.Type != WeaponType::None);
        SetIds(view, data.PlayerNetworkId, data.HeroNetworkId);
        auto& ability = NeededView<BaseAbilitySlotView>(view);
        // The hero's target is used unchecked, so HeroPresentationConfig must have called
        // SetCharacter for this id before.
        auto& character = NeededView<CharacterViewComponent>(
            Facade().CurrentTarget.GetTarget(data.HeroNetworkId)->Object());
        ability.SetData(data.AbilityId, character);
        // The character gets the ability by network id, and its runtime info gets the view's
        // transform by slot.
        character.BindAbilitySlot(data.NetworkId, ability);
        character.RuntimeInfo()->BindTransform(ability.Slot(), view);
        return true;
    }

    /// A weapon looks like its skin; an ability may bring a part that goes with the hero's.
    SceneObject& LoadView(const AbilityConfig::InitData& data, bool isWeapon) {
        MatchEntityStorage& entities = Facade().Entities;
        const StartHeroData& hero = data.StartHeroData;
        // The ability's id plays no part here: hero 12 without a weapon skin gets weapon content
        // 12 for whichever of his abilities is a weapon.
        if (isWeapon)
            return entities.LoadEntity(
                data.NetworkId,
                {ChosenOrDefault(hero.WeaponSkinId, hero), PrefixOf(ContentType::Template, "Weapon")}, false);
        SceneObject& view = entities.LoadEntity(data.NetworkId, ToBattle(data.AbilityId), false);
        auto* ability = view.Find<BaseAbilityViewComponent>();
        // The part follows the hero's skin, not the weapon's. It is loaded under the same network
        // id and hung below the ability's view, so the caller still gets one object. Without a
        // BaseAbilityViewComponent the prefix is empty and nothing is added.
        if (EffectPrefix part = ability ? ability->SkinPart() : EffectPrefix())
            entities.LoadEntity(data.NetworkId, {ChosenOrDefault(hero.SkinId, hero), part.Prefix}, false)
                .MoveTo(view, Keep::Local);
        return view;
    }
};
REGISTER_CONTENT(AbilityPresentationConfig);

// Chooses the skin by the same rule as the hero's view, so that the body looks like the hero it
// stands for.
class RagdollPresentationConfig final : public BasePresentationConfig<RagdollConfig::InitData> {
    bool Make(IPresentationComponentStorage&, const RagdollConfig::InitData& data) override {
        Facade().Helper.BindPlayerOwnership(data.PlayerNetworkId, data.NetworkId);
        SceneObject& view = Facade().Entities.LoadEntity(data.NetworkId, ToBattle(data.PresentationId));
        view.Name = Object().Name + "_" + data.Postfix();
        SetIds(view, data.PlayerNetworkId, data.HeroNetworkId);
        auto& ragdoll = NeededView<RagdollViewComponent>(view);
        ragdoll.LoadView(Facade().Entities, ChosenOrDefault(data.StartData.SkinId, data.StartData));
        // Filed under the hero's id together with its own, unlike consumables and explosions,
        // which have only their own.
        Facade().CurrentTarget.SetRagdoll(data.HeroNetworkId, data.NetworkId, ragdoll);
        return true;
    }
};
REGISTER_CONTENT(RagdollPresentationConfig);

class ConsumablePresentationConfig final : public BasePresentationConfig<ConsumableConfig::InitData> {
    bool Make(IPresentationComponentStorage&, const ConsumableConfig::InitData& data) override {
        NetworkIdHelper& helper = Facade().Helper;
        helper.BindPlayerOwnership(data.PlayerNetworkId, data.NetworkId);
        helper.BindConsumable(data.ConsumableId, data.NetworkId);
        // The parent is kept apart from the owner: the player says whose it is, the parent which
        // entity it belongs to.
        helper.BindParent(data.NetworkId, data.ParentNetworkId);
        helper.BindTeam(data.NetworkId, data.Team);

        SceneObject& view = Facade().Entities.LoadEntity(data.NetworkId, ToBattle(data.ConsumableId));
        SetOwner(view, data);
        view.Name = Object().Name + "_" + data.Postfix();
        // The view is inactive by the time it is registered, and Make leaves it so.
        view.SetActive(false);
        Facade().CurrentTarget.SetEntity(data.NetworkId, NeededView<BaseEntityView>(view));
        return true;
    }
    // Serves the main view in Make and each additional template in Init, so both carry the same
    // player and hero.
    void SetOwner(SceneObject& view, const ConsumableConfig::InitData& data) override {
        SetIds(view, data.PlayerNetworkId, data.HeroNetworkId);
    }
};
REGISTER_CONTENT(ConsumablePresentationConfig);

class ExplosionPresentationConfig final : public BasePresentationConfig<ExplosionConfig::InitData> {
    bool Make(IPresentationComponentStorage&, const ExplosionConfig::InitData& data) override {
        Facade().Helper.BindPlayerOwnership(data.PlayerNetworkId, data.NetworkId);
        // Here the parent is the entity that blew up, so the explosion can be traced to its
        // source.
        Facade().Helper.BindParent(data.NetworkId, data.ExplosionSourceNetworkId);
        SceneObject& view = Facade().Entities.LoadEntity(data.NetworkId, ToBattle(data.ExplosionId));
        // Explosion "Blast" of player 3 and hero 7 is named "Blast_3_7".
        view.Name = fmt::format("{0}_{1}_{2}", Object().Name, data.PlayerNetworkId, data.HeroNetworkId);
        SetIds(view, data.PlayerNetworkId, data.HeroNetworkId);
        Facade().CurrentTarget.SetEntity(data.NetworkId, NeededView<BaseEntityView>(view));
        return true;
    }
};
REGISTER_CONTENT(ExplosionPresentationConfig);

} // namespace Quarvel
