#include "engine/time/frame_profiler.h"

#include <stdexcept>

#include "engine/core/log.h"

namespace Engine {

/// As long as a record, so that `od -A n -t u4 -v -w32 -j32 FILE` prints a log as a table.
static constexpr std::string_view Heading = "frame, 7 phases in microseconds\n";
static_assert(Heading.size() == sizeof(FrameProfiler::Record));

void FrameProfiler::SetLogFile(const std::string& file) {
    decltype(_log) log(std::fopen(file.c_str(), "wb"), std::fclose);
    if (!log) throw std::runtime_error("The profiler can't write to " + file);
    std::setbuf(log.get(), nullptr); // the frames before a crash are the ones to see
    std::fwrite(Heading.data(), Heading.size(), 1, log.get());
    _log = std::move(log);
}

void FrameProfiler::StartFrame(std::int64_t frame) {
    _isMeasuring = Enabled && EnableBinaryLog && _log;
    if (!_isMeasuring) return;
    _record = {.Frame = static_cast<std::uint32_t>(frame)};
    _counted = std::chrono::steady_clock::now();
}

void FrameProfiler::Count(std::size_t phase) {
    if (!_isMeasuring) return;
    using std::chrono::microseconds;
    auto took = std::chrono::duration_cast<microseconds>(std::chrono::steady_clock::now() - _counted);
    _counted += took;
    _record.Microseconds[phase] += static_cast<std::uint32_t>(took.count());
}

void FrameProfiler::EndFrame() {
    if (!_isMeasuring || std::fwrite(&_record, sizeof _record, 1, _log.get()) == 1) return;
    Log::Error("The profiler stops, since its log can't be written any more");
    Enabled = false;
    _log.reset();
}

} // namespace Engine
