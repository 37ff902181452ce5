// The whole design of the game between matches. The same structs are the JSON document, what designers author
// and what the game reads, as `const StaticData&`.
#pragma once

#include "design_data/records/cosmetics.h"
#include "design_data/records/counters.h"
#include "design_data/records/currencies.h"
#include "design_data/records/dialogs.h"
#include "design_data/records/heroes.h"
#include "design_data/records/lobby.h"
#include "design_data/records/matches.h"
#include "design_data/records/player.h"
#include "design_data/records/quests.h"
#include "design_data/records/reward_generators.h"
#include "design_data/records/roads.h"
#include "design_data/records/shop.h"
#include "design_data/records/tutorials.h"

namespace Quarvel::Design {

// Gathers every section of the design into one value, so that code given a StaticData can follow
// an id from one section into another. The cosmetics caches show why the whole is passed around:
// they walk the roads and the careers, look up a career's reward among the reward generators, and
// write the result into the cosmetics section. That step needs a mutable StaticData and comes
// before the lookups that read the cache through a const reference. The sections are plain members
// and not boxes, so each one exists even when nothing was authored for it.
struct StaticData {
    // The type is qualified because the member has the same name: inside the struct the plain name
    // would mean the member.
    Design::AnalyticStatic AnalyticStatic;
    Design::CheatStatic CheatStatic;
    Design::ClientElementStatic ClientElementStatic;
    Design::ControllerElementsStatic ControllerElementsStatic;
    Design::CosmeticsStatic CosmeticsStatic;
    Design::CountersStatic CountersStatic;
    Design::CurrenciesStatic CurrenciesStatic;
    Design::DeltaPurposesStatic DeltaPurposesStatic;
    Design::DialogStatic DialogStatic;
    Design::HeroesStatic HeroesStatic;
    Design::LeaguesStatic LeaguesStatic;
    Design::MatchmakingStatic MatchmakingStatic;
    Design::MatchResultStatic MatchResultStatic;
    Design::MatchStatic MatchStatic;
    Design::NotificationStatic NotificationStatic;
    Design::PerksStatic PerksStatic;
    Design::PlayerStatic PlayerStatic;
    Design::QuestStatic QuestStatic;
    Design::RewardGeneratorsStatic RewardGeneratorsStatic;
    Design::RoadsStatic RoadsStatic;
    Design::ShipStatic ShipStatic;
    Design::ShopStatic ShopStatic;
    Design::SocialNetworkStatic SocialNetworkStatic;
    Design::StartSessionStatic StartSessionStatic;
    Design::TasksStatic TasksStatic;
    Design::TimeStatic TimeStatic;
    Design::TutorialStatic TutorialStatic;
    // Repeats the members above by name, so a new section has to be declared there and listed here
    // too.
    FIELDS(StaticData, AnalyticStatic, CheatStatic, ClientElementStatic, ControllerElementsStatic,
           CosmeticsStatic, CountersStatic, CurrenciesStatic, DeltaPurposesStatic, DialogStatic, HeroesStatic,
           LeaguesStatic, MatchmakingStatic, MatchResultStatic, MatchStatic, NotificationStatic, PerksStatic,
           PlayerStatic, QuestStatic, RewardGeneratorsStatic, RoadsStatic, ShipStatic, ShopStatic,
           SocialNetworkStatic, StartSessionStatic, TasksStatic, TimeStatic, TutorialStatic);
};

} // namespace Quarvel::Design
