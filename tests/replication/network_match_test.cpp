/*
 * Runs a match server and two clients together over a simulated network and checks what gets
 * across. A test changes components or inputs inside Match.Step, lets further steps carry the
 * datagrams, and then looks at what the bound views were told, what the server's input list holds,
 * or the exact bits in Match.Sent. Values are repeated until they are confirmed, events queue with
 * a number and an age, and a snapshot brings a client up to date when it connects. Match.Faults
 * sets loss, delay and damage, and stays as set until the test changes it. The expected times rest
 * on steps of 20 ms.
 */
#include <gmock/gmock.h>

#include "engine/math/rotation.h"
#include "foundation/contracts/result_data.h"
#include "foundation/contracts/watch.h"
#include "replication/core/codecs.h"
#include "tests/log_lines.h"
#include "tests/replication/seen_component.h"
#include "tests/support/test_match.h"

using namespace Quarvel;
using testing::Contains;
using testing::HasSubstr;

namespace {

/// Whoever knows both sides: two players, A and B, who see one hero.
struct NetworkMatch : testing::Test {
    static constexpr int Hero = 5;

    // Members are built in the order they are declared: the log exists before the match and
    // outlives it, and A and B can only be added once Match is there.
    LogLines Log;
    TestMatch Match;
    TestMatch::Client& A = Match.AddClient(0);
    TestMatch::Client& B = Match.AddClient(1);

    template<class Component>
    Component& Output() {
        return Match.Output<Component>(Hero);
    }
    /// Everything sent in the last step, without headers: the bits behind the first `Data`.
    std::string Records(int datagram = 0) {
        // Takes off what stands before the records, in the order it was written. `at` throws if
        // the last step sent no such datagram.
        DatagramReader reader(Match.Sent.at(datagram), BufferType::Data, FrameWidths(Match.Settings));
        reader.Read(FrameWidths(Match.Settings).PackageId);
        reader.ReadPacketType();
        std::string bits;
        // Runs to the end of the last byte, so the result also holds what closes the datagram.
        // That is why the tests compare only the beginning.
        while (reader.Offset() < static_cast<int>(Match.Sent.at(datagram).size()) * 8)
            bits += reader.ReadBool() ? '1' : '0';
        return bits;
    }
};

/// The lowest bit first, as it travels.
std::string Bits(int value, int count) {
    std::string bits;
    // Bit i of the value becomes character i: Bits(5, 7) is "1010000" and Bits(35, 6) is "110001".
    // Higher bits are dropped without notice, so count must be the width used on the wire.
    for (int i = 0; i < count; i++)
        bits += value >> i & 1 ? '1' : '0';
    return bits;
}
// Opens an entity's list of records: 7 bits in the place of a type say that an entity follows, 11
// hold its number, one tells of a jump (0 here) and 7 name the first component type. The fields of
// that component come behind these 26 bits.
std::string HeroRecord(int type) {
    return Bits(EntityHeader, 7) + Bits(NetworkMatch::Hero, 11) + "0" + Bits(type, 7);
}

// Compares only as many bits as are expected; a shorter text fails, since substr then returns
// less. As a macro it reports a failure at the line of the test, but it evaluates `beginning`
// twice.
#define EXPECT_BEGINS(text, beginning) EXPECT_EQ((text).substr(0, (beginning).size()), beginning)

TEST_F(NetworkMatch, ARecordHoldsTheNeededFieldsBehindOneBitEach) {
    // The component is there and has been sent before Hp changes, so the record below holds that
    // one change and not the first values as well.
    Output<IHpOutputComponent>();
    Match.Connect(A);
    Match.Steps(3);
    Match.Step([&] { Output<IHpOutputComponent>().Set<"Hp">(70); });
    // MaxHp is the first field and Hp the second: "0" leaves MaxHp out, "1" announces Hp, and 70
    // follows in 11 bits.
    EXPECT_BEGINS(Records(), HeroRecord(3) + "01" + Bits(70, 11) + Bits(EndOfList, 7));
    Match.Steps(3);
    Match.Step([&] { Output<IHpOutputComponent>().Set<"MaxHp">(2500); });
    // 2500 is out of range, so the limit of 2000 travels instead. Hp has been confirmed by now and
    // costs only its 0 bit.
    EXPECT_BEGINS(Records(), HeroRecord(3) + "1" + Bits(2000, 11) + "0" + Bits(EndOfList, 7));
}

// Twelve bad values are set, for two players, and three lines come out: one for each field of a
// component type, whatever the entity. The -1 of entity 6 is not told, because Hp was already
// reported for the hero.
TEST_F(NetworkMatch, AValueThatDoesntFitIsToldOnceForEachField) {
    Match.Connect(A);
    Match.Connect(B);
    Log.Take();
    for (int i = 0; i < 3; i++)
        Match.Step([&] {
            Output<IHpOutputComponent>().Set<"Hp">(2500 + i);
            Match.Output<IHpOutputComponent>(6).Set<"Hp">(-1);
            Output<IDurationOutputComponent>().Set<"TotalDuration">(40.5f);
            Output<ICurrentTargetsOutputComponent>().Set<"TargetNetworkIds">(std::vector<int>(20, 1));
        });
    EXPECT_THAT(Log.Take(),
                testing::UnorderedElementsAre(
                    HasSubstr("IHpOutputComponent, field 1: 2500 lies outside 0 to 2000"),
                    HasSubstr("IDurationOutputComponent, field 0: 40.5 lies outside 0 to 31"),
                    HasSubstr("ICurrentTargetsOutputComponent, field 0: 20 lies outside 0 to 15")));
}

TEST_F(NetworkMatch, AValueIsRepeatedUntilItIsConfirmedAndThenNotSent) {
    Output<IHpOutputComponent>();
    Match.Connect(A);
    Match.Steps(3);
    // Loses everything in both directions, so no confirmation can reach the server.
    Match.Faults.Lost = 1;
    Match.Step([&] { Output<IHpOutputComponent>().Set<"Hp">(70); });
    std::string record = HeroRecord(3) + "01" + Bits(70, 11) + Bits(EndOfList, 7);
    EXPECT_BEGINS(Records(), record);
    Match.Steps(5);
    EXPECT_BEGINS(Records(), record);
    // One package from the step that set Hp and five from the steps after it.
    EXPECT_EQ(Match.Server->GetInfo().WaitConfirmPackages, 6);
    Match.Faults.Lost = 0;
    Match.Steps(3);
    EXPECT_BEGINS(Records(), Bits(EndOfList, 7));
    // Setting the value that is already there is no change, so nothing is written.
    Match.Step([&] { Output<IHpOutputComponent>().Set<"Hp">(70); });
    EXPECT_BEGINS(Records(), Bits(EndOfList, 7));
}

TEST_F(NetworkMatch, AConfirmationOfAnOlderValueDoesntReleaseTheNewOne) {
    Seen<IHpOutputComponent> view;
    A.Output().Bind(Hero, &view);
    Match.Connect(A);
    // With this delay a confirmation speaks of an Hp that has been replaced since. Taking it for
    // the current value would stop the server from repeating one that the client may not have.
    Match.Faults.MinDelay = Match.Faults.MaxDelay = 3;
    for (int hp = 1; hp <= 50; hp++)
        Match.Step([&] { Output<IHpOutputComponent>().Set<"Hp">(hp); });
    Match.Steps(30);
    EXPECT_EQ(StateOf<"Hp">(view).Value, 50);
}

TEST_F(NetworkMatch, AViewIsToldChangesOnlyAndTheLastValuesWhenItComes) {
    Match.Connect(A);
    Seen<IHpOutputComponent> first, second;
    A.Output().Bind(Hero, &first);
    Match.Step([&] { Output<IHpOutputComponent>().Set<"Hp">(70); });
    Match.Steps(20);
    A.Output().Bind(Hero, &second);
    // The first view was there for the initial 0 and for the change. The second came later and is
    // told 70 by Bind itself, with no step in between.
    EXPECT_EQ(StateOf<"Hp">(first).All, (std::vector{0, 70}));
    EXPECT_EQ(StateOf<"Hp">(second).All, std::vector{70});
    A.Output().Unbind(Hero, &first);
    Match.Step([&] { Output<IHpOutputComponent>().Set<"Hp">(60); });
    Match.Steps(20);
    // An unbound view keeps what it was told last and misses the 60.
    EXPECT_EQ(StateOf<"Hp">(first).Value, 70);
    EXPECT_EQ(StateOf<"Hp">(second).Value, 60);
}

// RespawnCounter is a value and comes with the snapshot. RespawnRotation and the Position of a hit
// are events raised before anybody was connected, so they are neither in the snapshot nor sent
// afterwards.
TEST_F(NetworkMatch, ASnapshotHoldsEveryValueAndNoEvent) {
    Match.Step([&] {
        Output<IRespawnOutputComponent>().Set<"RespawnCounter">(3);
        Output<IRespawnOutputComponent>().Set<"RespawnRotation">(90);
        Output<IHitOutputComponent>().Set<"Position">({1, 2, 3});
    });
    Seen<IRespawnOutputComponent> respawn;
    Seen<IHitOutputComponent> hit;
    B.Output().Bind(Hero, &respawn);
    B.Output().Bind(Hero, &hit);
    Match.Connect(A);
    Match.Connect(B);
    EXPECT_EQ(StateOf<"RespawnCounter">(respawn).Value, 3);
    Match.Steps(20);
    EXPECT_TRUE(StateOf<"RespawnRotation">(respawn).All.empty());
    EXPECT_TRUE(StateOf<"Position">(hit).All.empty());
    EXPECT_BEGINS(Records(), Bits(EndOfList, 7));
}

// 60 entities with 31 bones make 1860 rotations. The last bone of the last entity is checked,
// because data cut short or read out of place on the way would show there.
TEST_F(NetworkMatch, ASnapshotOfAnySizeArrivesWhole) {
    for (int entity = 1; entity <= 60; entity++) {
        auto& bones = Match.Output<IRagdollOutputComponent>(entity).Get<"Bones">();
        for (int bone = 0; bone < 31; bone++)
            bones.SetValue(bone, Engine::Math::FromEuler({0, static_cast<float>(entity), 0}));
    }
    Seen<IRagdollOutputComponent> last;
    A.Output().Bind(60, &last);
    Match.Connect(A);
    EXPECT_LT(
        Engine::Math::Angle(StateOf<"Bones">(last).Slots.at(30).Value, Engine::Math::FromEuler({0, 60, 0})),
        1);
}

// No rotation is a quaternion with w close to 1. One made of zeros would not be a rotation at all.
TEST_F(NetworkMatch, UnsetRotationsArriveAsNone) {
    Output<IBallAbilityParamsOutputComponent>();
    Output<IRagdollOutputComponent>();
    Seen<IBallAbilityParamsOutputComponent> ball;
    Seen<IRagdollOutputComponent> ragdoll;
    A.Output().Bind(Hero, &ball);
    A.Output().Bind(Hero, &ragdoll);
    Match.Connect(A);
    EXPECT_GT(StateOf<"Rotation">(ball).Value.w, 0.999f);
    EXPECT_GT(StateOf<"Bones">(ragdoll).Slots.at(7).Value.w, 0.999f);
}

// Each id is raised twice in a row (0, 0, 1, 1 and so on up to 2499), because an event counts even
// if it repeats the one before. Comparing with the last value, as is done for Hp, would lose half
// of them.
TEST_F(NetworkMatch, EveryEventIsShownOnceAndInOrder) {
    Seen<ITauntOutputComponent> view;
    A.Output().Bind(Hero, &view);
    Match.Connect(A);
    std::vector<int> taunts;
    for (int i = 0; i < 5000; i++) {
        Match.Step([&] {
            taunts.push_back(i / 2);
            Output<ITauntOutputComponent>().Set<"TauntId">(i / 2);
        });
    }
    Match.Steps(20);
    EXPECT_EQ(StateOf<"TauntId">(view).All, taunts);
}

// Behind the field's bit come the number of the event in 13 bits, the time it has left in 10 and
// the id in 20. Number and id are written one higher than they are, so 9 travels as 10.
TEST_F(NetworkMatch, AnEventTravelsWithItsAgeAndNumber) {
    Output<ITauntOutputComponent>();
    Match.Connect(A);
    Match.Faults.Lost = 1;
    Match.Step([&] { Output<ITauntOutputComponent>().Set<"TauntId">(9); });
    EXPECT_BEGINS(Records(), HeroRecord(49) + "1" + Bits(0 + 1, 13) + Bits(1000, 10) + Bits(9 + 1, 20) + "0");
    // Ten steps of 20 ms take 200 from the 1000.
    Match.Steps(10);
    EXPECT_BEGINS(Records(),
                  HeroRecord(49) + "1" + Bits(0 + 1, 13) + Bits(1000 - 200, 10) + Bits(9 + 1, 20) + "0");
    // 70 steps are 1400 ms, more than the 1000. The time stops at 0, and the event is still sent
    // because nobody has confirmed it.
    Match.Steps(60);
    EXPECT_BEGINS(Records(), HeroRecord(49) + "1" + Bits(0 + 1, 13) + Bits(0, 10) + Bits(9 + 1, 20) + "0");
}

// Of the 40 events the oldest make room: 0 to 9 are gone, and 10 to 39 reach the client once the
// loss ends.
TEST_F(NetworkMatch, ThirtyEventsOfAFieldCanWait) {
    Seen<ITauntOutputComponent> view;
    A.Output().Bind(Hero, &view);
    Match.Connect(A);
    Match.Faults.Lost = 1;
    for (int i = 0; i < 40; i++)
        Match.Step([&] { Output<ITauntOutputComponent>().Set<"TauntId">(i); });
    Match.Faults.Lost = 0;
    Match.Steps(20);
    ASSERT_EQ(StateOf<"TauntId">(view).All.size(), 30u);
    EXPECT_EQ(StateOf<"TauntId">(view).All.front(), 10);
}

TEST_F(NetworkMatch, PlainDamageIsOnlyLoggedForWhoItConcerns) {
    Seen<IMatchLogOutputComponent> forA, forB;
    A.Output().Bind(Hero, &forA);
    B.Output().Bind(Hero, &forB);
    Match.Connect(A);
    Match.Connect(B);
    MatchResultLog damage, elimination;
    // The owner is given as an entity, not as the player's number. This entry goes to A alone,
    // while the elimination goes to both.
    damage.OwnerId = Match.PlayerEntity(0);
    elimination.LogType = MatchLogType::Elimination;
    Match.Step([&] {
        Output<IMatchLogOutputComponent>().Set<"Data">(damage);
        Output<IMatchLogOutputComponent>().Set<"Data">(elimination);
    });
    Match.Steps(20);
    EXPECT_EQ(StateOf<"Data">(forA).All.size(), 2u);
    ASSERT_EQ(StateOf<"Data">(forB).All.size(), 1u);
    EXPECT_EQ(StateOf<"Data">(forB).Value.LogType, MatchLogType::Elimination);
}

TEST_F(NetworkMatch, AMapIsWrittenWholeAndItsEmptySlotsAreOneBit) {
    auto& parameters = Output<IAnimationParametersOutputComponent>();
    parameters.Get<"IntParameters">().SetCount(4);
    Match.Connect(A);
    Match.Step([&] { parameters.Get<"IntParameters">().SetValue(2, 5); });
    // "00" skips two fields and "1" announces IntParameters. Its four slots follow: "0" and "0"
    // for the empty ones, "1" with the value for slot 2, and "0" for slot 3. The value 5 travels
    // as 35, thirty higher. The last "0" skips the field behind. The number of slots is not in the
    // record, so the reader has to know it already.
    EXPECT_BEGINS(Records(),
                  HeroRecord(41) + "00" + "1" + "001" + Bits(35, 6) + "0" + "0" + Bits(EndOfList, 7));
}

TEST_F(NetworkMatch, AMapKeepsItsValuesWhenAnotherViewComes) {
    auto& parameters = Output<IAnimationParametersOutputComponent>();
    parameters.Get<"BoolParameters">().SetCount(3);
    parameters.Get<"BoolParameters">().SetValue(1, true);
    Seen<IAnimationParametersOutputComponent> first, second;
    // The record doesn't say how many slots the map has. The views do, and without them the client
    // could not read the snapshot.
    for (auto* view : {&first, &second})
        StateOf<"BoolParameters">(*view).SetCount(3);
    A.Output().Bind(Hero, &first);
    Match.Connect(A);
    Match.Steps(20);
    A.Output().Bind(Hero, &second);
    // Nothing is sent between binding and this check, so slot 1 comes from what the client has
    // kept.
    EXPECT_TRUE(StateOf<"BoolParameters">(second).Slots.at(1).Value);
    Match.Step([&] { parameters.Get<"BoolParameters">().SetValue(2, true); });
    Match.Steps(20);
    EXPECT_TRUE(StateOf<"BoolParameters">(first).Slots.at(2).Value);
}

TEST_F(NetworkMatch, AViewOfFewerSlotsDoesntChangeWhatIsRead) {
    Output<IRagdollOutputComponent>();
    Output<IHpOutputComponent>().Set<"Hp">(70);
    Seen<IRagdollOutputComponent> ragdoll;
    Watch<IHpOutputComponent> hp;
    // Fewer slots than the component has. The client must still read every slot that was written,
    // or it would lose its place and take the remaining bits for something else; the view's count
    // only limits what is shown.
    ragdoll.Get<"Bones">().SetCount(18);
    A.Output().Bind(Hero, &ragdoll);
    A.Output().Bind(Hero, &hp);
    Match.Connect(A);
    EXPECT_EQ(A.ForcedDisconnects, 0);
    EXPECT_EQ(hp.Last<"Hp">(), 70);
    EXPECT_EQ(StateOf<"Bones">(ragdoll).Slots.back().All.size(), 1u);
}

TEST_F(NetworkMatch, AnUnknownTypeIsTakenAsARecordWithoutFields) {
    FrameWidths widths(Match.Settings);
    DatagramWriter snapshot;
    WritePlayerHeader(snapshot, widths, 0, 0, 0);
    // The client doesn't know type 77 and takes its record as empty, so the next 7 bits are read
    // as another type. That is 3, the type of IHpOutputComponent, which belongs to the same entity
    // and needs no new header.
    for (char bit : HeroRecord(77) + Bits(3, 7) + "01" + Bits(70, 11) + Bits(EndOfList, 7))
        snapshot.WriteBool(bit == '1');
    Watch<IHpOutputComponent> hp;
    A.Output().Bind(Hero, &hp);
    EXPECT_TRUE(A.Handler->Connect(snapshot.Bytes()));
    EXPECT_EQ(hp.Last<"Hp">(), 70);
}

TEST_F(NetworkMatch, AMapThatNobodyCountedFailsTheSnapshotUnlessTheCountIsSaid) {
    auto& parameters = Output<IAnimationParametersOutputComponent>();
    parameters.Get<"BoolParameters">().SetCount(3);
    Match.Connect(A);
    // Without the count the client can't tell where the map ends or where the next record begins,
    // so the whole connection is given up and not just the map.
    EXPECT_EQ(A.ForcedDisconnects, 1);
    EXPECT_THAT(Log.Take(), Contains(HasSubstr("Entity id = 5: nobody has counted the slots of a map")));
    // The count can be given without a view. The second Connect then succeeds, and the tally stays
    // at the 1 from before.
    A.Output().SetCount<IAnimationParametersOutputComponent, "BoolParameters">(Hero, 3);
    Match.Connect(A);
    EXPECT_EQ(A.ForcedDisconnects, 1);
}

// The bit behind the entity's number marks a jump. Both calls fall into one record and must leave
// it at 1: if each call flipped it, the second would cancel the first and the jump would go
// unnoticed.
TEST_F(NetworkMatch, TwoJumpsBetweenTwoRecordsAreOne) {
    auto& transform = Output<ITransformOutputComponent>();
    Match.Connect(A);
    Match.Step([&] {
        Match.Server->Teleport().Teleportation(Hero);
        Match.Server->Teleport().Teleportation(Hero);
        transform.Set<"Position">({50, 0, 0});
    });
    EXPECT_BEGINS(Records(), Bits(EntityHeader, 7) + Bits(Hero, 11) + "1");
}

TEST_F(NetworkMatch, NothingIsShownBetweenTheEndsOfAJump) {
    Seen<ITransformOutputComponent> view;
    A.Output().Bind(Hero, &view);
    Match.Connect(A);
    for (int i = 0; i < 60; i++)
        Match.Step([&] {
            if (i == 30) Match.Server->Teleport().Teleportation(Hero);
            // x runs from 0 to 2.9 and then from 103 to 105.9, as i = 30 gives 100 + 3. A position
            // between those ranges could only come from blending the two ends of the jump.
            Output<ITransformOutputComponent>().Set<"Position">({i < 30 ? i * 0.1f : 100 + i * 0.1f, 0, 0});
        });
    for (glm::vec3 position : StateOf<"Position">(view).All)
        EXPECT_TRUE(position.x < 3 || position.x > 102.9f);
    EXPECT_GT(StateOf<"Position">(view).Value.x, 102);
}

// 5000 steps of 20 ms are 100000 ms, more than the 65535 that sixteen bits can hold. A time that
// wrapped round would make new data look old.
TEST_F(NetworkMatch, AMatchOutlivesSixteenBits) {
    Seen<IHpOutputComponent> view;
    A.Output().Bind(Hero, &view);
    Match.Connect(A);
    int moves = 0;
    for (int step = 0; step < 5000; step++) // 100 s
        Match.Step([&] {
            A.Handler->Input().SetValue<IMoveInputComponent>(MoveData{step % 2 * 1.0f, 0});
            moves = static_cast<int>(Match.Server->Input().GetList<IMoveInputComponent>().size());
            Output<IHpOutputComponent>().Set<"Hp">(step % 2000);
        });
    Match.Steps(20);
    // The last step is 4999, and 4999 % 2000 is 999.
    EXPECT_EQ(StateOf<"Hp">(view).Value, 999);
    EXPECT_EQ(moves, 1);
    EXPECT_BEGINS(Records(), Bits(EndOfList, 7));

    // Settings left at their defaults are refused when the server is made, before a match can run
    // on them.
    SharedMatchSettings narrow;
    EXPECT_THROW(SyncFactory(narrow, Match.Clock).CreateLogic(false, {}), std::invalid_argument);
}

// Starts each test with A already connected and B not.
struct Inputs : NetworkMatch {
    Inputs() { Match.Connect(A); }
    template<class Input>
    std::vector<Input> Next() {
        std::vector<Input> inputs;
        // The list is read inside the step, because it holds the inputs of that step only; an
        // event read once is gone in the next.
        Match.Step([&] { inputs = Match.Server->Input().GetList<Input>(); });
        return inputs;
    }
};

TEST_F(Inputs, EachEventReachesTheSimulationOnceWithItsOwnValues) {
    // Both inputs are raised while nothing gets through. They must arrive together afterwards, in
    // their order and only once.
    Match.Faults.Lost = 1;
    A.Handler->Input().SetValue<IChangeAbilityInputComponent>(11);
    EXPECT_TRUE(Next<IChangeAbilityInputComponent>().empty());
    A.Handler->Input().SetValue<IChangeAbilityInputComponent>(12);
    Match.Steps(5);
    Match.Faults.Lost = 0;
    Match.Step([] {}); // the client sends behind the simulation
    auto abilities = Next<IChangeAbilityInputComponent>();
    ASSERT_EQ(abilities.size(), 2u);
    EXPECT_EQ(abilities[0].AbilityNetworkId, 11);
    EXPECT_EQ(abilities[1].AbilityNetworkId, 12);
    EXPECT_EQ(abilities[1].NetworkPlayerId, Match.PlayerEntity(0));
    for (int i = 0; i < 10; i++)
        EXPECT_TRUE(Next<IChangeAbilityInputComponent>().empty());
}

// Written by hand: swapping two fields of a declaration changes both ends, but not this.
TEST_F(Inputs, TravelAsTheyAlwaysHave) {
    // An event is its type in 7 bits, its number in 13 and then its fields. The number 0 is
    // written as 1, and `number` shifts its value the same way: 5 becomes 6.
    auto event = [](int type, std::string fields) { return Bits(type, 7) + Bits(0 + 1, 13) + fields; };
    auto number = [](int value) { return Bits(value + 1, 20); };
    // Types 2 and 4, move and rotation, carry a time of 24 bits where the events carry a number,
    // since only their newest state matters.
    std::string records = Bits(2, 7) + Bits(20, 24) + Bits(127, 7) + Bits(0, 7) + event(3, "") + Bits(4, 7) +
                          Bits(20, 24) + Bits(32767, 15) + event(5, number(5)) + event(6, number(6)) +
                          event(7, "1") + event(8, number(8)) + event(9, number(9)) +
                          event(10, Bits(1, 8) + number(10)) + event(11, "1" + Bits(2, 8)) +
                          event(12, "1" + Bits(4, 8)) + event(13, Bits(2, 2)) + event(14, number(14)) +
                          event(15, "1" + number(15)) + event(16, number(16)) + event(17, number(17));
    DatagramWriter datagram;
    // The header comes first, with player 0 in 3 bits. Behind the records, type 0 ends the list
    // and the last two bits end the datagram.
    for (char bit : Bits(4, 8) + Bits(2000, 24) + Bits(20, 24) + Bits(0, 3) + Bits(1, 2) + records +
                        Bits(0, 7) + Bits(3, 2))
        datagram.WriteBool(bit == '1');
    Match.Server->Receive(0, datagram.Bytes());
    EXPECT_THAT(Log.Take(), testing::IsEmpty());

    // Takes the input type from its argument, so a call needs no explicit template syntax. `at`
    // throws if the input hasn't arrived.
    auto only = [&]<class Input>(Input) { return Match.Server->Input().GetList<Input>().at(0); };
    // 7 bits span -1 to 1: 127 is read as 1 and 0 as -1.
    EXPECT_EQ(only(IMoveInputComponent()).MoveData, (MoveData{1, -1}));
    // The spawn record has no fields. The server fills in the entity of the player who sent it.
    EXPECT_EQ(only(ISpawnInputComponent()).NetworkPlayerId, Match.PlayerEntity(0));
    // 32767 is the highest number in 15 bits and is read as 360.
    EXPECT_EQ(only(IRotateInputComponent()).Rotate.Angle, 360);
    EXPECT_EQ(only(IChangeHeroInputComponent()).HeroNetworkId, 5);
    EXPECT_EQ(only(IChangeAbilityInputComponent()).AbilityNetworkId, 6);
    EXPECT_TRUE(only(ITutorialInputComponent()).IsTutorialFinished);
    EXPECT_EQ(only(ITutorialSlideInputComponent()).LogicStep, 8);
    EXPECT_EQ(only(ITauntInputComponent()).TauntId, 9);
    EXPECT_EQ(only(ITestTriggerInputComponent()).TestInt, 10);
    EXPECT_EQ(only(IChangeSystemInputComponent()).Type, EcsSystemType(2));
    EXPECT_EQ(only(IChangeSystemGroupInputComponent()).Type, EcsSystemGroupType(4));
    EXPECT_EQ(only(ICheatEndGameInputComponent()).WinTeam, Team::Team2);
    EXPECT_EQ(only(IKillPlayerInputComponent()).PlayerNetworkId, 14);
    EXPECT_EQ(only(ISetGodModeInputComponent()).PlayerNetworkId, 15);
    EXPECT_EQ(only(IAddBattleTimeInputComponent()).SecondsValue, 16);
    EXPECT_EQ(only(ISkipFrameInputComponent()).SecondsValue, 17);
}

// The sum would be off if an input were lost or taken twice when the numbers start over.
TEST_F(Inputs, MoreThanTheirNumbersCanCount) {
    int received = 0;
    for (int i = 0; i < 5000; i++) {
        A.Handler->Input().SetValue<ITauntInputComponent>(i);
        Match.Step([&] {
            received += static_cast<int>(Match.Server->Input().GetList<ITauntInputComponent>().size());
        });
    }
    EXPECT_EQ(received, 4999); // the last one is on its way
}

TEST_F(Inputs, OnlyTheNewestMoveCounts) {
    A.Handler->Input().SetValue<IMoveInputComponent>(MoveData{1, -1});
    Match.Steps(1);
    auto moves = Next<IMoveInputComponent>();
    ASSERT_EQ(moves.size(), 1u);
    EXPECT_EQ(moves[0].MoveData, (MoveData{1, -1}));
    // Different delays let datagrams overtake each other. A late one carries a smaller angle and
    // must be ignored. The 0.1 below leaves room for rounding, as one unit on the wire is 360 /
    // 32767, about 0.011.
    Match.Faults.MinDelay = 1;
    Match.Faults.MaxDelay = 5;
    float last = 0;
    for (int i = 0; i < 200; i++) {
        A.Handler->Input().SetValue<IRotateInputComponent>(RotateData{i * 1.0f});
        for (auto& rotate : Next<IRotateInputComponent>()) {
            EXPECT_GE(rotate.Rotate.Angle, last - 0.1f);
            last = rotate.Rotate.Angle;
        }
    }
    // The loop above checks nothing if no rotation arrives, so this makes sure that they did. The
    // highest angle set is 199.
    EXPECT_GT(last, 180);
}

TEST_F(Inputs, WhoComesBackSteersAtOnceThoughHisClockIsAhead) {
    for (double hitch : {0.5, 10.0}) { // of the server, whose match time stands still
        // Moves the clock on without a step, so that real time gets ahead of the match time, first
        // by 0.5 s and then by 10 s more.
        Match.Clock.Advance(hitch);
        Match.Steps(3);
        Match.Cut(A);
        Match.Steps(10);
        Match.Connect(A);
        Match.Steps(2);
        // Three steps after coming back a move must count. Waiting for the match time to catch up
        // would take seconds.
        EXPECT_EQ(Next<IMoveInputComponent>().size(), 1u) << hitch;
    }
}

// A bit here and there, in what travels either way.
TEST_F(Inputs, DamageDoesNoHarmThatStays) {
    Seen<IHpOutputComponent> view;
    A.Output().Bind(Hero, &view);
    // How far A's playback lies behind the server in the first round, in ms. Later rounds are held
    // against it, so that damage can't push the client's clock away little by little.
    int usual = 0;
    for (int round = 0; round < 100; round++) {
        Match.Faults.Damaged = 0.2f;
        for (int i = 0; i < 50; i++)
            Match.Step([&] { Output<IHpOutputComponent>().Set<"Hp">(i); });
        Match.Faults.Damaged = 0;
        Match.Steps(50);
        // Values from 1000 to 1099 can't be mistaken for the 0 to 49 set under damage, so a stale
        // Hp doesn't pass.
        Match.Step([&] { Output<IHpOutputComponent>().Set<"Hp">(1000 + round); });
        A.Handler->Input().SetValue<IRotateInputComponent>(RotateData{round * 1.0f});
        Match.Steps(9);
        auto turns = Next<IRotateInputComponent>();
        ASSERT_EQ(turns.size(), 1u) << round;
        EXPECT_NEAR(turns[0].Rotate.Angle, round, 0.1f);
        EXPECT_EQ(StateOf<"Hp">(view).Value, 1000 + round);
        const int behind = Match.Server->Teleport().CurrentTime() - A.PlayedTime;
        if (round == 0) usual = behind;
        EXPECT_NEAR(behind, usual, 50) << round; // what the band allows
    }
    EXPECT_EQ(A.ForcedDisconnects, 0);
}

TEST_F(Inputs, ADamagedDatagramConfirmsNothing) {
    Match.Faults.Lost = 1;
    A.Handler->Input().SetValue<ITauntInputComponent>(7);
    Match.Steps(2);
    DatagramWriter damaged;
    const FrameWidths widths(Match.Settings);
    WriteHeader(damaged, widths, 1, Match.Server->Teleport().CurrentTime());
    damaged.Write(widths.PackageId, 100);
    // Up to here the datagram is well formed, and only the packet type None behind the
    // confirmation spoils it. The client must drop the confirmation as well: if it believed it, it
    // would stop repeating the lost taunt, and the server would never get it.
    damaged.Write(WritePacketType::Confirmation);
    damaged.Write(widths.PackageId, 2001); // the second that the client has sent
    damaged.Write(WritePacketType::None);
    A.Handler->Receive(damaged.Bytes());
    EXPECT_THAT(Log.Take(), Contains(HasSubstr("packageType = 0")));

    Match.Faults.Lost = 0;
    Match.Steps(1); // the client sends behind the simulation
    EXPECT_EQ(Next<ITauntInputComponent>().size(), 1u);
}

TEST_F(Inputs, WhoSendsNonsenseFillsNoLog) {
    Match.Connect(B);
    Log.Take();
    const std::vector<std::uint8_t> nonsense(30, 0xff);
    for (int step = 0; step < 150; step++) { // 3 s
        // 20 a step for 150 steps make 3000 bad datagrams on each side, yet at most nine lines may
        // come of them.
        for (int i = 0; i < 20; i++) {
            Match.Server->Receive(A.PlayerId, nonsense);
            A.Handler->Receive(nonsense);
        }
        Match.Steps(1);
    }
    Match.Server->Receive(B.PlayerId, nonsense);
    EXPECT_LE(Log.Texts.size(), 9u);
    EXPECT_THAT(Log.Texts, Contains(HasSubstr("player id = 0, 10")));
    // Players are counted apart, so B's single datagram gets a line of its own and doesn't vanish
    // among A's.
    EXPECT_THAT(Log.Texts, Contains(HasSubstr("player id = 1, 1 times")));
}

TEST_F(Inputs, NobodySteersAnotherPlayersHero) {
    Match.Connect(B);
    DatagramWriter forged;
    FrameWidths widths(Match.Settings);
    // The header names A. The server refuses these bytes when they come in from B and accepts the
    // same bytes from A, which shows that the sender decides and not a slip in the format.
    WritePlayerHeader(forged, widths, 9000, 100, A.PlayerId);
    forged.Write(Frame::Type, ITauntInputComponent::Wire::TypeId);
    forged.Write(Frame::TriggerIndex, 0);
    Codec<int>::Write(forged, 5);
    forged.Write(Frame::Type, EndOfList);
    forged.Write(WritePacketType::End);
    Match.Server->Receive(B.PlayerId, forged.Bytes());
    EXPECT_TRUE(Match.Server->Input().GetList<ITauntInputComponent>().empty());
    Match.Server->Receive(A.PlayerId, forged.Bytes());
    EXPECT_EQ(Match.Server->Input().GetList<ITauntInputComponent>().size(), 1u);
}

// The fixture is its own connect handler. Each change raises a taunt with the player's number and
// adds a word such as "+0 " or "-0 ", so a test sees the order of the calls and also who hears an
// event raised during them.
struct Connections : NetworkMatch, IConnectHandlerSystem {
    Connections() { Match.Server->SetConnectHandler(*this); }
    void SetStatus(int playerId, bool connected) override {
        Output<ITauntOutputComponent>().Set<"TauntId">(playerId);
        Status += fmt::format("{}{} ", connected ? "+" : "-", playerId);
    }
    std::string Status;
};

TEST_F(Connections, ASecondConnectionReplacesTheFirst) {
    Seen<IHpOutputComponent> view;
    Match.Connect(A);
    A.Handler->Input().SetValue<ITauntInputComponent>(1);
    Match.Steps(10);

    // The client started again, and counts from the beginning.
    A.Handler = Match.Factory.CreatePresentation(A.PlayerId, false, 0.02f, {});
    A.Handler->Init(A);
    A.Output().Bind(Hero, &view);
    Match.Connect(A);
    // The new client numbers its events from the start again. A server that kept the old count
    // would take this taunt for a repeat and drop it.
    A.Handler->Input().SetValue<ITauntInputComponent>(2);
    std::size_t taunts = 0;
    for (int i = 0; i < 10; i++)
        Match.Step([&] {
            taunts += Match.Server->Input().GetList<ITauntInputComponent>().size();
            Output<IHpOutputComponent>().Set<"Hp">(i);
        });
    Match.Steps(20);
    EXPECT_EQ(taunts, 1u);
    EXPECT_EQ(StateOf<"Hp">(view).Value, 9);
    EXPECT_EQ(Match.Sent.size(), 1u);
    // The second "+0" comes without a "-0" before it: being replaced is not reported as leaving.
    EXPECT_EQ(Status, "+0 +0 ");
    Match.Server->Disconnect(A.PlayerId);
    Match.Steps(1);
    EXPECT_TRUE(Match.Sent.empty());
    EXPECT_EQ(Status, "+0 +0 -0 ");
}

TEST_F(Connections, WhatAConnectionRaisesIsForThoseWhoWereThere) {
    Seen<ITauntOutputComponent> forA, forB;
    A.Output().Bind(Hero, &forA);
    B.Output().Bind(Hero, &forB);
    Match.Connect(A);
    Match.Connect(B);
    Match.Steps(20);
    // Taunt 0 is raised when A connects and taunt 1 when B does. A hears only of B, and B hears of
    // neither, since the event of one's own arrival isn't sent to oneself.
    EXPECT_EQ(StateOf<"TauntId">(forA).All, std::vector{1});
    EXPECT_TRUE(StateOf<"TauntId">(forB).All.empty());
}

TEST_F(Connections, AFailedSnapshotEndsTheConnectionOnBothSides) {
    EXPECT_TRUE(Match.Server->Connect(7).empty()); // not in this match
    EXPECT_TRUE(Match.Server->Connect(8).empty());
    EXPECT_EQ(Match.Dropped, (std::vector{7, 8}));
    // The server answers a refusal with an empty snapshot, and the client has to treat that as a
    // failure.
    EXPECT_FALSE(A.Handler->Connect({}));
    EXPECT_EQ(A.ForcedDisconnects, 1);
}

TEST_F(Connections, APlayerWhoCantBeWrittenToIsDroppedAlone) {
    Match.Connect(A);
    Match.Connect(B);
    // Lowered only when both clients have their snapshots, so that writing fails during a step.
    Match.Settings.DataBufferSize = 1000;
    for (int i = 0; i < 4; i++) {
        auto& parameters = Output<IAnimationParametersOutputComponent>();
        parameters.Get<"FloatParameters">().SetCount(2000);
        for (int slot = 0; slot < 2000; slot++)
            parameters.Get<"FloatParameters">().SetValue(slot, 1);
    }
    Match.Steps(1);
    // Both players are sent the entity, so both fail. Player 1 in this list shows that the server
    // went on after dropping player 0.
    EXPECT_EQ(Match.Dropped, (std::vector{0, 1}));
    EXPECT_THAT(Log.Take(),
                Contains(HasSubstr("Error write entity id = 5 packageId  = 1 streamId = 1. Size entity = ")));
}

TEST_F(Connections, AMatchWithoutPlayersSendsNothing) {
    Match.Step([&] { Output<IHpOutputComponent>().Set<"Hp">(5); });
    EXPECT_TRUE(Match.Sent.empty());
}

TEST_F(Connections, AMatchIsRunningOnceTheHostSaysSo) {
    EXPECT_FALSE(Match.Server->Process().Running());
    Match.Server->SetRunning(true);
    EXPECT_TRUE(Match.Server->Process().Running());
}

TEST_F(Connections, OnlyTheFirstResultCounts) {
    Match.Server->Finish().SetResult(ResultData{});
    Match.Server->Finish().SetResult(ResultData{});
    EXPECT_EQ(Match.Results, 1);
}

TEST_F(NetworkMatch, WhatDoesntFitIntoOneDatagramFillsSeveral) {
    Match.Connect(A);
    std::array<Seen<IRagdollOutputComponent>, 20> views;
    for (int i = 0; i < 20; i++)
        A.Output().Bind(100 + i, &views[i]);
    // One changed bone in each entity is enough: a map is written whole, so the 20 entities send
    // all their bones and need more than two datagrams.
    Match.Step([&] {
        for (int i = 0; i < 20; i++)
            Match.Output<IRagdollOutputComponent>(100 + i).Get<"Bones">().SetValue(
                30, Engine::Math::FromEuler({0, 5.0f * i, 0}));
    });
    EXPECT_GT(Match.Sent.size(), 2u);
    for (auto& datagram : Match.Sent)
        EXPECT_LE(datagram.size(), 1000u);
    Match.Steps(20);
    for (int i = 0; i < 20; i++)
        EXPECT_LT(Engine::Math::Angle(StateOf<"Bones">(views[i]).Slots.at(30).Value,
                                      Engine::Math::FromEuler({0, 5.0f * i, 0})),
                  1);
    EXPECT_BEGINS(Records(), Bits(EndOfList, 7));
}

TEST_F(NetworkMatch, WhoComesBackHearsOnlyWhatHasChangedAndThatItIsOld) {
    Seen<IHpOutputComponent> view;
    Watch<IHpOutputComponent> watch;
    std::vector<std::pair<int, bool>> heard;
    // The flag is read inside the callback, because it tells about the change that is being
    // reported.
    watch.On<"Hp">([&](int hp) { heard.emplace_back(hp, A.Output().IsRestoring()); });
    A.Output().Bind(Hero, &view);
    A.Output().Bind(Hero, &watch);
    Match.Connect(A);
    Match.Step([&] {
        Output<IHpOutputComponent>().Set<"MaxHp">(100);
        Output<IHpOutputComponent>().Set<"Hp">(70);
    });
    Match.Steps(20);
    Match.Cut(A);
    Match.Step([&] { Output<IHpOutputComponent>().Set<"Hp">(40); });
    Match.Connect(A);
    Match.Step([&] { Output<IHpOutputComponent>().Set<"Hp">(30); });
    Match.Steps(20);
    // MaxHp didn't change while A was away, so the new snapshot doesn't tell it again.
    EXPECT_EQ(StateOf<"MaxHp">(view).All, (std::vector{0, 100}));
    EXPECT_EQ(StateOf<"Hp">(view).All, (std::vector{0, 70, 40, 30}));
    // Only 40, set while A was cut off, is marked as restored. The 30 came in a step after the
    // connection.
    EXPECT_EQ(heard, (std::vector<std::pair<int, bool>>{{0, false}, {70, false}, {40, true}, {30, false}}));
}

TEST_F(NetworkMatch, AViewThatFailsKeepsNobodyFromBeingTold) {
    Watch<IHpOutputComponent> failing;
    failing.On<"MaxHp">([](int) { throw std::runtime_error("a view is broken"); });
    Seen<IHpOutputComponent> other;
    // Bound first, so an exception that ended the telling would keep the other view from hearing
    // anything. It may cost only the one call: this view's own Hp still arrives, and A stays
    // connected.
    A.Output().Bind(Hero, &failing);
    A.Output().Bind(Hero, &other);
    Output<IHpOutputComponent>().Set<"MaxHp">(100);
    Match.Connect(A);
    Match.Step([&] { Output<IHpOutputComponent>().Set<"Hp">(70); });
    Match.Steps(20);
    EXPECT_EQ(A.ForcedDisconnects, 0);
    EXPECT_EQ(failing.Last<"Hp">(), 70);
    EXPECT_EQ(StateOf<"MaxHp">(other).Value, 100);
    EXPECT_THAT(Log.Take(), Contains(HasSubstr("a view is broken")));
}

TEST_F(NetworkMatch, WhatIsDueTogetherComesInTheOrderOfTheTypes) {
    std::string order;
    Watch<IHpOutputComponent> hp;
    Watch<IEnabledStateOutputComponent> enabled;
    hp.On<"Hp">([&](int) { order += "Hp "; });
    enabled.On<"IsEnabled">([&](bool) { order += "IsEnabled "; });
    Match.Connect(A);
    A.Output().Bind(Hero, &enabled);
    A.Output().Bind(Hero, &hp);
    // Drops what binding alone may have told, which leaves the changes of the step below.
    order.clear();
    // IsEnabled is both bound and set first, so only the order of the types can bring Hp to the
    // front.
    Match.Step([&] {
        Output<IEnabledStateOutputComponent>().Set<"IsEnabled">(true);
        Output<IHpOutputComponent>().Set<"Hp">(70);
    });
    Match.Steps(20);
    EXPECT_EQ(order, "Hp IsEnabled ");
}

TEST_F(NetworkMatch, TheLocalPlayersEntityIsKnown) {
    // A is player 0, so an entity offered for player 1 is refused and changes nothing.
    EXPECT_FALSE(A.Handler->Creator().Storage().TrySetPlayerId(1, 1001));
    EXPECT_TRUE(A.Handler->Creator().Storage().TrySetPlayerId(0, 1000));
    EXPECT_EQ(A.Output().PlayerNetworkId(), 1000);
    EXPECT_EQ(A.Handler->Creator().NextNetworkId(), 1);
    EXPECT_EQ(A.Handler->Creator().NextNetworkId(), 2);
}

TEST_F(NetworkMatch, ViewsMayLeaveOrDieWhileTheyAreTold) {
    Match.Connect(A);
    Seen<IHpOutputComponent> gone, stays;
    auto dead = std::make_unique<Watch<IHpOutputComponent>>();
    Watch<IHpOutputComponent> leaving;
    leaving.On<"Hp">([&](int hp) {
        // Skips the initial 0. The list below takes the address of `dead` before the first Bind,
        // so freeing it that early would let the loop bind a destroyed view.
        if (hp == 0) return;
        // Runs in the middle of the telling: it removes its own view and one that is still to
        // come, and destroys a third that was never unbound.
        A.Output().Unbind(Hero, &leaving);
        A.Output().Unbind(Hero, &gone);
        dead.reset();
    });
    for (auto* view : std::initializer_list<IHpOutputComponent*>{&leaving, &gone, dead.get(), &stays})
        A.Output().Bind(Hero, view);
    Match.Step([&] { Output<IHpOutputComponent>().Set<"Hp">(5); });
    Match.Steps(20);
    // This view was removed before its turn and must not hear the 5, while the last one in line
    // still must.
    EXPECT_EQ(StateOf<"Hp">(gone).Value, 0);
    EXPECT_EQ(StateOf<"Hp">(stays).Value, 5);
}

} // namespace
