// The registry of the designer's side: it answers what there is, hands out ids, and makes, copies, renames
// and removes entities. Without a store, as in the game, those four and all saving do nothing.
//
// Mistakes are error lines in the log; the operation then changes nothing.
#pragma once

#include "design_data/editor/design_store.h"
#include "design_data/records/collections.h"

namespace Quarvel {

class EditorDataProcessor final : public IEditorDataStorage,
                                  public IEditorDropdownStorage,
                                  public IEditorLevelStorage {
public:
    /// Ids are the seconds since then.
    static constexpr std::int64_t NullTime = 1661979600;

    /// Both outlive it.
    EditorDataProcessor(DesignWorkspace& workspace, IDesignStore* store);

    DesignWorkspace& Workspace;
    Design::StaticData& Root = Workspace.Source.Data;
    Design::NameTable& Names = Workspace.Source.Names;
    EntityTypesStorage& EntityTypes = Workspace.Catalog.Types;
    ScriptableContentStorage& Content = Workspace.Catalog.Content;

    /// Larger than any that the data holds.
    int GenerateId();

    // Look-ups. For an id without an entity they give nothing, and an error in the log.

    EntityType KindOf(int id) const;
    std::string NameOf(int id) const { return Names.NameOf(KindOf(id), id); }
    Design::AnyRecord GetEntityForIndex(int id);
    EntityContentData* GetContentEntity(int id);
    /// Made, with the order 0, when there is none.
    OrderMetaData& GetOrder(int id);
    /// By their order.
    std::vector<int> GetOrderedEntities(EntityType type);

    bool CanAdd(EntityType type, const std::string& name) const;
    bool CanCopy(int sourceId) const { return _store && KindOf(sourceId) != EntityType::None; }
    /// The new entity's id, which is generated unless one is given; or 0. It gets the items that its kind
    /// must have. The records of its kind move.
    int AddEntity(EntityType type, const std::string& name, int id = 0);
    int CopyEntity(int sourceId, int id = 0);
    void RenameEntity(const std::string& newName, int id);
    void RemoveEntity(int id);
    /// Also brings in line what depends on a quest, a task or a dialog.
    void SaveObject(int id);
    /// Asks for all changes to be kept, which Commit does.
    void Save() { _isSaveAsked = true; }
    void Commit();

    /// The level of that name, which is made when there is none.
    int SetScene(const std::string& sceneName);
    void RemoveLocale(const std::string& key);

    NameIds GetEntities(EntityType type) override { return Names.Of(type); }
    NameIds GetDefaultColors() override { return GetDefaults(ContentType::Color); }
    NameIds GetDefaultGradients() override { return GetDefaults(ContentType::Gradient); }
    NameIds GetDefaultTextures() override { return GetDefaults(ContentType::Texture); }
    NameIds GetDefaultSprites() override { return GetDefaults(ContentType::Sprite); }
    NameIds GetDefaultPrefabs() override { return GetDefaults(ContentType::Template); }
    NameIds GetDefaultVideoClips() override { return GetDefaults(ContentType::VideoClip); }
    NameIds GetDefaultLocales() override { return GetDefaults(ContentType::Locale); }
    NameIds GetCosmeticsItems(CosmeticsItemType type, int contextId) override;
    int GetAbilityId(int heroId, int slotId) override;
    std::vector<std::string> GetLocales() override;
    void AddLocale(const std::string& newKey, const std::string& newValue) override;
    const std::map<int, std::string>& AllTechNames() override { return _techNames = Content.AllTechNames(); }
    void SetPerk(int perkId, int heroId, int abilityId, int oldAbilityId) override;
    /// A perk is made like any entity, by AddEntity.
    int CreatePerk(const std::string&) override { return 0; }
    IEditorDropdownStorage& Dropdown() override { return *this; }
    IEditorLevelStorage& Levels() override { return *this; }

    int AddDropdown(DropdownType dropdownType, const std::string& newKey) override;
    NameIds GetDropdown(DropdownType dropdownType) override { return Names.Of(dropdownType); }
    int AddLevelNameId(LevelDropdownType dropdownType, const std::string& newKey) override;
    NameIds GetLevelNameIds(LevelDropdownType dropdownType) override;
    NameIds GetLevelNameIds(GlobalPresetType dropdownType) override;
    NameIds GetConfigNameIds(bool isCustom) override;

private:
    void* GetStaticData(const std::type_info& type) override {
        return type == typeid(Design::StaticData) ? &Root : nullptr;
    }
    NameIds GetDefaults(ContentType type) const;
    std::vector<CoreConfigLogicStorage::DropdownData::Data>& LevelNames(LevelDropdownType type);

    IDesignStore* _store;
    bool _isSaveAsked = false;
    std::int64_t _lastCurrent = 0;
    std::map<int, std::string> _techNames;
};

} // namespace Quarvel
