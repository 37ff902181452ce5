/*
 * Makes, copies, renames and removes the entities of a workspace, and edits its locales, dropdowns
 * and level names. One id ties together an entity's record, name, content, order and scene, so
 * adding and removing must touch each of these stores. New ids come from a single counter that the
 * constructor sets to the highest id it finds. Edits change the workspace in memory and ask for a
 * save; Commit later hands the whole workspace to the store. Refusals are mostly logged and come
 * back as 0, -1 or an unchanged workspace.
 */
#include "design_data/editor/editor_data_processor.h"

#include "design_data/authoring/normalise.h"
#include "design_data/editor/content_provider.h"
#include "design_data/editor/save_post_processes.h"
#include "design_data/storage/entity_files.h"
#include "engine/core/log.h"
#include "engine/random/random.h"

namespace Quarvel {

namespace {

namespace Log = Engine::Log;

/// Never behind the last one, unless there is none.
std::size_t RandomPlace(std::size_t count) {
    return count == 0 ? 0 : Engine::Random::Range(0, static_cast<int>(count));
}

bool IsNewName(const NameIds& names, const std::string& name) {
    if (names.contains(name)) Log::Error("Name = {0} already exist", name);
    return !names.contains(name);
}

/// What the body throws is told in its words alone.
bool Try(Engine::FunctionRef<void()> body) {
    // Nothing is rolled back: what the body changed before it threw stays changed. A body should
    // therefore do its lookups and tests before its first change.
    try {
        body();
        return true;
    } catch (const std::exception& mistake) {
        Log::Error("{0}", mistake.what());
    }
    return false;
}

/// Links show that word for none.
bool IsEntityName(const std::string& name) {
    if (name == "Empty") Log::Error("No entity can be called Empty");
    return name != "Empty";
}

} // namespace

EditorDataProcessor::EditorDataProcessor(DesignWorkspace& workspace, IDesignStore* store)
    : Workspace(workspace), _store(store) {
    // Content owners, content definitions, dropdown entries and level names draw on the same
    // counter, so each of them raises it. A source left out here could have its ids given out
    // again.
    auto note = [this](int id) { _lastCurrent = std::max<std::int64_t>(_lastCurrent, id); };
    for (const EntityContentData* owner : Content.Owners())
        note(owner->EntityId);
    for (ContentType type : AllContentTypes)
        for (const ContentDefinition& definition : EntityTypes.Definitions[type])
            note(definition.Type);
    for (auto [type, name] : DescribeEnum(DropdownType{}).Names)
        for (const auto& entry : Names.Of(static_cast<DropdownType>(type)))
            note(entry.second);
    for (const auto& group : Workspace.Levels.TechNames)
        for (const auto& entry : group.Names)
            note(entry.Id);
}

int EditorDataProcessor::GenerateId() {
    // Takes the clock's distance from NullTime, or one past the last id when that is higher. With
    // the last id at 100 and the clock at 500 it gives 500, and a second call in the same second
    // gives 501.
    _lastCurrent = std::max<std::int64_t>(std::time(nullptr) - NullTime, _lastCurrent + 1);
    Log::Plain("Generate id = {0}", _lastCurrent);
    return static_cast<int>(_lastCurrent);
}

EntityType EditorDataProcessor::KindOf(int id) const {
    EntityType type = Names.KindOf(id);
    if (type == EntityType::None) Log::Error("No entity id = {0}", id);
    return type;
}

Design::AnyRecord EditorDataProcessor::GetEntityForIndex(int id) {
    const Design::Collection* collection = Design::CollectionOf(KindOf(id));
    return collection ? Design::AnyRecord{&collection->Element(), collection->Find(Root, id)}
                      : Design::AnyRecord{};
}

EntityContentData* EditorDataProcessor::GetContentEntity(int id) {
    EntityContentData* content = Content.GetEntity(id);
    if (!content) Log::Error("No content entity id = {0}", id);
    return content;
}

OrderMetaData& EditorDataProcessor::GetOrder(int id) {
    auto& orders = EntityTypes.Orders;
    // Asking for an order can add one, at a random place in the list. The insertion moves other
    // entries, so don't keep the returned reference across a call for another id.
    auto found = std::ranges::find(orders, id, &OrderMetaData::Id);
    return found != orders.end() ? *found : *orders.insert(orders.begin() + RandomPlace(orders.size()), {id});
}

std::vector<int> EditorDataProcessor::GetOrderedEntities(EntityType type) {
    const Design::Collection* collection = Design::CollectionOf(type);
    std::vector<int> ids = collection ? collection->Ids(Root) : std::vector<int>();
    // The order is taken by value, since GetOrder may insert entries while the sort runs. Entities
    // of equal order stay as the collection lists them.
    std::ranges::stable_sort(ids, {}, [this](int id) { return GetOrder(id).Order; });
    return ids;
}

bool EditorDataProcessor::CanAdd(EntityType type, const std::string& name) const {
    // The cheap tests come first. CheckNew throws its reason, which Try logs and turns into false;
    // a missing store gives false without a word.
    return _store && Design::CollectionOf(type) && IsEntityName(name) &&
           Try([&] { Names.CheckNew(type, name); });
}

int EditorDataProcessor::AddEntity(EntityType type, const std::string& name, int id) {
    if (!CanAdd(type, name)) return 0;
    if (id == 0) id = GenerateId();
    // The name must be known before the steps below, as both KindOf and EntityText read it from
    // Names.
    Names.Add(type, name, id);
    const Design::Collection* collection = Design::CollectionOf(type);
    std::vector<int> ids = collection->Ids(Root); // in ascending order
    // Keeps the ids ascending: 30 added to 10, 20 and 40 goes in at place 2.
    collection->Add(Root, id, std::ranges::lower_bound(ids, id) - ids.begin());
    EntityContentData& content = Content.Entities.emplace_back(id, name);
    // Its items go where those of its kind are.
    for (const EntityContentData& other : Content.Entities)
        if (content.File.empty() && Names.KindOf(other.EntityId) == type) content.File = other.File;
    Content.Inherit(content, EntityText(id, Names));
    for (ContentType kind : AllContentTypes)
        ContentProvider(*this, kind).AddEntity(EntityTypes.FindCollection(type), content);
    Save();
    return id;
}

int EditorDataProcessor::CopyEntity(int sourceId, int id) {
    if (!CanCopy(sourceId)) return 0;
    std::string name = NameOf(sourceId) + "_Copy";
    // A second copy of Boss is called Boss_Copy2 and a third Boss_Copy3, because Boss_Copy is
    // taken.
    for (int i = 2; Names.IdOf(KindOf(sourceId), name); i++)
        name = fmt::format("{0}_Copy{1}", NameOf(sourceId), i);
    id = AddEntity(KindOf(sourceId), name, id);
    Design::AnyRecord copy = GetEntityForIndex(id);
    Engine::CopyValue(*copy.Type, GetEntityForIndex(sourceId).Value, copy.Value, [](const auto&, void*) {});
    // The copied value brought the source's id along, so a record that has an id field gets its
    // own back. Such a field has to be an int.
    if (const Engine::Field* field = copy.Type->Record().Find("id"))
        *static_cast<int*>(field->In(copy.Value)) = id;
    if (const EntityContentData* source = Content.GetEntity(sourceId)) {
        // Replaces the items and params that AddEntity gave the copy. Its file stays the one
        // chosen there.
        Content.GetEntity(id)->Items = source->Items;
        Content.GetEntity(id)->Params = source->Params;
    }
    auto& scenes = Workspace.Levels.SceneConfigs;
    if (auto scene = std::ranges::find(scenes, sourceId, &CoreConfigLogicStorage::LevelData::Id);
        scene != scenes.end())
        scenes.push_back({scene->LevelName, scene->PresetConfigId, id});
    // Its lines are its own.
    if (KindOf(id) == EntityType::Dialog) {
        // Until here the list names the source's slides, and an edit to one would show in both
        // dialogs. A slide is no dialog, so the recursion ends after one level.
        for (int& slide : Root.DialogStatic.Dialogs.at(id).Slides)
            slide = CopyEntity(slide);
        SaveObject(id);
    }
    return id;
}

void EditorDataProcessor::RenameEntity(const std::string& newName, int id) {
    if (!_store || KindOf(id) == EntityType::None || !IsEntityName(newName)) return;
    // A name that Names won't take throws, and the return keeps the content's own copy of the name
    // in step with it.
    if (!Try([&] { Names.Rename(KindOf(id), id, newName); })) return;
    if (EntityContentData* content = Content.GetEntity(id)) content->Name = newName;
    Save();
}

void EditorDataProcessor::RemoveEntity(int id) {
    // The kind is read up front, because it can't be looked up once Names has dropped the id.
    EntityType type = _store ? KindOf(id) : EntityType::None;
    if (type == EntityType::None) return;
    Design::CollectionOf(type)->Remove(Root, id);
    Names.Remove(type, id);
    std::erase_if(Content.Entities, [id](const auto& content) { return content.EntityId == id; });
    std::erase_if(EntityTypes.Orders, [id](const auto& order) { return order.Id == id; });
    std::erase_if(Workspace.Levels.SceneConfigs, [id](const auto& level) { return level.Id == id; });
    // Perk lists hold bare ids, so they are swept by hand; the id of another kind finds nothing
    // there.
    for (auto& group : Content.Params.PerkValues)
        std::erase(group.Perks, id);
    Save();
}

void EditorDataProcessor::SaveObject(int id) {
    EntityType type = KindOf(id);
    if (!_store || type == EntityType::None) return;
    // These steps may change the records, so they run before the save is asked. For other kinds
    // this is the same as Save.
    if (type == EntityType::Quest) QuestSavePostProcess(*this, id);
    if (type == EntityType::Task) TaskSavePostProcess(*this, id);
    if (type == EntityType::Dialog) DialogSlidePostProcess(*this, id);
    Save();
}

void EditorDataProcessor::Commit() {
    // However many edits asked, one Commit writes once. The ask is cleared by the same test, so a
    // second Commit with no new ask writes nothing.
    if (!std::exchange(_isSaveAsked, false) || !_store) return;
    Design::DropForeignFields(Root); // files can't say them
    _store->Save(Workspace);
}

int EditorDataProcessor::SetScene(const std::string& sceneName) {
    if (int known = Names.IdOf(EntityType::Level, sceneName)) return known;
    int id = AddEntity(EntityType::Level, sceneName);
    if (id == 0) {
        Log::Error("No level can be made for the scene {0}", sceneName);
        return 0;
    }
    // The scene's name is kept twice, in the scene list and in the level's record, and both have
    // to agree.
    Workspace.Levels.SceneConfigs.push_back({.LevelName = sceneName, .Id = id});
    Root.MatchStatic.LevelCollection.at(id).LevelName = sceneName;
    return id;
}

NameIds EditorDataProcessor::GetDefaults(ContentType type) const {
    NameIds names;
    // Keyed by name, so of two definitions with the same name the later one wins.
    for (const ContentDefinition& definition : EntityTypes.Definitions[type])
        names[definition.Name] = definition.Type;
    return names;
}

NameIds EditorDataProcessor::GetCosmeticsItems(CosmeticsItemType type, int contextId) {
    NameIds names;
    // A contextId of 0 takes the items of every hero.
    for (const auto& [id, item] : Root.CosmeticsStatic.Cosmetics)
        if (item.Type == type && (contextId == 0 || item.Hero == contextId)) names[NameOf(id)] = id;
    return names;
}

int EditorDataProcessor::GetAbilityId(int heroId, int slotId) {
    if (const Design::Hero* hero = Root.HeroesStatic.HeroCollection.Find(heroId)) {
        // The first match in the hero's own order wins. An unknown hero and an empty slot both
        // give 0.
        for (int id : hero->Abilities)
            if (Root.HeroesStatic.AbilityCollection.at(id).SlotId == slotId) return id;
    }
    return 0;
}

void EditorDataProcessor::SetPerk(int perkId, int heroId, int abilityId, int oldAbilityId) {
    // All three lookups come before the first change, so an unknown perk or ability leaves
    // everything as it was.
    Try([&] {
        auto& abilities = Root.HeroesStatic.AbilityCollection;
        Design::Perk& perk = Root.PerksStatic.PerkCollection.at(perkId);
        Design::Ability& ability = abilities.at(abilityId);
        if (oldAbilityId != 0) {
            auto& old = abilities.at(oldAbilityId).PerkIds;
            // Done before the push below, so passing the same ability as old and new leaves no
            // duplicate: moving 2 in 1, 2, 3 gives 1, 3, 2. An oldAbilityId of 0 means there is
            // nothing to take it from.
            if (auto place = std::ranges::find(old, perkId); place != old.end()) old.erase(place);
        }
        ability.PerkIds.push_back(perkId);
        perk.HeroId = heroId;
        perk.SlotId = ability.SlotId;
        Save();
    });
}

std::vector<std::string> EditorDataProcessor::GetLocales() {
    std::vector<std::string> keys;
    for (const auto& [key, item] : Workspace.Catalog.Locales.Items)
        keys.push_back(key);
    return keys;
}

void EditorDataProcessor::AddLocale(const std::string& newKey, const std::string& newValue) {
    auto& items = Workspace.Catalog.Locales.Items;
    if (items.contains(newKey)) return Log::Error("There is an locale with the key [{0}]", newKey);
    // Only the English source is filled in. The test above keeps an existing text from being
    // overwritten.
    items[newKey].Values[LocaleType::SourceEn] = newValue;
    Save();
}

void EditorDataProcessor::RemoveLocale(const std::string& key) {
    auto& items = Workspace.Catalog.Locales.Items;
    // These views point into the keys of the catalog. They are used only when nothing was erased,
    // so the keys are still there.
    std::vector<std::string_view> known;
    for (const auto& text : items)
        known.push_back(text.first);
    if (items.erase(key) == 0)
        return Log::Error("There is no text {0}{1}", key, Design::Suggestion(key, known));
    Save();
}

int EditorDataProcessor::AddDropdown(DropdownType dropdownType, const std::string& newKey) {
    // Failure is -1 here and in AddLevelNameId, not the 0 that AddEntity gives.
    if (!IsNewName(GetDropdown(dropdownType), newKey)) return -1;
    int id = GenerateId();
    if (!Try([&] { Names.Add(dropdownType, newKey, id); })) return -1;
    Save();
    return id;
}

std::vector<CoreConfigLogicStorage::DropdownData::Data>&
EditorDataProcessor::LevelNames(LevelDropdownType type) {
    auto& groups = Workspace.Levels.TechNames;
    auto group = std::ranges::find(groups, type, &CoreConfigLogicStorage::DropdownData::Type);
    // A type without a group gets an empty one, so even listing its names can add to the
    // workspace. Adding a further group may move this one, so use the reference at once.
    return (group != groups.end() ? *group : groups.emplace_back(type)).Names;
}

int EditorDataProcessor::AddLevelNameId(LevelDropdownType dropdownType, const std::string& newKey) {
    if (!IsNewName(GetLevelNameIds(dropdownType), newKey)) return -1;
    Save();
    return LevelNames(dropdownType).emplace_back(GenerateId(), newKey).Id;
}

NameIds EditorDataProcessor::GetLevelNameIds(LevelDropdownType dropdownType) {
    NameIds names;
    for (const auto& [id, name] : LevelNames(dropdownType))
        names[name] = id;
    return names;
}

NameIds EditorDataProcessor::GetLevelNameIds(GlobalPresetType dropdownType) {
    NameIds names;
    for (const auto& preset : Workspace.Levels.Presets)
        if (preset.Type == dropdownType)
            names[preset.Name.empty() ? preset.PresetData : preset.Name] = preset.Id;
    return names;
}

NameIds EditorDataProcessor::GetConfigNameIds(bool isCustom) {
    NameIds names;
    for (const auto& config : isCustom ? Workspace.Levels.GlobalCustoms : Workspace.Levels.Globals)
        names[config.Name] = config.Id;
    return names;
}

} // namespace Quarvel
