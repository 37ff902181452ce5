// The monitors of the debug panel: the match's connection in graphs and figures, and the backend's state.
#include "devtools/overlay/debug_controller.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"

namespace Quarvel {

using namespace Engine;

/// The last samples as bars, the newest at the right.
class BarGraph final : public Ui::Graphic {
public:
    BarGraph() { Hit = false; }

    void Add(int sample) {
        // The oldest sample drops out at the front, which frees the last place for the new one.
        std::shift_left(_samples.begin(), _samples.end(), 1);
        _samples.back() = sample;
    }
    // Covers the samples still held, so a peak stops counting once it has been shifted out.
    int Highest() const { return std::ranges::max(_samples); }
    int Smallest() const { return std::ranges::min(_samples); }
    int Scale = 0; ///< the sample that fills it

    void Draw(Ui::Painter& painter) override {
        const Ui::Box room = GetRect().LocalBox();
        // The width of one bar and the height of one unit. In a box of 200 by 50 with a scale of
        // 500 the step is 2 by 0.1, so a sample of 250 is 25 high. The lower limit of 1 avoids a
        // division by zero while all samples are 0.
        const glm::vec2 step = room.Size() / glm::vec2(_samples.size(), std::max(Scale, 1));
        for (std::size_t i = 0; i < _samples.size(); i++)
            if (_samples[i] > 0)
                painter.DrawFigure(
                    {}, {room.Min + step * glm::vec2(i, 0), room.Min + step * glm::vec2(i + 1, _samples[i])},
                    MakeBrush());
    }

private:
    // Starts full of zeros, so Smallest can't rise above 0 until 100 samples have been added.
    std::array<int, 100> _samples{};
    FIELDS(BarGraph, Color);
};
REGISTER_CONTENT(BarGraph);

class DebugMonitor : public SceneComponent {
protected:
    // The monitor must stand somewhere below the DebugController, as the result of the search is
    // used unchecked.
    NetworkStatistics& Statistics() const { return Object().FindInParents<DebugController>()->Statistics; }
    /// True so many times a second: figures that change each frame can't be read.
    bool IsDue(float rate) {
        // Each call adds the time of a frame, so it must be called once per update. At a rate of 4
        // it answers true when more than 0.25 seconds have gathered; what goes beyond that is
        // dropped.
        _deltaTime += MainLoop().Clock.RealDeltaTime;
        if (_deltaTime <= 1 / rate) return false;
        _deltaTime = 0;
        return true;
    }

private:
    double _deltaTime = 0;
};

class NetworkMonitor final : public DebugMonitor {
public:
    /// It samples also while it isn't seen.
    void SetShown(bool isShown) { Object().Find<Ui::CanvasGroup>()->Alpha = isShown; }
    ACTIONS(NetworkMonitor, SetShown);

private:
    void OnUpdate() override {
        NetworkStatistics& statistics = Statistics();
        // Comes before the samples are taken, since it moves the bytes counted since the last
        // update into the Frame values read below.
        statistics.EndFrame();
        // The larger of the two directions, not their sum: 300 in and 120 out give 300. Its
        // highest sample is therefore never below those of the other two graphs, and one scale
        // fits all three.
        _total->Add(std::max(statistics.In.Frame, statistics.Out.Frame));
        _in->Add(statistics.In.Frame);
        _out->Add(statistics.Out.Frame);
        _packages->Add(statistics.CurrentPackages);
        _total->Scale = _in->Scale = _out->Scale = _total->Highest();
        _packages->Scale = _packages->Highest();
        Write(*_trafficMax, _total->Scale);
        Write(*_packagesMax, _packages->Scale);
        Write(*_packagesMin, _packages->Smallest());
        // The graphs and their limits above follow each frame; the figures below wait for their
        // turn.
        if (!IsDue(_updateRate)) return;

        Write(*_ping, statistics.Ping);
        Write(*_offset, static_cast<int>(statistics.OffsetTime));
        Write(*_median, static_cast<int>(statistics.MedianDelay));
        // Whole kibibytes, rounded down after adding. 1500 in and 600 out show 2 here, but 1 and 0
        // in the separate labels.
        Write(*_trafficAll, (statistics.In.Total + statistics.Out.Total) / 1024);
        Write(*_trafficIn, statistics.In.Total / 1024);
        Write(*_trafficOut, statistics.Out.Total / 1024);
    }

    static void Write(Ui::Label& label, std::int64_t number) { label.SetText(std::to_string(number)); }

    Ref<BarGraph> _total, _in, _out, _packages;
    Ref<Ui::Label> _trafficMax, _packagesMax, _packagesMin;
    Ref<Ui::Label> _ping, _offset, _median, _trafficAll, _trafficIn, _trafficOut;
    float _updateRate = 4;
    FIELDS(NetworkMonitor, _total, _in, _out, _packages, _trafficMax, _packagesMax, _packagesMin, _ping,
           _offset, _median, _trafficAll, _trafficIn, _trafficOut, _updateRate);
};
REGISTER_CONTENT(NetworkMonitor);

class MetaMonitor final : public DebugMonitor {
    void OnUpdate() override {
        if (!IsDue(_updateRate)) return;
        const std::optional<NetworkState> state = Statistics().ConnectionState;
        _text->SetText(state ? EnumText(*state) : "Unknown");
        // An empty state equals no value, so it fails the first test and takes the bad colour in
        // the second. Each state other than Authed and Disconnected gets the undefined one.
        _text->Color = state == NetworkState::Authed                   ? _goodHealthColor
                       : !state || state == NetworkState::Disconnected ? _badHealthColor
                                                                       : _undefinedHealthColor;
    }

    Ref<Ui::Label> _text;
    Color _goodHealthColor, _undefinedHealthColor, _badHealthColor;
    float _updateRate = 10;
    FIELDS(MetaMonitor, _text, _goodHealthColor, _undefinedHealthColor, _badHealthColor, _updateRate);
};
REGISTER_CONTENT(MetaMonitor);

} // namespace Quarvel
