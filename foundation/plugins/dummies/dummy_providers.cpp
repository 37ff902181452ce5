/*
 * MakeDummyProvider turns a provider kind into its emulation, and the social and notification ones
 * live here. The social provider picks its account while it is made; Login and GetToken then
 * answer from that account after a delay, or inside the call if there is none. The notification
 * provider logs requests and returns fixed answers, keeping only the start intent.
 */
#include "foundation/plugins/dummies/dummy_providers.h"

#include <set>

#include <fmt/format.h>

#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "foundation/plugins/dummies/dummy_advertising.h"
#include "foundation/plugins/dummies/dummy_writers.h"

namespace Quarvel {

namespace {

class DummySocialProvider final : public ISocialProvider {
public:
    DummySocialProvider(PluginType type, const DummyPluginSettings::SocialSettings& settings)
        : ISocialProvider(type), _settings(settings) {
        std::set<PluginType> seen;
        // The accounts of other plug-ins are checked too, so a duplicate anywhere in the list
        // stops this provider from being made. An account with IsAuth off leaves _account empty,
        // and Login then answers with an error.
        for (const auto& account : settings.AllAuth) {
            if (!seen.insert(account.Type).second)
                throw std::invalid_argument("Two emulated accounts for " + Engine::EnumText(account.Type));
            if (account.Type == type && account.IsAuth) _account = {account.UserId, account.Token};
        }
    }

    void Login(LoginResult onResult, bool) override {
        if (!onResult) return;
        if (_account)
            return _answers.Start(Later(_settings.LoginDelay, [=, this] { onResult(_account, {}); }));
        onResult({}, ErrorHandler::Create("Emulate error logic Plugin = " + Engine::EnumText(Plugin)));
    }

    void GetToken(TokenResult callback) override {
        if (!_account) return callback({});
        _answers.Start(Later(_settings.GetTokenDelay, [=, this] { callback(_account->AuthToken); }));
    }

private:
    static Engine::Task<> Later(int milliseconds, std::function<void()> answer) {
        // Dividing by 1000.0 keeps the fraction: 1500 ms waits 1.5 seconds, where whole-number
        // division would give 1.
        co_await Engine::MainLoop().AfterRealTime(milliseconds / 1000.0);
        answer();
    }

    // Held by reference, so the settings must outlive the provider; the delays are read at each
    // call.
    const DummyPluginSettings::SocialSettings& _settings;
    std::optional<SocialUserData> _account;
    // Declared last and so destroyed first, before the _account that a waiting GetToken answer
    // reads through `this`.
    Engine::TaskScope _answers;
};

class DummyNotificationProvider final : public INotificationProvider {
public:
    DummyNotificationProvider(PluginType type, const DummyPluginSettings::NotificationSettings& settings)
        : INotificationProvider(type), _startIntent(settings.StartIntent) {}

    bool AreNotificationsPermitted() override {
        Tell("Are notifications permitted getting");
        return false;
    }
    Engine::Task<> RequestPermissions() override {
        Tell("Push notification permission request sent");
        co_return;
    }
    // The optional holds a value even when the configured text is empty.
    std::optional<std::string> GetIntentForStart() override { return _startIntent; }
    void GetStatus(const std::function<void(bool)>& callback) override {
        Tell("Get notification status");
        callback(true);
    }
    // Nothing is stored: each call returns the same id "0", and GetDeliveredNotifications stays
    // empty whatever was scheduled.
    std::optional<std::string> ScheduleNotification(const NotificationData& data) override {
        Tell("Shedule notification " + data.ToString());
        return "0";
    }
    void CancelAllNotifications() override { Tell("Cancel local notifications"); }
    void CancelNotification(const std::string& id) override { Tell("Cancel notification id = " + id); }
    Statuses GetDeliveredNotifications(std::span<const int> allNotifications) override {
        std::string text = "Get delivered notifications. All notifications:\n";
        for (int id : allNotifications)
            text += fmt::format("{0}\n", id);
        Tell(text);
        return {};
    }

private:
    static void Tell(std::string_view line) { DummyPluginHandlerUtility::Info(line, Kind); }

    std::string _startIntent;
};

} // namespace

std::unique_ptr<IPluginProvider> MakeDummyProvider(ProviderType kind, PluginType type,
                                                   const DummyPluginSettings& settings,
                                                   const PluginHost& host) {
    switch (kind) {
    case ProviderType::Social:
        return std::make_unique<DummySocialProvider>(type, settings.Social);
    case ProviderType::Analytic:
        return std::make_unique<DummyAnalyticProvider>(type, settings.Analytic, host);
    case ProviderType::Advertising:
        return std::make_unique<DummyAdvertisingProvider>(type, settings.Advertising);
    case ProviderType::Notification:
        return std::make_unique<DummyNotificationProvider>(type, settings.Notifications);
    case ProviderType::Sender:
        return std::make_unique<DummySenderProvider>(type, settings.Sender, host);
    }
    // Reached by a value that no case names. While ProviderFactory builds its providers, this is
    // reported and the next plug-in is tried.
    throw std::out_of_range("There is no provider of the kind " + Engine::EnumText(kind));
}

} // namespace Quarvel
