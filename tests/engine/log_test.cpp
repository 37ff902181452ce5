/*
 * Checks that a log listener may itself write a line, which it then hears too, and that it hears
 * nothing once removed.
 */
#include <gtest/gtest.h>

#include "engine/core/log.h"

using namespace Engine;

TEST(Log, ListenerMayWriteLinesItself) {
    std::vector<std::string> heard;
    int token = Log::AddListener([&](const Log::Line& line) {
        heard.push_back(line.Text);
        // Only the first line is answered, or the listener would call itself without end.
        if (heard.size() == 1) Log::Warning("again");
    });
    Log::Error("step {0} of {1}", 1, 2);
    Log::RemoveListener(token);
    Log::Plain("unheard");
    EXPECT_EQ(heard, (std::vector<std::string>{"step 1 of 2", "again"}));
}
