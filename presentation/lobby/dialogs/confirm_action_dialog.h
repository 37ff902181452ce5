// A question with a yes and a no.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class GuiService;

class ConfirmActionDialogModel final : public BaseWindowModel {
public:
    /// The question in words, not its key. It may have tags: escape what a player has written.
    void SetData(std::string locale) { _locale = std::move(locale); }
    const std::string& Locale() const { return _locale; }

    /// To be read when the dialog has closed. Every way out but the yes leaves it false.
    bool Result = false;
    void Show() override { Result = false; }

private:
    std::string _locale;
};

/// Shows the question, and gives the answer once the dialog has gone.
Engine::Task<bool> AskToConfirm(GuiService& gui, std::string question);

} // namespace Quarvel
