// What a window's template says about its place among the other windows.
#pragma once

#include "foundation/settings/authored.h"

namespace Quarvel {

enum class WindowType {
    Cheat,
    RoomScreen,
    Debug,
    Loader,
    Dialog,
    Environment,
    Screen,
    CurrencyDependentDialog
};
ENUM_NAMES(WindowType, Cheat, RoomScreen, Debug, Loader, Dialog, Environment, Screen,
           CurrencyDependentDialog);

constexpr bool IsDialogWindow(WindowType type) {
    return type == WindowType::Dialog || type == WindowType::CurrencyDependentDialog;
}

struct WindowContext : Authored {
    WindowType SortWindowType = WindowType::RoomScreen;
    bool ShowFade = true;            ///< a dialog dims what lies below it
    bool CanBeDismissed = true;      ///< by the back key, or a tap beside it
    std::vector<int> NeededCurrency; ///< those that the currency panel shows meanwhile
    bool NoShowCurrency = false;     ///< gains don't pop up while it opens
    int WindowId = 0;                ///< as the rules know it
    int MaxOrderLayer = 100;         ///< no canvas of it lies further above the window's order
    int SortingOrderIncrement = 0;   ///< of a dialog
    FIELDS(WindowContext, SortWindowType, ShowFade, CanBeDismissed, NeededCurrency, NoShowCurrency, WindowId,
           MaxOrderLayer, SortingOrderIncrement);

    bool IsDialogType() const { return IsDialogWindow(SortWindowType); }
    bool IsQuestion() const { return IsDialogType() && ShowFade; }
};

} // namespace Quarvel
