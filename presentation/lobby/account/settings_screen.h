// Sound, picture, controls and the account. The same screen serves the lobby and a match:
//
//     gui.Get<SettingsScreenModel>().Show();
#pragma once

#include "client/gui/window_model.h"
#include "foundation/settings/about_settings.h"

namespace Quarvel {

/// "1.0.0 (3fa9c1)"
std::string GameVersionText(const std::string& version, const std::string& commitHash);

/// Of leaving a match. A replay changes nothing, and practice no trophies.
enum class QuitCost { Nothing, Practice, Undone, PlaysOn };
ENUM_NAMES(QuitCost, Nothing, Practice, Undone, PlaysOn);

class SettingsScreenModel final : public BaseWindowModel {
public:
    SettingsScreenModel();

    /// Before it is shown in a match. A match that can't be left shows no key for that.
    void SetQuitMatchCallback(std::function<void()> callback, bool canQuit, QuitCost cost);
    bool InMatch() const { return static_cast<bool>(_quitCallback); }
    bool CanQuit() const { return InMatch() && _canQuit; }
    QuitCost CostOfQuitting() const { return _cost; }
    void ForceQuit() const;
    std::string GetGameVersion() const;

    AboutSettings About;

    void Dispose() override;

private:
    std::function<void()> _quitCallback;
    bool _canQuit = true;
    QuitCost _cost{};
};

} // namespace Quarvel
