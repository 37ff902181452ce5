// The settings that belong to the device, what has happened once in this installation, and what analytics
// learns of build, machine and frame rate.
#pragma once

#include "client/services/stored.h"
#include "engine/core/event.h"
#include "engine/core/ref.h"
#include "foundation/analytics/analytic_tracker.h"
#include "foundation/settings/environment_settings.h"

namespace Engine {
class Display;
}

namespace Quarvel {

class IFramerateAnalyzer;

class ApplicationService final : public IAnalyticTracker, public Engine::Referable {
public:
    /// The analyzer and the display, if there is one, outlive it.
    ApplicationService(ILocalStorageProvider& storage, IFramerateAnalyzer& framerate,
                       VersionSettings settings, Engine::Display* display);

    /// Half the frames.
    bool EnergySaving() const { return _data->EnergySaving; }
    void SetEnergySaving(bool isOn);
    /// No more frames a second than these, for as long as it is kept.
    [[nodiscard]] Engine::Subscription LimitFrameRate(int framesPerSecond);
    /// Where nothing hurries, a window without the focus gets fewer frames, and far fewer pictures.
    void SetRestsWithoutFocus(bool rests);
    bool Vibration() const { return _data->Vibration; }
    void SetVibration(bool isOn) { _data.Set(&Data::Vibration, isOn); }
    /// In percent of the screen's pixels each way; cameras read it.
    int ResolutionScale() const { return _data->ResolutionScale; }
    void SetResolutionScale(int percent) { _data.Set(&Data::ResolutionScale, percent); }

    /// True only the first time.
    bool TryActiveTrigger(const std::string& id);
    const std::string& CommitHash() const { return _settings.CommitHash; }
    bool GetEnableFeature(const std::vector<EnvironmentType>& enableInEnvironments) const;

    void FrameAnalyticStartNew();
    void FrameAnalyticStop();
    Values TrackValues() override;

private:
    struct Data {
        int ResolutionScale = 0;
        bool EnergySaving = false;
        bool Vibration = false;
        FIELDS(Data, ResolutionScale, EnergySaving, Vibration);
    };

    void Pace() const;

    Stored<Data> _data;
    Stored<std::vector<std::string>> _triggers;
    IFramerateAnalyzer& _framerate;
    VersionSettings _settings;
    Engine::Display* _display;
    double _refreshRateRatio;
    std::optional<int> _frameRateLimit;
    bool _restsWithoutFocus = false;
    Engine::Subscription _focus;
};

} // namespace Quarvel
