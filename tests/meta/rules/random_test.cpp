/*
 * Pins the number sequence behind the random rules, so that two sides starting from the same seed
 * draw the same values. Draws gives a LogicRandom its seed and a callback, and collects in Stored
 * the seeds handed back for the next use. The last test follows the same path through MetaLogic,
 * where the seed is journalled.
 */
#include <gmock/gmock.h>

#include "meta/logic/meta_logic.h"
#include "tests/support/meta_account.h"

using namespace Quarvel;
using namespace Quarvel::Meta;
using namespace testing;

namespace {

struct Draws : Test {
    LogicRandom From(int seed) {
        return {seed, [this](int next) { Stored.push_back(next); }};
    }
    std::vector<int> Stored;
};

} // namespace

TEST_F(Draws, FollowFromTheSeed) {
    for (const auto& [seed, draws] :
         std::map<int, std::vector<int>>{{0, {12345, 740551042, 419182739, 783085360}},
                                         {1, {29785766, 377401575}},
                                         {2, {1014182637}},
                                         {-1, {29761076}}}) {
        LogicRandom random = From(seed);
        for (int draw : draws)
            EXPECT_EQ(random.Next(), draw) << seed;
    }
    // 12345 % 10 is 5; a bound of 0 leaves the draw unbounded.
    EXPECT_EQ(From(0).Next(10), 5);
    EXPECT_EQ(From(0).Next(0), 12345);
    EXPECT_EQ(From(0).NextDouble(), 1.1497177183628082e-05);
    EXPECT_EQ(From(0).PickRandom(std::vector{7, 8, 9}), 7);
    std::vector<Design::RandomProductData> weighted{{{1}, 1}, {{2}, 0}, {{3}, 2}};
    EXPECT_EQ(From(0).PickRandomWeighted(weighted).Product, 3);
}

TEST_F(Draws, StoreTheStepAfterTheLastOneIfThereWasAny) {
    // A choice of one needs no draw, so nothing is stored.
    EXPECT_EQ(From(0).Next(5, 6), 5);
    EXPECT_EQ(From(0).PickRandom(std::vector{4}), 4);
    EXPECT_THAT(From(0).TakeRandom(std::vector{4, 5}, 0), IsEmpty());
    EXPECT_THROW(From(0).PickRandom({}), std::logic_error);
    EXPECT_THAT(Stored, IsEmpty());

    From(0).Next(1);
    EXPECT_EQ(From(0).GenerateInteger({{{10, 19, 1}}}), 12); // one draw for the range, 740551042 within it
    EXPECT_EQ(From(0).GenerateInteger({{{6, 6, 1}}}), 6);
    EXPECT_THAT(Stored, ElementsAre(740551042, 419182739, 740551042));
}

TEST_F(Draws, TakeSeveralInTheOrderOfTheirHeap) {
    // The keys are 0.00001, 0.69, 0.39 and 0.73.
    EXPECT_THAT(From(0).TakeRandom(std::vector{1, 2, 3, 4}, 2), ElementsAre(2, 4));
    // The largest keys are kept, with the smallest of them in front: 0.39, 0.69, 0.73.
    EXPECT_THAT(From(0).TakeRandom(std::vector{1, 2, 3, 4}, 3), ElementsAre(3, 2, 4));
    // Weights go in and an index comes out: 3 is the place of the 50.
    EXPECT_THAT(From(0).TakeRandomWeighted(std::vector{1, 0, 1, 50}, 1), ElementsAre(3));
}

TEST_F(Draws, BeginWithThePlayersIdAndAreJournalled) {
    RecordingMetaLog log;
    MetaLogic logic(Tests::PackagedStatic(), log);
    logic.Load(*StateData::Parse(R"({"player_id":"abc"})"));
    logic.BeginCommand(0);
    EXPECT_EQ(logic.Game.Random.Next(0), 294977639);
    EXPECT_EQ(logic.Journal.GetResultChange().back().ToString(), "[random_seeds]:[map]:[set]:[0, 423280148]");
    // The journalled seed starts the second draw.
    EXPECT_EQ(logic.Game.Random.Next(0), From(423280148).Next());
}
