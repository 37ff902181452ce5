// JSON files as people write them: keys in their order, a mistake reported where it stands, and one entry a
// line when a tool writes them back.
#pragma once

#include <filesystem>

#include "engine/json/json.h"

namespace Quarvel {

/// The members of an object, also those whose key has come before.
struct JsonMembers : std::vector<std::pair<std::string, Engine::JsonText>> {
    template<class T>
    void Add(std::string key, const T& value) {
        emplace_back(std::move(key), Engine::JsonText{Engine::Json::Write(value)});
    }
};

/// Texts by the paths of their files, from the content's root.
using FileTexts = std::map<std::filesystem::path, std::string>;

namespace AuthoredJson {

/// Throws when it can't be read.
std::string ReadFile(const std::filesystem::path& file);
/// The JSON files in and below a folder of the root, sorted, as paths from the root.
std::vector<std::string> FilesIn(const std::filesystem::path& root, const std::string& folder);

/// As Json::Read, but a key without a field is a mistake, and references lead to assets.
void Read(const Engine::JsonText& json, const Engine::Type& type, void* value);
template<class T>
T Read(const Engine::JsonText& json) {
    T value{};
    Read(json, Engine::TypeOf<T>, &value);
    return value;
}

/// What the body throws is logged as a mistake at the place.
void At(const std::string& place, Engine::FunctionRef<void()> body);
/// Calls the body for each member of the file's object, under At.
void EachMember(const std::filesystem::path& file,
                Engine::FunctionRef<void(const std::string& key, const Engine::JsonText& value)> body);

/// The text of a file. What is nested this deep, or fits its line, stays on one line.
std::string LaidOut(const JsonMembers& members, int depth);

} // namespace AuthoredJson
} // namespace Quarvel

template<>
struct Engine::Describe<Quarvel::JsonMembers> {
    static constexpr Type Make() {
        using Members = Quarvel::JsonMembers;
        Type type{.Shape = Shape::Map,
                  .Size = sizeof(Members),
                  .Key = &TypeOf<std::string>,
                  .Element = &TypeOf<JsonText>};
        type.Each = [](const void* holder, Type::Visitor visit) {
            for (const auto& [key, value] : *static_cast<const Members*>(holder))
                visit(&key, &value);
        };
        type.Clear = [](void* holder) { static_cast<Members*>(holder)->clear(); };
        type.Add = [](void* holder, Type::Filler fillKey, Type::Filler fillElement) {
            auto& [key, value] = static_cast<Members*>(holder)->emplace_back();
            fillKey(&key);
            fillElement(&value);
            return true;
        };
        return type;
    }
};
