/*
 * Keeps texts in the engine's preferences under a prefix, together with a list of the keys
 * written. The constructor reloads that list, SaveText extends it, and Clear depends on it to find
 * what to delete.
 */
#include "foundation/storage/player_prefs_storage.h"

#include "engine/core/log.h"

namespace Quarvel {

PlayerPrefsStorage::PlayerPrefsStorage(Engine::Preferences& preferences, JsonSerializator serializator,
                                       std::string prefix)
    : ILocalStorageProvider(serializator), _preferences(preferences), _prefix(std::move(prefix)) {
    // A damaged list must not keep the program from starting: the records stay readable without it.
    Engine::Log::Guard([&] { _keys = LoadData<decltype(_keys)>("_keys").value_or(_keys); });
}

std::string PlayerPrefsStorage::LoadText(const std::string& name) const {
    // An absent key becomes an empty text, which LoadData takes for no record.
    return _preferences.Get(_prefix + name).value_or("");
}

void PlayerPrefsStorage::SaveText(std::string text, const std::string& name) {
    std::string key = _prefix + name;
    // A new key is listed and flushed before its record, so an interruption between the two leaves
    // a key without a record rather than a record that Clear can't find.
    if (std::ranges::find(_keys, key) == _keys.end()) {
        _keys.push_back(key);
        _preferences.Set(_prefix + "_keys", _serializator.SerializeString(_keys));
        _preferences.Flush();
    }
    _preferences.Set(key, std::move(text));
    _preferences.Flush();
}

void PlayerPrefsStorage::Clear() {
    // The listed keys already contain the prefix.
    for (const std::string& key : _keys)
        _preferences.Delete(key);
    _preferences.Delete(_prefix + "_keys");
    _keys.clear();
    _preferences.Flush();
}

} // namespace Quarvel
