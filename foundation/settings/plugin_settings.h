// Which outside services are really reached, which have a dummy in their place, and what each of them needs.
#pragma once

#include "engine/core/platform.h"
#include "foundation/contracts/plugin_types.h"
#include "foundation/settings/authored.h"
#include "foundation/settings/cloud_credentials.h"

namespace Quarvel {

// One group for each outside service, divided by the roles that the service plays, such as Common,
// Analytic or Social. A role with nothing to set has a NoSettings member.
struct RemotePluginSettings : Authored {
    /// Of a service that needs none.
    struct NoSettings {
        // The list is empty, so that the type can stand among the fields of the groups below like
        // any other.
        FIELDS(NoSettings);
    };

    struct EngineSettings : Authored {
        /// The channel of notifications on the phone.
        struct NotificationSettings : Authored {
            std::string NotificationId;
            std::string NotificationName;
            std::string NotificationDescription;
            FIELDS(NotificationSettings, NotificationId, NotificationName, NotificationDescription);
        };
        NoSettings Common;
        NotificationSettings Notification;
        NoSettings Social;
        FIELDS(EngineSettings, Common, Notification, Social);
    };

    struct AmazonSettings : Authored {
        struct CommonSettings : Authored {
            // ClientEnvironmentSettings::Patch and ServerEnvironmentSettings::PatchPlugin replace
            // both halves, so what is authored here lasts only where neither is applied.
            CloudCredentials Credentials;
            bool UseHttp = false;   // in place of HTTPS
            std::string PathPrefab; // the template that the plug-in instantiates at its start, if any
            std::string Address;    // host and port, in place of the region's own
            float TimeoutSeconds = 30;
            FIELDS(CommonSettings, FIELD_AS(Credentials.AccessKey, "_accessKey"),
                   FIELD_AS(Credentials.AccessId, "_accessId"), UseHttp, PathPrefab, Address, TimeoutSeconds);
        };
        // Shared by the log stream and the analytics stream, which are authored separately. Both
        // start from the same defaults, the stream name among them, so a changed default affects
        // both.
        struct SenderSettings : Authored {
            std::string LogsStreamName = "server_logs";
            int MaxRetries = 3;            // of a record, after failures that pass
            int DefaultBackOffTimeout = 4; // seconds
            int MaxBackOffTimeout = 32;
            int MaxBufferSize = 25; // records waiting or in flight
            FIELDS(SenderSettings, LogsStreamName, MaxRetries, DefaultBackOffTimeout, MaxBackOffTimeout,
                   MaxBufferSize);
        };
        CommonSettings Common;
        SenderSettings Sender;   // the log stream
        SenderSettings Analytic; // the analytics stream
        FIELDS(AmazonSettings, Common, Sender, Analytic);
    };

    struct AppsFlyerSettings : Authored {
        struct CommonSettings : Authored {
            std::string DevKey;
            std::string AppId_iOS; // nobody reads it
            FIELDS(CommonSettings, DevKey, AppId_iOS);
        };
        CommonSettings Common;
        NoSettings Analytic;
        FIELDS(AppsFlyerSettings, Common, Analytic);
    };

    struct VantrelSettings : Authored {
        // The identity of the app on one platform. An entry that leaves Platform at its default is
        // one for Linux.
        struct PlatformSpecificParams {
            Engine::Platform Platform = Engine::Platform::Linux;
            std::string AppId;
            std::string SecretKey;
            FIELDS(PlatformSpecificParams, Platform, AppId, SecretKey);
        };
        struct MetricData {
            int Rating = 0;
            FIELDS(MetricData, Rating);
        };
        struct CommonSettings : Authored {
            std::vector<PlatformSpecificParams> Platforms; // the first of the running platform counts
            FIELDS(CommonSettings, Platforms);
        };
        struct AnalyticSettings : Authored {
            bool ForwardMetrics = false; // nobody reads these two
            std::vector<MetricData> MetricsData;
            FIELDS(AnalyticSettings, ForwardMetrics, MetricsData);
        };
        CommonSettings Common;
        AnalyticSettings Analytic;
        FIELDS(VantrelSettings, Common, Analytic);
    };

    struct AmplitudeSettings : Authored {
        struct CommonSettings : Authored {
            std::string ApiKey;
            bool Logging = false;
            std::string ServerUrl; // where events are posted
            FIELDS(CommonSettings, ApiKey, Logging, ServerUrl);
        };
        struct AnalyticSettings : Authored {
            int TimeBetweenSessionsMs = 0; // nobody reads it
            std::string UserIdKey;
            FIELDS(AnalyticSettings, TimeBetweenSessionsMs, UserIdKey);
        };
        CommonSettings Common;
        AnalyticSettings Analytic;
        FIELDS(AmplitudeSettings, Common, Analytic);
    };

    struct FacebookSettings : Authored {
        NoSettings Common;
        NoSettings Analytic;
        FIELDS(FacebookSettings, Common, Analytic);
    };
    struct StoreSettings : Authored {
        NoSettings Common;
        NoSettings Social;
        FIELDS(StoreSettings, Common, Social);
    };

    EngineSettings Engine;
    AmazonSettings Amazon;
    AppsFlyerSettings AppsFlyer;
    VantrelSettings Vantrel;
    AmplitudeSettings Amplitude;
    FacebookSettings Facebook;
    // The two stores share a type but are separate fields, so a setting added to StoreSettings
    // appears in both.
    StoreSettings GooglePlay;
    StoreSettings Apple;
    FIELDS(RemotePluginSettings, Engine, Amazon, AppsFlyer, Vantrel, Amplitude, Facebook, GooglePlay, Apple);
};

/// How the dummies behave.
struct DummyPluginSettings {
    struct NotificationSettings : Authored {
        std::string StartIntent;
        FIELDS(NotificationSettings, StartIntent);
    };
    struct AdvertisingSettings : Authored {
        std::string ViewPath;
        bool CheckLoad = false;
        bool RewardView = false;
        FIELDS(AdvertisingSettings, ViewPath, CheckLoad, RewardView);
    };
    /// A canned answer to a sign-in.
    struct DummySocialData {
        std::string Token;
        std::string UserId;
        bool IsAuth = false;
        PluginType Type = PluginType::None;
        FIELDS(DummySocialData, Token, UserId, IsAuth, Type);
    };
    struct SocialSettings : Authored {
        int LoginDelay = 0;
        int GetTokenDelay = 0;
        // Each answer carries its own plug-in type, so one list can serve several plug-ins.
        std::vector<DummySocialData> AllAuth;
        FIELDS(SocialSettings, LoginDelay, GetTokenDelay, AllAuth);
    };
    struct AnalyticSettings : Authored {
        std::string FilePath;
        bool TrackEventId = false;
        bool TrackParamName = false;
        std::string KeyParam;
        std::vector<std::string> OrderParams;
        PluginType WritePlugin = PluginType::None;

        // WritePlugin holds a single value, so at most one plug-in gets true. While it is left at
        // None, a call with any other type gives false.
        bool IsWriteInFile(PluginType plugin) const { return plugin == WritePlugin; }
        FIELDS(AnalyticSettings, FilePath, TrackEventId, TrackParamName, KeyParam, OrderParams, WritePlugin);
    };
    struct SenderSettings : Authored {
        std::string FilePath; // the folder of the session files, below the program's data
        int MaxFiles = 0;
        FIELDS(SenderSettings, FilePath, MaxFiles);
    };

    NotificationSettings Notifications;
    AdvertisingSettings Advertising;
    SocialSettings Social;
    AnalyticSettings Analytic;
    SenderSettings Sender;
    FIELDS(DummyPluginSettings, Notifications, Advertising, Social, Analytic, Sender);
};

// Providers lists the plug-ins of each provider type and says where a dummy stands in for them.
// Dummy and Settings then hold the values for the two cases. To decide about a plug-in, take its
// provider's entry, look the plug-in up with GetPlugin, and ask the result about the device or the
// editor.
struct PluginSettings : Authored {
    struct PluginData : Authored {
        PluginType Plugin = PluginType::None;
        // While this is empty, IsDummyDevice is false on every platform.
        std::vector<Engine::Platform> DummyPlatforms;
        // A switch of its own: IsDummyDevice doesn't look at it, so code that cares about the
        // editor has to read it as well.
        bool IsDummyEditor = false;

        bool IsDummyDevice() const {
            // The answer depends on where the program runs, so one asset can serve several
            // platforms: with only Linux in the list, this is true on Linux and false elsewhere. A
            // platform listed twice gives a count of 2, which is still above 0 and changes
            // nothing.
            return std::count(DummyPlatforms.begin(), DummyPlatforms.end(), Engine::RunningPlatform) > 0;
        }
        FIELDS(PluginData, Plugin, DummyPlatforms, IsDummyEditor);
    };
    struct ProviderData : Authored {
        // An entry that leaves this at its default is one for Social.
        ProviderType Provider = ProviderType::Social;
        std::vector<PluginData> Plugins;

        /// The first entry of that plug-in, or null.
        const PluginData* GetPlugin(PluginType type) const {
            // The loop variable has to stay a reference: its address is returned and must be that
            // of the element in Plugins, not of a copy that ends with the loop. The pointer holds
            // until Plugins changes or this object goes away. When a plug-in is listed twice, the
            // later entry has no effect here.
            for (const PluginData& plugin : Plugins)
                if (plugin.Plugin == type) return &plugin;
            // Null means that this provider doesn't list the plug-in at all, which differs from an
            // entry whose DummyPlatforms is empty. Callers must test for it before they ask about
            // dummies.
            return nullptr;
        }
        FIELDS(ProviderData, Provider, Plugins);
    };

    DummyPluginSettings Dummy;
    RemotePluginSettings Settings;
    // Nothing here keeps two entries from naming the same provider type, and GetPlugin searches
    // only the entry that it is called on.
    std::vector<ProviderData> Providers;
    FIELDS(PluginSettings, FIELD_AS(Dummy, "Dummy"), FIELD_AS(Settings, "Settings"), Providers);
};

} // namespace Quarvel
