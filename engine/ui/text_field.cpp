/*
 * Edits a row of code points, in which caret and anchor are places between letters, from 0 to the
 * length. OnUpdate hands over the key strokes while the field has the focus, and Take turns them
 * into moves of the caret or into Replace, through which all changes of the text go. The
 * subscription to presses is itself the focus: Focus sets it and Blur clears it.
 */
#include "engine/ui/text_field.h"

#include "engine/input/desktop.h"
#include "engine/input/input.h"
#include "engine/text/utf8.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/interface.h"

namespace Engine::Ui {

REGISTER_CONTENT(TextField);

std::string TextField::Text() const {
    return Engine::Text::Encode(_characters);
}

void TextField::SetText(const std::string& text) {
    Replace(0, _characters.size(), text);
}

void TextField::Replace(std::size_t first, std::size_t end, std::string_view text) {
    std::u32string added = Engine::Text::Decode(text), before = _characters;
    std::erase_if(added, [](char32_t character) { return character < ' ' || character == 0x7F; });
    _characters.erase(first, end - first);
    // The old piece is out already, so its room counts: at limit 5, pasting xyz over two of five
    // letters keeps xy. Text already over the limit gives room 0, not a negative count.
    if (CharacterLimit > 0)
        added = added.substr(0, std::max<std::ptrdiff_t>(CharacterLimit - std::ssize(_characters), 0));
    _characters.insert(first, added);
    MoveCaret(first + added.size(), false);
    // The caret has moved even if the text is the same, but listeners hear only of changes, and
    // find the label up to date.
    if (_characters == before) return;
    Show();
    ValueChanged(Text());
}

void TextField::Show() {
    if (Label) {
        // Places in the text serve as letter numbers of the label, so tags mustn't swallow any.
        Label->SetHasTags(false);
        Label->SetText(Text());
    }
    if (Placeholder) Placeholder->SetActive(_characters.empty());
}

void TextField::MoveCaret(std::size_t place, bool selects) {
    _caret = std::min(place, _characters.size());
    if (!selects) _anchor = _caret;
    _caretMovedAt = MainLoop().Clock.RealTime;
}

// ---- the focus

void TextField::OnEnable() {
    Selectable::OnEnable();
    Show();
}

void TextField::OnDisable() {
    // Otherwise typing would stay switched on after the field is gone.
    Blur();
    Selectable::OnDisable();
}

void TextField::Focus() {
    if (HasFocus() || !Interactable || !IsRunning()) return;
    _pressElsewhere = MainInterface().Pointers.Pressed.Subscribe([this](SceneObject* object) {
        if (!object || object->FindInParents<TextField>() != this) Leave();
    });
    MainInput().SetTyping(true);
    // All is selected, so that typing replaces it. A press goes on to place the caret.
    MoveCaret(0, false);
    MoveCaret(_characters.size(), true);
    Invoke(OnFocus);
}

void TextField::Blur() {
    // The focus is cleared before OnBlur runs, so a second call, even from there, does nothing.
    if (!std::exchange(_pressElsewhere, {})) return;
    MainInput().SetTyping(false);
    Invoke(OnBlur);
}

// ---- pointers and keys

std::size_t TextField::PlaceAt(glm::vec2 screenPoint) const {
    if (!Label) return _characters.size();
    float x = Label->GetRect().ScreenToLocal(screenPoint).x;
    std::size_t place = 0;
    // Counts the letters whose middle is left of the point: with letters 10 wide, 17 is past 5 and
    // 15 and gives 2.
    while (place < _characters.size() && Label->LetterBox(static_cast<int>(place)).Center().x < x)
        place++;
    return place;
}

void TextField::OnPointerDown(const PointerEvent& event) {
    if (event.Button != PointerButton::Primary) return;
    Focus();
    MoveCaret(PlaceAt(event.Position), false);
}

void TextField::OnDrag(const PointerEvent& event) {
    if (HasFocus()) MoveCaret(PlaceAt(event.Position), true);
}

void TextField::OnUpdate() {
    if (!Interactable) Blur();
    if (!HasFocus()) return;
    for (const KeyStroke& stroke : MainInput().KeyStrokes()) {
        // An earlier stroke may have ended the focus, and the rest then isn't for this field.
        if (HasFocus()) Take(stroke);
    }
}

void TextField::Take(const KeyStroke& stroke) {
    if (!stroke.Text.empty()) return ReplaceSelection(stroke.Text);
    std::size_t first = std::min(_caret, _anchor), end = std::max(_caret, _anchor);
    // Without Shift, an arrow only drops the selection: with 1 to 4 selected, Left goes to 1 and
    // Right to 4.
    bool hasSelection = first != end, leavesSelection = hasSelection && !stroke.Shift;
    std::size_t previous = _caret - (_caret > 0), next = std::min(_caret + 1, _characters.size());
    switch (stroke.Key) {
    case KeyCode::Left:
        return MoveCaret(leavesSelection ? first : previous, stroke.Shift);
    case KeyCode::Right:
        return MoveCaret(leavesSelection ? end : next, stroke.Shift);
    case KeyCode::Home:
        return MoveCaret(0, stroke.Shift);
    case KeyCode::End:
        return MoveCaret(_characters.size(), stroke.Shift);
    case KeyCode::Backspace:
        return Replace(hasSelection ? first : previous, end, "");
    case KeyCode::Delete:
        return Replace(first, hasSelection ? end : next, "");
    case KeyCode::Return:
        return OnSubmit.empty() ? Blur() : Invoke(OnSubmit);
    case KeyCode::Escape:
        return Leave();
    default:
        if (!stroke.Control) return;
    }
    if (stroke.Key == KeyCode::A) _anchor = 0, _caret = _characters.size();
    // Without a selection the clipboard keeps what it had, and cutting removes nothing.
    if (hasSelection && (stroke.Key == KeyCode::C || stroke.Key == KeyCode::X))
        Desktop::SetClipboard(Engine::Text::Encode(_characters.substr(first, end - first)));
    if (stroke.Key == KeyCode::X) ReplaceSelection("");
    if (stroke.Key == KeyCode::V) ReplaceSelection(Desktop::Clipboard());
}

void TextField::Draw(Painter& painter) {
    if (!HasFocus() || !Label) return;
    painter.Here.ToScreen = Label->GetRect().ToScreen();
    Box first = Label->LetterBox(static_cast<int>(std::min(_caret, _anchor)));
    float right = Label->LetterBox(static_cast<int>(std::max(_caret, _anchor))).Min.x;
    // The caret shows for the first 0.6 of each second since it last moved, so it stays lit while
    // typing.
    if (_caret != _anchor)
        painter.DrawFigure({}, {first.Min, {right, first.Max.y}}, {.Tint = Color.WithAlpha(0.3f)});
    else if (std::fmod(MainLoop().Clock.RealTime - _caretMovedAt, 1.0) < 0.6)
        painter.DrawFigure({}, {first.Min, {first.Min.x + 2, first.Max.y}}, {.Tint = Color});
}

} // namespace Engine::Ui
