// What the game asks of outside services. A provider serves one of these contracts on behalf of one plug-in,
// really or in emulation; services get theirs from the ProviderFactory. Main thread only, but for Send.
#pragma once

#include <functional>
#include <span>

#include "engine/core/event.h"
#include "engine/tasks/task.h"
#include "foundation/analytics/analytic_values.h"
#include "foundation/contracts/plugin_records.h"
#include "foundation/contracts/plugin_types.h"
#include "foundation/logging/error_handler.h"

namespace Quarvel {

class IPluginProvider {
public:
    explicit IPluginProvider(PluginType plugin) : Plugin(plugin) {}
    IPluginProvider(const IPluginProvider&) = delete;
    virtual ~IPluginProvider() = default;

    const PluginType Plugin;

    /// Of a real provider: called once, when the plug-ins are up.
    virtual void Init() {}
    /// Something that it was handed hasn't left the machine yet.
    virtual bool HasUnsent() const { return false; }
};

class ISocialProvider : public IPluginProvider {
public:
    static constexpr ProviderType Kind = ProviderType::Social;
    using IPluginProvider::IPluginProvider;
    /// Gets one of the two.
    using LoginResult = std::function<void(std::optional<SocialUserData> user, std::optional<IError> error)>;
    using TokenResult = std::function<void(std::optional<std::string> token)>;

    /// The answer may come inside the call, later, or never: the caller sets its own time limit.
    virtual void Login(LoginResult onResult, bool isSilent) = 0;
    virtual void Logout() {}
    /// Only the emulation answers: the platforms hand their token over with the login.
    virtual void GetToken(TokenResult) {}
};

class IAnalyticProvider : public IPluginProvider {
public:
    static constexpr ProviderType Kind = ProviderType::Analytic;
    using IPluginProvider::IPluginProvider;

    virtual void SendEvent(const std::string& eventId, const AnalyticValues& statParam) = 0;
    virtual void SetUserProperty(const std::string& /*propertyId*/, const AnalyticObject& /*value*/) {}
};

enum class NotificationStatus { Accepted, Sent };
ENUM_NAMES(NotificationStatus, Accepted, Sent);

class INotificationProvider : public IPluginProvider {
public:
    static constexpr ProviderType Kind = ProviderType::Notification;
    using IPluginProvider::IPluginProvider;
    using Statuses = Engine::OrderedMap<std::string, NotificationStatus>;

    virtual bool AreNotificationsPermitted() = 0;
    /// Ends when the player has decided.
    virtual Engine::Task<> RequestPermissions() = 0;
    /// The deep link of the notification that started the program.
    virtual std::optional<std::string> GetIntentForStart() = 0;
    virtual void GetStatus(const std::function<void(bool)>& callback) = 0;
    virtual std::optional<std::string> ScheduleNotification(const NotificationData& data) = 0;
    virtual void CancelAllNotifications() = 0;
    virtual void CancelNotification(const std::string& id) = 0;
    virtual Statuses GetDeliveredNotifications(std::span<const int> allNotifications) = 0;
};

class IAdRewardItem {
public:
    using Reward = std::function<void(const std::string& type, double amount)>;

    virtual ~IAdRewardItem() = default;
    virtual std::optional<IError> Error() const = 0;
    virtual void SetGetReward(Reward callback) = 0;
    virtual void Show(std::function<void(bool isWatched)> closeCallback) = 0;
};

class IAdvertisingProvider : public IPluginProvider {
public:
    static constexpr ProviderType Kind = ProviderType::Advertising;
    using IPluginProvider::IPluginProvider;

    virtual void InitItems(std::vector<std::string> ids) = 0;
    virtual void CacheItem(const std::string& /*id*/) {}
    virtual std::unique_ptr<IAdRewardItem> GetReward(const std::string& id) = 0;

    // Each tells the id of the advert.
    Engine::Event<const std::string&, const IError&> OnError;
    Engine::Event<const std::string&> OnStartLoad;
    Engine::Event<const std::string&> OnFinishLoad;
};

class ISenderProvider : public IPluginProvider {
public:
    static constexpr ProviderType Kind = ProviderType::Sender;
    using IPluginProvider::IPluginProvider;

    /// From any thread. It is fed by the log, so it must not log.
    virtual void Send(AnalyticValues message) = 0;
};

/// A question with the answers yes and no, which the emulated adverts put to the developer. A component of
/// the template that their settings name.
class IDummyView {
public:
    virtual ~IDummyView() = default;
    virtual void Init(const std::string& text, std::function<void(bool)> callback) = 0;
};

} // namespace Quarvel
