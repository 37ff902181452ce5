// What presses in a row mean. Whoever clicks twice, or on and on, at one place means what lay there when he
// began. That another control has come to lie there is seen by itself; whoever changes something tells the
// rest.
#pragma once

#include "engine/scenes/scene_object.h"

namespace Engine::Ui {

/// How far the pointer may move and still be at the same place, in pixels.
float PressReach();

class PressRow {
public:
    /// The same control does something else by now: the second press of a double click doesn't count.
    void IgnoreSecondPress() { _row.IsSpent = true; }
    /// The same if the last press was on something in there.
    void IgnoreSecondPressIn(const SceneObject& part);
    /// A page goes: who clicks there once more, a moment later, means the page and not what comes after it.
    void IgnoreSecondPressBelow();
    /// Something new covers the place: once the double click is over, he may click on there.
    void GoOnInFront() { _row.IsSpent = true, _row.HasTarget = false, _cameInFront = _clock; }
    /// A question covers the place: he answers it once he has rested, and never by clicking on.
    void AskInFront() { GoOnInFront(), _isAsking = true; }
    /// It goes. If nobody has pressed anything just now, it does so by itself, and what he presses in the
    /// next moment was meant for it.
    void EndQuestion();
    /// Escape closes as a press does.
    void OnBackKey() { _row.WentOn = _clock; }
    /// For whoever hears of presses beside the interface: the last one doesn't count.
    bool IsLastPressIgnored() const { return _isLastPressIgnored; }
    /// False while what has come in front, or under the resting mouse, is so new that a click isn't meant
    /// for it, and for as long as he clicks on and on since before.
    bool IsTargetKnown() const;

    /// The place of Enter and Space: far from all pointers.
    static constexpr glm::vec2 Keyboard{-1e6f};

    // For Pointers

    void Advance(double seconds) { _clock += seconds; }
    void OnKeyUnderMouse(bool cameByItself) { _cameByItself = cameByItself ? _clock : 0; }
    /// Whether the press counts. `key` is what it would reach; a locked place takes no clicks, and so doesn't
    /// tell what he means.
    bool Press(glm::vec2 place, SceneObject* key, bool isLocked);
    void Release() { _row.WentOn = _clock; }
    /// Who flings a list again and again presses whatever comes by.
    void Fling() { _row = {}; }

private:
    bool IsStray(glm::vec2 place, SceneObject* key, bool isLocked);
    bool IsTarget(SceneObject* key);

    /// At one place, without a rest. Its times are of _clock.
    struct Row {
        glm::vec2 Place{0};
        int Presses = 0;
        double Began = 0, WentOn = 0, LastCounted = 0, PageWent = 0;
        bool IsSpent = false, HasPageGone = false;
        bool HasTarget = false, IsBesideInterface = false;
        Ref<SceneObject> Target; ///< the first thing that it has pressed
    } _row;
    double _clock = 0;        ///< real time, as far as the player has seen pictures go by
    double _cameByItself = 0; ///< when what is under the mouse did so; 0 if the mouse went there
    double _cameInFront = 0;
    double _missedUntil = 0; ///< what was meant for a question that has gone by itself
    bool _isAsking = false;  ///< until a press counts
    bool _isLastPressIgnored = false;
};

} // namespace Engine::Ui
