// Writes down how long the phases of each frame took: a small binary record a frame.
#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <cstdio>
#include <memory>
#include <string>

namespace Engine {

class FrameProfiler {
public:
    /// In the log as it is in memory.
    struct Record {
        std::uint32_t Frame = 0;
        std::array<std::uint32_t, 7> Microseconds{}; ///< by Phase
    };

    bool Enabled = false;         ///< until the log can't be written any more
    bool EnableBinaryLog = false; ///< writes the records, once there is a log file
    /// Replaces an earlier one of that name. If it throws, the log stays where it was.
    void SetLogFile(const std::string& file);

    // The frame loop tells:
    void StartFrame(std::int64_t frame);
    /// What it did since it last told something belongs to this phase.
    void Count(std::size_t phase);
    void EndFrame();

private:
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> _log{nullptr, std::fclose};
    bool _isMeasuring = false; // this frame
    std::chrono::steady_clock::time_point _counted;
    Record _record;
};

} // namespace Engine
