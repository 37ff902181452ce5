// The rules of an account as a whole: its sessions, its timed refreshes, its analytics and the cheats.
#pragma once

#include "design_data/records/prices.h"
#include "design_data/records/rules.h"

namespace Quarvel::Design {

// A product has no id of its own. Its parts are a price, a linked generator for the bonus, and an
// impact that stands apart from both.
struct PremiumProduct {
    Box<Design::Price> Price;
    Link<EntityType::RewardGenerator> BonusRewardGenerator;
    Box<ImpactRoot> BuyProductImpact;
    FIELDS(PremiumProduct, Price, BonusRewardGenerator, BuyProductImpact);
};

struct PlayerSettings {
    // A place in this list is a product's only identity. Inserting one at the front turns the old
    // product 0 into product 1, so add new ones at the end and don't sort.
    std::vector<PremiumProduct> PremiumProducts; // bought by index
    Box<FormulaRoot> RefreshSeasonTime;
    Box<ImpactRoot> RefreshSeasonImpact;
    Box<FormulaRoot> GetAccountLevel;
    // An absent condition holds, so leaving this out answers yes, not no.
    Box<ConditionRoot> AreFriendsAvailable;
    FIELDS(PlayerSettings, PremiumProducts, RefreshSeasonTime, RefreshSeasonImpact, GetAccountLevel,
           AreFriendsAvailable);
};

struct PlayerStatic {
    Box<PlayerSettings> Settings;
    FIELDS(PlayerStatic, Settings);
};

struct StartSessionSettings {
    Box<ImpactRoot> FirstSessionImpact;
    Box<ImpactRoot> StartSessionImpact;
    Box<ImpactRoot> Migration_1_3;
    Box<ImpactRoot> Migration_1_6;   // once for each hero level owned
    Box<ImpactRoot> HeroCareerReset; // for accounts older than 1.7, in the context of each hero
    FIELDS(StartSessionSettings, FirstSessionImpact, StartSessionImpact, Migration_1_3, Migration_1_6,
           HeroCareerReset);
};

struct StartSessionStatic {
    // The member has the same name as its type, so the type is written with its namespace. Without
    // it the name would change meaning inside the struct, which C++ doesn't allow.
    Box<Design::StartSessionSettings> StartSessionSettings;
    FIELDS(StartSessionStatic, StartSessionSettings);
};

struct TimeSettings {
    // TimeStatic holds the refreshes themselves. One that is in its collection but not linked here
    // is not in effect.
    Links<EntityType::TimeRefreshData> RefreshData; // those in effect, in order
    FIELDS(TimeSettings, RefreshData);
};

struct TimeRefreshData {
    Box<FormulaRoot> TimeFormula;
    // An absent condition holds, so a refresh without one is not held back by it.
    Box<ConditionRoot> RefreshCondition;
    // Held by value as a list, so one refresh can have several impacts, and an empty list means
    // that it has none.
    std::vector<ImpactRoot> RefreshImpacts;
    int Id = 0;
    FIELDS(TimeRefreshData, TimeFormula, RefreshCondition, RefreshImpacts, Id);
};

struct TimeStatic {
    Box<Design::TimeSettings> TimeSettings;
    Entities<EntityType::TimeRefreshData, Design::TimeRefreshData> TimeRefreshData;
    FIELDS(TimeStatic, TimeSettings, TimeRefreshData);
};

struct AnalyticSettings {
    Box<FormulaRoot> FirstTimeDelay;
    Box<FormulaRoot> FirstTimeMaxIndex;
    Box<ConditionRoot> NeedSendMatch;
    Box<FormulaRoot> SendMatchDelay;
    // The key is a plain int and not a Link, so the type doesn't show which kind of id belongs
    // here.
    Map<int, FormulaRoot> FormulaParams; // by the id of the analytics counter
    FIELDS(AnalyticSettings, FirstTimeDelay, FirstTimeMaxIndex, NeedSendMatch, SendMatchDelay, FormulaParams);
};

struct AnalyticStatic {
    Box<AnalyticSettings> Settings;
    FIELDS(AnalyticStatic, Settings);
};

struct CheatSkipTutorialData {
    std::string Name;
    Links<EntityType::Tutorial> TutorialIds;
    // One impact serves the whole entry, however many tutorials TutorialIds lists.
    Box<ImpactRoot> SkipImpact;
    FIELDS(CheatSkipTutorialData, Name, TutorialIds, SkipImpact);
};

struct CheatSettings {
    Box<ImpactRoot> StartCheatImpact;
    Box<ImpactRoot> CheatImpact;
    Box<ImpactRoot> TimeCheatImpact;
    Box<ImpactRoot> ClearAllCosmeticsImpact;
    Box<ImpactRoot> RefreshDailyDeals;
    Box<ImpactRoot> PlayTestImpact;
    Link<EntityType::Limit> SeasonRelicsLimit;
    Link<EntityType::Counter> QuestProgressCounter;
    Link<EntityType::Counter> QuestVisualCounter;
    // Links a road, though the name doesn't say so.
    Link<EntityType::Road> PreSeasonId;
    std::vector<CheatSkipTutorialData> SkipTutorialData;
    FIELDS(CheatSettings, StartCheatImpact, CheatImpact, TimeCheatImpact, ClearAllCosmeticsImpact,
           RefreshDailyDeals, PlayTestImpact, SeasonRelicsLimit, QuestProgressCounter, QuestVisualCounter,
           PreSeasonId, SkipTutorialData);
};

struct CheatStatic {
    Box<CheatSettings> Settings;
    FIELDS(CheatStatic, Settings);
};

} // namespace Quarvel::Design
