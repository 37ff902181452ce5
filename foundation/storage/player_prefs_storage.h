// Typed records in the stored preferences: JSON text under a prefix and a name. It remembers the keys it
// wrote, so that it can delete them all.
#pragma once

#include "engine/preferences/preferences.h"
#include "foundation/storage/local_storage_provider.h"

namespace Quarvel {

class PlayerPrefsStorage : public ILocalStorageProvider {
public:
    /// Used on the main thread only. Two storages with one prefix overwrite each other's list of keys.
    PlayerPrefsStorage(Engine::Preferences& preferences, JsonSerializator serializator, std::string prefix);

    std::string LoadText(const std::string& name) const override;
    void SaveText(std::string text, const std::string& name) override;
    /// Reaches the disk with the next save.
    void Remove(const std::string& name) override { _preferences.Delete(_prefix + name); }
    void Clear();

private:
    Engine::Preferences& _preferences;
    std::string _prefix;
    std::vector<std::string> _keys; // in the order in which they were first written
};

} // namespace Quarvel
