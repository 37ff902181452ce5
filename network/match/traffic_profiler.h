// Writes down what the datagrams of a match consist of: dump files with every breakdown and the totals by
// type, largest first.
#pragma once

#include <condition_variable>
#include <filesystem>
#include <mutex>
#include <thread>

#include "foundation/settings/match_settings.h"
#include "replication/core/traffic_profile.h"

namespace Quarvel {

/// Made for one match. It writes its last dump when it is destroyed.
class TrafficProfiler {
public:
    struct Data {
        std::vector<DebugPackageInfo> Packages; // in the order of sending
        std::vector<DebugPackageInfo::Data> All;
        FIELDS(Data, Packages, All);
    };

    TrafficProfiler(const SharedMatchSettings& settings, std::filesystem::path folder);
    ~TrafficProfiler();

    /// For every datagram that was sent.
    void UpdatePackage(DebugPackageInfo package);
    /// Writes what has come since the last dump.
    void Report();

private:
    void Run(std::stop_token stop, std::chrono::seconds period);
    void RemoveOldest() const;

    const std::size_t _maxFiles;
    const std::filesystem::path _path;
    Data _current;
    std::mutex _lock; // of _current
    std::condition_variable_any _wake;
    std::jthread _thread;
};

} // namespace Quarvel
