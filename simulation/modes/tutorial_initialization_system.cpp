/*
 * Prepares a match as a tutorial when the level's environment entity has TutorialInitData and
 * there is a player who isn't a bot. The authored steps become TutorialStep components, and the
 * player gets their sorted list. Spawn points are then shared out, which yields the roles by which
 * the bots' heroes are requested, and last the player's abilities get their starting charge. If
 * the settings or the player are missing, the tutorial's systems are switched off and the match is
 * otherwise left alone.
 */
#include <deque>
#include <map>

#include "simulation/basics/controls.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/damage.h"
#include "simulation/combat/health_data.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/change_hero.h"
#include "simulation/modes/system_switches.h"
#include "simulation/modes/tutorial_utils.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/match_entities.h"
#include "simulation/shared/player_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Turns what was authored for the tutorial into steps, and gives everybody his role in it. In other matches
/// it only switches the tutorial's systems off.
class TutorialInitializationSystem : public QuarvelInitializationSystemBase {
    /// Players who still wait for their place, and the heroes to play from each place.
    struct Side {
        // Taken from the front, one for each place, so nobody gets two.
        std::deque<Entity> Players;
        std::map<int, int> HeroIds; ///< by the link id of the spawn point
    };
    // The hero that a bot is to play. GivePlaces makes one for each bot that it places, GiveHeroes
    // uses each up once.
    struct Role {
        Entity Player;
        int HeroId;
    };

    void Initialize() override {
        Entity environment = EnvironmentUtils::GetEnvironmentEntity(Entities());
        if (!environment) {
            Log::Error("Gameplay tutorial initialization failed: no environment entity found");
            return;
        }
        auto* settings = Entities().Find<TutorialInitData>(environment);
        if (!settings) return DisableTutorial();
        Entity player = FindPlayer();
        if (!player) {
            Log::Error("The tutorial has no player");
            return DisableTutorial();
        }
        // These stay off until a step lists them or the tutorial ends. At the end
        // TutorialLogicSystem leaves out those marked IsMatch.
        SystemUtils::ProcessSystems(World(), settings->Systems, false);
        // TutorialLogicSystem takes the tag away again when the player has completed the tutorial.
        for (auto [bot] : Entities().Each<With<PlayerData, BotPlayer>>())
            Entities().Add<BlockRespawnTag>(bot);
        InitializePlayer(player, CreateSteps(player, *settings));
        HideBarrier(FindObject(settings->Barrier));
        GiveHeroes(player, *settings, GivePlaces(player, *settings));
        ChargeAbilities(player, *settings);
    }

    void DisableTutorial() {
        const TutorialDisableSystemData systems[] = {{"TutorialActiveSystem"},
                                                     {"TutorialLogicSystem"},
                                                     {"TutorialInputSystem"},
                                                     {"TutorialOutputSystem"}};
        SystemUtils::ProcessSystems(World(), systems, false);
    }

    // Null when there are only bots, which makes Initialize give the tutorial up. Of several human
    // players the last one visited is taken.
    Entity FindPlayer() {
        Entity last;
        for (auto [player] : Entities().Each<With<PlayerData>, Without<BotPlayer>>())
            last = player;
        return last;
    }

    Entity FindObject(int linkId) { return SceneObjectUtils::GetLinkEntity(Entities(), linkId); }

    /// In the order of their indices.
    std::map<int, Entity> CreateSteps(Entity player, const TutorialInitData& settings) {
        // The map does the sorting: steps authored as 20, 10 and 30 come out as 10, 20, 30 and get
        // the places 0, 1 and 2. Indices must be unique, because a second step with the same index
        // takes the first one's place in the map.
        std::map<int, Entity> steps;
        for (auto [entity, authored] : Entities().Each<const TutorialInitStep>()) {
            steps[authored.Index] = entity;
            Entities().Add(entity, CreateStep(player, authored, settings));
        }
        return steps;
    }

    TutorialStep CreateStep(Entity player, const TutorialInitStep& authored,
                            const TutorialInitData& settings) {
        // CollectCount covers all authored gem places even when this step spawns none, so a
        // Collect step can count gems that came out in an earlier step. GemSpawns is filled below
        // only for a step that spawns.
        TutorialStep step{.Index = authored.Index,
                          .Type = authored.Type,
                          .Player = player,
                          .Systems = authored.Systems,
                          .EnableAbilities = authored.EnbleAbilities,
                          .CollectCount = static_cast<int>(settings.GemSpawns.size()),
                          .FirstGemDelay = settings.FirstGemDelay,
                          .FirstGemsSpawnPeriod = settings.FirstGemsSpawnPeriod};
        for (int id : authored.SelectedObjects) {
            Entity object = FindObject(id);
            if (!object) continue;
            // A step holds 15 objects where 31 can be authored. One that no longer fits isn't
            // hidden either, since no step would show it again on its account.
            if (!step.SelectedObjects.Add(object)) break;
            SetEntityEnabled(object, false);
        }
        for (const TutorialDeathData& death : authored.DeathObjects) {
            // Objects that aren't found are kept as null and count as dead later. Of the 10 that
            // can be authored, the first 6 are kept. They aren't hidden here, though UpdatePrepare
            // enables them when the step starts.
            if (!step.DeathObjects.Add(
                    {FindObject(death.DeathObject), FindObject(death.LinkObject), death.IsBot}))
                break;
        }
        if (authored.SpawnGems) {
            for (int id : settings.GemSpawns)
                step.GemSpawns.Add(id);
        }
        // An id of 0 means that none was authored. Detection is set up only on an object that the
        // level really has.
        if (authored.MoveObject > 0) step.MoveObject = FindObject(authored.MoveObject);
        if (step.MoveObject) DetectPlayer(step.MoveObject, authored.Index);
        if (authored.CaptureObject > 0) step.CaptureObject = FindObject(authored.CaptureObject);
        if (authored.EnableBarrier) step.EnableBarrier = FindObject(settings.Barrier);
        return step;
    }

    void DetectPlayer(Entity object, int stepIndex) {
        using enum EEntityRelations;
        Entities().Add(object, DetectorEntityData{object});
        // All three relations are let in, whatever team the object has. UpdateDetection sorts out
        // afterwards whose hero it was.
        Entities().Add(object, TargetingRulesData{TeamUnknown | TeamAlly | TeamEnemy});
        Entities().Add<DetectionTriggerData>(object);
        // Has to exist even while it is empty, because UpdateDetection visits only objects that
        // have both this buffer and TutorialObjectData.
        Entities().Add<Buffer<DetectionTriggerStimulus>>(object);
        // There is room for one step index, so every Move step needs an object of its own.
        Entities().Add(object, TutorialObjectData{.StepIndex = stepIndex});
    }

    void InitializePlayer(Entity player, const std::map<int, Entity>& steps) {
        TutorialPlayerData tutorial;
        // Goes through the map by rising index; the place that a step gets here is what
        // CurrentStep refers to. Condition stays None, so TutorialActiveSystem leaves the player
        // alone until it is set to Prepare.
        for (auto& [index, step] : steps) {
            if (!tutorial.Steps.Add(step)) break;
        }
        Entities().Add(player, tutorial);
        Entities().Add<NoDeathTag>(player);
        Entities().Add(player, PlayerInputData{.Rotation = 180, .Active = true});
    }

    /// Its own switch keeps it hidden, the other one hides it in this step already.
    void HideBarrier(Entity barrier) {
        if (!barrier) return;
        SetEntityEnabled(barrier, false);
        Entities().SetDisabled(barrier, true);
    }

    /// Bots begin where it was authored for their side, the player at a place that is left. Gives the heroes
    /// that the bots are to play.
    std::vector<Role> GivePlaces(Entity player, const TutorialInitData& settings) {
        // Sides are seen from the player's team, and he is in neither queue: he gets his place by
        // being the default below.
        Side allies, enemies;
        Team team = TeamUtils::GetTeam(Entities(), player);
        for (auto [other] : Entities().Each<With<PlayerData>>()) {
            if (other == player) continue;
            (TeamUtils::GetTeam(Entities(), other) == team ? allies : enemies).Players.push_back(other);
        }
        // A place that is authored twice for one side keeps the hero of the later entry.
        for (const TutorialSpawnPointData& place : settings.AllyHeroIds)
            allies.HeroIds[place.SpawnPointId] = place.HeroId;
        for (const TutorialSpawnPointData& place : settings.EnemyHeroIds)
            enemies.HeroIds[place.SpawnPointId] = place.HeroId;

        std::vector<Role> roles;
        for (auto [point, link] : Entities().Each<const SceneObjectLinkedData, With<SpawnPointData>>()) {
            // A point named for neither side stays with the player; if several are left, each is
            // assigned to him in turn. A point named for a side goes to its next bot. If the side
            // has no bot left, spawned stays null and the point remains an ordinary spawn point.
            Entity spawned = player;
            for (Side* side : {&allies, &enemies}) {
                auto hero = side->HeroIds.find(link.LinkedId);
                if (hero == side->HeroIds.end()) continue;
                spawned = {};
                if (side->Players.empty()) break;
                spawned = side->Players.front();
                side->Players.pop_front();
                roles.push_back({spawned, hero->second});
            }
            if (!spawned) continue;
            // Once it is given away, the point no longer counts as a spawn point for whoever asks
            // for SpawnPointData.
            Entities().Remove<SpawnPointData>(point);
            Entities().Add(spawned, RespawnData{.SpawnPointEntity = point, .FirstSpawn = true});
            Entities().SetEnabled<RespawnData>(spawned, true);
        }
        return roles;
    }

    // The roles are a copy that shrinks as heroes are found, so no role causes two requests.
    void GiveHeroes(Entity player, const TutorialInitData& settings, std::vector<Role> roles) {
        // Both ids must match, as a player can own several heroes and the same hero can belong to
        // several players.
        auto isPlayedBy = [&](const HeroImmutableData& hero, const Role& role) {
            return hero.PlayerNetworkId == Entities().Get<NetworkData>(role.Player).Id &&
                   hero.HeroId == role.HeroId;
        };
        for (auto [hero, data] : Entities().Each<const HeroImmutableData, IncludeDisabled>()) {
            for (auto role = roles.begin(); role != roles.end(); ++role) {
                if (!isPlayedBy(data, *role)) continue;
                ChangePlayerHeroRequestUtils::AddRequest(Entities(), role->Player, hero);
                // Erasing makes the iterator invalid, so the loop must be left at once.
                roles.erase(role);
                break;
            }
            // The player has no role in the list, so his starting hero is tested apart from it.
            if (!isPlayedBy(data, {player, settings.StartHeroId})) continue;
            ChangePlayerHeroRequestUtils::AddRequest(Entities(), player, hero);
            // Applied once, to this hero only: a damage of 100 with a factor of 1.5 becomes 150.
            // The default factor of 1 changes nothing.
            if (auto* damage = Entities().Find<HeroDynamicDamageData>(hero))
                damage->Damage = damage->Damage * settings.PlayerFactorDamage;
            // He comes into play as if he had been before, so that his abilities keep their charge.
            Entities().Get<PlayerData>(player).LastSpawnedEntity = hero;
        }
    }

    void ChargeAbilities(Entity player, const TutorialInitData& settings) {
        // Disabled abilities are included, so the charge is also set for heroes of the player who
        // aren't in play.
        for (auto [ability, data] : Entities().Each<const AbilityImmutableData, IncludeDisabled>()) {
            if (!TutorialUtils::IsAbilityOf(Entities(), ability, player)) continue;
            for (const TutorialStartAbilityData& start : settings.PlayerAbilityProgresses) {
                if (start.AbilityId != data.AbilityId) continue;
                auto* charge = Entities().Find<UltimateAbilityDynamicData>(ability);
                if (!charge) {
                    Log::Error("No Impl");
                    continue;
                }
                charge->ChargeProgress = start.StartProgress;
                // The block lasts until a step names this ability id in EnableAbilities;
                // AllowCharging then removes the tag. The starting progress has been set before
                // and isn't touched by it.
                if (start.DisableOnStart) Entities().Add<TutorialBlockAbilityChargeTag>(ability);
            }
        }
    }
};
REGISTER_SYSTEM(TutorialInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
