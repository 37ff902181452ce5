/*
 * Checks the dumps that the traffic profiler writes, by feeding it small packages and reading the
 * files back from disk. A dump comes from three causes here: the profiler's destruction, a call to
 * Report and the passing of the dump period. The fixture owns the folder, gives each test an empty
 * start and builds the packages.
 */
#include <fstream>

#include <gtest/gtest.h>

#include "network/match/traffic_profiler.h"

using namespace Quarvel;
namespace fs = std::filesystem;

namespace {

struct TrafficProfiling : testing::Test {
    // Folder is set by its member initialiser before this body runs. Clearing it here as well as
    // at the end removes what an aborted run with the same process id may have left.
    TrafficProfiling() { fs::remove_all(Folder); }
    ~TrafficProfiling() override { fs::remove_all(Folder); }

    std::vector<std::string> Dumps() const {
        std::vector<std::string> texts;
        // The iterator throws if the folder doesn't exist and promises no order, so callers with
        // several dumps must not rely on their positions.
        for (const auto& file : fs::directory_iterator(Folder))
            texts.emplace_back(std::istreambuf_iterator<char>(std::ifstream(file.path()).rdbuf()),
                               std::istreambuf_iterator<char>());
        return texts;
    }
    static DebugPackageInfo Package(int id, std::vector<DebugPackageInfo::Data> all) {
        DebugPackageInfo package;
        package.PackageId = id;
        package.Entities[7] = package.All = std::move(all);
        // The same list stands both under entity 7 and in All, so a dump shows it twice for each
        // package.
        return package;
    }

    SharedMatchSettings Settings;
    fs::path Folder = fs::temp_directory_path() / fmt::format("traffic_{0}", getpid());
};

} // namespace

TEST_F(TrafficProfiling, ADumpHoldsEveryPackageAndTheTotalsLargestFirst) {
    {
        // The dump is written when the profiler goes out of scope, so the block must close before
        // the files are read. The totals put A first with 5 + 4 = 9 against 7 for B, while package
        // 1 keeps B before A as given.
        TrafficProfiler profiler(Settings, Folder);
        profiler.UpdatePackage(Package(1, {{"B", 7}, {"A", 5}}));
        profiler.UpdatePackage(Package(2, {{"A", 4}}));
    }
    ASSERT_EQ(Dumps().size(), 1u);
    EXPECT_EQ(Dumps()[0], R"({
  "Packages": [
    {
      "PlayerId": 0,
      "PackageId": 1,
      "Entities": {
        "7": [
          {
            "Type": "B",
            "Value": 7
          },
          {
            "Type": "A",
            "Value": 5
          }
        ]
      },
      "All": [
        {
          "Type": "B",
          "Value": 7
        },
        {
          "Type": "A",
          "Value": 5
        }
      ]
    },
    {
      "PlayerId": 0,
      "PackageId": 2,
      "Entities": {
        "7": [
          {
            "Type": "A",
            "Value": 4
          }
        ]
      },
      "All": [
        {
          "Type": "A",
          "Value": 4
        }
      ]
    }
  ],
  "All": [
    {
      "Type": "A",
      "Value": 9
    },
    {
      "Type": "B",
      "Value": 7
    }
  ]
})");
}

TEST_F(TrafficProfiling, TheOldestDumpMakesRoomForTheNext) {
    // With a limit of 1 the newest dump and the one before it remain, hence "34". Had a report
    // kept the packages of earlier ones, 1 and 2 would turn up as well.
    Settings.MaxTrafficProfilerDumps = 1;
    TrafficProfiler profiler(Settings, Folder);
    for (int i = 1; i <= 4; i++) {
        profiler.UpdatePackage(Package(i, {{"A", i}}));
        profiler.Report();
    }
    std::string kept;
    for (const std::string& dump : Dumps())
        for (int i = 1; i <= 4; i++)
            if (dump.find(fmt::format("\"PackageId\": {0},", i)) != std::string::npos)
                kept += std::to_string(i);
    // Files are found in no fixed order, so the digits are sorted before the comparison.
    std::sort(kept.begin(), kept.end());
    EXPECT_EQ(kept, "34");
}

TEST_F(TrafficProfiling, DumpsAreWrittenPeriodically) {
    Settings.MaxTrafficProfilerDumps = 9;
    Settings.TrafficProfilerDumpPeriodSeconds = 1;
    TrafficProfiler profiler(Settings, Folder);
    profiler.UpdatePackage(Package(1, {{"A", 5}}));
    EXPECT_TRUE(Dumps().empty());
    // 1400 ms spans one period of a second but not two. Nothing calls the profiler meanwhile, so
    // it has to write by itself.
    std::this_thread::sleep_for(std::chrono::milliseconds(1400));
    EXPECT_EQ(Dumps().size(), 1u);
}
