// The profiles of other players from earlier requests, which spare new ones while they are fresh.
#pragma once

#include "foundation/settings/services_settings.h"
#include "meta/engine/command_data_storage.h"
#include "network/social/player_info.h"

namespace Quarvel {

class NetworkUsersStorage {
public:
    /// A record that is damaged is reported, and begins anew.
    NetworkUsersStorage(ILocalStorageProvider& storage, const ServicesSettings& settings,
                        Meta::UtcClock clock = Meta::SystemUtcNow);

    /// As of now. Nothing is stored before Save.
    const PlayerProfileData& CacheData(const std::string& playerId, PlayerProfileData profile);
    void Save() { _storage.SaveData(_data, StorageId); }
    /// Null unless it is newer than `lastTime`, or without one, than the settings allow.
    const PlayerProfileData* TryGet(const std::string& playerId, std::optional<int> lastTime) const;

private:
    static constexpr auto StorageId = "users";

    struct Data {
        std::map<std::string, PlayerProfileData> Users;
        FIELDS(Data, Users);
    };

    ILocalStorageProvider& _storage;
    const ServicesSettings& _settings;
    Meta::UtcClock _clock;
    Data _data;
};

} // namespace Quarvel
