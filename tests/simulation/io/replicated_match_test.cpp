// The simulation and its players, with the real network protocol between them.
#include <gmock/gmock.h>

#include "simulation/framework/ecs_helper.h"
#include "tests/replication/seen_component.h"
#include "tests/simulation/fixtures/small_match.h"
#include "tests/support/test_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

// Runs one simulation behind an unreliable link: the client's inputs travel to it, and its outputs
// travel back into the Seen objects.
TEST(ReplicatedMatch, APlayerSteersHisHeroAndSeesWhatItDoes) {
    SmallMatch simulation{"MoveInputSystem",
                          "RespawnInputSystem",
                          "TauntInputSystem",
                          "PlayerControllableInputSystem",
                          "RespawnOutputSystem",
                          "HpReadBufferOutputSystem",
                          "TransformReadBufferOutputSystem",
                          "TauntOutputSystem"};
    auto& all = simulation.All;
    Entity hero = simulation.AddPlayerWithHero(Team::Team1);
    Entity player = simulation.PlayerOf(hero);
    all.Add(hero, SyncPositionTag{});
    // The ids must agree: the player entity takes the id that TestMatch has for player 1, the hero
    // points to that same id, and MatchId equals the number passed to AddClient.
    all.Get<NetworkData>(player).Id = TestMatch::PlayerEntity(1);
    all.Get<ControlledHeroData>(hero).PlayerNetworkId = TestMatch::PlayerEntity(1);
    all.Get<PlayerImmutableData>(player).MatchId = 1;
    all.Get<PlayerInputData>(player).Rotation = 45;
    // The component is present but disabled; an enabled one would keep the spawn input below from
    // taking effect.
    all.Add(player, RespawnData{});
    all.SetEnabled<RespawnData>(player, false);

    TestMatch match({.Lost = 0.1f, .Doubled = 0.1f, .MaxDelay = 3});
    EcsHelper::Enable(simulation, *match.Server, false);
    auto step = [&](int count) {
        for (int i = 0; i < count; i++)
            match.Step([&] { simulation.Step(); });
    };
    // These steps pass before the client joins, so it has to learn the starting state from the
    // snapshot.
    step(5);

    TestMatch::Client& client = match.AddClient(1);
    Seen<IHpOutputComponent> hp;
    Seen<ITransformOutputComponent> place;
    Seen<IRespawnOutputComponent> respawn;
    Seen<ITauntOutputComponent> taunts;
    int heroId = all.Get<NetworkData>(hero).Id, playerId = all.Get<NetworkData>(player).Id;
    // Binding comes before connecting, so that the snapshot already finds its receivers.
    client.Output().Bind(heroId, &hp);
    client.Output().Bind(heroId, &place);
    client.Output().Bind(playerId, &respawn);
    client.Output().Bind(playerId, &taunts);
    match.Connect(client);
    EXPECT_EQ(StateOf<"Hp">(hp).Value, 100) << "the snapshot has it";

    IPresentationInput& input = client.Handler->Input();
    input.SetValue<ISpawnInputComponent>();
    input.SetValue<IMoveInputComponent>(MoveData{1, 0});
    input.SetValue<ITauntInputComponent>(2);
    input.SetValue<ITauntInputComponent>(4);
    // Packets may be lost, doubled or late, so the inputs get many steps to arrive. Stick (1, 0)
    // becomes movement (0, 1) because the axes are swapped. Taunt 2 may give way to 4 within a
    // step, so only 4 is required.
    step(40);
    EXPECT_LT(glm::distance(all.Get<ControlledHeroData>(hero).InputData.Movement, {0, 1}), 0.02f);
    EXPECT_THAT(StateOf<"TauntId">(taunts).All, testing::Contains(4));
    EXPECT_THAT(StateOf<"RespawnRotation">(respawn).All, ElementsAre(testing::FloatNear(45, 0.1f)));

    simulation.Hp(hero).Hp = 60;
    all.Get<LocalTransform>(hero).Position = {3, 1, -7};
    // The health must arrive exactly, while the position only has to come within 0.05.
    step(100);
    EXPECT_EQ(StateOf<"Hp">(hp).Value, 60);
    EXPECT_LT(glm::distance(StateOf<"Position">(place).Value, {3, 1, -7}), 0.05f);
}
