/*
 * Gathers the packages of a match and writes them with totals by type into JSON files.
 * UpdatePackage adds to the current batch under a lock; a background thread hands each batch to
 * Report once a period, and the destructor writes what is left.
 */
#include "network/match/traffic_profiler.h"

#include <chrono>
#include <fstream>

#include <fmt/chrono.h>

#include "engine/core/log.h"
#include "engine/json/json.h"

namespace Quarvel {

namespace {

using Clock = std::chrono::system_clock;

/// Sorts by time.
std::string FileName(Clock::time_point time) {
    auto microseconds =
        std::chrono::duration_cast<std::chrono::microseconds>(time.time_since_epoch()).count();
    // The zeros in front keep names of the same second in order as text: 42 microseconds become
    // 000042.
    return fmt::format("session_{0:%Y_%m_%d_%H_%M_%S}_{1:06}.json", fmt::gmtime(Clock::to_time_t(time)),
                       microseconds % 1'000'000);
}

std::vector<DebugPackageInfo::Data> Totals(const std::vector<DebugPackageInfo>& packages) {
    Engine::OrderedMap<std::string, int> sums;
    for (const DebugPackageInfo& package : packages)
        for (const auto& [type, value] : package.All)
            sums[type] += value;
    std::vector<DebugPackageInfo::Data> totals;
    for (const auto& [type, sum] : sums)
        totals.push_back({type, sum});
    // The largest comes first, and equal sums keep the order of the map. Packages with A 10 and B
    // 40, then A 25, give B 40 before A 35.
    std::stable_sort(totals.begin(), totals.end(),
                     [](const auto& left, const auto& right) { return left.Value > right.Value; });
    return totals;
}

} // namespace

TrafficProfiler::TrafficProfiler(const SharedMatchSettings& settings, std::filesystem::path folder)
    : _maxFiles(static_cast<std::size_t>(std::max(0, settings.MaxTrafficProfilerDumps))),
      _path(std::move(folder)) {
    std::filesystem::create_directories(_path);
    // Without a positive period there is no thread, and the destructor writes the only file.
    if (auto period = settings.TrafficProfilerDumpPeriod(); period.count() > 0)
        _thread = std::jthread([this, period](std::stop_token stop) { Run(stop, period); });
}

TrafficProfiler::~TrafficProfiler() {
    // The thread ends before the last report, so two reports never run at once.
    if (_thread.joinable()) {
        _thread.request_stop();
        _thread.join();
    }
    Engine::Log::Guard([this] { Report(); });
}

void TrafficProfiler::Run(std::stop_token stop, std::chrono::seconds period) {
    std::unique_lock lock(_lock);
    while (!_wake.wait_for(lock, stop, period, [&] { return stop.stop_requested(); })) {
        // Report takes this lock itself, and UpdatePackage must not wait for the disk.
        lock.unlock();
        Engine::Log::Guard([this] { Report(); });
        lock.lock();
    }
}

void TrafficProfiler::UpdatePackage(DebugPackageInfo package) {
    std::lock_guard lock(_lock);
    _current.Packages.push_back(std::move(package));
}

void TrafficProfiler::Report() {
    Data data;
    {
        std::lock_guard lock(_lock);
        // Packages that arrive during the writing go into the next batch.
        data = std::exchange(_current, {});
    }
    if (data.Packages.empty()) {
        Engine::Log::Error("No traffic data to report. Try to regenerate protocol with "
                           "EnableTrafficProfiler=true in client_realtime_config.json");
        return;
    }
    RemoveOldest();
    data.All = Totals(data.Packages);
    std::ofstream file;
    // A failed open or write throws instead of passing unnoticed.
    file.exceptions(std::ios::failbit | std::ios::badbit);
    file.open(_path / FileName(Clock::now()));
    file << Engine::Json::Indented(Engine::Json::Write(data));
}

/// One file makes room for the next; the folder never shrinks below what it holds.
void TrafficProfiler::RemoveOldest() const {
    std::vector<std::filesystem::path> dumps;
    for (const auto& entry : std::filesystem::directory_iterator(_path))
        if (entry.path().filename().string().starts_with("session_")) dumps.push_back(entry.path());
    // The names sort by time, so the smallest path is the oldest dump.
    if (dumps.size() > _maxFiles) std::filesystem::remove(*std::min_element(dumps.begin(), dumps.end()));
}

} // namespace Quarvel
