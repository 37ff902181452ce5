// Profiles the frames of a dedicated server into numbered files, a few seconds each.
#pragma once

#include <string>

#include "engine/time/frame_loop.h"

namespace Quarvel {

class ServerProfiling {
public:
    explicit ServerProfiling(Engine::FrameProfiler& profiler = Engine::MainLoop().Profiler)
        : _profiler(profiler) {}

    /// Each file is this path with its number. Until the first begins, the profiler keeps the log that it
    /// has.
    void StartProfiling(std::string logName);
    /// Once a frame.
    void UpdateProfiler();
    void UpdateProfilerLogFile();

private:
    Engine::FrameProfiler& _profiler;
    int _profiledFramesCount = 0;
    int _profiledFilesCount = 0;
    std::string _profiledFileName;
};

} // namespace Quarvel
