/*
 * Counts letters in fractions of real time and gives the label the whole ones, until the count
 * reaches its length or is stopped.
 */
#include "engine/ui/typewriter.h"

#include "engine/time/frame_loop.h"
#include "engine/ui/label.h"

namespace Engine::Ui {

REGISTER_CONTENT(Typewriter);

Label& Typewriter::GetLabel() const {
    return *Ref<Label>(Object().Find<Label>());
}

void Typewriter::Start() {
    HideAll();
    // Only after HideAll, which ends any count.
    _letters = 0;
}

void Typewriter::HideAll() {
    Stop();
    GetLabel().VisibleLetters = 0;
}

void Typewriter::ShowAll() {
    // Before the calls, so that one of them may start it again.
    Stop();
    GetLabel().VisibleLetters = std::numeric_limits<int>::max();
    Invoke(OnTextShown);
    TextShown();
}

void Typewriter::OnUpdate() {
    if (!_letters) return;
    *_letters += LettersPerSecond * MainLoop().Clock.RealDeltaTime;
    if (*_letters >= GetLabel().LetterCount()) return ShowAll();
    GetLabel().VisibleLetters = static_cast<int>(*_letters);
}

} // namespace Engine::Ui
