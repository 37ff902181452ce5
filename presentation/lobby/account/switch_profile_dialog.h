// The choice between two accounts, when the platform's sign-in belongs to another than this device's.
#pragma once

#include "client/gui/window_model.h"
#include "network/backend/protocol/account_messages.h"

namespace Quarvel {

namespace Meta {
struct OtherState;
}

class SwitchProfileDialogModel final : public BaseWindowModel {
public:
    struct Profile {
        std::string Name;
        int Level = 0;
        int Rating = 0;
        int Avatar = 0;
        int Background = 0;
        std::optional<std::int64_t> SecondsSinceSession; ///< none for an account that nobody has played yet
    };

    void Init(const Meta::OtherState& other, Protocol::JsonSocialPlatform platform);

    Profile Local, Server;
    Protocol::JsonSocialPlatform ServerPlatform{};
    /// Also while he hasn't chosen: a dialog that is closed with all others must not cost him his account.
    bool IsLocal = true;
};

} // namespace Quarvel
