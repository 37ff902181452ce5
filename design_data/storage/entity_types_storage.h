// content/Data/EntityTypes.json: the definitions of content and the slots of each kind of entity, with the
// settings of the designer's tool.
#pragma once

#include "design_data/storage/authored_json.h"
#include "design_data/storage/content_records.h"

namespace Quarvel {

/// Where the localisation service keeps one group of texts.
struct GridlyMetaData {
    struct Colomn {
        std::string NameColomn;
        LocaleType Locale{};
        FIELDS(Colomn, NameColomn, Locale);
    };
    enum class ColumnType { EntityName, ContentType, EntityType };
    friend ENUM_NAMES(ColumnType, EntityName, ContentType, EntityType);

    std::string Id;
    std::string ViewId;
    std::string NameGrid;
    GridlyMetaType Type{};
    std::string NameSourceColomn;
    std::vector<Colomn> LocalizeColomns; ///< what an import reads
    std::vector<ColumnType> Columns;     ///< what an export tells of each entity's text
    FIELDS(GridlyMetaData, Id, ViewId, NameGrid, Type, NameSourceColomn, LocalizeColomns, Columns);
};

/// The service's key is no content: it comes from the environment.
struct LocalizationSyncSettings {
    std::string Address;
    double TimeoutSeconds = 60;
    bool IsOneSend = false; ///< only the first batch of each group
    int MaxSendValues = 1000;
    bool IsPost = false; ///< in place of PATCH
    std::vector<GridlyMetaData> MetaLocales;
    FIELDS(LocalizationSyncSettings, Address, TimeoutSeconds, IsOneSend, MaxSendValues, IsPost, MetaLocales);
};

/// The ids of the shared impacts and constants that saving a quest or a task keeps in line.
struct PostSaveProcess {
    std::vector<int> TaskAbilitySchemas;
    int TaskSchemaSetAbility = 0;
    int QuestFormulaId = 0;
    int MapTableId = 0;
    int ListTableId = 0;
    FIELDS(PostSaveProcess, TaskAbilitySchemas, TaskSchemaSetAbility, QuestFormulaId, MapTableId,
           ListTableId);
};

struct OrderMetaData {
    int Id = 0;
    int Order = 0;
    FIELDS(OrderMetaData, Id, Order);
};

class EntityTypesStorage {
public:
    static constexpr const char* File = "Data/EntityTypes.json";

    /// Mistakes are logged.
    void Read(const std::filesystem::path& root);
    void Write(FileTexts& files) const;

    /// Null when there is none.
    const ContentDefinition* FindDefinition(ContentType type, int id) const;
    const ContentDefinition* FindDefinition(ContentType type, std::string_view name) const;
    EntityCollectionsData* FindCollection(EntityType type);
    /// An empty one, and an error in the log, when the kind has none.
    EntityCollectionsData GetCollection(EntityType type) const;

    struct Key {
        ContentType Type;
        int Id;
    };
    /// The definition that files call "Icon", or "Sprite/Icon" where several kinds have the name. Throws when
    /// there is none.
    Key Resolve(std::string_view text) const;
    std::string KeyText(Key key) const;

    ByContentType<ContentDefinition> Definitions;
    std::vector<EntityCollectionsData> Collections;
    std::vector<OrderMetaData> Orders;
    /// What a new definition of each kind starts with.
    std::map<ContentType, Engine::JsonText> DefaultValues;
    LocalizationSyncSettings Localization;
    PostSaveProcess PostSaveProcessData;

private:
    void ReadDefinitions(ContentType type, const JsonMembers& members, const std::string& place);
    void ReadSlots(EntityType type, const std::vector<Engine::JsonText>& slots, const std::string& place);
    JsonMembers WrittenDefinitions() const;
    JsonMembers WrittenCollections() const;

    JsonMembers _settings; ///< as they were written: no tool changes them
};

} // namespace Quarvel
