// All that a designer edits, and the files that it stands in.
#pragma once

#include "design_data/authoring/source.h"
#include "design_data/editor/name_uses.h"
#include "foundation/configs/level_storage.h"

namespace Quarvel {

/// Data/Levels.json with paths in place of its references, so that no level is loaded for editing it.
struct LevelTables {
    struct Entry {
        std::string PresetData;
        int Id = 0;
        GlobalPresetType Type{};
        std::string Name;
        FIELDS(Entry, PresetData, Id, Type, Name);
    };

    std::vector<CoreConfigLogicStorage::LevelData> SceneConfigs;
    std::vector<Entry> Presets, Globals, GlobalCustoms;
    std::vector<CoreConfigLogicStorage::DropdownData> TechNames;
    FIELDS(LevelTables, SceneConfigs, Presets, Globals, GlobalCustoms, TechNames);
};

struct DesignWorkspace {
    Design::Source Source;
    ContentCatalog Catalog;
    LevelTables Levels;
};

class IDesignStore {
public:
    virtual ~IDesignStore() = default;
    /// Throws when it can't be kept.
    virtual void Save(const DesignWorkspace& workspace) = 0;
};

class FileDesignStore final : public IDesignStore {
public:
    /// Throws for any mistake in the files: what wasn't read would be lost by saving.
    explicit FileDesignStore(std::filesystem::path root);

    /// Writes only the files that have changed, and none unless all can be. Other files follow a renamed
    /// entity; what they would look for in vain is refused, as is a design that can't be converted, and a
    /// change of files that somebody else has changed meanwhile. With the design its document changes, too.
    /// After a failure the workspace is again what the files hold.
    void Save(const DesignWorkspace& workspace) override;

    DesignWorkspace Workspace;

private:
    void Read();
    void Write(const DesignWorkspace& workspace);
    FileTexts ContentTexts(const DesignWorkspace& workspace) const;
    FileTexts ReadFiles() const;

    std::filesystem::path _root;
    JsonMembers _levels;
    FileTexts _saved; ///< the content as this writes it
    FileTexts _files; ///< as they stand
    ContentNames _names;
};

/// Makes the game's document of the design below the root. Logs each mistake of the design and of its
/// entities' content, and then changes nothing.
void ConvertDesign(const std::filesystem::path& root);

/// Counts the error lines that are logged while it lives.
class ErrorCount {
public:
    ErrorCount();
    ErrorCount(const ErrorCount&) = delete;
    ~ErrorCount();

    int Value = 0;

private:
    int _listener;
};

} // namespace Quarvel
