// What is packaged with the program, by path: Assets::Load<CacheTable>("Data/CacheTable") reads
// content/Data/CacheTable.json. README.md describes the form of the files.
//
// An asset is loaded once and lives until the program ends; everybody shares it.
#pragma once

#include <filesystem>

#include "engine/scenes/scene_object.h"

namespace Engine {

/// The base of settings, presets and other records that content defines: a class with FIELDS, and
/// REGISTER_CONTENT in its .cpp.
class Asset : public Referable {
public:
    std::string Path;
    /// The last step of the path.
    std::string Name() const { return Path.substr(Path.rfind('/') + 1); }
    /// Once its file has been read: for what follows from the fields.
    virtual void OnLoaded() {}
};

namespace Assets {

/// The folder that all paths start from: at first the nearest "content" beside or above the program's file.
std::filesystem::path& Root();

/// An asset, or the root object of a template. Null when there is none of this path; one that can't be read
/// is reported too.
Referable* Load(std::string_view path);
/// T may be SceneObject, for templates; a component of a template's root object; an asset; or an interface.
template<class T>
T* Load(std::string_view path) {
    return As<T>(Load(path));
}

[[noreturn]] void ThrowMissing(std::string_view path);
/// For what can't be done without.
template<class T>
T& Require(std::string_view path) {
    if (T* asset = Load<T>(path)) return *asset;
    ThrowMissing(path);
}

/// The paths of what stands in a folder, but not further below, in alphabetical order.
std::vector<std::string> PathsIn(std::string_view folder);

bool Read(std::string_view path, const Type& type, void* record);
/// A plain record by value, for whoever changes it. Nothing when there is no such file.
template<class T>
std::optional<T> Read(std::string_view path) {
    std::optional<T> record(std::in_place);
    if (!Read(path, TypeOf<T>, &*record)) record.reset();
    return record;
}

/// For whoever copies it: null, too, while it is being read itself.
Referable* LoadWhole(std::string_view path);

} // namespace Assets

} // namespace Engine
