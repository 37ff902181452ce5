/*
 * Builds start records in two ways: from the meta game's state and its next match, or from the
 * settings of a scene. Both begin with NewRecord, which puts the local player first, go on to
 * AddBots, which reads his level and rating from there, and draw the sides last with
 * RandomizeTeams, so that until then allies are simply Team1. Only the meta path may strengthen
 * the allies and choose first heroes. The random generator and the bots' names are kept from one
 * record to the next.
 */
#include "network/match/start_data_creator.h"

#include "design_data/runtime/cosmetics_static_extension.h"
#include "engine/random/guid.h"
#include "engine/scenes/assets.h"
#include "foundation/contracts/first_heroes.h"
#include "foundation/contracts/team_helper.h"
#include "meta/logic/client_meta_facade.h"

namespace Quarvel {

using CosmeticsStaticExtension::GetSettings, CosmeticsStaticExtension::KnownItem;

namespace {

struct BotNames {
    std::vector<std::string> Names;
    FIELDS(BotNames, Names);
};

// Whatever id and team the caller has set are overwritten. The player has to be the first entry,
// because AddBots and StrengthenAllies look for him at the front of Players.
StartData NewRecord(int presetId, int levelId, MatchModifierType modifier, StartPlayerData localPlayer) {
    localPlayer.PlayerMatchId = StartDataCreator::LocalPlayerMatchId;
    localPlayer.Team = Team::Team1;
    return {.MatchId = Engine::Random::NewGuid(),
            .Players = {std::move(localPlayer)},
            .LevelPresetId = presetId,
            .LevelId = levelId,
            .ModifierData = {modifier}};
}

// Keeps the order of heroIds. A hero that the spawner doesn't list comes in at level 1 without
// cosmetics or perks when the spawner allows all heroes, and is left out otherwise.
std::vector<StartHeroData> CreateHeroes(const std::vector<int>& heroIds, const PlayerSpawner& spawner) {
    std::vector<StartHeroData> heroes;
    for (int id : heroIds) {
        if (const PlayerSpawner::HeroData* hero = spawner.GetHeroData(id))
            heroes.push_back(
                {id, hero->Level, hero->SkinId, hero->VictoryPoseId, hero->WeaponSkinId, hero->GetPerks()});
        else if (spawner.AllHeroes())
            heroes.push_back({id, 1});
    }
    return heroes;
}

StartPlayerData PlayerOf(const Meta::ClientMetaFacade& facade) {
    const Meta::StateData& state = facade.State();
    const Meta::MetaQueries& mechanics = facade.Mechanics();
    const Design::CosmeticsStatic& cosmetics = facade.Static().CosmeticsStatic;
    StartPlayerData player{
        .PlayerId = state.TechnicalState.Id,
        .Name = state.PlayerState->Name.Get().value_or(""),
        .AvatarId = KnownItem(cosmetics, mechanics.GetAvatar(), CosmeticsType::ProfileAvatar),
        .BackgroundId =
            KnownItem(cosmetics, mechanics.GetCardBackground(), CosmeticsType::ProfileCardBackground),
        .Rating = static_cast<int>(mechanics.GetValue(CounterLabelType::Rating)),
        .Level = mechanics.GetLevel()};
    for (const auto& [id, hero] : state.HeroesState->HeroCollection.Shown()) {
        // The choice of the first hero below looks up each entry with at(), which would throw for
        // a hero that the design data lacks.
        if (!facade.Static().HeroesStatic.HeroCollection.contains(id)) continue; // a later version's
        auto equipped = [&, heroId = id](CosmeticsType type) {
            int worn = mechanics.CalculateInt(GetSettings(cosmetics, type).GetEquippedFormula,
                                              ControllersContext::Of(EntityType::Hero, heroId));
            return KnownItem(cosmetics, worn, type, heroId);
        };
        StartHeroData& entry = player.Heroes.emplace_back(StartHeroData{id, hero->Level.Get()});
        entry.SkinId = equipped(CosmeticsType::HeroSkin);
        entry.WeaponSkinId = equipped(CosmeticsType::HeroWeaponSkin);
        entry.VictoryPoseId = equipped(CosmeticsType::HeroVictoryPose);
        for (const auto& [slotId, slot] : hero->PerkSlots.Shown())
            if (auto perkId = slot->SelectedPerkId.Get())
                entry.PerkLevels.push_back({*perkId, slot->Level.Get()});
    }
    // The one that he has played last, or else his first.
    const auto last = mechanics.GetValue(CounterLabelType::LastPlayedHero);
    // The smallest tuple wins, and false sorts before true: heroes of level 1 or more come first,
    // then the last played, then the lowest Order. If the last played is hero 12 at level 0, while
    // 10 (level 3, Order 1) and 15 (level 2, Order 0) are the others, 12 drops behind both and 15
    // is chosen.
    const auto usual = std::ranges::min_element(player.Heroes, {}, [&](const StartHeroData& hero) {
        return std::tuple(hero.Level < 1, hero.Id != last,
                          facade.Static().HeroesStatic.HeroCollection.at(hero.Id).Order);
    });
    // With no heroes at all, FirstPeekHeroId keeps its default.
    if (usual != player.Heroes.end()) player.FirstPeekHeroId = usual->Id;
    return player;
}

/// Of his last matches he has won a smaller share than the design wants for a player of his experience.
bool LosesTooOften(const Meta::ClientMetaFacade& facade) {
    const auto& settings = facade.Static().MatchmakingStatic.LoseStreakSettings;
    if (!settings || facade.State().MatchState->IgnoreLoseStreakDefense.Get()) return false;
    const Meta::MetaQueries& mechanics = facade.Mechanics();
    // The last row whose threshold is reached applies, so the rows must be in ascending order.
    // With thresholds 0, 20 and 50, a counter of 30 picks the row of 20. If no row is reached,
    // there is no help.
    const Design::WinRateThreshold* rule = nullptr;
    for (const Design::WinRateThreshold& row : settings->WinRateThresholds)
        if (row.CounterThreshold <= mechanics.GetValue(settings->WinRateThresholdCounterId)) rule = &row;
    // Matches that he hasn't played yet aren't lost.
    return rule && rule->ConsideredMatchesCount <= mechanics.GetValue(CounterLabelType::MatchCount) &&
           mechanics.LastMatchesWinRate(rule->ConsideredMatchesCount) < rule->MinimalWinRate;
}

/// Nobody sees their heroes' levels.
void StrengthenAllies(StartData& data) {
    // The level is set, not added to, whatever the bot had before. The local player isn't a bot
    // and keeps his own levels.
    constexpr int heroLevel = 7;
    for (StartPlayerData& player : data.Players)
        if (player.IsBot && player.Team == data.Players.front().Team)
            for (StartHeroData& hero : player.Heroes)
                hero.Level = heroLevel;
}

} // namespace

StartDataCreator::StartDataCreator(Engine::Random::Generator random) : _rnd(std::move(random)) {
    auto packaged = Engine::Assets::Read<BotNames>("Data/BotNames");
    if (!packaged) throw std::runtime_error("Data/BotNames is missing");
    _botNames = std::move(packaged->Names);
}

StartDataCreator::Roster StartDataCreator::RosterOf(std::span<const PlayerSpawner> allies,
                                                    std::span<const PlayerSpawner> enemies,
                                                    const Design::StaticData& staticData) {
    // The spans only point to the caller's spawners, which must live as long as the roster.
    Roster roster{allies,
                  enemies,
                  {},
                  static_cast<int>(staticData.HeroesStatic.HeroUpgradeSettings->HeroLevels.size())};
    for (const auto& [id, hero] : staticData.HeroesStatic.HeroCollection)
        roster.HeroIds.push_back(id);
    return roster;
}

StartData StartDataCreator::CreateData(const MetaSettings& settings, const Meta::ClientMetaFacade& facade) {
    const Design::StaticData& staticData = facade.Static();
    PlayerMatchStartParams next = facade.Mechanics().GetMatchParamData();
    StartData data =
        NewRecord(next.PresetId, next.LevelId,
                  staticData.MatchStatic.MatchModifierCollection.at(next.ModifierId).Type, PlayerOf(facade));
    // The bots must be in the record before the steps that follow, as these work on the players
    // that it holds.
    AddBots(data, RosterOf(settings.Allies, settings.Enemies, staticData));
    if (LosesTooOften(facade)) StrengthenAllies(data);
    CosmeticsStaticExtension::FillCosmetics(data, staticData.CosmeticsStatic, true);
    CosmeticsStaticExtension::TellBotsApart(data, staticData.CosmeticsStatic);
    RandomizeTeams(data);
    ChooseFirstHeroes(data);
    return data;
}

StartData StartDataCreator::CreateData(const LoadSceneSettings& settings,
                                       const Design::StaticData& staticData, int levelId) {
    StartData data = ForScene(settings, RosterOf(settings.Allies, settings.Enemies, staticData), levelId);
    CosmeticsStaticExtension::FillCosmetics(data, staticData.CosmeticsStatic, false);
    return data;
}

StartData StartDataCreator::CreateData(const LoadSceneSettings& settings, int levelId) {
    return ForScene(settings, {settings.Allies, settings.Enemies, settings.Heroes, settings.HeroLevelsCount},
                    levelId);
}

StartData StartDataCreator::ForScene(const LoadSceneSettings& settings, const Roster& roster, int levelId) {
    std::string name(MetaSettings::LocalPlayerName);
    // A level id other than 0 overrides the one in the settings. No rating is given here, so the
    // bots copy the default.
    StartData data =
        NewRecord(settings.PresetId(), levelId ? levelId : settings.LevelId, settings.ModifierType,
                  {.PlayerId = name,
                   .Name = name,
                   .AvatarId = settings.MyPlayer.AvatarId,
                   .BackgroundId = settings.MyPlayer.BackgroundId,
                   .Level = 1,
                   .FirstPeekHeroId = settings.MyPlayer.FirstPeekHeroId,
                   .Heroes = CreateHeroes(roster.HeroIds, settings.MyPlayer)});
    AddBots(data, roster);
    RandomizeTeams(data);
    return data;
}

void StartDataCreator::AddBots(StartData& data, const Roster& roster) {
    std::vector<std::string> names =
        ChooseBotNames(std::max<std::size_t>(5, roster.Allies.size() + roster.Enemies.size()));
    // Copies, because push_back below may move the players and leave a reference to the first one
    // dangling.
    int rating = data.Players.front().Rating, level = data.Players.front().Level;
    // The highest level is the hero levels times the heroes: 10 levels and 12 heroes give 120, so
    // a player of level 119 gets the bounds 117 and 120, and one of level 1 gets 1 and 3. With an
    // empty roster both bounds are 0, a case that std::clamp doesn't allow.
    auto clamp = [highest = roster.HeroLevelsCount * static_cast<int>(roster.HeroIds.size())](int value) {
        return std::min(std::max(value, 1), highest);
    };
    for (auto [team, spawners] :
         {std::pair(Team::Team1, roster.Allies), std::pair(Team::Team2, roster.Enemies)}) {
        for (const PlayerSpawner& spawner : spawners) {
            // Ids go on from the local player's 1, so the first bot is 2 and takes names[0]. Two
            // allies and three enemies get the ids 2 to 6 and the names 0 to 4. This holds only if
            // the record has just the local player on entry.
            int id = static_cast<int>(data.Players.size()) + 1;
            data.Players.push_back({.PlayerMatchId = id,
                                    .PlayerId = fmt::format("BotId_{0}", id),
                                    .Team = team,
                                    .IsBot = true,
                                    .Name = names[id - 2],
                                    .AvatarId = spawner.AvatarId,
                                    .BackgroundId = spawner.BackgroundId,
                                    .Rating = rating,
                                    .Level = _rnd.Next(clamp(level - 2), clamp(level + 2)),
                                    .FirstPeekHeroId = spawner.FirstPeekHeroId,
                                    .Heroes = CreateHeroes(roster.HeroIds, spawner)});
        }
    }
}

std::vector<std::string> StartDataCreator::ChooseBotNames(std::size_t count) {
    // Names are drawn until enough different ones are found. Asking for at most half of them gives
    // each draw an even chance or better of a new name, as long as the packaged names are
    // distinct. Five bots need ten names: with nine, 9 / 2 is 4 and this throws.
    if (count > _botNames.size() / 2) throw std::length_error("there are too few names for the bots");
    std::vector<std::string> names;
    while (names.size() < count) {
        const std::string& name = _botNames[_rnd.Next(static_cast<int>(_botNames.size()))];
        if (std::ranges::count(names, name) == 0) names.push_back(name);
    }
    return names;
}

void StartDataCreator::RandomizeTeams(StartData& data) {
    // One draw decides for everybody, so allies stay allies and only the two sides change places.
    if (_rnd.Next(2) != 0) return;
    for (StartPlayerData& player : data.Players)
        player.Team = TeamHelper::GetEnemyTeam(player.Team);
}

} // namespace Quarvel
