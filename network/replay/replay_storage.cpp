#include "network/replay/replay_storage.h"

namespace Quarvel {

namespace {

constexpr const char* IdListName = "";

} // namespace

ReplayLocalStorage::ReplayLocalStorage(ILocalStorageProvider& storage) : _storage(storage) {
    if (auto ids = storage.LoadData<std::vector<std::string>>(IdListName))
        _ids = std::move(*ids);
    else
        storage.SaveData(_ids, IdListName);
}

std::optional<ReplayData> ReplayLocalStorage::GetReplayData(const std::string& id) const {
    return _storage.LoadData<ReplayData>(id);
}

void ReplayLocalStorage::SetReplayData(const std::string& id, const ReplayData& data) {
    _storage.SaveData(data, id);
    if (!std::ranges::count(_ids, id)) _ids.push_back(id);
    _storage.SaveData(_ids, IdListName);
}

void ReplayLocalStorage::DeleteReplay(const std::string& id) {
    _storage.Remove(id);
    std::erase(_ids, std::string(id));   // a copy, since it may be the list's own
    _storage.SaveData(_ids, IdListName); // which also takes the removal to the disk
}

} // namespace Quarvel
