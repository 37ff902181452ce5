// How long a returning player waits, from the start of the process until the lobby takes his click.
#include "app/program.h"
#include "benchmarks/measure.h"
#include "engine/core/log.h"
#include "engine/time/frame_loop.h"
#include "tests/support/client_player.h"
#include "tests/support/process.h"
#include "tests/support/temp_folder.h"

// With one argument it plays the client: it starts the game on the folder it was given and prints
// "lobby" once the play button can be used. Without one it starts itself as that client six times
// over the same folder and times each start until the line appears.
int main(int count, char** words) {
    Engine::Log::SetTerminal(false);
    if (count == 2) {
        Tests::ClientPlayer player(words[1]);
        player.IsInRealTime = true;
        player.AfterFrame = [&] { player.Display().Draw(); };
        player.Display();
        player.Launch();
        player.WaitUntil([] { return Engine::MainLoop().Clock.RealTime > 0.6; });
        player.WarmUp();
        player.WaitForStart();
        player.WaitFor("PlayButton/Play");
        Quarvel::Say("lobby");
        return 0;
    }

    Tests::TempFolder folder;
    std::vector<double> seconds;
    for (int start = 0; start < 6; start++) {
        std::optional<Tests::Process> client;
        // The process is declared outside the measured call, so the wait for its end below isn't
        // part of the time.
        double waited = Measure(1, 1e9, [&] {
            client.emplace(
                std::vector<std::string>{Tests::Process::Sibling("benchmarks_start"), folder.Path});
            client->WaitForLine("lobby");
        });
        if (start > 0) seconds.push_back(waited); // the first makes the account
        client->WaitForEnd();
    }
    std::ranges::sort(seconds);
    // Five times are kept, so the index is 5 / 2 = 2, the middle one of the sorted list.
    Report("to-lobby", seconds[seconds.size() / 2], "s");
}
