/*
 * Marks the first `_level` pips of a row as obtained and can single out the one after them as
 * next. SetData with `awaitAnimation` holds the level one back; Play then raises it by one and
 * redraws, so it belongs once after such a call.
 */
#include "client/view_components/bars/level_bar_view.h"

namespace Quarvel {

REGISTER_CONTENT(LevelBarElementView);
REGISTER_CONTENT(LevelBarView);

void LevelBarElementView::TrySpecial() {
    if (_currentState == State::Next) _state->SetValue("ShowFX");
}

std::vector<LevelBarElementView*> LevelBarView::Elements() const {
    if (_elements.empty()) return Object().FindAllInTree<LevelBarElementView>(Engine::Inactive::Include);
    std::vector<LevelBarElementView*> elements;
    for (const auto& element : _elements)
        elements.push_back(&*element);
    return elements;
}

void LevelBarView::Init() {
    for (LevelBarElementView* element : Elements())
        element->Init();
    TrySet(_state, "Init");
}

void LevelBarView::SetData(int level, bool awaitAnimation, std::function<bool()> isReadyForUpgrade) {
    _isReadyForUpgrade = std::move(isReadyForUpgrade);
    _level = awaitAnimation ? level - 1 : level;
    UpdateBar(awaitAnimation || _isReadyForUpgrade());
}

void LevelBarView::Play() {
    TrySet(_state, "Play");
    // Before the level rises: UpdateBar gives the pips new states, and the gained one would no
    // longer be Next.
    for (LevelBarElementView* element : Elements())
        element->TrySpecial();
    _level++;
    UpdateBar(_isReadyForUpgrade && _isReadyForUpgrade());
}

void LevelBarView::UpdateBar(bool readyForUpgrade) {
    using enum LevelBarElementView::State;
    int count = 0;
    for (LevelBarElementView* element : Elements()) {
        // With level 2, pips 0 and 1 are Obtained and pip 2 is Next if an upgrade is ready.
        element->SetData(count < _level ? Obtained : count == _level && readyForUpgrade ? Next : NotObtained);
        count++;
    }
    TrySet(_state, _level < count ? "NotMaxed" : "Maxed");
}

} // namespace Quarvel
