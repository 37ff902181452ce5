// A short message that goes by itself or at the next click, which it doesn't take: why something is locked,
// or that a text has been copied.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class GuiService;

class AdviceDialogModel final : public BaseWindowModel {
public:
    enum class MessageType {
        WorkInProgress,
        WaitForPlayerProgress,
        UnlockPremiumPass,
        WeekHasNotStarted,
        ClaimPreviousOneFirst,
        UpgradeHeroFirst, ///< its value is the level
        NotEnoughEcto,
        CopiedToClipboard = 9,
        ProgressNotSaved,
        SeasonHasEnded,
        OpeningPage, ///< its value is the address
        NotForSale
    };
    friend ENUM_NAMES(MessageType, WorkInProgress, WaitForPlayerProgress, UnlockPremiumPass,
                      WeekHasNotStarted, ClaimPreviousOneFirst, UpgradeHeroFirst, NotEnoughEcto,
                      CopiedToClipboard, ProgressNotSaved, SeasonHasEnded, OpeningPage, NotForSale);
    static constexpr float LifeTime = 3;

    MessageType Message = MessageType::WorkInProgress;
    std::string Value; ///< for the message's placeholder
};

void ShowAdvice(GuiService& gui, AdviceDialogModel::MessageType message, const std::string& value = {});

/// Opens a page or a letter outside the game. The address is shown too, since nobody tells us that no browser
/// came.
void OpenPage(GuiService& gui, const std::string& url);

} // namespace Quarvel
