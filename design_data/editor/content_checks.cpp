/*
 * Tests content values by reading them into the types they must fit, and compares the levels'
 * scenes with the scene files and the table of levels. CheckValue and CheckScene throw at the
 * first mistake. CheckLevels and FindContentGaps call them in loops and catch what they throw, so
 * that one run gathers many mistakes; the first hands its list to Design::Refuse, the second
 * returns it.
 */
#include "design_data/editor/content_checks.h"

#include "design_data/storage/entity_files.h"
#include "engine/graphics/gradient.h"
#include "engine/scenes/asset_files.h"
#include "engine/scenes/names.h"
#include "engine/ui/figure.h"

namespace Quarvel {

using Engine::EnumText;
using Engine::JsonText;

void CheckValue(const std::filesystem::path& root, ContentType type, const JsonText& value) {
    auto named = [&] { return JsonText{Engine::ReplaceNames(value.Text)}; };
    ContentItem item{.Value = value};
    // A locale is judged by its texts, so they must be read before IsFilled is asked; a value that
    // can't be read throws here already.
    if (type == ContentType::Locale) item = {.Values = AuthoredJson::Read<LocaleValues>(value)};
    if (!item.IsFilled()) throw std::invalid_argument("nothing would be seen of " + value.Text);
    if (type == ContentType::Locale) return;
    // The values themselves are not kept: reading them is the test, and the reader's exception is
    // the answer. A sprite is told by its text: [ begins a list of layers, { a single layer, and
    // without any slash it is a glyph. What is left must be the path of an asset file.
    if (type == ContentType::Color) {
        AuthoredJson::Read<Engine::Color>(named());
    } else if (type == ContentType::Gradient) {
        AuthoredJson::Read<Engine::Gradient>(named());
    } else if (type == ContentType::Sprite && value.Text.starts_with('[')) {
        AuthoredJson::Read<std::vector<Engine::Ui::SpriteLayer>>(named());
    } else if (type == ContentType::Sprite && value.Text.starts_with('{')) {
        AuthoredJson::Read<Engine::Ui::SpriteLayer>(named());
    } else if (type == ContentType::Sprite && value.Text.find('/') == std::string::npos) {
        AuthoredJson::Read<Engine::Ui::Glyph>(named());
    } else if (auto path = AuthoredJson::Read<std::string>(value); Engine::FileOfAsset(root, path).empty()) {
        throw std::invalid_argument(fmt::format("there is no {0} {1}", EnumText(type), path));
    }
}

void CheckScene(const std::filesystem::path& root, const std::string& name) {
    std::vector<std::string> files = AuthoredJson::FilesIn(root, "Scenes");
    std::vector<std::string_view> scenes;
    // "Scenes/Arena.json" has 17 characters, so 5 are taken from the 7th on: "Arena". The views
    // point into files, which must stay unchanged while they are used.
    for (std::string_view file : files)
        scenes.push_back(file.substr(7, file.size() - 12)); // without Scenes/ and .json
    if (std::ranges::count(scenes, name) == 0)
        throw std::invalid_argument(
            fmt::format("there is no scene {0}{1}", name, Design::Suggestion(name, scenes)));
}

void CheckLevels(const std::filesystem::path& root, const DesignWorkspace& workspace) {
    std::vector<std::string> mistakes;
    for (const auto& [id, level] : workspace.Source.Data.MatchStatic.LevelCollection) {
        if (level.LevelName.empty()) continue; // which is a gap
        const auto& scenes = workspace.Levels.SceneConfigs;
        // A level missing from the table is only refused after CheckScene, so a missing scene is
        // the mistake that gets told first.
        auto scene = std::ranges::find(scenes, id, &CoreConfigLogicStorage::LevelData::Id);
        try {
            CheckScene(root, level.LevelName);
            if (scene == scenes.end() || scene->LevelName != level.LevelName)
                throw std::runtime_error("Data/Levels.json doesn't give it that scene");
        } catch (const std::exception& mistake) {
            mistakes.push_back(fmt::format("Match.jsonc: level_collection.{0}: {1}",
                                           workspace.Source.Names.NameOf(EntityType::Level, id),
                                           mistake.what()));
        }
    }
    Design::Refuse(mistakes);
}

std::vector<std::string> FindContentGaps(const std::filesystem::path& root,
                                         const DesignWorkspace& workspace) {
    const ContentCatalog& catalog = workspace.Catalog;
    std::vector<std::string> gaps = catalog.FindMistakes(workspace.Source.Names);
    for (const EntityContentData* owner : catalog.Content.Owners())
        for (ContentType type : AllContentTypes)
            for (const ContentItem& item : owner->Items[type]) {
                // CheckValue throws for an item that isn't filled, so such items are passed over
                // here.
                if (type == ContentType::Locale || !item.IsFilled()) continue;
                try {
                    CheckValue(root, type, item.Value);
                } catch (const std::exception& mistake) {
                    gaps.push_back(fmt::format("{0}, {1}, {2}: {3}", item.File, owner->Name,
                                               catalog.Types.KeyText({type, item.ContentId}),
                                               mistake.what()));
                }
            }
    return gaps;
}

} // namespace Quarvel
