#include "engine/ui/press_row.h"

#include "engine/ui/canvas.h"

namespace Engine::Ui {

namespace {

// Seconds
constexpr double DoubleClickTime = 0.5;
constexpr double RowRest = 0.8;      // after three presses: whoever clicks on and on doesn't wait so long
constexpr double RhythmRest = 1.25;  // who clicks again sooner hasn't looked up in between
constexpr double QuestionRest = 0.3; // for who goes to its key
constexpr double PageRest = 1;       // to see that another page has come, and to stop clicking
constexpr double PageMemory = 10;    // from one page to the next, while the lobby loads

} // namespace

float PressReach() {
    return 10 * Canvas::ScaleFactor();
}

void PressRow::IgnoreSecondPressIn(const SceneObject& part) {
    const SceneObject* above = _row.Target.Get();
    while (above && above != &part)
        above = above->Parent();
    if (above) _row.IsSpent = true;
}

void PressRow::IgnoreSecondPressBelow() {
    _row.IsSpent = _row.HasPageGone = true;
    if (_clock - _row.WentOn < PageRest) _row.PageWent = _clock;
}

void PressRow::EndQuestion() {
    _isAsking = false;
    if (_clock - _row.WentOn > DoubleClickTime) _missedUntil = _clock + PageRest;
}

bool PressRow::IsTargetKnown() const {
    const double came = std::max(_cameByItself, _cameInFront);
    return _clock - came > PageRest && _row.Began >= came;
}

bool PressRow::Press(glm::vec2 place, SceneObject* key, bool isLocked) {
    _isLastPressIgnored = IsStray(place, key, isLocked);
    return !_isLastPressIgnored;
}

bool PressRow::IsStray(glm::vec2 place, SceneObject* key, bool isLocked) {
    const bool isNear = glm::distance(place, _row.Place) < PressReach();
    // Below a page there often lies another with the same key at the same place: who goes back and back means
    // it.
    const SceneObject* before = _row.Target.Get();
    const bool isSameKind = before && key && before->Name == key->Name;
    const double pause = _clock - _row.WentOn;
    const double restInPlace = _row.Presses > 1 ? RowRest : DoubleClickTime;
    const bool isUnread = _isAsking && pause < (isNear ? restInPlace : QuestionRest);
    if (_clock < _missedUntil) _missedUntil = std::max(_missedUntil, _clock + RhythmRest);
    if (isUnread || _clock < _missedUntil) {
        _row.Presses++;
        _row.WentOn = _clock;
        return true;
    }
    if (!isLocked) _isAsking = false;
    if (isNear && _row.HasPageGone && pause < PageMemory && !isSameKind &&
        _clock - std::max(_row.PageWent, _cameByItself) < PageRest) {
        _row.WentOn = _clock;
        return true;
    }
    // Wherever on that key: a finger doesn't hit the same spot twice, and what moves takes its middle along.
    const bool isSecond = _row.IsSpent && _clock - _row.LastCounted < DoubleClickTime;
    if (isSecond && before && before == key) return true;
    const bool isFight = place == Keyboard && _row.IsBesideInterface; // it may be over by now
    const double rest = isFight ? RhythmRest : _row.Presses > 2 ? RowRest : DoubleClickTime;
    const bool hasPageGone = _row.HasPageGone && isLocked; // while pages change, he means the last one
    if (!isNear || pause > rest)
        _row = {.Place = place, .Began = isNear && pause < RhythmRest ? _row.Began : _clock};
    _row.HasPageGone = hasPageGone;
    _row.Presses++;
    _row.WentOn = _clock;

    if (_row.IsSpent && isSecond) return true;
    if (!isLocked && !IsTarget(key)) return true;
    _row.IsSpent = false;
    _row.LastCounted = _clock;
    return false;
}

bool PressRow::IsTarget(SceneObject* key) {
    if (!std::exchange(_row.HasTarget, true)) {
        _row.Target = key;
        _row.IsBesideInterface = !key;
    }
    return key ? _row.Target.Get() == key : _row.IsBesideInterface;
}

} // namespace Engine::Ui
