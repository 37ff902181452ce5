/*
 * Raises events while their subscribers come and go, and collects what was heard in a string to
 * check the order.
 */
#include <gtest/gtest.h>

#include "engine/core/event.h"

using namespace Engine;

TEST(Event, CallsInOrderWhoeverIsSubscribed) {
    Event<int> event;
    std::string heard;
    Subscription first = event.Subscribe([&](int value) { heard += "a" + std::to_string(value); });
    Subscription second = event.Subscribe([&](int value) { heard += "b" + std::to_string(value); });
    event(1);
    first = nullptr;
    event(2);
    EXPECT_EQ(heard, "a1b1b2");
}

TEST(Event, HandlersMaySubscribeAndLeaveWhileItIsRaised) {
    Event<> event;
    std::string heard;
    Subscription self, gone, late;
    self = event.Subscribe([&, text = std::string("only once ")] {
        // Gives up the handler's own subscription while it runs. Its captured text is read
        // afterwards, so the handler has to outlive the call. The late one is first heard at the
        // next raise.
        self = gone = nullptr;
        late = event.Subscribe([&] { heard += "late"; });
        heard += text;
    });
    gone = event.Subscribe([&] { heard += "never"; });
    event();
    EXPECT_EQ(heard, "only once ");
    event();
    EXPECT_EQ(heard, "only once late");
}
