// The player's heroes, their levels, and the perks in their slots. A hero of level 0 is locked, and so is a
// slot.
#pragma once

#include "meta/rules/container.h"

namespace Quarvel::Meta {

enum class PerkDropStatus { NoHero, DropLevelNotReached, AlreadyUnlocked, ReadyToDrop };

class HeroesAccessor final : public KeyedEntityAccessor<HeroState> {
public:
    explicit HeroesAccessor(Container& rules);

    int GetHeroLevel(int heroId) const;
    bool IsHeroUnlocked(int heroId) const { return GetHeroLevel(heroId) > 0; }
    HeroState* TryGetHero(int heroId) { return _entries.Find(heroId); }
    void AddHero(int heroId, int level, const Source& source);
    /// By one level only.
    void UpgradeHero(int heroId, int level);

    bool HasPerk(int perkId) const;
    PerkDropStatus GetPerkDropStatus(int perkId) const;
    void AddPerk(int perkId, const Source& source);
    /// A new entry is unlocked at once if the hero's level allows.
    PerkSlotState& EnsurePerkSlot(HeroState& hero, int slotId);
    int GetPerkSlotLevel(int heroId, int slotId);
    void UpgradePerkSlot(int heroId, int slotId, int level);
    void DeselectAllPerks();

    /// Gives what every player has: the start heroes, an entry for each hero, and their default looks.
    void StartSession();

    /// Only those that are unlocked.
    std::vector<StateKey> GetStateValues() override;

private:
    void UnlockPerkSlotIfNeeded(HeroState& hero, int slotId);
    int SumOverSlots(int (*value)(const PerkSlotState&));
    HeroDataCollection Collection() const;
    int DefaultCosmetics(int heroId, CosmeticsType type) const;

    bool CheckHero(const ConditionNode& node, const ControllersContext& context);
    bool CheckPerk(const ConditionNode& node, const ControllersContext& context);
    double Calculate(const FormulaNode& node, const ControllersContext& context);
    void Execute(const ImpactNode& node, const ControllersContext& context);

    Container& _rules;
    const Design::HeroesStatic& _static;
    const Design::PerksStatic& _perks;
};

} // namespace Quarvel::Meta
