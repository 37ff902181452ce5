/*
 * Keeps the device's settings and the triggers that have fired, and paces the main loop and the
 * display. Energy saving, a temporary frame limit, and resting without focus each end in Pace when
 * they change. Pace works out the whole result from the present state, so the order of the changes
 * doesn't matter. For analytics it hands out functions that read their values when they are
 * called.
 */
#include "client/services/application/application_service.h"

#include <thread>

#include "engine/input/input.h"
#include "engine/time/frame_loop.h"
#include "engine/window/display.h"
#include "foundation/frame/framerate_analyzer.h"

namespace Quarvel {

using namespace Engine;

// Nearly all of a frame's cost is its picture. What arrives is heard and answered at once all the same.
static constexpr int RateWithoutFocus = 30, FramesAPictureWithoutFocus = 4;

ApplicationService::ApplicationService(ILocalStorageProvider& storage, IFramerateAnalyzer& framerate,
                                       VersionSettings settings, Display* display)
    : _data(storage, "data", {.ResolutionScale = 80, .Vibration = true}), _triggers(storage, "triggers", {}),
      _framerate(framerate), _settings(std::move(settings)), _display(display),
      _refreshRateRatio(MainScreen().RefreshRate),
      _focus(MainInput().FocusChanged.Subscribe([this](bool) { Pace(); })) {
    // This writes back the value just read. What counts is the call to Pace inside, which sets the
    // frame length before any setting changes.
    SetEnergySaving(EnergySaving());
}

void ApplicationService::SetEnergySaving(bool isOn) {
    _data.Set(&Data::EnergySaving, isOn);
    Pace();
}

Subscription ApplicationService::LimitFrameRate(int framesPerSecond) {
    _frameRateLimit = framesPerSecond;
    Pace();
    // The subscription may outlive the service. The reference is then empty and the release does
    // nothing.
    return OnRelease([self = Ref(this)] {
        if (!self) return;
        self->_frameRateLimit.reset();
        self->Pace();
    });
}

void ApplicationService::SetRestsWithoutFocus(bool rests) {
    if (std::exchange(_restsWithoutFocus, rests) != rests) Pace();
}

// Takes the lowest of the rates that apply. A 120 Hz screen with energy saving gives 60, a limit
// of 45 lowers that to 45, and resting without focus lowers it to 30. The limit must be above
// zero, because the frame length is one divided by the rate.
void ApplicationService::Pace() const {
    int refreshes = EnergySaving() ? 2 : 1;
    // The division is whole, so 1 Hz halved would be 0; the lower bound of 1 keeps the frame
    // length finite.
    int rate = std::max(MainScreen().RefreshRate / refreshes, 1);
    rate = std::min(rate, _frameRateLimit.value_or(rate));
    const bool rests = _restsWithoutFocus && !MainInput().HasFocus();
    if (rests) rate = std::min(rate, RateWithoutFocus);
    MainLoop().FrameLength = 1.0 / rate;
    if (!_display) return;
    _display->SetSwapInterval(refreshes);
    // At 30 frames a second, one picture in 4 frames makes 7.5 pictures a second, while the loop
    // itself still runs 30 times.
    _display->FramesAPicture = rests ? FramesAPictureWithoutFocus : 1;
}

bool ApplicationService::TryActiveTrigger(const std::string& id) {
    if (std::ranges::count(*_triggers, id) > 0) return false;
    // The stored list is changed only as a whole through Set, so a copy is extended and put in its
    // place.
    std::vector<std::string> triggers = *_triggers;
    triggers.push_back(id);
    _triggers.Set(std::move(triggers));
    return true;
}

bool ApplicationService::GetEnableFeature(const std::vector<EnvironmentType>& enableInEnvironments) const {
    return std::ranges::count(enableInEnvironments, _settings.Environment) > 0;
}

void ApplicationService::FrameAnalyticStartNew() {
    _framerate.StartNew();
}

void ApplicationService::FrameAnalyticStop() {
    _framerate.Stop();
}

IAnalyticTracker::Values ApplicationService::TrackValues() {
    using Param = AnalyticStaticParam;
    // The worker count leaves out one thread: 8 hardware threads give 7. The standard allows
    // hardware_concurrency to return 0 when it doesn't know, and the lower bound keeps that from
    // becoming -1.
    Values values{
        {Param::EnergySaving, [this] { return EnergySaving(); }},
        {Param::CountWorkers, [] { return std::max(int(std::thread::hardware_concurrency()) - 1, 0); }},
        {Param::Is64Bit, [] { return sizeof(void*) == 8; }},
        {Param::RefreshRateRatio, [this] { return _refreshRateRatio; }},
        {Param::CommitHash, [this] { return CommitHash(); }}};
    // The percentile is captured by value, since the functions run after this call has ended.
    auto track = [&](float percentile, Param averaged, Param old) {
        values[averaged] = [=, this] { return _framerate.GetAvgFps(percentile); };
        values[old] = [=, this] { return _framerate.GetFps(percentile); };
    };
    track(80, Param::Fps80, Param::Fps80Old);
    track(90, Param::Fps90, Param::Fps90Old);
    track(95, Param::Fps95, Param::Fps95Old);
    track(99, Param::Fps99, Param::Fps99Old);
    track(99.9f, Param::Fps999, Param::Fps999Old);
    return values;
}

} // namespace Quarvel
