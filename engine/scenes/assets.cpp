/*
 * Loads assets from JSON files below the root and keeps each under the file name that its path
 * asks for. Find() does the work: it looks among the known ones, else finds the file, makes the
 * item and fills it. Load() hands out even what is still being filled, LoadWhole() only what is
 * done. Read() fills a record of the caller and keeps nothing.
 */
#include "engine/scenes/assets.h"

#include "engine/core/log.h"
#include "engine/scenes/asset_files.h"
#include "engine/scenes/content_reader.h"

namespace Engine {

namespace {

struct Loaded {
    std::unique_ptr<Referable> Item;
    bool IsWhole = false;
};

/// By file. Never destroyed: static objects may hold assets until the very end.
std::map<std::string, Loaded>& All() {
    static auto& all = *new std::map<std::string, Loaded>;
    return all;
}

std::string FileOf(std::string_view path) {
    return (Assets::Root() / path).string() + ".json";
}

/// False when the file can't be read, which is reported.
bool ReadFile(const std::string& file, FunctionRef<void(ContentReader& reader)> make,
              const std::string& each = {}) {
    try {
        ContentReader reader(file, {}, each);
        make(reader);
        // Comes after make, which has stored the item by then: an asset that is loaded meanwhile
        // and leads back here finds it, instead of loading it without end.
        reader.Fill();
        return true;
    } catch (const std::exception& reason) {
        Log::Error("{0}: {1}", file, reason.what());
        return false;
    }
}

Loaded* Find(std::string_view path) {
    std::string file = FileOf(path), each;
    if (auto known = All().find(file); known != All().end()) return &known->second;
    std::string source = FileOfAsset(Assets::Root(), path);
    // Nothing is noted for a missing file, so a later call looks for it again.
    if (source.empty()) return nullptr;
    // For Heroes/Lynx/Body that is read from Heroes/Each/Body.json this is Lynx. The entry is
    // still kept under Lynx, so each folder gets an item of its own from the shared file.
    if (source != file) each = std::filesystem::path(path).parent_path().filename();
    // The reference stays good while further assets are loaded, because a map doesn't move its
    // entries.
    Loaded& loaded = All()[file];
    auto make = [&](ContentReader& reader) {
        loaded.Item = reader.Make();
        if (auto* asset = dynamic_cast<Asset*>(loaded.Item.get())) asset->Path = path;
    };
    ReadFile(source, make, each);
    if (auto* asset = dynamic_cast<Asset*>(loaded.Item.get())) asset->OnLoaded();
    // Set after a failure too. The entry stays with what was made until then, maybe nothing, and
    // the file isn't read again.
    loaded.IsWhole = true;
    return &loaded;
}

} // namespace

std::filesystem::path FileOfAsset(const std::filesystem::path& root, std::string_view path) {
    std::filesystem::path own = root / path, folder = own.parent_path();
    own += ".json";
    if (std::filesystem::exists(own)) return own;
    std::filesystem::path shared = folder.parent_path() / "Each" / own.filename();
    bool isInFolder = path.find('/') != path.npos;
    // A path without a folder would otherwise lead to an Each beside the root.
    return isInFolder && std::filesystem::exists(shared) ? shared : std::filesystem::path();
}

// Goes up from the folder of the program to the first that has a content folder, else takes the
// one in the working directory. Callers get a reference and can set another root; as files are
// known by their full names, assets are then loaded anew.
std::filesystem::path& Assets::Root() {
    static std::filesystem::path root = [] {
        std::error_code unknown;
        auto folder = std::filesystem::read_symlink("/proc/self/exe", unknown).parent_path();
        for (; folder.has_relative_path(); folder = folder.parent_path())
            if (std::filesystem::is_directory(folder / "content", unknown)) return folder / "content";
        return std::filesystem::path("content");
    }();
    return root;
}

void Assets::ThrowMissing(std::string_view path) {
    throw std::runtime_error(fmt::format("{0} is missing in {1}", path, Root().string()));
}

Referable* Assets::Load(std::string_view path) {
    Loaded* loaded = Find(path);
    return loaded ? loaded->Item.get() : nullptr;
}

Referable* Assets::LoadWhole(std::string_view path) {
    Loaded* loaded = Find(path);
    return loaded && loaded->IsWhole ? loaded->Item.get() : nullptr;
}

// Sorted, since the file system promises no order. A folder that doesn't exist makes the iterator
// throw.
std::vector<std::string> Assets::PathsIn(std::string_view folder) {
    std::vector<std::string> paths;
    for (const auto& file : std::filesystem::directory_iterator(Root() / folder))
        if (file.path().extension() == ".json")
            paths.push_back(fmt::format("{0}/{1}", folder, file.path().stem().string()));
    std::ranges::sort(paths);
    return paths;
}

// A missing file gives false without a report, one that can't be read is reported. Shared files in
// Each aren't looked for.
bool Assets::Read(std::string_view path, const Type& type, void* record) {
    std::string file = FileOf(path);
    return std::filesystem::exists(file) &&
           ReadFile(file, [&](ContentReader& reader) { reader.MakeRecord(type, record); });
}

} // namespace Engine
