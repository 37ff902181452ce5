// Records as JSON text or as its UTF-8 bytes, with the choice of leaving defaults out made once.
#pragma once

#include <cstdint>
#include <span>

#include "engine/json/json.h"

namespace Quarvel {

class JsonSerializator {
public:
    explicit JsonSerializator(Engine::Json::Defaults defaults) : _settings(defaults) {}

    template<class T>
    std::string SerializeString(const T& value) const {
        return Engine::Json::Write(value, _settings);
    }
    template<class T>
    std::vector<std::uint8_t> SerializeByte(const T& value) const {
        std::string text = SerializeString(value);
        return {text.begin(), text.end()};
    }

    template<class T>
    T Deserialize(std::string_view text) const {
        return Engine::Json::Read<T>(text);
    }
    template<class T>
    T Deserialize(std::span<const std::uint8_t> bytes) const {
        return Deserialize<T>(std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
    }

private:
    Engine::Json::Defaults _settings;
};

} // namespace Quarvel
