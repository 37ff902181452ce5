// Steps the frame rate that the main loop aims at through a chart. The screen's own rate is the limit.
#include "engine/core/log.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"

namespace Quarvel {

using namespace Engine;

// The chart must ascend by FPS: SwitchFps takes the first entry above the current rate, and
// SaveCurrentFps lets the last entry that fits decide the colour.
class DebugFPSSwitcher final : public SceneComponent {
public:
    void SwitchFps() {
        if (_fpsChart.empty()) return;
        // With the default chart 60 leads to 120, a rate of 45 between two entries leads to 60,
        // and 120 finds nothing higher and wraps to 15.
        auto next = std::ranges::find_if(_fpsChart, [](const FPSInfo& info) { return info.FPS > Target(); });
        MainLoop().FrameLength = 1.0 / (next == _fpsChart.end() ? _fpsChart.front() : *next).FPS;
        SaveCurrentFps();
    }

private:
    struct FPSInfo {
        int FPS = 0;
        Color ImageColor;
        FIELDS(FPSInfo, FPS, ImageColor);
    };

    // Rounded, since the inverse of a stored fraction may land just below the whole number.
    static int Target() { return static_cast<int>(std::lround(1 / MainLoop().FrameLength)); }

    /// The player's settings change it too.
    void OnUpdate() override {
        if (_currentFps != Target()) SaveCurrentFps();
    }

    void SaveCurrentFps() {
        _currentFps = Target();
        // Each entry reached overwrites the colour of the one before: 75 ends with the colour of
        // 60. Below the first entry the image keeps its colour.
        for (const FPSInfo& info : _fpsChart)
            if (_mainImage && _currentFps >= info.FPS) _mainImage->Color = info.ImageColor;
        if (_label) _label->SetText(std::to_string(_currentFps));
        Log::Plain("Set FPS to {0}", _currentFps);
    }

    Ref<Ui::Image> _mainImage;
    Ref<Ui::Label> _label;
    std::vector<FPSInfo> _fpsChart{
        {15, {1, 0, 0, 1}}, {30, {1, 0.92156863f, 0.015686275f, 1}}, {60, {0, 1, 0, 1}}, {120, {0, 0, 1, 1}}};
    int _currentFps = 0;
    FIELDS(DebugFPSSwitcher, _mainImage, _label, _fpsChart);
    ACTIONS(DebugFPSSwitcher, SwitchFps);
};
REGISTER_CONTENT(DebugFPSSwitcher);

} // namespace Quarvel
