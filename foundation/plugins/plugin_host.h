// What the program lends its plug-ins. All that it points to outlives them.
#pragma once

#include <filesystem>
#include <string>

namespace Engine {
class INotificationCentre;
class Preferences;
} // namespace Engine

namespace Quarvel {

class IAppleSignInSdk;
class IAppsFlyerSdk;
class IFacebookSdk;
class IPlayGamesSdk;
class IVantrelSdk;

struct PluginHost {
    /// True in the Development environment.
    bool IsEditor = false;
    std::string Version;
    /// The emulated providers keep their files below it.
    std::filesystem::path DataFolder;
    /// Where the device's id and the scheduled notifications are kept. A server has none.
    Engine::Preferences* Preferences = nullptr;

    /// Null stands for the desktop's.
    Engine::INotificationCentre* Notifications = nullptr;
    // Null where the platform has no such library: see sdks.h.
    IAppsFlyerSdk* AppsFlyer = nullptr;
    IFacebookSdk* Facebook = nullptr;
    IVantrelSdk* Vantrel = nullptr;
    IPlayGamesSdk* PlayGames = nullptr;
    IAppleSignInSdk* Apple = nullptr;
};

} // namespace Quarvel
