/*
 * Turns on the frame profiler's binary log and moves it to the next numbered file after a fixed
 * count of profiled frames.
 */
#include "network/match/server_profiling.h"

#include "engine/core/log.h"

namespace Quarvel {

void ServerProfiling::StartProfiling(std::string logName) {
    _profiledFileName = std::move(logName);
    _profiledFramesCount = _profiledFilesCount = 0;
    _profiler.EnableBinaryLog = true;
    _profiler.Enabled = true;
}

void ServerProfiling::UpdateProfiler() {
    constexpr int framesPerFile = 299;
    // Without a direct call of UpdateProfilerLogFile, file 0 begins at the 299th frame counted
    // since StartProfiling.
    if (!_profiler.Enabled || ++_profiledFramesCount < framesPerFile) return;
    _profiledFramesCount = 0;
    UpdateProfilerLogFile();
}

void ServerProfiling::UpdateProfilerLogFile() {
    std::string file = fmt::format("{0}_{1}", _profiledFileName, _profiledFilesCount++);
    Engine::Log::Guard([&] {
        _profiler.SetLogFile(file);
        Engine::Log::Plain("Starting profiling at {0}", file);
    });
}

} // namespace Quarvel
