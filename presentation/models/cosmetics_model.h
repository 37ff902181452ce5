// Skins, poses, avatars and backgrounds, in categories by kind and context: the hero whose they are, or 0 for
// the profile. Whatever is asked for and isn't there is logged as an error, and null.
#pragma once

#include "presentation/models/shared_models_helper.h"

namespace Quarvel {

/// As alert paths and analytics have it: "IHeroSkin".
std::string CosmeticsKindName(CosmeticsType kind);

class CosmeticsItemModel {
public:
    CosmeticsItemModel(const SharedModelsHelper& helper, const Design::CosmeticsItem& item);

    /// A pose is shown from the front.
    bool IsClearRotate() const { return Type == CosmeticsType::HeroVictoryPose; }
    /// Throws when it is of another kind.
    const Design::CosmeticsItem& GetItem(CosmeticsType kind) const;
    /// Of its badge: in the profile, or at its hero.
    std::vector<std::string> AlertPath() const;

    const Design::CosmeticsItem& Static;
    const int Id;
    const CosmeticsType Type;
    const Design::Box<Design::Price>& Price;
    const Design::Rarity& Rarity;
    /// What everybody has: it isn't counted, and is no news.
    const bool IsDefault;
    const Meta::Watched<bool> IsEquipped, IsUnlocked;

private:
    void ReportEquipping(int contextId) const;

    Engine::DisposableList _disposables;
};

class CosmeticsCategoryModel {
public:
    /// Of at least one item.
    CosmeticsCategoryModel(const SharedModelsHelper& helper, std::vector<const CosmeticsItemModel*> items);

    /// Without the error line.
    const CosmeticsItemModel* TryGet(int id) const;
    const CosmeticsItemModel* Get(int id) const;

    const std::vector<const CosmeticsItemModel*> Items;
    const CosmeticsType Type;
    const int ContextId;
    const int ItemsCount;
    const Engine::Computed<int> UnlockedItemsCount;
    const Engine::Computed<const CosmeticsItemModel*> EquippedItem;
};

class CosmeticsModel {
public:
    explicit CosmeticsModel(const SharedModelsHelper& helper);

    /// Without the error line.
    const CosmeticsItemModel* TryGet(int id) const { return _items.Find(id); }
    const CosmeticsItemModel* Get(int id) const;
    const CosmeticsItemModel* Get(CosmeticsType kind, int id, int contextId) const;
    const CosmeticsCategoryModel* GetCategory(CosmeticsType kind, int contextId) const;
    /// Of all kinds.
    std::vector<const CosmeticsItemModel*> GetItems(int contextId) const;

    const Design::Rarity& DefaultRarity;

private:
    const CosmeticsCategoryModel* FindCategory(CosmeticsType kind, int contextId) const;

    ModelTable<CosmeticsItemModel> _items;
    Engine::OrderedMap<CosmeticsType, ModelTable<CosmeticsCategoryModel>> _categories;
};

} // namespace Quarvel
