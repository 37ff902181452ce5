// Work that is cut into pieces, each in a process of its own: so they are as fast as can be, and none depends
// on those before it.
#pragma once

#include <fmt/format.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <functional>
#include <iostream>
#include <map>
#include <system_error>
#include <thread>
#include <vector>

#include "app/arguments.h"
#include "engine/json/json.h"

namespace Quarvel {

inline int FromEnvironment(const char* name, int otherwise) {
    const char* text = std::getenv(name);
    return text ? ToNumber(text) : otherwise;
}

/// Does it for so many seeds, from FIRST_SEED in the environment on. JOBS there says how many run at a time,
/// else as many as there are processors.
template<class Result>
std::vector<Result> DoInProcesses(int count, const std::function<Result(int seed)>& work) {
    const std::size_t jobs = std::max(FromEnvironment("JOBS", std::thread::hardware_concurrency()), 1);
    const int first = FromEnvironment("FIRST_SEED", 1);
    std::vector<Result> results(count);
    std::map<pid_t, std::pair<int, int>> running; // seed and pipe
    auto finishOne = [&] {
        auto [seed, pipe] = running.extract(wait(nullptr)).mapped();
        char text[1 << 16]; // what a pipe holds
        if (ssize_t length = read(pipe, text, sizeof(text)); length > 0)
            results[seed - first] = Engine::Json::Read<Result>(std::string_view(text, length));
        else
            std::cerr << fmt::format("seed {0} has no result\n", seed);
        close(pipe);
    };
    for (int seed = first; seed < first + count; seed++) {
        if (running.size() == jobs) finishOne();
        int ends[2];
        if (pipe(ends) != 0) throw std::system_error(errno, std::generic_category());
        pid_t child = fork();
        if (child == 0) {
            std::string text = Engine::Json::Write(work(seed));
            _exit(write(ends[1], text.data(), text.size()) == std::ssize(text) ? 0 : 1);
        }
        close(ends[1]);
        running[child] = {seed, ends[0]};
    }
    while (!running.empty())
        finishOne();
    return results;
}

} // namespace Quarvel
