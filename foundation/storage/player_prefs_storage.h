// Typed records in the stored preferences: JSON text under a prefix and a name. It remembers the keys it
// wrote, so that it can delete them all.
#pragma once

#include "engine/preferences/preferences.h"
#include "foundation/storage/json_serializator.h"

namespace Quarvel {

class PlayerPrefsStorage {
public:
    /// Used on the main thread only. Two storages with one prefix overwrite each other's list of keys.
    PlayerPrefsStorage(Engine::Preferences& preferences, JsonSerializator serializator, std::string prefix);

    /// A fresh T when nothing is stored under the name. Throws when the stored text doesn't fit T.
    template<class T>
    T LoadData(const std::string& name) const {
        std::string text = _preferences.Get(_prefix + name).value_or("");
        return text.empty() ? T{} : _serializator.Deserialize<T>(text);
    }
    template<class T>
    void SaveData(const T& data, const std::string& name) {
        SaveText(_serializator.SerializeString(data), name);
    }
    /// Reaches the disk with the next save.
    void Remove(const std::string& name) { _preferences.Delete(_prefix + name); }
    void Clear();

private:
    void SaveText(std::string text, const std::string& name);

    Engine::Preferences& _preferences;
    JsonSerializator _serializator;
    std::string _prefix;
    std::vector<std::string> _keys; // in the order in which they were first written
};

} // namespace Quarvel
