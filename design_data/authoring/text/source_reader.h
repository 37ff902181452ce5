// One reading of the design's files. It keeps their trees and where each name stands, for writing them again.
#pragma once

#include "design_data/authoring/source.h"
#include "design_data/authoring/text/json_tree.h"
#include "design_data/authoring/text/phrase.h"
#include "design_data/authoring/text/vocabulary.h"

namespace Quarvel::Design {

/// The lists of the interface's names, each an object of names and ids.
inline constexpr std::string_view DropdownsFile = "Interface.jsonc";
inline constexpr std::array Dropdowns = {DropdownType::ControlId, DropdownType::WindowId,
                                         DropdownType::StateElementId};

/// "Heroes.jsonc" for the field HeroesStatic.
std::string FileOfSection(const Engine::Field& section);
/// Whether it holds the shared rules.
bool IsGraphSection(const Engine::Field& section);

class SourceReader {
public:
    enum class Read { All, OnlyNames };
    struct File {
        Vocabulary Words;
        JsonTree Tree;
        const Engine::Field* Section = nullptr;
    };

    /// Views into the texts are kept. Throws a SourceError with all mistakes, one a line; those in the
    /// records are looked for only when every file is whole.
    explicit SourceReader(const SourceFiles& files, Read what = Read::All);
    SourceReader(const SourceReader&) = delete;

    Source Result;
    std::deque<File> Files;

private:
    struct Declared {
        File* In;
        Phrase Body;                     // of a written rule
        const JsonTree* Nodes = nullptr; // or of a graph
    };

    void DeclareNames(File& file, const std::filesystem::path& path);
    void ReadRecords();
    void Declare(File& file, LinkKind kind, std::string_view name, int id);
    void DeclareDropdowns(File& file);
    void DeclareEntities(File& file);
    void DeclareRules(File& file);
    void DeclareGraphs(File& file);
    Graph& DeclareGraph(File& file, ControllerType language, std::string_view name, int id);
    void ReadGraph(const Declared& declared, Graph& graph);

    std::vector<Declared> _declared; // one for each of the result's graphs
    int _spareId = std::numeric_limits<int>::max();
};

} // namespace Quarvel::Design
