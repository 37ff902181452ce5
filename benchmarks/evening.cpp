// Fifty matches in one client, with visits to the lobby's rooms and some reloads: what has grown since the
// tenth?
//
// Of the driver's objects, three stay for each mesh of a packaged model once it has been seen: rare heroes and
// skins still add some in the last matches.
//
//     ./bench evening [MATCHES]
#include <malloc.h>

#include "benchmarks/measure.h"
#include "engine/core/log.h"
#include "engine/graphics/gpu_object.h"
#include "tests/support/client_player.h"
#include "tests/support/temp_folder.h"

namespace {

struct Usage {
    static double EntriesOf(const char* folder) {
        return static_cast<double>(std::distance(std::filesystem::directory_iterator(folder), {}));
    }

    double Megabytes = static_cast<double>(mallinfo2().uordblks + mallinfo2().hblkhd) / (1 << 20);
    double Handles = EntriesOf("/proc/self/fd"), Threads = EntriesOf("/proc/self/task");
    double DriverObjects = Engine::GpuObject::Count();
};

} // namespace

int main(int count, char** words) {
    using Quarvel::RoomType;
    const int matches = count > 1 ? std::stoi(words[1]) : 50;
    Engine::Log::SetTerminal(false);
    Tests::TempFolder folder;
    Tests::ClientPlayer player(folder.Path);
    player.OwnCalendar();
    player.ShortenMatches(40);
    player.Adjust = [](auto& settings) { settings.Cheats->LastTutorialBlockToSkip = 1; };
    player.Launch();
    player.WaitForStart();

    std::optional<Usage> early;
    for (int match = 1; match <= matches; match++) {
        player.EnterMatch();
        for (int played = player.Amount("Counter.Matches"); player.Amount("Counter.Matches") == played;) {
            player.Hold(Engine::KeyCode::W, 2);
            player.Display().Draw();
        }
        player.LeaveResult();
        if (match % 7 == 0) player.Reload();
        player.EnterRoom(static_cast<RoomType>(1 + match % 5));
        player.Wait(1);
        player.Display().Draw();
        player.Hit(Engine::KeyCode::Escape);
        player.Wait(2);
        player.Display().Draw();
        if (match == 10) early.emplace();
        if (match % 5 == 0)
            fmt::print(stderr, "{0}: {1:.1f} MB, {2} objects\n", match, Usage().Megabytes,
                       Usage().DriverObjects);
    }

    Usage late;
    std::vector<std::string> errors = player.TakeErrors();
    for (const std::string& error : errors)
        fmt::print(stderr, "{0}\n", error);
    Report("errors", errors.size(), "lines");
    Report("memory-growth", late.Megabytes - early.value_or(late).Megabytes, "MB");
    Report("handles-growth", late.Handles - early.value_or(late).Handles, "handles");
    Report("threads-growth", late.Threads - early.value_or(late).Threads, "threads");
    Report("driver-objects-growth", late.DriverObjects - early.value_or(late).DriverObjects, "objects");
}
