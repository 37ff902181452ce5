/*
 * Holds profiles in a map by player id, stamps each with the clock when it is cached, and gives it
 * out only while that stamp is newer than a limit.
 */
#include "network/social/network_users_storage.h"

#include "engine/core/log.h"

namespace Quarvel {

NetworkUsersStorage::NetworkUsersStorage(ILocalStorageProvider& storage, const ServicesSettings& settings,
                                         Meta::UtcClock clock)
    : _storage(storage), _settings(settings), _clock(std::move(clock)) {
    std::optional<Data> stored;
    Engine::Log::Guard([&] { stored = storage.LoadData<Data>(StorageId); });
    if (stored)
        _data = std::move(*stored);
    else
        Save();
}

const PlayerProfileData& NetworkUsersStorage::CacheData(const std::string& playerId,
                                                        PlayerProfileData profile) {
    profile.UpdateTime = _clock();
    return _data.Users[playerId] = std::move(profile);
}

const PlayerProfileData* NetworkUsersStorage::TryGet(const std::string& playerId,
                                                     std::optional<int> lastTime) const {
    auto found = _data.Users.find(playerId);
    // With a clock at 10000 and a UserCacheTime of 600 the limit is 9400: a stamp of 9401 passes,
    // 9400 doesn't. A given lastTime is itself the limit, whatever the profile's age.
    std::int64_t stale = lastTime ? *lastTime : _clock() - _settings.UserCacheTime;
    return found != _data.Users.end() && found->second.UpdateTime > stale ? &found->second : nullptr;
}

} // namespace Quarvel
