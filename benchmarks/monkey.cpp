// Random input on new and on stored accounts, with days passing and matches in between.
//
//     ./bench monkey [MOVES [FIRST-SEED [SEEDS]]]
#include "tests/support/monkey.h"

#include "benchmarks/measure.h"
#include "engine/core/log.h"
#include "tests/support/temp_folder.h"

int main(int count, char** words) {
    auto number = [&](int place, int usual) { return place < count ? std::stoi(words[place]) : usual; };
    const int moves = number(1, 20'000), first = number(2, 0), seeds = number(3, 6);
    Engine::Log::SetTerminal(false);

    std::optional<Tests::TempFolder> folder;
    std::set<std::string> windows, told;
    std::size_t errors = 0, stuck = 0;
    for (int seed = first; seed < first + seeds; seed++) {
        // Two in turn play on one account.
        if (!folder || seed % 2 == 0) folder.emplace();
        Tests::Monkey monkey(folder->Path, seed, static_cast<Tests::Monkey::Wealth>(seed / 2 % 3));
        monkey.Play(moves);
        errors += monkey.Errors.size();
        stuck += monkey.Stuck.size();
        windows.merge(monkey.WindowsReached);
        for (const std::string& line : monkey.Errors)
            if (told.insert(line.substr(0, line.find('\n'))).second)
                fmt::print(stderr, "seed {0}: {1}\n", seed, line);
    }
    Report("errors", errors, "lines");
    Report("stuck", stuck, "times");
    Report("windows-reached", windows.size(), "windows");
}
