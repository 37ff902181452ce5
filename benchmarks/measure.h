// Measuring for the programs of this folder: the best of several runs, one line a figure.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>

/// Nanoseconds a unit of work, the best of the runs.
template<class Body>
double Measure(int runs, double units, Body body) {
    double best = 1e300;
    for (int run = 0; run < runs; run++) {
        auto start = std::chrono::steady_clock::now();
        body();
        std::chrono::duration<double, std::nano> took = std::chrono::steady_clock::now() - start;
        best = std::min(best, took.count() / units);
    }
    return best;
}

inline void Report(const char* name, double value, const char* unit) {
    std::printf("%s %.3g %s\n", name, value, unit);
    std::fflush(stdout); // a long series is watched
}
