#include "design_data/editor/design_store.h"

#include "design_data/authoring/converter.h"
#include "design_data/authoring/gaps.h"
#include "design_data/authoring/text/json_tree.h"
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

} // namespace

FileDesignStore::FileDesignStore(fs::path root) : _root(std::move(root)) {
    Read();
}

void FileDesignStore::Read() {
    ErrorCount mistakes;
    Workspace.Source = Design::ReadSource(_root / "Design");
    Workspace.Catalog = ContentCatalog::Read(_root, Workspace.Source.Names);
    if (mistakes.Value > 0) throw std::runtime_error("the content has mistakes; mend them first");
    auto file =
        Json::Read<std::map<std::string, Engine::JsonText>>(AuthoredJson::ReadFile(_root / LevelsFile));
    _levels = Json::Read<JsonMembers>(file.at(LevelsType).Text);
    Workspace.Levels = Json::Read<LevelTables>(file.at(LevelsType).Text);
    _saved = ContentTexts(Workspace);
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
    FileTexts changed = Design::RewriteSource(workspace.Source, _root / "Design");
    bool isDesignChanged = !changed.empty();
    std::vector<std::string> gaps;
    if (isDesignChanged) gaps = Design::FindGaps(Design::Convert(workspace.Source), workspace.Source.Names);
    FileTexts texts = ContentTexts(workspace);
    for (const auto& [file, text] : _saved)
        texts.try_emplace(file, "{}\n");
    for (const auto& [file, text] : texts)
        if (!_saved.contains(file))
            changed[_root / file] = text;
        else if (_saved.at(file) != text)
            changed[_root / file] = Merged(_root / file, _saved.at(file), text);
    Engine::ReplaceFiles(changed);
    _saved = std::move(texts);
    // A hero is made in many steps.
    if (!gaps.empty())
        Engine::Log::Warning("The game keeps its old design until this one is whole:\n{0}",
                             fmt::join(gaps, "\n"));
    else if (isDesignChanged)
        Design::ConvertToFile(_root / "Design", _root / "static_data.json");
}

ErrorCount::ErrorCount()
    : _listener(Engine::Log::AddListener([this](const Engine::Log::Line& line) {
          Value += line.Type != Engine::Log::Kind::Plain && line.Type != Engine::Log::Kind::Warning;
      })) {}

ErrorCount::~ErrorCount() {
    Engine::Log::RemoveListener(_listener);
}

} // namespace Quarvel
