/*
 * Carries a tutorial step from Prepare through Wait to Complete or Error. Each update first stores
 * a result in the tag of every active step, then refreshes triggers and cooldowns, and last moves
 * the players on. Preparing a step tags it and shows its objects; waiting reads the stored result,
 * spawns due gems and cleans up when the step is over. Nothing here sets Prepare or changes
 * CurrentStep, so a step starts only when both have been set from outside this system.
 */
#include "simulation/basics/ownership.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/health.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/combat/weapon_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/modes/gem_utils.h"
#include "simulation/modes/system_switches.h"
#include "simulation/modes/tutorial_utils.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Runs the step that the player's screens have asked for, until he has done what it wants or has failed.
class TutorialActiveSystem : public QuarvelSystemBase {
    void InitializeInternal() override {
        // Back to the defaults first, so that no settings of an earlier initialization remain when
        // the level has none.
        _initData = {};
        Entity environment = EnvironmentUtils::GetEnvironmentEntity(Entities());
        if (!environment)
            Log::Error("Gameplay tutorial initialization failed: no environment entity found");
        else if (auto* data = Entities().Find<TutorialInitData>(environment))
            _initData = *data;
    }

    void OnUpdate() override {
        // Results come before the players' states, so UpdateWait acts on a result of the same
        // update. A step that UpdatePrepare tags below gets its first check in the next update;
        // until then its tag says Wait. A trigger set by UpdateDetection likewise counts one
        // update later.
        for (auto [entity, step, active] : Entities().Each<TutorialStep, TutorialStepActiveTag>())
            active.Result = UpdateCondition(step);
        UpdateDetection();
        LimitCooldowns();
        for (auto [player, tutorial] : Entities().Each<TutorialPlayerData, With<PlayerData>>()) {
            if (tutorial.Condition == TutorialFrameState::Prepare)
                UpdatePrepare(player, tutorial);
            else if (tutorial.Condition == TutorialFrameState::Wait)
                UpdateWait(tutorial);
        }
    }

    // Conditions

    TutorialStepResult UpdateCondition(TutorialStep& step) {
        switch (step.Type) {
        case TutorialConditionType::None:
            return TutorialStepResult::Complete;
        case TutorialConditionType::Move:
            // Needs an object with TutorialObjectData, which the initialization adds to the
            // MoveObject that it finds. UpdateDetection sets the flag.
            return CompleteIf(Entities().Get<TutorialObjectData>(step.MoveObject).Triggered);
        case TutorialConditionType::Point:
            return UpdateConditionPoint(step);
        case TutorialConditionType::Death:
            return UpdateConditionDeath(step);
        case TutorialConditionType::Collect:
            return UpdateConditionCollect(step);
        }
        throw std::out_of_range("there is no such condition of a tutorial step");
    }

    static TutorialStepResult CompleteIf(bool isDone) {
        return isDone ? TutorialStepResult::Complete : TutorialStepResult::Wait;
    }

    /// The player is always in Team2. Once he has begun he must not leave the point.
    TutorialStepResult UpdateConditionPoint(const TutorialStep& step) {
        auto& point = Entities().Get<CapturePointOutputData>(step.CaptureObject);
        bool isOurs = point.OwnerTeam == TeamUtils::GetTeam(Entities(), step.Player);
        // An untouched point that isn't ours just waits, whoever stands on it. From the first
        // progress on, an empty point fails the step, and this is tested before success: a point
        // that is already ours with 0 contesters gives Error, with 1 it gives Complete.
        if (!isOurs && point.Progress == 0) return TutorialStepResult::Wait;
        if (point.Team2ContestersAmount == 0) return TutorialStepResult::Error;
        return CompleteIf(isOurs);
    }

    /// What doesn't exist counts as dead.
    TutorialStepResult UpdateConditionDeath(TutorialStep& step) {
        // The loop goes on after it has found something alive, because the marks of all the dead
        // have to be hidden. A step without death objects is complete at once.
        bool isAnyAlive = false;
        for (const TutorialDeathObject& object : step.DeathObjects) {
            if (HpDataUtils::IsAlive(Entities(), object.DeathObject)) {
                isAnyAlive = true;
                continue;
            }
            // Only one link object is destroyed in a step. If two linked objects are found dead in
            // the same update, the one listed first loses its link object, and IsDeath then
            // protects the other's.
            if (!step.IsDeath && object.LinkObject) {
                Entities().Destroy(object.LinkObject);
                step.IsDeath = true;
            }
            HideMark(step, object.DeathObject);
        }
        return CompleteIf(!isAnyAlive);
    }

    // The mark and the dead object are different entries of the step that share a link id, so ids
    // are compared, not entities. Only the first match is hidden. Marks that stay because the dead
    // object has no link data are hidden by UpdateWait when the step ends.
    void HideMark(const TutorialStep& step, Entity dead) {
        auto* link = Entities().Find<SceneObjectLinkedData>(dead);
        if (!link) return;
        for (Entity selected : step.SelectedObjects) {
            auto* other = Entities().Find<SceneObjectLinkedData>(selected);
            if (other && other->LinkedId == link->LinkedId) return SetEntityEnabled(selected, false);
        }
    }

    TutorialStepResult UpdateConditionCollect(const TutorialStep& step) {
        Entity playersHero;
        for (auto [hero, owner] : Entities().Each<const OwnerPlayerEntityData, With<HeroImmutableData>>()) {
            if (owner.Entity == step.Player) playersHero = hero;
        }
        // A missing hero or gem buffer means that he hasn't collected enough. CollectCount is the
        // number of authored gem places: with 3 places the step completes at the third gem
        // carried.
        auto* gems = Entities().Find<Buffer<CharacterGem>>(playersHero);
        return CompleteIf(gems && static_cast<int>(gems->size()) >= step.CollectCount);
    }

    void UpdateDetection() {
        for (auto [object, data, stimuli] :
             Entities().Each<TutorialObjectData, const Buffer<DetectionTriggerStimulus>>()) {
            // Goes from the detected entity to its owner and on to the owner's tutorial data. Bots
            // have none, so they can't set the trigger. StepIndex is the authored index and
            // CurrentStep a place in the sorted list; they agree only when the authored indices
            // run 0, 1, 2 without gaps.
            for (const DetectionTriggerStimulus& stimulus : stimuli) {
                auto* owner = Entities().Find<OwnerPlayerEntityData>(stimulus.Entity);
                auto* tutorial = owner ? Entities().Find<TutorialPlayerData>(owner->Entity) : nullptr;
                if (tutorial && tutorial->CurrentStep == data.StepIndex) data.Triggered = true;
            }
        }
    }

    void LimitCooldowns() {
        // MinCooldown is an upper bound for the time that remains: with 3, an ability with 8
        // seconds left drops to 3 and one with 2 keeps its 2. This goes on between steps too, and
        // weapons are left out.
        for (auto [ability, cooldown] :
             Entities().Each<AbilityCooldownData, With<ActiveAbilityData>, Without<WeaponImmutableData>>())
            cooldown.RemainTime = std::min(cooldown.RemainTime, _initData.MinCooldown);
    }

    // The player's step

    void UpdatePrepare(Entity player, TutorialPlayerData& tutorial) {
        // CurrentStep must be a valid place in Steps. The tag has to be on the step before the
        // next UpdateWait, which reads its result from there.
        Entity entity = tutorial.Steps[tutorial.CurrentStep];
        Entities().Add<TutorialStepActiveTag>(entity);
        tutorial.Condition = TutorialFrameState::Wait;

        auto& step = Entities().Get<TutorialStep>(entity);
        for (const TutorialDeathObject& object : step.DeathObjects)
            SetEntityEnabled(object.DeathObject, true);
        for (Entity object : step.SelectedObjects)
            SetEntityEnabled(object, true);
        SetEntityEnabled(step.EnableBarrier, true);
        // The delay of the first gem counts from this moment. UpdateWait spawns gems only while
        // the step has this component.
        if (!step.GemSpawns.empty())
            CreateCommandBuffer().Add(entity, TutorialSpawnGemsData{World().Time.ElapsedTime});
        // Forgets that the object was reached in an earlier try, so a repeated step doesn't
        // complete on the old trigger. UpdateDetection has already run in this update and can't
        // set it again before the next.
        if (auto* target = Entities().Find<TutorialObjectData>(step.MoveObject)) target->Triggered = false;
        AllowCharging(player, step);
        SystemUtils::ProcessSystems(World(), step.Systems, true);
    }

    void AllowCharging(Entity player, const TutorialStep& step) {
        auto& allowed = step.EnableAbilities;
        // Disabled abilities are included, so those of a hero who isn't in play are released as
        // well. The same ability id of another player stays blocked. Nothing here puts the tag
        // back, so what one step allows stays allowed in later ones.
        for (auto [ability, data] :
             Entities()
                 .Each<const AbilityImmutableData, With<TutorialBlockAbilityChargeTag>, IncludeDisabled>()) {
            bool isAllowed = std::find(allowed.begin(), allowed.end(), data.AbilityId) != allowed.end();
            if (isAllowed && TutorialUtils::IsAbilityOf(Entities(), ability, player))
                Entities().Remove<TutorialBlockAbilityChargeTag>(ability);
        }
    }

    void UpdateWait(TutorialPlayerData& tutorial) {
        Entity entity = tutorial.Steps[tutorial.CurrentStep];
        TutorialStepResult result = Entities().Get<TutorialStepActiveTag>(entity).Result;
        auto& step = Entities().Get<TutorialStep>(entity);
        if (auto* timer = Entities().Find<TutorialSpawnGemsData>(entity)) SpawnGems(entity, step, *timer);
        if (result == TutorialStepResult::Wait) return;
        tutorial.Condition =
            result == TutorialStepResult::Complete ? TutorialFrameState::Complete : TutorialFrameState::Error;
        // Done after success and failure alike. Without the tag the step is no longer checked; a
        // new try has to go through UpdatePrepare, which shows the objects and adds the tag again.
        for (Entity object : step.SelectedObjects)
            SetEntityEnabled(object, false);
        Entities().Remove<TutorialStepActiveTag>(entity);
    }

    /// One at a time; those that are out already, in this step or an earlier one, don't come again.
    void SpawnGems(Entity entity, const TutorialStep& step, const TutorialSpawnGemsData& timer) {
        Entity mode = Entities().SingletonEntity<GemGrabModeStaticData>();
        auto& gems = Entities().Get<GemGrabModeStaticData>(mode).AllGems;
        auto& state = Entities().Get<GemGrabModeDynamicData>(mode);
        // The count belongs to the mode, not to the step, and serves as the index of both the gem
        // and its place.
        int next = state.SpawnedCount;
        // Stops at the shorter list: with 4 places and 3 gems it ends after the third gem.
        // Removing the timer keeps UpdateWait from coming back here.
        if (next >= static_cast<int>(std::min(step.GemSpawns.size(), gems.size()))) {
            CreateCommandBuffer().Remove<TutorialSpawnGemsData>(entity);
            return;
        }
        // With a start at 10, a delay of 2 and a period of 5, the gems are due at 12, 17 and 22.
        // If one is out before the step starts, the next is still due at 17, not at 12.
        double due = timer.TimerStart + step.FirstGemDelay + next * double(step.FirstGemsSpawnPeriod);
        if (World().Time.ElapsedTime < due) return;
        // Counted before the place is looked up: a missing place loses its gem, but the following
        // gems still come and the error isn't logged in every update.
        state.SpawnedCount++;
        state.TimeFromLastSpawn = 0;
        Entity place = SceneObjectUtils::GetLinkEntity(Entities(), step.GemSpawns[next]);
        if (!place) {
            Log::Error("No place {0} for a gem of the tutorial", step.GemSpawns[next]);
            return;
        }
        glm::vec3 position = PositionOf(place);
        Entities().Get<GemData>(gems[next]).SpawnPosition = position;
        GemUtils::Throw(Entities(), CreateCommandBuffer(), gems[next], position, {});
    }

    TutorialInitData _initData;
};
REGISTER_SYSTEM(TutorialActiveSystem);

} // namespace Quarvel::Gameplay::Core::Logic
