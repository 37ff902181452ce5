#include "design_data/editor/design_store.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "design_data/authoring/converter.h"
#include "design_data/authoring/gaps.h"
#include "design_data/authoring/text/json_tree.h"
#include "design_data/runtime/root_static.h"
#include "engine/core/log.h"
#include "engine/core/text_files.h"

namespace Quarvel {

namespace {

namespace fs = std::filesystem;
namespace Json = Engine::Json;

constexpr const char *LevelsFile = "Data/Levels.json", *LevelsType = "CoreConfigLogicStorage";

/// Only what has changed is laid out anew.
std::string Merged(const fs::path& file, const std::string& before, const std::string& now) {
    const std::string text = AuthoredJson::ReadFile(file);
    const Design::SourceText sources[] = {{file.string(), text}, {"", before}, {"", now}};
    return KeepLayout(ParseJsonTree(sources[0]), ParseJsonTree(sources[1]), ParseJsonTree(sources[2])) + "\n";
}

/// Others who write to the folder wait while it lives.
class FolderLock {
public:
    explicit FolderLock(const fs::path& folder) : _file(open(folder.c_str(), O_RDONLY | O_CLOEXEC)) {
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
    ErrorCount mistakes;
    _files = ReadFiles();
    Workspace.Source = Design::ReadSource(_root / "Design");
    Workspace.Catalog = ContentCatalog::Read(_root, Workspace.Source.Names);
    if (mistakes.Value > 0) throw std::runtime_error("the content has mistakes; mend them first");
    auto file =
        Json::Read<std::map<std::string, Engine::JsonText>>(AuthoredJson::ReadFile(_root / LevelsFile));
    _levels = Json::Read<JsonMembers>(file.at(LevelsType).Text);
    Workspace.Levels = Json::Read<LevelTables>(file.at(LevelsType).Text);
    _saved = ContentTexts(Workspace);
    _names = ContentNames(Workspace.Catalog, Workspace.Source.Names);
}

FileTexts FileDesignStore::ReadFiles() const {
    FileTexts files;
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
        Read();
        throw;
    }
}

void FileDesignStore::Write(const DesignWorkspace& workspace) {
    FolderLock lock(_root);
    if (ReadFiles() != _files)
        throw std::runtime_error(
            "somebody has changed the files meanwhile, so nothing is saved; do it again");
    const Design::NameTable& names = workspace.Source.Names;
    FileTexts changed = Design::RewriteSource(workspace.Source, _root / "Design");
    bool isDesignChanged = !changed.empty();
    std::vector<std::string> gaps;
    if (isDesignChanged) {
        gaps = workspace.Catalog.FindMistakes(names);
        std::ranges::move(Design::FindGaps(Design::Convert(workspace.Source), names),
                          std::back_inserter(gaps));
    }
    FileTexts texts = ContentTexts(workspace);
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
    Engine::ReplaceFiles(changed);
    _saved = std::move(texts);
    _names = std::move(now);
    _files = ReadFiles();
    // A hero is made in many steps.
    if (!gaps.empty())
        Engine::Log::Warning("The game keeps its old design until this one is whole:\n{0}",
                             fmt::join(gaps, "\n"));
    else if (isDesignChanged)
        Design::ConvertToFile(_root / "Design", _root / "static_data.json");
}

void ConvertDesign(const fs::path& root) {
    FolderLock lock(root);
    ErrorCount errors;
    auto tell = [](auto step) {
        try {
            step();
        } catch (const std::exception& mistake) {
            Engine::Log::Error("{0}", mistake.what());
        }
    };
    std::string document;
    tell([&] { document = Design::Serialize(Design::ConvertWhole(Design::ReadSource(root / "Design"))); });
    Design::NameTable names;
    try {
        names = Design::ReadNames(root / "Design");
    } catch (const Design::SourceError&) {
        return; // It has been told.
    }
    for (const std::string& mistake : ContentCatalog::Read(root, names).FindMistakes(names))
        Engine::Log::Error("{0}", mistake);
    if (errors.Value == 0) Engine::ReplaceFiles({{root / "static_data.json", document}});
}

ErrorCount::ErrorCount()
    : _listener(Engine::Log::AddListener([this](const Engine::Log::Line& line) {
          Value += line.Type != Engine::Log::Kind::Plain && line.Type != Engine::Log::Kind::Warning;
      })) {}

ErrorCount::~ErrorCount() {
    Engine::Log::RemoveListener(_listener);
}

} // namespace Quarvel
