// The texts of the interface, by key: all files of content/Texts.
#pragma once

#include <unordered_map>

#include "design_data/storage/authored_json.h"
#include "design_data/storage/content_records.h"

namespace Quarvel {

class ScriptableLocaleStorage {
public:
    struct ItemData {
        LocaleValues Values;
        std::string File = "Texts/Common.json";
    };

    /// Mistakes are logged. Of two texts with one key the first stays.
    void Read(const std::filesystem::path& root);
    void Write(FileTexts& files) const;

    std::unordered_map<std::string, std::string> GetLocales(LocaleType type) const;

    Engine::OrderedMap<std::string, ItemData> Items;
};

} // namespace Quarvel
