/*
 * Exchanges texts with an online localisation service, which holds each group of them in a view.
 * Export collects the source texts into grids by group and sends each grid in batches; Import
 * reads views page by page and writes the cells into the registry's texts. Both directions rest on
 * the same record ids, which CollectTexts builds and TextOf resolves. Helpers throw for missing
 * settings, and the two entry points turn that into an error line and the result false.
 */
#include "design_data/editor/locale_loader.h"

#include "design_data/editor/editor_data_processor.h"
#include "engine/core/log.h"
#include "engine/core/parse_number.h"
#include "engine/net/http.h"

namespace Quarvel {

namespace {

namespace Http = Engine::Http;
namespace Log = Engine::Log;

constexpr int PageRecords = 1000, MaxPages = 10;

// Goes out as JSON in SendGrid and comes in as JSON in ImportView, so a change here affects both
// directions.
struct GridRecord {
    struct Column {
        std::string columnId, value;
        FIELDS(Column, columnId, value);
    };
    std::string id, path;
    std::vector<Column> cells;
    FIELDS(GridRecord, id, path, cells);
};
using Grids = Engine::OrderedMap<GridlyMetaType, std::vector<GridRecord>>;

const GridlyMetaData& MetaOf(const LocalizationSyncSettings& settings, GridlyMetaType type) {
    auto meta = std::ranges::find(settings.MetaLocales, type, &GridlyMetaData::Type);
    if (meta == settings.MetaLocales.end())
        throw std::runtime_error("No view for the group " + Engine::EnumText(type));
    return *meta;
}

// Throws before anything is sent when the key or the address is missing. The key is read anew for
// each request.
Http::Request RequestFor(const LocalizationSyncSettings& settings, const GridlyMetaData& meta) {
    const char* key = std::getenv("QUARVEL_LOCALE_KEY");
    if (!key || settings.Address.empty())
        throw std::runtime_error(
            "The localisation service needs an Address, and its key in QUARVEL_LOCALE_KEY");
    return {.Url = settings.Address + "/v1/views/" + meta.ViewId + "/records",
            .Headers = {{"Authorization", std::string("ApiKey ") + key}},
            .Timeout = settings.TimeoutSeconds};
}

Grids CollectTexts(EditorDataProcessor& registry) {
    const EntityTypesStorage& types = registry.EntityTypes;
    Grids grids;
    for (const auto& [key, item] : registry.Workspace.Catalog.Locales.Items) {
        // Looked up inside the loop, so the UI view is needed only when there are interface texts.
        const std::string& column = MetaOf(types.Localization, GridlyMetaType::UI).NameSourceColomn;
        grids[GridlyMetaType::UI].push_back({key, "", {{column, item.Values[LocaleType::SourceEn]}}});
    }
    for (const EntityContentData& entity : registry.Content.Entities) {
        EntityType kind = registry.Names.KindOf(entity.EntityId);
        const EntityCollectionsData* collection = registry.EntityTypes.FindCollection(kind);
        for (const ContentItem& item : entity.Items[ContentType::Locale]) {
            const ContentSlot* slot =
                collection ? collection->Find(ContentType::Locale, item.ContentId) : nullptr;
            // Without a slot for this text there is no view to send it to, so it is left out.
            if (!slot) continue;
            const GridlyMetaData& meta = MetaOf(types.Localization, slot->ViewId);
            // A column's number is its place in this array: 0 gives the entity's name, 1 the
            // content's, 2 the kind. The order must therefore follow the enum; numbers from 3 on
            // are skipped.
            const GridRecord::Column described[] = {
                {"entityName", entity.Name},
                {"contentType", types.FindDefinition(ContentType::Locale, item.ContentId)->Name},
                {"entityType", Engine::EnumText(kind)}};
            // Content 3 of entity 12 gets the id "12_3", which TextOf takes apart on import.
            auto& cells = grids[slot->ViewId]
                              .emplace_back(fmt::format("{0}_{1}", entity.EntityId, item.ContentId))
                              .cells;
            for (auto column : meta.Columns)
                if (auto place = static_cast<std::size_t>(column); place < std::size(described))
                    cells.push_back(described[place]);
            for (const auto& [key, value] : item.Meta)
                cells.push_back({key, value});
            cells.push_back({meta.NameSourceColomn, item.Values[LocaleType::SourceEn]});
        }
    }
    return grids;
}

// Settings and records are held by reference across the waits, so they must outlive the task;
// Export awaits it while its own grids still exist.
Engine::Task<bool> SendGrid(const LocalizationSyncSettings& settings, GridlyMetaType type,
                            const std::vector<GridRecord>& records) {
    // With 0 the loop below would never advance.
    if (settings.MaxSendValues < 1) throw std::runtime_error("MaxSendValues must be above 0");
    Http::Request request = RequestFor(settings, MetaOf(settings, type));
    request.Method = settings.IsPost ? "POST" : "PATCH";
    request.Headers.emplace_back("Content-Type", "application/json");
    // A failed batch doesn't stop the others, but makes the result false. With MaxSendValues at 2,
    // five records go out as 2, 2 and 1.
    bool isSent = true;
    // A whole number of batches ends with an empty one.
    for (std::size_t first = 0; first <= records.size(); first += settings.MaxSendValues) {
        std::size_t end = std::min(records.size(), first + settings.MaxSendValues);
        request.Body = Engine::Json::Write(std::vector(records.begin() + first, records.begin() + end));
        Log::Plain("Start send uri = {0}, data : \n {1}", request.Url, request.Body);
        Http::Response response = co_await Http::Send(request);
        response.IsSuccess() ? Log::Plain("Send data success") : Log::Error("{0}", response.Error);
        isSent = isSent && response.IsSuccess();
        if (settings.IsOneSend) break;
    }
    co_return isSent;
}

/// Null for a record that is to be skipped.
LocaleValues* TextOf(EditorDataProcessor& registry, GridlyMetaType type, const std::string& id) {
    if (type == GridlyMetaType::UI) {
        auto& items = registry.Workspace.Catalog.Locales.Items;
        if (items.contains(id)) return &items[id].Values;
        Log::Error("no locale id = {0}", id);
        return nullptr;
    }
    // Without an underscore bar is npos: the first part is then the whole text and the content id
    // stays unset, so the record is skipped with an error.
    std::size_t bar = id.find('_');
    auto entityId = Engine::ParseNumber<int>(id.substr(0, bar));
    auto contentId = bar == id.npos ? std::nullopt : Engine::ParseNumber<int>(id.substr(bar + 1));
    if (!entityId || !contentId) {
        Log::Error("The record {0} names no text of an entity", id);
        return nullptr;
    }
    EntityContentData* content = registry.GetContentEntity(*entityId);
    ContentItem* item = content ? content->Find(ContentType::Locale, *contentId) : nullptr;
    return item ? &item->Values : nullptr;
}

void ApplyRecord(EditorDataProcessor& registry, const GridlyMetaData& meta, const GridRecord& record) {
    LocaleValues* values = TextOf(registry, meta.Type, record.id);
    if (!values) return;
    for (const auto& [column, locale] : meta.LocalizeColomns) {
        // The exchange stores the cell and returns the old text, so a save is asked for only when
        // they differ. An empty cell overwrites a text, while a column that the record lacks
        // leaves it alone.
        for (const auto& cell : record.cells)
            if (cell.columnId == column && std::exchange((*values)[locale], cell.value) != cell.value)
                registry.Save();
    }
}

Engine::Task<> ImportView(EditorDataProcessor& registry, const GridlyMetaData& meta) {
    for (int page = 0; page < MaxPages; page++) {
        Http::Request request = RequestFor(registry.EntityTypes.Localization, meta);
        // The paging is URL-encoded JSON: when page is 2, it reads {"offset": 2000, "limit":
        // 1000}.
        request.Url += fmt::format("?page=%7B%22offset%22%3A+{0}%2C+%22limit%22%3A+{1}%7D",
                                   page * PageRecords, PageRecords);
        Log::Plain("Setting up record for {0}", meta.NameGrid);
        Log::Plain("get record from {0} to: {1}", page * PageRecords, (page + 1) * PageRecords);
        Http::Response response = co_await Http::Send(request);
        if (!response.IsSuccess()) Log::Error("{0}", response.Error);
        // Ends the whole import, but the texts of earlier pages stay applied.
        if (!response.IsSuccess() || response.Body.empty())
            throw std::runtime_error("Something is wrong. Please check your key again");
        Log::Plain("GetSourceCol: {0}", page);
        auto records = Engine::Json::Read<std::vector<GridRecord>>(response.Body);
        // A short page doesn't end the loop, an empty one does: 1500 records take three requests,
        // for 1000, 500 and 0 records.
        if (records.empty()) break;
        for (const GridRecord& record : records)
            ApplyRecord(registry, meta, record);
        // A full last page may have more behind it, so exactly 10000 records give the warning as
        // well.
        if (page == MaxPages - 1 && records.size() >= PageRecords)
            Log::Warning("Only the first {0} records of the view {1} are read", MaxPages * PageRecords,
                         meta.ViewId);
    }
}

} // namespace

Engine::Task<bool> LocaleLoader::Export(EditorDataProcessor& registry, std::optional<GridlyMetaType> type) {
    bool isSent = true;
    try {
        // Collects before the filter below applies, so each group with texts needs its view even
        // when just one group is asked for. A missing view throws here, before anything is sent.
        Grids grids = CollectTexts(registry);
        for (const auto& grid : grids) {
            if (type && type != grid.first) continue;
            // Awaited in a statement of its own: placed behind "isSent &&", it would be skipped
            // after the first failure.
            bool isGridSent = co_await SendGrid(registry.EntityTypes.Localization, grid.first, grid.second);
            isSent = isSent && isGridSent;
        }
    } catch (const std::exception& error) {
        Log::Error("{0}", error.what());
        isSent = false;
    }
    co_return isSent;
}

Engine::Task<bool> LocaleLoader::Import(EditorDataProcessor& registry, std::optional<GridlyMetaType> type) {
    try {
        const LocalizationSyncSettings& settings = registry.EntityTypes.Localization;
        // Copied, so the list of views stays the same while the import waits for replies.
        std::vector<GridlyMetaData> views =
            type ? std::vector(1, MetaOf(settings, *type)) : settings.MetaLocales;
        for (const GridlyMetaData& view : views)
            co_await ImportView(registry, view);
    } catch (const std::exception& error) {
        Log::Error("{0}", error.what());
        co_return false;
    }
    co_return true;
}

} // namespace Quarvel
