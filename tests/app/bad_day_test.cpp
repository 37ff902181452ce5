// What goes wrong around the game gives a working game or one clear message, and costs no progress.
#include <fstream>

#include "engine/input/simulated_input.h"
#include "tests/app/lobby/in_lobby.h"
#include "tests/udp_socket.h"

using namespace Engine;
using namespace Quarvel;

namespace {

class BadDay : public InLobby {
protected:
    BadDay() { SetAmount("Currency.Coins", 4711); }
};

TEST_F(BadDay, DamagedFilesCostNoProgress) {
    for (std::string ending : {".kept", ".txt"}) {
        Quit();
        int number = 0;
        for (const auto& file : std::filesystem::recursive_directory_iterator(Folder)) {
            if (file.path().extension() != ending) continue;
            if (number++ % 2)
                resize_file(file, file.file_size() / 2);
            else
                std::ofstream(file.path()) << "\x01\xff{[garbage";
        }
        ASSERT_GT(number, 10);
        Restart();
        EXPECT_EQ(Amount("Currency.Coins"), 4711);

        // A second blow to the same key would be one too many.
        Quit();
        std::filesystem::remove_all(Folder);
        Restart();
        SetAmount("Currency.Coins", 4711);
    }
}

TEST_F(BadDay, AClockThatIsSetBackAYearLeavesAGameThatGoesOn) {
    ShortenMatches(5);
    PassTime(-365 * Day);
    SetAmount("Currency.Coins", 4712);
    Restart();
    EXPECT_EQ(Amount("Currency.Coins"), 4712);
    EnterMatch();
    WaitUntil([&] { return Amount("Counter.Matches") == 1; }, "the result");
    Wait(2);
}

TEST_F(BadDay, ATakenPortIsToldAndTheNextTryHasAMatch) {
    std::optional<UdpSocket> squatter(std::in_place);
    Adjust = [port = squatter->Port](SettingsContainer& settings) { settings.MatchShared->LocalPort = port; };
    Restart();
    Click("PlayButton/Play");
    WaitFor("ErrorDialog/Ok");
    Picture("bad_day_port");
    EXPECT_THAT(TakeErrors(), testing::Contains(testing::HasSubstr("port")));

    squatter.reset();
    Click("ErrorDialog/Ok");
    WaitUntilGone("ErrorDialog");
    Wait(1);
    WaitForLobby();
    EnterMatch();
}

TEST_F(BadDay, AMatchBearsATinyWindowAndAPadThatIsPulledOut) {
    std::optional<Simulate::GamePad> pad(std::in_place);
    EnterMatch();
    Wait(11);
    pad->Tilt(Stick::Left, {0, 1});
    for (glm::ivec2 size : {glm::ivec2(200, 100), {1, 1}}) {
        Display().Resize(size);
        Wait(0.2);
        Picture();
    }
    pad.reset();
    Display().Resize(Screen::UsualSize);
    Wait(0.2);
    Hit(KeyCode::Escape);
    WaitFor("SettingsScreen/Quit");
    Click("SettingsScreen/Quit");
    WaitForLobby();
}

} // namespace
