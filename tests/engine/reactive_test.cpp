/*
 * Records what subscribers hear from properties, computed values and a map, and compares the whole
 * record, so that order, repeats and silence are all checked. A Property passes its value on to
 * handlers, a Computed evaluates a function and follows the sources it read, and ReactiveMap
 * reports each kind of change separately from its count. Subscriptions are held in variables or in
 * a DisposableList, and resetting one ends it.
 */
#include <gmock/gmock.h>

#include "engine/reactive/collections.h"

namespace Engine {
namespace {

using testing::ElementsAre;

TEST(Property, GivesItsValueAtOnceAndThenOnlyChanges) {
    Property<int> value(1);
    std::vector<int> heard, later;
    Subscription all = value.Subscribe([&](int now) { heard.push_back(now); });
    Subscription changes = value.SubscribeToChanges([&](int now) { later.push_back(now); });
    value.Set(1);
    value.Set(2);
    // This reaches both handlers although the value is still 2, whereas setting 1 again above
    // reached neither.
    value.SetAndNotify(2);
    all.reset();
    value.Set(3);
    EXPECT_THAT(heard, ElementsAre(1, 2, 2));
    EXPECT_THAT(later, ElementsAre(2, 2, 3));
}

TEST(Property, AValueSetByAHandlerReachesEverybodyAfterTheOneBefore) {
    Property<int> value;
    std::vector<int> heard;
    Subscription first = value.Subscribe([&](int now) {
        if (now == 1) value.Set(2);
    });
    Subscription second = value.SubscribeToChanges([&](int now) { heard.push_back(now); });
    // The 2 set while 1 is being told has to wait until the second handler has heard 1. Told at
    // once, it would arrive there first.
    value.Set(1);
    EXPECT_THAT(heard, ElementsAre(1, 2));
}

TEST(Property, AHandlerMayEndItsSubscriptionAndTheSource) {
    auto value = std::make_unique<Property<std::string>>();
    Subscription first;
    std::string heard;
    first = value->SubscribeToChanges([&](const std::string&) {
        first.reset();
        value.reset();
    });
    Subscription second = value->SubscribeToChanges([&](const std::string& now) { heard = now; });
    value->Set("a text that is too long to be kept in place");
    EXPECT_EQ(heard, "a text that is too long to be kept in place");
}

TEST(Computed, NeverShowsAMixtureOfOldAndNew) {
    Property<int> level(1);
    Computed<int> price([&] { return level.Get() * 10; }), cards([&] { return level.Get() * 2; });
    Computed<int> sum([&] { return price.Get() + cards.Get(); });
    std::vector<int> read, heard;
    // This handler subscribed to the level before the sum did, so it may run while the sum is
    // still out of date. Reading must then evaluate afresh: 20 + 4 = 24, and not 20 + 2 or 10 + 4.
    Subscription early = level.SubscribeToChanges([&](int) { read.push_back(sum.Get()); });
    Subscription late = sum.Subscribe([&](int now) { heard.push_back(now); });
    level.Set(2);
    level.Set(3);
    EXPECT_THAT(read, ElementsAre(24, 36));
    EXPECT_THAT(heard, ElementsAre(12, 24, 36));
}

TEST(Computed, FollowsOnlyWhatItReadLastAndOnlyWhenAsked) {
    Property<bool> isLeft(true);
    Property<int> left(1), right(2), unnoticed;
    int evaluations = 0;
    Computed<int> chosen([&] {
        evaluations++;
        Reactive::Untracked([&] { unnoticed.Get(); });
        return isLeft.Get() ? left.Get() : right.Get();
    });
    left.Set(5);
    EXPECT_EQ(evaluations, 0);

    std::vector<int> heard;
    Subscription subscription = chosen.Subscribe([&](int now) { heard.push_back(now); });
    right.Set(5);
    unnoticed.Set(1);
    // This evaluates again but gives 5 as before, so nothing is heard. From here on the right
    // value is followed and the left one is not.
    isLeft.Set(false);
    left.Set(6);
    right.Set(7);
    EXPECT_THAT(heard, ElementsAre(5, 7));
    EXPECT_EQ(evaluations, 3);
}

TEST(Computed, RecoversFromAFailedEvaluation) {
    ReactiveList<int> list;
    Computed<int> first([&] { return list[0]; });
    EXPECT_THROW(first.Get(), std::out_of_range);
    // The list was read before the evaluation threw, so a change to it must still lead to a new
    // attempt.
    list.Add(4);
    EXPECT_EQ(first.Get(), 4);
}

TEST(ReactiveMap, TellsWhatHappenedBeforeTheCount) {
    ReactiveMap<int, char> map;
    std::string story;
    DisposableList subscriptions;
    subscriptions += map.OnAdd.Subscribe([&](int, char item) { story += {'+', item}; });
    subscriptions += map.OnRemove.Subscribe([&](int, char item) { story += {'-', item}; });
    subscriptions += map.OnReplace.Subscribe([&](int, char old, char item) { story += {old, '>', item}; });
    subscriptions += map.OnReset.Subscribe([&] { story += '!'; });
    subscriptions += map.Count().Subscribe([&](int count) { story += fmt::format("({})", count); });
    map.Set(7, 'a');
    map.Set(7, 'a');
    map.Set(3, 'b');
    map.Remove(9);
    map.Remove(7);
    map.Clear();
    map.Clear();
    // Replacing an item by an equal one is told, removing an absent key is not, and clearing an
    // empty map tells the reset but no count.
    EXPECT_EQ(story, "(0)+a(1)a>a+b(2)-a(1)!(0)!");
}

} // namespace
} // namespace Engine
