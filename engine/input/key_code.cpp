/*
 * Ties each key and button to its name in content, its SDL scan code and its label through one
 * table, Keys. DescribeEnum builds the enum's names from it, and KeyOfScanCode and ScanCodeOf
 * translate by searching it. KeyLabel takes the label of a button from the table, but asks SDL for
 * that of a key, by a layout with Latin letters if there is one.
 */
#include "engine/input/key_code.h"

#include <SDL.h>

#include "engine/input/input.h"

namespace Engine {
namespace {

// Rows come in two kinds: keys have a scan code and an empty Label, buttons have a Label and
// SDL_SCANCODE_UNKNOWN.
struct KeyRow {
    KeyCode Key;
    std::string_view Name;
    SDL_Scancode ScanCode;
    std::string_view Label;
};

// clang-format off
#define KEY(Name, ScanCode) {KeyCode::Name, #Name, SDL_SCANCODE_##ScanCode, {}}
#define PLAIN(Name) KEY(Name, Name)
// An enumerator can't begin with a digit: DIGIT(1) pairs Digit1 with SDL_SCANCODE_1.
#define DIGIT(Number) KEY(Digit##Number, Number)
#define BUTTON(Name, Label) {KeyCode::Name, #Name, SDL_SCANCODE_UNKNOWN, Label}
// None has to stay first: RowOf falls back on Keys[0], and a search for SDL_SCANCODE_UNKNOWN must
// meet it before the buttons, which share that scan code.
constexpr KeyRow Keys[] = {
    BUTTON(None, ""),
    KEY(Backspace, BACKSPACE), KEY(Tab, TAB), KEY(Return, RETURN), KEY(Escape, ESCAPE), KEY(Space, SPACE),
    KEY(Minus, MINUS), KEY(Equals, EQUALS), KEY(BackQuote, GRAVE), KEY(Delete, DELETE),
    DIGIT(0), DIGIT(1), DIGIT(2), DIGIT(3), DIGIT(4), DIGIT(5), DIGIT(6), DIGIT(7), DIGIT(8), DIGIT(9),
    PLAIN(A), PLAIN(B), PLAIN(C), PLAIN(D), PLAIN(E), PLAIN(F), PLAIN(G), PLAIN(H), PLAIN(I), PLAIN(J),
    PLAIN(K), PLAIN(L), PLAIN(M), PLAIN(N), PLAIN(O), PLAIN(P), PLAIN(Q), PLAIN(R), PLAIN(S), PLAIN(T),
    PLAIN(U), PLAIN(V), PLAIN(W), PLAIN(X), PLAIN(Y), PLAIN(Z),
    KEY(Up, UP), KEY(Down, DOWN), KEY(Left, LEFT), KEY(Right, RIGHT),
    KEY(Home, HOME), KEY(End, END), KEY(PageUp, PAGEUP), KEY(PageDown, PAGEDOWN),
    KEY(LeftShift, LSHIFT), KEY(RightShift, RSHIFT), KEY(LeftControl, LCTRL), KEY(RightControl, RCTRL),
    KEY(LeftAlt, LALT), KEY(RightAlt, RALT),
    PLAIN(F1), PLAIN(F2), PLAIN(F3), PLAIN(F4), PLAIN(F5), PLAIN(F6),
    PLAIN(F7), PLAIN(F8), PLAIN(F9), PLAIN(F10), PLAIN(F11), PLAIN(F12),
    BUTTON(MouseLeft, "LMB"), BUTTON(MouseMiddle, "MMB"), BUTTON(MouseRight, "RMB"),
    BUTTON(PadA, "A"), BUTTON(PadB, "B"), BUTTON(PadX, "X"), BUTTON(PadY, "Y"),
    BUTTON(PadBack, "Back"), BUTTON(PadGuide, "Guide"), BUTTON(PadStart, "Start"),
    BUTTON(PadLeftStick, "LS"), BUTTON(PadRightStick, "RS"),
    BUTTON(PadLeftShoulder, "LB"), BUTTON(PadRightShoulder, "RB"),
    BUTTON(PadUp, "↑"), BUTTON(PadDown, "↓"), BUTTON(PadLeft, "←"), BUTTON(PadRight, "→"),
    BUTTON(PadLeftTrigger, "LT"), BUTTON(PadRightTrigger, "RT"),
};
// clang-format on

const KeyRow& RowOf(KeyCode key) {
    auto* row = std::ranges::find(Keys, key, &KeyRow::Key);
    return row == std::end(Keys) ? Keys[0] : *row;
}

/// Between the other alphabets lie more Latin letters, and signs.
bool IsOfOtherAlphabet(int character) {
    // The upper bound is the end of Unicode. SDL's codes for keys without a character lie above it
    // and don't count as an alphabet.
    return (character >= 0x370 && character < 0x1E00) || (character >= 0x2C80 && character < 0x110000);
}

/// A layout of another alphabet has signs on some letter keys, and they aren't what the player looks for.
bool IsLatin(const KeyLayout& layout) {
    bool hasLetters = false;
    for (int scanCode = SDL_SCANCODE_A; scanCode <= SDL_SCANCODE_Z; scanCode++) {
        const int character = layout(scanCode);
        if (IsOfOtherAlphabet(character)) return false;
        hasLetters |= character != 0;
    }
    // A layout that gives 0 for all letter keys isn't Latin either, so KeyLabel passes it over.
    return hasLetters;
}

} // namespace

const EnumTable& DescribeEnum(KeyCode) {
    static constexpr auto names = [] {
        std::array<EnumName, std::size(Keys)> all{};
        for (size_t i = 0; i < all.size(); i++)
            all[i] = {static_cast<int>(Keys[i].Key), Keys[i].Name};
        return all;
    }();
    static constexpr EnumTable table{names};
    return table;
}

int KeyInUse(int scanCode) {
    return SDL_GetKeyFromScancode(static_cast<SDL_Scancode>(scanCode));
}

std::string KeyLabel(KeyCode key) {
    return KeyLabel(key, MainInput().Layouts);
}

std::string KeyLabel(KeyCode key, const std::vector<KeyLayout>& layouts) {
    const KeyRow& row = RowOf(key);
    if (row.ScanCode == SDL_SCANCODE_UNKNOWN) return std::string(row.Label);
    // Digits that need Shift are printed on their keys, too.
    const bool isDigit = key >= KeyCode::Digit0 && key <= KeyCode::Digit9;
    // Digits skip the layouts: a French one has "&" on the key of Digit1, where "1" is wanted.
    const auto latin = isDigit ? layouts.end() : std::ranges::find_if(layouts, IsLatin);
    const std::string label = latin == layouts.end() ? "" : SDL_GetKeyName((*latin)(row.ScanCode));
    // SDL names an unknown key with an empty text; the name of the scan code then stands in, as it
    // does without a Latin layout.
    return label.empty() ? SDL_GetScancodeName(row.ScanCode) : label;
}

KeyCode KeyOfScanCode(int scanCode) {
    // Enter on the keypad has no row of its own and counts as Return. ScanCodeOf(Return) leads
    // back to the main key.
    if (scanCode == SDL_SCANCODE_KP_ENTER) return KeyCode::Return;
    auto* row = std::ranges::find(Keys, scanCode, &KeyRow::ScanCode);
    return row == std::end(Keys) ? KeyCode::None : row->Key;
}

int ScanCodeOf(KeyCode key) {
    return RowOf(key).ScanCode;
}

} // namespace Engine
