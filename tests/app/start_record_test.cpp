// What is wrong with a start record is said before there is a match.
#include <fstream>

#include <gtest/gtest.h>
#include <unistd.h>

#include "app/match_content.h"

using namespace Quarvel;

TEST(StartRecord, MustBeOneWithPlayers) {
    std::string file = testing::TempDir() + fmt::format("start_{}.json", getpid());
    for (const char* text : {R"({"Players": []})", R"({"Players": 3})", R"({"Players": [)"}) {
        std::ofstream(file) << text;
        EXPECT_THROW(ReadStartData(file), std::runtime_error) << text;
    }
    std::remove(file.c_str());
    EXPECT_THROW(ReadStartData(file), std::runtime_error) << "it is gone";
}
