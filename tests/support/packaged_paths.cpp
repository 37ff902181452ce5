#include "tests/support/packaged_paths.h"

#include "design_data/storage/content_catalog.h"
#include "engine/scenes/assets.h"

namespace Tests {

std::set<std::string> PackagedPaths(const std::string& folder) {
    using Engine::Assets::Root;
    std::set<std::string> paths;
    for (const auto& file : std::filesystem::recursive_directory_iterator(Root() / folder)) {
        if (file.path().extension() != ".json") continue;
        std::filesystem::path path = file.path().lexically_relative(Root()).replace_extension();
        const std::filesystem::path place = path.parent_path();
        if (place != "Heroes/Each" && place != "Views/Hits/Each") {
            paths.insert(path);
            continue;
        }
        for (const auto& [name, id] : Quarvel::Packaged::Names().Of(Quarvel::EntityType::Hero))
            paths.insert(place.parent_path() / name / path.filename());
    }
    return paths;
}

void CopyContentToEdit(const std::filesystem::path& folder) {
    using Engine::Assets::Root;
    for (const char* part : {"Design", "Data", "Entities", "Texts", "static_data.json"})
        std::filesystem::copy(Root() / part, folder / part, std::filesystem::copy_options::recursive);
    for (const auto& part : std::filesystem::directory_iterator(Root()))
        if (part.is_directory() && !std::filesystem::exists(folder / part.path().filename()))
            std::filesystem::create_directory_symlink(part, folder / part.path().filename());
}

} // namespace Tests
