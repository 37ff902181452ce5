// The stretch of a road around one milestone: a bar that leads to it, a bar that leads on, and a mark where
// the player stands.
#pragma once

#include "client/view_components/bars/milestone_progress.h"
#include "client/view_components/bars/progress_bar_component.h"
#include "engine/reactive/property.h"

namespace Quarvel {

class CombineProgressBarComponent final : public BaseElement {
public:
    template<class T>
    using Observable = Engine::Observable<T>;

    /// Follows these in place of what it followed before.
    void SetValue(const Observable<std::int64_t>& counter, const Observable<std::optional<float>>& left,
                  const Observable<std::optional<float>>& right,
                  const Observable<bool>& showCurrentProgressMark);
    void SetValue(const Observable<std::int64_t>& counter, int requiredPoints,
                  std::optional<int> prevRequiredPoints, std::optional<int> nextRequiredPoints);
    void Dispose() override;

private:
    void ShowCounter(std::int64_t counter);
    void Show();

    Engine::Ref<ProgressBarComponent> _leftProgressBar, _rightProgressBar;
    // At an end of the road a bar is hidden, or shown with this width and value.
    bool _showLeftBarIfNullValue = false, _showRightBarIfNullValue = false;
    float _leftBarNullValueWidth = 0, _leftBarNullValue = 0, _rightBarNullValueWidth = 0,
          _rightBarNullValue = 0;
    /// The middle part of the stretch, where the milestone's sign is: the mark steps over it, and the bars
    /// with it. Who has just reached it stands at its middle.
    float _signShare = 0;

    // These may be left out.
    Engine::Ref<Engine::Ui::Rect> _rootRectTransform; ///< that the mark moves along; else its own
    Engine::Ref<Engine::SceneObject> _extraProgressBarLeftRoot, _extraProgressBarRightRoot;
    Engine::Ref<Engine::SceneObject> _currentProgressMark;
    Engine::Ref<StateComponent> _currentProgressMarkState; ///< "Show", "Hide"
    Engine::Ref<LocaleComponent> _currentProgressLabel;

    MilestoneProgress _progress;

    FIELDS(CombineProgressBarComponent, _leftProgressBar, _rightProgressBar, _showLeftBarIfNullValue,
           _leftBarNullValueWidth, _leftBarNullValue, _showRightBarIfNullValue, _rightBarNullValueWidth,
           _rightBarNullValue, _signShare, _rootRectTransform, _extraProgressBarLeftRoot,
           _extraProgressBarRightRoot, _currentProgressMark, _currentProgressMarkState,
           _currentProgressLabel);
};

} // namespace Quarvel
