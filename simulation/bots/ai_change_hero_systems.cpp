/*
 * Picks heroes for players in two systems that share one base: one for bots that wait to respawn,
 * one for players who have yet to get their first hero. Both clear the base's lists of free heroes
 * at the start of a step and then call TryChangeHero, which narrows the team's list, draws a hero
 * and files a change request. FirstSpawnHeroData on a player decides which system looks after him,
 * and it goes away with his first change. BotChangeHeroDelayTimer keeps a bot from being
 * considered twice for one respawn.
 */
#include "simulation/basics/controls.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/teams.h"
#include "simulation/bots/agent_data.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/change_hero.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/match_entities.h"
#include "simulation/shared/player_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Chooses heroes for players, never one that a teammate plays.
class AIChangeHeroSystemBase : public QuarvelAISystemBase {
protected:
    void InitializeInternal() override {
        // The range starts at 1 because a xorshift generator whose state is 0 gives nothing but 0.
        _rnd = Random::Xorshift(Random::Range(1, INT32_MAX));
        _rnd.NextState();
    }

    /// Of the player's own heroes that aren't in play.
    std::vector<Entity> GetIdleHeroes(Entity player) {
        std::vector<Entity> heroes;
        // Heroes out of play may be disabled entities, so without IncludeDisabled they would be
        // missed.
        for (auto [hero, owner] : Entities()
                                      .Each<const OwnerPlayerEntityData, With<HeroImmutableData>,
                                            Without<ControlledHeroData>, IncludeDisabled>()) {
            if (owner.Entity == player) heroes.push_back(hero);
        }
        return heroes;
    }

    /// Bots heed the level's list of heroes for their team. With force, one hero is left to them anyway.
    /// It is the wanted one if he is free.
    bool TryChangeHero(Entity player, Team team, bool force, int wantedId = 0) {
        auto [found, isNew] = _availableHeroes.try_emplace(team);
        if (isNew) found->second = GetAvailableHeroes(team);
        // A copy, because the limits below hold for bots alone. The list in the map serves the
        // whole team in this step, humans included.
        std::vector<int> available = found->second;
        if (Entities().IsEnabled<BotPlayer>(player)) {
            if (!force) LeaveHumansAChoice(available, team);
            KeepAllowed(available, team, force);
        }
        std::vector<Entity> heroes = GetIdleHeroes(player);
        std::erase_if(heroes, [&](Entity hero) { return !Contains(available, GetHeroId(hero)); });
        if (heroes.empty()) return false;

        // The wanted hero has passed the same filters as the others, so a wish never overrides a
        // teammate's claim. If he isn't among them, the draw decides.
        auto wanted = std::ranges::find(heroes, wantedId, [&](Entity hero) { return GetHeroId(hero); });
        Entity hero =
            wanted != heroes.end() ? *wanted : heroes[_rnd.NextInt(0, static_cast<int>(heroes.size()))];
        ApplyHeroChange(player, hero);
        // Keeps the list true for teammates who choose later in the same step. If 3, 5 and 7 are
        // free and a player leaves hero 2 for 5, the list becomes 3, 7, 2. On a first spawn there
        // is no old hero to give back.
        std::erase(found->second, GetHeroId(hero));
        auto* controlled = Entities().Find<ControllableEntityData>(player);
        if (controlled && controlled->Entity) found->second.push_back(GetHeroId(controlled->Entity));
        return true;
    }
    /// What heroes there are to choose from is found anew when it is asked for.
    void BeginStep() { _availableHeroes.clear(); }

    void ApplyHeroChange(Entity player, Entity hero) {
        ChangePlayerHeroRequestUtils::AddRequest(Entities(), player, hero);
        CreateCommandBuffer().Remove<FirstSpawnHeroData>(player);
    }

    int GetHeroId(Entity hero) const { return Entities().Get<HeroImmutableData>(hero).HeroId; }

    Random::Xorshift _rnd{Seed};

private:
    template<class List>
    static bool Contains(const List& list, int id) {
        return std::find(list.begin(), list.end(), id) != list.end();
    }

    /// The idle heroes of the team that nobody plays or has asked for, each once.
    std::vector<int> GetAvailableHeroes(Team team) {
        // Several players can own a hero with the same id, so an idle one proves nothing yet. If
        // two teammates own hero 5 and one plays him, the first pass lists 5 for the other's idle
        // copy and the second strikes it out. The third strikes out those asked for but not yet in
        // play.
        std::vector<int> available;
        for (auto [hero, data, heroTeam] : Entities()
                                               .Each<const HeroImmutableData, const TeamData,
                                                     Without<ControlledHeroData>, IncludeDisabled>()) {
            if (heroTeam.Team == team && !Contains(available, data.HeroId)) available.push_back(data.HeroId);
        }
        for (auto [hero, data, heroTeam] : Entities()
                                               .Each<const HeroImmutableData, const TeamData,
                                                     With<ControlledHeroData>, IncludeDisabled>()) {
            if (heroTeam.Team == team) std::erase(available, data.HeroId);
        }
        for (auto [player, request, playerTeam] :
             Entities().Each<const ChangePlayerHeroRequestData, const TeamData, IncludeDisabled>()) {
            Entity hero = NetworkDataUtils::TryGetNetworkEntity(Entities(), request.HeroNetworkId);
            if (playerTeam.Team == team && Entities().Has<HeroImmutableData>(hero))
                std::erase(available, GetHeroId(hero));
        }
        return available;
    }

    /// No bot changes to the last hero that a human of its team could change to.
    void LeaveHumansAChoice(std::vector<int>& available, Team team) {
        for (auto [player, playerTeam] :
             Entities().Each<const TeamData, With<PlayerData>, Without<BotPlayer>>()) {
            if (playerTeam.Team != team) continue;
            std::vector<Entity> choice = GetIdleHeroes(player);
            std::erase_if(choice, [&](Entity hero) { return !Contains(available, GetHeroId(hero)); });
            // If 3 and 5 are free and a human has 3 and 9 idle, 3 is all he could change to, so
            // bots lose it. The list shrinks as the loop goes on: a second human who has 3 and 5
            // is then down to 5, and that goes too.
            if (choice.size() == 1) std::erase(available, GetHeroId(choice.front()));
        }
    }

    void KeepAllowed(std::vector<int>& available, Team team, bool force) {
        auto* settings = Entities().FindSingleton<AiGlobalMatchSettings>();
        if (!settings) return;
        const auto& allowed =
            team == settings->LocalPlayerTeam ? settings->AllyAllowedHeroes : settings->EnemyAllowedHeroes;
        // An empty list of allowed heroes means no limit, not that all are forbidden.
        if (allowed.empty()) return;
        // Runs from the back, so that erasing doesn't shift what is still to be checked. With
        // force it stops at one hero: of 3, 5 and 7 with only 9 allowed, 7 and 5 go and 3 stays.
        // The bot need not own that one, so TryChangeHero can still fail.
        for (std::size_t i = available.size(); i-- > 0 && !(force && available.size() == 1);) {
            if (!Contains(allowed, available[i])) available.erase(available.begin() + static_cast<long>(i));
        }
    }

    std::map<Team, std::vector<int>> _availableHeroes;
};

/// A bot that waits to come back may do so as another hero.
class AIChangeHeroSystem : public AIChangeHeroSystemBase {
    void InitializeInternal() override {
        AIChangeHeroSystemBase::InitializeInternal();
        auto* settings = Entities().FindSingleton<AiGlobalMatchSettings>();
        // Stops later changes only; the first hero is chosen by a system of its own, which goes
        // on.
        if (settings && settings->BlockHeroRepick) Enabled = false;
    }

    void OnUpdate() override {
        BeginStep();
        for (auto [player, respawn, team] :
             Entities()
                 .Each<const RespawnData, const TeamData, With<PlayerData, BotPlayer>,
                       Without<FirstSpawnHeroData, BotChangeHeroDelayTimer>>()) {
            // Added whether or not the bot changes, and lasting until the respawn. Without it the
            // coin below would be tossed again in every step of the wait, and hardly a bot would
            // keep its hero.
            CreateCommandBuffer().Add(player, BotChangeHeroDelayTimer{respawn.Time});
            bool keepsHero = _rnd.NextState() & 1;
            if (!keepsHero) TryChangeHero(player, team.Team, false);
        }
        for (auto [player, delay] : Entities().Each<BotChangeHeroDelayTimer>()) {
            delay.Timer -= DeltaTime();
            if (delay.Timer <= 0) CreateCommandBuffer().Remove<BotChangeHeroDelayTimer>(player);
        }
    }
};
REGISTER_SYSTEM(AIChangeHeroSystem);

/// The first hero of everybody who hasn't chosen one: of a bot at some moment before the first spawn, of a
/// human at the last.
class AIFirstSpawnAutoChangeHeroSystem : public AIChangeHeroSystemBase {
    // Choice times belong to one match; a player kept in the map would get no new draw.
    void CleanupInternal() override { _botRespawnTimes.clear(); }

    void OnUpdate() override {
        BeginStep();
        for (auto [player, respawn, team, controlled, first] :
             Entities()
                 .Each<const RespawnData, const TeamData, const ControllableEntityData,
                       const FirstSpawnHeroData>()) {
            // The respawn time runs down, so the choice is made once no more than the chosen time
            // is left. For a human that time is 0, which gives him the whole wait to choose for
            // himself.
            if (GetChoiceTime(player, respawn.Time) < respawn.Time || controlled.Entity) continue;
            if (Entities().IsEnabled<ChangePlayerHeroRequestData>(player)) continue; // one is on its way
            // A failed try is repeated in the next steps, as FirstSpawnHeroData stays on the
            // player. Only when the time is up may he double a teammate's hero.
            if (!TryChangeHero(player, team.Team, true, first.StartHeroId) && respawn.Time <= 0)
                TakeOwnHero(player, first.StartHeroId);
            // Keeps AIChangeHeroSystem from changing the new hero again before this same spawn.
            CreateCommandBuffer().Add(player, BotChangeHeroDelayTimer{respawn.Time});
        }
    }

    float GetChoiceTime(Entity player, float respawnTime) {
        if (!Entities().IsEnabled<BotPlayer>(player)) return 0;
        auto [time, isNew] = _botRespawnTimes.try_emplace(player);
        if (isNew) {
            auto* timers = Entities().FindSingleton<SpawnPointTimers>();
            // Drawn once and kept, since a new draw in each step would pull the choice forward.
            // With 10 seconds to go, a least delay of 2 and a draw of 0.5, the bot chooses when 4
            // seconds are left.
            time->second = (respawnTime - (timers ? timers->AiFirstSpawnMinDelay : 0)) * _rnd.NextFloat();
        }
        return time->second;
    }

    /// When teammates play all heroes that he has, he gets his own all the same: nobody watches a whole
    /// match.
    void TakeOwnHero(Entity player, int startHeroId) {
        std::vector<Entity> heroes = GetIdleHeroes(player);
        if (heroes.empty()) return;
        auto start = std::find_if(heroes.begin(), heroes.end(),
                                  [&](Entity hero) { return GetHeroId(hero) == startHeroId; });
        ApplyHeroChange(player, start != heroes.end() ? *start : heroes.front());
    }

    std::unordered_map<Entity, float> _botRespawnTimes;
};
REGISTER_SYSTEM(AIFirstSpawnAutoChangeHeroSystem);

} // namespace Quarvel::Gameplay::Core::Logic
