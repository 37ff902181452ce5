#include "engine/scenes/assets.h"

#include "engine/core/log.h"
#include "engine/scenes/content_reader.h"

namespace Engine {

namespace {

struct Loaded {
    std::unique_ptr<Referable> Item;
    bool IsWhole = false;
};

/// Never destroyed: static objects may hold assets until the very end.
std::map<std::string, Loaded, std::less<>>& All() {
    static auto& all = *new std::map<std::string, Loaded, std::less<>>;
    return all;
}

Loaded* Find(std::string_view path) {
    if (auto known = All().find(path); known != All().end()) return &known->second;
    std::filesystem::path file = Assets::Root() / (std::string(path) + ".json");
    if (!std::filesystem::exists(file)) return nullptr;
    Loaded& loaded = All()[std::string(path)];
    try {
        ContentReader reader(file);
        loaded.Item = reader.Make();
        if (auto* asset = dynamic_cast<Asset*>(loaded.Item.get())) asset->Path = path;
        reader.Fill();
    } catch (const std::exception& reason) {
        Log::Error("{0}: {1}", file.string(), reason.what());
    }
    loaded.IsWhole = true;
    return &loaded;
}

} // namespace

std::filesystem::path& Assets::Root() {
    static std::filesystem::path root = "content";
    return root;
}

Referable* Assets::Load(std::string_view path) {
    Loaded* loaded = Find(path);
    return loaded ? loaded->Item.get() : nullptr;
}

Referable* Assets::LoadWhole(std::string_view path) {
    Loaded* loaded = Find(path);
    return loaded && loaded->IsWhole ? loaded->Item.get() : nullptr;
}

} // namespace Engine
