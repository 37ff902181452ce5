// What differs between the environments that a build is made for, and how it is laid over the other settings.
#pragma once

#include "foundation/settings/authored.h"
#include "foundation/settings/cloud_credentials.h"

namespace Quarvel {

// Declarations are enough for reference parameters. The container's header includes this one, so
// including it here would make a circle.
struct PluginSettings;
struct ServerMatchSettings;
struct SettingsContainer;

enum class EnvironmentType { Development, Production };
ENUM_NAMES(EnvironmentType, Development, Production);

struct VersionSettings {
    // ClientEnvironmentSettings::Patch overwrites this.
    EnvironmentType Environment = EnvironmentType::Development;
    std::string CommitHash;
    FIELDS(VersionSettings, Environment, CommitHash);
};

struct BuildSettings : Authored {
    struct TcpConnection : Authored {
        std::string Address;
        int Port = 0;
        FIELDS(TcpConnection, Address, Port);
    };
    TcpConnection Tcp;
    FIELDS(BuildSettings, Tcp);
};

struct ClientEnvironmentSettings : Authored {
    std::string MetaServerUrl; // the backend's address
    CloudCredentials Credentials;
    // Patch copies this even if it still holds the default, so Development then replaces a
    // Production authored in VersionSettings.
    EnvironmentType Environment = EnvironmentType::Development;
    bool ShowLoginPanel = false;
    bool EnableCheats = false;

    /// Settings that a build comes without are passed over.
    void Patch(SettingsContainer& container) const;

    // Credentials is nested in C++, but its two halves are listed as fields of this record, each
    // under a quoted name of its own.
    FIELDS(ClientEnvironmentSettings, MetaServerUrl, FIELD_AS(Credentials.AccessId, "_awsAccessKeyId"),
           FIELD_AS(Credentials.AccessKey, "_awsSecretAccessKey"), FIELD_AS(Environment, "Environment"),
           FIELD_AS(ShowLoginPanel, "ShowLoginPanel"), FIELD_AS(EnableCheats, "EnableCheats"));
};

struct ServerEnvironmentSettings : Authored {
    CloudCredentials Credentials;
    bool IsEnableCheats = false;

    // Both return this object for chaining, as in PatchPlugin(plugin).PatchServer(match). Their
    // order doesn't matter, since they write to different records.
    const ServerEnvironmentSettings& PatchPlugin(PluginSettings& settings) const;
    const ServerEnvironmentSettings& PatchServer(ServerMatchSettings& settings) const;

    FIELDS(ServerEnvironmentSettings, FIELD_AS(Credentials.AccessId, "_awsAccessKeyId"),
           FIELD_AS(Credentials.AccessKey, "_awsSecretAccessKey"), IsEnableCheats);
};

} // namespace Quarvel
