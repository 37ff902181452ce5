/*
 * Gathers the texts of all files in one folder into a single map by key, and remembers the file of
 * each. Write uses that to sort the texts back into their files.
 */
#include "design_data/storage/locale_storage.h"

#include <fmt/format.h>

namespace Quarvel {

void ScriptableLocaleStorage::Read(const std::filesystem::path& root) {
    for (const std::string& file : AuthoredJson::FilesIn(root, "Texts")) {
        AuthoredJson::EachMember(root / file, [&](const std::string& key, const Engine::JsonText& json) {
            auto values = AuthoredJson::Read<LocaleValues>(json);
            // Keys must be unique across all files, not just within one. Throwing before the
            // assignment below is what lets the first text stay.
            if (Items.contains(key))
                throw std::runtime_error(fmt::format("Error {0} value 1 = {1} value 2 = {2}", key,
                                                     Items[key].Values.Texts[0], values.Texts[0]));
            Items[key] = {std::move(values), file};
        });
    }
}

void ScriptableLocaleStorage::Write(FileTexts& files) const {
    std::map<std::string, JsonMembers> byFile;
    for (const auto& [key, item] : Items)
        byFile[item.File].Add(key, item.Values);
    // Files are found through their items, so one whose texts were all removed gets no new text
    // here.
    for (const auto& [file, members] : byFile)
        files[file] = AuthoredJson::LaidOut(members, 1);
}

std::unordered_map<std::string, std::string> ScriptableLocaleStorage::GetLocales(LocaleType type) const {
    std::unordered_map<std::string, std::string> texts;
    for (const auto& [key, item] : Items)
        texts.emplace(key, item.Values.Shown(type));
    return texts;
}

} // namespace Quarvel
