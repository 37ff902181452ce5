// Records that outlive the program, as JSON text under names. Where the texts go is up to the implementation.
#pragma once

#include <optional>

#include "foundation/storage/json_serializator.h"

namespace Quarvel {

class ILocalStorageProvider {
public:
    explicit ILocalStorageProvider(
        JsonSerializator serializator = JsonSerializator(Engine::Json::Defaults::Write))
        : _serializator(serializator) {}
    virtual ~ILocalStorageProvider() = default;

    /// Empty when nothing is stored under the name.
    virtual std::string LoadText(const std::string& name) const = 0;
    virtual void SaveText(std::string text, const std::string& name) = 0;
    virtual void Remove(const std::string& name) = 0;

    /// None when nothing, or null, is stored under the name. Throws when the stored text doesn't fit T.
    template<class T>
    std::optional<T> LoadData(const std::string& name) const {
        std::string text = LoadText(name);
        if (text.empty() || text == "null") return std::nullopt;
        return _serializator.Deserialize<T>(text);
    }
    template<class T>
    void SaveData(const T& data, const std::string& name) {
        SaveText(_serializator.SerializeString(data), name);
    }

protected:
    JsonSerializator _serializator;
};

} // namespace Quarvel
