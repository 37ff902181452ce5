/*
 * Checks how the words of a command line are matched with the options a command knows, and which
 * numbers and ports are refused.
 */
#include <gtest/gtest.h>

#include "app/arguments.h"

using namespace Quarvel;

TEST(Arguments, WordsAreTakenAsTheCommandKnowsThem) {
    std::vector<std::string> known{"--seed N", "--fast", "-port N"};
    // The value of --seed begins with a dash itself and must not be taken for an option.
    Arguments arguments({"host:1", "--seed", "-7", "--fast"}, known);
    EXPECT_EQ(arguments.Positional, std::vector<std::string>{"host:1"});
    EXPECT_EQ(arguments.Number("--seed"), -7);
    EXPECT_TRUE(arguments.Has("--fast"));
    EXPECT_FALSE(arguments.Number("-port"));
    EXPECT_EQ(arguments.Text("-port", "none"), "none");

    // An unknown option, one without its value, and the mere beginning of a known one.
    for (std::vector<std::string> wrong : {std::vector<std::string>{"--slow"}, {"--seed"}, {"--see", "1"}})
        EXPECT_THROW(Arguments(wrong, known), std::invalid_argument) << wrong[0];
    for (const char* number : {"", "1x", "99999999999", "0x1"})
        EXPECT_THROW(ToNumber(number), std::invalid_argument) << number;
    // The values just outside the range at both ends; 65535 below is the last that is valid.
    for (int port : {0, -1, 65536})
        EXPECT_THROW(ToPort(port), std::invalid_argument);
    EXPECT_EQ(ToPort(65535), 65535);
}
