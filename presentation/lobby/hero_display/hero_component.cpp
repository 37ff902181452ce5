/*
 * Loads a hero's skin and weapon skin into separate views and joins them once both are there.
 * OnLoad receives the loaded objects in either order, colours them and calls BindWeapon, which
 * waits for the missing half. The automatic component subscribes to the equipped items and can
 * repeat a victory pose on a timer. The manual one looks up the item it is told and passes it by
 * type to the hooks of its subclasses.
 */
#include "presentation/lobby/hero_display/hero_component.h"

#include "engine/rendering/own_color.h"
#include "engine/time/frame_loop.h"
#include "foundation/extensions/scene_extensions.h"
#include "meta/logic/client_meta_facade.h"
#include "presentation/lobby/navigation/lobby_scene_model.h"
#include "presentation/match_views/characters/weapon_view_settings.h"
#include "presentation/models/cosmetics_model.h"
#include "presentation/models/heroes_model.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(AutoSetupHeroComponent);

namespace {

// Sets the view once and doesn't follow later changes. Without a category or an equipped item the
// view keeps what it has.
void ShowEquipped(const CosmeticsCategoryModel* category, const Ref<ContentComponent>& view) {
    if (const CosmeticsItemModel* item = category ? category->EquippedItem.Get() : nullptr)
        TrySet(view, item->Id);
}

} // namespace

// The caller has to keep the subscription for as long as the view should follow. A missing
// category gives an empty one, and an item of null leaves the last one on show.
Subscription FollowEquipped(const CosmeticsCategoryModel* category, Ref<ContentComponent> view) {
    if (category == nullptr) return {};
    return category->EquippedItem.Subscribe([view](const CosmeticsItemModel* item) {
        if (item) TrySet(view, item->Id);
    });
}

// Until a character is loaded, the display's own object is turned instead.
SceneObject& BaseHeroComponent::RotateTransform() {
    return Character ? Character->Object() : Object();
}

// A counter of 0 means that no hero was played yet. Then the first of the ordered ids is taken, so
// that list must not be empty.
int UsualHero(const DependencyManager& services) {
    const auto last = static_cast<int>(
        services.Resolve<Meta::ClientMetaFacade>().Mechanics().GetValue(CounterLabelType::LastPlayedHero));
    return last != 0 ? last : services.Resolve<HeroesModel>().AllOrderedHeroIds().front();
}

void BaseHeroComponent::OnLoad(SceneObject& loaded) {
    if (auto* character = loaded.Find<BaseCharacterInfo>()) {
        character->Init(_type);
        Character = character;
        for (const auto& renderer : character->RuntimeInfo()->MainRenderers())
            Colour(*renderer);
        BindWeapon(false); // it would go with the old skin
    }
    // A weapon that comes before its character is coloured and remembered here; the branch above
    // binds it when the character arrives.
    if (auto* weapon = loaded.Find<WeaponViewSettings>()) {
        if (weapon->Renderer) Colour(*weapon->Renderer);
        _weapon = &loaded;
        BindWeapon(DoPlayWeaponVfx());
    }
    GameObjectExtensions::SetLayerRecursively(loaded, Object().Layer);
}

// The assignment replaces all overrides of the renderer, so the colours must come after it.
// TeamColor follows WearOwnColor in order to win over his own colour.
void BaseHeroComponent::Colour(Renderer& renderer) const {
    renderer.Overrides = _values;
    if (auto* figure = dynamic_cast<MeshRenderer*>(&renderer); figure && FindLobby(Services()))
        WearOwnColor(*figure);
    if (TeamColor) renderer.Overrides.SetColor("_TeamColor", *TeamColor);
    if (Lamplight) renderer.Overrides.SetColor("_Lamplight", *Lamplight);
}

void BaseHeroComponent::BindWeapon(bool playVfx) {
    if (!Character || !_weapon) return;
    const auto& settings = *_weapon->Find<WeaponViewSettings>();
    Character->RuntimeInfo()->BindTransform(settings.SkeletonSlot, *_weapon);
    if (settings.Renderer) Character->SetRenderObject(*settings.Renderer, playVfx);
}

// The colours and IsBeaten are reset too, so that the next hero shown by this component doesn't
// inherit them.
void BaseHeroComponent::Dispose() {
    BaseElement::Dispose();
    Character = {};
    _weapon = {};
    TeamColor = {};
    Lamplight = {};
    IsBeaten = false;
}

void BaseHeroComponent::ForceIdle() {
    if (Character) Character->SetStateForce(AnimationState::Idle);
}

void BaseHeroComponent::ForcePose(const Design::CosmeticsItem& pose) {
    if (!Character) return;
    if (IsBeaten)
        Character->SetStateForce(AnimationState::Defeat);
    else
        Character->SetStateForce(AnimationState::VictoryPose, pose.AnimationIndex);
}

// The id may be that of an item or of a hero: one that is no cosmetics item is taken for a hero's.
// An item leaves _heroId and the subscriptions as they are, so equipping another one later
// replaces it.
void AutoSetupHeroComponent::SetContentId(int id) {
    const CosmeticsItemModel* item = Use<CosmeticsModel>().TryGet(id);
    if (!item) return SetCharacterCosmetics(id);
    (item->Type == CosmeticsType::HeroSkin ? ContentView : WeaponView)->SetValue(id);
    Cheer();
}

void AutoSetupHeroComponent::SetCharacterCosmetics(int heroId) {
    const auto& cosmetics = Use<CosmeticsModel>();
    _heroId = heroId;
    // The former hero's subscriptions write into the same two views, so they must end before the
    // new ones begin.
    Disposables.Dispose();
    TrySet(StandView, heroId);
    Disposables += FollowEquipped(cosmetics.GetCategory(CosmeticsType::HeroSkin, heroId), ContentView);
    Disposables += FollowEquipped(cosmetics.GetCategory(CosmeticsType::HeroWeaponSkin, heroId), WeaponView);
    Cheer();
}

void AutoSetupHeroComponent::Cheer() {
    // A running show is stopped first, or two of them would take turns with the poses.
    Tasks.Clear();
    if (_poseEvery > 0) Tasks.Start(ShowOff());
}

// With _poseEvery at 10 he poses at 0 seconds, idles from 3 and poses again at 10. The equipped
// pose is read anew every round, so a change shows at the next one. Without a category the task
// ends at once.
Task<> AutoSetupHeroComponent::ShowOff() {
    constexpr float posing = 3;
    const auto* poses = Use<CosmeticsModel>().GetCategory(CosmeticsType::HeroVictoryPose, _heroId);
    while (poses) {
        if (const CosmeticsItemModel* pose = poses->EquippedItem.Get()) ForcePose(pose->Static);
        co_await MainLoop().After(posing);
        ForceIdle();
        co_await MainLoop().After(_poseEvery - posing);
    }
}

// An unknown id is ignored, while a known item of another type throws. The stand is told the hero
// before the hooks run.
void ManualSetupHeroComponent::Wear(int itemId, bool isInit) {
    const CosmeticsItemModel* item = Use<CosmeticsModel>().Get(itemId);
    if (item == nullptr) return;
    TrySet(StandView, item->Static.Hero);
    switch (item->Type) {
    case CosmeticsType::HeroSkin:
        return SetSkin(item->Static, isInit);
    case CosmeticsType::HeroVictoryPose:
        return SetVictoryPose(item->Static, isInit);
    case CosmeticsType::HeroWeaponSkin:
        return SetWeaponSkin(item->Static, isInit);
    default:
        throw std::out_of_range("itemId: " + CosmeticsKindName(item->Type) +
                                " is unimplemented hero cosmetics type.");
    }
}

void ManualSetupHeroComponent::ShowEquippedSkin(const Item& item) {
    ShowEquipped(Use<CosmeticsModel>().GetCategory(CosmeticsType::HeroSkin, item.Hero), ContentView);
}

void ManualSetupHeroComponent::ShowEquippedWeapon(const Item& item) {
    ShowEquipped(Use<CosmeticsModel>().GetCategory(CosmeticsType::HeroWeaponSkin, item.Hero), WeaponView);
}

} // namespace Quarvel
