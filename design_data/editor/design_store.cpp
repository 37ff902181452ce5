/*
 * Loads the design, its content and the levels below a root folder, and writes edits back under a
 * lock on that folder. Two snapshots steer this: _files, the texts on disk, shows whether somebody
 * else has changed them, and _saved, the texts as this code writes them, shows what an edit has
 * changed. Write gathers all changes and checks them before a single call replaces the files, then
 * renews the snapshots. ConvertDesign uses the same checks, but logs mistakes and writes only the
 * game's document.
 */
#include "design_data/editor/design_store.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "design_data/authoring/converter.h"
#include "design_data/authoring/gaps.h"
#include "design_data/authoring/text/json_tree.h"
#include "design_data/editor/content_checks.h"
#include "design_data/runtime/root_static.h"
#include "engine/core/log.h"
#include "engine/core/text_files.h"

namespace Quarvel {

namespace {

namespace fs = std::filesystem;
namespace Json = Engine::Json;

constexpr const char *LevelsFile = "Data/Levels.json", *LevelsType = "CoreConfigLogicStorage",
                     *DocumentFile = "static_data.json";

/// Only what has changed is laid out anew.
std::string Merged(const fs::path& file, const std::string& before, const std::string& now) {
    const std::string text = AuthoredJson::ReadFile(file);
    // The three sources are the file as it stands, what was written for it before, and what is to
    // be written now. They hold views only, so text must be a variable that outlives them.
    const Design::SourceText sources[] = {{file.string(), text}, {"", before}, {"", now}};
    return KeepLayout(ParseJsonTree(sources[0]), ParseJsonTree(sources[1]), ParseJsonTree(sources[2])) + "\n";
}

Engine::JsonText ReadLevels(const fs::path& root) {
    const std::string text = AuthoredJson::ReadFile(root / LevelsFile);
    return Json::Read<std::map<std::string, Engine::JsonText>>(text).at(LevelsType);
}

/// Others who write to the folder wait while it lives.
class FolderLock {
public:
    explicit FolderLock(const fs::path& folder) : _file(open(folder.c_str(), O_RDONLY | O_CLOEXEC)) {
        // Waits until no one else holds the lock. It binds only those who lock the folder in the
        // same way, and ends when the descriptor is closed.
        flock(_file, LOCK_EX);
    }
    FolderLock(const FolderLock&) = delete;
    ~FolderLock() { close(_file); }

private:
    int _file;
};

} // namespace

FileDesignStore::FileDesignStore(fs::path root) : _root(std::move(root)) {
    Read();
}

void FileDesignStore::Read() {
    // Must stand before the reads, as it counts only what is logged while it lives.
    ErrorCount mistakes;
    // Taken before the parsing, so that a file which somebody changes in between differs from this
    // snapshot at the next Write and is refused there.
    _files = ReadFiles();
    Workspace.Source = Design::ReadSource(_root / "Design");
    Workspace.Catalog = ContentCatalog::Read(_root, Workspace.Source.Names);
    if (mistakes.Value > 0) throw std::runtime_error("the content has mistakes; mend them first");
    Engine::JsonText levels = ReadLevels(_root);
    _levels = Json::Read<JsonMembers>(levels.Text);
    Workspace.Levels = Json::Read<LevelTables>(levels.Text);
    // Needs both _levels and Workspace, which have to be filled by now.
    _saved = ContentTexts(Workspace);
    _names = ContentNames(Workspace.Catalog, Workspace.Source.Names);
}

FileTexts FileDesignStore::ReadFiles() const {
    FileTexts files;
    // These paths are relative to Design; with the folder before them, all keys are relative to
    // the root.
    for (auto& [file, text] : Design::ReadSourceFiles(_root / "Design"))
        files["Design" / file] = std::move(text);
    for (const char* folder : {"Data", "Entities", "Texts"})
        for (const std::string& file : AuthoredJson::FilesIn(_root, folder))
            files[file] = AuthoredJson::ReadFile(_root / file);
    return files;
}

FileTexts FileDesignStore::ContentTexts(const DesignWorkspace& workspace) const {
    JsonMembers levels, file;
    levels.Add("SceneConfigs", workspace.Levels.SceneConfigs);
    // Members that aren't edited as SceneConfigs or TechNames pass through just as they were read
    // and in their old order. TechNames goes last, and only if a group has names.
    for (const auto& member : _levels)
        if (member.first != "SceneConfigs" && member.first != "TechNames") levels.push_back(member);
    auto names = workspace.Levels.TechNames;
    std::erase_if(names, [](const auto& group) { return group.Names.empty(); });
    if (!names.empty()) levels.Add("TechNames", names);
    file.Add(LevelsType, levels);

    FileTexts texts = workspace.Catalog.Write(workspace.Source.Names);
    texts[LevelsFile] = AuthoredJson::LaidOut(file, 3);
    return texts;
}

void FileDesignStore::Save(const DesignWorkspace& workspace) {
    try {
        Write(workspace);
    } catch (...) {
        // Brings Workspace back to the state of the files before the first error goes on to the
        // caller.
        Read();
        throw;
    }
}

void FileDesignStore::Write(const DesignWorkspace& workspace) {
    FolderLock lock(_root);
    // Compared only under the lock, so that no other holder of it can write between this test and
    // the replacing of the files.
    if (ReadFiles() != _files)
        throw std::runtime_error(
            "somebody has changed the files meanwhile, so nothing is saved; do it again");
    const Design::NameTable& names = workspace.Source.Names;
    Design::StaticData document = Design::Convert(workspace.Source);
    FileTexts changed;
    for (auto& [file, text] :
         Design::RewriteSource(workspace.Source, Design::ReadSourceFiles(_root / "Design")))
        changed[_root / "Design" / file] = std::move(text);

    FileTexts texts = ContentTexts(workspace);
    // A file that was written before but gets no content now becomes an empty object; otherwise
    // its old content would stay on disk and be read again.
    for (const auto& [file, text] : _saved)
        texts.try_emplace(file, "{}\n");
    for (const auto& [file, text] : texts)
        if (!_saved.contains(file))
            changed[_root / file] = text;
        else if (_saved.at(file) != text)
            changed[_root / file] = Merged(_root / file, _saved.at(file), text);
    ContentNames now(workspace.Catalog, names);
    for (auto& [file, text] : FollowNames(_root, _saved, _names, now))
        changed[_root / file] = std::move(text);

    CheckLevels(_root, workspace);
    // A mistake in the levels throws above and stops the save. A gap only holds back the game's
    // document, while the sources are still written.
    std::vector<std::string> gaps = FindContentGaps(_root, workspace);
    std::ranges::move(Design::FindGaps(document, workspace.Source), std::back_inserter(gaps));
    // A hero is made in many steps.
    if (gaps.empty())
        changed[_root / DocumentFile] = Design::Serialize(document);
    else
        Engine::Log::Warning("The game keeps its old design until this one is whole:\n{0}",
                             fmt::join(gaps, "\n"));
    // No file is touched before this call. The snapshots must follow it, or the next Write would
    // take these changes for somebody else's.
    Engine::ReplaceFiles(changed);
    _saved = std::move(texts);
    _names = std::move(now);
    _files = ReadFiles();
}

void ConvertDesign(const fs::path& root) {
    FolderLock lock(root);
    ErrorCount errors;
    // Logs what a step throws and goes on, so that later steps can tell their mistakes too; errors
    // counts the logged lines.
    auto tell = [](auto step) {
        try {
            step();
        } catch (const std::exception& mistake) {
            Engine::Log::Error("{0}", mistake.what());
        }
    };
    std::string document;
    DesignWorkspace workspace;
    tell([&] {
        workspace.Source = Design::ReadSource(root / "Design");
        document = Design::Serialize(Design::ConvertWhole(workspace.Source));
    });
    try {
        // ReadSource may have thrown before Source was assigned, yet the checks below need the
        // names, so they are read by themselves.
        workspace.Source.Names = Design::ReadNames(root / "Design");
    } catch (const Design::SourceError&) {
        return; // It has been told.
    }
    workspace.Catalog = ContentCatalog::Read(root, workspace.Source.Names);
    tell([&] {
        workspace.Levels = Json::Read<LevelTables>(ReadLevels(root).Text);
        CheckLevels(root, workspace);
    });
    for (const std::string& mistake : FindContentGaps(root, workspace))
        Engine::Log::Error("{0}", mistake);
    // If the first step failed, document is still empty, but then an error has been counted and
    // nothing is written.
    if (errors.Value == 0) Engine::ReplaceFiles({{root / DocumentFile, document}});
}

ErrorCount::ErrorCount()
    : _listener(Engine::Log::AddListener([this](const Engine::Log::Line& line) {
          // The comparison adds 1 for a line that is neither plain nor a warning, and 0 for those
          // two.
          Value += line.Type != Engine::Log::Kind::Plain && line.Type != Engine::Log::Kind::Warning;
      })) {}

ErrorCount::~ErrorCount() {
    Engine::Log::RemoveListener(_listener);
}

} // namespace Quarvel
