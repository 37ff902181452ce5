// What is wrong with a start record is said before there is a match.
#include <fstream>

#include <gmock/gmock.h>
#include <unistd.h>

#include "app/match_content.h"
#include "engine/json/json.h"

using namespace Quarvel;

TEST(StartRecord, MustBeOneWithPlayers) {
    std::string file = testing::TempDir() + fmt::format("start_{}.json", getpid());
    // An empty list, a number in place of a list, and JSON that breaks off: all three must give
    // the same type of exception.
    for (const char* text : {R"({"Players": []})", R"({"Players": 3})", R"({"Players": [)"}) {
        // The stream is a temporary and closes at the end of this statement, so the text is in the
        // file before it is read.
        std::ofstream(file) << text;
        EXPECT_THROW(ReadStartData(file), std::runtime_error) << text;
    }
    std::remove(file.c_str());
    EXPECT_THROW(ReadStartData(file), std::runtime_error) << "it is gone";
}

TEST(StartRecord, PlayersWhoCantPlayAreNamed) {
    using Players = std::vector<StartPlayerData>;
    // Each entry spoils one thing and gives the message for it. Messages count players from 1, so
    // all[3] is player 4.
    const std::pair<void (*)(Players&), const char*> faults[] = {
        {[](Players& all) { all[3].PlayerMatchId = 2; }, "the PlayerMatchId 2 twice"},
        {[](Players& all) { all[3].PlayerId = "robin"; }, "the PlayerId \"robin\" twice"},
        {[](Players& all) { all[3].Team = Team::Unknown; }, "no team for player 4"},
        {[](Players& all) { all[3].Heroes = {}; }, "no hero of level 1 or more for player 4"},
        {[](Players& all) { all[3].Heroes = {{.Id = 3101}}; }, "no hero of level 1 or more for player 4"},
        {[](Players& all) { all.resize(19); }, "19 players, but a result holds only 18"}};
    std::string file = testing::TempDir() + fmt::format("start_{}.json", getpid());
    for (auto [spoil, text] : faults) {
        // Read anew for each fault, so that only one is in the file at a time.
        StartData data = ReadStartData("");
        spoil(data.Players);
        std::ofstream(file) << Engine::Json::Write(data);
        // The whole message is compared, including the file's name before it.
        EXPECT_THAT([&] { ReadStartData(file); },
                    testing::ThrowsMessage<std::runtime_error>(file + " has " + text));
    }
    std::remove(file.c_str());
}
