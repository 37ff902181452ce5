/*
 * Fixes the edge cases of the general helpers: searching, grouping and picking from collections, a
 * list of fixed capacity, hash combining, and angle and pose maths. Most of the cases are about
 * empty input, ties and range ends, where callers depend on one particular answer. The tests share
 * no state.
 */
#include <map>

#include <gmock/gmock.h>

#include "engine/math/rotation.h"
#include "foundation/extensions/collection_extensions.h"
#include "foundation/extensions/fixed_size_list.h"
#include "foundation/extensions/hash_utils.h"
#include "foundation/extensions/math_extensions.h"

using namespace Quarvel;
using namespace CollectionExtensions;
using testing::ElementsAre;

TEST(CollectionExtensions, BinarySearchFindsTheFirstElementThatIsNotBelow) {
    std::vector list = {1, 3, 5};
    // A lower bound: 4 is absent and gives index 2, where 5 stands. Past the end the result is
    // nullopt, not the size.
    for (auto [item, expected] : std::map<int, std::optional<int>>{{0, 0}, {3, 1}, {4, 2}, {6, std::nullopt}})
        EXPECT_EQ(BinarySearch(list, item), expected) << item;
    EXPECT_EQ(BinarySearch(std::vector<int>(), 1), std::nullopt);
    // The predicate must be false for a first stretch and true for the rest, or halving the range
    // goes astray.
    EXPECT_EQ(BinarySearch(list, [](int element) { return element > 3; }), 2);
}

TEST(CollectionExtensions, Median) {
    // An even count averages the middle two, (2 + 3) / 2, so integers need a fractional result.
    EXPECT_EQ(Median(std::vector{1, 2, 3, 4}), 2.5);
    EXPECT_EQ(Median(std::vector<std::string>{"a", "bbb", "cccc"}, &std::string::size), 3);
    EXPECT_THROW(Median(std::vector<double>()), std::out_of_range);
}

TEST(CollectionExtensions, TextsGroupsAndValues) {
    std::vector items = {1, 2, 3, 4, 5, 6, 7};
    EXPECT_EQ(JoinToString(items, "_"), "1_2_3_4_5_6_7");
    EXPECT_THAT(Split(items, 3, false),
                ElementsAre(ElementsAre(1, 2, 3), ElementsAre(4, 5, 6), ElementsAre(7)));
    // Only the items within a group are reversed; the groups keep their order.
    EXPECT_THAT(Split(items, 3, true),
                ElementsAre(ElementsAre(3, 2, 1), ElementsAre(6, 5, 4), ElementsAre(7)));
    EXPECT_TRUE(Split(std::vector<int>(), 3, true).empty());
    std::map<int, std::string> map = {{1, "a"}};
    EXPECT_EQ(Get(map, 1) + Get(map, 2), "a");
}

TEST(CollectionExtensions, AmongEqualKeysTheFirstItemWins) {
    using Item = std::pair<char, int>;
    std::vector<Item> items = {{'a', 5}, {'b', 2}, {'c', 5}, {'d', 2}};
    EXPECT_EQ(MaxBy(items, &Item::second).first, 'a');
    EXPECT_EQ(MinByOrDefault(items, &Item::second).first, 'b');
    EXPECT_EQ(MaxByOrDefault(std::vector<Item>(), &Item::second), Item());
    EXPECT_THROW(MinBy(std::vector<Item>(), &Item::second), std::logic_error);
}

TEST(FixedSizeList, RefusesWhenFullAndFillsGapsFromTheEnd) {
    FixedSizeList<std::string> list(2);
    EXPECT_EQ(list.Add("a"), 0);
    EXPECT_EQ(list.Add("b"), 1);
    // A full list answers -1 and leaves its contents alone.
    EXPECT_EQ(list.Add("c"), -1);
    list.RemoveAt(0);
    // The last item moves into the gap and its old slot is reset, so an index from Add may be
    // stale after a removal.
    EXPECT_THAT(list.buffer, ElementsAre("b", ""));
    EXPECT_EQ(list.count, 1);
    // Slot 1 exists in the buffer but lies beyond count.
    EXPECT_THROW(list.RemoveAt(1), std::out_of_range);
    list.Clear();
    EXPECT_THAT(list.buffer, ElementsAre("", ""));
}

TEST(HashUtils, WrapsLikeTwosComplement) {
    using HashUtils::CombineHash;
    // Evaluated by the compiler, where signed overflow is an error, so the wrapping has to be done
    // without it.
    static_assert(CombineHash(0, 0) == -1640531527);
    static_assert(CombineHash(-5, 7) == 1640531845);
    std::int32_t values[] = {-5, INT32_MAX, INT32_MIN};
    EXPECT_EQ(CombineHash(values), CombineHash(-5, INT32_MAX, INT32_MIN));
    // A single value comes back unmixed, and none at all gives 0.
    EXPECT_EQ(CombineHash(std::span(values, 1)), -5);
    EXPECT_EQ(CombineHash(std::span(values, 0)), 0);
}

TEST(MathExtensions, AnglesEndWithinOneTurn) {
    struct {
        // From0 keeps both ends: 360 and 720 give 360, while -360 gives 0. Around0 keeps only the
        // upper end, so -180 becomes 180. Infinity and NaN become 0.
        float Angle, From0, Around0;
    } cases[] = {{720, 360, 0},    {360, 360, 0},   {-360, 0, 0},     {0, 0, 0},        {190, 190, -170},
                 {-190, 170, 170}, {180, 180, 180}, {-180, 180, 180}, {INFINITY, 0, 0}, {NAN, 0, 0}};
    for (auto [angle, from0, around0] : cases) {
        EXPECT_EQ(MathExtensions::Normalize360(angle), from0) << angle;
        EXPECT_EQ(MathExtensions::Normalize180(angle), around0) << angle;
    }
    // At this size a float can't resolve single turns, so only the range can be checked.
    float huge = MathExtensions::Normalize360(-1e30f);
    EXPECT_TRUE(huge >= 0 && huge <= 360);
    EXPECT_NEAR(MathExtensions::NormalizePI(4), 4 - 6.2831855f, 1e-6);
    EXPECT_NEAR(MathExtensions::Normalize2PI(-1), 6.2831855f - 1, 1e-6);
}

TEST(MathExtensions, PosesMovePointsAndOnlyTurnDirections) {
    glm::vec3 position{1, 2, 3};
    glm::quat toTheRight = MathExtensions::LookAt(position, position + glm::vec3(5, 0, 0));
    auto near = [](glm::vec3 a, glm::vec3 b) { return glm::distance(a, b) < 1e-5f; };
    EXPECT_TRUE(near(MathExtensions::TransformDirection(position, toTheRight, {0, 0, 1}), {1, 0, 0}));
    // Turning takes local z to x and leaves y, so (0, 1, 1) becomes (1, 1, 0); adding the position
    // gives (2, 3, 3).
    EXPECT_TRUE(near(MathExtensions::TransformPoint(position, toTheRight, {0, 1, 1}), {2, 3, 3}));
}
