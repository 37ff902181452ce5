// Every hero of the design, owned or not: his level, what the next one costs and whether the player can pay
// it. A hero has a badge when he is new, and one while he can be upgraded.
#pragma once

#include "presentation/models/shared_models_helper.h"

namespace Quarvel {

enum class HeroUnlockState { Locked, Unlocked, Maxed };
ENUM_NAMES(HeroUnlockState, Locked, Unlocked, Maxed);
enum class HeroUpgradeState { NotReady, EnoughCards, EnoughCurrency, Ready };
ENUM_NAMES(HeroUpgradeState, NotReady, EnoughCards, EnoughCurrency, Ready);
enum class EctoniumState { Unavailable, NotNeeded, NothingToUse, NotEnoughForUpgrade, EnoughForUpgrade };
ENUM_NAMES(EctoniumState, Unavailable, NotNeeded, NothingToUse, NotEnoughForUpgrade, EnoughForUpgrade);

/// What turning ectonium into cards would do for the next upgrade.
struct EctoniumUsageInfo {
    EctoniumState CurrentState{};
    int UsefulAmount = 0;
    int OverallAmount = 0; // the upgrade's cards; while nothing is useful, the cards that are missing
    bool operator==(const EctoniumUsageInfo&) const = default;
};

class HeroModel {
public:
    /// Without a helper he is unlocked, at level 1, and has no upgrade.
    HeroModel(int id, const Design::HeroesStatic& design, const SharedModelsHelper* helper);

    int MaxLevel() const { return static_cast<int>(_design.HeroUpgradeSettings->HeroLevels.size()); }
    HeroUnlockState CalcUnlockState(int level) const;
    /// By the order of their slots.
    std::vector<int> ViewAbilities() const;
    /// 0 when he shows none.
    int WeaponId() const;

    const int Id;
    const Design::Hero& Static;
    const Engine::Computed<int> Level; // 0: not owned
    const Engine::Computed<HeroUnlockState> UnlockState;
    const Engine::Computed<OptionalPrice> UpgradePrice, UpgradeCardsPrice;
    const Engine::Computed<HeroUpgradeState> UpgradeState;
    const Engine::Computed<EctoniumUsageInfo> EctoniumInfo;
    const Engine::Computed<int> CurrentCareerId;

private:
    /// Null when there is none.
    const Design::HeroLevel* NextUpgrade() const;
    HeroUpgradeState Readiness() const;
    EctoniumUsageInfo EctoniumUsage() const;

    const Design::HeroesStatic& _design;
    const SharedModelsHelper* _helper;
    Engine::DisposableList _alerts;
};

class HeroesModel {
public:
    explicit HeroesModel(const SharedModelsHelper& helper) : HeroesModel(helper.Static, &helper) {}
    /// Without a helper it serves a level that is started by itself.
    explicit HeroesModel(const Design::StaticData& design, const SharedModelsHelper* helper = nullptr);

    const std::vector<const HeroModel*>& AllHeroes() const { return _heroes.All(); }
    std::vector<int> AllHeroIds() const { return _heroes.Ids(); }
    /// The owned ones first.
    std::vector<const HeroModel*> OrderedHeroes() const;
    std::vector<int> AllOrderedHeroIds() const;
    /// Null for an id that is no hero.
    const HeroModel* Get(int id) const { return _heroes.Find(id); }

private:
    ModelTable<HeroModel> _heroes;
};

} // namespace Quarvel
