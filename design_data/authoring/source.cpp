/*
 * Turns a folder of design files into a Source, and a changed Source into new texts.
 * ReadSourceFiles loads the texts, and SourceReader makes the whole Source or only its names from
 * them. RewriteSource just returns the changed texts; to store them is up to the caller.
 */
#include "design_data/authoring/source.h"

#include "design_data/authoring/text/source_writer.h"
#include "engine/core/text_files.h"
#include "engine/scenes/assets.h"

namespace Quarvel::Design {

namespace fs = std::filesystem;

const Graph* Source::FindGraph(ControllerType type, int id) const {
    auto graph = std::ranges::find_if(
        Graphs, [&](const Graph& other) { return other.Type == type && other.Id == id; });
    return graph == Graphs.end() ? nullptr : &*graph;
}

fs::path SourceFolder() {
    return Engine::Assets::Root() / "Design";
}

SourceFiles ReadSourceFiles(const fs::path& folder) {
    if (!fs::is_directory(folder))
        throw SourceError(fmt::format("{0}: there is no such folder", folder.string()));
    SourceFiles files;
    for (const fs::path& path : fs::recursive_directory_iterator(folder)) {
        // Other files, such as a README.md, are passed over.
        if (path.extension() != ".jsonc" && path.extension() != ".rules") continue;
        auto text = Engine::ReadText(path);
        if (!text) throw SourceError(fmt::format("{0}: it can't be read", path.string()));
        files[path.lexically_relative(folder)] = *std::move(text);
    }
    return files;
}

Source ReadSource(const SourceFiles& files) {
    return std::move(SourceReader(files).Result);
}

Source ReadSource(const fs::path& folder) {
    return ReadSource(ReadSourceFiles(folder));
}

NameTable ReadNames(const fs::path& folder) {
    SourceFiles files = ReadSourceFiles(folder);
    return std::move(SourceReader(files, SourceReader::Read::OnlyNames).Result.Names);
}

SourceFiles RewriteSource(const Source& source, const SourceFiles& files) {
    SourceFiles changed = ChangedFiles(SourceReader(files), source);
    SourceFiles all = changed;
    // insert leaves entries alone that are there already, so a new text wins over the old one with
    // the same path.
    all.insert(files.begin(), files.end());
    // Called only for what it throws: texts that can't be read back are not returned.
    ReadSource(all);
    return changed;
}

} // namespace Quarvel::Design
