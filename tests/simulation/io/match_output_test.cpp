// What the players are told of heroes, players and things. Abilities and modes have tests of their own.
#include <gmock/gmock.h>

#include "simulation/animation/runtime_storage.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/combat/invincibility.h"
#include "simulation/combat/soaring.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/character_animation.h"
#include "simulation/physics/effects.h"
#include "simulation/shared/consumable_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/animation_content.h"
#include "tests/simulation/fixtures/shown_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Optional;

/// Asks for an effect and for nothing else, in every step.
struct EffectAskingTestSystem : QuarvelSystemBase {
    int Count = 0;
    // The running number tells the effects of different steps apart. They are written through a
    // command buffer, so the output system sees them one step later.
    void OnUpdate() override {
        for (auto [entity] : Entities().Each<With<NetworkData>>())
            EffectDataUtils::PlayLocalEffect(CreateCommandBuffer(), entity, {++Count, 7});
    }
};
REGISTER_SYSTEM(EffectAskingTestSystem);

TEST(MatchOutput, ThePlaceOfAChildIsThatOfThisStep) {
    ShownMatch match{"TransformReadBufferOutputSystem"};
    auto& all = match.All;
    glm::quat turned = Math::FromEuler({0, 90, 0});
    // The parent's scale of 2 makes the child's offset of 3 along z a 6, and the quarter turn
    // about y lays it along x: 10 + 6 = 16. With the parent moved to 0, the result is 6.
    Entity parent = all.Create(LocalTransform{{10, 0, 0}, 2, turned});
    Entity child = all.Create(NetworkData{1}, LocalTransform{{0, 0, 3}}, LocalToWorld{}, Parent{parent},
                              EnabledStateTag{}, SyncPositionTag{});
    // SyncRotationTag doesn't cover the position, so after the first showing the move to y = 9
    // goes unreported.
    Entity resting = all.Create(NetworkData{2}, LocalTransform{{0, 5, 0}}, LocalToWorld{}, EnabledStateTag{},
                                SyncRotationTag{});
    // Without either sync tag, nothing about the position is shown, not even once.
    Entity hidden = all.Create(NetworkData{3}, LocalTransform{}, LocalToWorld{}, EnabledStateTag{});
    all.SetEnabled<EnabledStateTag>(resting, false);
    all.SetDisabled(resting, true);

    auto place = [&](Entity entity) {
        return match.Shown<ITransformOutputComponent, "Position">(entity).Value;
    };
    match.Step();
    EXPECT_LT(glm::distance(place(child), {16, 0, 0}), 1e-5);
    EXPECT_LT(Math::Angle(match.Shown<ITransformOutputComponent, "Rotation">(child).Value, turned), 0.1f);
    EXPECT_EQ(place(resting), glm::vec3(0, 5, 0)) << "everything is shown once";

    // The parent alone moves. The child's own transform is untouched, so its new place has to be
    // worked out through the parent in this very step.
    all.Get<LocalTransform>(parent).Position.x = 0;
    all.Get<LocalTransform>(resting).Position.y = 9;
    match.Step();
    EXPECT_LT(glm::distance(place(child), {6, 0, 0}), 1e-5);
    EXPECT_EQ(place(resting), glm::vec3(0, 5, 0));
    EXPECT_THAT((match.Shown<ITransformOutputComponent, "Position">(hidden).All), IsEmpty());
}

TEST(MatchOutput, TeamsAreShownOnceAndWhereTheyMayChange) {
    ShownMatch match{"TeamReadBufferOutputSystem"};
    Entity fixed = match.All.Create(NetworkData{1}, TeamData{Team::Team1});
    Entity open = match.All.Create(NetworkData{2}, TeamData{Team::Team1}, SyncTeamTag{});
    match.Step();
    // Both teams change, but SyncTeamTag is on one of them, and the other keeps showing the team
    // of the first step.
    match.All.Get<TeamData>(fixed).Team = match.All.Get<TeamData>(open).Team = Team::Team2;
    match.Step();
    EXPECT_EQ((match.Shown<ITeamOutputComponent, "CurrentTeam">(fixed).Value), Team::Team1);
    EXPECT_EQ((match.Shown<ITeamOutputComponent, "CurrentTeam">(open).Value), Team::Team2);
}

TEST(MatchOutput, AHeroCountsAsEnabledWhileHisBodyCanBeTouched) {
    ShownMatch match{"EnabledStateReadBufferOutputSystem"};
    auto& all = match.All;
    Entity hero = match.AddPlayerWithHero(Team::Team1);
    Entity thing = all.Create(NetworkData{50}, EnabledStateTag{}, SyncEnabledStateTag{});
    Entity gone = all.Create(NetworkData{51}, EnabledStateTag{}, SyncEnabledStateTag{});
    // Its EnabledStateTag stays on, so the false expected below comes from the entity being
    // disabled.
    all.SetDisabled(gone, true);
    auto isEnabled = [&](Entity entity) {
        return match.Shown<IEnabledStateOutputComponent, "IsEnabled">(entity).Value;
    };
    // Sets the flag and records the change in the shared buffer. Things report later changes by
    // way of these records, so setting the flag alone wouldn't be enough.
    auto change = [&](Entity entity, bool enabled) {
        all.SetEnabled<EnabledStateTag>(entity, enabled);
        all.GetSingleton<Buffer<SyncEnabledStateOutput>>().push_back({enabled, match.Id(entity)});
    };
    match.Step();
    EXPECT_FALSE(isEnabled(hero));
    EXPECT_TRUE(isEnabled(thing));
    EXPECT_FALSE(isEnabled(gone));

    // There is no record for the hero here: his state is read from the capsule directly.
    all.Get<BodyStateData>(hero).IsCapsuleEnabled = true;
    change(thing, false);
    match.Step();
    EXPECT_TRUE(isEnabled(hero));
    EXPECT_FALSE(isEnabled(thing));

    // The capsule is still enabled, so for a hero both the capsule and the tag have to be on.
    change(hero, false);
    // Three changes of one thing in a single step: the last one counts, so it ends up enabled.
    change(thing, true);
    change(thing, false);
    change(thing, true);
    match.Step();
    EXPECT_FALSE(isEnabled(hero));
    EXPECT_TRUE(isEnabled(thing));
    // The records have to be cleared once they are shown, or the next step would report them
    // again.
    EXPECT_THAT(all.GetSingleton<Buffer<SyncEnabledStateOutput>>(), IsEmpty());
}

TEST(MatchOutput, HeroesShowTheirBodies) {
    ShownMatch match{"HpReadBufferOutputSystem", "GroundedReadBufferOutputSystem",
                     "BodyStateReadBufferOutputSystem", "ForEachOutputSystem"};
    auto& all = match.All;
    // 80 is the greatest health and also the starting one; the next line lowers the current value
    // to 30 so that the two can be told apart.
    Entity hero = match.AddPlayerWithHero(Team::Team1, 80);
    match.Hp(hero).Hp = 30;
    all.Add(hero, GroundedSyncData{0, 2.5f, {0, 1, 0}, true});
    // The state sent is the current one with the timer of its automatic switch; the target
    // StandingUp isn't part of it.
    all.Get<BodyStateData>(hero) = {.CurrentState = EBodyState::Ragdoll,
                                    .TargetState = EBodyState::StandingUp,
                                    .AutomaticSwitchSettings = {.Timer = 1.5f}};
    all.Add(hero, InvincibilityData{.NoDamage = true});
    match.Step();
    EXPECT_EQ((match.Shown<IHpOutputComponent, "Hp">(hero).Value), 30);
    EXPECT_EQ((match.Shown<IHpOutputComponent, "MaxHp">(hero).Value), 80);
    EXPECT_TRUE((match.Shown<IGroundedOutputComponent, "IsGrounded">(hero).Value));
    EXPECT_EQ((match.Shown<IGroundedOutputComponent, "UnderlyingGroundY">(hero).Value), 2.5f);
    EXPECT_EQ((match.Shown<IGroundedOutputComponent, "UnderlyingSurfaceNormal">(hero).Value),
              glm::vec3(0, 1, 0));
    EXPECT_EQ((match.Shown<IBodyStateOutputComponent, "CurrentBodyState">(hero).Value),
              (BodyStateNetworkData{EBodyState::Ragdoll, 1.5f}));
    EXPECT_TRUE((match.Shown<IInvincibleOutputComponent, "NoDamage">(hero).Value));

    // With the hero's tag off, the health of 10 isn't reported and 30 stays on show. The end of
    // his invincibility is reported all the same, so the two don't follow the same condition.
    all.SetEnabled<EnabledStateTag>(hero, false);
    match.Hp(hero).Hp = 10;
    all.Remove<InvincibilityData>(hero);
    match.Step();
    EXPECT_EQ((match.Shown<IHpOutputComponent, "Hp">(hero).Value), 30);
    EXPECT_FALSE((match.Shown<IInvincibleOutputComponent, "NoDamage">(hero).Value));
}

TEST(MatchOutput, RagdollsShowTheBonesButNotTheMainPart) {
    ShownMatch match{"ForEachOutputSystem"};
    glm::quat turned = Math::FromEuler({0, 45, 0});
    // Both parts get the same rotation, so being the main part is what keeps one of them from
    // being shown.
    auto part = [&] { return match.All.Create(LocalTransform{{}, 1, turned}, LocalToWorld{}); };
    Entity ragdoll =
        match.All.Create(NetworkData{1}, RagdollImmutableData{}, SyncEnabledStateTag{},
                         RagdollChildEntityData{{.IsMainPart = true, .Entity = part(), .SyncId = 0},
                                                {.Entity = part(), .SyncId = 30}});
    match.Step();
    auto& bones = match.Shown<IRagdollOutputComponent, "Bones">(ragdoll).Slots;
    // Slots are numbered by SyncId. Slot 0 of the main part exists but has received nothing, while
    // slot 30 has one rotation.
    EXPECT_THAT(bones.at(0).All, IsEmpty());
    EXPECT_THAT(bones.at(30).All, ElementsAre(turned));
}

TEST(MatchOutput, EventsAreShownOnceAndInTheirOrder) {
    ShownMatch match{"ForEachOutputSystem"};
    using enum EConsumableTrigger;
    // Activate stands there twice on purpose: triggers are events, and equal ones mustn't be
    // merged into one.
    Entity grenade = match.All.Create(NetworkData{1}, ConsumableDynamicData{EConsumableState::Active},
                                      Buffer<ConsumableStateTrigger>{{Launch}, {Activate}, {Activate}});
    Entity explosion = match.All.Create(NetworkData{2}, ExplosionNetworkTrigger{{1, 2, 3}});
    // An explosion may be disabled by the time it is reported, and its trigger must get through
    // nevertheless.
    match.All.SetDisabled(explosion, true);
    match.Step();
    // The state itself isn't sent again after the first step, so Active remains although the
    // grenade is at None.
    match.All.Get<ConsumableDynamicData>(grenade).CurrentState = EConsumableState::None;
    match.Step();
    EXPECT_THAT((match.Shown<IConsumableStateOutputComponent, "StateTrigger">(grenade).All),
                ElementsAre(Launch, Activate, Activate));
    EXPECT_EQ((match.Shown<IConsumableStateOutputComponent, "State">(grenade).Value),
              EConsumableState::Active);
    EXPECT_THAT((match.Shown<IExplosionOutputComponent, "ExplosionPosition">(explosion).All),
                ElementsAre(glm::vec3(1, 2, 3)));
    // The trigger is switched off after use, which is what keeps the second step from showing the
    // explosion again.
    EXPECT_FALSE(match.All.IsEnabled<ExplosionNetworkTrigger>(explosion));
}

TEST(MatchOutput, EffectsOfEveryStepAreShown) {
    ShownMatch match{"EffectAskingTestSystem", "EffectOutputSystem"};
    Entity entity = match.All.Create(NetworkData{1});
    // Five steps show four effects, as the fifth one asked for is still to be seen. The numbers 1
    // to 4 prove that none is dropped or merged with the next.
    match.Step(5);
    EXPECT_THAT((match.Shown<IPlayEffectOutputComponent, "EffectTrigger">(entity).All),
                ElementsAre(PlayEffectTriggerData{1, 7}, PlayEffectTriggerData{2, 7},
                            PlayEffectTriggerData{3, 7}, PlayEffectTriggerData{4, 7}));

    match.All.Add(entity, Buffer<PlayWorldEffectData>{{{5, 6}, {1, 0, 0}, Math::Identity}});
    match.All.Add(entity, Buffer<StopEffectData>{{8, 9}, {9, 9}});
    // While the entity is disabled its requests aren't shown, but they aren't lost either: they
    // come out in the first step after it is enabled, both stops in their order.
    match.All.SetDisabled(entity, true);
    match.Step();
    EXPECT_THAT((match.Shown<IStopEffectOutputComponent, "EffectTrigger">(entity).All), IsEmpty());
    match.All.SetDisabled(entity, false);
    match.Step();
    EXPECT_THAT((match.Shown<IPlayWorldEffectOutputComponent, "EffectTrigger">(entity).All),
                ElementsAre(PlayWorldEffectTriggerData{5, 6, {1, 0, 0}, Math::Identity}));
    EXPECT_THAT((match.Shown<IStopEffectOutputComponent, "EffectTrigger">(entity).All),
                ElementsAre(StopEffectTriggerData{8, 9}, StopEffectTriggerData{9, 9}));
}

// ---- players

TEST(MatchOutput, PlayersKnowHowLongTheyWait) {
    ShownMatch match{"PlayerOutputSystem"};
    Entity player = match.AddPlayer(Team::Team1);
    struct Case {
        bool IsActive;
        std::optional<RespawnData> Respawn;
        PlayerState State;
        int Time;
    };
    using enum PlayerState;
    // The cases build on one another, for they share one player and one record, so their order
    // matters. 4.7 is cut to 4 and 0.4 to 0, and -1.5 gives 0 rather than a negative time. A
    // living player's 9 isn't shown: the 4 in that case is left from the case before.
    for (const Case& c :
         {Case{false, {}, Wait, 0}, Case{false, RespawnData{.Time = 4.7f}, Respawn, 4},
          Case{true, RespawnData{.Time = 9}, Live, 4}, Case{false, RespawnData{.Time = 0.4f}, Respawn, 0},
          Case{false, RespawnData{.Time = -1.5f, .FirstSpawn = true}, FirstSpawn, 0}}) {
        match.All.Get<PlayerData>(player) = {.Active = c.IsActive, .IsNearObjective = c.IsActive};
        // A case without RespawnData must come before those that have it, since it is never taken
        // away again.
        if (c.Respawn) match.All.Add(player, *c.Respawn);
        match.Step();
        EXPECT_EQ((match.Shown<IPlayerOutputComponent, "State">(player).Value), c.State);
        EXPECT_EQ((match.Shown<IPlayerOutputComponent, "RespawnTime">(player).Value), c.Time);
        EXPECT_EQ((match.Shown<IPlayerOutputComponent, "IsNearObjective">(player).Value), c.IsActive);
    }
}

TEST(MatchOutput, PlayersLearnWhichWayTheyFaceWhenTheySpawnAndWhenTheyComeBack) {
    ShownMatch match{"RespawnOutputSystem"};
    auto& all = match.All;
    Entity player = match.AddPlayer(Team::Team1);
    // The connection handler knows the player by this MatchId, so the statuses set for 3 below are
    // his.
    all.Get<PlayerImmutableData>(player).MatchId = 3;
    all.Get<PlayerInputData>(player).Rotation = 45;
    all.Add(player, RespawnData{});
    auto& system = match.GetSystem<IConnectHandlerSystem>();
    auto& rotations = match.Shown<IRespawnOutputComponent, "RespawnRotation">(player).All;

    system.SetStatus(3, true);
    match.Step();
    EXPECT_THAT(rotations, IsEmpty()) << "he waits to spawn";
    // Now he has spawned. The 90 comes from the spawn data and is shown once in two steps.
    all.SetEnabled<RespawnData>(player, false);
    all.Add(player, SyncRespawnData{2, 90});
    match.Step(2);
    EXPECT_THAT(rotations, ElementsAre(90));
    EXPECT_EQ((match.Shown<IRespawnOutputComponent, "RespawnCounter">(player).Value), 2);

    // Neither his leaving nor the arrival of somebody else with the id 4 may send him a rotation.
    system.SetStatus(3, false);
    system.SetStatus(4, true);
    match.Step();
    EXPECT_THAT(rotations, ElementsAre(90));
    // On coming back he gets the 45 of his current input instead of the 90 from his spawn. Being
    // told twice of the same return still makes one report.
    system.SetStatus(3, true);
    system.SetStatus(3, true);
    match.Step(2);
    EXPECT_THAT(rotations, ElementsAre(90, 45));
}

TEST(MatchOutput, JumpsAreReportedOnce) {
    ShownMatch match{"TeleportationOutputSystem", "TeleportationTagCleanupSystem"};
    Entity hero = match.AddPlayerWithHero(Team::Team1);
    // A disabled hero's jump is reported too. The cleanup system runs alongside, and the second
    // step adds no further report.
    match.All.SetDisabled(hero, true);
    match.Step(2);
    EXPECT_THAT(match.Handler.Jumps, ElementsAre(match.Id(hero)));
}

TEST(MatchOutput, PlayersWhoChooseSeeWhichHeroesAreTaken) {
    ShownMatch match{"ForEachOutputSystem"};
    auto& all = match.All;
    Entity first = match.AddPlayerWithHero(Team::Team1), second = match.AddPlayerWithHero(Team::Team1);
    match.AddPlayerWithHero(Team::Team2);
    Entity player = match.PlayerOf(first);
    // A disabled hero still counts as taken.
    all.SetDisabled(second, true);
    match.Step();
    EXPECT_EQ((match.Shown<ICurrentHeroOutputComponent, "HeroNetworkId">(player).Value), match.Id(first));
    EXPECT_EQ((match.Shown<ICameraHeightOutputComponent, "HeightMultiplier">(player).Value), 1);
    auto& taken = match.Shown<IAvailableHeroOutputComponent, "UsedHeroNetworkIds">(player);
    EXPECT_THAT(taken.All, IsEmpty()) << "he isn't choosing";

    // RespawnData makes him a player who chooses. He sees his own hero and his teammate's as
    // taken, but not that of the other team.
    all.Add(player, RespawnData{});
    match.Step();
    EXPECT_THAT(taken.Value, Optional(ElementsAre(match.Id(first), match.Id(second))));
    // Where heroes needn't be unique the list is empty but present, which clears what was shown
    // before.
    all.Add(match.Level, NoUseUniqueTeamHeroesTag{});
    // Without a hero the id becomes 0. That is recorded once although two steps follow, so an
    // unchanged value isn't shown again.
    ControllableUtils::ReleaseControls(all, player);
    match.Step(2);
    EXPECT_THAT(taken.Value, Optional(IsEmpty()));
    EXPECT_THAT((match.Shown<ICurrentHeroOutputComponent, "HeroNetworkId">(player).All),
                ElementsAre(match.Id(first), 0));
}

// ---- animation

TEST(MatchOutput, ViewsGetTheAnimationParametersOfTheHeroInPlay) {
    ShownMatch match{"CharacterAnimationOutputSystem"};
    auto& all = match.All;
    AnimationContent content;
    QuarvelAnimationController asset;
    // The asset just points to the content, which therefore has to live as long as the asset is
    // used.
    asset.Skeleton = &content.Skeleton;
    asset.ParameterSet = &content.ParameterSet;
    Entity hero = match.AddPlayerWithHero(Team::Team1);
    all.Add(hero, QuarvelAnimationRuntimeStorage{asset.Create()});
    all.Add(hero, SyncAnimationParametersTag{});
    using enum EAnimationParameter;
    // Fills the buffers anew, since the second half of the test needs fresh requests. Taunt and
    // Fire can't be found in the parameter set, and Hit is asked for twice.
    auto ask = [&] {
        all.Add(hero, Buffer<AnimationTriggerParameterChangeRequest>{
                          {{Taunt, true}}, {{Hit, true}}, {{Hit, true}}});
        all.Add(hero,
                Buffer<AnimationBoolParameterChangeRequest>{{{IsGrounded, true}}, {{IsGrounded, false}}});
        all.Add(hero, Buffer<AnimationIntParameterChangeRequest>{{{TauntIndex, 4}}});
        all.Add(hero, Buffer<AnimationFloatParameterChangeRequest>{{{AimWeight, 0.5f}}, {{Fire, 1}}});
    };
    LogLines log;
    ask();
    match.Step();
    using Parameters = IAnimationParametersOutputComponent;
    auto& triggers = match.Shown<Parameters, "TriggerParameters">(hero).Slots;
    auto& floats = match.Shown<Parameters, "FloatParameters">(hero).Slots;
    // Slots follow the parameter's index in the set: Hit has 1 and AimWeight 2, which makes two
    // and three slots. Both Hit requests are kept, while of the two values for IsGrounded the
    // later false stands.
    ASSERT_EQ(triggers.size(), 2u);
    EXPECT_THAT(triggers[1].All, ElementsAre(true, true));
    EXPECT_THAT((match.Shown<Parameters, "BoolParameters">(hero).Slots.at(0).Value), false);
    EXPECT_THAT((match.Shown<Parameters, "IntParameters">(hero).Slots.at(0).Value), 4);
    ASSERT_EQ(floats.size(), 3u);
    EXPECT_THAT(floats[2].All, ElementsAre(0.5f));
    std::string entity = "\n entity: " + EntityUtils::GetDebugName(all, hero);
    // An unknown parameter costs one log line and nothing more; the requests around it are still
    // carried out.
    EXPECT_THAT(log.Take(), ElementsAre("Failed to retrieve parameter id for trigger Taunt" + entity,
                                        "Failed to retrieve parameter id for float Fire" + entity));

    // The same requests for a hero who isn't in play show nothing, so the record still holds the
    // two triggers from before.
    all.SetEnabled<ActiveHeroTag>(hero, false);
    ask();
    match.Step();
    EXPECT_THAT(triggers[1].All, ElementsAre(true, true));
}
