/*
 * Reads the content types, locales and entity files under a root into one catalog, writes them
 * back as texts by path, and checks entities against the slots of their kind. The packaged catalog
 * is loaded on first use of a root, together with the design names it needs, and its mistakes are
 * logged then. Later calls for that root get the same objects.
 */
#include "design_data/storage/content_catalog.h"

#include "design_data/authoring/source.h"
#include "design_data/storage/entity_files.h"
#include "engine/core/log.h"
#include "engine/scenes/assets.h"

namespace Quarvel {

ContentCatalog ContentCatalog::Read(const std::filesystem::path& root, const Design::NameTable& names) {
    ContentCatalog catalog;
    catalog.Types.Read(root);
    catalog.Locales.Read(root);
    // Entity files are read with the help of the types, so those have to be filled by now.
    catalog.Content = EntityFiles::Read(root, catalog.Types, names);
    return catalog;
}

FileTexts ContentCatalog::Write(const Design::NameTable& names) const {
    FileTexts files = EntityFiles::Write(Content, Types, names);
    Types.Write(files);
    Locales.Write(files);
    return files;
}

// Checks both ways: every item needs a slot in its kind's collection, and every slot needs its
// item unless it is additional. Entities whose kind is None are passed over.
std::vector<std::string> ContentCatalog::FindMistakes(const Design::NameTable& names) const {
    static const EntityCollectionsData none;
    std::vector<std::string> mistakes;
    for (const EntityContentData& entity : Content.Entities) {
        EntityType kind = names.KindOf(entity.EntityId);
        if (kind == EntityType::None) continue;
        auto found = std::ranges::find(Types.Collections, kind, &EntityCollectionsData::Type);
        // A kind without a collection is checked against an empty one, so each of its items is
        // reported. Both branches are lvalues, which lets the reference bind without a copy.
        const EntityCollectionsData& collection = found == Types.Collections.end() ? none : *found;
        for (ContentType type : AllContentTypes) {
            for (const ContentItem& item : entity.Items[type])
                if (!collection.Find(type, item.ContentId))
                    mistakes.push_back(
                        fmt::format("{0}, {1}: a {2} has no slot {3}; add \"{3}?\" to its list in {4}",
                                    item.File, entity.Name, Engine::EnumText(kind),
                                    Types.KeyText({type, item.ContentId}), Types.File));
            // An additional slot may lack its item, but an item that is there and not filled is
            // reported in either case. The message names the item's file, else the entity's, else
            // just "Entities".
            for (const ContentSlot& slot : collection.Slots[type])
                if (const ContentItem* item = entity.Find(type, slot.Type);
                    item ? !item->IsFilled() : !slot.IsAdditional)
                    mistakes.push_back(fmt::format("{0}: {1} needs \"{2}\"",
                                                   item && !item->File.empty() ? item->File
                                                   : entity.File.empty()       ? "Entities"
                                                                               : entity.File,
                                                   EntityText(entity.EntityId, names),
                                                   Types.KeyText({type, slot.Type})));
        }
    }
    return mistakes;
}

namespace {

struct Loaded {
    Design::NameTable Names;
    ContentCatalog Catalog;
};

const Loaded& LoadPackaged() {
    // Never destroyed, so references handed out stay valid even while statics are torn down. Map
    // nodes don't move either when another root is added.
    static auto& byRoot = *new std::map<std::string, Loaded>;
    const std::filesystem::path& root = Engine::Assets::Root();
    auto [entry, isNew] = byRoot.try_emplace(root.native());
    Loaded& loaded = entry->second;
    if (isNew) {
        // Names come before the catalog, which is read and checked with them. Without the source
        // folder they stay empty and loading goes on.
        if (std::filesystem::exists(Design::SourceFolder()))
            Engine::Log::Guard([&] { loaded.Names = Design::ReadNames(); });
        loaded.Catalog = ContentCatalog::Read(root, loaded.Names);
        // Mistakes are only logged; the catalog is handed out all the same.
        for (const std::string& mistake : loaded.Catalog.FindMistakes(loaded.Names))
            Engine::Log::Error("{0}", mistake);
    }
    return loaded;
}

} // namespace

const Design::NameTable& Packaged::Names() {
    return LoadPackaged().Names;
}

const ContentCatalog& Packaged::Catalog() {
    return LoadPackaged().Catalog;
}

} // namespace Quarvel
