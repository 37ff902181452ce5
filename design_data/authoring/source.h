// The design as it is authored: the files of content/Design, with names in place of numbers. README.md
// describes them.
#pragma once

#include <filesystem>

#include "design_data/authoring/graph.h"
#include "design_data/authoring/names.h"
#include "design_data/authoring/source_error.h"
#include "design_data/records/static_data.h"

namespace Quarvel::Design {

struct Source {
    /// Null when there is none.
    const Graph* FindGraph(ControllerType type, int id) const;

    StaticData Data; // its shared rules stay empty: they are made from the graphs
    NameTable Names; // of entities, graphs, and the interface's controls, windows and state elements
    std::vector<Graph> Graphs;
};

/// The packaged one, content/Design.
std::filesystem::path SourceFolder();

/// The texts of a folder's files, by their paths within it.
using SourceFiles = std::map<std::filesystem::path, std::string>;
SourceFiles ReadSourceFiles(const std::filesystem::path& folder);

/// Throws a SourceError that lists the mistakes, one a line.
Source ReadSource(const SourceFiles& files);
Source ReadSource(const std::filesystem::path& folder = SourceFolder());
/// Reads no more than the names.
NameTable ReadNames(const std::filesystem::path& folder = SourceFolder());

/// The new texts of those files that have to change, so that they say what `source` does. What has stayed the
/// same keeps its spelling and its comments. Graphs are written by hand: in them only names change. Throws
/// when the new texts couldn't be read, as with a link to a removed entity.
SourceFiles RewriteSource(const Source& source, const SourceFiles& files);

} // namespace Quarvel::Design
