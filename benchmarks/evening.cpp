// Fifty matches in one client, with visits to the lobby's rooms and a reload after each fifth: what has grown
// between the first reload and the last?
//
// Assets stay once they have been used, though without triangles. So that a rare hero who appears late doesn't
// count as growth, all models are shown before the evening begins.
//
//     ./bench evening [MATCHES]
#include <malloc.h>

#include "benchmarks/measure.h"
#include "engine/core/log.h"
#include "engine/graphics/gpu_object.h"
#include "engine/rendering/renderer.h"
#include "tests/support/client_player.h"
#include "tests/support/packaged_paths.h"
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

/// From afar, from a few metres and from near, for which some have a mesh each.
void ShowAllModels(Tests::Player& player) {
    Engine::SceneObject& gallery =
        player.Make(R"({"Name": "Gallery", "Camera": {"OrthographicSize": 1, "Near": -1000}})");
    for (const char* folder : {"Heroes", "Models"}) {
        for (const std::string& path : Tests::PackagedPaths(folder)) {
            auto* model = Engine::Assets::Load<Engine::Model>(path);
            for (float scale : {0.001f, 0.45f, 100.0f}) {
                Engine::SceneObject& object = player.Make("{}", &gallery);
                object.LocalScale = glm::vec3(scale);
                object.Add<Engine::MeshRenderer>().Model = model;
            }
        }
    }
    player.Display().Draw();
    player.TakeErrors(); // bodies miss their skeletons
    Destroy(gallery);
}

/// Looks at the page before it, too.
void EnterMatch(Tests::ClientPlayer& player) {
    player.WaitFor("PlayButton/Play");
    player.Click("PlayButton/Play");
    player.WaitFor("LoadingMatchScreen");
    player.Wait(0.5);
    player.Display().Draw();
    player.WaitUntil([&] { return player.IsInMatch() && !player.TryFind("LoadingMatchScreen"); },
                     "the match");
}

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
    ShowAllModels(player);
    player.Launch();
    player.WaitForStart();

    std::optional<Usage> early;
    Usage late;
    for (int match = 1; match <= matches; match++) {
        EnterMatch(player);
        for (int played = player.Amount("Counter.Matches"); player.Amount("Counter.Matches") == played;) {
            player.Hold(Engine::KeyCode::W, 2);
            player.Display().Draw();
        }
        player.LeaveResult();
        player.EnterRoom(static_cast<RoomType>(1 + match % 5));
        player.Wait(1);
        player.Display().Draw();
        player.Hit(Engine::KeyCode::Escape);
        player.Wait(2);
        player.Display().Draw();
        if (match % 5 != 0) continue;

        player.Reload();
        player.Display().Draw();
        player.Wait(61); // until the triangles of the last match are freed
        player.Display().Draw();
        late = Usage();
        if (!early) early = late;
        fmt::print(stderr, "{0}: {1:.1f} MB, {2} objects\n", match, late.Megabytes, late.DriverObjects);
    }

    std::vector<std::string> errors = player.TakeErrors();
    for (const std::string& error : errors)
        fmt::print(stderr, "{0}\n", error);
    Report("errors", errors.size(), "lines");
    Report("memory-growth", late.Megabytes - early.value_or(late).Megabytes, "MB");
    Report("handles-growth", late.Handles - early.value_or(late).Handles, "handles");
    Report("threads-growth", late.Threads - early.value_or(late).Threads, "threads");
    Report("driver-objects-growth", late.DriverObjects - early.value_or(late).DriverObjects, "objects");
}
